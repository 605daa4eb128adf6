// The learners of an account, and the profiles of these learners and of the account's holder.

import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import { AVATAR_CHOICES } from '../../src/accounts/profile/avatar_table';
import {
  ENGLISH_LEVELS,
  LEARNING_GOALS,
  NAME_LENGTH,
  OLDEST_AGE,
  profileComplete,
  SCHOOL_STAGES,
  YOUNGEST_AGE,
  type ProfileTable,
} from '../../src/accounts/profile/profile_tables';
import { assessmentStanding } from '../assessment/attempt';
import { Refusal } from '../core/failures';
import { requireLearner, requireSession } from '../core/guard';
import { readBody, REPEATED_WITHIN, revision } from '../core/input';
import { recordsOfKind, type Owner } from '../core/records';
import type { RouteFamily } from '../core/services';
import type { Store } from '../core/store';

const learnerLimit = 20;

/**
 * Trimming comes before the checks, so a name of spaces alone is refused and outer spaces do not
 * count towards the length.
 */
const name = v.pipe(v.string(), v.trim(), v.nonEmpty(), v.maxLength(NAME_LENGTH));
const codeOf = (table: ProfileTable) => v.picklist(table.map(([id]) => id));

const basicsSchema = v.object({
  name,
  age: v.pipe(v.number(), v.integer(), v.minValue(YOUNGEST_AGE), v.maxValue(OLDEST_AGE)),
  schoolStage: codeOf(SCHOOL_STAGES),
  englishLevel: codeOf(ENGLISH_LEVELS),
  goal: v.union([v.literal(''), codeOf(LEARNING_GOALS)]),
});

const appearanceSchema = v.object({ name, avatarId: v.picklist(AVATAR_CHOICES.map(({ id }) => id)) });

const confirmed = v.literal(true);

/**
 * An appearance save names its action. A save of the basics leaves the action out and must carry
 * the confirmation, which an appearance save does not need.
 */
const saveSchema = v.union([
  v.object({ action: v.literal('appearance'), ...appearanceSchema.entries, revision }),
  v.object({ action: v.optional(v.undefined()), ...basicsSchema.entries, confirmed, revision }),
]);

const newLearnerSchema = v.object({ ...basicsSchema.entries, confirmed, kind: v.picklist(['self', 'child']) });

export type Basics = v.InferOutput<typeof basicsSchema>;
type Profile = Partial<Basics> & { name: string; avatarId?: string; confirmedAt?: string; revision: number };

const profileRecords = recordsOfKind<Profile>('profile');

/**
 * Each owner has a single profile, kept under one fixed key. The result is undefined until the
 * first save.
 */
export const profileOf = (store: Store, owner: Owner) => profileRecords(store, owner).get('');

/**
 * Merges the change into the stored profile, so an appearance save keeps age, goal and
 * confirmedAt, and a basics save keeps the avatar. The revision goes up by one with each call: no
 * profile gives 1, revision 4 gives 5. Checking the revision is left to the caller.
 */
export const changeProfile = (store: Store, owner: Owner, change: Omit<Profile, 'revision'>) => {
  const stored = profileOf(store, owner);
  profileRecords(store, owner).put('', { ...stored, ...change, revision: (stored?.revision ?? 0) + 1 });
};

/**
 * Callers hand over the whole form. Parsing it again keeps only the basics, so that kind,
 * confirmed, action and the sent revision do not end up in the stored profile.
 */
export const confirmedProfile = (basics: Basics, now: number) => ({
  ...v.parse(basicsSchema, basics),
  confirmedAt: new Date(now).toISOString(),
});

/**
 * The order by rowid lists the learners as they were added. A learner without a stored profile
 * still appears.
 */
export const learnersOf = (store: Store, accountId: string) =>
  store
    .all<{ id: string; kind: string }>('SELECT id, kind FROM learners WHERE accountId = ? ORDER BY rowid', accountId)
    .map(({ id, kind }) => ({ id, name: profileOf(store, { accountId, learnerId: id })?.name ?? '', kind }));

export const addLearner = (
  store: Store,
  accountId: string,
  kind: 'self' | 'child',
  profile: Omit<Profile, 'revision'>,
) =>
  store.transaction(() => {
    // Counted in the same transaction as the insertion. With 19 learners the twentieth is
    // accepted, with 20 the next is refused.
    if (learnersOf(store, accountId).length >= learnerLimit) {
      throw new Refusal(409, 'LEARNER_LIMIT_REACHED', `一个账号最多保存 ${learnerLimit} 份学习者档案。`);
    }
    const id = randomUUID();
    store.run('INSERT INTO learners VALUES (?, ?, ?)', id, accountId, kind);
    changeProfile(store, { accountId, learnerId: id }, profile);
    return { id, name: profile.name, kind };
  });

/** A form whose answer was lost is sent again, and would add the same child twice. */
const isSentAgain = (stored: Profile | undefined, { confirmedAt, ...basics }: ReturnType<typeof confirmedProfile>) =>
  Date.parse(confirmedAt) - Date.parse(stored?.confirmedAt ?? '') < REPEATED_WITHIN &&
  Object.entries(basics).every(([field, value]) => stored?.[field as keyof Basics] === value);

const profileReply = (store: Store, owner: Owner) => {
  // Null instead of undefined, because JSON would leave an undefined field out of the reply.
  const profile = profileOf(store, owner) ?? null;
  return {
    scope: owner.learnerId || 'owner',
    profile,
    complete: profileComplete(profile),
    ...assessmentStanding(store, owner),
    learners: learnersOf(store, owner.accountId),
  };
};

export const profileRoutes: RouteFamily = (app, services) => {
  const { store, now } = services;

  app.get('/api/v3/learner-profile', (request) => profileReply(store, requireLearner(services, request)));

  app.post('/api/v3/learner-profile', (request) => {
    const owner = requireLearner(services, request);
    const save = readBody(request, saveSchema);
    return store.transaction(() => {
      // An owner without a profile counts as revision 0, so the first save has to name 0. The
      // check shares a transaction with the write, and the reply then carries the raised revision
      // for the next save.
      if (save.revision !== (profileOf(store, owner)?.revision ?? 0)) {
        throw new Refusal(409, 'PROFILE_CONFLICT', '另一设备已更新资料，请重新读取后核对。');
      }
      // Parsing with the narrower schema removes the action and the revision, which would
      // otherwise be merged into the profile.
      changeProfile(store, owner, save.action ? v.parse(appearanceSchema, save) : confirmedProfile(save, now()));
      return profileReply(store, owner);
    });
  });

  app.get('/api/v3/learners', (request) => ({
    learners: learnersOf(store, requireSession(services, request).accountId),
  }));

  app.post('/api/v3/learners', (request) => {
    const { accountId } = requireSession(services, request);
    const form = readBody(request, newLearnerSchema);
    const profile = confirmedProfile(form, now());
    // The kind is compared as well, so the same details sent once for oneself and once for a child
    // make two learners. For a repeated form the learner from the first time is returned, even
    // when the account is already at its limit.
    const sent = learnersOf(store, accountId).find(
      ({ id, kind }) => kind === form.kind && isSentAgain(profileOf(store, { accountId, learnerId: id }), profile),
    );
    return { learner: sent ?? addLearner(store, accountId, form.kind, profile) };
  });
};
