// What the learner reads before the test, and the ways into it.

import { dayOf } from '../../core/values/device_days';
import { twoDigits } from '../../core/values/labels';
import type { PlacementResult } from '../../core/learning/placement_records';
import { html, type Markup } from '../../core/markup';
import { actionButton, icon, onward, pageShell } from './frame';

/**
 * The keys are also the permitted values of `soundCheck`, so a new state needs its line here
 * before it can be set.
 */
const soundCheckLines = {
  untried: '开始前请确认耳机、音量和系统声音正常。',
  playing: '正在播放测试音…',
  played: '测试音播放完成；如果清楚听到两段音高，设备声音正常。',
  failed: '测试音未能播放，请检查浏览器声音权限与系统音量后重试。',
};

/**
 * Pairs of title and text. The number shown on each card comes from its place in this list,
 * counted from 1, so moving a pair renumbers the cards.
 */
const notes = [
  ['四类真实场景', '日常与社会对话、新闻与公共信息、多人讨论、科普与学术独白。'],
  ['首遍单独计分', '先锁定首遍答案；如需复听，二遍恢复能力另行记录，不覆盖首遍表现。'],
  ['七级学习起点', 'A2 至 C1，包含 A2+、B1+、B2+ 半级，并附 CSE 国内阶段参考。'],
];

export interface Intro {
  /** The index of the question at which a stored draft goes on. Absent without a draft. */
  draftIndex?: number;
  /**
   * Absent when the learner has no earlier result; the card that leads to it is then left out.
   */
  previous?: PlacementResult;
  soundCheck: keyof typeof soundCheckLines;
  /**
   * Kept apart from `soundCheck`, which goes back to `playing` on a replay and so cannot tell that
   * a sound was once heard to its end.
   */
  soundCheckPlayed: boolean;
}

const previousResultCard = ({ level, completedAt }: PlacementResult): Markup => html`
  <button type="button" class="lp-previous" data-action="show-previous">
    <span>上次稳定起点</span><strong>${level}</strong><small>${dayOf(completedAt)}</small>${icon('arrow')}
  </button>`;

/**
 * The button is disabled while the sound plays, so a second one cannot be started over the first.
 */
const readiness = ({ soundCheck, soundCheckPlayed }: Intro): Markup => {
  // The label follows the lasting flag and the status line the current state. After one success
  // and one failure the button still offers a replay, while the line reports the failure.
  const label = soundCheckPlayed ? [icon('check'), '重新播放测试音'] : [icon('headphones'), '播放测试音'];
  return html`
    <section class="lp-ready">
      <div>
        ${icon('shield')}
        <h2>题库已提前准备并固定版本</h2>
        <p>测试过程中不会临时调用 AI 生成题目；建议使用耳机，在安静环境中完成。</p>
      </div>
      ${actionButton('sound-check', label, { plain: true, disabled: soundCheck === 'playing' })}
      <p data-sound-check-status role="status">${soundCheckLines[soundCheck]}</p>
      <p class="lp-fine">IELTS 仅在结果中作为后续训练方向参考。本短测试不输出、推算或暗示雅思分数。</p>
    </section>`;
};

export const introView = (intro: Intro): Markup => {
  const { draftIndex, previous } = intro;
  // The draft is compared with undefined because index 0 is a valid place to go on: it must still
  // give a button, which then names question 1.
  const content = html`
    <section class="lp-hero">
      <p class="lp-kicker">PLACEMENT · V1.0</p>
      <h1>先听懂<wbr>自己，<br /><em>再开始<wbr>进阶。</em></h1>
      <p>不是一串笼统分数。我们会分别记录你的首遍理解和二遍恢复，给出真正能用来选课的听力起点。</p>
    </section>
    <div class="lp-actions">
      ${actionButton('start', onward('开始测试'))}
      ${draftIndex !== undefined && actionButton('resume-draft', `继续上次测试 · 第 ${draftIndex + 1} 题`, { plain: true })}
    </div>
    ${previous && previousResultCard(previous)}
    <section class="lp-time">
      ${icon('clock')}<strong>12–15</strong><span>分钟</span>
      <p>接近等级边界时，最多增加 2 题，总时长不超过约 18 分钟。</p>
    </section>
    <div class="lp-notes" role="group" aria-label="测试说明">
      ${notes.map(([title, text], place) => html`<article><b>${twoDigits(place + 1)}</b><h2>${title}</h2><p>${text}</p></article>`)}
    </div>
    ${readiness(intro)}`;
  return pageShell(content, 'intro');
};
