// What the answers in one domain tell about the learner's own band, and which question would tell most next. All valid
// answers count together, whichever group they belong to. So a slip is outweighed by later answers, and an easier
// question than planned can never lower the result.

import { TOP_BAND } from '../../src/core/learning/assessment_result';
import { sum } from '../../src/core/values/numbers';

/** A question's band, and whether the answer was right. */
export type Outcome = [band: number, right: boolean];

export const bands = Array.from({ length: TOP_BAND + 1 }, (_, band) => band);

/** The own band of a learner for whom even the easiest questions are too hard. */
export const BELOW_RANGE = -1;

const ownBands = [BELOW_RANGE, ...bands];

/**
 * The chances of a right answer: below the own band, in it, one band above it, and higher, where it is little more than
 * a guess.
 */
const chances = [0.9, 0.8, 0.4, 0.2];

const chanceOf = (ownBand: number, [band, right]: Outcome): number => {
  const chance = chances[Math.min(Math.max(band - ownBand + 1, 0), chances.length - 1)]!;
  return right ? chance : 1 - chance;
};

/** How likely each band is the own one, in the order of `ownBands`. The sum is 1. */
const weigh = (outcomes: readonly Outcome[]): number[] => {
  const products = ownBands.map((own) => outcomes.reduce((product, one) => product * chanceOf(own, one), 1));
  return products.map((product) => product / sum(products));
};

export const likeliestBand = (outcomes: readonly Outcome[]) => {
  const weights = weigh(outcomes);
  const certainty = Math.max(...weights);
  const place = weights.indexOf(certainty);
  return { band: ownBands[place]!, certainty, higher: sum(weights.slice(place + 1)) };
};

/** The uncertainty that is left, as entropy. */
const doubt = (weights: number[]) => -sum(weights.map((weight) => weight * Math.log(weight)));

const combinations = (count: number, chosen: number): number =>
  chosen === 0 ? 1 : (combinations(count - 1, chosen - 1) * count) / chosen;

/** The uncertainty to expect after so many more questions of one band. */
const doubtAfter = (outcomes: readonly Outcome[], band: number, count: number): number => {
  const weights = weigh(outcomes);
  const endings = Array.from({ length: count + 1 }, (_, right) => {
    const answers = Array.from({ length: count }, (_unused, index): Outcome => [band, index < right]);
    const chance = sum(
      ownBands.map((own, place) => answers.reduce((product, one) => product * chanceOf(own, one), weights[place]!)),
    );
    return combinations(count, right) * chance * doubt(weigh([...outcomes, ...answers]));
  });
  return sum(endings);
};

export const tellingBand = (outcomes: readonly Outcome[], count: number): number => {
  const doubts = bands.map((band) => doubtAfter(outcomes, band, count));
  return doubts.indexOf(Math.min(...doubts));
};
