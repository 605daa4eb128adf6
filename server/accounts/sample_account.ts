// The account that exists from the first start, so that a newcomer can look around at once. It has no scores for
// speaking: those are earned.

import { journalKey } from '../../src/accounts/journal/journal_rules';
import { lessonCueKey } from '../../src/study/lesson/anchors';
import { RESTING_TIME } from '../assessment/adaptation';
import { addBasicAttempt } from '../assessment/basic_assessment';
import { addSampleAttempt } from '../assessment/sample_attempt';
import { courseId } from '../catalogue/courses';
import { playableEpisodes } from '../catalogue/episodes';
import { accountOwner, type Owner } from '../core/records';
import type { Services } from '../core/services';
import type { Store } from '../core/store';
import { addSampleCheckinsAndMail } from '../onboarding/sample_history';
import { addSamplePlaylist } from '../source_player/playlist';
import { missed, right } from '../words/sample_answers';
import { addSampleWord, type SampleWord } from '../words/sample_words';
import { createAccount, findAccount } from './accounts';
import { journalFields } from './journal';
import { passwordMatches } from './sign_in/passwords';
import { addLearner, changeProfile, confirmedProfile, type Basics } from './profiles';
import { progressRecords } from './progress';

/**
 * SAMPLE_PASSWORD is read once, when the module loads, and an empty value counts as unset. It
 * takes effect when the account is created; an existing account keeps the password it has.
 */
export const sampleAccount = {
  phone: '13800000000',
  password: process.env.SAMPLE_PASSWORD || 'qingwu2026',
};

/**
 * One episode that a sample person has watched. Times are given as hours before the first start,
 * so the history looks recent whenever the account is made.
 */
interface Viewing {
  episodeId: string;
  /**
   * Share of the episode's duration, from 0 to 100.
   */
  percent: number;
  hoursAgo: number;
  /** The learner has confirmed that the episode is complete. */
  completed?: boolean;
  note?: string;
  /** The place of a sentence that was marked as hard to hear. */
  hardCue?: number;
}

/**
 * Everything that is made up for one person. The optional parts are skipped where they are absent.
 */
interface SamplePerson {
  basics: Basics;
  avatarId: string;
  history: Viewing[];
  words?: SampleWord[];
  /** Course ids, to be played one after another. */
  queue?: string[];
  /** The band up to which the start assessment was answered rightly. */
  assessedAt?: number;
  /**
   * Independent of assessedAt: each of the two adds its own attempt.
   */
  beganBasicAssessment?: boolean;
}

const holder: SamplePerson = {
  basics: { name: '小梧', age: 28, schoolStage: 'graduated', englishLevel: 'intermediate', goal: 'daily' },
  avatarId: 'logo-reader',
  assessedAt: 2,
  queue: ['talk-why-we-forget', 'world-who-owns-antarctica', 'drama-locked-out'],
  history: [
    { episodeId: 'daily-at-the-bakery', percent: 45, hoursAgo: 20, note: 'loaf 是一整条面包，复数是 loaves。' },
    { episodeId: 'science-saturn-rings', percent: 70, hoursAgo: 46, hardCue: 2 },
    { episodeId: 'topic-short-nap', percent: 100, hoursAgo: 95, completed: true },
  ],
  words: [
    {
      episodeId: 'topic-short-nap',
      term: 'nap',
      hoursAgo: 95,
      answers: [right('meaning', 72), missed('spelling', 48)],
    },
    {
      episodeId: 'topic-short-nap',
      term: 'refreshed',
      hoursAgo: 95,
      answers: [right('spelling', 72), right('spelling', 24)],
    },
    { episodeId: 'science-saturn-rings', term: 'telescope', hoursAgo: 46, answers: [right('audio', 25)] },
    {
      episodeId: 'science-saturn-rings',
      term: 'countless',
      hoursAgo: 46,
      answers: [right('meaning', 45), right('meaning', 20)],
    },
    { episodeId: 'science-saturn-rings', term: 'smooth', hoursAgo: 46 },
    { episodeId: 'daily-at-the-bakery', term: 'loaf', hoursAgo: 20 },
  ],
};

/**
 * They are added in this order, which is also the order in which learnersOf lists them.
 */
const children: SamplePerson[] = [
  {
    basics: { name: '朵朵', age: 8, schoolStage: 'primary-2', englishLevel: 'beginner', goal: 'explore' },
    avatarId: 'logo-artist',
    assessedAt: 1,
    queue: ['kids-slow-a1-quiet-lake', 'kids-slow-a1-garden'],
    history: [{ episodeId: 'slow-a2-kite', percent: 60, hoursAgo: 26 }],
    words: [
      { episodeId: 'slow-a2-kite', term: 'kite', hoursAgo: 26, answers: [right('meaning', 25)] },
      { episodeId: 'slow-a2-kite', term: 'paper', hoursAgo: 26 },
    ],
  },
  {
    basics: { name: '阳阳', age: 13, schoolStage: 'junior-1', englishLevel: 'unsure', goal: 'school' },
    avatarId: 'logo-explorer',
    beganBasicAssessment: true,
    history: [{ episodeId: 'science-saturn-rings', percent: 30, hoursAgo: 50 }],
  },
];

