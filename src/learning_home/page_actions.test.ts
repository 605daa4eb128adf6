// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { partOf } from '../core/elements';
import { html, setMarkup } from '../core/markup';
import { state } from '../core/state';
import { mountLearningActions } from './page_actions';

test.for([
  ['goes on while it plays in the small player', true, undefined],
  ['begins again when it is offered once more', false, 'bees'],
] as const)('a film in its last seconds %s', ([, resumes, restarted]) => {
  state.courses = [{ id: 'bees' }];
  // At 95 of 100 seconds the film is near enough to its end to begin again, unless the button asks
  // to resume.
  state.progress = { bees: { time: 95, duration: 100 } };
  // The root attribute is needed: without it `mountLearningActions` binds nothing and the click
  // has no effect.
  setMarkup(
    document.body,
    html`
      <div data-learning-upgrade-root>
        <button data-learning-upgrade-action="course" data-learning-upgrade-course-id="bees"
          data-learning-upgrade-resume="${String(resumes)}"></button>
      </div>`,
  );
  mountLearningActions(document.body);
  partOf(document, 'button').click();
  expect(state.v3PlaybackStart?.id).toBe(restarted);
});
