// Makes the developers' page of all tokens, shared components and drawings, in both themes side by side.

import { html, markupText, type Markup, type MarkupValue } from '../src/core/markup';
import { dataAddressOf } from '../src/web/picture_list';
import { assetFolder, drawingIn, type BuiltIn } from './built_in';
import { filesBelow } from './project';

/**
 * Builds one HTML string with an iframe for each theme, each holding a complete document.
 * `lookPage` joins the sheets, puts the pictures into them and collects the content for a theme;
 * `section` and `tile` arrange it, and `themeFrame` wraps it. Tokens and drawings are read from
 * the sheet and the asset folder, so new ones appear by themselves, whereas a new component has to
 * be added to `components` by hand.
 */
const layout = `
  body { padding: var(--s5); background: var(--lamp) 0 0 / 100% 300px no-repeat, var(--paper); }
  .look-section { margin-bottom: var(--s6); }
  .look-section > h2 { margin-bottom: var(--s4); border-bottom: 1px solid var(--line-2); font-size: var(--t-head); }
  .look-tiles { display: grid; grid-template-columns: repeat(auto-fill, minmax(128px, 1fr)); gap: var(--s3); }
  .look-tiles figcaption { color: var(--muted); font-size: var(--t-note); }
  .look-tiles figure > :first-child { display: block; width: 100%; height: 64px; object-fit: contain; }
  .look-stack { display: grid; gap: var(--s3); }
  .look-stack .toast { position: static; justify-self: start; transform: none; }
  .look-colour { border: 1px solid var(--line); border-radius: var(--r2); }
  .look-shape { background: var(--ink); -webkit-mask: 50% / 36px no-repeat; }`;

const section = (title: string, arrangement: 'tiles' | 'stack', content: MarkupValue) =>
  html`<section class="look-section"><h2>${title}</h2><div class="look-${arrangement}">${content}</div></section>`;

const tile = (name: string, sample: Markup) => html`<figure>${sample}<figcaption>${name}</figcaption></figure>`;

