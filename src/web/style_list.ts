// The style sheets of each page, in cascade order. To add one, put it into styles/ and its name on a line here.
// A sheet refers to a drawing as url('../assets/name.svg'); that alone builds the drawing in.

export const pageSheets = {
  main: [
    // What every screen shares.
    'tokens',
    'base',
    'components',
    'legacy_frame',
    // The screens on which the app usually opens.
    'launch',
    'welcome',
    'login',
    'home',
  ],
  placement: ['tokens', 'base', 'placement'],
  /** The cloud-workspace page and the account-deletion page. */
  account: ['tokens', 'base', 'components', 'workspace'],
} as const;

export type PageStyle = keyof typeof pageSheets;

/** Those of the main page's other screens. They are added after the first view. */
export const laterSheets = [
  'plan',
  'assessment',
  'library',
  'player',
  'playlist',
  'bedtime',
  'study',
  'assistant',
  'word_card',
  'speaking',
  'shadowing',
  'learn',
  'lesson',
  'pronunciation',
  'reading',
  'words',
  'practice',
  'profile',
  'archive',
  'media_cache',
  'playback_history',
  'learning',
  'learners',
  'checkin',
  'tour',
  'inbox',
  'legal',
  'practice_game',
  'legacy_sign_in',
  'legacy',
] as const;
