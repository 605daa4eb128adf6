// The user manual, and the pages of the official site to which the tour leads, for a deployment without such a site.

import { fileURLToPath } from 'node:url';
import { html, markupText } from '../../src/core/markup';
import { ANDROID_DOWNLOAD_PATH, androidGuidePDF, APPLE_MANUAL_PATH } from '../../src/onboarding/tour/addresses';
import { sendFile } from '../core/files';
import { requireSession } from '../core/guard';
import type { RouteFamily } from '../core/services';

export const guideFolder = fileURLToPath(new URL('guides', import.meta.url));
export const guideFiles = { manual: 'manual.pdf', apple: 'iphone-ipad-quick-start.pdf' };

const downloadPage = html`<!doctype html>
  <html lang="zh-CN">
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width, initial-scale=1">
  <title>青梧学堂 · 安卓下载</title>
  <body style="max-width: 30em; margin: 15vh auto; padding: 0 24px; font: 16px/1.8 sans-serif">
    <h1>青梧学堂安卓版</h1>
    <p>这台学习服务器没有提供安装包。在手机浏览器里可以直接学习，需要安装包请联系管理员。</p>
    <p><a href="/#home">回到青梧学堂</a></p>
    <p><a href="/${androidGuidePDF}">安卓安装图文手册 · PDF</a></p>`;

export const guideRoutes: RouteFamily = (app, services) => {
  // The page asks for the manual at an address relative to its own.
  for (const base of ['/', '/study/']) {
    app.get(`${base}api/manual/current`, (request, reply) => {
      requireSession(services, request);
      return sendFile(reply, guideFolder, guideFiles.manual, 'private');
    });
  }
  app.get(APPLE_MANUAL_PATH, (_request, reply) => sendFile(reply, guideFolder, guideFiles.apple, 'revalidated'));
  app.get(ANDROID_DOWNLOAD_PATH, (_request, reply) =>
    reply.type('text/html; charset=utf-8').send(markupText(downloadPage)),
  );
};
