// The words panel: how to collect an episode's words, the way to its key words, and the place for the word card.

import { answerClicks } from '../../core/clicks';
import { showText } from '../../core/controls';
import { findAll, partOf } from '../../core/elements';
import { html, type Markup } from '../../core/markup';
import { translationOf } from '../../player/cue_lists';
import { getVideoWordPack, videoPackMatchesCues } from '../../words/video_packs';
import type { PlayerParts } from '../player_parts';
import type { Player, SourcePlayerTools } from '../player_record';
import { mountWordCard, wordCardView } from './word_card';

/**
 * Drawn hidden, because whether a pack fits is known only once the subtitles are there.
 */
export const wordPackButton = (): Markup =>
  html`<button type="button" data-source-word-pack hidden>本集重点词</button>`;

export const wordsPanelView = (tools?: SourcePlayerTools): Markup => html`
  <section data-source-panel="words" hidden>
    <div class="v3-word-tip">
      <strong>把本期生词带走</strong>
      <p data-source-memory-tip>双击英文字幕里的词，添加到单词本，就能进入每日学词。</p>
      ${wordPackButton()}
      <button type="button" data-route="words">我的单词本 ›</button>
    </div>
    ${wordCardView(tools)}
  </section>`;

const mountWordPack = ({ root, options, state, signals, lifetime }: Player, { engine, positions }: PlayerParts) => {
  const { course, onWordPack, wordPracticeContext } = options;
  // In both cases no listener is set, so the buttons keep the hidden state they were drawn with.
  if (!onWordPack || wordPracticeContext) return;

  // Compares the pack of the course with the subtitles as they are now, and shows or hides every
  // button accordingly. The cues are copied with their translation as zh, so the rows of the
  // player stay unchanged.
  const refreshWordPack = () => {
    const pack = getVideoWordPack(course.id);
    const { rows, chinese } = state.subtitles;
    const cues = rows.map((cue) => ({ ...cue, zh: translationOf(cue, chinese) }));
    const ready = videoPackMatchesCues(pack, cues);
    for (const button of findAll(root, '[data-source-word-pack]')) button.hidden = !ready;
  };

  // The sound stops and the position is saved before the pack opens, since opening it may lead
  // away from the player. If that fails, the learner stays here and gets a message.
  const openPack = async () => {
    engine.silence();
    positions.save();
    try {
      await onWordPack(course.id);
    } catch {
      signals.complaint.announce('本集重点词暂时未能打开，请重试。');
    }
  };

  // There is no first call on mounting; the buttons wait for the first announcement of subtitles.
  signals.subtitlesChanged.listen(refreshWordPack);
  answerClicks(root, lifetime, { '[data-source-word-pack]': openPack });
};

export const mountWordsPanel = (player: Player, parts: PlayerParts): void => {
  const tip = partOf(player.root, '[data-source-memory-tip]');
  mountWordCard(player, parts);
  mountWordPack(player, parts);
  // Only the tip changes when the episode ends. The word card and the pack button stay as they
  // are.
  player.signals.episodeFinished.listen(() =>
    showText(tip, '看完了，挑几个想记住的词吧。添加到单词本后，进入每日学词巩固本期生词。'),
  );
};
