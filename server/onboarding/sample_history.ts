// What the sample account has in its check-in calendar and its inbox.

import { beijingDay, DAY } from '../../src/core/values/beijing_days';
import type { Owner } from '../core/records';
import type { Store } from '../core/store';
import { startCampaign } from './checkin';
import { addNotification } from './messages';

/**
 * Counted back from now. The gaps at 9, 5 and 4 show as missed days, and today is left unsigned.
 */
const signedDaysAgo = [12, 11, 10, 8, 7, 6, 3, 2, 1];

export const addSampleCheckinsAndMail = (store: Store, owner: Owner, now: number) => {
  // The largest number, 12, makes the joining day the first signed day, so none lies before the
  // start of the campaign.
  const joinedAt = now - Math.max(...signedDaysAgo) * DAY;
  startCampaign(
    store,
    owner,
    joinedAt,
    signedDaysAgo.map((days) => beijingDay(now - days * DAY)),
  );
  // Read at the moment of joining, so it adds nothing to the unread count.
  const welcome = {
    title: '欢迎来到青梧学堂',
    body: '先做一次测评，或者直接从喜欢的节目开始，都可以。',
    linkUrl: '#library',
    linkLabel: '去资源库看看',
    readAt: new Date(joinedAt).toISOString(),
  };
  addNotification(store, owner, welcome, joinedAt);
};
