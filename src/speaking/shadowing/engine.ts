// The engine of continuous shadowing, as a host uses it. The host binds its media element and course. During a session
// the engine controls the element. `run.ts` runs the session, `actions.ts` answers the learner, and the views draw.

import { knownCourseTitle } from '../../catalogue/cards/course_title';
import { isContinuousReadingPilot } from '../../catalogue/continuous/pilots';
import { createLifetime, createSlot, listen, type Lifetime } from '../../core/lifetime';
import { listenFirst } from '../../core/media/first_listener';
import { mediaPosition, suspendMediaTransfer } from '../../core/media/media_elements';
import { failureMessage } from '../../core/session/transport';
import { recordingObstacle } from '../recording/microphone';
import { sessionActions } from './actions';
import { openShadowingDialog } from './dialog';
import { askAtFirstPlay, askToBegin, mountEntryBar } from './invitations';
import { practiceCues, startPosition, type PracticeCue, type SourceCue } from './practice_cues';
import { practiceView } from './practice_view';
import { reportView } from './report_view';
import { ACCESS_REFUSED, createRun, type Run } from './run';
import { recordingFailureLine } from './sentence/microphone';
import {
  openSession,
  type ContinuousReadingAdapter,
  type ContinuousReadingSession,
  type ShadowingCourse,
} from './session';

export const START_FAILED = '连续跟读未能开始，请重试。';

interface Candidate {
  video: HTMLMediaElement;
  course: ShadowingCourse;
}

interface BindOptions extends Candidate {
  cues: readonly SourceCue[];
  /** The place for the entry bar. Absent when the host has an entry of its own. */
  host?: Element;
}

interface ContinuousReadingBinding extends Candidate {
  cues: PracticeCue[];
  bar?: ReturnType<typeof mountEntryBar>;
  lifetime: Lifetime;
}

interface StartOptions {
  manual?: boolean;
  startCueIndex?: number;
}

export const isSameCourse = (one: ShadowingCourse, other: ShadowingCourse): boolean =>
  one.id === other.id && one.sourceSystem === other.sourceSystem;

