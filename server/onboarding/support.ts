// The support configuration, which every visitor may read.

import type { RouteFamily } from '../core/services';

export const supportRoutes: RouteFamily = (app, { developmentLogin }) => {
  app.get('/api/support/config', () => ({
    wechatId: process.env.SUPPORT_WECHAT_ID ?? '',
    wechatQr: process.env.SUPPORT_WECHAT_QR ?? '',
    supportContact: process.env.SUPPORT_CONTACT ?? '如需帮助，请联系这台学习服务器的管理员。',
    storageMode: 'server',
    // Then the greeting offers no city to choose.
    weather: false,
    developmentLogin: { enabled: developmentLogin !== null, ...developmentLogin },
  }));

  // The dialog asks for this file when the configuration names no QR code. An empty answer keeps that from looking like
  // a fault.
  app.get('/assets/support/wechat-qr.png', (_request, reply) => reply.code(204).send());
};
