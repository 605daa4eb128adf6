// @vitest-environment happy-dom
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { findAll, partOf } from '../../core/elements';
import type { JsonRecord } from '../../core/values/outside';
import type { JsonApi } from '../../core/session/transport';
import { journalKey, type JournalOp } from '../journal/journal_rules';
import { lateReply } from '../test_replies';
import { mountV3Learners } from './learners_space';

/**
 * Has to match the key that the space builds for account 7, the account `openSpace` mounts it
 * with.
 */
const SELECTION_KEY = 'bcnV3Learner:7';
const NOTE = journalKey('vocabulary', 'note', 0);

const learners = [
  { id: 'duo', name: '朵朵', kind: 'child' },
  { id: 'yang', name: '阳阳', kind: 'child' },
];

/**
 * Keyed by the address's path after '/api/v3/'. The body is undefined for a request that only
 * reads.
 */
type Handlers = Record<string, (body: JsonRecord | undefined, learner: string) => object>;

/** One note for each learner, under the server's rule for revisions. */
const createJournal = (notes: Record<string, string>) => {
  // A note given here starts at revision 1. A learner without one counts as revision 0, which a
  // first edit with base 0 matches.
  const stored = new Map(Object.entries(notes).map(([learner, value]) => [learner, { value, revision: 1 }]));
  const journal: Handlers[string] = (body, learner) => {
    const [op] = (body?.operations ?? []) as JournalOp[];
    // With revision 1 stored, an edit of base 1 is taken and becomes revision 2, while one of base
    // 0 is refused and its key returned as a conflict. Only the first operation of a request is
    // looked at.
    const accepted = op && op.base === (stored.get(learner)?.revision ?? 0);
    if (accepted) stored.set(learner, { value: String(op.value), revision: op.base + 1 });
    return {
      fields: stored.has(learner) ? { [NOTE]: stored.get(learner) } : {},
      accepted: accepted ? [op.id] : [],
      conflicts: op && !accepted ? [op.key] : [],
    };
  };
  return { stored, journal };
};

/**
 * Mounts the space for account 7 and waits for its first load. Handlers passed in replace the
 * defaults of the same name.
 */
const openSpace = async (given: Handlers = {}) => {
  const handlers: Handlers = {
    learners: () => ({ learners }),
    journal: createJournal({}).journal,
    'basic-assessment': () => ({ attempts: [] }),
    ...given,
  };
  const api: JsonApi = async (address, body) => {
    // The addresses have no host, so `URL` needs the page's own as a base.
    const { pathname, searchParams } = new URL(address, location.href);
    // The function is async, so a handler that throws becomes a rejected request, like a refusal
    // by the server.
    return handlers[pathname.replace('/api/v3/', '')]!(body as JsonRecord, searchParams.get('learner')!) as JsonRecord;
  };
  const root = document.createElement('div');
  // Mounting returns the function that ends the space, so its listeners do not outlive the test.
  onTestFinished(mountV3Learners(root, { account: '7', courses: [], api }));

  // An action sets `aria-busy` before the click or event returns, so a wait that starts right
  // afterwards cannot end too early.
  const idle = () => expect.poll(() => root.hasAttribute('aria-busy')).toBe(false);
  const field = (selector: string) => partOf<HTMLInputElement>(root, selector);
  // The event must bubble, because the space listens on its root and not on the fields.
  const enter = (selector: string, value: string, type: string) => {
    field(selector).value = value;
    field(selector).dispatchEvent(new Event(type, { bubbles: true }));
  };
  // Takes the first button whose text contains the label, so part of a long label is enough.
  const press = (label: string) =>
    findAll(root, 'button')
      .find((button) => button.textContent.includes(label))!
      .click();
  await idle();
  return {
    root,
    idle,
    field,
    press,
    choose: (learner: string) => enter('[data-learner-select]', learner, 'change'),
    type: (note: string) => enter('[data-learner-note]', note, 'input'),
    note: () => field('[data-learner-note]').value,
  };
};

// The remembered learner is set after the clearing, which would remove it. Tests therefore start
// with 'duo' unless the address names somebody else.
beforeEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
  localStorage.setItem(SELECTION_KEY, 'duo');
  history.replaceState(null, '', '/');
});

// The address wins over the remembered 'duo'. An unknown learner in it selects nobody and does not
// fall back to 'duo'.
test.for([
  ['/', '朵朵的学习空间'],
  ['/?learner=yang', '阳阳的学习空间'],
  ['/?learner=stranger', '添加或选择档案后开始测评。'],
] as const)('at %s the screen shows %s', async ([address, text]) => {
  history.replaceState(null, '', address);
  expect((await openSpace()).root.textContent).toContain(text);
});