/** The engine's listeners stay as long as the page. */
export const createContinuousReading = (adapter: ContinuousReadingAdapter) => {
  const inPlayer = adapter.player !== undefined;
  /** Holds a question, or a session with its dialog. */
  const shown = createSlot();
  let binding: ContinuousReadingBinding | undefined;
  let run: Run | undefined;
  let askedCourse = '';
  /** The course whose session starts by itself when the episode ends. */
  let armedCourse = '';

  const permits = (candidate: Candidate | undefined): boolean => {
    if (!candidate) return false;
    const { video, course } = candidate;
    try {
      return adapter.canPractice ? adapter.canPractice({ video, course }) : isContinuousReadingPilot(course);
    } catch {
      return false;
    }
  };
  const permitted = () => permits(binding);

  const arm = (courseId: string) => {
    armedCourse = courseId;
    binding?.bar?.showArmed(binding.course.id === courseId);
  };

  const closeReport = (video: HTMLMediaElement, { returnTime, returnRate, parkedSource }: ContinuousReadingSession) => {
    shown.clear();
    if (adapter.restorePlayer) return adapter.restorePlayer(returnTime, returnRate);
    if (parkedSource) video.src = parkedSource;
    suspendMediaTransfer(video, returnTime);
    video.playbackRate = returnRate;
  };

  const showSession = (video: HTMLMediaElement, session: ContinuousReadingSession): Run => {
    shown.clear();
    const draw = () => {
      const view = session.stage === 'report' ? reportView : practiceView;
      if (run === opened) dialog.show(view(session, inPlayer), session.stage);
    };
    const close = () => closeReport(video, session);
    const halt = () => (session.stage === 'report' ? close() : opened.pause('已暂停，点击继续会从本句原声开始。'));
    // Where takes are scored, the way out leads through their report.
    const leave = () => (inPlayer || session.attempts.length === 0 ? close() : opened.finish());
    const opened = createRun(session, {
      adapter,
      video,
      permitted,
      draw,
      showLevel: (level) => dialog.showLevel(level),
    });
    const dialog = openShadowingDialog({
      actions: sessionActions(opened, { adapter, draw, closeReport: close }),
      onBack: () => (session.stage === 'paused' ? leave() : halt()),
      onEscape: halt,
      inPlayer,
    });
    shown.hold(() => {
      run = undefined;
      opened.dispose();
      dialog.dismiss();
    });
    run = opened;
    return opened;
  };

  /** Settles when the first pass stops for any reason. Fails only if the host refuses or cannot prepare. */
  const start = async (fromBeginning: boolean, { manual = false, startCueIndex }: StartOptions = {}): Promise<void> => {
    if (!binding || run) return;
    if (!permitted()) throw new Error(ACCESS_REFUSED);
    const { video, course, cues } = binding;
    if (cues.length === 0) return adapter.notify?.('字幕尚未就绪，或没有适合跟读的句子，请稍后重试。');
    adapter.prepare?.();
    video.pause();
    askedCourse = course.id;
    arm('');

    const returnTime = mediaPosition(video);
    const session = openSession({
      course,
      cues: cues.slice(fromBeginning ? 0 : startPosition(cues, returnTime, startCueIndex)),
      returnTime,
      returnRate: video.playbackRate,
      canScore: adapter.canScore?.() !== false,
      manual,
    });
    const opened = showSession(video, session);
    if (document.hidden) return opened.pause('本集已播放完成，点击继续开始跟读。');
    // Not waited for, so that the request to play still counts as the learner's tap.
    void recordingObstacle().then(
      (obstacle) => obstacle && run === opened && opened.pause(recordingFailureLine(obstacle)),
    );
    await opened.resume();
  };

  const startOrTell = (fromBeginning: boolean) => {
    start(fromBeginning).catch((failure: unknown) => adapter.notify?.(failureMessage(failure, START_FAILED)));
  };

  const choosePlayback = ({ video, course }: Candidate, armed: boolean) => {
    shown.clear();
    arm(armed ? course.id : '');
    video.dataset.userRequestedPlay = 'true';
    video.play().catch(() => adapter.notify?.('请点击播放器继续播放；您的选择已保留。'));
  };

  const guardPlay = (bound: Candidate, event: Event) => {
    const { video, course } = bound;
    // While a question is open, the film only plays by itself, after a failure. It has to wait for the answer.
    const passes = run
      ? run.session.stage === 'original'
      : video.dataset.lessonExcerpt === 'true' || (askedCourse === course.id && !shown.filled);
    if (passes) return;
    event.stopImmediatePropagation();
    video.pause();
    if (shown.filled) return;
    askedCourse = course.id;
    shown.hold(askAtFirstPlay(permitted, (armed) => choosePlayback(bound, armed)));
  };

  /** Ends a session without returning the media to the host. */
  const unbind = () => {
    shown.clear();
    binding?.lifetime.end();
    binding = undefined;
  };

  /** Binding the same element and course again only renews the cues. A running session keeps its own. */
  const bind = ({ video, course, cues, host }: BindOptions): boolean => {
    const allowed = permits({ video, course });
    if (allowed && binding?.video === video && isSameCourse(binding.course, course)) {
      binding.cues = practiceCues(cues);
      return true;
    }
    unbind();
    if (!allowed) return false;
    const lifetime = createLifetime();
    const bar = host && mountEntryBar(host, { start: () => startOrTell(false), disarm: () => arm('') });
    const bound = { video, course: { ...course }, cues: practiceCues(cues), bar, lifetime };
    if (bar) lifetime.add(bar.dispose);
    lifetime.add(listenFirst(video, 'play', (event) => guardPlay(bound, event)));
    binding = bound;
    arm(armedCourse);
    return true;
  };

  const ownsMedia = (media: HTMLMediaElement): boolean => run !== undefined && binding?.video === media;

  listen(window, 'qlw:media-interrupted', () => run?.pause('应用已暂停，麦克风已关闭。返回后点击继续。'));
  listen(
    document,
    'visibilitychange',
    () => document.hidden && run?.pause('页面已切换，麦克风已关闭。返回后点击继续。'),
  );
  listen(window, 'pagehide hashchange', unbind);

  return {
    bind,
    unbind,
    start,
    ownsMedia,
    /** For a course that the queue has started by itself. Perhaps nobody is there to answer a question. */
    playUnasked: (courseId: string): void => {
      askedCourse = courseId;
    },
    /** If it returns true, the host must not react to the end of the episode. */
    handleEnded: (media: HTMLMediaElement): boolean => {
      if (ownsMedia(media)) return true;
      const armed = binding?.video === media && binding.course.id === armedCourse;
      if (armed) startOrTell(true);
      return armed;
    },
    /** Asks the learner whether to begin with the first sentence. */
    prepare: () => {
      if (!binding || shown.filled) return;
      const begin = () => {
        shown.clear();
        startOrTell(true);
      };
      binding.video.pause();
      shown.hold(askToBegin(knownCourseTitle(binding.course), { begin, cancel: shown.clear }));
    },
  };
};
