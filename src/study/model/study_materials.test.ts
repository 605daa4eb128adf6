/*
 * Runs the raw material of an episode through resolveStudyMaterials and checks what a learner
 * would get, above all which source wins when another has nothing usable. The searches for
 * quotations, words and reading groups are tested directly on small rows. In the lists for rowsOf,
 * a number between two texts is the pause in seconds.
 */
import { expect, test } from 'vitest';
import type { JsonRecord } from '../../core/values/outside';
import { exactEvidence } from './passages';
import { readingGroups, vocabularyForCue } from './sentence_help';
import { normalizeStudyGuide } from './study_guide';
import { resolveStudyMaterials } from './study_materials';
import { rowsOf } from './test_rows';

const resolve = (material: JsonRecord, rows = rowsOf('Bees dance to talk.'), id = 'bees') =>
  resolveStudyMaterials({ id, title: 'Bees', titleZh: '蜜蜂' }, rows, material);

/**
 * Sends a single question through the whole path, from cleaning to the search for evidence.
 * Undefined if the question did not survive.
 */
const questionFrom = (question: object) =>
  resolve({ studyGuide: { comprehension: [question] } }).editorial?.questions[0];

// A pause of 1 second still joins two rows, 1.3 is over the limit of 1.2. In the fourth case the
// first two rows hold the quotation as well, but the third holds it alone and is shorter, so the
// passage starts at 4. "…" has no words and is found nowhere.
test.for<[(string | number)[], string, number | undefined]>([
  [['How', 1, 'are you?'], 'how are you', 0],
  [['How', 1.3, 'are you?'], 'how are you', undefined],
  [['Take care.'], 'are', undefined],
  [['Well, how', 'are you?', 'How are you?'], 'How are you', 4],
  [['Take care.'], '…', undefined],
])('in %j, "%s" is found at %s', ([lines, anchor, start]) => {
  expect(exactEvidence(rowsOf(...lines), anchor)?.start).toBe(start);
});

test('a question keeps the id under which its answers are stored', () => {
  // The id is a fingerprint of the prompt and answer joined together. A change to either the
  // joining or the fingerprint would cut learners off from answers already stored.
  expect(questionFrom({ questionEn: 'Q', answerEn: 'A' })?.id).toBe('source-q1jtovt3');
});

// Each case spoils one member of a sound question. The last one passes readChoices and loses its
// choice only later, because the subtitles do not have the quotation.
test.for([
  [{}, true],
  [{ choices: ['a', 'a'] }, false],
  [{ choices: ['a', ''] }, false],
  [{ correctIndex: '1' }, false],
  [{ correctIndex: 2 }, false],
  [{ anchor: 'Bees sing' }, false],
] as const)('a choice question with %j can be marked: %s', ([changes, isChoice]) => {
  const sound = { type: 'choice', choices: ['a', 'b'], correctIndex: 1, anchor: 'dance to talk' };
  const question = questionFrom({ questionEn: 'Why?', answerZh: '为了交流', ...sound, ...changes });
  expect(question).toMatchObject({ prompt: 'Why?', choice: isChoice ? { correctIndex: 1 } : undefined });
});

test('a guide of placeholders gives way to the prepared editorial', () => {
  // "POINT 2" counts as a placeholder in any case. It is the only question, so the guide yields no
  // editorial and the prepared one is used.
  const studyGuide = { summaryZh: '蜜蜂', comprehension: [{ questionEn: 'What?', answerEn: 'POINT 2' }] };
  const editorial = {
    topic: '舞蹈',
    outline: ['第 3 个要点', '<b>跳舞</b>'],
    questions: [{ id: 'own', prompt: '为什么？', answer: '交流' }],
  };
  const materials = resolve({ summaryZh: '本期视频选自某节目', studyGuide, prepared: { editorial } });
  // The summary only names the source and becomes empty. The placeholder goal is gone, the tags
  // are stripped, and the question has its own id in place of a fingerprint.
  expect(materials).toMatchObject({
    summary: '',
    editorial: { title: '蜜蜂', topic: '舞蹈', outline: ['跳舞'], questions: [{ id: 'own' }] },
  });
});

test('what was written for an episode is dropped where its subtitles say something else', () => {
  // The id is that of an episode with texts of its own, but the row here is a different sentence.
  const { editorial, sentences } = resolve(
    {},
    rowsOf('The storm passed early this morning, they say.'),
    'news-harbour-lights',
  );
  expect([editorial, sentences.map(({ zh }) => zh)]).toEqual([undefined, ['']]);
});

test('subtitles without punctuation are dictated row by row', () => {
  // The row of one word gives no item. For lists toMatchObject compares the length too, so a
  // second sentence would fail.
  expect(resolve({}, rowsOf('so the bees begin to', 'dance')).sentences).toMatchObject([
    { en: 'so the bees begin to', kind: 'excerpt' },
  ]);
});

test("a sentence's words come from the guide first, whole and once", () => {
  // "care" must not be found inside "scare". "Water" matches whatever its case, and then keeps the
  // core bank from adding "water" again.
  const vocabulary = ['care', 'Water'].map((term) => ({ term, meaning: '讲义' }));
  const words = vocabularyForCue(rowsOf('Apple and water scare apple.')[0]!, normalizeStudyGuide({ vocabulary }));
  expect(words.map(({ term }) => term)).toEqual(['Water', 'apple']);
});

test('reading groups follow the punctuation inside a sentence', () => {
  // A comma or semicolon stays with its group, while the dashes disappear. The full stop of "Mr."
  // does not cut.
  const groups = readingGroups('First, we listen; then — if Mr. Li can — we repeat.');
  expect(groups.join('|')).toBe('First,|we listen;|then|if Mr. Li can|we repeat.');
});
