// What answers the controls of a learning-home page: those that change it in place, and those that lead away.

import { closestTo, findAll } from '../core/elements';
import { createLifetime, type Dispose } from '../core/lifetime';

/**
 * One click as data, read from the attributes of its control. A missing attribute leaves its field
 * undefined, except that `resume` becomes false.
 */
export interface LearningAction {
  action: string;
  /** Only for an action that leads to another page. */
  view?: string;
  pathId?: string;
  levelId?: string;
  courseId?: string;
  feedback?: string;
  resume: boolean;
}

/** `onAction` is called for every action, after the callback for that action. */
type Callbacks = Partial<
  Record<'onCourseSelect' | 'onReview' | 'onNavigate' | 'onAction', (payload: LearningAction) => void>
>;

/**
 * These action names double as the view to open. "path" is not among them: it also reaches
 * `onNavigate`, but without a `view`, so the receiver has to go by `action` and `pathId`.
 */
const navigations = ['home', 'paths', 'levels', 'my-plan', 'inbox', 'assessment', 'assessment-personalize'];

const actionOf = ({ dataset }: HTMLElement): LearningAction => {
  const action = dataset.learningUpgradeAction ?? '';
  return {
    action,
    view: navigations.includes(action) ? action : undefined,
    pathId: dataset.learningUpgradePathId,
    levelId: dataset.learningUpgradeLevelId,
    courseId: dataset.learningUpgradeCourseId,
    feedback: dataset.learningUpgradeFeedback,
    resume: dataset.learningUpgradeResume === 'true',
  };
};

/**
 * Goes over all tabs and panels under the root, so the earlier selection is undone without being
 * remembered anywhere.
 */
const selectLevel = (root: HTMLElement, levelId: string | undefined): void => {
  for (const tab of findAll(root, '[data-learning-upgrade-action="select-level"]')) {
    const selected = tab.dataset.learningUpgradeLevelId === levelId;
    tab.classList.toggle('learning-upgrade-level-tab--active', selected);
    tab.setAttribute('aria-selected', String(selected));
  }
  for (const panel of findAll(root, '[data-learning-upgrade-level-panel]')) {
    panel.hidden = panel.dataset.learningUpgradeLevelPanel !== levelId;
  }
};

/**
 * `aria-expanded` on the button is the state itself; class and `hidden` follow it. "true" closes
 * the module, while any other value, or none, opens it.
 */
const toggleModule = (button: HTMLElement): void => {
  const open = button.getAttribute('aria-expanded') !== 'true';
  const module = button.closest('.learning-upgrade-module');
  button.setAttribute('aria-expanded', String(open));
  module?.classList.toggle('learning-upgrade-module--open', open);
  module?.querySelector('.learning-upgrade-module-content')?.toggleAttribute('hidden', !open);
};

const dropFailedImage = ({ target: image }: Event): void => {
  // The capturing listener hears failures of other elements too, such as scripts.
  if (!(image instanceof HTMLImageElement)) return;
  const cover = image.closest('.learning-upgrade-course-cover');
  cover?.classList.add('learning-upgrade-course-cover--fallback');
  // Removes the button for trying again, which the app has just added to the failed picture.
  cover?.querySelector('[data-cover-retry]')?.parentElement?.remove();
  // Comes last, since `closest` can find the cover only while the picture is still inside it.
  image.remove();
};

/**
 * The returned function ends both listeners. Call it before binding the same root again, or each
 * click is answered twice and a module toggles straight back.
 */
export const learningUpgradeBindInteractions = (root: HTMLElement, callbacks: Callbacks): Dispose => {
  const act = (control: HTMLElement, payload: LearningAction) => {
    const { action, view, levelId } = payload;
    // Changes in place happen before `onAction` and the event, so whoever hears those finds the
    // page already updated.
    if (action === 'select-level') selectLevel(root, levelId);
    else if (action === 'toggle-module') toggleModule(control);
    else if (action === 'course') callbacks.onCourseSelect?.(payload);
    else if (action === 'review') callbacks.onReview?.(payload);
    else if (view || action === 'path') callbacks.onNavigate?.(payload);
  };

  const lifetime = createLifetime();
  lifetime.listen(root, 'click', (event) => {
    const control = closestTo(event, '[data-learning-upgrade-action]');
    // The nearest control may lie outside, when the root itself sits within one; that click is not
    // for these pages.
    if (!control || !root.contains(control)) return;
    const payload = actionOf(control);
    act(control, payload);
    callbacks.onAction?.(payload);
    // For a host that embeds these pages.
    root.dispatchEvent(new CustomEvent('learning-upgrade:action', { bubbles: true, detail: payload }));
  });
  // Error events of pictures do not bubble, hence the capture.
  lifetime.listen(root, 'error', dropFailedImage, { capture: true });
  return lifetime.end;
};
