/*
 * Resolves the study material of each playable episode with the app's own code, and expects every
 * question to have evidence.
 */
import { expect, test } from 'vitest';
import { resolveStudyMaterials } from '../../src/study/model/study_materials';
import { playableEpisodes } from './episodes';
import { studyMaterial } from './study_guides';

test.for(playableEpisodes())('$id has a summary, dictation, and questions that its subtitles answer', (episode) => {
  const { editorial, sentences } = resolveStudyMaterials({ id: episode.id }, episode.sentences, studyMaterial(episode));
  expect(sentences).not.toEqual([]);
  expect(editorial?.summary).toBeTruthy();
  expect(editorial?.questions.length).toBeGreaterThanOrEqual(episode.questions.length);
  // Comparing the list with an empty one makes a failure show the questions that lack evidence.
  expect(editorial?.questions.filter(({ evidence }) => !evidence)).toEqual([]);
});
