// Shows whether the learner's records have reached the account, and asks about records that two devices have changed.

import { journalStatusTexts } from '../../accounts/journal/journal_client';
import { classes, html, type Markup } from '../../core/markup';
import type { VocabularyData } from '../collection';
import { action, fold, link } from '../pieces';
import { conflictCards, type ConflictWords } from './conflict_cards';
import { request, type PageCommands } from './page_state';

const conflictWords: ConflictWords = {
  heading: '有两份不同记录，选择保留版本',
  remote: '另一端',
  keepLocal: '保留本机',
  takeRemote: '使用另一端',
  refusal: '本机存储不可用，两份记录均已保留。',
};

export const syncBox = (data: VocabularyData): Markup => {
  const { storageMode, conflicts, cardsFailed, loading: disabled } = data;
  // The conflict's own card, below, says more than the status, which leads here from other pages.
  const isAsked = conflicts.length > 0 && data.status === journalStatusTexts.conflict;
  // The journal's status says nothing about the cards.
  const isSilent = isAsked || data.status === journalStatusTexts.synced;
  const status = cardsFailed && isSilent ? '词本暂时未同步' : data.status;
  const deviceOnly = storageMode === 'device';
  const nothingWaits = status === journalStatusTexts.synced;
  const synced = nothingWaits && conflicts.length === 0;
  const help = deviceOnly
    ? html`<p>目前记录仅保存在此手机，尚未接通云同步。</p>`
    : html`
      <p>单词收藏、学习设置和已提交的练习记录会自动同步到当前账号与学习者。换设备时可读取已同步记录；断网后会暂存在本机，联网再同步。录音文件不会随此功能上传。</p>
      ${action('sync', '检查同步', { ...link, disabled })}`;
  const standing = html`
    <p role="status" data-vw-status>${deviceOnly && nothingWaits ? '已保存到此手机' : status}</p>
    ${(deviceOnly ? cardsFailed : !synced) && action('sync', '重试同步', { disabled })}`;
  return html`
    <div class="${classes('vw-sync', synced && 'is-quiet')}">
      ${(cardsFailed || !isAsked) && standing}
      ${fold('学习记录如何保存？', help)}
      ${conflictCards(conflicts, conflictWords)}
    </div>`;
};

export const syncCommands: PageCommands = {
  sync: (page) => request(page, page.options.refresh),
};
