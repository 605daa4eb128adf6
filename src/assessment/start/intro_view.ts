// Before the first question: the invitation, the sound check, the warm-up and the earlier attempts.

import type { LearnerProfile } from '../../accounts/profile/learner_profile';
import { profileSummary } from '../../accounts/profile/profile_tables';
import { disableControls } from '../../core/controls';
import { fullMomentLabel } from '../../core/values/device_days';
import { partOf } from '../../core/elements';
import { classes, html, type Markup, type MarkupValue } from '../../core/markup';
import { recorderView } from '../../speaking/recording/recorder_view';
import { isOpen, type AssessmentAttempt, type Overview } from './attempt';
import type { RecordingPlayer } from './recording_player';

/**
 * Builds the page shown before an attempt is opened, and plays the sound check on it. The whole
 * page is drawn from the profile and the intro record, which fills up as the overview loads, so
 * each part must cope with missing attempts or availability. Buttons carry data attributes instead
 * of handlers, and those that open an attempt hold its id. The warm-up and the sound check are the
 * two parts that the drawing code carries over when the intro is drawn anew.
 */
export const WARM_UP_SENTENCE = 'I like learning English.';
const SOUND_CHECK_CLIP = '/assets/listening-placement/sound-check.mp3';

/**
 * Attempts and availability are absent until the overview has been read, which the views show as
 * still checking.
 */
export interface Intro extends Partial<Overview> {
  /** The learner has ticked that the profile is up to date. */
  confirmed: boolean;
  /**
   * Empty when loading went well. Any text here blocks the start, takes the place of the notice
   * and brings up the retry button.
   */
  loadError: string;
}

/**
 * While availability is unknown the comparison with true fails, so the start stays blocked until
 * the server has allowed it.
 */
export const mayStart = ({ confirmed, availability, loadError }: Intro): boolean =>
  confirmed && availability?.canStart === true && !loadError;

/**
 * Used for continuing, for the latest report and for the history, so all three open an attempt
 * through the same attribute.
 */
const readButton = ({ id }: AssessmentAttempt, className: string, label: string): Markup =>
  html`<button type="button" class="${className}" data-assessment-read="${id}">${label}</button>`;

/**
 * The label depends on whether any question has been answered, since an attempt may be saved with
 * none.
 */
const continueOffer = (pending: AssessmentAttempt): Markup => {
  const label = pending.answered > 0 ? `继续上次测评 · 已完成 ${pending.answered} 题` : '进入已保存的测评 · 尚未作答';
  return html`
    ${readButton(pending, 'v3-primary', label)}
    <p>继续会保留原题量和进度；重新开始会保留上次记录为“已中止”。</p>`;
};

const startArea = (intro: Intro): Markup => {
  const { attempts = [], availability, confirmed, loadError } = intro;
  // The overview lists the newest attempt first, so the first match here and on the next line is
  // the newest open and the newest complete one.
  const pending = attempts.find(isOpen);
  const latest = attempts.find(({ complete }) => complete);
  // With an open attempt the same start button reads as starting over, and continuing is offered
  // above it. The tick box mirrors the record, so a redraw keeps it.
  return html`
    <section class="v3-assessment-begin">
      ${pending && continueOffer(pending)}
      ${latest && readButton(latest, 'v3-secondary', '查看最近一次测评报告')}
      <label class="v3-check">
        <input type="checkbox" data-assessment-confirm ${confirmed && 'checked'}>
        <span>已确认下方资料是我目前的英语情况</span>
      </label>
      <button type="button" class="v3-primary" data-assessment-start aria-describedby="assessment-availability"
        ${!mayStart(intro) && 'disabled'}>${pending ? '重新开始' : '开始测评'}（24题） →</button>
      <p id="assessment-availability" class="${classes(loadError && 'is-error')}" data-assessment-availability
        role="status">${loadError || (availability?.notice ?? '正在检查可用题目…')}</p>
      ${loadError && html`<button type="button" class="v3-secondary" data-assessment-recover>重试加载测评</button>`}
      <button type="button" class="v3-link" data-route="home">稍后再测</button>
    </section>`;
};

/**
 * The way to the existing plan is shown only when the server has refused a new assessment. It is
 * absent while availability is still unknown, and after a load error, where retrying comes first.
 */
