// The entries of the small built-in dictionary: everyday words of study and news, and those of a sports report.

import { lazy } from '../../core/values/lazy';

/**
 * The part of speech, meaning and collocations are required, and the rest is optional.
 * dictionaryLookup lays an entry over a set of empty defaults, so its callers see an empty text or
 * list where an entry has nothing. Leave an absent field out instead of writing it as undefined,
 * because the spread would copy that undefined over the default. A new optional field also needs a
 * default in noEntry, or the lookup's result no longer fits its type.
 */
export interface DictionaryEntry {
  /** Several are joined by "/". */
  pos: string;
  /** Senses are joined by "；", the core sense first. */
  meaning: string;
  /**
   * In the table below these are written as one text, which the helper splits. Lookups and cards
   * copy an entry only one level deep, so they hold this very array, and changing it in place
   * would change the dictionary too.
   */
  collocations: readonly string[];
  /**
   * Written between slashes. Entries without it, such as `goal`, give a card an empty text, and
   * phoneticLabel then goes on to the core bank's phonetics and at last to its fallback label.
   */
  phonetic?: string;
  /**
   * Covers one sense even where the meaning lists several: for `match` it describes the game, not
   * the matchstick, and for `study` only the verb.
   */
  englishDefinition?: string;
  /**
   * Information about the word, not a search index: dictionaryLookup never reads it to find an
   * entry. `better` leads to `good` only because irregularBases says so, and `hearing` leads to
   * `hear` because its ending is cut off. A form listed here therefore needs one of those ways, or
   * an entry of its own like `won`, to be found.
   */
  forms?: readonly string[];
  /**
   * Plain words that need no entries of their own; `significant`, given for `important`, has none
   * here.
   */
  synonyms?: readonly string[];
  /**
   * Written in Chinese for the learner, to tell apart words that are easily confused, as `hear`
   * and `listen` are.
   */
  usageNote?: string;
}

/**
 * Keeps the table compact by taking the collocations as one text, cut at each comma followed by a
 * space: 'good at, good for you, a good idea' becomes three items. A collocation therefore can't
 * contain that pair itself, a comma without the space doesn't separate, and an empty text would
 * give a list of one empty item. The optional fields are spread last, so a required field repeated
 * there would replace the positional one.
 */
const entry = (
  pos: string,
  meaning: string,
  collocations: string,
  more?: Partial<DictionaryEntry>,
): DictionaryEntry => ({
  pos,
  meaning,
  collocations: collocations.split(', '),
  ...more,
});

/**
 * Keys have to be in lower case, since dictionaryLookup lowers a word before it searches. It tries
 * the exact word before any shortened one, so an inflected form can have its own entry: `fans`
 * gets the plural meaning here, while `plans` has no key and falls back to `plan`. A new key thus
 * also answers for itself with "ing", "ed" or "s" added, unless the longer word is listed: `news`
 * would stay itself even if `new` were added.
 */
