// The Chinese names of the topics of legacy courses.

import { hasKey } from '../core/values/outside';

const topicNames = {
  'News English': '新闻英语',
  'Science & Ideas': '科普思辨',
  'Nature & Planet': '自然地球',
  'World Issues': '国际议题',
  'Summit Listening': '高阶听力',
};

/** A topic that the table lacks is its own label. */
export const topicLabel = (topic = ''): string => (hasKey(topicNames, topic) ? topicNames[topic] : topic);
