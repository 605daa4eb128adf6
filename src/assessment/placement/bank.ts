// The questions as the page gets them, and their check. The server keeps the right answers and works out the score.

import { asList, asRecord, asText, hasKey } from '../../core/values/outside';

/**
 * Turns the unknown data of a question bank into typed questions, or throws at the first fault.
 * The version and the number of questions are checked before the questions are read one by one.
 * Each result is built anew from named members, so other members of the data don't get through.
 */
export const BANK_VERSION = 'listening-placement-v1.0.0';

/** Everybody gets this many questions. After them the server may add some. */
export const CORE_COUNT = 8;

const OPTION_COUNT = 4;
/**
 * The mere presence of one of these names refuses the bank, even with an empty value.
 */
const SCORING_MEMBERS = ['correctOptionId', 'skillWeights', 'transcript'];

export interface ListeningBankItem {
  id: string;
  /** "core" or "boundary". */
  phase: string;
  prompt: string;
  formatLabel: string;
  accentLabel: string;
  audio: { src: string; durationSeconds: number };
  options: { id: string; text: string }[];
}

const readItem = (value: unknown, earlier: ListeningBankItem[]): ListeningBankItem => {
  const item = asRecord(value);
  const id = asText(item.id);
  const { src, durationSeconds } = asRecord(item.audio);
  const options = asList(item.options).map(asRecord);
  // The id is checked first, since the later messages name the question by it.
  if (!id || earlier.some((other) => other.id === id)) throw new Error('听力题目编号无效');
  if (!asText(src) || typeof durationSeconds !== 'number') throw new Error(`${id} 缺少音频`);
  if (options.length !== OPTION_COUNT) throw new Error(`${id} 的选项无效`);
  if (SCORING_MEMBERS.some((name) => hasKey(item, name))) throw new Error('浏览器题库包含不应公开的评分数据');
  return {
    id,
    phase: asText(item.phase),
    prompt: asText(item.prompt),
    formatLabel: asText(item.formatLabel),
    accentLabel: asText(item.accentLabel),
    audio: { src: asText(src), durationSeconds },
    options: options.map((option) => ({ id: asText(option.id), text: asText(option.text) })),
  };
};

/**
 * Checks the questions but neither version nor count. The list read so far is handed to
 * `readItem`, which finds repeated ids with it; an id that comes twice therefore fails at its
 * second place.
 */
export const readBankItems = (items: unknown): ListeningBankItem[] =>
  asList(items).reduce<ListeningBankItem[]>((read, item) => [...read, readItem(item, read)], []);

export const validatePublicListeningBank = (bank: unknown): ListeningBankItem[] => {
  const { version, items } = asRecord(bank);
  if (version !== BANK_VERSION) throw new Error('听力题库版本无效');
  // Seven questions are refused and eight pass; there is no upper limit.
  if (asList(items).length < CORE_COUNT) throw new Error('听力题库缺少固定核心题');
  return readBankItems(items);
};
