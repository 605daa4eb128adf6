// Reads episodes.txt, whose head explains its form. A mistake in it is reported with the episode that holds it.

import * as v from 'valibot';
import { episodeMarks, type Episode } from '../../server/catalogue/episode';
import { pronunciationOf } from '../../server/words/pronunciation';

/**
 * Turns the text into manuscripts in two passes. The first cuts the rows into one section for each
 * episode heading, with the programme's entries copied in front of the episode's own. The second
 * checks a section's entries and looks up what they refer to. An episode's spoken lines are read
 * first, since its words, questions, notes and articles take their sentences from them. The first
 * mistake throws, so a caller gets either the whole list or nothing.
 */
export interface Line {
  id: string;
  voice: string;
  en: string;
  zh: string;
}

/** An episode before it is spoken. */
export interface Manuscript {
  /**
   * The sentences and the duration are left out because they are known only once the lines have
   * been spoken.
   */
  facts: Omit<Episode, 'sentences' | 'duration' | 'version' | 'scriptVersion'>;
  lines: Line[];
  drawing: string;
  /**
   * Stretches the speech: 1 is the voice's own speed, and a larger number is slower.
   */
  pace: number;
}

interface Entry {
  key: string;
  parts: string[];
}

interface Section {
  id: string;
  programme: string;
  /** The programme's entries, then the episode's own, which win. */
  entries: Entry[];
}

/**
 * "12 slt" gives the number 12 and the voice slt. This match alone tells a sentence from the other
 * entries.
 */
const sentenceKey = /^(\d+) (slt|rms|awb)$/;
const programmeKeys = ['source', 'category', 'media', 'level', 'pace', 'topic'];
const episodeKeys = ['title', 'days ago', 'drawing', 'marks', 'summary', 'goal', 'word', 'question', 'note', 'article'];

const readEntry = (row: string): Entry => {
  // The key ends at the first colon, so a value may hold more of them: "title: A: B | C" gives the
  // parts "A: B" and "C". A row of another form leaves the key empty, which the next check
  // refuses.
  const [, key = '', value = ''] = /^([^:]+): (.+)$/.exec(row) ?? [];
  if (!sentenceKey.test(key) && ![...programmeKeys, ...episodeKeys].includes(key)) {
    throw new Error(`This line is not understood: ${row}`);
  }
  return { key, parts: value.split(' | ') };
};

const readSections = (text: string): Section[] => {
  const sections: Section[] = [];
  let programme = { name: '', entries: [] as Entry[] };
  let open = programme.entries;
  for (const row of text.split('\n').map((line) => line.trim())) {
    if (!row || row.startsWith('//')) continue;
    const [, heading, name = ''] = /^(programme|episode) (.+)$/.exec(row) ?? [];
    if (heading === 'programme') {
      // A new array, so that entries of this programme cannot reach the one before.
      open = [];
      programme = { name, entries: open };
    } else if (heading === 'episode') {
      // A copy, so that an episode's entries stay out of its programme. It is taken at the
      // heading: what a programme shares has to stand above its first episode, because later rows
      // belong to the episode that is open.
      open = [...programme.entries];
      sections.push({ id: name, programme: programme.name, entries: open });
    } else {
      open.push(readEntry(row));
    }
  }
  return sections;
};

const part = v.string('a part of a line is missing');
/**
 * The decimal check must come before `Number`, which would make 0 of an empty text.
 */
const figure = v.pipe(part, v.decimal(), v.transform(Number));
const pair = v.tuple([part, part]);

const refuseRepeats = (ids: string[]) => {
  // `indexOf` finds the first place of an id, so a second one is caught at its own index.
  const repeated = ids.find((id, index) => ids.indexOf(id) !== index);
  if (repeated) throw new Error(`${repeated} stands twice`);
};

const readLines = ({ id, entries }: Section): Line[] =>
  entries.flatMap(({ key, parts }) => {
    const [, number, voice] = sentenceKey.exec(key) ?? [];
    if (!voice) return [];
    const [en, zh] = v.parse(pair, parts);
    return { id: `${id}.${number}`, voice, en, zh };
  });

/**
 * The spaces at both ends make a search match whole words only: " cat " is not in " the category
 * ". Capitals and punctuation do not count.
 */
const spacedWords = (text: string) => ` ${text.toLowerCase().replace(/[^a-z0-9']+/g, ' ')} `;

const lineThatSays = (lines: Line[], passage: string): Line => {
  // The first sentence that holds the passage wins, so a passage meant for a later one has to be
  // longer.
  const line = lines.find(({ en }) => spacedWords(en).includes(spacedWords(passage)));
  if (!line) throw new Error(`no sentence says "${passage}"`);
  return line;
};

