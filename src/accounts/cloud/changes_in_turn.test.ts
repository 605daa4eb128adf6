// Each entry of a record is changed in turn: only where its latest version has arrived. So nobody is asked about it, and
// the last change stands.

import { expect } from 'vitest';
import { emptyStorage, OFFER, openDevice } from '../../../server/accounts/test_devices';
import { test } from '../../../server/test_client';
import { asIds, asRecord, parseJson } from '../../core/values/outside';
import { documentId } from './cloud_keys';
import { hasUnsentWork, syncCloudLearningBrowser, type CloudConnection } from './cloud_sync';
import { conflictRecordKey } from './shared_versions';

/**
 * The two kinds stand for two shapes of entries: ids in a list, and values under a key.
 */
const [LIST, STUDY] = ['bcnBedtimeV1', 'bcnCourseStudyV1'];

const note = (text: string) => ({ thinking: { 0: text } });

test('a note that was deleted and an answer that was changed on one device stay so, whatever another does besides', async ({
  server,
}) => {
  const [phone, tablet] = [await openDevice(server), await openDevice(server)];
  // The same practice event lies on both devices from the start, and the last comparison expects
  // it once, so merging must not double it.
  const heard = { practiceEvents: [{ kind: 'replay', cueKey: 'k1' }] };
  phone.save(STUDY, heard);
  tablet.save(STUDY, { choiceAnswers: { q1: { selected: 1 } }, cueNotes: { k1: { text: 'old' } }, ...heard });
  // The phone needs its second turn, because the tablet's answer and cue note reach the cloud only
  // after the phone's first.
  expect([await phone.sync(), await tablet.sync(), await phone.sync()]).toEqual(['synced', 'synced', 'synced']);
  expect([phone.hasUnsentWork(), tablet.hasUnsentWork()]).toEqual([false, false]);
  const newer = { choiceAnswers: { q1: { selected: 2 } }, cueNotes: {}, ...heard };
  phone.save(STUDY, newer);
  // The tablet has not synchronised since the phone's change, so it saves answer 1 and the old cue
  // note again beside its new thought. These are leftovers and must not undo the phone's answer 2
  // or its removal of k1.
  tablet.save(STUDY, { ...asRecord(tablet.read(STUDY)), ...note('new') });
  expect([await phone.sync(), await tablet.sync(), await phone.sync()]).toEqual(['synced', 'synced', 'synced']);
  for (const device of [phone, tablet]) expect(device.read(STUDY)).toEqual({ ...newer, ...note('new') });
});

test('a favourite that another device has removed and put back stays, also after a lost answer', async ({ server }) => {
  const [phone, tablet] = [await openDevice(server), await openDevice(server)];
  phone.save(LIST, { saved: ['a'] });
  expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', 'synced']);
  tablet.save(LIST, { saved: [] });
  await tablet.sync();
  // The phone has not yet heard of the removal, so its 'a' is the old entry and only 'b' is a
  // change. The tablet later puts 'a' back without having seen 'b'. Both must remain, and the
  // comparison below also fixes their order.
  phone.save(LIST, { saved: ['a', 'b'] });
  await phone.loseAnswer(OFFER, 1);
  tablet.save(LIST, { saved: ['a'] });
  expect([await tablet.sync(), await phone.sync()]).toEqual(['synced', 'synced']);
  for (const device of [phone, tablet]) expect(device.read(LIST)).toEqual({ saved: ['b', 'a'] });
});

test('an emoji that one device has changed reaches the others, also beside a change of theirs', async ({ server }) => {
  const [phone, tablet] = [await openDevice(server), await openDevice(server)];
  phone.save(STUDY, note('很难 😭'));
  expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', 'synced']);
  // Both emojis begin with the same UTF-16 unit, D83D, and differ only in the second, DE2D against
  // DE00. A mark made from the first unit alone would find nothing to send, which is why unsent
  // work is checked before the synchronisation.
  phone.save(STUDY, note('很难 😀'));
  expect([phone.hasUnsentWork(), await phone.sync()]).toEqual([true, 'synced']);
  tablet.save(STUDY, { ...note('很难 😭'), answers: { q1: 'of the tablet' } });
  expect([await tablet.sync(), await phone.sync()]).toEqual(['synced', 'synced']);
  for (const device of [phone, tablet]) {
    expect(device.read(STUDY)).toEqual({ ...note('很难 😀'), answers: { q1: 'of the tablet' } });
  }
});

