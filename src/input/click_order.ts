// The order in which a click meets the rules. Controls lie inside other controls, and the earlier rule wins, so a
// rule's place here is part of its meaning. The rules themselves stand beside the markup that they serve.

import type { ClickRule } from '../core/clicks';

export const clickOrder = [
  'word-tap-test',
  'bedtime-save',
  'word-pick',
  'progress-retry',
  'history-filter',
  'history-more',

  'practice-select',
  'practice-follow',
  'practice-rate',
  'practice-hide',
  'practice-loop',
  'practice-continue',
  'practice-more',
  'pronunciation-stop-playback',

  'learning-tab',
  'learning-return',
  'learning-course',
  'learning-course-review',
  'plan-overview',
  'learning-more',
  'learning-review-list',
  'transcripts-more',
  'cover-retry',
  'review-start',

  'library-more',
  'library-group',
  'library-programme',
  'home-review',
  'unlearned-toggle',
  'library-layout',
  'learning-scene',
  'library-reset',
  'ai-starter',
  'profile-section',

  'experience-open',
  'experience-start',
  'experience-lesson',
  'continuous-series',
  'continuous-prepare',

  'review-result',
  'journal-replay',
  'journal-open',
  'journal-play',
  'journal-sync',
  'journal-conflict',
  'journal-result',

  'lesson-close',
  'lesson-mode',
  'close-lesson-first',
  'lesson-pack',
  'stop-excerpt-first',
  'course-mastery',
  'complete-course',
  'method-extra',
  'method-step',
  'method-complete',

  'queue-panel',
  'queue-command',
  'document-programme',
  'notification-filter',
  'inbox-mode',
  'notification-card',
  'account-connect',

  'route',
  'commands',

  'speed',
  'subtitle-mode',
  'subtitle-font',
  'subtitle-color',
  'subtitle-box-color',
  'subtitle-size',
  'library-topic',
  'library-channel',
  'study-panel',
  'cue-play',
  'cue-speak',
  'cue-shadow',
  'cue',
  'theme-choice',
] as const;

export type ClickRuleName = (typeof clickOrder)[number];

/** Sorts the rules that the folders hand in. A name without a place, or with two rules, stops the start-up. */
export const buildClickChain = (rules: readonly ClickRule[]): ClickRule[] => {
  const byName = new Map<ClickRuleName, ClickRule>();
  for (const rule of rules) {
    if (!clickOrder.includes(rule.name)) throw new Error(`The click rule "${rule.name}" has no place in the order`);
    if (byName.has(rule.name)) throw new Error(`The click rule "${rule.name}" was handed in twice`);
    byName.set(rule.name, rule);
  }
  return clickOrder.flatMap((name) => byName.get(name) ?? []);
};