const readWord = (parts: string[], lines: Line[]) => {
  const [term, partOfSpeech, meaning] = v.parse(v.tuple([part, part, part]), parts);
  const { en, zh } = lineThatSays(lines, term);
  const phonetic = pronunciationOf(term)[0]?.ipa;
  if (!phonetic) throw new Error(`nobody knows how to say "${term}"`);
  return { term, partOfSpeech, phonetic, meaning, exampleEn: en, exampleZh: zh };
};

const numberedLine = (lines: Line[], number: string): Line => {
  // The dot keeps sentence 3 from matching an id that ends in ".13".
  const line = lines.find(({ id }) => id.endsWith(`.${number}`));
  if (!line) throw new Error(`there is no sentence ${number}`);
  return line;
};

const readQuestion = (parts: string[], lines: Line[]) => {
  // Five parts are required; however many follow are the wrong choices.
  const form = v.tupleWithRest([part, part, part, part, part], part);
  const [number, questionEn, questionZh, answerEn, answerZh, ...wrongChoices] = v.parse(form, parts);
  return { questionEn, questionZh, answerEn, answerZh, wrongChoices, anchor: numberedLine(lines, number).en };
};

const readNote = (parts: string[], lines: Line[]) => {
  const [passage, explanation] = v.parse(pair, parts);
  // The slashes mark groups within one sentence: "in the / morning" is looked up as "in the
  // morning", but kept as two groups.
  const groups = passage.split(' / ');
  return { anchor: lineThatSays(lines, groups.join(' ')).en, explanation, groups };
};

const readArticle = (parts: string[], lines: Line[]) => {
  const [first, last, title] = v.parse(v.tuple([part, part, part]), parts);
  // `numberedLine` returns the very objects of `lines`, so `indexOf` finds them. The 1 takes in
  // the last sentence: 2 to 4 gives three.
  const told = lines.slice(lines.indexOf(numberedLine(lines, first)), lines.indexOf(numberedLine(lines, last)) + 1);
  return { title, en: told.map(({ en }) => en).join(' '), zh: told.map(({ zh }) => zh).join('') };
};

const readManuscript = (section: Section): Manuscript => {
  const every = (wanted: string) => section.entries.filter(({ key }) => key === wanted).map(({ parts }) => parts);
  // The last entry wins, which lets an episode's own stand in for its programme's. A missing key
  // gives an empty list, so its first part is undefined, and the checks below refuse that or put a
  // default in its place.
  const last = (key: string) => every(key).at(-1) ?? [];
  const lines = readLines(section);
  // Has to come before the lookups by number, which would silently take the first of two.
  refuseRepeats(lines.map(({ id }) => id));
  const [source, kidsGroup] = last('source');
  const [topic, ...tags] = last('topic');
  const [title, titleZh] = v.parse(pair, last('title'));
  const articles = every('article').map((parts) => readArticle(parts, lines));
  return {
    lines,
    drawing: last('drawing')[0] ?? '',
    pace: v.parse(figure, last('pace')[0] ?? '1'),
    facts: {
      id: v.parse(v.pipe(part, v.regex(/^[\w-]+$/)), section.id),
      source: v.parse(v.picklist(['learn', 'kids']), source),
      kidsGroup,
      programme: section.programme,
      category: v.parse(part, last('category')[0]),
      topic: v.parse(part, topic),
      tags,
      media: v.parse(v.picklist(['video', 'audio']), last('media')[0]),
      level: v.parse(v.optional(figure), last('level')[0]),
      title,
      titleZh,
      daysAgo: v.parse(figure, last('days ago')[0]),
      marks: v.parse(v.array(v.picklist(episodeMarks)), last('marks')),
      summary: last('summary')[0] ?? '',
      goals: every('goal').flat(),
      words: every('word').map((parts) => readWord(parts, lines)),
      questions: every('question').map((parts) => readQuestion(parts, lines)),
      notes: every('note').map((parts) => readNote(parts, lines)),
      ...(articles.length > 0 && { articles }),
    },
  };
};

export const readManuscripts = (text: string): Manuscript[] => {
  const sections = readSections(text);
  // Stays outside the `try` below, as its message already names the episode.
  refuseRepeats(sections.map(({ id }) => id));
  return sections.map((section) => {
    try {
      return readManuscript(section);
    } catch (cause) {
      throw new Error(`Episode ${section.id}: ${cause instanceof Error ? cause.message : String(cause)}`, { cause });
    }
  });
};