test.for([
  ['thought', '85.347001114', '5fclsk 3tr3qt'],
  ['thought 😭', '88.1014095995', '1iyl2cv 3tr3qt'],
])('what an older script has noted still counts: %s', async ([thought, mark, marks], { server }) => {
  const [phone, tablet] = [await openDevice(server), await openDevice(server)];
  const work = { thinking: { 0: thought }, dictation: { d1: { text: 'heard', submitted: true } } };
  // The document goes straight into the cloud, so neither device gets marks from a synchronisation
  // of its own. It has to stand under the id made from its address, since reading a set drops
  // those that do not.
  const document = { kind: STUDY, scope: 'owner', tail: JSON.stringify(['self', 'c1', '', false]), value: work };
  const id = documentId(document);
  await phone.api(`${OFFER.slice(5)}?account=${phone.account}`, { documents: { [id]: document } });
  for (const { account, storage, save } of [phone, tablet]) {
    save(STUDY, work);
    // Written by hand, these two records make each device look as if it had already met the cloud
    // with this very work.
    storage.setItem(conflictRecordKey(account, 'shared'), JSON.stringify({ [id]: mark }));
    storage.setItem(conflictRecordKey(account, 'entries'), JSON.stringify({ [id]: marks }));
  }
  expect([phone.hasUnsentWork(), tablet.hasUnsentWork()]).toEqual([false, false]);
  // A removed thought leaves nothing in the record, so only the marks noted earlier can tell it
  // from a thought that never arrived.
  phone.save(STUDY, { ...work, thinking: {} });
  const newer = { d1: { text: 'heard again', submitted: true } };
  tablet.save(STUDY, { ...work, dictation: newer });
  expect([await phone.sync(), await tablet.sync(), await phone.sync()]).toEqual(['synced', 'synced', 'synced']);
  for (const device of [phone, tablet]) expect(device.read(STUDY)).toEqual({ thinking: {}, dictation: newer });
});

test('a device that last met the cloud with an older script takes a changed emoji, and does not bring the old one back', async ({
  server,
}) => {
  const [phone, tablet] = [await openDevice(server), await openDevice(server)];
  phone.save(STUDY, { ...note('很难 😭'), updatedAt: '2026-01-01T00:00:00Z' });
  expect([await phone.sync(), await tablet.sync()]).toEqual(['synced', 'synced']);
  for (const name of ['shared', 'entries']) {
    const key = conflictRecordKey(tablet.account, name);
    // Only the tablet loses the part of each mark from the plus sign on. The assertion on the
    // stored text holds because the synchronisation above has written both records.
    tablet.storage.setItem(key, tablet.storage.getItem(key)!.replace(/\+\w+/g, ''));
  }
  const newer = { ...note('很难 😀'), updatedAt: '2026-01-02T00:00:00Z' };
  phone.save(STUDY, newer);
  // The tablet's second turn would send the old emoji if it still took it for a change, and the
  // phone's last turn would then receive it.
  for (const device of [phone, tablet, tablet, phone]) expect(await device.sync()).toBe('synced');
  for (const device of [phone, tablet]) expect(device.read(STUDY)).toEqual(newer);
});

const lists = ['saved', 'queue'];
const lessonEntries: Record<string, (step: number) => unknown> = {
  answers: (step) => `answer ${step}`,
  // Steps 3 and 5 write the same value here, so a later change can bring back an earlier version
  // of the entry.
  dictation: (step) => ({ text: 'the same words', submitted: step % 2 === 0 }),
  cueNotes: (step) => ({ text: `note ${step}`, updatedAt: `${step}` }),
  choiceAnswers: (step) => ({ selected: step, correct: false }),
};
const fields = [...lists, ...Object.keys(lessonEntries)];
/**
 * Six fields with two ids each give twelve places. The position in this array is also the index
 * into the step counts kept for each device and for the cloud.
 */
const places = fields.flatMap((field) => ['a', 'b'].map((id) => [field, id] as const));

