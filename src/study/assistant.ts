// The page on which the learner talks with the AI about English. The conversation lives in memory only.

import { readAiStatus } from '../accounts/account_syncs';
import { knownCourseTitle } from '../catalogue/cards/course_title';
import type { Course } from '../catalogue/course';
import { currentCourse } from '../catalogue/legacy_library';
import type { ClickRule, Commands } from '../core/clicks';
import { closestTo, focusIsLost, isComposing } from '../core/elements';
import { rememberOwner } from '../core/late_answers';
import { listen } from '../core/lifetime';
import { boxText, classes, html, type Markup } from '../core/markup';
import { clamp } from '../core/values/numbers';
import { hasKey } from '../core/values/outside';
import { failureMessage } from '../core/session/transport';
import { appShell } from '../core/shell/frame';
import { renderIfShown } from '../core/shell/idle_redraw';
import { state } from '../core/state';
import { forgetTypedTexts, keepTypedText, typedText } from '../core/storage/typed_texts';
import { getCurrentCues } from '../player/learn/cues';
import { aiChatContext, requestAiChat, type AiChatContext, type ChatEntry } from './chat_request';

/**
 * The most entries a conversation keeps, counting the answer or its placeholder. The server
 * therefore gets at most eleven, the last of them the question.
 */
const MOST_ENTRIES = 12;
/**
 * The limit in characters when the loaded status names none.
 */
const LONGEST_QUESTION = 500;
/**
 * Drawn while the conversation is empty and never stored in it, so it is not sent to the server as
 * history.
 */
const GREETING = '你好，我是青梧学堂 AI 助手。你可以问我单词含义、长难句解释、字幕句子怎么理解，或让它帮你整理表达。';

export interface AiChatMessage extends ChatEntry {
  /** The entry holds the place of an answer that has not come yet. */
  pending?: boolean;
}

/**
 * The keys travel through `data-product-ai` and come back to `aiStarterDraft`. `quotes` tells
 * whether the current subtitle sentence goes below the prompt; without it the draft ends in an
 * empty line to write on.
 */
const AI_STARTERS = {
  sentence: {
    label: '拆解难句',
    detail: '看懂结构与句意',
    prompt: '请用中文拆解下面这句英语，说明主干、修饰部分和自然译法：',
    quotes: true,
  },
  words: {
    label: '辨析词义',
    detail: '结合语境理解',
    prompt: '请解释下面的词在句中的含义，并给出一个日常例句：',
    quotes: true,
  },
  retell: {
    label: '练习复述',
    detail: '把理解变成表达',
    prompt: '请帮我改进下面的英文复述：保留我的意思，指出关键问题，并给出自然表达。',
    quotes: false,
  },
  speak: {
    label: '整理表达',
    detail: '从中文到自然英语',
    prompt: '我想用自然的日常英语表达下面的意思，请给出简洁说法并解释适用场景：',
    quotes: false,
  },
};

/** A starter never overwrites what the learner has written. */
export const aiStarterDraft = (id: string, { sentence = '', draft = '', maxChars = LONGEST_QUESTION } = {}): string => {
  // A draft of nothing but spaces counts as empty and gives way to the starter. An unknown id
  // leaves the draft as it is.
  if (!hasKey(AI_STARTERS, id) || draft.trim()) return draft;
  const { prompt, quotes } = AI_STARTERS[id];
  // The cut is made at the end, so a long sentence loses its tail before the prompt loses
  // anything. The lower bound of 1 matters because `slice` would count a negative limit from the
  // end of the text.
  return `${prompt}\n${quotes ? sentence : ''}`.slice(0, clamp(maxChars, 1, 10_000));
};

/**
 * Both the key of the stored text and the id of the textarea. The markup and the selectors below
 * spell the id out, so they have to change together with it.
 */
const BOX = 'aiInput';

/** The unsent question. It stays on the device until it is answered. */
const typedQuestion = (): string => typedText(BOX) ?? '';

/** Puts a question into the box, where the learner can change and send it. */
export const writeQuestion = (text: string): void => keepTypedText(BOX, text);

const longestQuestion = (): number => state.aiStatus?.settings.maxInputChars ?? LONGEST_QUESTION;

/**
 * With no active cue, `cue` is undefined and the sentence and translation fall back to empty
 * strings in `aiChatContext`.
 */
const currentAiContext = (): AiChatContext => {
  const course = currentCourse();
  const cue = getCurrentCues(course)[state.activeCue];
  return aiChatContext(course, cue?.en, cue?.zh);
};

