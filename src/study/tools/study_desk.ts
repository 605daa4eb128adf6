// What the panels and dialogs of an episode's study tools share, and the pieces of markup that several of them need.

import type { Course } from '../../catalogue/course';
import { focusQuietly } from '../../core/elements';
import type { StudyMode } from '../../core/learning/study_steps';
import type { Lifetime } from '../../core/lifetime';
import { html, type Markup } from '../../core/markup';
import { updateMarkup } from '../../core/markup_update';
import type { StudyFeedbackModel } from '../model/feedback_models';
import type { StudyMaterials } from '../model/study_materials';
import { mascot } from '../study_pieces';
import type { WorkKeeper } from './work_keeper';

export type MaterialsState = 'loading' | 'loaded' | 'failed';

export interface StudyDesk {
  root: HTMLElement;
  course: Course;
  lifetime: Lifetime;
  keeper: WorkKeeper;
  materials: StudyMaterials;
  materialsState: MaterialsState;
  /** The index of the player's current row; -1 before there is one. */
  current: number;
  /** "doubtful" unless the server is known to have a provider, and answers left for today. */
  coach: () => 'absent' | 'doubtful' | 'ready';
  playRange: (start: number, end: number) => void;
  pause: () => void;
  /** Pauses the film, and opens the feedback dialog. */
  showFeedback: (model: StudyFeedbackModel, trigger: HTMLElement) => void;
  /** Tells the learner what is missing from an answer, and moves the focus there. */
  askFor: (control: HTMLElement | undefined, message: string) => void;
}

/**
 * Updates in place, because subtitles may arrive while the learner types. A button that is now disabled passes the
 * focus on.
 */
export const redrawPanel = (host: HTMLElement, markup: Markup): void => {
  const focused = document.activeElement;
  updateMarkup(host, markup);
  if (focused?.matches('button:disabled'))
    focusQuietly(focused.parentElement?.querySelector<HTMLElement>('button:enabled'));
};

export const panelHeading = (mode: StudyMode, label: string, title: string): Markup =>
  html`<header>${mascot(mode)}<div><small>${label}</small><h2>${title}</h2></div></header>`;

export const NO_SENTENCES = '本期暂无可供核对的原文或配套讲义，可重新加载字幕或先学习视频。';

/** Shown in an empty panel. `whyEmpty` is the text for subtitles that have come but were not enough. */
export const materialNotice = (title: string, state: MaterialsState, whyEmpty: string): Markup => {
  const lines = {
    loading: '正在载入本期字幕，完成后会自动显示练习。',
    failed: '字幕暂时未能载入。请重试，已有作答不会丢失。',
    loaded: whyEmpty,
  };
  const ways = html`
    <button type="button" class="v3-secondary" data-study-materials-retry>重新加载字幕</button>
    <button type="button" class="v3-secondary" data-source-mode="watch">返回视频</button>`;
  return html`<div class="v3-empty"><h2>${title}</h2><p role="status">${lines[state]}</p>${state !== 'loading' && ways}</div>`;
};

export const pager = (section: 'understand' | 'think', label: string, page: number, pages: number): Markup => {
  const button = (target: number, text: string) => html`
    <button type="button" data-study-page="${section}" data-page-index="${target}"
      ${(target < 0 || target >= pages) && 'disabled'}>${text}</button>`;
  return html`
    <nav aria-label="${label}">
      ${button(page - 1, '上一题')}<span>第 ${page + 1} / ${pages} 题</span>${button(page + 1, '下一题')}
    </nav>`;
};

/** The coach comments on an open answer. If it may not answer, the check on the device becomes the main button. */
export const openAnswerButtons = (desk: StudyDesk, id: string, localCheck: Markup): Markup => {
  const coach = desk.coach();
  if (coach === 'ready') {
    return html`<button type="button" class="v3-primary" data-study-ai="${id}">提交 · 获取表达建议</button>`;
  }
  const askCoach = html`<button type="button" class="v3-link" data-study-ai="${id}">获取表达建议</button>`;
  return html`${localCheck}${coach === 'doubtful' && askCoach}`;
};
