// The tasks that were written for single episodes, and the prompts for all others.

import type { Course } from '../../catalogue/course';
import { deepFreeze } from '../../core/values/frozen';
import { hasKey } from '../../core/values/outside';

/** `anchor` quotes the episode, and `page` says where its transcript has it. */
export interface Quotation {
  /**
   * Need not be one whole sentence: it may be two words, stop in the middle, or span a question
   * and its reply. Anchors within a pack may overlap.
   */
  anchor: string;
  /**
   * Counts from 1, which the helpers below fill in when no page is given.
   */
  page: number;
}

/**
 * `prompt` and `answer` are in Chinese, and `anchor` is the English passage that bears the answer
 * out.
 */
export type PackQuestion = Quotation & { prompt: string; answer: string };
/**
 * The anchor is itself the phrase being explained, so it should be no longer than the sounds in
 * question.
 */
export type ListeningTip = Quotation & { explanation: string };
export type PackExpression = Quotation & { term: string; meaning: string; usage: string; example: string };

/**
 * Everything here is written by hand for one episode. The lists are readonly to match the frozen
 * data below.
 */
interface LessonPack {
  title: string;
  /** The transcript from which the pack was written. */
  source: string;
  questions: readonly PackQuestion[];
  /**
   * Phrases that are hard to hear, chosen in advance. The learner's own marks are also called
   * `difficult` in the lesson work, but they are separate data.
   */
  difficult: readonly ListeningTip[];
  expressions: readonly PackExpression[];
}

/**
 * The arguments are nearly all strings, so the compiler can't notice two that are swapped. The
 * quotation comes last here but first in `tip`.
 */
const question = (prompt: string, answer: string, anchor: string, page = 1) => ({ prompt, answer, anchor, page });
const tip = (anchor: string, explanation: string, page = 1) => ({ anchor, explanation, page });
/**
 * The quotation is second, straight after the term, and the example comes last before the page.
 * Meaning and usage are in Chinese, the other texts in English.
 */
const expression = (term: string, anchor: string, meaning: string, usage: string, example: string, page = 1) => {
  return { term, anchor, meaning, usage, example, page };
};

/**
 * Each key must equal a course id exactly, or the pack is never found. `lessonPack` hands out
 * these very objects without copying them, so the freeze keeps one caller from changing a pack for
 * all others.
 */
