// The printed guides: the five pages of the user manual, the quick start for iPhone and iPad, and the Android guide.

import type { Browser } from 'playwright-core';
import { html, type Markup } from '../../src/core/markup';
import { androidInstallMarkup } from '../../src/onboarding/tour/install_guide';
import { printPdf } from '../printing';
import type { ScreenName, Screens } from './screens';

/**
 * Turns texts and screen names into HTML and prints it as PDF. `chapterPages` lays out a list of
 * chapters, `print` wraps markup into a document with the shared sheet, and `printChapters` joins
 * the two into a function that still needs a browser and the screens. The manual and the iPhone
 * and iPad guide are made that way. The Android guide has no chapters here: it prints the markup
 * of the app's own install guide through the same `print`.
 */
interface Chapter {
  title: string;
  pictures: [screen: ScreenName, caption: string][];
  advice: [heading: string, text: string][];
}

/**
 * Three pictures a chapter fill the three columns of `.pictures`; a fourth would start a second
 * row. The headers number chapters, not sheets of paper, so a text too long for its page would run
 * on to one that the count leaves out.
 */
const manualChapters: Chapter[] = [
  {
    title: '登录，找到起点',
    pictures: [
      ['welcome', '欢迎页'],
      ['login', '登录'],
      ['assessment', '水平测评'],
    ],
    advice: [
      ['登录', '用手机号和密码登录。第一次来先注册；在新设备上登录时，可能还要填一次短信验证码。'],
      ['测评定级', '在首页点「开始测评」，先试听检查声音，再听一听、读一读。中途离开，下次可以接着做。'],
      ['我的计划', '测评结束后会看到建议的起点和推荐节目。每天要做的事，都排在「我的计划」里。'],
    ],
  },
  {
    title: '挑一期想学的节目',
    pictures: [
      ['home', '今天'],
      ['library', '资源库'],
      ['overview', '本期学习'],
    ],
    advice: [
      ['今天', '首页有最新一期「今日外刊」，点「继续学习」就回到上次停下的地方。'],
      ['资源库', '按标题、栏目、主题或日期搜索，也可以点分类和「筛选」。点封面右上角的加号，加入播放列表。'],
      ['六个步骤', '每期节目分看、理、听、读、写、思六步。先看完整片，再挑一两步来练，不必一次做完。'],
    ],
  },
  {
    title: '看懂，再开口',
    pictures: [
      ['watch', '看节目'],
      ['read', '跟读'],
      ['write', '听写'],
    ],
    advice: [
      ['字幕和倍速', '在「设置」里选字幕的语言和位置。太快就调低倍速，没听清就点「重听」。'],
      ['跟读', '在「读」里先「听本句原声」，再「开始录音」。点「测评当前句」才会上传录音，分数仅供练习参考。'],
      ['听写', '在「写」里听一句、写一句，再「提交并核对」。整句太难，先从「关键词填空」开始。'],
    ],
  },
  {
    title: '查词和复习',
    pictures: [
      ['wordCard', '词卡'],
      ['words', '单词'],
      ['review', '词句复习'],
    ],
    advice: [
      ['查词', '双击字幕或文稿里的英文词，看释义、听发音。点「加入单词本」，原句会一起保存。'],
      ['记单词', '收藏的词在「我的收藏」里，到了该复习的时候，首页会提醒你。'],
      ['复听难句', '标成「没听清」的句子会留在复习页。隔一天再听一遍，听懂了就划掉。'],
    ],
  },
  {
    title: '每天坚持，随时求助',
    pictures: [
      ['bedtime', '睡前听'],
      ['checkin', '每日签到'],
      ['inbox', '站内消息'],
    ],
    advice: [
      ['睡前听', '只放声音，一集接一集。选好定时，到点会自己停下。'],
      ['每日签到', '参加活动后，每天学满 10 分钟，回到签到页点「立即签到」。按北京时间计算，不能补签。'],
      ['需要帮助', '在站内消息的「联系管理员」里留言。个人中心的「帮助与反馈」里可以重看「功能操作引导」。'],
    ],
  },
];

/**
 * It has an array of its own because the header counts the array: printed alone it reads 1 / 1,
 * and inside `manualChapters` it would raise the manual's total to 6.
 */
