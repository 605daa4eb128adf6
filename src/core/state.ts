// The one mutable record of the main page, slice by slice, each with its start values. Every view is drawn from it.
// Optional fields start absent and read as empty. Names ending in At or Until hold epoch milliseconds.

import type { AiStatus } from '../accounts/account_syncs';
import type { LearnerProfileReply } from '../accounts/profile/learner_profile';
import type { CatalogSync, Course, ReleaseEvent } from '../catalogue/course';
import type { DiscoveryFilters, DiscoveryTimeline } from '../catalogue/discovery/discovery_rules';
import type { TranscriptDocument } from '../catalogue/transcripts/bilingual_text';
import type { TranscriptMeta } from '../catalogue/transcripts/transcript_index';
import type { SiteNotification, SupportConversation } from '../onboarding/inbox/messages';
import type { SupportConfig } from '../onboarding/support_config';
import type { LearnCue } from '../player/learn/cues';
import type { Visit } from '../player/watching';
import type { PronunciationStage } from '../speaking/learn_page/panel_view';
import type { AiChatMessage } from '../study/assistant';
import type { AskedLearnStart } from './learning/learn_start';
import type { PronunciationRecord, PronunciationResult, PronunciationSummary } from './learning/pronunciation';
import type { WordCard } from '../words/word_card';
import type { AccountSession, ContentSource } from './session/account_session';
import type { FocusDescriptor } from './shell/focus';
import type { OwnerMark } from './late_answers';
import type { JsonRecord } from './values/outside';
import type { Preference } from './storage/preferences';
import type { ProgressEntry } from './learning/progress_merge';
import type { View } from './routing/routes';

type LoadState = 'idle' | 'loading' | 'ready' | 'unavailable';

/** A stretch of one course that another screen asked the player for. */
type Excerpt = OwnerMark & { courseId: string; start?: number; end?: number };

interface RouteState {
  view: View;
  /** A course id, or the name of a tab or list. */
  currentId: string;
  v3StudyMode?: string;
  v3BedtimeId?: string;
  experienceOpen?: boolean;
  playbackHistoryBack?: 'learning' | 'profile';
  routeListNotice?: string;
  transcriptListReturn?: OwnerMark & { route: View };
  transcriptEntryReturn?: OwnerMark & { courseId: string; route: View };
  transcriptReturnAnchor?: OwnerMark & { courseId: string; index: number };
  v3PlanPlayback?: Excerpt;
  v3TranscriptPlayback?: Excerpt & { assessment?: boolean };
  /** The sentence of a saved word, or a difficult one, and where the learner practises it. */
  v3WordReturn?: Excerpt & { sentence: string; practice: string; returnView?: View; returnId?: string };
  v3ProfileReturn?: View;
  /** Messages, manual and assistant belong to the personal centre when they were opened from there. */
  openedFromProfile?: boolean;
  routePlayback?: OwnerMark & { kind: string; id: string; ids: string[] };
  /** The id of the section to which a shortcut leads on the next view. */
  requestedSection?: string;
  /** The review that a shortcut of the home page asked for. */
  pendingHomeReview?: 'words' | 'sentences';
}
const route = (): RouteState => ({ view: 'login', currentId: '' });

interface SessionState {
  /** Only the launch view is drawn while this holds. */
  v3Booting?: boolean;
  authed: boolean;
  account: AccountSession | null;
  startupError: string;
  supportConfig: SupportConfig | null;
  v3Profile?: LearnerProfileReply;
  /** The account's key at each connected source. Replaced whole, never edited. */
  v3SourceAccounts?: Partial<Record<ContentSource, string>>;
  /** No view of this edition depends on it. */
  v3Experience?: 'interest' | 'summit';
  v3AuthSource?: ContentSource;
  v3AccountIntent?: 'signin' | 'connect' | 'switch';
}
const session = (): SessionState => ({ authed: false, account: null, startupError: '', supportConfig: null });

interface CatalogueState {
  /** The current interface's catalogue. Replaced whole, never edited. */
  v3Catalog?: Course[];
  v3Events?: ReleaseEvent[];
  v3CatalogSync?: CatalogSync;
  /** The catalogue could not be loaded, and no courses are held. */
  v3Error?: boolean;
  /** The legacy list, loaded for signed-in learners of both interfaces. */
  courses: Course[];
  categories: string[];
  catalogLoaded: boolean;
  catalogError: string;
  learningPaths: JsonRecord[] | null;
  liveLocalMode: boolean;
}
const catalogue = (): CatalogueState => ({
  courses: [],
  categories: [],
  catalogLoaded: false,
  catalogError: '',
  learningPaths: null,
  liveLocalMode: false,
});

