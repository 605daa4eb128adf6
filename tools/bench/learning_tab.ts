// What the learning tab costs a learner with 5,000 courses, 2,000 progress entries and 2,000 word cards.

import { budget, measureInPage, type Measurement } from './measurement';

export const measureLearningTab: Measurement = async (preview) => {
  const times = await measureInPage<Record<string, number>>(preview, 'learning_tab');
  return Object.entries(times).map(([what, ours]) => ({
    what: `5,000 courses and 2,000 cards, ${what}`,
    unit: 'ms',
    ours,
    ...budget(50),
  }));
};
