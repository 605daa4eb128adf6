// Decides between an edit that was made here and what the server has: which of them stands, or that the learner is asked.

import { DAY } from '../../core/values/beijing_days';
import { createOperationId } from '../../core/values/ids';
import { asNumber, asRecord } from '../../core/values/outside';
import { inOneOrder, sortedText } from '../../core/values/sorted_text';
import { hasText, keysAmong, type JournalCache } from './journal_cache';
import { readJournalKey, type JournalField, type JournalOp, type JournalSyncReply } from './journal_rules';

const agree = (op: JournalOp, field: JournalField): boolean => sortedText(field.value) === sortedText(op.value);

const isNext = (op: JournalOp, field: JournalField): boolean => field.revision === op.base + 1;

/** A repeated edit is refused if the server has it already. Its field shows that. */
const wasTaken = (op: JournalOp, { fields, accepted }: JournalSyncReply): boolean => {
  const field = fields[op.key];
  return accepted.includes(op.id) || (!!field && isNext(op, field) && agree(op, field));
};

/** What the learner wrote or chose, without what practice notes by itself: when, how well, and when next. */
const choiceIn = (value: unknown): string =>
  JSON.stringify(inOneOrder(value), (name, member: unknown) =>
    /^(at|attemptIds?|.+At|interval|memory|unfamiliar)$/.test(name) ? undefined : member,
  );

/** The device did not know the account's record when the edit was made, as after a reload (`mostUrgentFields`). */
const wasMadeAnew = ({ base }: JournalOp): boolean => base === 0;

/** A note that only practice has written, of which this device knew nothing. */
const isUnknownMark = (op: JournalOp, field: JournalField): boolean =>
  wasMadeAnew(op) && readJournalKey(op.key)?.kind === 'word-note' && !hasText(field.value);

/** Nobody can choose between two schedules, and whoever practises on two devices would be asked about each word. */
const leavesNoChoice = (op: JournalOp, field: JournalField): boolean =>
  isUnknownMark(op, field) ||
  readJournalKey(op.key)?.kind === 'word-practice' ||
  choiceIn(op.value) === choiceIn(field.value);

const practisedAt = (value: unknown): number => {
  const { memory, lastAt, dueAt, interval } = asRecord(value);
  return asNumber(asRecord(memory).lastAt ?? lastAt, asNumber(dueAt) - asNumber(interval) * DAY);
};

const answersIn = (value: unknown): number => {
  const { memory, attempts } = asRecord(value);
  return asNumber(asRecord(memory).attempts ?? attempts);
};

/** What was practised later stands, unless the word's memory was only begun anew. */
const standsAgainst = (op: JournalOp, field: JournalField): boolean => {
  const isBegunAnew = wasMadeAnew(op) && answersIn(op.value) < answersIn(field.value);
  const isLater = practisedAt(op.value) > practisedAt(field.value);
  return isUnknownMark(op, field) || (isLater && !isBegunAnew);
};

/** Undefined when the reply accepts an edit without showing its field, since the edit would then just vanish. */
export const applyReply = (
  cache: JournalCache,
  sent: JournalOp[],
  reply: JournalSyncReply,
): JournalCache | undefined => {
  const { fields } = reply;
  const pending = { ...cache.pending };
  const taken = sent.filter((op) => wasTaken(op, reply));
  for (const op of taken) {
    const field = fields[op.key];
    if (!field) return undefined;
    const latest = pending[op.key];
    if (!latest || latest.id === op.id) delete pending[op.key];
    else {
      // A later edit continues the accepted one, and collides only with what another device has written since.
      const base = isNext(op, field) || agree(op, field) ? field.revision : latest.base;
      pending[op.key] = { ...latest, base, after: undefined };
    }
  }
  const refused = reply.conflicts.filter((key) => !taken.some((op) => op.key === key));
  const contested = keysAmong(pending, [...cache.conflicts, ...refused]).filter((key) => {
    const [op, field] = [pending[key]!, fields[key]];
    if (!field || !leavesNoChoice(op, field)) return true;
    if (standsAgainst(op, field))
      pending[key] = { ...op, base: field.revision, id: createOperationId(), after: undefined };
    else delete pending[key];
    return false;
  });
  return { fields, pending, conflicts: contested };
};
