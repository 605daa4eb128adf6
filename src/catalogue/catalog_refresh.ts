// Keeping the catalogue fresh: when to ask for it, which reply may replace the one held, and how its state reads.

import { beijingDay } from '../core/values/beijing_days';
import { createLifetime, type Dispose } from '../core/lifetime';
import { isRecord } from '../core/values/outside';
import { readCatalogPayload, type CatalogPayload, type CatalogSync } from './course';

const CATALOG_REFRESH_MS = 300_000;
const RETRY_AFTER = 60_000;
const CHECK_EVERY = 60_000;

export interface CatalogRefreshOptions {
  /** With `force` the server is to ask its sources too. */
  read: (request: { force: boolean; signal: AbortSignal }) => Promise<unknown>;
  apply: (payload: CatalogPayload) => void;
  fail: (failure: unknown) => void;
  /** The owner of a catalogue that came now. Freshness, waiting times and requests are kept apart by owner. */
  scope: () => string;
  online: () => boolean;
  /** Whether the page is running and can be seen. */
  active: () => boolean;
}

export interface CatalogRefresh {
  /** Says whether a catalogue was applied, and never rejects. An `initial` call does not wait for an active page. */
  refresh: (request?: { force?: boolean; initial?: boolean }) => Promise<boolean>;
  /** Checks once a minute, and whenever the learner comes back or moves on. */
  bind: (window: EventTarget, document: EventTarget) => Dispose;
  dispose: Dispose;
}

interface Moment {
  owner: string;
  at: number;
}

export const createCatalogRefresh = (options: CatalogRefreshOptions): CatalogRefresh => {
  let lastSuccess: Moment | undefined;
  let lastAttempt: Moment | undefined;
  let flight: { owner: string; controller: AbortController; result: Promise<boolean> } | undefined;
  let disposed = false;

  const abortFlight = () => {
    flight?.controller.abort();
    flight = undefined;
  };

  const isDue = (owner: string, now: number): boolean => {
    if (lastAttempt?.owner === owner && now - lastAttempt.at < RETRY_AFTER) return false;
    if (lastSuccess?.owner !== owner) return true;
    // A new day brings new episodes, however recent the last reply is.
    return now - lastSuccess.at >= CATALOG_REFRESH_MS || beijingDay(now) !== beijingDay(lastSuccess.at);
  };

  const load = async (owner: string, force: boolean, signal: AbortSignal): Promise<boolean> => {
    const stillCounts = () => !signal.aborted && options.scope() === owner;
    try {
      const reply = await options.read({ force, signal });
      if (!stillCounts()) return false;
      const payload = readCatalogPayload(reply);
      if (!payload) throw new Error('Invalid catalogue');
      options.apply(payload);
      const status = payload.sync?.status;
      if (status !== 'unavailable' && status !== 'sign-in') lastSuccess = { owner, at: Date.now() };
      return true;
    } catch (failure) {
      if (stillCounts()) options.fail(failure);
      return false;
    }
  };

  const refresh: CatalogRefresh['refresh'] = async ({ force = false, initial = false } = {}) => {
    if (disposed || !options.online() || (!initial && !options.active())) return false;
    const owner = options.scope();
    if (flight?.owner === owner) return flight.result;
    if (!force && !isDue(owner, Date.now())) return false;

    abortFlight();
    lastAttempt = { owner, at: Date.now() };
    const controller = new AbortController();
    const result = load(owner, force || !initial, controller.signal).finally(() => {
      if (flight?.controller === controller) flight = undefined;
    });
    flight = { owner, controller, result };
    return result;
  };

  const check = () => void refresh();

  const retryAtOnce = () => {
    if (!lastSuccess || (lastAttempt && lastAttempt.at > lastSuccess.at)) lastAttempt = undefined;
    check();
  };

  const startOver = () => {
    lastSuccess = lastAttempt = undefined;
    abortFlight();
    void refresh({ force: true });
  };

  return {
    refresh,
    bind: (window, document) => {
      const bound = createLifetime();
      bound.listen(document, 'visibilitychange', check);
      bound.listen(window, 'qlw:native-resume pageshow hashchange', check);
      bound.listen(window, 'online', retryAtOnce);
      bound.listen(window, 'personal:catalog', startOver);
      bound.every(CHECK_EVERY, check);
      return bound.end;
    },
    dispose: () => {
      disposed = true;
      abortFlight();
    },
  };
};

