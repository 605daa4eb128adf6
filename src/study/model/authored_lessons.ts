// Study material that was written for single episodes. It is only shown if the subtitles still have its passages.

import type { Course } from '../../catalogue/course';
import { hasKey } from '../../core/values/outside';
import { cueFingerprint } from '../../player/cue_keys';
import { lessonPack } from '../lesson/packs';
import type { DictationItem } from './dictation';
import type { StudyEditorial } from './editorial';
import { wordKey } from './english_words';
import { exactEvidence, type StudyRow } from './passages';

interface AuthoredEditorial extends Omit<StudyEditorial, 'questions' | 'evidence'> {
  /** The passage on which the viewpoint rests. */
  anchor: string;
  dictation?: [en: string, zh: string][];
}

/** By the episode's id at its source. The questions are those of its lesson pack. */
const STUDY_EDITORIAL: Record<string, AuthoredEditorial> = {
  'news-harbour-lights': {
    title: '风暴过后的一天',
    summary: '风暴在清晨过去，港口中午恢复供电。损失不大，邻居们一起清理街道，到了晚上小城已恢复平静。',
    outline: ['清晨到中午：风暴过去，灯重新亮起', '白天：查看损失，互相帮忙', '今晚和下周一：生活回到正轨'],
    topic: '一座小城靠什么恢复过来？',
    viewpoint: '来电只用了半天，可真正让小城缓过来的，是一起扫街的邻居和那碗免费的热汤。',
    anchor: 'Neighbours worked together to clear the streets.',
    thinking: [{ question: '报道里哪件小事最能说明邻里之间的关系？' }],
    dictation: [
      ['The storm passed early this morning.', '风暴已于今天清晨过去。'],
      ['By noon, the lights in the harbour were back on.', '到中午时，港口的灯已经重新亮起。'],
      ['Two roofs were damaged, but nobody was hurt.', '有两处屋顶受损，但没有人受伤。'],
      ['Neighbours worked together to clear the streets.', '邻居们齐心协力清理街道。'],
      ['Schools will open again on Monday.', '学校将于周一复课。'],
      ['Tonight, the sea is calm, and the town is bright again.', '今晚，海面平静，小城又是一片灯火。'],
    ],
  },
};

const authoredFor = ({ id, sourceId }: Course): AuthoredEditorial | undefined => {
  const key = sourceId || id;
  return hasKey(STUDY_EDITORIAL, key) ? STUDY_EDITORIAL[key] : undefined;
};

/** Undefined if a single one of its passages is missing. */
export const lessonEditorial = (course: Course, rows: readonly StudyRow[]): StudyEditorial | undefined => {
  const authored = authoredFor(course);
  if (!authored) return undefined;
  const evidence = exactEvidence(rows, authored.anchor);
  const questions = (lessonPack(course.sourceId || course.id)?.questions ?? []).map(
    ({ prompt, answer, anchor }, index) => {
      return { id: `q${index}`, prompt, answer, evidence: exactEvidence(rows, anchor) };
    },
  );
  return evidence && questions.every((question) => question.evidence)
    ? { ...authored, questions, evidence }
    : undefined;
};

/** Leaves out sentences without matching rows, because those rows are what is played. */
export const editorialDictation = (course: Course, rows: readonly StudyRow[]): DictationItem[] =>
  (authoredFor(course)?.dictation ?? []).flatMap(([en, zh]) => {
    const evidence = exactEvidence(rows, en);
    if (!evidence || wordKey(evidence.en) !== wordKey(en)) return [];
    const passage = { ...evidence, zh };
    return { ...passage, id: cueFingerprint([passage]) };
  });