/** Much faster than one that has a server. */
const openInMemory = (api: CloudConnection['api']) => {
  const connection = { api, storage: emptyStorage(), account: 'u1', learners: [], isCurrent: () => true };
  const lesson = `${STUDY}:${encodeURIComponent('["u1","self","c1"]')}`;
  const keyOf = (field: string) => (lists.includes(field) ? `${LIST}:u1` : lesson);
  const recordWith = (field: string) => asRecord(parseJson(connection.storage.getItem(keyOf(field))));
  return {
    /** The step of the latest change of each entry that has arrived here. */
    known: places.map(() => 0),
    /** What is changed comes first, so that the devices have their fields in different orders. */
    change: ([field, id]: (typeof places)[0], step: number, isRemoved: boolean) => {
      const { [field]: before, ...others } = recordWith(field);
      const { [id]: _, ...rest } = asRecord(before);
      const list = asIds(before).filter((other) => other !== id);
      // The entry is taken out first and then put in front: changing 'a' in ['b', 'a'] gives ['a',
      // 'b'], and removing it gives ['b'].
      const [withIt, without] = lists.includes(field)
        ? [[id, ...list], list]
        : [{ [id]: lessonEntries[field]?.(step), ...rest }, rest];
      const changed = { [field]: isRemoved ? without : withIt, ...others };
      connection.storage.setItem(keyOf(field), JSON.stringify(changed));
    },
    shown: () =>
      fields.map((field) => {
        const entries = recordWith(field)[field];
        // Lists are sorted because their order may differ between devices. For records the
        // comparison ignores the order of keys anyway.
        return lists.includes(field) ? asIds(entries).sort() : asRecord(entries);
      }),
    sync: () => syncCloudLearningBrowser(connection),
    hasUnsentWork: () => hasUnsentWork(connection),
  };
};

test('the last change or removal of an entry stands on all devices, whatever else they have changed', async () => {
  let dice = 1;
  const below = (limit: number) => {
    // A fixed start makes every run draw the same numbers, so a failure can be repeated. The
    // unsigned shift keeps the value from 0 up to 2 ** 32, and the result below the limit. The
    // first draw is 1015568748, about 0.236 of the range, so the first round has two devices.
    dice = (Math.imul(dice, 1664525) + 1013904223) >>> 0;
    return Math.floor((dice / 2 ** 32) * limit);
  };
  for (let round = 0; round < 60; round += 1) {
    let documents: unknown = {};
    const api = async (path: string, body?: object) => {
      // An offer replaces the whole set, so whatever a device fails to merge in beforehand is
      // lost. The trip through JSON keeps devices from sharing objects with the cloud.
      if (body && 'documents' in body) documents = parseJson(JSON.stringify(body.documents));
      return path.includes('cloud/browser') ? { documents } : { enabled: true, state: 'synced' };
    };
    const devices = Array.from({ length: 2 + below(2) }, () => openInMemory(api));
    const inCloud = places.map(() => 0);
    const synchronise = async (device: (typeof devices)[0]) => {
      expect(await device.sync()).toMatchObject({ state: 'synced', browserConflicts: [] });
      for (const [index, step] of device.known.entries()) {
        // Afterwards both sides know the later step: a device at 7 and a cloud at 4 both end at 7.
        inCloud[index] = device.known[index] = Math.max(inCloud[index]!, step);
      }
    };
    /** Every change is made here, too. */
    const latest = openInMemory(api);
    for (let step = 1; step < 50; step += 1) {
      const device = devices[below(devices.length)]!;
      const index = below(places.length);
      const place = places[index]!;
      // About one step in four synchronises. Otherwise a change is made only if the device knows
      // the entry's latest version, and the step passes unused if not. Without that condition two
      // devices could change one entry independently, and no last change would be defined.
      if (below(4) === 0) await synchronise(device);
      else if (device.known[index] === latest.known[index]) {
        const isRemoved = below(3) === 0;
        for (const one of [device, latest]) {
          one.change(place, step, isRemoved);
          one.known[index] = step;
        }
      }
    }
    // The first pass gathers all changes in the cloud, and the second takes them to devices that
    // had their turn before the others had sent theirs.
    for (const device of [...devices, ...devices]) await synchronise(device);
    for (const device of devices) {
      expect([device.hasUnsentWork(), device.shown()]).toEqual([false, latest.shown()]);
    }
  }
});
