// The switch between the library's three modes: courses, transcripts and reading along.

import { html, type Markup } from '../core/markup';
import { v3Enabled } from '../core/shell/appearance';
import { state } from '../core/state';
import { isContinuousReadingPilot } from './continuous_reading';

const modes = {
  video: {
    route: 'library',
    label: '课程学习',
    count: () => (v3Enabled() ? state.v3Catalog?.length || '…' : state.courses.length),
  },
  transcript: {
    route: 'transcripts',
    label: '文稿精读',
    count: () => (state.transcriptIndexLoading ? '…' : state.transcriptIndex.length),
  },
  continuous: {
    route: 'continuous',
    label: '连续跟读',
    count: () => state.courses.filter((course) => isContinuousReadingPilot(course)).length,
  },
};

export const renderLibraryModeSwitch = (active: keyof typeof modes): Markup => html`
  <nav class="v4-library-modes" aria-label="资源库内容类型">
    ${Object.entries(modes).map(
      ([mode, { route, label, count }]) => html`
        <button type="button" data-route="${route}" class="${mode === active && 'active'}"
          aria-current="${mode === active ? 'page' : 'false'}">${label} <small>${count()}</small></button>`,
    )}
  </nav>`;
