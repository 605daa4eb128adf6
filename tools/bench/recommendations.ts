// What follows a test, from 5,000 courses: the recommended programmes, and the courses of either kind of plan.

import { budget, measureInPage, type Measurement } from './measurement';

export const measureRecommendations: Measurement = async (preview) => {
  const times = await measureInPage<Record<'first' | 'clips' | 'courses' | 'plan' | 'personal', number>>(
    preview,
    'recommendations',
  );
  return [
    { what: '5,000 courses, first recommendations', unit: 'ms', ours: times.first, ...budget(100) },
    { what: '5,000 courses, recommended clips', unit: 'ms', ours: times.clips, ...budget(100) },
    { what: '5,000 courses, recommended courses', unit: 'ms', ours: times.courses, ...budget(100) },
    { what: '5,000 courses, an action plan', unit: 'ms', ours: times.plan, ...budget(100) },
    { what: '5,000 courses, a personal plan', unit: 'ms', ours: times.personal, ...budget(100) },
  ];
};
