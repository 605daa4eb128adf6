// Sends a question to the server's AI, for the assistant's page and for the help on a sentence.

import type { Course } from '../catalogue/course';
import { asText, type JsonRecord } from '../core/values/outside';
import { apiJson, requireJson } from '../core/session/transport';

export interface ChatEntry {
  role: 'user' | 'assistant';
  content: string;
}

export const aiChatContext = (course: Course | undefined, sentence = '', translation = '') => ({
  courseId: course?.id ?? '',
  courseTitle: course?.title ?? '',
  channel: course?.channel ?? '',
  currentSentence: sentence,
  currentTranslation: translation,
});

export type AiChatContext = ReturnType<typeof aiChatContext>;

/** `history` is oldest first, and empty for a single question. Only the server limits the time. */
export const requestAiChat = async (
  message: string,
  context: AiChatContext,
  history: readonly ChatEntry[] = [],
): Promise<JsonRecord & { message: string }> => {
  const reply = requireJson(await apiJson('/api/ai/chat', { message, context, history }));
  return { ...reply, message: asText(reply.message) };
};
