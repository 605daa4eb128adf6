// The children's episodes whose content was reviewed, and the practice clips cut from them on their subtitle times.

import type { PlanDemand } from './starting_point';

const STARTER_REVIEW_VERSION = '20261009-starter-v1';
/** Also stamps the recommendations of every stored plan. */
export const PLAN_REVIEW_VERSION = '20261009-preschool-v2';

export interface PlanClip {
  readonly id: string;
  readonly start: number;
  readonly end: number;
  readonly demand: PlanDemand;
  readonly keywords: readonly { en: string; zh: string }[];
  readonly question: string;
  readonly answer: string;
  /** The sentence to listen to and repeat. */
  readonly echo: { start: number; end: number; en: string; zh: string };
  /** Every clip that is practised with an adult has one. */
  readonly parentSupport?: string;
}

export interface PlanContentReview {
  readonly id: string;
  readonly courseId: string;
  /** The review holds for this version of the course alone. */
  readonly contentVersion: string;
  readonly reviewerType: string;
  readonly reviewedAt: string;
  readonly reviewScope: string;
  /** Years, both ends included. */
  readonly minAge: number;
  readonly maxAge: number;
  readonly adultAccompanimentRequired: boolean;
  readonly rightsEvidence: string;
  readonly expiresAt?: string;
  readonly readyTasks: readonly string[];
  readonly topics: readonly string[];
  readonly clips: readonly PlanClip[];
}

const starter = {
  version: STARTER_REVIEW_VERSION,
  reviewedAt: '2026-10-09T02:03:48+08:00',
  minAge: 4,
  maxAge: 12,
  adultAccompanimentRequired: false,
};

const preschool = {
  version: PLAN_REVIEW_VERSION,
  reviewedAt: '2026-10-08T23:03:18.388025+00:00',
  minAge: 3,
  maxAge: 6,
  adultAccompanimentRequired: true,
};

interface Findings extends Pick<PlanContentReview, 'contentVersion' | 'topics' | 'clips'> {
  videoId: string;
  /** How many subtitles were read. */
  cues: number;
  minAge?: number;
}

const review = (
  { version, ...family }: typeof starter,
  { videoId, cues, ...findings }: Findings,
): PlanContentReview => ({
  id: `${version}:${videoId}`,
  courseId: `kids-content-zerin-${videoId.startsWith('myt') ? 'music' : 'animation'}-${videoId}`,
  reviewerType: 'ai',
  reviewScope: `Read all ${cues} subtitle cues and inspected 1 frame of the film's one scene; the sound was not heard.`,
  rightsEvidence: 'Text, drawing and film are our own sample material.',
  readyTasks: ['watch', 'listen'],
  ...family,
  ...findings,
});

const keywords = (glosses: Record<string, string>) => Object.entries(glosses).map(([en, zh]) => ({ en, zh }));

