// The one bedtime player of the signed-in learner. Its element lies outside the route surface, so that it outlives
// every redraw. It shows in a bar over the list pages, and in the buttons that save an episode for the night.

import { prepareOwnSignIn } from '../../accounts/course_entry';
import { fullCourseTitle } from '../../catalogue/cards/course_title';
import type { Course } from '../../catalogue/course';
import { answerClicks, type ClickRule } from '../../core/clicks';
import { showText } from '../../core/controls';
import { findAll, partOf } from '../../core/elements';
import { catalogCourse } from '../../core/learning/courses';
import { createLifetime, type Dispose } from '../../core/lifetime';
import { elementFrom, html, setMarkup, type Markup } from '../../core/markup';
import { joinPage } from '../../core/media/media_elements';
import { replaceHash } from '../../core/routing/page_address';
import { go } from '../../core/routing/router';
import { readHash, soundOver } from '../../core/routing/routes';
import { sourceAccountId } from '../../core/session/account_session';
import { sourceHeaders } from '../../core/session/device';
import { browserLearnerId } from '../../core/session/learner_scope';
import { showToast } from '../../core/shell/toast';
import { state } from '../../core/state';
import { deviceStorage } from '../../core/storage/storage';
import { stopPlaybackLease } from '../../player/learn/media/lease';
import { stopEnglishAudio } from '../../words/speech';
import { createAccountHooks, type AccountHooks } from '../account_hooks';
import { closeRetainedPlayer } from '../retained_player';
import { bedtimeRecommendations, type ListeningHistory } from './choice';
import { bedtimeRequest } from './lease';
import { mountBedtimeView } from './page';
import { bedtimeIcon, saveButtonContent } from './page_view';
import { isRunning, type BedtimeSnapshot } from './playback';
import { createBedtimePlayer, type BedtimePlayer } from './player';

/** How many stories of its programme follow an episode that a link has chosen. */
const RELATED_STORIES = 6;

/** The bedtime page has the controls itself. Over the messages a story plays on without any controls. */
const hasMiniBar = (view: string): boolean => soundOver(view) !== 'silence' && view !== 'bedtime' && view !== 'inbox';

let elements: { audio: HTMLAudioElement; miniBar: HTMLElement } | undefined;
let player: BedtimePlayer | undefined;
/** The owner of the player. */
let playerScope = '';
let page: ReturnType<typeof mountBedtimeView> | undefined;
/** Settles when the previous learner's player has given its lease back. */
let closing = Promise.resolve();

const catalog = (): readonly Course[] => state.v3Catalog ?? [];

const currentOwner = () => ({
  account: state.authed ? sourceAccountId(state.account) : '',
  learner: browserLearnerId(),
});

const listeningHistory = (): ListeningHistory => ({
  storage: deviceStorage(),
  sourceAccounts: state.v3SourceAccounts,
  learner: browserLearnerId(),
});

const SAVE_BUTTONS = '.v3-study-bedtime [data-bedtime-save]';

const showSaved = ({ saved }: BedtimeSnapshot): void => {
  for (const button of findAll(document, SAVE_BUTTONS)) {
    const isSaved = saved.includes(button.dataset.bedtimeSave ?? '');
    if (button.getAttribute('aria-pressed') === String(isSaved)) continue;
    button.setAttribute('aria-pressed', String(isSaved));
    setMarkup(button, saveButtonContent(isSaved));
  }
};

const showMiniBar = (bar: HTMLElement, snapshot?: BedtimeSnapshot): void => {
  const shows = snapshot !== undefined && isRunning(snapshot.state) && hasMiniBar(state.view);
  bar.toggleAttribute('hidden', !shows);
  document.documentElement.toggleAttribute('data-bedtime-mini', shows);
  if (!shows) return;
  bar.classList.toggle('is-lowest', !document.querySelector('.v3-nav'));
  const title = fullCourseTitle(catalogCourse(snapshot.current) ?? {});
  showText(partOf(bar, '[data-bedtime-mini-title]'), title || '正在连接故事…');
};

export const refreshBedtime = (snapshot = player?.snapshot()): void => {
  if (elements) showMiniBar(elements.miniBar, snapshot);
  if (!snapshot) return;
  page?.update(snapshot);
  showSaved(snapshot);
};

/** Settles when the player has given its lease back. Other media has to wait for that. */
export const pauseBedtime = async (reason?: string): Promise<void> => {
  await Promise.all([closing, player?.snapshot().state !== 'idle' && player?.pause(reason)]);
};