const isVerified = ({ courses, sync = {} }: CatalogPayload): boolean =>
  courses.length > 0 && Boolean(sync.status === 'current' || sync.checkedAt || sync.retained);

/**
 * Which catalogue to hold. For a signed-in learner, a reply that could not be verified never replaces a verified one.
 */
export const mergeCatalogRefresh = (
  previous: CatalogPayload | undefined,
  next: CatalogPayload,
  authenticated: boolean,
): CatalogPayload => {
  const { status = 'unavailable', localState, catalogScope } = next.sync ?? {};
  const weaker = ['sign-in', 'unavailable', 'snapshot'].includes(status) && catalogScope !== 'published';
  // A course that is no longer on the course disk cannot be played, so the list of a disk is always taken as it comes.
  const fromDisk = localState || previous?.sync?.localState;
  if (!authenticated || !previous || !isVerified(previous) || !weaker || fromDisk) return next;
  return { ...previous, sync: { ...previous.sync, status, retained: true } };
};

/** Compares values that JSON can hold. Comparing the texts of a large catalogue takes several times as long. */
const isEqual = (one: unknown, other: unknown): boolean => {
  if (one === other) return true;
  if (Array.isArray(one) && Array.isArray(other)) {
    return one.length === other.length && one.every((item, index) => isEqual(item, other[index]));
  }
  if (!isRecord(one) || !isRecord(other)) return false;
  let members = 0;
  for (const name in one) {
    if (!isEqual(one[name], other[name])) return false;
    members += 1;
  }
  return members === Object.keys(other).length;
};

/** All that a learner can see of the catalogue. The time of its last check is no part of that. */
const catalogSignature = ({ courses, events, sync = {} }: CatalogPayload): unknown[] => {
  const { status, latestProgramDate, localState, availableCourses, pendingUpdates, retained, catalogScope } = sync;
  const shown = [status, latestProgramDate, localState, availableCourses, pendingUpdates, retained, catalogScope];
  return [shown, events, courses];
};

export const isSameCatalog = (one: CatalogPayload, other: CatalogPayload): boolean =>
  isEqual(catalogSignature(one), catalogSignature(other));

const heldIfEqual = <Part>(held: Part | undefined, next: Part): Part => (held && isEqual(held, next) ? held : next);

/**
 * The new catalogue, with the held record in place of each equal one, so that what was worked out from those stays
 * valid.
 */
export const reuseUnchanged = (held: CatalogPayload, next: CatalogPayload): CatalogPayload => {
  const heldCourses = new Map(held.courses.map((course) => [course.id, course]));
  const courses = next.courses.map((course) => heldIfEqual(heldCourses.get(course.id), course));
  return { ...next, courses, events: heldIfEqual(held.events, next.events) };
};

const diskLabel = ({ localState, availableCourses, pendingUpdates }: CatalogSync, date: string): string => {
  const cached = availableCourses ? `仅显示 ${availableCourses} 期缓存节目` : '暂无已缓存节目';
  switch (localState) {
    case 'cache-only':
      return `本机缓存模式 · ${cached}`;
    case 'no-library':
      return `请选择课程硬盘 · ${cached}`;
    case 'disk-unavailable':
      return `课程硬盘暂不可读 · ${cached}`;
    case 'stale-catalog':
      return '硬盘目录暂未更新 · 显示上次读取的清单';
    case 'connected':
      if (!pendingUpdates) return '';
      return date ? `可播放节目至 ${date}（原节目日期）` : '节目目录';
    default:
      return '';
  }
};

const checkLabel = ({ status, retained, catalogScope }: CatalogSync, authenticated: boolean): string => {
  if (status === 'current') return '已核对';
  if (retained || (catalogScope === 'published' && status === 'unavailable')) return '显示上次确认的目录';
  if (status === 'sign-in') return authenticated ? '账号连接待恢复' : '登录后检查更新';
  return status === 'unavailable' ? '更新连接暂不可用' : '等待联网核对';
};

export const catalogSyncLabel = (sync: CatalogSync = {}, authenticated = false): string => {
  const date = sync.latestProgramDate?.match(/^\d{4}-\d\d-\d\d$/)?.[0] ?? '';
  return diskLabel(sync, date) || `${date ? `目录更新至 ${date}` : '节目目录'} · ${checkLabel(sync, authenticated)}`;
};
