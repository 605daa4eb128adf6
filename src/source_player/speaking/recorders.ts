// The player's recorders and its shelf of own recordings. When one of them plays or records, it silences the others.

import { focusQuietly, partOf } from '../../core/elements';
import type { PracticeKind } from '../../core/learning/pronunciation';
import { setMarkup } from '../../core/markup';
import { isCancelled } from '../../core/session/transport';
import { isEcho, isSpoken, translationOf } from '../../player/cue_lists';
import type { Recorder, RecorderOptions } from '../../speaking/recording/recorder';
import type { RecordingReference } from '../../speaking/scoring/reference';
import type { PlayerParts } from '../player_parts';
import { isAuthorised, type Player } from '../player_record';
import { mountScoreHistory } from './score_history';
import type { SpeakingTools } from './speaking_tools';

/**
 * Passed as `maxSeconds` to the word recorder alone. A word that is left running ends as a take of
 * 8000 ms; the sentence recorder is given no such limit here.
 */
const WORD_SECONDS = 8;

const signInHints: Record<PracticeKind, string> = {
  sentence: '登录并取得本期播放权限后，可测评当前句。',
  word: '登录并取得本期播放权限后，可测评单词。',
};

/**
 * Built from the reference stored with the take, not from the sentence now on screen. The practice
 * event therefore names what was spoken, even if the learner has moved on.
 */
const asCue = ({ start, end, referenceText }: RecordingReference) => ({ start, end, en: referenceText });

/**
 * Ends both things a recorder can be doing, taking and replaying, so callers need not know which
 * one is under way.
 */
const hush = (recorder: Recorder): void => {
  recorder.stop();
  recorder.pauseReplay();
};

const mountShelf = (player: Player, { engine }: PlayerParts, tools: SpeakingTools, recorder: Recorder) => {
  const { root, video, options, state, signals, lifetime } = player;
  const shelf = tools.mountPrivateWorks(partOf(root, '[data-private-works]'), {
    owner: options.owner,
    learner: options.learner,
    course: options.course,
    video,
    // The shelf is offered the take only while it still belongs to the sentence being practised.
    // After a move to another sentence it gets null, so an old take cannot be filed under the new
    // sentence.
    getTake: () => (recorder.referenceMatches() ? recorder.take() : null),
    getRows: () => state.subtitles.rows,
    canPlay: () => isAuthorised(player),
    prepare: engine.silence,
    // Sets the end of the stretch before seeking to its start. With `play: false` the seek itself
    // does not start the film.
    prepareVideo: ({ start, end }) => {
      state.lineEnd = end;
      return engine.seekTo(start, { play: false, keepLease: true });
    },
    cancelVideo: engine.halt,
  });
  signals.subtitlesChanged.listen(shelf.refresh);
  signals.readAlongRecorded.listen(shelf.recorded);
  signals.practiceStopped.listen(shelf.stop);
  lifetime.add(shelf.dispose);
  return shelf;
};

/** Plays the episode's sentence and then the take. Returns a function that stops the comparison. */
const mountComparison = (
  player: Player,
  { engine, sentences }: PlayerParts,
  practice: HTMLElement,
  recorder: Recorder,
) => {
  const { signals, lifetime } = player;
  /** The recorder only has this element after the first take. */
  const takeAudio = () => partOf<HTMLAudioElement>(practice, '[data-voice-audio]');
  // True from the click on the compare button until the sentence has finished. It tells a sentence
  // played for comparison from one played in any other way.
  let comparePending = false;
  const callOff = () => (comparePending = false);

  lifetime.listen(partOf(practice, '[data-study-compare]'), 'click', () => {
    // Gives up without a take, with a take of another sentence, or with a stretch that has no end:
    // the take's turn comes when the sentence finishes, so an end is needed.
    const reference = recorder.referenceMatches() && recorder.take()?.reference;
    if (!reference || reference.end === null) return;
    engine.stopShadow({ preservePlayback: true });
    takeAudio().currentTime = 0;
    // Set after `stopShadow`, because a `practiceStopped` signal clears the flag.
    comparePending = true;
    void sentences.playStretch({ start: reference.start, end: reference.end });
  });
  // Ordinary listening announces this signal too, so without the flag the take would follow each
  // sentence heard. Clearing the flag before playing makes one click good for one replay.
  signals.lineFinished.listen(() => {
    if (!comparePending) return;
    callOff();
    takeAudio()
      .play()
      .catch((failure: unknown) => {
        // A replay that was called off also rejects its promise. The learner is told of real
        // failures only.
        if (!isCancelled(failure)) signals.complaint.announce('回放失败，请重新点击听我的录音。');
      });
  });
  signals.practiceStopped.listen(callOff);
  return callOff;
};

