// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { findAll } from '../../core/elements';
import { elementFrom } from '../../core/markup';
import { state } from '../../core/state';
import { courseSummaries, renderOfficialDocuments, renderStudyGuide } from './study_documents';

// An empty summary gives way to the description. English alone leaves the Chinese empty, and the
// standard sentence appears only when there is neither.
test.for([
  { members: { description: '简介', summary: '' }, zh: /^简介$/, en: '' },
  { members: { introEn: 'About bees.' }, zh: /^$/, en: 'About bees.' },
  { members: { topic: 'World Issues' }, zh: /^本集选自 本栏目，围绕《本集视频》.*主题方向为国际议题，/, en: '' },
])('the summary of $members', ({ members, zh, en }) => {
  expect(courseSummaries({ id: 'c', ...members })).toEqual({ zh: expect.stringMatching(zh), en });
});

test('a guide shows the sections that it has, and an odd member costs none of them', () => {
  const draw = (studyGuide: Record<string, unknown>) => elementFrom(renderStudyGuide({ id: 'c', studyGuide }));
  // The vocabulary is no list and null is no entry, so both drop out and the one exercise left is
  // numbered 1. Its prompt must come out as text, not as an element.
  const guide = draw({ vocabulary: 'none', dictation: [null, { promptEn: '<img>', answer: 7 }] });
  expect(findAll(guide, 'h3, summary').map(({ textContent }) => textContent)).toEqual(['听写练习', '1. <img>']);
  expect(draw({ summaryZh: '只有简介' }).textContent).toBe('本期暂未配套课后练习。');
});

test('the first readable document is open, and only a web address becomes a link', () => {
  // No document here has this path, so the choice falls on a.pdf, the first one with a path. The
  // transcript before it has none and stays pending.
  state.officialDocumentPath = 'of-another-course.pdf';
  const officialDocuments = [{ kind: 'transcript' }, { path: 'a.pdf' }, { path: 'b.pdf' }];
  const draw = (sourcePage: string) => elementFrom(renderOfficialDocuments({ id: 'c', officialDocuments, sourcePage }));
  const list = draw('javascript:alert(1)');
  expect(list.querySelector<HTMLElement>('.document-reader')?.dataset.pdfUrl).toBe('/media/a.pdf');
  expect(list.querySelector('.document-pending')?.textContent).toBe('官方文字稿登录授权后可阅读');
  expect([list, draw('https://example.org/')].map((panel) => findAll(panel, '.source-page-link').length)).toEqual([
    0, 1,
  ]);
});