/** The first kind whose pattern fits "name: value" shows the token. */
const tokenKinds = [
  {
    title: 'Colours',
    pattern: /: *(#|rgba)/,
    arrangement: 'tiles',
    show: (name: string) => tile(name, html`<i class="look-colour" style="background: var(${name})"></i>`),
  },
  {
    title: 'Type',
    pattern: /^--t-/,
    arrangement: 'stack',
    show: (name: string) => html`<p style="font-size: var(${name})">今天也听一点 ${name}</p>`,
  },
  {
    title: 'Shapes and icons',
    pattern: /: *url/,
    arrangement: 'tiles',
    // The token is used as a mask, so the shape appears in the background colour of `.look-shape`.
    show: (name: string) => tile(name, html`<i class="look-shape" style="-webkit-mask-image: var(${name})"></i>`),
  },
  {
    title: 'Other values',
    pattern: /./,
    arrangement: 'stack',
    show: (name: string, value: string) => html`<p><b>${name}</b> ${value}</p>`,
  },
] as const;

type Token = [name: string, value: string];

/**
 * Kinds are tried in order, and the value still has the space that followed its colon, which is
 * why the patterns allow for spaces. `--line: #ccc` is a colour, while `--s5: 24px` falls through
 * to the last kind. That one accepts anything and has to stay last.
 */
const kindOf = (token: Token) => tokenKinds.find(({ pattern }) => pattern.test(token.join(':')));

/**
 * A value runs to the next semicolon or the end of the rule, so it must not contain a semicolon
 * itself. Uses such as `var(--ink)` are passed over, since no colon follows the name.
 */
const tokensIn = (rule: string): Token[] =>
  Array.from(rule.matchAll(/(--[\w-]+):([^;]+)/g), ([, name = '', value = '']) => [name, value]);

/** The sheet's first rule is theme C; its second says what differs in theme D. */
const tokenSections = (tokenSheet: string, theme: string) => {
  // The limit drops the remaining pieces: theme C gets the first rule, theme D the first two.
  const rules = tokenSheet.split('}', theme === 'D' ? 2 : 1);
  // For a repeated name the map keeps the first position and the last value. If C has `--ink:
  // #111` and D has `--ink: #eee`, theme D lists one `--ink`, in C's place, with `#eee`.
  const tokens = [...new Map(rules.flatMap(tokensIn))];
  return tokenKinds.map((kind) => {
    // A token is listed only under the first kind that fits, even if later patterns would fit too.
    const samples = tokens.filter((token) => kindOf(token) === kind).map(([name, value]) => kind.show(name, value));
    return section(kind.title, kind.arrangement, samples);
  });
};

const components = html`
  <button class="v3-primary">继续学习</button>
  <button class="v3-primary" disabled>正在保存…</button>
  <button class="v3-secondary">再学一会</button>
  <button class="v3-danger">注销账号</button>
  <div><button class="v3-link">查看全部</button></div>
  <div>
    <button class="v3-chip" aria-pressed="true">全部栏目 <small>20</small></button>
    <button class="v3-chip" aria-pressed="false">慢速英语 <small>4</small></button>
  </div>
  <div role="tablist">
    <button class="v3-tab" role="tab" aria-selected="true">文稿</button>
    <button class="v3-tab" role="tab" aria-selected="false">单词</button>
  </div>
  <label class="v3-field"><span>显示名称</span><input value="小满"></label>
  <label class="v3-field"><span>短信验证码</span><input placeholder="六位验证码" aria-invalid="true"></label>
  <p class="v3-field-error">验证码不正确，请重新输入。</p>
  <label class="v3-check"><input type="checkbox" checked>我已阅读并同意</label>
  <details class="v3-fold-line"><summary>学习方法</summary><p>先看一遍，再逐句听。</p></details>
  <progress value="3" max="8"></progress>
  <div class="v3-skeleton"><i></i><b></b><b></b></div>
  <p class="v3-notice">有记录未同步，本机已保存。<button>重试</button></p>
  <p class="v3-notice is-error">暂时无法连接，请检查网络。<button>重新连接</button></p>
  <div class="toast show">已加入播放列表</div>
  <div class="v3-empty"><h3>没有找到匹配内容</h3><p>换个词再试试。</p></div>`;

/**
 * The folder is read on each call, so once for each theme.
 */
const drawings = () =>
  filesBelow(assetFolder, '.svg')
    .filter((file) => file !== 'icon-sprite.svg')
    .map((file) => tile(file, html`<img src="${dataAddressOf(drawingIn(file))}" alt="">`));

/** A theme is a switch on the root element, so each needs a document of its own. */
const themeFrame = (theme: string, styleText: string, content: MarkupValue) => {
  const sheet = `data:text/css;charset=utf-8;base64,${Buffer.from(styleText).toString('base64')}`;
  const page = html`<!doctype html>
    <html lang="zh-CN" data-v3-theme="${theme}"><link rel="stylesheet" href="${sheet}"><body>${content}</body></html>`;
  // The document goes in as a plain string for the template to escape: a bare double quote would
  // end the attribute.
  return html`<iframe title="Theme ${theme}" style="flex: 1 0 340px; border: 0" srcdoc="${markupText(page)}"></iframe>`;
};

export const lookPage = ({ sheets: { tokens = '', base, components: shared }, pictures }: BuiltIn): string => {
  // A path is taken up to the closing bracket, so the sheets must write `url(...)` without quotes,
  // or the quote would become part of the key. Each path must be in `pictures`; the `!` only
  // silences the compiler.
  const styleText = [tokens, base, shared, layout]
    .join('')
    .replace(/assets\/v3\/[^)]+/g, (path) => dataAddressOf(pictures[path]!));
  const contentOf = (theme: string) => [
    section('Components', 'stack', components),
    tokenSections(tokens, theme),
    section('Drawings', 'tiles', drawings()),
  ];
  return markupText(html`<!doctype html>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width, initial-scale=1">
    <title>Tokens, components and drawings</title>
    <body style="display: flex; height: 100vh; margin: 0">
      ${['C', 'D'].map((theme) => themeFrame(theme, styleText, contentOf(theme)))}
    </body>`);
};
