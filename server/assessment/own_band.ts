// What the answers of one domain say about the learner's own band, and where the next question would tell most.
//
// All answers that count are weighed together, whichever group they came in, so no single one decides: a slip is
// outweighed by the answers after it, and a question that was easier than wanted can never lower the result.

import { TOP_BAND } from '../../src/core/learning/assessment_result';
import { sum } from '../../src/core/values/numbers';

/** A question's band, and whether it was answered rightly. */
export type Outcome = [band: number, right: boolean];

export const bands = Array.from({ length: TOP_BAND + 1 }, (_, band) => band);

/** Even the easiest questions are too hard. */
export const BELOW_RANGE = -1;

const ownBands = [BELOW_RANGE, ...bands];

/** Of a right answer: below the own band, in it, one above it, and further up, where it is little more than a guess. */
const chances = [0.9, 0.8, 0.4, 0.2];

const chanceOf = (ownBand: number, [band, right]: Outcome): number => {
  const chance = chances[Math.min(Math.max(band - ownBand + 1, 0), chances.length - 1)]!;
  return right ? chance : 1 - chance;
};

/** How likely each own band is, in the order of `ownBands`; together they make 1. */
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

/** The doubt that is left, as entropy. */
const doubt = (weights: number[]) => -sum(weights.map((weight) => weight * Math.log(weight)));

const combinations = (count: number, chosen: number): number =>
  chosen === 0 ? 1 : (combinations(count - 1, chosen - 1) * count) / chosen;

/** The doubt to expect after so many more questions of one band. */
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