interface LibraryState {
  libraryLayout: Preference<'libraryLayout'>;
  v3Library?: DiscoveryFilters;
  v3Timeline?: DiscoveryTimeline;
  libraryProgrammesOpen?: boolean;
  libraryPageKey?: string;
  libraryVisibleCount?: number;
}
const legacyLibrary = () => ({
  libraryScene: 'listen',
  query: '',
  topic: '全部',
  levelFilter: 'all',
  durationFilter: 'all',
  sourceFilter: 'all',
  librarySort: 'recommended',
  libraryGroup: 'all',
  libraryCategory: 'all',
  libraryToolsOpen: false,
});

interface TranscriptState {
  transcriptIndex: TranscriptMeta[];
  transcriptIndexLoading?: boolean;
  transcriptDocuments: Record<string, TranscriptDocument>;
  transcriptQuery: string;
  transcriptGroup: string;
  transcriptVisibleCount?: number;
  transcriptPageKey?: string;
  transcriptDocumentKind: string;
  transcriptReadingMode: '' | 'text' | 'pdf';
  transcriptPdfOpen: boolean;
  transcriptLanguage: 'bilingual' | 'english';
  transcriptLoadingId: string;
  /** Why the list of transcripts is missing or old. */
  transcriptError: string;
  /** Why the reader has no text to show. */
  transcriptTextError: string;
  officialDocumentPath: string;
}
const transcripts = (): TranscriptState => ({
  transcriptIndex: [],
  transcriptDocuments: {},
  transcriptQuery: '',
  transcriptGroup: 'all',
  transcriptDocumentKind: '',
  transcriptReadingMode: '',
  transcriptPdfOpen: false,
  transcriptLanguage: 'bilingual',
  transcriptLoadingId: '',
  transcriptError: '',
  transcriptTextError: '',
  officialDocumentPath: '',
});

export interface DocumentVisit {
  courseId: string;
  panel: string;
  /** ISO text. */
  updatedAt: string;
}

/** What is saved for each owner, and comes back when that owner does. */
export interface LearningRecords {
  progress: Record<string, ProgressEntry>;
  learningMethods: JsonRecord;
  reviewSentences: unknown[];
  playlistQueue: string[];
  /** -1 for none. */
  playlistIndex: number;
  playlistMode: Preference<'playlistMode'>;
  /** Newest first. */
  documentHistory: DocumentVisit[];
}
const learningRecords = (): LearningRecords => ({
  progress: {},
  learningMethods: {},
  reviewSentences: [],
  playlistQueue: [],
  playlistIndex: -1,
  playlistMode: 'sequential',
  documentHistory: [],
});

/** What belongs to the owner too, but is asked from the server again instead of being saved. */
interface FetchedRecords {
  wordCards: WordCard[];
  wordCardsLoadState: LoadState;
  pronunciationRecords: PronunciationRecord[];
  pronunciationLoadState: LoadState;
  pronunciationSummary: PronunciationSummary;
  aiStatus: AiStatus | null;
  aiMessages: AiChatMessage[];
  aiBusy: boolean;
  aiError: string;
  /** The question that has failed. */
  aiRetryMessage: string;
  experienceCourseId: string;
  reviewSyncMessage: string;
  /** How many due sentences and words have been graded in this visit. */
  reviewSessionCompleted: number;
}
const fetchedRecords = (): FetchedRecords => ({
  wordCards: [],
  wordCardsLoadState: 'idle',
  pronunciationRecords: [],
  pronunciationLoadState: 'idle',
  pronunciationSummary: { practicedSentences: 0, totalAttempts: 0, averageBestScore: 0, latestPracticedAt: '' },
  aiStatus: null,
  aiMessages: [],
  aiBusy: false,
  aiError: '',
  aiRetryMessage: '',
  experienceCourseId: '',
  reviewSyncMessage: '',
  reviewSessionCompleted: 0,
});

