// The one list of the server's families of addresses.

import { authRoutes } from './accounts/sign_in/auth';
import { cloudRoutes } from './accounts/cloud';
import { deletionRoutes } from './accounts/deletion';
import { historyRoutes } from './accounts/history';
import { journalRoutes } from './accounts/journal';
import { profileRoutes } from './accounts/profiles';
import { progressRoutes } from './accounts/progress';
import { signInRoutes } from './accounts/sign_in/sign_in';
import { basicAssessmentRoutes } from './assessment/basic_assessment';
import { personalPlanRoutes } from './assessment/placement/personal_plan';
import { placementRoutes } from './assessment/placement/placement';
import { startAssessmentRoutes } from './assessment/start_assessment';
import { catalogueRoutes } from './catalogue/catalogue';
import { downloadRoutes } from './catalogue/downloads';
import { learningPathRoutes } from './catalogue/learning_paths';
import { legacyListRoutes } from './catalogue/legacy_list';
import { magazineRoutes } from './catalogue/magazine';
import { transcriptRoutes } from './catalogue/transcripts';
import type { RouteFamily } from './core/services';
import { checkinRoutes } from './onboarding/checkin';
import { guideRoutes } from './onboarding/guides';
import { messageRoutes } from './onboarding/messages';
import { supportRoutes } from './onboarding/support';
import { tourRoutes } from './onboarding/tour';
import { playbackRoutes } from './player/playback';
import { playlistRoutes } from './source_player/playlist';
import { sourceServiceRoutes } from './source_player/source_service';
import { pronunciationRoutes } from './speaking/pronunciation';
import { assistantRoutes } from './study/assistant';
import { pageRoutes } from './web/pages';
import { wordClipRoutes } from './words/clips';
import { wordCardRoutes } from './words/word_cards';

/**
 * Each entry is a function that adds its own addresses to the app when it is called with the app
 * and the services; importing it registers nothing. A new family therefore needs both an import
 * and a place in this list. Families may share the beginning of an address, as supportRoutes and
 * messageRoutes do under /api/support/, but the same method and address must not appear twice,
 * because Fastify throws on a duplicate route. Fastify prefers a fixed address to one with a
 * parameter whatever the order of registration, so a family needs no particular place here for its
 * addresses to be matched.
 */
export const routeFamilies: RouteFamily[] = [
  pageRoutes,
  signInRoutes,
  authRoutes,
  profileRoutes,
  progressRoutes,
  personalPlanRoutes,
  journalRoutes,
  historyRoutes,
  cloudRoutes,
  deletionRoutes,
  catalogueRoutes,
  legacyListRoutes,
  learningPathRoutes,
  magazineRoutes,
  transcriptRoutes,
  downloadRoutes,
  playbackRoutes,
  sourceServiceRoutes,
  playlistRoutes,
  wordCardRoutes,
  wordClipRoutes,
  assistantRoutes,
  pronunciationRoutes,
  startAssessmentRoutes,
  basicAssessmentRoutes,
  placementRoutes,
  supportRoutes,
  messageRoutes,
  checkinRoutes,
  tourRoutes,
  guideRoutes,
];
