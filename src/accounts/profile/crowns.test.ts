/*
 * Checks which crown an assessment earns and how it is drawn. Replies are built as the server
 * would send them and pass through the real reader first, so a case covers reading and judging
 * together. Each case changes one detail of a sound assessment.
 */
import { expect, test } from 'vitest';
import { markupText } from '../../core/markup';
import { readLearnerProfileReply } from './learner_profile';
import { assessmentCrown, crownSvg } from './crowns';

const band = (practiceBand: number, change = {}) => ({
  valid: 6,
  correct: 4,
  evidenceStatus: 'repeated-task-evidence',
  practiceBand,
  ...change,
});

const assessed = (listening: unknown, reading: unknown, change = {}) =>
  readLearnerProfileReply({
    scope: 'owner',
    profile: null,
    latestCompletedAssessment: {
      id: 'a',
      completedAt: '2026-03-01T08:00Z',
      result: { domains: { listening, reading } },
      ...change,
    },
  });

// Bands 3 and 1 give the crown of band 1. A domain that does not count leaves the starting crown,
// while unsound counts, such as 7 correct of 6 valid, leave none.
test.for([
  ['the lower of two corroborated bands', assessed(band(3), band(1)), '星辉冠'],
  ['the highest bands', assessed(band(4), band(4)), '星河冠'],
  ['one measured domain', assessed(band(4), undefined), '启程冠'],
  ['a domain without repeated evidence', assessed(band(4), band(4, { evidenceStatus: 'single' })), '启程冠'],
  ['a band off the scale', assessed(band(5), band(5)), '启程冠'],
  ['no sound count', assessed(band(2, { valid: 0 }), band(2, { correct: 7 })), undefined],
  ['an unreadable time', assessed(band(2), band(2), { completedAt: 'soon' }), undefined],
] as const)('the crown for %s', ([, reply, label]) => {
  expect(assessmentCrown(reply, '')?.label).toBe(label);
});

test("the owner's assessment does not crown a learner", () => {
  expect(assessmentCrown(assessed(band(2), band(2)), 'learner-1')).toBeNull();
});

test('two crowns on one page do not share a gradient', () => {
  // If the pattern matched nothing, both calls would give undefined and the test would fail as
  // well.
  const gradientOfNextCrown = () => /id="(bcn-crown-\d+)"/.exec(markupText(crownSvg({ tier: 3 })))?.[1];
  expect(gradientOfNextCrown()).not.toBe(gradientOfNextCrown());
});

// Below the scale, between two tiers and above it.
test.for([0, 2.5, 6])('the tier %d draws nothing', (tier) => {
  expect(crownSvg({ tier })).toBe('');
});