const appleChapter: Chapter = {
  title: '把学堂添加到主屏幕',
  pictures: [
    ['welcome', '欢迎页'],
    ['login', '登录'],
    ['home', '今天'],
  ],
  advice: [
    ['1. 打开网页', '用 iPhone 或 iPad 自带的浏览器打开学习网页。从聊天软件点进来时，先选“在浏览器打开”。'],
    ['2. 添加到主屏幕', '点浏览器的“分享”按钮，选“添加到主屏幕”，确认名称是“青梧学堂”，再点“添加”。'],
    ['3. 登录', '从主屏幕的图标打开，用已有账号登录。第一次录音时，请允许使用麦克风。'],
  ],
};

/**
 * Shared by all the guides. `.chapter + .chapter` breaks the page before each chapter but the
 * first, so no empty page comes in front. An Android step keeps 190pt free on its right for
 * pictures that are positioned there outside the flow: two figures of 84pt with a gap of 10pt need
 * 178pt, while a third would cover the text.
 */
const style = `
  body { margin: 0; color: #22343b; font: 14pt/1.6 'Noto Sans CJK SC', sans-serif; }
  header { display: flex; justify-content: space-between; border-bottom: 0.5pt solid #c9ced3; color: #5d6670; font-size: 10pt; }
  h1 { margin: 16pt 0; font-size: 28pt; }
  h2 { margin: 14pt 0 2pt; color: #2b7556; font-size: 16pt; }
  p, figure { margin: 0; }
  img { box-sizing: border-box; width: 100%; border: 0.75pt solid #c9ced3; border-radius: 12pt; }
  figcaption { color: #5d6670; font-size: 10pt; text-align: center; }
  .chapter + .chapter { break-before: page; }
  .pictures { display: grid; grid-template-columns: repeat(3, 1fr); gap: 16pt; }
  .android-guide-links { display: none; }
  .android-guide-step { position: relative; min-height: 180pt; padding-right: 190pt; font-size: 12pt; break-inside: avoid; }
  .android-guide-images { position: absolute; top: 0; right: 0; display: flex; gap: 10pt; }
  .android-guide-images figure { width: 84pt; }
  .android-guide-step h2 { font-size: 14pt; }
  .android-guide-step figcaption { font-size: 8pt; }
`;

/**
 * `position` counts from 0, so the second of five chapters is headed 2 / 5.
 */
const chapterPages = (name: string, chapters: Chapter[], screens: Screens): Markup => html`
  ${chapters.map(
    ({ title, pictures, advice }, position) => html`
      <section class="chapter">
        <header><span>${name}</span><span>${position + 1} / ${chapters.length}</span></header>
        <h1>${title}</h1>
        <div class="pictures">
          ${pictures.map(([screen, caption]) => html`<figure><img src="${screens[screen]}"><figcaption>${caption}</figcaption></figure>`)}
        </div>
        ${advice.map(([heading, text]) => html`<h2>${heading}</h2><p>${text}</p>`)}
      </section>`,
  )}`;

/** The chapters are read on a phone, whose width a page of this size fills with letters of a readable size. */
const chapterStyle = `
  @page { size: 360pt 640pt; margin: 22pt; }
  h1 { margin: 10pt 0 12pt; font-size: 22pt; }
  h2 { margin-top: 10pt; }
  .pictures { gap: 8pt; }
  img { border-radius: 8pt; }
`;

const print = (browser: Browser, title: string, body: Markup, ownStyle = '') =>
  printPdf(browser, html`<!doctype html><html lang="zh-CN"><title>${title}</title>${body}`, style + ownStyle);

const printChapters = (name: string, chapters: Chapter[]) => (browser: Browser, screens: Screens) =>
  print(browser, name, chapterPages(name, chapters, screens), chapterStyle);

export const printManual = printChapters('青梧学堂 · 全站操作手册', manualChapters);

export const printAppleGuide = printChapters('青梧学堂 · iPhone／iPad 安装手册', [appleChapter]);

/**
 * `images` is keyed by file name, as `makeInstallPictures` returns it, so renaming a sketch there
 * also affects this guide.
 */
export const printAndroidGuide = (browser: Browser, images: Record<string, string>) =>
  print(browser, '安卓下载安装图文说明', androidInstallMarkup({ images, standalone: true }));