interface PreferenceState {
  skin: Preference<'skin'>;
  speed: number;
  subtitleMode: Preference<'subtitleMode'>;
  subtitleFont: Preference<'subtitleFont'>;
  subtitleColor: Preference<'subtitleColor'>;
  subtitleBoxColor: Preference<'subtitleBoxColor'>;
  subtitleSize: Preference<'subtitleSize'>;
  playerGuideSeen: boolean;
  studyMetaOpen: boolean;
  playlistPanelOpen: boolean;
  profilePlaylistOpen: boolean;
  experiencePreferences: { goal: string; minutes: number };
}
const preferences = (): PreferenceState => ({
  skin: 'prism',
  speed: 1,
  subtitleMode: 'both',
  subtitleFont: 'system',
  subtitleColor: 'white',
  subtitleBoxColor: 'black',
  subtitleSize: 'normal',
  playerGuideSeen: false,
  studyMetaOpen: true,
  playlistPanelOpen: true,
  profilePlaylistOpen: true,
  experiencePreferences: { goal: 'real', minutes: 5 },
});

const profileDocuments = (wideScreen: boolean) => ({
  profileDocumentOpen: wideScreen,
  profileDocumentProgramme: 'all',
  profileDocumentQuery: '',
  profileDocumentLimit: 12,
});

interface LearnPageState {
  panel: string;
  cues: LearnCue[];
  cuesCourseId: string;
  cuesLoadingCourseId: string;
  cuesError: string;
  activeCue: number;
  subtitleSettingsOpen: boolean;
  fullscreenCueRailOpen: boolean;
  videoCourseId: string;
  /** Where the film was watched to. A sentence that is played for practice leaves it as it is. */
  videoTime: number;
  /** The visit to the sentence for which the page was opened; absent once the film is watched from its own place. */
  visitedSentence?: Visit;
  videoPlaying: boolean;
  learnStart?: AskedLearnStart;
  /** Asks the next source player for this course to start from the beginning. */
  v3PlaybackStart?: { id: string; owner: string };
  mediaPrewarmCourseId: string;
  mediaLoadingCourseId: string;
  mediaErrorCourseId: string;
  lastProgressSaveAt?: number;
  miniPlayerDismissed: boolean;
  miniPlayerAutoFollowSuppressed: boolean;
  playbackLeaseActive: boolean;
  playbackLeasePending: boolean;
  playbackError: string;
  playbackErrorKind: 'error' | 'status';
}
const learnPage = (): LearnPageState => ({
  panel: 'sentences',
  cues: [],
  cuesCourseId: '',
  cuesLoadingCourseId: '',
  cuesError: '',
  activeCue: 0,
  subtitleSettingsOpen: false,
  fullscreenCueRailOpen: true,
  videoCourseId: '',
  videoTime: 0,
  videoPlaying: false,
  mediaPrewarmCourseId: '',
  mediaLoadingCourseId: '',
  mediaErrorCourseId: '',
  miniPlayerDismissed: false,
  miniPlayerAutoFollowSuppressed: false,
  playbackLeaseActive: false,
  playbackLeasePending: false,
  playbackError: '',
  playbackErrorKind: 'error',
});

/** How the learn page's sentences are being worked through. None of it is saved. */
interface LessonState {
  /** The card chosen for practice. It counts only while its course is open. */
  practiceSelection: { courseId: string; index: number } | null;
  /** -1 while no sentence is looped. */
  practiceLoopIndex: number;
  practiceScrollPausedUntil: number;
  lessonOnlyDifficult: boolean;
  lessonHideText: boolean;
  /** Whether a single card's text is hidden, where the learner has said so. */
  cueTextVisibility: Map<string, boolean>;
  /** The course for which the three fields above hold. */
  lessonPanelCourseId: string;
  /** The due sentence that the learner has come to review. */
  pendingJournalReview: { courseId: string; key: string; cueKey: string; putAside?: boolean } | null;
}
const lesson = (): LessonState => ({
  practiceSelection: null,
  practiceLoopIndex: -1,
  practiceScrollPausedUntil: 0,
  lessonOnlyDifficult: false,
  lessonHideText: false,
  cueTextVisibility: new Map(),
  lessonPanelCourseId: '',
  pendingJournalReview: null,
});