const preparationCard = (profile: LearnerProfile | null, { availability, loadError }: Intro): Markup => html`
  <section class="v3-assessment-card v3-assessment-profile">
    <header>
      <h2>我的起点</h2>
      <button type="button" class="v3-link" data-route="learner-info">修改资料 ›</button>
    </header>
    <p>${profileSummary(profile)}</p>
    <ul><li>听力 12 题</li><li>文字理解 12 题</li><li>逐题保存</li></ul>
    ${
      availability?.canStart === false &&
      !loadError &&
      html`<button type="button" class="v3-secondary" data-route="my-plan">继续已有学习路径 →</button>`
    }
    <p>遇到难题可以选“不确定”，中途离开可继续原进度。</p>
    <div class="v3-assessment-sound">
      <button type="button" class="v3-secondary" data-assessment-sound>试听，检查声音</button>
      <span data-assessment-sound-status role="status"></span>
    </div>
  </section>`;

const explanation = (): Markup => html`
  <details class="v3-fold-line v3-assessment-about">
    <summary>了解测评方式与评分来源</summary>
    <p>每部分完成三组任务。题目会按作答调整，并在有足够新题时安排同难度复核。报告会说明测到的表现和需要复核的部分。</p>
    <p>本次听力和文字理解由真实作答统计；首听、复听分别记录，熟题和播放故障不用于难度判断。自报水平只决定起始任务，不计分。</p>
    <p>语音测评服务只为课程跟读的发音评分，需要学习者提交录音且服务可用，不参与这里的选择题。下方热身只在本页录音，不上传、不评分，也不代表口语能力。</p>
    <p>当前为试运行测评：展示答题证据和练习建议；新题审核及跨库校准完成前，不提供正式能力等级。</p>
  </details>`;

/**
 * The class of this section is what render looks for when it carries the recorder over a redraw.
 * Under another class, each redraw would replace the section and lose a recording in it.
 */
const warmUp = (): Markup => html`
  <section class="v3-warmup">
    <h2>听音与跟读热身</h2>
    <p lang="en">${WARM_UP_SENTENCE}</p>
    <button type="button" class="v3-link" data-assessment-warmup>听示范发音</button>
    ${recorderView()}
    <small>热身不计入测评结果；正式听力题保留原声与首听规则。</small>
  </section>`;

/**
 * An open attempt is offered for continuing. Of the closed ones, a complete attempt leads to its
 * report and an abandoned one to its record.
 */
const historyRow = (attempt: AssessmentAttempt): Markup => {
  const closed = attempt.complete ? '查看报告' : '已中止 · 查看记录';
  return readButton(
    attempt,
    'v3-history-row',
    `${fullMomentLabel(attempt.createdAt)} · ${isOpen(attempt) ? '继续上次测评' : closed}`,
  );
};

/**
 * Gives false for an empty or absent list, so that no heading stands above nothing.
 */
const history = (attempts: AssessmentAttempt[] = []): MarkupValue =>
  attempts.length > 0 &&
  html`<section class="v3-assessment-card v3-assessment-history"><h2>测评记录</h2>${attempts.map(historyRow)}</section>`;

/**
 * The heading here is the h1 that render reveals when the intro is first shown. The warm-up and
 * the history stand outside the intro block, below it.
 */
export const startAssessmentIntroView = (profile: LearnerProfile | null, intro: Intro): Markup => html`
  <div class="v3-assessment-intro">
    <section class="v3-assessment-scene">
      <p>DISCOVER YOUR START</p>
      <h1>英语水平测评</h1>
      <p>听力 12 题 · 文字理解 12 题。逐题保存，可分次完成。</p>
      <div class="v3-assessment-cat" role="img" aria-label="星空下陪你出发的柏柏猫"></div>
    </section>
    ${startArea(intro)}
    ${preparationCard(profile, intro)}
    ${explanation()}
  </div>
  ${warmUp()}
  ${history(intro.attempts)}`;

export const playSoundCheckClip = async (button: HTMLButtonElement, player: RecordingPlayer): Promise<void> => {
  // Looked up once and used by the later callbacks. It stays valid across a redraw of the intro,
  // because this part is moved over and not rebuilt.
  const line = partOf(button.parentElement!, '[data-assessment-sound-status]');
  const show = (text: string) => (line.textContent = text);
  // The controls are locked only until the sound has started or failed, which keeps a second click
  // from starting another load meanwhile.
  const enable = disableControls(button.parentElement!);
  show('正在加载试听原声…');
  const { audio, lifetime, started } = player.play(SOUND_CHECK_CLIP, () => show('正在重新载入试听原声…'));
  try {
    await started;
    show('正在播放试听。');
    // "pause" also fires at the natural end, so the text goes by audio.ended and not by which
    // event came. The listeners are added after the start, so they tell only of what follows it.
    lifetime.listen(audio, 'ended error pause', () => show(audio.ended ? '试听已结束。' : '试听中断，请点击重试。'));
  } catch {
    show('试听暂时无法播放，请点击重试。');
  }
  // Reached after success and failure alike. It does not wait for the clip to end, so the check
  // can be repeated at once.
  enable();
};
