// The markup and the texts of the synchronisation panel: compact in the personal centre, full on its own page.

import { classes, html, type Markup } from '../../core/markup';
import { momentLabel } from '../../core/values/device_days';
import { asRecord, asText, asTexts, hasKey, isText, itemCount } from '../../core/values/outside';
import type { CloudDocument } from './cloud_documents';
import type { BrowserConflict, CloudSyncStatus } from './cloud_sync';

/** A conflict that the server has found, which names it by a key, or the device itself. */
export type ConflictItem = { kind: string } & ({ key: string } | { conflict: BrowserConflict });

/**
 * Keyed both by the names that the server gives its conflicts and by the storage families of the
 * device's own. A kind without an entry gets the general label in `conflictView`.
 */
const conflictLabels = {
  words: '收藏单词',
  journal: '学习笔记',
  progress: '播放进度',
  'v3-state': '学习者、测评与计划',
  browser: '学习草稿',
  bcnWordWorkshopV2: '单词练习',
  bcnWordSessionV1: '单词学习',
  bcnWordExposureV1: '单词复习',
  qlwLessonWorkV1: '课程练习',
  qlwLearningJournalV1: '待保存笔记',
  bcnActionPlanV1: '学习计划',
  bcnCourseStudyV1: '课程练习',
  bcnBedtimeV1: '睡前听单',
};

/**
 * The order matters: a position in this list becomes the button's index, and the panel finds the
 * clicked item by it. An empty `kind` also gives way to `domain`, so `{ key: 'a', domain: 'words'
 * }` becomes kind `words`.
 */
export const conflictItems = ({ conflicts, browserConflicts = [] }: CloudSyncStatus): ConflictItem[] => [
  ...(conflicts ?? []).map(({ key, kind, domain }) => ({ key, kind: kind || domain || '' })),
  ...browserConflicts.map((conflict) => ({ kind: conflict.mine.kind, conflict })),
];

/** The storage has changed under the app, which sees that only after a fresh start. */
export const needsReopening = (status: CloudSyncStatus): boolean => Boolean(status.reloadRequired || status.restored);

/**
 * Also decides whether the compact button offers a retry. Unsent work alone does not count as a
 * failure.
 */
export const hasFailed = (status: CloudSyncStatus): boolean => status.state === 'pending' || Boolean(status.error);

const isUnsent = (status: CloudSyncStatus): boolean => hasFailed(status) || Boolean(status.hasUnsentWork);

const hasQuestions = ({ browserConflicts = [] }: CloudSyncStatus): boolean => browserConflicts.length > 0;

/** After a failed choice the questions are still open, but the line has to tell of the failure. */
const isInConflict = (status: CloudSyncStatus): boolean =>
  (hasQuestions(status) || status.state === 'conflict') && !status.error;

/**
 * The first condition that holds wins, so the order is the ranking. Reopening stands before a
 * conflict, and deletion before unsent work, which could not be sent to a deleted cloud anyway.
 */
const compactStatusText = (status: CloudSyncStatus): string => {
  if (!status.enabled) return '仅保存在本机 · 云同步未启用';
  if (needsReopening(status)) return '记录已取回 · 重新打开后继续';
  if (isInConflict(status)) return '两份记录有差异 · 请确认保留哪份';
  if (status.state === 'deleted') return '云端记录已删除';
  if (isUnsent(status)) return '有记录未同步 · 本机已保存';
  return status.state === 'synced' ? '已同步 · 可在其他设备继续' : '同步收藏、进度与学习记录';
};

/**
 * Empty names are dropped: `['', '朵朵']` names only 朵朵, and `['']` gives the sentence without any
 * name.
 */
const choiceText = (choosers: string[]): string => {
  const names = choosers.filter(Boolean).join('、');
  return `有修改冲突，请在${names && `${names}的`}个人中心确认。`;
};

