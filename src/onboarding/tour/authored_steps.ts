// What the guided tour says, topic by topic, and which control each step points at.

import { lazy } from '../../core/values/lazy';
import { PROFILE_FORM, type Preparation, type TourStep } from './steps';

/**
 * A group of steps under one heading, used only while the tour is being written down. `tourSteps`
 * flattens the groups and copies what is needed onto each step, so users of the finished list
 * never meet a topic.
 */
interface TourTopic {
  /**
   * Becomes `topic` on each of its steps. Nothing checks that it is unique, so a new topic needs
   * an id that no other has.
   */
  id: string;
  title: string;
  /**
   * The order counts: the position, from 1, becomes `topicStep` and the length becomes
   * `topicLength`. A step put in the middle renumbers those after it.
   */
  steps: TourStep[];
}

/**
 * The arguments go by position, and the first five are all strings, so the compiler won't notice a
 * title and a text that have changed places. `targets` holds selectors for the same step, such as
 * the play button, then the video, then the whole player in `video-play`. The last two arguments
 * suit a step that needs no preparation and has a recorded voice. A step without a recording must
 * also write out the empty `prepare` to reach the last argument, as `magazine-archive` does.
 */
const step = (
  id: string,
  route: string,
  title: string,
  text: string,
  hint: string,
  targets: string[],
  prepare: Preparation[] = [],
  recordedVoice = true,
): TourStep => ({ id, route, title, text, hint, targets, prepare, recordedVoice });

/**
 * Pairs the summary of a folding box with a selector that matches the box only while it is open.
 * For `[data-guide-help-menu]` the trigger is `[data-guide-help-menu] summary` and `when` is
 * `[data-guide-help-menu][open]`. Pass a single selector: in a list with commas, the endings would
 * join only the last part.
 */
const unfolding = (box: string): Preparation[] => [{ trigger: `${box} summary`, when: `${box}[open]` }];

/**
 * The widest target, written last for steps whose page may have nothing narrower to show, such as
 * a learner without any records. `bedtime` has no other target.
 */
const MAIN = '.v3-main';
/**
 * Ends the target list of each step in the topics `video` and `study`, behind the exact controls.
 * In `magazine-player` it comes first, with the magazine tile behind it.
 */
const PLAYER = '[data-source-player]';
/**
 * `WORDS` is built on this selector, so changing it moves the word targets too. The steps that use
 * `WORDS` name it again afterwards, for a transcript in which no single word can be found.
 */
const TRANSCRIPT = '[data-source-transcript]';
/** The transcript of an episode that was begun stands at the sentence where it was left. */
const WORDS = [`${TRANSCRIPT} .is-here [data-source-word-token]`, `${TRANSCRIPT} [data-source-word-token]`];
/**
 * Serves as a target and as a prefix. As a prefix it keeps `[data-voice-record]` and its like to
 * this panel, so that the same control elsewhere on the page is not matched.
 */
const SHADOW = '[data-source-panel="shadow"]';
/**
 * `queue-list` names a remove button inside the list first and then the list itself, since a list
 * without entries has no such button.
 */
const PLAYLIST = '[data-v3-playlist="profile"]';
/**
 * Picks out the one tile with the value `magazine`. The `filters` step uses the bare attribute
 * instead, which matches the tile of any group.
 */
const MAGAZINE_TILE = '[data-v3-group="magazine"]';
/**
 * Both attributes must be on the same element, so a link to `watch` that names no course doesn't
 * match. Links to `content` need the selector of their own that `shadow-list` adds.
 */
const COURSE_LINK = '[data-route="watch"][data-course]';

/**
 * Stands outside the topics, so it has no `topic`, `topicStep` or `topicLength`, and code that
 * reads those must allow for their absence. `unavailable` is added by spreading because `step` has
 * no argument for it. The second target also matches the first one's element; it is there for
 * pages where the attribute sits on something else.
 */
const installStep = (): TourStep => ({
  ...step(
    'install',
    'home',
    '下载 App 与安装说明',
    '以后可从学习网页顶部打开 App 安装说明。请选择适合你设备的方式。',
    '',
    ['.studio-download-header[data-studio-app-download]', '[data-studio-app-download]'],
  ),
  unavailable: '安卓从官网下载安装包。iPhone 和 iPad 按图文手册把学习网页添加到主屏幕。',
});

/**
 * The tour runs in exactly this order, so moving a step or a topic moves it for the learner. Nine
 * topics hold 35 steps, 36 with the install card; `search`, second of four in `start`, gets
 * `topicStep` 2 and `topicLength` 4. Where a control depends on what the learner has done, a wider
 * target follows: `queue-remove-cover` looks for a cover button that removes, then for any cover
 * button. `:not(:empty)` passes over a result box that is on the page but has nothing in it yet.
 */
