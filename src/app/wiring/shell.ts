// What the main page needs for its frame, its navigation and the practice game's host.

import { go } from '../../core/routing/router';
import { coverRetryRule } from '../../input/cover_fallback';
import { routeRule } from '../../input/navigation';
import { shellCommands, themeChoiceRule } from '../../input/shell_clicks';
import { mountGameHost, v3Challenge } from '../practice_game';
import type { Wiring } from './wiring';

export const shellWiring = {
  views: { challenge: v3Challenge },
  shortLivedWidgets: {
    challenge: ({ routeSurface }) => mountGameHost(routeSurface, { onCourse: (id) => go('content', id) }),
  },
  clickRules: [coverRetryRule, routeRule, themeChoiceRule],
  commands: [shellCommands],
} satisfies Wiring;
