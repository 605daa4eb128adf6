// The switches between ways of learning: the library's courses, transcripts and reading along, and a course's film
// and transcript.

import { html, type Markup, type MarkupValue } from '../core/markup';
import { v3Enabled } from '../core/shell/appearance';
import { state } from '../core/state';
import { isContinuousReadingPilot } from './continuous/pilots';
import { discoveryScope } from './discovery/discovery_rules';
import { courseHasTranscript } from './transcripts/transcript_index';

/**
 * The keys give the order of the buttons and the values that `active` can take. Each count is a
 * function, so it is read from the state anew at every rendering.
 */
const modes = {
  video: {
    route: 'library',
    label: '课程学习',
    // With v3 enabled, a catalogue that is not there yet and one with nothing in scope both give
    // 0, which shows as "…". The legacy list shows its 0 as a number.
    count: () => (v3Enabled() ? discoveryScope(state.v3Catalog ?? []).length || '…' : state.courses.length),
  },
  transcript: {
    route: 'transcripts',
    label: '文稿精读',
    // Here the loading flag decides, so an index that has loaded empty shows 0.
    count: () => (state.transcriptIndexLoading ? '…' : state.transcriptIndex.length),
  },
  continuous: {
    route: 'continuous',
    label: '连续跟读',
    // Counted in the legacy list, whether v3 is enabled or not.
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

/** Empty for a course without a transcript. */
export const renderTranscriptModeSwitch = (courseId: string, active: 'video' | 'transcript'): MarkupValue => {
  // Both buttons carry the same course id, so switching changes the route and keeps the course.
  const side = (name: typeof active, route: string, label: string) => html`
    <button type="button" data-route="${route}" data-course="${courseId}" class="${name === active && 'active'}">${label}</button>`;
  return (
    courseHasTranscript(courseId) &&
    html`
      <nav class="${active === 'transcript' && 'v4-library-modes'}" aria-label="课程学习方式">
        ${side('video', 'learn', '视频学习')}${side('transcript', 'transcript', '文稿精读')}
      </nav>`
  );
};