const fullStatusText = (status: CloudSyncStatus): string => {
  if (!status.enabled) return '学习记录保存在此设备，云同步尚未启用。';
  // Unlike in the compact text, open questions come first here, because this page is where they
  // are answered. Records that were merely restored do not stop here either; they are told as an
  // addition to the synced text below.
  if (status.reloadRequired && !hasQuestions(status)) return '已取回你选择的记录，请重新打开后继续学习。';
  if (isInConflict(status)) return '有两份不同的学习记录，请选择要继续使用的一份。';
  const { choosers = [] } = status;
  // Choosers count even while work is unsent, so the line says where to decide instead of advising
  // a retry. A synced status with `restored: 2` and no choosers gives the synced sentence followed
  // by the one about reopening.
  if (status.state === 'synced' && (!isUnsent(status) || choosers.length > 0)) {
    const outcome = choosers.length > 0 ? choiceText(choosers) : '学习记录已同步。';
    const news = status.restored ? '已取回其他设备的记录，重新打开后生效。' : '';
    return `${outcome}${news}${status.isPartial ? '本机空间有限，部分学习记录仍在云端。' : ''}`;
  }
  if (status.state === 'deleted') return '云端学习数据已删除。';
  if (isUnsent(status)) return '尚有记录未同步，本机记录已保留，可稍后重试。';
  return '可以将学习记录同步到当前账号，在其他设备继续学习。';
};

export const cloudStatusText = (status: CloudSyncStatus, { compact = false } = {}): string =>
  compact ? compactStatusText(status) : fullStatusText(status);

/** The learner's own words, or else how much the entry holds. */
const contentLabel = (entry: unknown): string => {
  // An entry without a `text` stands for itself, so a bare string such as `another` is quoted as
  // it is. A record with the values `a` and `b` gives `“a、b”`. When no words come out, as with an
  // empty text, the number of items is shown.
  const { text = entry, values } = asRecord(entry);
  const words = isText(text) ? text : asTexts(values).join('、');
  return words ? `“${words}”` : `${itemCount(entry)} 项`;
};

/**
 * The time is that of the whole document, so all lines of one side show the same moment. Filtering
 * drops an empty time together with its separator.
 */
const versionLine = (where: string, entry: unknown, { value }: CloudDocument) => {
  const parts = [`${where}：${contentLabel(entry)}`, momentLabel(asText(asRecord(value).updatedAt))];
  return html`<p class="v3-cloud-version">${parts.filter(Boolean).join(' · ')}</p>`;
};

/**
 * Position 0 of a clash belongs to `mine` and position 1 to `theirs`; swapping them would put
 * words under the wrong heading and time.
 */
const versionLines = ({ clashes, mine, theirs }: BrowserConflict) =>
  clashes.map((clash) => [versionLine('本机', clash[0], mine), versionLine('云端', clash[1], theirs)]);

/**
 * The heading counts from 1, but the buttons carry the index from 0 that the click handler needs.
 * A conflict known only by its key shows neither subject nor versions, just the label and the two
 * choices.
 */
export const conflictView = (item: ConflictItem, index: number): Markup => {
  const { kind } = item;
  const label = hasKey(conflictLabels, kind) ? conflictLabels[kind] : '学习记录';
  return html`
    <article class="v3-cloud-conflict">
      <h3>${label} · ${index + 1}</h3>
      ${'conflict' in item && item.conflict.subject && html`<p><b>${item.conflict.subject}</b></p>`}
      ${'conflict' in item && versionLines(item.conflict)}
      <p>两个版本均保留备份。选择后，这一份记录按你的选择继续同步。</p>
      <div>
        <button type="button" data-cloud-choice="local" data-cloud-index="${index}">继续本机记录</button>
        <button type="button" data-cloud-choice="remote" data-cloud-index="${index}">使用云端记录</button>
      </div>
    </article>`;
};

const DESCRIPTION =
  '将播放进度、收藏单词、笔记、练习、学习计划和睡前听单保存在当前账号，方便换设备后继续。这里不是新的学习任务。';

/**
 * Both action buttons start hidden until the first status shows which of them applies. The
 * `data-cloud-` attributes are what `mountCloudSync` finds its parts by, and it also reads
 * `data-cloud-compact` to choose the texts, so a change to them has to be made on both sides.
 */
export const cloudSyncView = ({ compact = false } = {}): Markup => html`
  <section
    class="${classes('v3-personal-paper v3-cloud-panel', compact && 'is-compact')}"
    aria-label="学习记录同步"
    data-cloud-panel
    ${compact && 'data-cloud-compact'}
  >
    <div class="v3-cloud-heading">
      <h2>记录同步</h2>
      <p role="status" data-cloud-status>正在读取保存状态…</p>
    </div>
    ${!compact && html`<p class="v3-cloud-description">${DESCRIPTION}</p>`}
    <div class="v3-cloud-actions">
      <button type="button" class="${compact && 'v3-link'}" data-cloud-sync hidden>${compact ? '同步' : '立即同步'}</button>
      <button type="button" data-cloud-reload hidden>${compact ? '重新打开' : '重新打开，读取已同步记录'}</button>
    </div>
    <div data-cloud-conflicts></div>
  </section>`;