const firstLoginTopics = (): TourTopic[] => [
  {
    id: 'start',
    title: '测评与找课',
    steps: [
      step(
        'assessment',
        'assessment-entry',
        '做一次水平测评',
        '勾选确认资料，再点「开始测评」。听一听、读一读，做完就知道从哪里学起。',
        '每答一题都会保存。中途离开也没关系，下次可以接着做。',
        ['[data-assessment-start]', '.v3-assessment-scene', '.v3-assessment-hero', PROFILE_FORM],
      ),
      step(
        'search',
        'library',
        '搜索想学的节目',
        '在资源库输入标题、栏目、主题或日期，点「搜索」就能找到想学的节目。',
        '没有结果时，换一个短一点的词，中文和英文都可以。',
        ['[data-v3-search-form]', 'input[type=search]'],
      ),
      step(
        'filters',
        'library',
        '按分类和难度筛选',
        '点「筛选」选择难度和排列顺序，也可以直接点下面的分类或栏目。',
        '手机上的筛选平时是收起的。选乱了，点「重置」就能重来。',
        ['.zerin-library-filter summary', '.v3-browse-filters summary', '[data-v3-group]'],
      ),
      step(
        'course-entry',
        'content',
        '打开本期学习并选练习',
        '每期节目都有一张学习页。先点「看」看完整片，再选「听」或「读」来练。',
        '「理」「写」「思」是更深一层的练习，不必一次做完。',
        ['[data-study-entry="watch"]', '[data-study-overview]'],
      ),
    ],
  },
  {
    id: 'magazine',
    title: '今日外刊与往期',
    steps: [
      step(
        'magazine-home',
        'home',
        '找到今天的外刊',
        '首页的「今日外刊」是最新的一期。点开卡片，边听原声边看双语文章。',
        '还没有新的一期？先读这一期，更新后卡片会自动换。',
        ['[data-magazine-home] .bcn-magazine-card', '[data-magazine-home]'],
      ),
      step(
        'magazine-archive',
        'magazines',
        '按期号打开往期',
        '在资源库点「今日外刊」分类，往期都排在下面，点哪一期就打开哪一期。',
        '最新的一期排在最前面，也可以按标题或日期搜索。',
        [MAGAZINE_TILE],
        [],
        false,
      ),
      step(
        'magazine-player',
        'magazine',
        '在本期外刊听读和取资料',
        '外刊和其他节目一样，可以对着文稿逐句听读。点「下载」保存本期资料。',
        '想专心读文章，可以到资源库的「文稿精读」里打开这一期。',
        [PLAYER, MAGAZINE_TILE],
        [],
        false,
      ),
    ],
  },
  {
    id: 'playlist',
    title: '建立和管理播放列表',
    steps: [
      step(
        'queue-add',
        'library',
        '用封面右上角的加号加入',
        '看到喜欢的节目，点封面右上角的「＋」，它就排进了你的播放列表。',
        '加入以后，加号会变成勾。可以一口气多加几期。',
        ['[data-cover-queue]', '[data-v3-playlist-add]'],
      ),
      step(
        'queue-remove-cover',
        'library',
        '点勾将节目移出',
        '已经加入的节目，封面上显示「✓」。再点一次，就从播放列表里移出。',
        '移出不会删掉学习记录。还没有勾？点「我来操作」先加一期。',
        ['[data-cover-queue][data-action="removeFromQueue"]', '[data-cover-queue]'],
      ),
      step(
        'queue-list',
        'my-playlist',
        '在我的播放列表里播放和删减',
        '加入的节目都在「我的播放列表」里。点一期开始播放，不想听的就移出。',
        '列表还是空的？回到资源库，点封面上的加号就能加入。',
        [`${PLAYLIST} [data-action="removeFromQueue"]`, PLAYLIST],
      ),
      step(
        'queue-order',
        'my-playlist',
        '排序、多选和切换播放模式',
        '用上移、下移或拖动调整顺序，点「多选」一次整理几期，播放模式也在这里换。',
        '可以选顺序播放、列表循环、单集循环或随机播放。',
        ['[data-v3-playlist-action="edit"]', '.v3-playlist-mode summary', PLAYLIST],
      ),
    ],
  },
  {
    id: 'video',
    title: '播放、倍速与字幕',
    steps: [
      step(
        'video-play',
        'watch',
        '播放、暂停和全屏',
        '点「播放」开始，再点一次暂停。想看得更清楚，就点「全屏」。',
        '画面上的按钮过一会儿会藏起来，轻点画面就会再出现。',
        ['[data-source-play]', '[data-source-video]', PLAYER],
      ),
      step(
        'video-seek',
        'watch',
        '拖动进度和调整倍速',
        '拖动进度条，跳到想听的地方。觉得太快，点「倍速」放慢一点再听。',
        '播放位置会自动记住，下次打开就从这里接着播。',
        ['[data-media-seek]', '[data-source-seek]', '[data-player-speed]', '[data-source-video]', PLAYER],
      ),
      step(
        'captions',
        'watch',
        '切换画面字幕和文稿语言',
        '点「附加字幕」打开或关闭字幕，在「设置」里选英文、中文或双语。',
        '字幕挡住了画面？在设置里把字幕位置改到画面下方。',
        ['[data-media-captions]', '[data-player-settings]', PLAYER],
      ),
      step(
        'listen-line',
        'watch',
        '逐句精听和收藏难句',
        '点「重听」再听一遍当前句。还是听不懂，就把它标成「没听清」，留着复习。',
        '点句子旁的「选择练习」，可以单句循环，或者遮住文字再听。',
        ['[data-player-repeat]', TRANSCRIPT, PLAYER],
      ),
    ],
  },
  {
    id: 'words',
    title: '查词、学发音与收藏',
    steps: [
      step(
        'word-open',
        'watch',
        '双击字幕里的英文词',
        '遇到生词，在字幕或文稿里双击它，词卡会给出音标和它在句中的意思。',
        '点「我来操作」再双击试试。字太小，就到「点读词语」里双击。',
        [...WORDS, TRANSCRIPT, PLAYER],
      ),
      step(
        'word-sounds',
        'watch',
        '试听音标和拆分读法',
        '在词卡里点「听单词发音」，再展开「音标拆分点读」，一个音一个音地听。',
        '点「我来操作」，双击一个词就能试。关上词卡，再继续下一步。',
        ['.v3-word-lookup-breakdown summary', '[data-source-word-speak]', ...WORDS, TRANSCRIPT],
      ),
      step(
        'word-save',
        'watch',
        '加入单词本',
        '想记住这个词，就点词卡里的「加入单词本」，它所在的句子会一起保存。',
        '词卡要先双击单词才会出现。加入后会按时提醒你复习。',
        ['[data-source-word-save]', ...WORDS, TRANSCRIPT],
      ),
      step(
        'word-book',
        'words',
        '在词本复习并回到原句',
        '收藏的词都在「我的收藏」里。点开一个词复习，还能回到节目里听原句。',
        '还没有收藏也没关系，先从「系统推荐」的词学起。',
        ['[data-vw="word-list"]', '.vw-section-navigation', '[data-vocabulary]'],
      ),
      step(
        'word-remove',
        'review',
        '删除不再需要的收藏词',
        '在复习页点「查看全部词卡」，已经记牢或存错的词，点「删除」就能去掉。',
        '删除只影响这一张词卡，以后还可以重新查词加入。',
        ['#lm-review-word-cards [data-action="deleteWordCard"]', '#lm-review-word-cards summary', PROFILE_FORM],
        unfolding('#lm-review-word-cards'),
      ),
    ],
  },
  {
    id: 'speaking',
    title: '跟读、录音与评分',
    steps: [
      step(
        'shadow-list',
        'continuous',
        '选连续跟读材料',
        '在「连续跟读」里挑一期节目，原声读一句，你跟一句，一口气练完一段。',
        '第一次练，选短一点、慢一点的节目会更容易跟上。',
        [COURSE_LINK, '[data-route="content"][data-course]', MAIN],
      ),
      step(
        'shadow-listen',
        'read',
        '先听本句原声',
        '开口之前先点「听本句原声」，留意哪里重读、哪里停顿、哪里连在一起。',
        '这是节目里的原声，可以反复听，也可以放慢再听。',
        ['[data-source-line]', SHADOW, PLAYER],
      ),
      step(
        'shadow-record',
        'read',
        '录音、停止和回听',
        '点「开始录音」读出这句话，读完点「完成录音」，再点「回听录音」比一比。',
        '第一次录音要允许使用麦克风。安静的地方录得更清楚。',
        [`${SHADOW} [data-voice-record]`, `${SHADOW} [data-voice-practice]`, PLAYER],
      ),
      step(
        'shadow-score',
        'read',
        '提交发音评分并读反馈',
        '录好以后点「测评当前句」，看看得分，再把标出来的词多读几遍。',
        '只有点了测评才会上传录音。分数仅供练习参考。',
        [
          `${SHADOW} [data-voice-assess]`,
          '[data-study-score-result]:not(:empty)',
          `${SHADOW} [data-voice-practice]`,
          PLAYER,
        ],
      ),
      step(
        'shadow-history',
        'read',
        '回看评分记录、找到原句',
        '展开「本期跟读记录」，能看到练过的句子和得分，也能回到原句再读。',
        '完成一次测评以后，这里才会有记录，原始录音不会长期保存。',
        ['[data-study-score-history] summary', '[data-study-score-history]:not(:empty)', SHADOW, PLAYER],
      ),
    ],
  },
  {
    id: 'study',
    title: '梳理、听写和思考',
    steps: [
      step(
        'understand',
        'understand',
        '在「理」里整理本期内容',
        '先读本期主旨，再选出或写下答案，点「提交并看参考反馈」理清大意。',
        '先写要点就好，不必句句完整。想不起来，就回去再听一遍。',
        ['[data-study-answer]', '[data-study-understand]', PLAYER],
      ),
      step(
        'dictation',
        'write',
        '在「写」里听写和核对',
        '点「听这一句」，写下听到的内容，再点「提交并核对」看看漏了哪里。',
        '整句太难，就先选「关键词填空」，熟练后再整句听写。',
        ['[data-study-dictation-play]', '[data-study-dictation]', PLAYER],
      ),
      step(
        'thinking',
        'think',
        '在「思」里表达观点',
        '读一读问题，用英语写下你的看法，再加上一个理由，一两句话就可以。',
        '不知道怎么开头？展开「英文句首与中文提示」看一看。',
        ['[data-study-thinking]', '[data-study-think]', PLAYER],
      ),
    ],
  },
  {
    id: 'progress',
    title: '续学、复听和计划',
    steps: [
      step(
        'records',
        'course-records',
        '找回上次的学习进度',
        '学过的节目都记在「课程进度与练习」里，点一期就从上次停下的地方继续。',
        '入口在个人中心。换一台设备登录，进度也会跟过来。',
        [COURSE_LINK, MAIN],
      ),
      step(
        'review',
        'review',
        '复听难句和复习词卡',
        '没听清的句子会在「待复习」里等你再听一遍。点「单词」，去复习收藏的词。',
        '首页的「复听难句」和「词卡复习」也能直接带你过来。',
        ['[data-route="words"]', '[data-review-start]', '[data-route="course-records"]', MAIN],
      ),
      step(
        'plan',
        'my-plan',
        '查看我的计划',
        '「我的计划」按你的测评结果排好今天要做的事，照着顺序一项项完成就好。',
        '还没有计划？先做一次测评，也可以自己挑节目来学。',
        ['[data-action-plan]', MAIN],
      ),
      step(
        'bedtime',
        'bedtime',
        '睡前听和定时停止',
        '「睡前听」只放声音，一集接一集。选好定时，到点就会自己停下来。',
        '喜欢的节目可以先收藏到睡前听单，晚上打开就能听。',
        [MAIN],
      ),
    ],
  },
  {
    id: 'access',
    title: '下载、签到与帮助',
    steps: [
      step(
        'downloads',
        'content',
        '打开课程授权下载',
        '在本期学习页点「下载学习资料」，查看这一期可以保存的文稿和讲义。',
        '能下载哪些资料，以打开后列出的为准，仅供自己学习使用。',
        ['[data-action="memberDownloads"]', '[data-study-overview]'],
      ),
      step(
        'checkin',
        'checkin',
        '查看每日签到资格',
        '参加活动以后，每天学满 10 分钟，回到这里点「立即签到」记下这一天。',
        '签到按北京时间计算，需要自己点一下，错过的日子不能补签。',
        ['[data-membership-page="checkin"]'],
      ),
      step(
        'help',
        'profile',
        '找到帮助、消息和重新看引导',
        '客服和消息都在「帮助与反馈」里。想再看某一步，就点「功能操作引导」。',
        '引导可以按目录挑着看。现在，去选一期喜欢的节目吧。',
        ['[data-first-login-guide]', '[data-guide-help-menu] summary'],
        unfolding('[data-guide-help-menu]'),
      ),
    ],
  },
];

/** The install card, then the steps of all topics in order. They are made when a tour opens for the first time. */
export const tourSteps = lazy((): readonly TourStep[] => [
  installStep(),
  ...firstLoginTopics().flatMap(({ id, title, steps }) =>
    steps.map((one, position) => ({
      ...one,
      topic: id,
      topicTitle: title,
      topicStep: position + 1,
      topicLength: steps.length,
    })),
  ),
]);