/** Returns the recorder for sentences. */
export const mountRecorders = (player: Player, parts: PlayerParts, tools: SpeakingTools): Recorder => {
  const { root, options, state, signals, lifetime } = player;
  const { engine, sentences, inlineCue } = parts;
  const practice = partOf(root, '[data-cue-shadow-practice]');
  const compareButton = partOf<HTMLButtonElement>(practice, '[data-study-compare]');
  const rememberScore = mountScoreHistory(player, parts, tools);
  const episode = { owner: `${options.owner}:${options.learner}`, courseId: options.course.sourceId };
  const recorders: Recorder[] = [];

  // Reads `shelf` and `callOffComparison`, which are assigned at the end of `mountRecorders`. It
  // may run only after mounting has finished; an earlier call would throw. The list of recorders
  // is read at call time, so it includes the word recorder, which is added second.
  const silenceAllBut = (recorder: Recorder) => {
    shelf.stop();
    engine.cancelContinuous();
    for (const other of recorders) if (other !== recorder) hush(other);
    engine.halt();
    callOffComparison();
  };

  const mount = (kind: PracticeKind, host: HTMLElement, resultArea: HTMLElement, own: RecorderOptions): Recorder => {
    /** A take that is sent again still counts as one score. */
    let scoredTake: string | undefined;
    const noteScore = (reference: RecordingReference, score: number) => {
      const takeId = recorder.take()?.takeId;
      // Each recorder remembers the last take it scored. Assessing the same take twice announces
      // one score, and so does a missing take none, since both sides are then undefined.
      if (takeId === scoredTake) return;
      scoredTake = takeId;
      const { cueIndex, referenceText: term } = reference;
      // A word's score is announced with the subtitle row it was found in, and the word itself
      // travels as `term`. This files it under its sentence.
      if (kind === 'sentence') signals.practised.announce('score', asCue(reference), { score });
      else signals.practised.announce('word-score', state.subtitles.rows[cueIndex] ?? {}, { score, term });
    };

    // The caller's options are spread first, so the shared hooks below win over them. Of these
    // hooks, only `beforeRecord` calls the caller's version as well.
    const recorder: Recorder = tools.mountRecorder(partOf(host, '[data-voice-practice]'), {
      ...own,
      kind,
      assess: options.assessApi,
      // Gives the text that explains why a take cannot be scored. Without a scoring service or the
      // right to play the episode it is the sign-in hint for this kind; otherwise the account's
      // own answer is used.
      assessmentUnavailable: () =>
        (options.assessApi ?? options.assessmentAvailability) && isAuthorised(player)
          ? (options.assessmentAvailability?.(kind) ?? '')
          : signInHints[kind],
      beforeRecord: () => {
        silenceAllBut(recorder);
        own.beforeRecord?.();
      },
      beforeReplay: () => silenceAllBut(recorder),
      onAssessment: ({ result, record }, reference) => {
        const { cueIndex, referenceText } = reference;
        // The service may send a result without a record. The view then gets just the kind and the
        // row, and `rememberScore` adds nothing to the history.
        setMarkup(resultArea, tools.pronunciationResult(result, record ?? { kind, cueIndex }, referenceText));
        noteScore(reference, result.scores.overall);
        rememberScore(record);
      },
      // Clears the old result in each state but success, so a score does not stay on screen while
      // a new take is made. `onAssessment` draws the successful one.
      onAssessmentState: ({ status }) => status !== 'success' && setMarkup(resultArea, ''),
    });
    recorders.push(recorder);
    signals.practiceStopped.listen(() => hush(recorder));
    signals.accessChanged.listen(recorder.syncReference);
    lifetime.add(recorder);
    return recorder;
  };

  const practiceCue = () => state.subtitles.rows[sentences.practiceIndex()];

  /** Word practice stays inside its sentence. */
  const wayOn = () => {
    const { rows } = state.subtitles;
    const here = sentences.practiceIndex();
    // Looks past the current row for the next one that is spoken and is no echo. With the rows
    // "[Music]", "We keep bees.", "♪ la la ♪", "(laughs)", "Why?", "[Applause]", row 1 leads to
    // row 4, and row 4 to nothing.
    const index = rows.findIndex(({ text }, place) => place > here && !isEcho(rows, place) && isSpoken(text));
    if (index < 0 || options.wordPracticeContext) return undefined;
    return () => {
      // The target row was fixed when the step was offered, but whether an inline cue is open is
      // checked on the click. An open one is shown again at the new row, and focus goes to the
      // record button for the next take.
      if (state.inlineCue) {
        inlineCue.show({ kind: 'shadow', index });
        focusQuietly(partOf(practice, '[data-voice-record]'));
      } else {
        engine.stopShadow({ preservePlayback: true });
      }
      void sentences.listenLine(index, { select: !state.inlineCue });
    };
  };

  const sentenceRecorder = mount('sentence', practice, partOf(practice, '[data-study-score-result]'), {
    getReference: () => {
      const cue = practiceCue();
      if (!cue) return undefined;
      const translation = translationOf(cue, state.subtitles.chinese);
      const { start, end, text: referenceText } = cue;
      return { ...episode, cueIndex: sentences.practiceIndex(), referenceText, start, end, translation };
    },
    // A selected row keeps the panel from following the film, so the sentence stays put while it
    // is recorded. An open inline cue for shadowing needs no selection.
    beforeRecord: () => {
      if (practiceCue() && state.inlineCue?.kind !== 'shadow') sentences.selectRow(sentences.practiceIndex());
    },
    next: wayOn,
    onRecorded: (_audio, { reference }) => reference && signals.practised.announce('record', asCue(reference)),
    // Comparison needs a finished take of the sentence on screen and an idle recorder.
    onState: ({ phase, busy, matches }) => (compareButton.disabled = !matches || busy || phase !== 'ready'),
  });

  const wordCard = partOf(root, '[data-source-word]');
  const wordRecorder = mount('word', wordCard, partOf(wordCard, '[data-word-score-result]'), {
    maxSeconds: WORD_SECONDS,
    // Starts from the chosen word and then sets the shared fields, so these replace fields of the
    // same name in `state.word`. Without a chosen word there is no reference.
    getReference: () =>
      state.word && { ...state.word, ...episode, referenceText: state.word.term, translation: '', kind: 'word' },
  });
  // The sentence recorder has no such listener here, because the panel calls its `syncReference`
  // whenever it draws another sentence.
  signals.wordChanged.listen(wordRecorder.syncReference);

  const shelf = mountShelf(player, parts, tools, sentenceRecorder);
  const callOffComparison = mountComparison(player, parts, practice, sentenceRecorder);
  return sentenceRecorder;
};