/** The word popup, the pronunciation panel and the assistant. */
interface PracticeState {
  wordPopup: WordCard | null;
  wordLookupBusy: boolean;
  wordCardBusy: boolean;
  wordCardNotice: string;
  /** -1 while the panel is closed. */
  pronunciationCueIndex: number;
  pronunciationStage: PronunciationStage;
  pronunciationError: string;
  pronunciationResult: PronunciationResult | null;
  /** The sentence's best score before the take that was scored last. */
  pronunciationPreviousBest: number;
  pronunciationElapsedMs: number;
  pronunciationPlaybackActive: boolean;
  pronunciationPlaybackLabel: string;
  /** A take is held. */
  pronunciationRecordingValid: boolean;
}
const practice = (): PracticeState => ({
  wordPopup: null,
  wordLookupBusy: false,
  wordCardBusy: false,
  wordCardNotice: '',
  pronunciationCueIndex: -1,
  pronunciationStage: 'idle',
  pronunciationError: '',
  pronunciationResult: null,
  pronunciationPreviousBest: 0,
  pronunciationElapsedMs: 0,
  pronunciationPlaybackActive: false,
  pronunciationPlaybackLabel: '',
  pronunciationRecordingValid: false,
});

/** The start values of the account's messages. */
export const emptyInbox = () => ({
  notifications: [] as SiteNotification[],
  /** An empty list means nothing before the server has sent it once. */
  notificationsKnown: false,
  announcementUnreadCount: 0,
  /** Announcements and support messages together. */
  notificationUnreadCount: 0,
  notificationFilter: 'all' as 'all' | 'unread',
  notificationError: '',
  inboxMode: 'notifications' as 'notifications' | 'support',
  supportConversations: [] as SupportConversation[],
  conversationsKnown: false,
  supportUnreadCount: 0,
  supportError: '',
  supportNotice: '',
  supportBusy: false,
  supportExpandedId: '',
});

const supportDialog = () => ({
  supportOpen: false,
  supportCopied: false,
  supportReturnOrigin: '',
  supportReturnFocus: null as FocusDescriptor | null,
});

/** The start values of the legacy sign-in pages. Passwords and codes stay in memory and are never saved. */
export const emptySignInForms = () => ({
  busy: false,
  authError: '',
  loginMode: 'sms' as 'sms' | 'password',
  loginDraft: { phone: '', password: '', smsCode: '', acceptedTerms: false },
  loginNeedsSms: false,
  loginSmsSending: false,
  loginSmsCooldownUntil: 0,
  loginSmsNotice: '',
  forgotDraft: { phone: '', smsCode: '', password: '' },
  forgotSmsSending: false,
  forgotSmsCooldownUntil: 0,
  forgotSmsNotice: '',
});

/** What is typed here is never saved either. */
const profileForms = () => ({
  profilePasswordOpen: false,
  profilePasswordDraft: { smsCode: '', password: '' },
  profilePasswordError: '',
  profileSmsSending: false,
  profileSmsCooldownUntil: 0,
  profileSmsNotice: '',
  deleteSmsCode: '',
  deleteError: '',
});

const library = (v3Enabled: boolean): LibraryState => ({
  libraryLayout: v3Enabled ? 'timeline' : 'list',
});

/** The start values of everything that leaves with its owner. */
export const emptyOwnerState = (): LearningRecords & FetchedRecords => ({ ...learningRecords(), ...fetchedRecords() });

/** The start values of what else the next person must not find: the open course, searches, and what was typed. */
export const unusedState = (): Partial<AppState> => ({
  ...learnPage(),
  ...lesson(),
  ...practice(),
  ...profileForms(),
  ...legacyLibrary(),
  ...transcripts(),
  currentId: '',
  v3Library: undefined,
  v3Timeline: undefined,
  v3ProfileReturn: undefined,
  profileDocumentProgramme: 'all',
  profileDocumentQuery: '',
  experiencePreferences: preferences().experiencePreferences,
});

const createAppState = ({ v3Enabled = true, wideScreen = true } = {}) => ({
  ...route(),
  ...session(),
  ...catalogue(),
  ...library(v3Enabled),
  ...legacyLibrary(),
  ...transcripts(),
  ...emptyOwnerState(),
  ...preferences(),
  ...profileDocuments(wideScreen),
  ...learnPage(),
  ...lesson(),
  ...practice(),
  ...emptyInbox(),
  ...supportDialog(),
  ...emptySignInForms(),
  ...profileForms(),
});

export type AppState = ReturnType<typeof createAppState>;

export const state: AppState = createAppState();

/** Gives the record its start values in place; two of them depend on the interface and on the screen. */
export const startAppState = (conditions?: { v3Enabled?: boolean; wideScreen?: boolean }): void => {
  for (const field of Object.keys(state)) Reflect.deleteProperty(state, field);
  Object.assign(state, createAppState(conditions));
};
