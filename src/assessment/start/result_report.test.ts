// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { findAll, partOf } from '../../core/elements';
import { cleanLabel } from '../../core/values/labels';
import type { AssessmentDomainResult } from '../../core/learning/assessment_result';
import { elementFrom } from '../../core/markup';
import { confirmedAt } from '../../plans/test_plans';
import { assessmentResultReport } from './result_report';

/**
 * Only listening varies. The empty `completedAt` parses to no date, so the heading goes without
 * one.
 */
const reportOn = (listening: AssessmentDomainResult) =>
  elementFrom(assessmentResultReport({ domains: { listening, reading: confirmedAt(1) } }, { completedAt: '' }));

const labelled = (change: AssessmentDomainResult) => confirmedAt(1, { practiceLabel: '基础', ...change });

// The base fixture has 7 right of 8 valid. With 9 valid, 700 / 9 rounds to 78%. With 7 valid the
// ratio is perfect, yet fewer than eight valid answers leave the starting point unconfirmed. None
// valid, or 9 right of 8, counts as no valid answers at all and gives a dash.
test.for<[AssessmentDomainResult, string[]]>([
  [labelled({ valid: 9 }), ['听读答题报告已保存', '7 / 9 有效答对 · 78% 正确率', '基础']],
  [labelled({ valid: 7 }), ['听读答题报告已保存', '7 / 7 有效答对 · 100% 正确率', '起点待复核']],
  [
    labelled({ evidenceStatus: 'below-task-range' }),
    ['听读答题报告已保存', '7 / 8 有效答对 · 88% 正确率', '起点待复核'],
  ],
  [labelled({ valid: 0, correct: 0 }), ['本次证据尚不完整', '—待补充证据', '起点待复核']],
  [labelled({ correct: 9 }), ['本次证据尚不完整', '—待补充证据', '起点待复核']],
])('a report claims no more than was measured: %o', ([listening, expected]) => {
  const report = reportOn(listening);
  // The selectors name no domain, so what they find belongs to the first section, which is
  // listening.
  const places = ['[data-result-completion] h2', '.v3-result-ratio', '[data-result-topic]'];
  expect(places.map((place) => cleanLabel(partOf(report, place).textContent))).toEqual(expected);
});

test('the typical answers are two wrong ones and a right one, of those that counted', () => {
  const item = (prompt: string, correct: boolean, eligible = true) => ({
    prompt,
    eligible,
    correctOption: 'key',
    first: { correct },
  });
  // `seen` is wrong but not eligible, so it is passed over, and `c` is the third wrong one, so it
  // is cut. `right` comes first here and last in the report. The prompt `<i>` must come out as
  // text and not as an element.
  const itemEvidence = [
    item('right', true),
    item('seen', false, false),
    item('<i>', false),
    item('b', false),
    item('c', false),
  ];
  const prompts = findAll(reportOn(labelled({ itemEvidence })), '.v3-result-examples b');
  expect(prompts.map(({ textContent }) => textContent)).toEqual(['<i>', 'b', 'right']);
});
