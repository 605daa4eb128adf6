// Which story comes next, and which ones are recommended.

import type { Course } from '../../catalogue/course';
import { bedtimeEligible, isBedtimeStory } from '../../catalogue/edition_scope';
import { courseSeries } from '../../catalogue/series';
import { sourceIdentity, storedSourcePosition, type SourceAccounts } from '../../core/learning/resume_positions';
import { shuffled } from '../../core/values/lists';
import { asNumber } from '../../core/values/outside';
import { ids, type BedtimeList } from './records';

/** The last so many stories tell what the learner is used to. */
const HISTORY_LENGTH = 12;

type Random = () => number;

interface PlayOrder extends Partial<Pick<BedtimeList, 'order' | 'repeat'>> {
  /** The stories that a shuffle has played. It plays every story once before it repeats any. */
  visited?: readonly string[];
}

/** Empty when no story is left to play. */
export const nextBedtimeTrack = (
  list: readonly string[],
  current: string,
  { order = 'sequence', repeat = true, visited = [] }: PlayOrder = {},
  random?: Random,
): string => {
  const queue = ids(list);
  const first = (repeat && queue[0]) || '';
  if (order === 'sequence') return queue[queue.indexOf(current) + 1] ?? first;
  const others = queue.filter((id) => id !== current);
  const unheard = others.filter((id) => !visited.includes(id));
  return shuffled(unheard.length === 0 && repeat ? others : unheard, random)[0] ?? first;
};

export interface ListeningHistory {
  storage: Pick<Storage, 'getItem'>;
  sourceAccounts?: SourceAccounts;
  learner?: string;
}

const heardLast = (courses: readonly Course[], { storage, sourceAccounts, learner }: ListeningHistory): Course[] =>
  courses
    .flatMap((course) => {
      const position = storedSourcePosition(storage, course, sourceIdentity(sourceAccounts, course), learner);
      const heardAt = asNumber(position?.time) > 0 && Date.parse(position?.updatedAt ?? '');
      return heardAt ? [{ course, heardAt }] : [];
    })
    .sort((one, other) => other.heardAt - one.heardAt)
    .slice(0, HISTORY_LENGTH)
    .map(({ course }) => course);

const seriesKey = (course: Course): string | undefined => {
  const series = courseSeries(course);
  return series && series.evidence !== 'unassigned' ? series.id : course.channel;
};

/** Best first. Stories that are equally good come in a new order every time. */
export const bedtimeRecommendations = (
  catalog: readonly Course[],
  { limit = 12, random, ...history }: ListeningHistory & { limit?: number; random?: Random },
): Course[] => {
  const candidates = catalog.filter(bedtimeEligible);
  const heard = heardLast(candidates, history);
  const familiarSeries = new Set(heard.map(seriesKey).filter(Boolean));
  const familiarLevels = new Set(heard.map(({ catalogGroup }) => catalogGroup).filter(Boolean));
  const scoreOf = (course: Course): number =>
    (familiarSeries.has(seriesKey(course)) ? 4 : 0) +
    (familiarLevels.has(course.catalogGroup) ? 2 : 0) +
    (isBedtimeStory(course) ? 3 : 0);

  return shuffled(candidates, random)
    .map((course) => ({ course, score: scoreOf(course) }))
    .sort((one, other) => other.score - one.score)
    .slice(0, limit)
    .map(({ course }) => course);
};