const LESSON_PACKS: Record<string, LessonPack> = deepFreeze({
  'news-harbour-lights': {
    title: '风暴过后的一天',
    source: '/media/documents/news-harbour-lights.bilingual-transcript.pdf',
    questions: [
      question(
        '港口的灯是什么时候重新亮起的？',
        '到中午时已经亮了，离风暴过去只有半天。',
        'By noon, the lights in the harbour were back on.',
      ),
      question(
        '这场风暴造成了什么损失？',
        '两处屋顶受损，但没有人受伤。',
        'Two roofs were damaged, but nobody was hurt.',
      ),
      question('小咖啡馆为大家做了什么？', '免费送上了汤和热茶。', 'A small cafe gave everyone free soup and hot tea.'),
    ],
    difficult: [
      tip('passed early', 'passed 的词尾读 /t/，再与 early 连起来，听着像 pass-tearly。'),
      tip('were back on', '日常说话时 were 常弱读成 /wə/，这里读得很清楚；back 与 on 连读。'),
      tip('again on Monday', 'again 词尾的 /n/ 与 on 连读，听着像 a-ge-non。'),
    ],
    expressions: [
      expression(
        'by noon',
        'By noon, the lights in the harbour',
        '到中午时；中午以前',
        'by 加时间表示“不晚于”；at noon 才是正好在中午。',
        'Please send me the photos by noon.',
      ),
      expression(
        'be back on',
        'the lights in the harbour were back on',
        '（灯、电）恢复了',
        '说电、暖气、网络中断之后又恢复运转。',
        'The heating will be back on in an hour.',
      ),
      expression(
        'be hurt',
        'but nobody was hurt',
        '受伤',
        '人受伤用 hurt，物品受损用 damaged，原句正好各用了一次。',
        'He fell off his bike, but he was not hurt.',
      ),
      expression(
        'work together',
        'Neighbours worked together to clear the streets',
        '齐心协力',
        '后面接 to do，说明大家一起要做成什么。',
        'We worked together to paint the classroom.',
      ),
      expression(
        'clear the streets',
        'to clear the streets',
        '清理街道',
        'clear 是把挡路的东西挪走，clean 是把脏的弄干净。',
        'It took two days to clear the streets of snow.',
      ),
    ],
  },
  'daily-share-an-umbrella': {
    title: '同撑一把伞',
    source: '/media/documents/daily-share-an-umbrella.bilingual-transcript.pdf',
    questions: [
      question('男士为什么没带伞？', '他把伞落在家里了，就在门边。', 'I left it at home, next to the door.'),
      question(
        '安娜要去哪里，有多远？',
        '她去车站，从这里过去只要五分钟。',
        'Are you going to the station? Yes, it is only five minutes from here.',
      ),
      question('他打算怎样感谢安娜？', '明天请她喝咖啡。', 'Tomorrow, the coffee is on me.'),
    ],
    difficult: [
      tip('left it at home', 'left、it、at 一路连读，听着像 lef-ti-tat；重音在 left 和 home 上。'),
      tip('we can share', '日常说话时 can 常弱读成 /kən/，这里读得很清楚；重音在 share 上。'),
      tip('is on me', 'is 词尾的 /z/ 与 on 连读，听着像 i-zon。'),
    ],
    expressions: [
      expression(
        'leave something at home',
        'I left it at home',
        '把东西落在家里',
        '说出落在哪里时用 leave，不用 forget。',
        'I left my keys at home this morning.',
      ),
      expression(
        'next to',
        'next to the door',
        '紧挨着；在……旁边',
        '比 near 更近，两样东西之间没有别的。',
        'The bank is next to the library.',
      ),
      expression(
        "don't worry",
        "Don't worry, we can share mine",
        '别担心',
        '先安慰对方，后面常常跟着一个解决办法。',
        "Don't worry, I can show you the way.",
      ),
      expression(
        'minutes from here',
        'it is only five minutes from here',
        '离这儿有……分钟的路程',
        '口语里常用时间来说距离。',
        'My school is ten minutes from here.',
      ),
      expression(
        'be on me',
        'the coffee is on me',
        '我请客',
        '主语是要付钱的东西，on 后面是付钱的人。',
        'Put your wallet away. Lunch is on me.',
      ),
    ],
  },
  'topic-short-nap': {
    title: '怎样睡午觉',
    source: '/media/documents/topic-short-nap.bilingual-transcript.pdf',
    questions: [
      question('主持人建议小睡多久？', '不要太久，二十分钟通常就够了。', 'Twenty minutes is usually enough.'),
      question(
        '为什么不建议睡一个小时？',
        '睡久了会进入深睡，醒来时可能更难受。',
        'If you fall into a deep sleep, you may wake up feeling worse.',
      ),
      question('午觉睡得太晚会怎样？', '夜里可能会睡不着。', 'A late nap can keep you awake at night.'),
    ],
    difficult: [
      tip('Should I take a nap', 'should I 和 take a 各自连成一个词，重音在 nap 上。'),
      tip('keep it short', 'keep 与 it 连读，it 的 /t/ 只做口型，几乎不出声。'),
      tip('a whole hour', 'whole 的 w 和 hour 的 h 都不发音，两个词连起来像 ho-lour。'),
    ],
    expressions: [
      expression(
        'take a nap',
        'Should I take a nap',
        '小睡一会儿',
        '指白天的短觉，也可以说 have a nap。',
        'Grandpa takes a nap after lunch.',
      ),
      expression(
        'keep it short',
        'Yes, but keep it short',
        '别太久；长话短说',
        '睡觉、开会、发言都可以这样提醒。',
        'We only have five minutes, so keep it short.',
      ),
      expression(
        'fall into a deep sleep',
        'If you fall into a deep sleep',
        '沉沉睡去',
        'fall into 表示不知不觉进入某种状态。',
        'The baby fell into a deep sleep in the car.',
      ),
      expression(
        'keep someone awake',
        'can keep you awake at night',
        '让某人睡不着',
        'keep 加人再加形容词，表示让人一直处于某种状态。',
        'Strong tea keeps me awake.',
      ),
      expression(
        'feel refreshed',
        'I will feel refreshed',
        '觉得神清气爽',
        '说休息或洗澡之后恢复了精神。',
        'I always feel refreshed after a swim.',
      ),
    ],
  },
});

/**
 * Undefined is the normal answer for a course without a pack of its own, and `listeningTemplate`
 * has prompts for such a course.
 */
export const lessonPack = (courseId: string): LessonPack | undefined =>
  hasKey(LESSON_PACKS, courseId) ? LESSON_PACKS[courseId] : undefined;

/**
 * The order matters, as the first matching subject wins: a course with the topic "science news"
 * gets the news prompts. A pattern matches anywhere in the text, in either case, and also inside a
 * longer word such as "newsroom". Keep the `g` flag off, because `test` would then remember its
 * position from one course to the next.
 */
const promptsBySubject = [
  {
    subject: /news|新闻|cnn/i,
    name: '新闻观察',
    prompts: [
      '发生了什么事？用一句话概括。',
      '为什么值得关注？记下一个原因或影响。',
      '记下一个你听到的事实，并找出原片依据。',
    ],
  },
  {
    subject: /science|nature|科学|自然|纪录|documentary/i,
    name: '现象与解释',
    prompts: ['这集要解释什么现象？', '原因或过程是什么？写出两个关键环节。', '节目用了什么例子或证据？'],
  },
  {
    subject: /film|movie|story|电影|故事/i,
    name: '人物与情节',
    prompts: ['主要人物想做什么？', '遇到了什么阻碍？人物如何回应？', '这段情节如何结束？哪些问题还未解决？'],
  },
];

/**
 * Used when no pattern matches. It has no `subject`, but offers a name and three prompts like the
 * others.
 */
const promptsForAnySubject = {
  name: '观点与交流',
  prompts: [
    '本集主要讨论什么？用一句话概括。',
    '记下一个观点，以及支持它的理由或例子。',
    '哪些地方仍不确定？回听后补充或修正。',
  ],
};

/**
 * `join` turns a missing field into an empty text, so a course without a topic can still match by
 * channel or category. The spaces keep the end of one field and the start of the next from forming
 * a word together. The result is the shared object itself, which isn't frozen, so callers must not
 * sort or edit its prompts.
 */
export const listeningTemplate = ({ channel, category, topic }: Course): { name: string; prompts: string[] } =>
  promptsBySubject.find(({ subject }) => subject.test([channel, category, topic].join(' '))) ?? promptsForAnySubject;
