// How a learner likes the player: caption, transcript and speed, as kept on the device.

import { asRecord, asText, hasKey, isOneOf, parseJson } from '../core/values/outside';
import { deviceStorage, tryStore } from '../core/storage/storage';
import { recordKey } from '../core/storage/storage_keys';
import { placementLabels, type PlacementChoice } from '../player/controls/caption_placement';
import type { Player } from './player_record';

export const playbackRates = [0.25, 0.5, 0.75, 1, 1.25, 1.5, 1.75, 2, 2.25, 2.5, 2.75, 3];

export const rateLabel = (rate: number): string => `${rate}×`;

export const transcriptLanguages = ['both', 'en', 'zh'] as const;
export type Language = (typeof transcriptLanguages)[number];

export const languageLabels: Record<Language, string> = { both: '双语', en: '英文', zh: '中文' };

interface PlayerPreferences {
  caption: Language | 'off';
  /** The language that switching the caption on brings back. */
  lastCaption: Language;
  placement: PlacementChoice;
  /** `language`, `visible` and `follow` are about the transcript. */
  language: Language;
  rate: number;
  visible: boolean;
  follow: boolean;
}

const asLanguage = (value: unknown): Language => (isOneOf(transcriptLanguages, value) ? value : 'both');

const playerPreferences = (stored: unknown): PlayerPreferences => {
  const record = asRecord(stored);
  const placement = asText(record.placement);
  const captionOff = record.caption === 'off';
  return {
    caption: captionOff ? 'off' : asLanguage(record.caption),
    lastCaption: asLanguage(captionOff ? record.lastCaption : record.caption),
    placement: hasKey(placementLabels, placement) ? placement : 'auto',
    language: asLanguage(record.language),
    rate: isOneOf(playbackRates, record.rate) ? record.rate : 1,
    visible: record.visible !== false,
    follow: record.follow !== false,
  };
};

export const createPreferences = ({ video, options, signals }: Player) => {
  const { owner, learner, course } = options;
  const ofMagazines = course.sourceSystem === 'magazine' ? ['magazine'] : [];
  const key = recordKey('bcnV3PlayerPrefs', owner, learner, ...ofMagazines);
  const current = playerPreferences(parseJson(deviceStorage().getItem(key)));

  // A new address sets the element back to its default rate, so that is changed, too.
  const applyRate = (rate: number) => {
    video.defaultPlaybackRate = rate;
    video.playbackRate = rate;
  };

  /** The values are checked like stored ones, so those of a form can be passed directly. */
  const remember = (fields: Partial<Record<keyof PlayerPreferences, unknown>>) => {
    Object.assign(current, playerPreferences({ ...current, ...fields }));
    tryStore(deviceStorage(), key, JSON.stringify(current));
    signals.changed.announce();
    signals.layoutChanged.announce();
  };

  applyRate(current.rate);
  return {
    current: current as Readonly<PlayerPreferences>,
    remember,
    /** The read-along has a rate of its own, which is shown but not stored. */
    shownRate: () => video.playbackRate || 1,
    rememberRate: (rate: number) => {
      if (!playbackRates.includes(rate)) return;
      applyRate(rate);
      remember({ rate });
    },
    toggleCaptions: () => remember({ caption: current.caption === 'off' ? current.lastCaption : 'off' }),
  };
};

export type Preferences = ReturnType<typeof createPreferences>;