export const PLAN_CONTENT_REVIEWS: readonly PlanContentReview[] = [
  review(starter, {
    videoId: 'n03',
    contentVersion: '89a9e297231ce27cdcefecd3400ff654a7a7f9385d694cc11e4dbb252dce5b61',
    cues: 5,
    topics: ['nature', 'family'],
    clips: [
      {
        id: 'n03-pond-animals',
        start: 0.5,
        end: 11.11,
        demand: 'words',
        keywords: keywords({ duck: '鸭子', pond: '池塘', frog: '青蛙' }),
        question: '你听到了哪两种动物？',
        answer: '鸭子（duck）和青蛙（frog）。',
        echo: { start: 6.12, end: 8.02, en: 'They swim in the pond.', zh: '它们在池塘里游泳。' },
      },
    ],
  }),
  review(starter, {
    videoId: 'n04',
    contentVersion: '7918bfa4093ce6aa4073cafbf5af42227797dfe1f4c7014868ee0ed852ae20a8',
    cues: 6,
    topics: ['nature', 'friendship'],
    clips: [
      {
        id: 'n04-asking-for-help',
        start: 0.5,
        end: 7.09,
        demand: 'phrases',
        keywords: keywords({ seed: '种子', help: '帮助', together: '一起' }),
        question: '小兔是怎样请朋友帮忙的？',
        answer: '它问：“Can you help me?”',
        echo: { start: 3.75, end: 7.09, en: "Of course. Let's plant it together.", zh: '当然。我们一起来种吧。' },
      },
      {
        id: 'n04-planting',
        start: 7.81,
        end: 20.73,
        demand: 'sequence',
        keywords: keywords({ dig: '挖', water: '水', grows: '生长' }),
        question: '挖好坑以后，他们先后做了哪两件事？',
        answer: '先把种子放进去，再给它浇水。',
        echo: { start: 10.65, end: 13.23, en: 'Then, we put the seed in.', zh: '然后，我们把种子放进去。' },
      },
    ],
  }),
  review(starter, {
    videoId: 's2n021',
    contentVersion: '0d91fb11fabc676473baa8eb8f9dec87cec6f34b9e97a6750721d7967f500669',
    cues: 6,
    topics: ['friendship', 'daily'],
    clips: [
      {
        id: 's2n021-baking',
        start: 0.5,
        end: 10.48,
        demand: 'sequence',
        keywords: keywords({ mix: '搅拌', bake: '烤', strawberries: '草莓' }),
        question: '草莓是烤蛋糕之前放的，还是之后放的？',
        answer: '之后。先拌鸡蛋和面粉，再烤，最后放草莓。',
        echo: { start: 4.45, end: 6.28, en: 'Then they bake the cake.', zh: '然后，他们烤蛋糕。' },
      },
      {
        id: 's2n021-a-fair-share',
        start: 11.2,
        end: 23.53,
        demand: 'reasoning',
        keywords: keywords({ save: '留下', because: '因为', fair: '公平的' }),
        question: '莉莉为什么觉得应该给山姆留一块？',
        answer: '因为做蛋糕的鸡蛋是山姆给的。',
        echo: {
          start: 15.89,
          end: 20.42,
          en: 'We should save him a piece, because he gave us the eggs.',
          zh: '我们应该给他留一块，因为鸡蛋是他给的。',
        },
      },
    ],
  }),
  review(starter, {
    videoId: 'myt005',
    contentVersion: '9e442b0dc861b1292788df8df51ef12cf2d9782eaae32c38fd216d5b3077bc4e',
    cues: 6,
    topics: ['daily', 'school'],
    clips: [
      {
        id: 'myt005-three-things',
        start: 0.5,
        end: 6.72,
        demand: 'words',
        keywords: keywords({ book: '书', pencil: '铅笔', apple: '苹果' }),
        question: '童谣里说到了哪三样东西？',
        answer: '一本书、一支铅笔和一个苹果。',
        echo: { start: 0.5, end: 2.76, en: 'A book, a book, a big blue book.', zh: '一本书，一本书，一本蓝色的大书。' },
      },
      {
        id: 'myt005-packing',
        start: 7.44,
        end: 19.89,
        demand: 'sequence',
        keywords: keywords({ bag: '书包', shut: '合上', back: '背部' }),
        question: '把东西放进书包以后，还要做哪两件事？',
        answer: '先合上书包，再把它背到背上。',
        echo: { start: 7.44, end: 10.08, en: 'First, I put them in my bag.', zh: '首先，我把它们放进书包。' },
      },
    ],
  }),
  review(starter, {
    videoId: 'myt006',
    contentVersion: 'a360e188ec10e48530a3756eba38e72bab899f85999645558d9929942cb10dd5',
    cues: 6,
    topics: ['daily', 'school'],
    clips: [
      {
        id: 'myt006-greeting',
        start: 0.5,
        end: 11.43,
        demand: 'phrases',
        keywords: keywords({ 'good morning': '早上好', teacher: '老师', fine: '很好' }),
        question: '老师是怎样回答“How are you?”的？',
        answer: '老师说：“I am fine, thank you.”',
        echo: { start: 0.5, end: 3.58, en: 'Good morning, teacher. How are you?', zh: '老师，早上好。您好吗？' },
      },
      {
        id: 'myt006-school-day',
        start: 12.15,
        end: 22.1,
        demand: 'sequence',
        keywords: keywords({ write: '写字', sing: '唱歌', 'after lunch': '午饭后' }),
        question: '写字、唱歌和玩，是按什么顺序做的？',
        answer: '先写字，再唱歌，午饭后去玩。',
        echo: { start: 12.15, end: 14.8, en: 'First we write, and then we sing.', zh: '我们先写字，再唱歌。' },
      },
    ],
  }),
  review(starter, {
    videoId: 'n15',
    contentVersion: '77682b11678f27e7a76d7899858edcb5d933d973651ff6860d3e702aac39e578',
    cues: 6,
    minAge: 7,
    topics: ['friendship', 'nature'],
    clips: [
      {
        id: 'n15-be-careful',
        start: 0.5,
        end: 6.78,
        demand: 'phrases',
        keywords: keywords({ 'baby bird': '雏鸟', careful: '小心的', touch: '碰' }),
        question: '女孩提醒男孩不要做什么？',
        answer: '不要碰那只小鸟。',
        echo: { start: 4.5, end: 6.78, en: "Be careful. Don't touch it.", zh: '小心，别碰它。' },
      },
      {
        id: 'n15-why-wait',
        start: 7.5,
        end: 24.38,
        demand: 'reasoning',
        keywords: keywords({ hungry: '饿的', wait: '等待', feed: '喂' }),
        question: '女孩为什么不赞成把小鸟带回家？',
        answer: '因为鸟妈妈就在附近，而且比他们更会喂它。',
        echo: {
          start: 12.57,
          end: 16.5,
          en: 'I think we should wait, because its mother is near.',
          zh: '我觉得我们应该等一等，因为它的妈妈就在附近。',
        },
      },
    ],
  }),
  review(preschool, {
    videoId: 'myt014',
    contentVersion: 'd1a193678ee690616c1878349db0bdd715aeaf729b14b9d0ebc3ddee4df06972',
    cues: 5,
    topics: ['daily', 'friendship'],
    clips: [
      {
        id: 'myt014-two-balls',
        start: 0.5,
        end: 7.67,
        demand: 'words',
        keywords: keywords({ ball: '球', red: '红色', blue: '蓝色' }),
        question: '哪一个是 red ball？',
        answer: '左边那个大大的红球。',
        echo: { start: 0.5, end: 3.63, en: 'A ball, a ball, a big red ball.', zh: '一个球，一个球，一个大红球。' },
        parentSupport: '听到 red 和 blue 时，和孩子一起指一指那个颜色的球。',
      },
      {
        id: 'myt014-play-with-me',
        start: 8.39,
        end: 15.97,
        demand: 'phrases',
        keywords: keywords({ play: '玩', roll: '滚', friend: '朋友' }),
        question: '想请朋友一起玩球，可以怎么说？',
        answer: '可以说：“Come and play with me!”',
        echo: { start: 8.39, end: 10.18, en: 'Come and play with me!', zh: '来和我一起玩吧！' },
        parentSupport: '找一个球和孩子互相滚一滚，递过去时说 Here you are。',
      },
    ],
  }),
  review(preschool, {
    videoId: 'myt011',
    contentVersion: '5a6e27bf11ad9856d3eed53bc73c875064508eb01f50d3554562398e5d2175c5',
    cues: 5,
    topics: ['daily'],
    clips: [
      {
        id: 'myt011-soap-and-water',
        start: 0.5,
        end: 7.98,
        demand: 'words',
        keywords: keywords({ water: '水', hands: '手', soap: '肥皂' }),
        question: '画面里的 soap 在哪里？',
        answer: '左下角那块粉色的就是肥皂。',
        echo: { start: 0.5, end: 3.64, en: 'Water, water, on my hands.', zh: '水呀水，流到我的小手上。' },
        parentSupport: '听到 water、hands 和 soap 时，和孩子一起在画面里指出来。',
      },
      {
        id: 'myt011-wash-and-dry',
        start: 8.7,
        end: 17.73,
        demand: 'phrases',
        keywords: keywords({ wash: '洗', dry: '擦干', hands: '手' }),
        question: '听到 Wash your hands，要做什么动作？',
        answer: '搓一搓小手，做洗手的动作。',
        echo: { start: 8.7, end: 11.77, en: 'Wash your hands. Wash your hands.', zh: '洗洗手，洗洗手。' },
        parentSupport: '边听边和孩子做洗手、擦手的动作，会做动作就很好。',
      },
    ],
  }),
];