/**
 * The first check that applies decides the line, so the order runs from what blocks the learner
 * altogether to the mere count that is left.
 */
export const aiStatusLine = (): string => {
  if (!state.authed) return '请先登录后使用 AI。';
  if (!state.aiStatus?.settings.providerConfigured) return 'AI 助手正在准备中，请稍后再试。';
  const { quota, budget } = state.aiStatus;
  if (quota.limited) return `今日 AI 使用次数已用完，${quota.resetAt ? '明天自动恢复。' : '请明天再试。'}`;
  if (budget.limited) return '今日 AI 助手已暂停使用，请明天再试或联系管理员。';
  // Compared with undefined because 0 is a count worth showing, and a plain truth test would skip
  // it.
  if (quota.remaining !== undefined) return `今日 AI 助手还可使用 ${quota.remaining} 次。`;
  return 'AI 助手已开启，可用于单词释义、长难句解释和表达整理。';
};

const starterButton = ([id, { label, detail }]: [string, { label: string; detail: string }]): Markup => html`
  <button type="button" data-product-ai="${id}" ${state.aiBusy && 'disabled'}>
    <strong>${label}</strong><span>${detail}</span><i aria-hidden="true">↗</i>
  </button>`;

const courseSection = (course: Course, { currentSentence }: AiChatContext): Markup => html`
  <details class="lt-assistant-course">
    <summary>当前课程 · ${knownCourseTitle(course)}</summary>
    ${currentSentence ? html`<p lang="en">${currentSentence}</p>` : html`<small>可粘贴原句提问，未加载的字幕不会作为课程原文发送。</small>`}
    <button type="button" data-route="learn" data-course="${course.id}" data-resume="true">回到课程 →</button>
  </details>`;

const bubble = ({ role, content, pending }: AiChatMessage): Markup =>
  html`<div class="${classes(role === 'user' ? 'is-user' : 'is-assistant', pending && 'is-pending')}">${content}</div>`;

/**
 * While an answer is awaited the box is empty and disabled, since the question already stands in
 * the log. The stored text is not touched by this, so after a failure the next drawing puts the
 * question back into the box.
 */
export const renderAiV2 = (): Markup => {
  const { aiMessages, aiBusy, aiError } = state;
  const course = currentCourse();
  const talk = aiMessages.length > 0 ? aiMessages.map(bubble) : bubble({ role: 'assistant', content: GREETING });
  const sendLabel = aiError ? '重新发送问题' : '发送问题';
  const page = html`
    <section class="lt-assistant">
      <header><h1>AI 学习助手</h1><p>把刚才没听懂的，变成下一次能用的。</p></header>
      <div class="lt-assistant-starters" role="group" aria-label="选择学习问题">
        ${Object.entries(AI_STARTERS).map(starterButton)}
      </div>
      ${course?.title && courseSection(course, currentAiContext())}
      <section class="lt-assistant-chat" aria-label="与学习助手对话">
        <p>${aiStatusLine()}</p>
        <div role="log" aria-label="对话记录" aria-live="polite" aria-busy="${String(aiBusy)}">${talk}</div>
      </section>
      ${aiError && html`<p role="alert">${aiError} · 问题已保留，可重新发送。</p>`}
      <label for="aiInput">你的问题</label>
      <textarea id="aiInput" rows="4" maxlength="${longestQuestion()}" placeholder="输入原句或自己的表达，再发送给助手"
        ${aiBusy && 'disabled'}>${boxText(aiBusy ? '' : typedQuestion())}</textarea>
      <p class="lt-assistant-note">选择上方任务只生成草稿，点击发送才调用 AI。回答可能有误，请结合原文核对；不要发送个人敏感信息。</p>
      <button type="button" data-action="sendAi" ${aiBusy && 'disabled'}>${aiBusy ? '处理中...' : sendLabel}</button>
    </section>`;
  return appShell(page);
};

/** The conversation up to the question. A question that has just failed is not repeated in it. */
const historyWith = (question: string): ChatEntry[] => {
  const { aiMessages, aiRetryMessage } = state;
  const last = aiMessages[aiMessages.length - 1];
  // A failed question is still the last entry of the list. Sending `first` again after a failure
  // therefore gives one `first`, not two. If the learner has changed the text, the failed question
  // stays and the new one follows it.
  const isResent = question === aiRetryMessage && last?.role === 'user' && last.content === question;
  const asked: ChatEntry = { role: 'user', content: question };
  // This is `slice(-11)`: up to ten earlier entries and the question. It leaves one place for the
  // answer.
  return [...(isResent ? aiMessages.slice(0, -1) : aiMessages), asked].slice(1 - MOST_ENTRIES);
};

