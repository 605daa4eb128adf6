// A record that two devices have changed differently: what it belongs to, both versions in words, and the choice.

import { journalConflicts } from '../../accounts/journal/journal';
import { readJournalKey } from '../../accounts/journal/journal_rules';
import { fullCourseTitle } from '../../catalogue/cards/course_title';
import { joinMeta } from '../../core/labels';
import { html, type Markup } from '../../core/markup';
import { asNumber, asRecord, asText, hasKey, type JsonRecord } from '../../core/outside';
import { feelings } from '../../study/lesson/experience';
import { LEARNING_METHOD_STEPS } from '../../study/lesson/method_navigator';
import { describe } from '../../vocabulary/page/sync_box';
import { date } from '../../vocabulary/pieces';
import { fitChoices } from '../../vocabulary/workshop/hub';
import { findWordCardById } from '../../words/saved_cards';
import { findReviewCourse } from './review_items';

type Conflict = ReturnType<typeof journalConflicts>[number];

interface RecordKind {
  name: string;
  /** Which record of its kind it is. */
  subject?: (id: string, value: JsonRecord) => string | undefined;
  /** Without it, a version reads as on the word page. */
  version?: (members: JsonRecord, value: unknown) => string;
}

const labelIn = (choices: Record<string, { label: string }>, choice: unknown): string | undefined =>
  hasKey(choices, asText(choice)) ? choices[asText(choice)]?.label : undefined;

const termOf = (cardId: string) => findWordCardById(cardId)?.term;

const sentenceVersion = ({ status, dueAt }: JsonRecord): string => {
  if (status === 'hard') return `没听清，下次复习 ${date(asNumber(dueAt))}`;
  return status === 'understood' ? '已经听懂' : '已取消标记';
};

const recordKinds: Record<string, RecordKind> = {
  note: { name: '课程笔记', version: (_, note) => asText(note) || '笔记已清空' },
  step: {
    name: '学习步骤',
    subject: (id) => labelIn(LEARNING_METHOD_STEPS, id),
    version: (_, completed) => (completed ? '已完成' : '未完成'),
  },
  difficult: { name: '难句', subject: (_, { text }) => asText(text), version: sentenceVersion },
  experience: {
    name: '短体验感受',
    version: ({ feeling, minutes }) => joinMeta([labelIn(feelings, feeling), `${asNumber(minutes)} 分钟`]),
  },
  word: { name: '词卡复习', subject: termOf },
  'word-note': { name: '单词笔记', subject: termOf },
  'word-practice': { name: '单词练习', subject: termOf },
  'word-day': { name: '学词日期', subject: (day) => day, version: ({ at }) => `${date(asNumber(at))} 学过` },
  'word-challenge': {
    name: '单词挑战',
    version: ({ correct, total }) => `答对 ${asNumber(correct)} / ${asNumber(total)} 题`,
  },
  'word-plan': { name: '学词计划' },
  'word-fit': {
    name: '单词难度反馈',
    version: ({ difficulty, at }) => joinMeta([labelIn(fitChoices, difficulty), date(asNumber(at))]),
  },
};

export const conflictTexts = ({ key, local, remote }: Conflict) => {
  const { courseId = '', kind, id = '' } = readJournalKey(key) ?? {};
  const { name, subject, version } = recordKinds[asText(kind)] ?? { name: '' };
  const course = findReviewCourse(courseId);
  const inWords = (value: unknown): string =>
    value === undefined ? '没有这条记录' : (version?.(asRecord(value), value) ?? describe(value));
  return {
    about: joinMeta([name, subject?.(id, asRecord(local)), course && fullCourseTitle(course)]),
    local: inWords(local),
    remote: inWords(remote),
  };
};

export const conflictCards = (): Markup[] =>
  journalConflicts()
    .map(conflictTexts)
    .map(
      ({ about, local, remote }, index) => html`
        <article class="v3-cloud-conflict lc-conflict">
          <h3>同一条记录有不同修改</h3>
          <small>${about}</small>
          <p>本机：${local}</p>
          <p>账号中：${remote}</p>
          <div>
            <button type="button" data-journal-conflict="${index}" data-keep-local="true">保留本机版本</button>
            <button type="button" data-journal-conflict="${index}" data-keep-local="false">采用账号版本</button>
          </div>
        </article>`,
    );
