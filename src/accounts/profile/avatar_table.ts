// The pictures from which a learner chooses an avatar.

export interface AvatarChoice {
  /**
   * The value that the appearance form submits and a profile stores. Renaming one sends the
   * learners who chose it back to the default picture.
   */
  readonly id: string;
  /**
   * Shown under the picture and used as its alternative text. Labels are not unique: `listen` and
   * `logo-listener` share one, so a choice must be looked up by its id.
   */
  readonly label: string;
  /** Below "assets/v3/". */
  readonly file: string;
}

/** The first is the default. Those whose id begins with "logo-" are offered first, the others as classic avatars. */
export const AVATAR_CHOICES: readonly [AvatarChoice, ...AvatarChoice[]] = [
  { id: 'sit', label: '星光伙伴', file: 'A/cat_sit.png' },
  { id: 'guide', label: '挥手出发', file: 'A/cat_guide.png' },
  { id: 'watch', label: '探索世界', file: 'learning-cats/watch.png' },
  { id: 'understand', label: '好奇发现', file: 'learning-cats/understand.png' },
  { id: 'listen', label: '聆听星声', file: 'learning-cats/listen.png' },
  { id: 'read', label: '开口表达', file: 'learning-cats/read.png' },
  { id: 'write', label: '认真记录', file: 'learning-cats/write.png' },
  { id: 'think', label: '灵感时刻', file: 'learning-cats/think.png' },
  { id: 'music', label: '音乐时光', file: 'A/cat_listen.png' },
  { id: 'rest', label: '云端小憩', file: 'A/cat_rest.png' },
  { id: 'island-cream', label: '奶油梧叶', file: 'cream/logo.png' },
  { id: 'island-sky', label: '晴空梧叶', file: 'cream/logo.png' },
  { id: 'island-rose', label: '桃桃梧叶', file: 'cream/logo.png' },
  { id: 'logo-wave', label: '挥手欢迎', file: 'avatars/wave.webp' },
  { id: 'logo-reader', label: '书香伙伴', file: 'avatars/reader.webp' },
  { id: 'logo-listener', label: '聆听星声', file: 'avatars/listener.webp' },
  { id: 'logo-speaker', label: '开口达人', file: 'avatars/speaker.webp' },
  { id: 'logo-explorer', label: '好奇探险', file: 'avatars/explorer.webp' },
  { id: 'logo-artist', label: '灵感画家', file: 'avatars/artist.webp' },
  { id: 'logo-dreamer', label: '星光梦想', file: 'avatars/dreamer.webp' },
  { id: 'logo-companion', label: '暖心陪伴', file: 'avatars/companion.webp' },
];

/**
 * Gives a choice for whatever id comes in. A missing id, or one no longer in the table such as
 * `withdrawn`, falls back to the first entry, `sit`. The tuple type above guarantees that this
 * entry exists, so callers need no check of their own.
 */
export const avatarChoice = (id?: string): AvatarChoice =>
  AVATAR_CHOICES.find((choice) => choice.id === id) ?? AVATAR_CHOICES[0];
