// The levels as the legacy interface explains them: the finder on its home page, and the guide to all seven.

import { twoDigits } from '../../core/values/labels';
import { classes, html, type Markup } from '../../core/markup';
import { LEARNING_UPGRADE_FULL_LEVELS, LEARNING_UPGRADE_LEVEL_GROUPS } from '../model/level_tables';
import {
  action,
  backButton,
  button,
  heading,
  learningUpgradePageShell,
  note,
  notice,
  numberedItem,
  tags,
  toneClasses,
  withArrow,
} from './frame';

type LevelGroup = (typeof LEARNING_UPGRADE_LEVEL_GROUPS)[number];
type FullLevel = (typeof LEARNING_UPGRADE_FULL_LEVELS)[number];

const panelId = (id: string): string => `learning-upgrade-level-panel-${id}`;

const levelTab = ({ id, tab, stage, selected }: LevelGroup): Markup => html`
  <button type="button" role="tab" ${action('select-level')} data-learning-upgrade-level-id="${id}"
    class="${classes('learning-upgrade-level-tab', selected && 'learning-upgrade-level-tab--active')}"
    aria-selected="${String(selected)}" aria-controls="${panelId(id)}">
    <b>${tab}</b><small>${stage.split('／')[0]}</small>
  </button>`;

const levelPanel = (group: LevelGroup): Markup => html`
  <article class="learning-upgrade-card ${toneClasses(group.tone)}" role="tabpanel" id="${panelId(group.id)}"
    data-learning-upgrade-level-panel="${group.id}" ${!group.selected && 'hidden'}>
    <small>${group.stage}</small>
    <h3>${group.title}</h3>
    ${tags([group.cse, group.cefr])}
    <p>${group.description}</p>
    <small>${group.ability}</small>
    <h4>推荐栏目</h4>
    ${tags(group.channels)}
    ${button('secondary', html`data-route="library"`, withArrow('查看适合的课程'))}
    ${button('link', action('levels'), '查看完整等级说明')}
  </article>`;

export const learningUpgradeLevelFinder = (): Markup => html`
  <section class="learning-upgrade-finder">
    ${heading('YOUR LEVEL', '你适合从哪里开始？', '根据国内学习阶段，找到适合自己的真实英语难度')}
    ${notice({
      icon: 'headphones',
      title: '不确定自己的等级？',
      text: '完成一次听力测试，获得更准确的起点和专属学习计划。',
      controls: button('secondary', action('assessment'), '开始定级测试'),
    })}
    <div class="learning-upgrade-level-tabs" role="tablist" aria-label="选择学习起点">
      ${LEARNING_UPGRADE_LEVEL_GROUPS.map(levelTab)}
    </div>
    ${LEARNING_UPGRADE_LEVEL_GROUPS.map(levelPanel)}
    ${note('等级表示课程与训练难度，不等同于学校成绩、四六级成绩或雅思分数预测。')}
  </section>`;

const learningUpgradeFullLevelCard = (level: FullLevel, index: number): Markup => html`
  <article class="learning-upgrade-card">
    <header><span>${twoDigits(index + 1)}</span><h3>${level.name}</h3><small>${level.cse}</small></header>
    <dl>
      <dt>国内阶段参考</dt>
      <dd>${level.stage}</dd>
      <dt>借助工具学习</dt>
      <dd>${level.learn}<h4>本站推荐栏目</h4>${tags(level.channels, `${level.name}本站推荐栏目`)}</dd>
      <dt>独立听懂</dt>
      <dd>${level.independent}</dd>
    </dl>
  </article>`;

export const learningUpgradeRenderLevels = (): Markup =>
  learningUpgradePageShell(
    'levels',
    html`
      ${backButton('home')}
      <header class="learning-upgrade-hero">
        <small>LEVEL GUIDE</small>
        <h1>找到真正适合你的<br><em>真实英语起点。</em></h1>
        <p>同一条视频的“可以借助字幕学习”和“关闭字幕独立听懂”不是同一个难度。我们把两种能力分开标注，让选课更准确。</p>
        <aside><b>7</b><span>个连续等级</span><small>从 A2 基础到 C1 挑战</small></aside>
      </header>
      <ol class="learning-upgrade-rules" aria-label="等级阅读方法">
        ${numberedItem(1, '建议学习等级', '允许使用画面、英文字幕、中文字幕和逐句回放。')}
        ${numberedItem(2, '独立听懂等级', '关闭字幕，首次播放能理解主旨和主要信息。')}
        ${numberedItem(3, '国内阶段是参考', '同一学段的真实听力差异很大，最终以能力检测和学习表现为准。')}
      </ol>
      <section>
        ${heading('FULL SCALE', '七级能力说明', 'CSE国内阶段 · CEFR听力能力')}
        <div class="learning-upgrade-scale">${LEARNING_UPGRADE_FULL_LEVELS.map(learningUpgradeFullLevelCard)}</div>
      </section>
      ${notice({
        eyebrow: '不知道自己的等级？',
        title: '先从“能听懂多少”出发，而不是从考试标签猜测。',
        text: '正式能力检测将结合首次理解、二次播放恢复和六个听力维度，生成个人学习起点。',
        controls: button('primary', action('assessment'), withArrow('开始听力水平测试')),
      })}
      ${note('等级用于课程匹配和训练路径推荐；雅思仅作训练方向参考，不代表成绩预测、课程认证或提分承诺。')}`,
  );
