// Ties the clips of plan_clips.txt to the subtitles of their episodes, and writes the reviews that the app carries.

import { readFileSync, writeFileSync } from 'node:fs';
import * as v from 'valibot';
import { courseId } from '../../server/catalogue/courses';
import type { Episode } from '../../server/catalogue/episode';
import { PLAN_REVIEW_VERSION, type PlanClip, type PlanContentReview } from '../../src/plans/reviewed_clips';
import { PLAN_DEMANDS } from '../../src/plans/starting_point';
import { readRows } from '../../src/words/content/rows';
import { inProject } from '../project';
import { passageOf } from './passages';

/**
 * Makes the app's JSON of reviewed clips from a text that is cut at each line beginning with
 * "review ". The first row of a piece names the episode, the family and the ages; the other rows
 * are clips. `passageOf` turns a clip's sentence numbers into times, so the episodes must come
 * with their sentences already timed. The file is written once, after the last review, so a bad
 * row leaves the old one as it was.
 */
const families = {
  starter: {
    version: '20261009-starter-v1',
    reviewedAt: '2026-10-09T02:03:48+08:00',
    adultAccompanimentRequired: false,
  },
  preschool: {
    version: PLAN_REVIEW_VERSION,
    reviewedAt: '2026-10-08T23:03:18.388025+00:00',
    adultAccompanimentRequired: true,
  },
};

const part = v.string();
const reviewHeading = v.tupleWithRest(
  [part, v.picklist(['starter', 'preschool']), v.pipe(part, v.regex(/^\d+-\d+$/))],
  part,
);
/**
 * Nine parts are required: the four that `planClip` names first, three keywords, a question and an
 * answer. A tenth is the support for parents.
 */
const clipRow = v.tupleWithRest([part, part, v.picklist(PLAN_DEMANDS), part, part, part, part, part, part], part);

const keyword = (entry: string) => {
  // The last space divides the entry, so the English may have several words but the Chinese must
  // have no space: "ice cream 冰淇淋" gives "ice cream" and "冰淇淋".
  const [, en = '', zh = ''] = /^(.+) (\S+)$/.exec(entry) ?? [];
  return { en, zh };
};

const planClip = (episode: Episode, row: string[]): PlanClip => {
  const [id, numbers, demand, echoNumber, ...others] = v.parse(clipRow, row);
  // The cast holds because `clipRow` has made sure of the question and the answer. Without a tenth
  // part, `parentSupport` is undefined and does not appear in the JSON.
  const [question, answer, parentSupport] = others.slice(3) as [string, string, string?];
  const passage = passageOf(episode, numbers);
  // `passageOf` throws where it finds nothing, so there is a first sentence here and in the
  // passage. Of a range, the echo takes just the first.
  const { start, end, en, zh } = passageOf(episode, echoNumber)[0]!;
  return {
    id,
    start: passage[0]!.start,
    end: passage.at(-1)!.end,
    demand,
    keywords: others.slice(0, 3).map(keyword),
    question,
    answer,
    echo: { start, end, en, zh },
    parentSupport,
  };
};

const planReview = (episode: Episode, heading: string[], clips: string[][]): PlanContentReview => {
  const [, family, ages, ...topics] = v.parse(reviewHeading, heading);
  const { version, reviewedAt, adultAccompanimentRequired } = families[family];
  // The heading's pattern guarantees two numbers: "3-6" gives 3 and 6.
  const [minAge, maxAge] = ages.split('-').map(Number) as [number, number];
  const { id, sentences } = episode;
  return {
    id: `${version}:${id.split('-').at(-1)}`,
    courseId: courseId(episode),
    contentVersion: episode.version,
    reviewerType: 'ai',
    reviewedAt,
    reviewScope: `Read all ${sentences.length} subtitle cues and inspected 1 frame of the film's one scene; the sound was not heard.`,
    minAge,
    maxAge,
    adultAccompanimentRequired,
    rightsEvidence: 'Text, drawing and film are our own sample material.',
    readyTasks: ['watch', 'listen'],
    topics,
    clips: clips.map((row) => planClip(episode, row)),
  };
};

export const makePlanClips = (episodes: Episode[]): void => {
  // What stands before the first review is dropped, so the file can open with notes.
  const [, ...manuscripts] = readFileSync(inProject('tools/content/plan_clips.txt'), 'utf8').split(/^review /m);
  const reviews = manuscripts.map(readRows).map(([heading = [], ...clips]) => {
    const episode = episodes.find(({ id }) => id === heading[0]);
    if (!episode) throw new Error(`plan_clips.txt: there is no episode ${heading[0]}.`);
    return planReview(episode, heading, clips);
  });
  writeFileSync(inProject('src/plans/reviewed_clips.json'), `${JSON.stringify(reviews, null, 2)}\n`);
};
