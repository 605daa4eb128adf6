// The learning paths. Each has all episodes of its programmes, so that a new episode joins its path by itself. The
// titles are the same as in a personal plan.

import { requireSession } from '../core/guard';
import type { RouteFamily } from '../core/services';
import { playableEpisodes } from './episodes';

/**
 * The channels are programme names and must match an episode's programme to the letter, or the
 * path stays without its courses. The ieltsTrainingReference is optional: two of the paths have
 * none.
 */
const paths = [
  {
    id: 'everyday-listening-foundation',
    title: '日常听力与跟读计划',
    description: '从简短的生活对话和小故事开始，熟悉最常用的说法。',
    channels: ['轻松日常英语', '英语故事', '六分钟话题英语', '三楼的邻居'],
    estimatedWeeks: 2,
    defaults: {
      cefr: { entry: 'A2', target: 'B1' },
      recommendedMinutes: 10,
      audienceTags: ['secondary-school', 'adult'],
      speechRate: 'learner-paced',
    },
  },
  {
    id: 'global-news-ielts-bridge',
    title: '世界新闻与雅思听力桥接',
    description: '用短新闻和外刊练习抓时间、地点和数字，再复述事情的经过。',
    channels: ['新闻英语精听', '今日外刊'],
    estimatedWeeks: 2,
    defaults: {
      cefr: { entry: 'B1', target: 'B2' },
      ieltsTrainingReference: { minimumBand: 5, maximumBand: 6 },
      recommendedMinutes: 15,
      audienceTags: ['secondary-school', 'university', 'exam-preparation'],
      speechRate: 'moderate',
    },
  },
  {
    id: 'science-explainer-lab',
    title: '科学英语解释力训练',
    description: '跟上较长的解释和论证，分清事实、推测与观点。',
    channels: ['好奇心实验室', '世界观察'],
    estimatedWeeks: 2,
    defaults: {
      cefr: { entry: 'B2', target: 'C1' },
      ieltsTrainingReference: { minimumBand: 6, maximumBand: 7 },
      recommendedMinutes: 20,
      audienceTags: ['university', 'adult'],
      speechRate: 'variable',
    },
  },
  {
    id: 'workplace-and-perspectives',
    title: '职场沟通与观点表达',
    description: '从工作对话、访谈和人物故事里，学会提出请求、讲述经历、表明态度。',
    channels: ['职场英语', '午后对话', '海岸故事'],
    estimatedWeeks: 2,
    defaults: {
      cefr: { entry: 'B1', target: 'B2' },
      recommendedMinutes: 15,
      audienceTags: ['adult', 'workplace'],
      speechRate: 'moderate',
    },
  },
];

/**
 * The courses follow the order of the episode list, not that of the channels. Drafts, withdrawn
 * episodes and those without files are left out, so a path may have an empty list. The bare
 * episode id is enough, because courseId adds a prefix only for the kids source.
 */
const withCourses = (path: (typeof paths)[number]) => ({
  ...path,
  courses: playableEpisodes('learn')
    .filter(({ programme }) => path.channels.includes(programme))
    .map(({ id }) => id),
});

/**
 * The answer is the same for every member; the session only keeps visitors out. The courses are
 * gathered on each request, so no second list has to be kept in step with the episodes.
 */
export const learningPathRoutes: RouteFamily = (app, services) => {
  app.get('/api/upgrade/learning-paths', (request) => {
    requireSession(services, request);
    return { paths: paths.map(withCourses) };
  });
};