/** Call it while the state still holds the owner, so that the last position goes into that owner's progress. */
export const closeBedtime = (): void => {
  page?.dispose();
  page = undefined;
  if (player) closing = Promise.all([closing, player.dispose()]).then(() => undefined);
  player = undefined;
  refreshBedtime();
};

export const bedtimePlaysOn = (): boolean =>
  playerScope === JSON.stringify(currentOwner()) && player?.retainable() === true;

/** Only one thing may sound, and no lease is asked for before all others have ended. */
const silenceOthers = async (audio: HTMLAudioElement, account: AccountHooks): Promise<void> => {
  const progressRead = account.refreshProgress();
  // Done before any wait. Afterwards the learner may have opened a new film, which must not be silenced.
  const filmClosed = closeRetainedPlayer();
  stopEnglishAudio();
  for (const media of findAll<HTMLMediaElement>(document, 'audio, video')) if (media !== audio) media.pause();
  await Promise.all([closing, filmClosed, stopPlaybackLease(), progressRead]);
};

const openPlayer = (audio: HTMLAudioElement): BedtimePlayer => {
  const account = createAccountHooks();
  return createBedtimePlayer({
    ...currentOwner(),
    ...account,
    media: audio,
    storage: deviceStorage(),
    catalog,
    request: bedtimeRequest(sourceHeaders),
    beforePlay: () => {
      joinPage(audio, document.body);
      return silenceOthers(audio, account);
    },
    onChange: (snapshot) => {
      refreshBedtime(snapshot);
      if (page) consumeBedtimeEntry();
    },
  });
};

/** Makes the player the signed-in learner's, and pauses it for a view that needs the sound. Called at every redraw. */
export const ensureBedtime = (): BedtimePlayer | undefined => {
  const owner = currentOwner();
  if (playerScope !== JSON.stringify(owner)) closeBedtime();
  playerScope = JSON.stringify(owner);
  if (owner.account && elements) player ??= openPlayer(elements.audio);
  if (player && soundOver(state.view) === 'silence' && isRunning(player.snapshot().state)) void player.pause();
  refreshBedtime();
  return player;
};

/**
 * A link to one episode chooses it as soon as the catalogue is there, but only once, or the back button would choose it
 * again.
 */
const consumeBedtimeEntry = (): void => {
  const id = state.v3BedtimeId;
  if (!id || catalog().length === 0) return;
  state.v3BedtimeId = '';
  const linked = catalogCourse(id);
  const programme = catalog().filter(({ channel }) => linked && channel === linked.channel);
  const related = bedtimeRecommendations(programme, { ...listeningHistory(), limit: RELATED_STORIES });
  player?.select(
    id,
    related.map((course) => course.id),
  );
  if (location.hash === `#bedtime/${id}`) replaceHash('bedtime');
};

export const mountBedtimePage = (surface: HTMLElement): Dispose | undefined => {
  if (!player) return undefined;
  consumeBedtimeEntry();
  page = mountBedtimeView(partOf(surface, '[data-bedtime-page]'), { ...listeningHistory(), player, catalog });
  return () => {
    page?.dispose();
    page = undefined;
  };
};

export const bedtimeSaveRule: ClickRule = {
  name: 'bedtime-save',
  selector: SAVE_BUTTONS,
  act: ({ dataset: { bedtimeSave: id = '' } }) => {
    const own = ensureBedtime();
    if (!own) {
      prepareOwnSignIn();
      return go('login');
    }
    const complaint = own.save(id);
    showToast(complaint || (own.snapshot().saved.includes(id) ? '已收藏到我的睡前听单' : '已取消收藏'));
  },
};

const miniBarView = (): Markup => html`
  <aside class="bedtime-mini" aria-label="睡前听播放器" hidden>
    ${bedtimeIcon()}
    <button type="button" data-bedtime-mini-open><small>睡前听</small><strong data-bedtime-mini-title></strong></button>
    <button type="button" data-bedtime-mini-pause aria-label="暂停睡前听">暂停</button>
  </aside>`;

export const installBedtime = (): void => {
  const audio = elementFrom<HTMLAudioElement>(html`<audio preload="metadata" hidden></audio>`);
  const miniBar = document.body.appendChild(elementFrom(miniBarView()));
  elements = { audio, miniBar };
  answerClicks(miniBar, createLifetime(), {
    '[data-bedtime-mini-open]': () => go('bedtime'),
    '[data-bedtime-mini-pause]': () => pauseBedtime(),
  });
  // The audio runtime asks at a hash change, when the state does not know the new route yet.
  window.__bcnRetainedAudio = () =>
    bedtimePlaysOn() && soundOver(readHash(location.hash).view) !== 'silence' ? audio : null;
};
