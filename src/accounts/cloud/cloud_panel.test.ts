// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';
import { findAll, partOf } from '../../core/elements';
import { elementFrom } from '../../core/markup';
import { asRecord, type JsonRecord } from '../../core/values/outside';
import { mountCloudSync } from './cloud_panel';
import { cloudStatusText, cloudSyncView, conflictView } from './cloud_panel_view';
import type { BrowserConflict, CloudSyncStatus } from './cloud_sync';

/**
 * A document of lesson work; of its value, the panel's view reads only `updatedAt`.
 */
const lesson = (value: object) => ({ kind: 'qlwLessonWorkV1', scope: 'owner', tail: 'c1', value });
/**
 * Each clash is a pair of this device's entry and the cloud's. Only `mine` has a time, so the
 * cloud's lines must end without one.
 */
const conflict: BrowserConflict = {
  mine: lesson({ updatedAt: '2026-03-01T08:05:00Z' }),
  theirs: lesson({}),
  clashes: [
    ['half', { text: 'half a note' }],
    ['one', 'another'],
  ],
  cloud: { account: 'u1', learners: [], sourceAccounts: {} },
};

// Each row fulfils several conditions at once, so it is the order of the checks that is tested.
// With `restored: 1` and an open conflict, the compact text asks for reopening, while the full
// text puts the question first. In the last row the empty name among the choosers must leave no
// trace in the sentence.
test.for([
  [{ state: 'synced' }, '仅保存在本机', '学习记录保存在此设备'],
  [{ enabled: true, state: 'synced', restored: 1, browserConflicts: [conflict] }, '记录已取回', '有两份不同'],
  [{ enabled: true, state: 'conflict', reloadRequired: true }, '记录已取回', '已取回你选择的记录'],
  [{ enabled: true, state: 'deleted', error: 'SYNC_UNAVAILABLE' }, '云端记录已删除', '云端学习数据已删除'],
  [{ enabled: true, state: 'idle', error: 'SYNC_UNAVAILABLE' }, '有记录未同步', '尚有记录未同步'],
  [{ enabled: true, state: 'synced', hasUnsentWork: true }, '有记录未同步', '尚有记录未同步'],
  [
    { enabled: true, state: 'synced', hasUnsentWork: true, choosers: ['', '朵朵'] },
    '有记录未同步',
    '请在朵朵的个人中心',
  ],
] satisfies [CloudSyncStatus, string, string][])(
  'of all that holds for %j the most pressing is told',
  ([status, compact, full]) => {
    expect(cloudStatusText(status, { compact: true })).toContain(compact);
    expect(cloudStatusText(status)).toContain(full);
  },
);

// An entry may be a record with a `text` or a bare string, and both are quoted alike. The pattern
// leaves the day and the hour open because they depend on the device's time zone. The slice drops
// the fixed paragraph that follows the version lines.
test('a question shows all that the versions say differently, and when that was', () => {
  const lines = findAll(elementFrom(conflictView({ kind: 'qlwLessonWorkV1', conflict }, 0)), 'p');
  expect(lines.map(({ textContent }) => textContent).slice(0, 4)).toEqual([
    expect.stringMatching(/^本机：“half” · \d+\/\d+ \d\d:05$/),
    '云端：“half a note”',
    expect.stringMatching(/^本机：“one” · /),
    '云端：“another”',
  ]);
});

/**
 * Every request gets the same status, and leaving for the workspace is a stub that returns at
 * once, so the panel can be observed afterwards. Disposing at the end of the test takes the
 * listeners off the shared window.
 */
const mountCompactPanel = (status: JsonRecord) => {
  const root = document.body.appendChild(elementFrom(cloudSyncView({ compact: true })));
  const api = vi.fn(async (_path: string) => status);
  const openWorkspace = vi.fn(async () => {});
  const dispose = mountCloudSync(root, { account: 'u1', api, openWorkspace });
  onTestFinished(dispose);
  return { root, api, openWorkspace, dispose, statusText: () => partOf(root, '[data-cloud-status]').textContent };
};

// The second kind, `constructor`, is a name that every plain object inherits; it must get the
// general label and not the inherited function.
test('the compact panel names the conflicts and leaves the choice to the workspace page', async () => {
  const conflicts = [
    { key: 'a', domain: 'words' },
    { key: 'b', kind: 'constructor' },
  ];
  const { root, api, openWorkspace, statusText } = mountCompactPanel({ enabled: true, state: 'conflict', conflicts });
  await expect
    .poll(() => findAll(root, 'h3').map((title) => title.textContent))
    .toEqual(['收藏单词 · 1', '学习记录 · 2']);
  expect(partOf<HTMLButtonElement>(root, '[data-cloud-sync]').disabled).toBe(true);

  // The saving text is there right after the click, because the work runs synchronously up to its
  // first wait. Since the stub does not leave the page, the panel then redraws from its unchanged
  // status. The single status request proves that the choice itself was not sent from here.
  partOf(root, '[data-cloud-choice=remote]').click();
  expect(statusText()).toBe('正在保存当前学习进度…');
  await expect.poll(statusText).toBe('两份记录有差异 · 请确认保留哪份');
  expect(openWorkspace).toHaveBeenCalledOnce();
  expect(api.mock.calls).toEqual([['/api/v3/cloud/status?account=u1', undefined]]);
});

// The failed second read must change only the line of text: the button from the last good status
// stays visible. The count of two is the read at the start plus the one for `online`; the `focus`
// after disposal adds none.
test('the status is read again when the network returns, until the panel is disposed', async () => {
  const { root, api, dispose, statusText } = mountCompactPanel({ enabled: true, state: 'pending' });
  await expect.poll(() => partOf(root, '[data-cloud-sync]').textContent).toBe('重试同步');
  api.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  window.dispatchEvent(new Event('online'));
  await expect.poll(statusText).toBe('暂时无法确认同步状态，本机记录已保留。');
  expect(partOf(root, '[data-cloud-sync]').hidden).toBe(false);

  dispose();
  window.dispatchEvent(new Event('focus'));
  expect(api).toHaveBeenCalledTimes(2);
});

// Both rows begin with one bedtime record on the device. The pending cloud must receive exactly
// its value `["1"]`, while the deleted one must receive no documents at all.
test.for([
  ['pending', '学习记录已同步。', [['1']]],
  ['deleted', '云端学习数据已删除。', []],
] as const)('a cloud that is %s until it has documents ends with "%s"', async ([state, text, sent]) => {
  localStorage.setItem('bcnBedtimeV1:u1', '["1"]');
  const root = document.body.appendChild(elementFrom(cloudSyncView()));
  let documents: unknown;
  const api = async (path: string, body?: object) => {
    documents = asRecord(body).documents ?? documents;
    // Status requests answer `idle` even in the deleted case, since a status of `deleted` would
    // keep the automatic run from starting. The run learns the real state from its other requests.
    const asked = path.includes('status') ? 'idle' : state;
    return { enabled: true, state: documents ? 'synced' : asked, documents, learners: [] };
  };
  onTestFinished(mountCloudSync(root, { account: 'u1', api, autoStart: true }));
  await expect.poll(() => partOf(root, '[data-cloud-status]').textContent).toBe(text);
  expect(Object.values(asRecord(documents)).map((document) => asRecord(document).value)).toEqual(sent);
});
