// The five open questions of the step "think", and the check of an answer on the device.

import { hasChinese } from '../../core/values/outside';
import { wordsOf } from '../../words/word_pattern';
import { wordKey } from './english_words';
import { wordKeysOf, type StudyRow } from './passages';

/**
 * The ids are more than labels: `THINKING_EN` is keyed by them, `thinkingProgress` looks answers
 * up by them, and `adviceOn` compares two of them as literal text. A renamed id has to change in
 * those places too, and an answer stored under the old id would no longer be counted.
 */
export const THINKING_PROMPTS = [
  {
    id: 'template-summary',
    title: '概括内容',
    question: '这段视频主要讲了什么？试着用一句话概括。',
    guide: '可以从“谁，在什么情况下，做了什么”开始。',
  },
  {
    id: 'template-evidence',
    title: '找到细节',
    question: '哪个细节让你印象最深？它在视频中是怎样呈现的？',
    guide: '找一句话、一个动作或一组数据作为依据。',
  },
  {
    id: 'template-viewpoint',
    title: '表达观点',
    question: '你怎样看待人物的做法或视频中的观点？为什么？',
    guide: '说出你的理由；也可以比较另一种可能的看法。',
  },
  {
    id: 'template-connection',
    title: '联系生活',
    question: '这与你的生活或已有知识有什么联系？举一个例子。',
    guide: '想一想亲身经历、看过的故事，或相似的现象。',
  },
  {
    id: 'template-question',
    title: '继续探索',
    question: '看完后，你还想问什么？准备怎样寻找答案？',
    guide: '提出一个具体问题，再想一个可以行动的下一步。',
  },
] as const;

/**
 * The keys repeat the ids of `THINKING_PROMPTS`. Two of the starters contain three dots to be
 * filled in, which `PLACEHOLDER` finds if the learner leaves them standing.
 */
export const THINKING_EN = {
  'template-summary': {
    title: 'Sum it up',
    question: 'What is this video mainly about?',
    guide: 'Describe who does what, and why it matters.',
    starter: 'The video is about ',
  },
  'template-evidence': {
    title: 'Find the evidence',
    question: 'Which detail stands out to you? What does the video show?',
    guide: 'Use a specific example or a short quotation from the video.',
    starter: 'One detail that stands out is ',
  },
  'template-viewpoint': {
    title: 'Share your view',
    question: 'What do you think about the idea or action in this video? Why?',
    guide: 'Explain your opinion. A different view is welcome when you give reasons.',
    starter: 'I think ... because ',
  },
  'template-connection': {
    title: 'Make a connection',
    question: 'How does this connect to your life or something you know?',
    guide: 'Give one example and explain the connection.',
    starter: 'This reminds me of ',
  },
  'template-question': {
    title: 'Keep exploring',
    question: 'What would you like to find out next? How will you find out?',
    guide: 'Ask a specific question and suggest a way to explore it.',
    starter: 'I wonder ... To find out, I could ',
  },
} as const;

/** The number of prompts with an answer. */
export const thinkingProgress = (answers: Readonly<Record<string, string>>): number =>
  THINKING_PROMPTS.filter(({ id }) => answers[id]?.trim()).length;

export const SELF_CHECK_DISCLAIMER =
  '这是本机表达自检，不是 AI 评分，也不能判断事实、语法或观点是否正确。开放题没有唯一答案；准确引用原片、说明理由，比追求分数更有用。';

/**
 * Whole words in either case, so "Also" does not count as "so".
 */
const REASON = /\b(?:because|since|reason|as|therefore|so)\b/i;
const ACTION = /\b(?:could|will|ask|search|read|find|research|look|check|watch)\b/i;
const PLACEHOLDER = /…|\.{3}|\b(?:TODO|xxx)\b/i;

const adviceOn = (promptId: string, answer: string, words: number): string[] => {
  if (!answer) return ['先写下你的回答；可以用上面的英文句首提示。'];
  // Must come after the test for an empty answer, which would have no words either. What is left
  // here is a draft with text but no words that `wordsOf` counts.
  if (words === 0) return ['中文草稿已保留。试着把其中一个意思写成英文，不必一次写完。'];
  const advice: [applies: boolean, tip: string][] = [
    [hasChinese(answer), '英文与中文混合的草稿可以保留；再尝试替换一个中文表达。'],
    [words < 4, '目前英文较短。试着补充人物、动作或一个具体细节。'],
    [PLACEHOLDER.test(answer), '还有省略号或占位内容；补上你自己的想法后再核对。'],
    [
      promptId === 'template-viewpoint' && !REASON.test(answer),
      '可以用 because 引出理由；已有隐含理由时，请自行核对是否清楚。',
    ],
    [
      promptId === 'template-question' && !ACTION.test(answer),
      '再加一个寻找答案的行动，例如查资料、问问题或看下一段。',
    ],
  ];
  const tips = advice.filter(([applies]) => applies).map(([, tip]) => tip);
  // The list is never empty, and it is a new array on each call, so `thinkingFeedback` may push to
  // it.
  return tips.length > 0 ? tips : ['已写出英文内容。接下来对照原片核实事实，再检查用词与语法。'];
};

/** Undefined for a single word, which proves nothing. */
const rowQuoted = (quotation: string, rows: readonly StudyRow[]): StudyRow | undefined => {
  const wanted = wordKey(quotation);
  // The position in the keys is used as the position in `rows`, so both must have the same order.
  // The first row that contains the words wins; if none does, `findIndex` gives -1, and `rows[-1]`
  // is undefined.
  return wanted.includes(' ') ? rows[wordKeysOf(rows).findIndex((key) => key.includes(wanted))] : undefined;
};

export const thinkingFeedback = (promptId: string, written: string, rows: readonly StudyRow[]) => {
  const answer = written.trim();
  const words = wordsOf(answer).length;
  const tips = adviceOn(promptId, answer, words);
  // Takes straight or curly quotation marks around 3 to 200 characters on one line, so a quoted
  // "Hi" is passed over. The marks are part of each match. Without a match the result is null,
  // hence the empty list.
  const quotations = answer.match(/[“"][^“”"\r\n]{3,200}[”"]/g) ?? [];
  // A quotation without a row adds nothing, so `evidence` is shorter than `quotations` exactly
  // when at least one was not found. Two quotations from the same row list that row twice.
  const evidence = quotations.flatMap((quotation) => rowQuoted(quotation, rows) ?? []);
  if (evidence.length < quotations.length) {
    tips.push('部分引文未在已载入的字幕中逐字找到。可能是转述或字幕不全，请回听核实，不能据此判错。');
  }
  return { words, tips, evidence };
};
