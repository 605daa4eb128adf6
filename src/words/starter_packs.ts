// Eight theme packs of ten words, from a child's first words to those of an argument.

import { deepFreeze } from '../core/values/frozen';

/**
 * Read-only for the type checker; `deepFreeze` around `STARTER_PACKS` makes it hold at run time
 * too. The type does not fix the number of words, so a pack of nine would still compile.
 */
export interface StarterPack {
  readonly title: string;
  /**
   * The term is the English word in lower case. The meaning is one text even where it gives
   * several senses, which are parted by "；", as in "早晨；上午" for "morning".
   */
  readonly words: readonly { readonly term: string; readonly meaning: string }[];
}

/**
 * Turns the short notation into a list, so `{ cat: '猫', dog: '狗' }` becomes `[{ term: 'cat',
 * meaning: '猫' }, { term: 'dog', meaning: '狗' }]`. `Object.entries` keeps the written order for
 * words, but would move a key such as "7" to the front. As terms are keys, one pack cannot hold
 * the same term twice. The result is not frozen until the whole table is.
 */
const pack = (title: string, words: Record<string, string>): StarterPack => ({
  title,
  words: Object.entries(words).map(([term, meaning]) => ({ term, meaning })),
});

/** Word plans store the keys, and the workshop lists the packs in this order. Each term has a recording. */
export const STARTER_PACKS = deepFreeze({
  early: pack('身边的小世界', {
    cat: '猫',
    dog: '狗',
    bird: '鸟',
    fish: '鱼',
    apple: '苹果',
    milk: '牛奶',
    water: '水',
    sun: '太阳',
    tree: '树',
    ball: '球',
  }),
  primary: pack('我的一天', {
    morning: '早晨；上午',
    breakfast: '早餐',
    school: '学校',
    teacher: '老师',
    friend: '朋友',
    book: '书',
    read: '阅读',
    play: '玩耍',
    family: '家人；家庭',
    sleep: '睡觉',
  }),
  growing: pack('探索与表达', {
    explore: '探索',
    journey: '旅程',
    forest: '森林',
    ocean: '海洋',
    weather: '天气',
    brave: '勇敢的',
    imagine: '想象',
    describe: '描述',
    choose: '选择',
    share: '分享',
  }),
  curious: pack('发现与思考', {
    discover: '发现',
    observe: '观察',
    experiment: '实验',
    energy: '能量',
    planet: '行星',
    reason: '原因；理由',
    compare: '比较',
    solve: '解决',
    invent: '发明',
    protect: '保护',
  }),
  daily: pack('日常交流起步', {
    welcome: '欢迎',
    help: '帮助',
    order: '点餐；订购',
    price: '价格',
    ticket: '票',
    station: '车站',
    borrow: '借入',
    arrive: '到达',
    invite: '邀请',
    busy: '忙碌的',
  }),
  communication: pack('把想法说清楚', {
    explain: '解释',
    suggest: '建议',
    agree: '同意',
    opinion: '看法；意见',
    example: '例子',
    detail: '细节',
    discuss: '讨论',
    prefer: '更喜欢',
    clarify: '澄清；说明白',
    respond: '回应',
  }),
  academic: pack('阅读与学术表达', {
    research: '研究',
    evidence: '证据',
    method: '方法',
    theory: '理论',
    source: '来源；出处',
    concept: '概念',
    define: '下定义',
    indicate: '表明',
    significant: '显著的；重要的',
    conclusion: '结论',
  }),
  summit: pack('深入理解与论证', {
    assumption: '假设',
    perspective: '视角',
    evaluate: '评估',
    justify: '证明……合理',
    imply: '暗示',
    bias: '偏见',
    ambiguous: '有歧义的',
    coherent: '连贯的',
    contradict: '与……矛盾',
    consequence: '后果',
  }),
});
