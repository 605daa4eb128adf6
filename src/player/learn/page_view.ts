// The markup of the learn page. All that changes with the playback is written into it later, in place.

import { knownCourseTitle } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { currentCourse } from '../../catalogue/legacy_library';
import { mediaUrl, preferredPlaybackUrl } from '../../catalogue/media_address';
import { renderTranscriptModeSwitch } from '../../catalogue/mode_switch';
import { topicLabel } from '../../catalogue/topics';
import { durationLabel, joinMeta } from '../../core/values/labels';
import { classes, html, type Markup, type MarkupValue } from '../../core/markup';
import { appShell } from '../../core/shell/frame';
import { renderV4Icon } from '../../core/shell/icons';
import { state } from '../../core/state';
import { preferenceChoices } from '../../core/storage/preferences';
import { hasBurnedInCaption } from '../controls/caption_placement';
import { cueFailure } from './cue_loading';
import { getCurrentCues } from './cues';
import { isOpenTab, renderLearningPanel } from './lower_panel';
import { playbackLine } from './media/playback_line';
import { fullscreenCueRail } from './picture/fullscreen';
import { miniPlayerActions, playButtonContent } from './picture/mini_player';
import { subtitleOverlay } from './picture/subtitle_overlay';
import type { LearnPorts } from './ports';
import { courseSummaries } from './study_documents';

/**
 * The media type is the one switch between the two forms of the page: it picks the element, the
 * player's class and the download label, and decides whether the fullscreen button, the cue rail
 * and the documents tab are written.
 */
const isAudio = ({ mediaType }: Course): boolean => mediaType === 'audio';

const missingCourse = (): Markup => html`
  <article class="v3-empty" role="alert">
    <h1>课程暂不可用</h1>
    <p>此链接对应的课程不存在或暂未加载，原学习记录仍保留。</p>
    <button type="button" class="v3-secondary" data-route="library">返回资源库</button>
  </article>`;

const supportButton = (): Markup => html`
  <button type="button" data-action="openSupport" data-support-origin="header" aria-label="联系客服">
    ${renderV4Icon('headphones')}
  </button>`;

export const headingLinks = (course: Course): Markup => html`
  ${renderTranscriptModeSwitch(course.id, 'video')} ${supportButton()}
  <button type="button" data-route="home">首页</button>`;

/**
 * The back button carries either data-learning-return or data-route, not both, so a click has one
 * destination. The port decides which, by the course's id.
 */
const heading = (course: Course, ports: LearnPorts): Markup => {
  const wayBack = ports.returnsToLearning(course.id)
    ? html`data-learning-return aria-label="返回学习与复习"`
    : html`data-route="library" aria-label="返回资源库"`;
  return html`
    <header class="study-top">
      <button type="button" ${wayBack}>${renderV4Icon('back')}</button>
      <h1>${knownCourseTitle(course)}</h1>
      <div>${headingLinks(course)}</div>
    </header>`;
};

/**
 * Both forms give their media element the same id, and just one of them is written, so a lookup by
 * that id works for film and audio alike.
 */
const mediaElement = (course: Course): Markup => {
  const source = preferredPlaybackUrl(course.videoPath);
  const poster = mediaUrl(course.poster);
  // With no source the whole src attribute is left out, because a media element treats an empty
  // src as a failed load. Since preload="none" asks the browser to fetch nothing early, the
  // element can stay below HAS_METADATA, and refreshVideoSubtitle then draws no sentence. Hiding
  // by visibility keeps the element's place in the layout while support is open.
  const shared = html`id="learningVideo" ${source && html`src="${source}"`} preload="none" controls disableremoteplayback
    ${state.supportOpen && html`style="visibility:hidden"`}`;
  // The browser's own fullscreen button would enlarge the bare video and leave the drawn subtitles
  // and the cue rail behind, so it is switched off in favour of the one in toolRow. For the same
  // reason playsinline keeps a phone from opening its own player on play.
  if (!isAudio(course)) {
    return html`
      <video ${shared} ${poster && html`poster="${poster}"`} controlslist="nodownload noremoteplayback nofullscreen"
        playsinline webkit-playsinline x5-playsinline x5-video-player-type="h5-page" x5-video-player-fullscreen="true"
        disablepictureinpicture></video>`;
  }
  // An audio element has no poster attribute, so the cover is an image beside it. Without a
  // channel, the image is described by the course title, while the caption falls back to a general
  // label.
  return html`
    <figure class="audio-cover-player">
      ${poster && html`<img src="${poster}" alt="${course.channel || knownCourseTitle(course)}">`}
      <figcaption><small>BBC PODCAST</small><b>${course.channel || '播客听力'}</b><time>${course.publishDate}</time></figcaption>
      <audio ${shared} controlslist="nodownload noremoteplayback"></audio>
    </figure>`;
};