/**
 * Writes the progress entry of one viewing and, where given, a note and a mark on a hard sentence.
 * Everything goes straight into the records, without the checks of the routes.
 */
const addViewing = ({ store, now }: Services, owner: Owner, viewing: Viewing) => {
  // The default of -1 is no valid index, so no sentence is found and no mark is made. Index 0
  // remains usable for the first sentence.
  const { episodeId, percent, hoursAgo, completed, note, hardCue = -1 } = viewing;
  const episode = playableEpisodes().find(({ id }) => id === episodeId);
  // An episode that is not playable is left out together with its note and mark. The rest of the
  // history is still added.
  if (!episode) return;
  const id = courseId(episode);
  const updatedAt = new Date(now() - hoursAgo * 3_600_000).toISOString();
  // With a duration of 200 and 45 percent, the time is 90. Revision 1 is also what a first upload
  // would get, so the next change from a device has to name base 1. The fields of completion are
  // present only for a completed episode.
  progressRecords(store, owner).put(id, {
    courseId: id,
    time: Math.round((episode.duration * percent) / 100),
    duration: episode.duration,
    watchPercent: percent,
    updatedAt,
    ...(completed && { masteryCompleted: true, completed, completionVersion: 2, completedAt: updatedAt }),
    revision: 1,
  });
  if (note) journalFields(store, owner).put(journalKey(id, 'note', 0), { value: note, revision: 1 });
  const cue = episode.sentences[hardCue];
  if (!cue) return;
  // The mark is due at the time of the viewing itself, which is already past when the record is
  // made.
  const mark = { status: 'hard', text: cue.en, start: cue.start, dueAt: now() - hoursAgo * 3_600_000, interval: 0 };
  journalFields(store, owner).put(journalKey(id, 'difficult', lessonCueKey(cue)), { value: mark, revision: 1 });
};

/** So long ago that the questions may be asked again. */
const addAssessments = ({ store, now }: Services, owner: Owner, person: SamplePerson) => {
  const { basics, assessedAt, beganBasicAssessment } = person;
  // One hour more than the resting time, so that the attempt lies clearly beyond it and not on its
  // edge.
  const began = now() - RESTING_TIME - 3_600_000;
  // Compared with undefined, so that a band of 0 would count too. Revision 1 is the one that
  // changeProfile gives to a first profile.
  if (assessedAt !== undefined) addSampleAttempt(store, owner, { ...basics, revision: 1 }, assessedAt, began);
  if (beganBasicAssessment) addBasicAttempt(store, owner, began);
};

/**
 * Used alike for the holder and the children; the owner decides under whom the records are kept.
 */
const addHistory = (services: Services, owner: Owner, person: SamplePerson) => {
  for (const viewing of person.history) addViewing(services, owner, viewing);
  for (const word of person.words ?? []) addSampleWord(services, owner, word);
  if (person.queue) addSamplePlaylist(services.store, owner, person.queue);
  addAssessments(services, owner, person);
};

/** At the first start after somebody has deleted the account, it is created again. */
export const addSampleAccount = (services: Services) => {
  const { store, now } = services;
  const { phone: login, password } = sampleAccount;
  // The avatar is added after confirmedProfile, whose parsing would drop it. Sample basics that
  // break the rules of the form make that parsing throw.
  const profileOf = ({ basics, avatarId }: SamplePerson) => ({ ...confirmedProfile(basics, now()), avatarId });
  // All or nothing: if a later step failed and the account stayed, the next start would find it
  // and never add the rest.
  store.transaction(() => {
    // An existing account is left as it is, with all that visitors have changed in it.
    if (findAccount(store, login)) return;
    // With admitsEveryDevice, knowsDevice accepts any device. So the password is enough without an
    // SMS code, and no older device has to give up its place.
    const { id: accountId } = createAccount(store, { login, password, source: 'learn', admitsEveryDevice: true });
    const owner = accountOwner({ accountId });
    changeProfile(store, owner, profileOf(holder));
    addSampleCheckinsAndMail(store, owner, now());
    addHistory(services, owner, holder);
    for (const child of children) {
      // Each child gets a learner of its own, and its history is stored under that id, apart from
      // the holder's.
      const { id: learnerId } = addLearner(store, accountId, 'child', profileOf(child));
      addHistory(services, { accountId, learnerId }, child);
    }
  });
};

/** The line for the terminal. It shows the password only while that is the built-in one, which is no secret. */
export const describeSampleAccount = (store: Store) => {
  const { phone, password } = sampleAccount;
  // The stored hash is tested against the configured password. They differ once the password was
  // changed in the account, or when SAMPLE_PASSWORD was set to another value after the account was
  // created.
  if (!passwordMatches(password, findAccount(store, phone)?.passwordHash)) {
    return `Sample account: ${phone}, with the password that it was last given`;
  }
  return `Sample account: ${phone}, password ${process.env.SAMPLE_PASSWORD ? 'as in SAMPLE_PASSWORD' : password}`;
};