/**
 * Shows the question with a placeholder, asks the server, and then puts either the answer or an
 * error in its place. Does nothing for a blank question or while another is under way. After the
 * wait it changes the state only if this conversation is still the one on show.
 */
export const sendAiMessage = async (): Promise<void> => {
  const question = typedQuestion().trim();
  if (!question || state.aiBusy) return;
  const sameOwner = rememberOwner();
  // Has to run before the state is changed below, which clears the `aiRetryMessage` that it
  // compares with.
  const history = historyWith(question);
  const placeholder: AiChatMessage = { role: 'assistant', content: '正在处理...', pending: true };
  // The placeholder is found by identity, not by its text. The answer is thus dropped when the
  // owner has changed, and also when the same owner's list has been replaced.
  const isAwaited = () => sameOwner() && state.aiMessages.includes(placeholder);
  // Done before the first `await`, so that a second click or Enter already finds `aiBusy` set.
  Object.assign(state, {
    aiMessages: [...history, placeholder],
    aiError: '',
    aiRetryMessage: '',
    aiBusy: true,
  });
  renderIfShown('ai');
  try {
    const { message, quota, budget } = await requestAiChat(question, currentAiContext(), history);
    // The state may belong to a newer question by now, so even `aiBusy` is left alone.
    if (!isAwaited()) return renderIfShown('ai');
    // Meanwhile a lesson may have written its own question into the box.
    if (typedQuestion().trim() === question) forgetTypedTexts(BOX);
    // Read after the wait, so that a status loaded meanwhile is the one brought up to date. A
    // reply that names no quota or budget keeps the known one, and without a known status none is
    // made up.
    const known = state.aiStatus;
    state.aiMessages = [...history, { role: 'assistant', content: message || 'AI 暂时没有返回内容。' }];
    state.aiStatus = known && readAiStatus({ ...known, quota: quota ?? known.quota, budget: budget ?? known.budget });
  } catch (failure) {
    if (!isAwaited()) return renderIfShown('ai');
    const aiError = failureMessage(failure, 'AI 请求失败');
    // `history` ends with the question, so only the placeholder goes. Together with
    // `aiRetryMessage` this lets `historyWith` recognise the question when it is sent again.
    Object.assign(state, { aiMessages: history, aiError, aiRetryMessage: question });
  }
  // Both branches return early for an answer that is no longer awaited, so this cannot release the
  // lock of a newer question.
  state.aiBusy = false;
  renderIfShown('ai');
};

/** Puts the caret behind the draft. */
const typeOn = (): void => {
  const box = document.querySelector<HTMLTextAreaElement>('#aiInput');
  if (!box) return;
  // `writeQuestion` changes only the stored text, and a click on a starter causes no redraw here,
  // so the box is filled by hand.
  box.value = typedQuestion();
  box.focus();
  box.setSelectionRange(box.value.length, box.value.length);
};

export const aiStarterRule: ClickRule = {
  name: 'ai-starter',
  selector: '[data-product-ai]',
  guard: () => !state.aiBusy,
  act: ({ dataset }) => {
    // The learner's own draft goes in too, so where one exists the same text is written back and
    // only the caret moves.
    const told = { sentence: currentAiContext().currentSentence, draft: typedQuestion(), maxChars: longestQuestion() };
    writeQuestion(aiStarterDraft(dataset.productAi ?? '', told));
    typeOn();
  },
};

export const assistantCommands: Commands = { sendAi: sendAiMessage };

/**
 * The listeners sit on the app element and look for the box at each event, so they go on working
 * after a redraw has replaced it. Storing the text at every input is what lets that redraw show it
 * again.
 */
export const listenToQuestionBox = (app: HTMLElement): void => {
  listen(app, 'input', (event) => {
    const box = closestTo<HTMLTextAreaElement>(event, '#aiInput');
    if (box) writeQuestion(box.value);
  });
  listen(app, 'keydown', (event: KeyboardEvent) => {
    // Enter sends and Shift+Enter starts a new line. An Enter that belongs to an input method, as
    // when Chinese is typed, must not send a half-written question.
    if (event.key !== 'Enter' || event.shiftKey || isComposing(event) || !closestTo(event, '#aiInput')) return;
    event.preventDefault();
    // The box is disabled while the answer is awaited, and so loses the focus.
    void sendAiMessage().then(() => focusIsLost() && typeOn());
  });
};