/**
 * Without a failure this yields the falsy result of cueFailure, and nothing is written in its
 * place.
 */
export const subtitleErrorBox = (): MarkupValue =>
  cueFailure() &&
  html`
    <div class="subtitle-error">
      <p>${cueFailure()}</p>
      <button type="button" data-action="retrySubtitles">重试</button>
    </div>`;

/**
 * Other modules find parts of this row by class: areToolsAway and captionRoom measure
 * .player-tool-row, and handleStudyPointerUp tests touches near .player-fullscreen. Audio has no
 * such button; the lookup then gives null, which eventHitsControl counts as a miss.
 */
const toolRow = (course: Course): Markup => html`
  <div class="player-tool-row" role="group" aria-label="媒体辅助工具">
    <button type="button" data-action="speakActiveCue" aria-label="点读当前句" title="点读当前句">${renderV4Icon('volume')}</button>
    <button type="button" data-action="addToQueue" data-course-id="${course.id}" aria-label="加入播放队列"
      title="加入播放队列">+ 队列</button>
    <button type="button" data-action="toggleSubtitleSettings" aria-label="画面字幕设置">画面字幕</button>
    <button type="button" data-action="downloadCourse"
      aria-label="下载${isAudio(course) ? '音频' : '视频'}">${renderV4Icon('download')}</button>
    ${
      !isAudio(course) &&
      html`
        <button type="button" class="player-fullscreen" data-action="fullscreen"
          aria-label="全屏">${renderV4Icon('fullscreen')}</button>`
    }
  </div>`;

/**
 * The guide stands beside the player section, not in it, so it does not go along when that section
 * fills the screen.
 */
const renderPlayerGuide = (): MarkupValue =>
  !state.playerGuideSeen &&
  html`
    <section class="player-guide">
      <button type="button" data-action="dismissPlayerGuide" aria-label="关闭播放器提示">×</button>
      <h2>学习操作提示</h2>
      <p>播放时工具会自动隐藏；<span class="with-mouse">移动鼠标</span><span class="with-finger">轻触播放器</span>可显示字幕设置、点读和下载。双击英文字幕中的单词或短语，可以加入重点词卡。</p>
    </section>`;

const player = (course: Course): Markup => {
  // Conditions that fail leave false in the list, which adds no class. An audio course without a
  // burned-in caption, with the rail closed, gets study-video, audio-mode and
  // fullscreen-cues-closed. The last mark must match the state at first, since showCueRail later
  // switches the same class.
  const marks = [
    isAudio(course) && 'audio-mode',
    hasBurnedInCaption(course) && 'has-own-caption',
    !state.fullscreenCueRailOpen && 'fullscreen-cues-closed',
  ];
  // Fullscreen enlarges this section, so whatever must be seen there, such as the subtitle, the
  // exit button and the rail, has to be inside it. The overlay for the end of the episode starts
  // hidden.
  return html`
    <section class="${classes('study-video', ...marks)}">
      ${mediaElement(course)} ${subtitleErrorBox()} ${subtitleOverlay()}
      <span class="cue-progress"></span>
      ${toolRow(course)}
      <button type="button" class="player-exit-fullscreen" data-action="exitFullscreen" aria-label="退出全屏">‹ 退出全屏</button>
      ${miniPlayerActions()} ${!isAudio(course) && fullscreenCueRail()}
      <div class="video-ended-overlay" hidden>
        <p>本集播放完毕</p>
        <button type="button" data-action="replayVideo">重新播放</button>
        <button type="button" data-action="playNextInQueue">下一集 ›</button>
      </div>
    </section>`;
};

