// The install guide's pictures. Android's own dialogs differ from phone to phone, so they are sketched.

import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { html, markupText, type Markup } from '../../src/core/markup';
import { inProject } from '../project';
import type { Screens } from './screens';

/**
 * Each sketch is a small HTML page that is rendered in a browser and photographed. `sketches`
 * builds the markup of the pictures, keyed by file name; `makeInstallPictures` loads them one
 * after another into the one page it is given, adds this sheet and takes a screenshot. Each
 * picture ends up twice, as a JPEG in the folder and as a data address in the returned record, so
 * a caller can embed it without reading the folder again.
 */
const style = `
  body { display: flex; flex-direction: column; box-sizing: border-box; height: 640px; margin: 0; padding: 44px 28px;
    background: #fffdf7; color: #2f3f46; font: 22px/1.5 'Noto Sans CJK SC', sans-serif; }
  h1 { margin: 0 0 24px; font-size: 28px; }
  p { margin: 0 0 16px; color: #66757a; }
  .bar { margin-bottom: 56px; padding: 10px 20px; border-radius: 28px; background: #efece3; font-size: 18px; }
  .app { margin: 24px 0; text-align: center; font-size: 30px; font-weight: 700; }
  .app img { display: block; width: 112px; margin: 0 auto 12px; border-radius: 26px; background: #efece3; }
  .row { display: flex; align-items: center; justify-content: space-between; margin: 12px -10px; padding: 16px 14px; }
  .row img { width: 56px; border-radius: 14px; background: #efece3; }
  .switch { width: 26px; height: 26px; border: solid #2b8560; border-width: 4px 4px 4px 26px; border-radius: 20px; }
  .centred { text-align: center; }
  footer { display: flex; margin-top: auto; }
  footer b { flex: 1; margin: 0 6px; padding: 14px 0; border-radius: 16px; background: #efece3; text-align: center; }
  .here { border-radius: 16px; box-shadow: 0 0 0 4px #fffdf7, 0 0 0 9px #f0a51e; }
  footer .here { background: #2b8560; color: #fff; }
  .whole { position: fixed; top: 0; left: 0; width: 100%; height: 100%; object-fit: cover; }
`;

const sketches = ({ welcome }: Screens): Record<string, Markup> => {
  const drawing = readFileSync(inProject('src/web/assets/avatars/island.svg'), 'base64');
  const logo = html`<img src="data:image/svg+xml;base64,${drawing}">`;
  const app = html`<div class="app">${logo}青梧学堂</div>`;
  // The highlighted button comes last. Without `other` no second button is built, and `flex: 1`
  // stretches the one that is left over the whole footer.
  const buttons = (wanted: string, other?: string) =>
    html`<footer>${other && html`<b>${other}</b>`}<b class="here">${wanted}</b></footer>`;
  return {
    'official.jpg': html`
      <div class="bar">官网 /download/android/</div>${app}<p class="centred">安卓版 · 核对名称和版本</p>${buttons('下载安装包')}`,
    'files.jpg': html`<h1>下载</h1><p>今天</p><div class="row here">${logo}<b>青梧学堂.apk</b><span>›</span></div>`,
    'allow.jpg': html`
      <h1>安装未知应用</h1><p>浏览器</p>
      <div class="row here"><b>允许来自此来源</b><span class="switch"></span></div><p>装好以后可以再关上。</p>`,
    'install.jpg': html`${app}<p class="centred">要安装此应用吗？</p>${buttons('安装', '取消')}`,
    'redmi-update.jpg': html`
      ${app}<h1>安全检测</h1><p>未查询到备案信息，请核对安装包的来源。</p><b>☑ 我已知晓</b>${buttons('继续更新', '取消')}`,
    'done.jpg': html`${app}<p class="centred">✓ 安装成功</p>${buttons('打开', '完成')}`,
    'welcome.jpg': html`<img class="whole" src="${welcome}">`,
  };
};

/** Returns the pictures as data addresses, by file name. */
export const makeInstallPictures = async (page: Page, screens: Screens, folder: string) => {
  const made: Record<string, string> = {};
  // The height matches the 640px of `body` in `style`, so footers land at the bottom edge. The
  // page may arrive with another size: the film leaves it at 720 by 1220.
  await page.setViewportSize({ width: 360, height: 640 });
  for (const [file, sketch] of Object.entries(sketches(screens))) {
    await page.setContent(markupText(sketch));
    // `setContent` replaces the whole document, so the sheet has to be added again for each
    // sketch.
    await page.addStyleTag({ content: style });
    // Playwright takes the format from the extension, and `quality` is only allowed for JPEG, so
    // the names in `sketches` must end in `.jpg`.
    const picture = await page.screenshot({ path: join(folder, file), quality: 75 });
    made[file] = `data:image/jpeg;base64,${picture.toString('base64')}`;
  }
  return made;
};