export const dictionaryEntries = lazy((): Readonly<Record<string, DictionaryEntry>> => ({
  good: entry('adj.', '好的；有益的；擅长的', 'good at, good for you, a good idea', {
    phonetic: '/ɡʊd/',
    englishDefinition: 'of high quality, or pleasant',
    forms: ['better', 'best'],
  }),
  hear: entry('v.', '听见；听说', 'hear a sound, hear about, hear from a friend', {
    phonetic: '/hɪə/',
    englishDefinition: 'to notice a sound with your ears',
    forms: ['hears', 'heard', 'hearing'],
    usageNote: 'hear 是“听见”，listen 是“用心去听”。',
  }),
  listen: entry('v.', '听；倾听', 'listen to music, listen carefully, listen for a word', {
    phonetic: '/ˈlɪsn/',
    englishDefinition: 'to pay attention to a sound',
  }),
  learn: entry('v.', '学习；得知', 'learn English, learn by heart, learn from mistakes', {
    phonetic: '/lɜːn/',
    englishDefinition: 'to get knowledge or a skill',
  }),
  study: entry('v./n.', '学习；研究', 'study hard, study for an exam, a recent study', {
    phonetic: '/ˈstʌdi/',
    englishDefinition: 'to spend time learning about something',
  }),
  practice: entry('n.', '练习；惯例', 'daily practice, in practice, practice makes perfect', {
    phonetic: '/ˈpræktɪs/',
    englishDefinition: 'doing something again and again to get better at it',
  }),
  understand: entry('v.', '理解；明白', 'understand the question, easy to understand, understand each other', {
    phonetic: '/ˌʌndəˈstænd/',
    englishDefinition: 'to know what something means',
  }),
  remember: entry('v.', '记得；记住', 'remember a name, remember to call, remember clearly', {
    phonetic: '/rɪˈmembə/',
    englishDefinition: 'to keep something in your mind',
  }),
  word: entry('n.', '单词；话', 'a new word, in other words, word for word', {
    phonetic: '/wɜːd/',
    englishDefinition: 'a unit of language that has a meaning',
  }),
  sentence: entry('n.', '句子；判决', 'a full sentence, make a sentence, sentence by sentence', {
    phonetic: '/ˈsentəns/',
    englishDefinition: 'a group of words that expresses a complete thought',
  }),
  language: entry('n.', '语言', 'a foreign language, body language, speak a language', {
    phonetic: '/ˈlæŋɡwɪdʒ/',
    englishDefinition: 'the words that the people of a country use',
  }),
  story: entry('n.', '故事；新闻报道', 'tell a story, a true story, the top story', {
    phonetic: '/ˈstɔːri/',
    englishDefinition: 'a description of real or imagined events',
  }),
  idea: entry('n.', '主意；想法', 'a good idea, the main idea, have no idea', {
    phonetic: '/aɪˈdɪə/',
    englishDefinition: 'a thought or a plan',
  }),
  important: entry('adj.', '重要的', 'an important point, important to me, most important of all', {
    phonetic: '/ɪmˈpɔːtnt/',
    englishDefinition: 'having a great effect or value',
    synonyms: ['significant', 'essential', 'key'],
  }),
  news: entry('n.', '新闻；消息', 'the latest news, a piece of news, on the news', {
    phonetic: '/njuːz/',
    englishDefinition: 'reports of recent events',
  }),
  report: entry('n./v.', '报道；报告', 'a news report, write a report, according to the report', {
    phonetic: '/rɪˈpɔːt/',
    englishDefinition: 'a description of an event or a situation',
  }),
  world: entry('n.', '世界', 'around the world, the World Cup, a world record', {
    phonetic: '/wɜːld/',
    englishDefinition: 'the earth with all its countries and people',
  }),
  country: entry('n.', '国家；乡村', 'across the country, a foreign country, in the country', {
    phonetic: '/ˈkʌntri/',
    englishDefinition: 'a land with its own government',
  }),
  government: entry('n.', '政府', 'the local government, a government report, form a government', {
    phonetic: '/ˈɡʌvənmənt/',
    englishDefinition: 'the people who run a country',
  }),
  market: entry('n.', '市场；集市', 'go to the market, on the market, the job market', {
    phonetic: '/ˈmɑːkɪt/',
    englishDefinition: 'a place where things are bought and sold',
  }),
  plan: entry('n./v.', '计划；打算', 'make a plan, plan to go, according to plan', {
    phonetic: '/plæn/',
    englishDefinition: 'something that you have decided to do',
  }),
  happen: entry('v.', '发生；碰巧', 'what happened, happen to know, happen again', {
    phonetic: '/ˈhæpən/',
    englishDefinition: 'to take place',
  }),
  win: entry('v./n.', '赢；获胜', 'win a game, win a prize, an easy win', {
    phonetic: '/wɪn/',
    englishDefinition: 'to be the best in a game or a contest',
    forms: ['wins', 'won', 'winning'],
  }),
  match: entry('n./v.', '比赛；相配；火柴', 'a football match, win the match, match the colour', {
    phonetic: '/mætʃ/',
    englishDefinition: 'a game between two players or teams',
  }),
  won: entry('v.', '赢了（win 的过去式和过去分词）', 'won the final, won by two goals, has won twice'),
  goal: entry('n.', '进球；目标', 'score a goal, set a goal, the winning goal'),
  score: entry('v./n.', '得分；比分；分数', 'score a goal, the final score, a high score'),
  player: entry('n.', '运动员；播放器', 'a football player, the best player, a team player'),
  coach: entry('n./v.', '教练；指导', 'the head coach, a tennis coach, coach a team'),
  fan: entry('n.', '球迷；爱好者；风扇', 'a football fan, a big fan of, an electric fan'),
  fans: entry('n.', '球迷们；爱好者们', 'thousands of fans, the home fans, fans of the show'),
  final: entry('adj./n.', '最后的；决赛', 'the final score, reach the final, the World Cup final'),
  champion: entry('n.', '冠军', 'the world champion, an Olympic champion, the defending champion'),
  season: entry('n.', '季节；赛季', 'the rainy season, this season, the end of the season'),
  record: entry('n./v.', '纪录；记录；录制', 'break a record, keep a record, record a video'),
  game: entry('n.', '比赛；游戏', 'play a game, a home game, the Olympic Games'),
  lose: entry('v.', '输掉；失去', 'lose a game, lose weight, lose your way'),
  beat: entry('v.', '打败；敲打', 'beat a team, beat the record, beat the drum'),
  stadium: entry('n.', '体育场', 'a football stadium, a full stadium, at the stadium'),
  history: entry('n.', '历史', 'make history, a long history, the first in history'),
  future: entry('n./adj.', '未来；将来的', 'in the future, plans for the future, future generations'),
  problem: entry('n.', '问题；难题', 'solve a problem, a serious problem, no problem'),
  result: entry('n.', '结果；成绩', 'as a result, the final result, exam results'),
  fact: entry('n.', '事实', 'in fact, the fact that, facts and figures'),
  science: entry('n.', '科学', 'a science lesson, science and technology, popular science'),
  health: entry('n.', '健康', 'in good health, public health, health care'),
  local: entry('adj.', '当地的', 'local people, local time, the local news'),
  public: entry('adj./n.', '公共的；公众', 'public transport, in public, open to the public'),
  recently: entry('adv.', '最近', 'until recently, recently published, only recently'),
  however: entry('adv.', '然而；无论多么', 'however hard, however small, however you like'),
  because: entry('conj.', '因为', 'because of, just because, partly because'),
  although: entry('conj.', '虽然；尽管', 'although it is late, although he tried, although I agree'),
  between: entry('prep.', '在……之间', 'between us, the difference between, between six and seven'),
  during: entry('prep.', '在……期间', 'during the day, during the holidays, during the match'),
  everyone: entry('pron.', '每个人；大家', 'everyone knows, hello everyone, everyone else'),
  each: entry('det./pron.', '每个；各自', 'each day, each other, each of us'),
  can: entry('modal v./n.', '能；可以；罐头', 'can help, can I ask, as fast as you can'),
  will: entry('modal v./n.', '将会；愿意；意志', 'will be, will you help, a strong will'),
}));