export const studyMeta = (course: Course): Markup => {
  const { zh, en } = courseSummaries(course);
  // Read once, so that the class, aria-expanded, the label and the hidden attribute agree.
  const open = state.studyMetaOpen;
  return html`
    <section class="${classes('study-meta', !open && 'collapsed')}">
      <span>${course.channel}</span>
      <small>${joinMeta([topicLabel(course.topic), durationLabel(course.durationMinutes)])}</small>
      <button type="button" class="study-meta-toggle" data-action="toggleStudyMeta" aria-expanded="${String(open)}"
        aria-label="${open ? '收起栏目简介' : '展开栏目简介'}">${open ? '收起 ▴' : '展开 ▾'}</button>
      <div class="study-summary" ${!open && 'hidden'}>
        <h2>栏目简介</h2>
        <p>${zh}</p>
        ${en && html`<p class="summary-en" lang="en">${en}</p>`}
      </div>
    </section>`;
};

const toolbar = (course: Course): Markup => {
  // Strict equality marks the current speed. If state.speed is not among the choices, no option is
  // marked, though the button above the list still shows it.
  const speedOption = (speed: number) =>
    html`<button type="button" data-speed-option="${speed}" class="${speed === state.speed && 'active'}">${speed}x</button>`;
  const tab = (panel: string, label: string) =>
    html`<button type="button" data-panel="${panel}" class="${isOpenTab(panel) && 'active'}">${label}</button>`;
  // The play button's label and aria-pressed must start in the same state. showPlaying rewrites
  // the label only when aria-pressed differs from the new value, so a pause label next to "false"
  // would survive a call with false.
  return html`
    <div class="study-toolbar">
      <div class="study-speed">
        <span>倍速</span>
        <button type="button" class="speed-current" aria-haspopup="true">${state.speed}x</button>
        <div>${preferenceChoices.speed.map(speedOption)}</div>
      </div>
      <button type="button" class="play-main" data-action="playPause" aria-pressed="false">${playButtonContent(false)}</button>
      ${tab('sentences', '跟随字幕')} ${tab('transcript', '完整文稿')} ${course.studyGuide && tab('exercises', '课后练习')}
      ${isAudio(course) && tab('documents', '官方材料')} ${tab('words', '词卡')}
      <button type="button" data-action="downloadCourse">${renderV4Icon('download')}下载</button>
    </div>`;
};

export const renderLearn = (ports: LearnPorts): Markup => {
  const course = currentCourse();
  // From here on a course is certain, and the helpers above rely on that without checking again.
  if (!course) return appShell(missingCourse());
  const { lesson, shadowing, words, queue } = ports;
  // The player has a slot of its own, so that its place can be held open while it floats in a
  // corner. The queue test compares with 0 to pass on a boolean, where a bare length would hand
  // the number 0 to the template.
  return html`
    <main class="study-shell">
      ${heading(course, ports)}
      <div class="study-primary">
        <div class="study-learning-method">
          <div data-experience-host>${lesson.experienceLesson(course)}</div>
          ${lesson.learningMethod(course)}
        </div>
        ${lesson.masteryPanel(course)}
        <div class="study-video-slot">${player(course)} ${renderPlayerGuide()}</div>
        ${playbackLine()} ${studyMeta(course)} ${toolbar(course)} ${state.playlistQueue.length > 0 && queue.panel()}
      </div>
      <div class="sentence-area">${renderLearningPanel(course, ports)}</div>
      ${shadowing.panel(course, getCurrentCues(course))} ${words.popup()}
    </main>`;
};