test('an added learner is selected and remembered; a refusal leaves the form as it is', async () => {
  const add = vi.fn<Handlers[string]>((body) => ({ learner: { ...body, id: 'new' } }));
  // Only the first call is refused. The second reaches the implementation above, which gives the
  // profile its id.
  add.mockRejectedValueOnce(new Error('档案已满'));
  // Listing and adding share one address, and only adding has a body.
  const { root, field, idle } = await openSpace({ learners: (body, id) => (body ? add(body, id) : { learners }) });
  const submit = () => field('form').dispatchEvent(new Event('submit', { bubbles: true }));
  field('[name=name]').value = '小满';
  submit();
  await idle();
  expect(field('[data-learner-status]').textContent).toBe('档案已满');

  submit();
  await idle();
  expect(root.textContent).toMatch(/档案已保存.*小满 · 自己.*小满的学习空间/s);
  expect(localStorage.getItem(SELECTION_KEY)).toBe('new');
});

test("each learner has a note of their own, and the other's never shows", async () => {
  const { stored, journal } = createJournal({ duo: '朵朵写的' });
  const { note, type, press, choose, idle } = await openSpace({ journal });
  expect(note()).toBe('朵朵写的');

  choose('yang');
  // Checked without waiting: selecting draws the screen and binds the other journal before its
  // first request, so the earlier note is gone at once.
  expect(note()).toBe('');
  await idle();
  type('阳阳写的');
  press('保存笔记');
  await idle();
  expect([...stored.values()].map(({ value }) => value)).toEqual(['朵朵写的', '阳阳写的']);
});

test.for([
  ['保留本机并同步', '这台写的'],
  ['采用云端', '那台写的'],
] as const)('after a conflict, "%s" leaves "%s" on both sides', async ([choice, kept]) => {
  const { stored, journal } = createJournal({});
  const { root, note, type, press, idle } = await openSpace({ journal });
  // Written behind the space's back after it has loaded. The device still counts from revision 0,
  // so its edit is refused against revision 1.
  stored.set('duo', { value: '那台写的', revision: 1 });
  type('这台写的');
  press('保存笔记');
  await idle();
  expect(root.textContent).toMatch(/本机：这台写的\s+云端：那台写的/);

  press(choice);
  await expect.poll(() => root.textContent).toContain('已同步到当前账号');
  expect([note(), stored.get('duo')?.value]).toEqual([kept, kept]);
});

test('a note that the device cannot store stays in its box', async () => {
  const { root, note, type, press, idle } = await openSpace();
  const write = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('QuotaExceededError');
  });
  type('唯一的一份');
  // Storing works again before the sync, yet the text was never recorded. The box must keep it
  // although the sync draws the notes anew.
  write.mockRestore();
  expect(root.textContent).toContain('本机保存未完成，请保留文字：本机存储空间不足');

  press('重新同步');
  await idle();
  expect(note()).toBe('唯一的一份');
});

test('an answer is sent once and as its text, and nobody else is selected meanwhile', async () => {
  const question = { id: 'q3', prompt: 'Where do bees live?', options: ['A nest', 'A hive'] };
  const result = { recommendedStage: 'S2', correct: 4, total: 5, confidence: 0.6 };
  // Holds the answer back, so that the next clicks fall into the time when the space is busy.
  const graded = lateReply();
  const answer = vi.fn<Handlers[string]>(() => graded.reply);
  const { root, press, choose, field, idle } = await openSpace({
    'basic-assessment': (body, learner) => {
      // A request without a body asks for the history. With one, 'read' opens the attempt and
      // anything else counts as an answer.
      if (!body) return { attempts: [{ id: 'a1', createdAt: '2026-03-01T08:00:00Z', packVersion: 'v2' }] };
      return body.action === 'read' ? { id: body.attemptId, revision: 4, question } : answer(body, learner);
    },
  });
  press('待继续 · v2');
  await idle();
  press('A hive');
  press('A nest');
  choose('yang');
  expect(field('[data-learner-select]').value).toBe('duo');

  graded.send({ id: 'a1', complete: true, result });
  await idle();
  // The list must have exactly one call, which proves that the second press was dropped. The
  // random `operationId` is not compared.
  expect(answer.mock.calls).toMatchObject([
    [{ attemptId: 'a1', revision: 4, questionId: 'q3', selected: 'A hive' }, 'duo'],
  ]);
  expect(root.textContent).toMatch(/文字理解结果 · S2\s+4 \/ 5 题 · 原算法参考值 0.6（未校准）/);
  press('另开一次测评');
  expect(root.textContent).toContain('进入统一测评');
});
