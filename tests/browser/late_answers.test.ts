// Answers come in any order. One that comes late undoes nothing that the learner has done meanwhile.

import { expect } from 'vitest';
import { postNotice } from '../../server/onboarding/help_desk';
import type { RunningServer } from '../../server/start';
import { knownDevice, member, press, registerMember } from './support/accounts';
import { signIn, test, visit, type Device } from './support/harness';
import { openCentre } from './support/personal_centre';
import { countOf, redraw, textOf } from './support/screen';

const comeBack = (device: Device) => device.evaluate(() => void document.dispatchEvent(new Event('visibilitychange')));

const rename = async (device: Device, name: string) => {
  await device.click('[data-personal-appearance]');
  await device.fill('[data-appearance-form] [name=name]', name);
  await press(device, '保存修改');
  await textOf(device, '[data-personal-appearance] strong').toBe(name);
};

interface Deed {
  late: string;
  open?: (device: Device, server: RunningServer) => Promise<unknown>;
  /** Sends the request that is answered late. */
  ask: (device: Device) => Promise<unknown>;
  /** What the learner does meanwhile, until it shows. */
  act: (device: Device) => Promise<unknown>;
  /** Fails if that was undone. */
  stays: (device: Device) => Promise<unknown>;
}

const deeds: Record<string, Deed> = {
  'a word that was deleted after another one': {
    late: '/api/word-cards/delete',
    open: async (phone) => {
      await visit(phone, 'review');
      await phone.click('#lm-review-word-cards summary');
    },
    ask: (phone) => phone.locator('[data-action=deleteWordCard]').nth(0).click(),
    act: async (phone) => {
      await phone.locator('[data-action=deleteWordCard]').nth(1).click();
      await countOf(phone, '.vw-card').toBe(4);
    },
    stays: (phone) => countOf(phone, '.vw-card').toBe(4),
  },
  'a question to the support': {
    late: 'GET /api/support/messages',
    open: async (phone) => {
      await visit(phone, 'inbox');
      // The browser asks only once at a time for the same address.
      await phone.waitForLoadState('networkidle');
    },
    ask: (phone) => phone.click('[data-inbox-mode=support]'),
    act: async (phone) => {
      await phone.fill('#supportSubject', '字幕');
      await phone.fill('#supportBody', '慢了半秒');
      await press(phone, '提交给管理员');
      await textOf(phone, '.support-thread').toContain('慢了半秒');
    },
    stays: async (phone) => {
      await redraw(phone);
      expect(await phone.locator('.support-thread').count()).toBe(1);
    },
  },
  'a message that was marked as read': {
    late: 'GET /api/notifications',
    open: async (phone, server) => {
      postNotice(server.store, { title: '新一集', body: '来听' });
      await visit(phone, 'home');
      await phone.waitForSelector('.v3-header-messages.has-unread');
    },
    ask: (phone) => phone.click('.v3-header-messages'),
    act: async (phone) => {
      await press(phone, '标为已读');
      await countOf(phone, '.has-unread').toBe(0);
    },
    stays: async (phone) => {
      await redraw(phone);
      expect(await phone.locator('.has-unread, .is-unread').count()).toBe(0);
    },
  },
  'an open menu of the play queue': {
    late: 'GET /api/learning/playlist',
    ask: (phone) => visit(phone, 'learning'),
    act: async (phone) => {
      await phone.click('.v3-playlist-mode > summary');
      await phone.waitForFunction(() => history.state?.quillonCovers === 1);
    },
    stays: async (phone) => {
      // From the menu's button, which still has the focus, to the second choice.
      for (const key of ['Tab', 'Tab', 'Enter']) await phone.keyboard.press(key);
      await countOf(phone, '[aria-label="播放模式，当前随机播放"]').toBe(1);
    },
  },
  'a name that was typed and not saved': {
    late: 'GET /api/v3/learner-profile',
    open: openCentre,
    ask: comeBack,
    act: async (phone) => {
      await phone.click('[data-personal-appearance]');
      await phone.fill('[data-appearance-form] [name=name]', '小满');
    },
    stays: async (phone) => {
      await press(phone, '关闭个人资料');
      await redraw(phone);
      await phone.click('[data-personal-appearance]');
      expect(await phone.inputValue('[data-appearance-form] [name=name]')).toBe('小满');
    },
  },
  'a profile that was saved': {
    late: 'GET /api/v3/learner-profile',
    open: openCentre,
    ask: comeBack,
    act: (phone) => rename(phone, '小满'),
    stays: async (phone) => {
      await redraw(phone);
      // A save that names an older revision is refused.
      await rename(phone, '大满');
    },
  },
  'the entry to the check-in': {
    late: '/api/membership/status',
    open: async (phone, server) => {
      await registerMember(server, ['Phone']);
      await signIn(phone, member);
      await visit(phone, 'checkin');
      await phone.waitForSelector('[data-qw=confirm-join]');
    },
    ask: comeBack,
    act: async (phone) => {
      await press(phone, '同意规则并参加');
      await textOf(phone, '.qw-checkin-action').toContain('已参加活动');
    },
    stays: async (phone) => expect(await phone.innerText('.qw-checkin-action')).toContain('已参加活动'),
  },
};

test.for(Object.entries(deeds))('%s outlasts a late answer', async ([, deed], { openDevice, server }) => {
  const phone = await openDevice({ signedIn: true, storage: knownDevice });
  await deed.open?.(phone, server);
  const answer = server.switches.hold(deed.late);
  await deed.ask(phone);
  await answer.arrived;
  await deed.act(phone);
  const [path] = deed.late.split(' ').slice(-1);
  const received = phone.waitForResponse(`**${path}*`);
  answer.release();
  await (await received).finished();
  // By the time a later answer has been read, this one has been taken in.
  await phone.evaluate(() => fetch('/api/support/config').then((reply) => reply.text()));
  await deed.stays(phone);
});
