// The tour's silent welcome film: a line and a screen, six times over.

import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { html, markupText } from '../../src/core/markup';
import type { ScreenName, Screens } from './screens';

/**
 * Makes a film out of stills. Each scene is rendered in the browser as one tall PNG named by its
 * index, and a single ffmpeg run glides, overlays and crossfades them through a filter graph whose
 * labels carry the same index. Six scenes of 3.4 seconds with five overlaps of 0.5 make 17.9
 * seconds.
 */
const size = { width: 720, height: 900 };
const SCENE_SECONDS = 3.4;
const FADE_SECONDS = 0.5;

const scenes: [screen: ScreenName, title: string, line: string][] = [
  ['home', '用真实的节目学英语', '每天一期，从听得懂的地方开始'],
  ['library', '挑你喜欢的', '新闻、科学、故事，还有慢速英语'],
  ['wordCard', '生词，双击就懂', '听发音，连同原句一起收藏'],
  ['read', '跟着原声开口', '录下来，听一听，看看得了几分'],
  ['checkin', '每天十分钟', '学一点，记一天，慢慢变多'],
  ['welcome', '把学堂装进手机', '安卓下载安装，iPhone 添加到主屏幕'],
];

const style = `
  body { margin: 0; overflow: hidden; background: #e3ece4; color: #22343b; text-align: center;
    font: 28px/1.5 'Noto Sans CJK SC', sans-serif; }
  h1 { margin: 48px 0 4px; font-size: 52px; line-height: 1.3; }
  p { margin: 0 0 32px; color: #4c5f63; }
  img { width: 480px; border: 10px solid #22343b; border-radius: 48px; }
`;

/** The picture glides up while a scene is shown, so that the lower half of the screen is seen too. */
const GLIDE = 320;

export const makeWelcomeFilm = async (
  page: Page,
  screens: Screens,
  workFolder: string,
  target: { video: string; poster: string },
) => {
  await page.setViewportSize({ ...size, height: size.height + GLIDE });
  for (const [index, [screen, title, line]] of scenes.entries()) {
    await page.setContent(markupText(html`<h1>${title}</h1><p>${line}</p><img src="${screens[screen]}">`));
    await page.addStyleTag({ content: style });
    await page.screenshot({ path: join(workFolder, `${index}.png`) });
    if (index === 0) await page.screenshot({ path: target.poster, quality: 75, clip: { x: 0, y: 0, ...size } });
  }

  const heading = 180;
  // The top edge of the crop at time `t`: 0 until 1.2 s, then eased by a cosine to 320 at 2.6 s,
  // where it stays. At 1.9 s it is 160.
  const glide = `${GLIDE}*(1-cos(PI*clip((t-1.2)/1.4,0,1)))/2`;
  // The top 180 rows are cut out and laid over the moving part, so the words stand still while the
  // screen glides beneath them. The quotes keep the commas in `glide` from ending the filter.
  const shots = scenes.map(
    (_, index) =>
      `[${index}]split[head${index}][body${index}];[head${index}]crop=iw:${heading}:0:0[words${index}];` +
      `[body${index}]crop=iw:${size.height}:0:'${glide}'[moved${index}];` +
      `[moved${index}][words${index}]overlay,fps=25[scene${index}]`,
  );
  const fades = scenes.slice(1).map((_, before) => {
    // Each fade overlaps the film so far by half a second, so the offsets grow by 2.9: 2.9, 5.8
    // and so on.
    const offset = (before + 1) * (SCENE_SECONDS - FADE_SECONDS);
    const sofar = before === 0 ? 'scene0' : `film${before}`;
    return `[${sofar}][scene${before + 1}]xfade=duration=${FADE_SECONDS}:offset=${offset}[film${before + 1}]`;
  });
  const colours = `[film${scenes.length - 1}]scale=out_color_matrix=bt709,format=yuv420p`;
  const options = [
    '-v error -y',
    ...scenes.map((_, index) => `-loop 1 -t ${SCENE_SECONDS} -i ${index}.png`),
    `-filter_complex ${[...shots, ...fades, colours].join(';')}`,
    '-c:v libx264 -profile:v main -crf 30 -colorspace bt709 -color_primaries bt709 -color_trc iec61966-2-1',
    '-movflags +faststart',
  ];
  // The options are split at spaces, so none may contain one; the video's path is passed
  // separately and may. The PNG names are relative to `cwd`.
  execFileSync('ffmpeg', [...options.join(' ').split(' '), target.video], { cwd: workFolder });
};
