// The learning paths that are offered when the server names none, and the words that describe any path.

export const learningUpgradePathDefinitions = [
  {
    id: 'news-confidence',
    eyebrow: '适合每日坚持',
    title: '新闻英语进阶',
    description: '从短新闻抓主旨，到理解观点、数字与因果关系。',
    outcome: '完成后能独立听懂 BBC Newsround 与 CNN10 的核心信息',
    tone: 'lime',
    categories: ['新闻与世界'],
    channels: ['BBC Newsround', 'CNN10'],
    durationWeeks: 4,
    moduleNames: ['先听懂一条新闻', '抓住事实与因果', '复述今日要点'],
  },
  {
    id: 'bbc-listening-habit',
    eyebrow: '6–10 分钟一课',
    title: 'BBC 听力习惯',
    description: '用短播客建立稳定精听节奏，把听懂变成每天可完成的小任务。',
    outcome: '完成后能跟上自然对话，并用自己的话复述话题',
    tone: 'blue',
    categories: ['播客听力'],
    channels: ['六分钟话题英语', '新闻英语精听', '轻松日常英语', 'BBC Learning English'],
    durationWeeks: 3,
    moduleNames: ['听出关键词', '理解自然对话', '跟读与复述'],
  },
  {
    id: 'science-ideas',
    eyebrow: '拓展学术表达',
    title: '科学与观点',
    description: '通过 SciShow、TED-Ed 与纪录片掌握解释概念和论证观点的语言。',
    outcome: '完成后能梳理科普视频的结构，并记录关键术语',
    tone: 'pink',
    categories: ['科学与自然', '深度与观点'],
    channels: ['SciShow', 'TED-Ed', 'National Geographic', 'The Economist', 'FRONTLINE PBS'],
    durationWeeks: 5,
    moduleNames: ['看懂概念解释', '连接证据与观点', '挑战长篇真实材料'],
  },
  {
    id: 'people-culture',
    eyebrow: '理解人物与语境',
    title: '人物与文化',
    description: '从人物采访和文化故事中学习叙事、态度与真实口语表达。',
    outcome: '完成后能识别叙事线索、人物立场和文化背景',
    tone: 'orange',
    categories: ['人物与文化'],
    channels: ['CBS Sunday Morning'],
    durationWeeks: 3,
    moduleNames: ['认识人物与背景', '听懂经历与转折', '讲出自己的理解'],
  },
];

/** Paths without a colour scheme of their own take these in turn. */
const learningUpgradePathTones = ['lime', 'blue', 'pink', 'orange'];

/**
 * The tone becomes part of a class name, so a text that is no plain name is replaced by the tone of the path's
 * position.
 */
export const readTone = (tone: unknown, position = 0): string =>
  typeof tone === 'string' && /^[a-z0-9-]+$/.test(tone)
    ? tone
    : learningUpgradePathTones[position % learningUpgradePathTones.length]!;

export const learningUpgradeDefaultModuleNames = ['建立语境与主旨', '精听细节与表达', '跟读、复述与迁移'];

export const moduleDescriptions = [
  '建立语境，先抓主旨，不急着逐词翻译。',
  '结合双语字幕精听，整理关键词和表达。',
  '关闭中文字幕复听，并完成一句跟读或复述。',
];

export const learningUpgradeAudienceLabels = new Map([
  ['secondary-school', '高中阶段'],
  ['university', '大学生'],
  ['adult', '成人学习'],
  ['exam-preparation', '备考学习'],
  ['workplace', '职场学习'],
]);

export const learningUpgradeSpeechRateLabels = new Map([
  ['learner-paced', '学习者友好语速'],
  ['moderate', '自然中速'],
  ['natural-fast', '自然偏快'],
  ['variable', '多人变化语速'],
]);
