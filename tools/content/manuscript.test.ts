// The reader of the content file, and whether the committed sample was made from the file as it is now.

import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { heldEpisodes } from '../../server/catalogue/episodes';
import { inProject } from '../project';
import { readManuscripts } from './manuscript';
import { scriptVersion } from './speech';

/**
 * A valid episode with the single sentence `cat.1`, to which a test adds its rows. Only the first
 * added row gets the indentation of the template, so the tests count on the reader ignoring it.
 */
const episodeWith = (...rows: string[]) =>
  readManuscripts(`
    programme 故事
    source: learn
    category: 生活口语
    media: audio
    topic: Daily English

    episode cat
    title: The Cat | 猫
    days ago: 0
    1 slt: The cat sleeps. | 猫在睡觉。
    ${rows.join('\n')}`)[0]!;

// The written number makes the id, and the order of rows makes the order of sentences. `question:
// 2` therefore means `cat.2`, "It wakes.", although "It rains." stands second.
test('a sentence keeps its id and its questions when another is put before it', () => {
  const { lines, facts } = episodeWith(
    '3 rms: It rains. | 下雨了。',
    '2 slt: It wakes. | 它醒了。',
    'question: 2 | And then? | 然后呢？ | It wakes. | 它醒了。',
  );
  expect(lines.map(({ id }) => id)).toEqual(['cat.1', 'cat.3', 'cat.2']);
  expect(facts.questions).toMatchObject([{ anchor: 'It wakes.' }]);
});

// Each row is the only mistake in an otherwise valid episode. "sleep" fails although the sentence
// has "sleeps", so a word has to match in the form that is spoken.
test.each([
  ['1 slt: Again. | 又一次。', 'Episode cat: cat.1 stands twice'],
  ['2 slt: No translation.', 'Episode cat: a part of a line is missing'],
  ['word: sleep | v. | 睡觉', 'no sentence says "sleep"'],
  ['note: The dog / sleeps | 狗', 'no sentence says "The dog sleeps"'],
  ['question: 4 | Who? | 谁？ | The cat. | 猫。', 'there is no sentence 4'],
  ['sumary: 猫', 'This line is not understood: sumary: 猫'],
])('the mistake in "%s" is named', (row, message) => {
  expect(() => episodeWith(row)).toThrow(message);
});

test('the committed sample says what episodes.txt says, in the same way; if not, run `npm run content`', () => {
  const written = readManuscripts(readFileSync(inProject('tools/content/episodes.txt'), 'utf8'));
  // Duration and version are left out because they result from speaking, which the manuscript
  // alone can't tell. The script version stays among the facts and is compared.
  const made = heldEpisodes().map(({ sentences, duration: _duration, version: _version, ...facts }) => {
    return { ...facts, texts: sentences.map(({ id, en, zh }) => [id, en, zh]) };
  });
  expect(made).toEqual(
    written.map(({ facts, ...script }) => ({
      ...facts,
      scriptVersion: scriptVersion(script),
      texts: script.lines.map(({ id, en, zh }) => [id, en, zh]),
    })),
  );
});
