// Scores a recording against its text, offline, by forced alignment in a worker. Recordings are not stored.

import type { PracticeKind, PronunciationResult } from '../../src/core/learning/pronunciation';
import { Refusal } from '../core/failures';
import { createWorker, type JobWorker } from '../core/worker';
import type { Alignment, AlignmentJob } from './aligner';
import { cutToSpeech, holdsSpeech, holdsVoice, noSpeech, readRecording } from './recording';
import { scoreAlignment } from './scores';

/** The app's read-along waits 45 s for a score. */
const timeLimit = 30_000;
/** The number of takes that can be scored within that time. */
const mostWaiting = 12;
/** A family reads on several devices at once, but no account can fill the queue. */
const mostOfAccount = 3;
/**
 * Every word may be missing, so the memory grows steeply with the number of words: 80 in 30 s take 330 MB, and 114 over
 * 400.
 */
const mostTokens = 80;

/**
 * What the aligner finds in noise mostly scores less. A whispered reading has no voice either, but scores more, even if
 * it is a poor one.
 */
const leastOfWhisper = 20;

export type Aligner = JobWorker<AlignmentJob, Alignment | null>;

/** The words as the learner sees them. A sign as in "$5" or "25%" is spoken, and a remark such as "[Music]" is not. */
export const tokensOf = (text: string): string[] =>
  text
    .replace(/\[[^\]]*\]/g, ' ')
    .split(/[\s—–…/]+|--+|\.{3}/)
    .map((token) => token.replace(/^[^\p{L}\p{N}$]+|[^\p{L}\p{N}%]+$/gu, ''))
    .filter(Boolean);

/** Subtitles have parentheses around sounds such as "(laughs)", but also around spoken asides. Both may be left out. */
const optionalTokens = (text: string): string[] => tokensOf(text.match(/\([^)]*\)/g)?.join(' ') ?? '');

const busy = (line: string) =>
  new Refusal(429, 'SCORER_BUSY', `${line}，录音仍可回放，请稍后重试。`, { retryAfter: 6 });

const unfitText = () => new Refusal(422, 'TEXT_UNFIT', '这段文字过长或没有可读的英文，无法评分。请换一句练习。');

export const createScorer = (
  print: (line: string) => void,
  aligner: Aligner = createWorker(new URL('aligner.ts', import.meta.url), { timeLimit }),
) => {
  /** One entry for each take. */
  const accountsWaiting: string[] = [];

  const alignInTurn = async (accountId: string, job: AlignmentJob): Promise<Alignment | null> => {
    if (accountsWaiting.filter((waiting) => waiting === accountId).length >= mostOfAccount) {
      throw busy('本账号还有录音在评分');
    }
    if (aligner.waiting >= mostWaiting) throw busy('等待评分的录音较多');
    accountsWaiting.push(accountId);
    try {
      return await aligner.run(job);
    } catch (error) {
      print(`A recording could not be scored: ${String(error)}`);
      throw new Refusal(503, 'SCORER_FAILED', '这次评分没有完成，录音仍可回放，请重试。');
    } finally {
      accountsWaiting.splice(accountsWaiting.indexOf(accountId), 1);
    }
  };

  /** Every failure becomes a refusal with a text for the learner. */
  const score = async (
    accountId: string,
    wav: Buffer,
    text: string,
    kind: PracticeKind,
  ): Promise<PronunciationResult> => {
    const samples = readRecording(wav);
    const tokens = tokensOf(text);
    if (tokens.length === 0 || tokens.length > mostTokens) throw unfitText();
    if (!holdsSpeech(samples)) throw noSpeech();
    const speech = cutToSpeech(samples, tokens.join('').length);
    const alignment = await alignInTurn(accountId, { samples: speech, tokens, mayOmit: kind === 'sentence' });
    if (!alignment) throw unfitText();
    const optional = optionalTokens(text);
    const words = alignment.words.filter((word) => word.sounds.length > 0 || !optional.includes(word.text));
    const result = scoreAlignment({ ...alignment, words }, kind);
    if (!result || (result.scores.overall < leastOfWhisper && !holdsVoice(speech))) throw noSpeech();
    return result;
  };

  return { score, close: aligner.close };
};
