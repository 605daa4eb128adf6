// Every failure leaves the server as `{ error, code }`: a Chinese text for the learner and a code for the app.

import type { FastifyError, FastifyReply } from 'fastify';

/** Thrown by a route to refuse a request. `details` are further fields of the reply, such as `retryAfter`. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    text: string,
    readonly details: Record<string, unknown> = {},
  ) {
    super(text);
  }
}

export const notFound = () => new Refusal(404, 'NOT_FOUND', '没有找到请求的内容。');

export const badRequest = () => new Refusal(400, 'INVALID_REQUEST', '请求内容不正确，请刷新后重试。');

/** A plain line for an error that the data folder has caused. Undefined for any other error. */
export const dataFolderTrouble = (error: unknown): string | undefined => {
  const description = error instanceof Error ? `${'code' in error ? String(error.code) : ''} ${error.message}` : '';
  if (/ENOSPC|EDQUOT|SQLITE_(FULL|IOERR_SHMSIZE)/.test(description)) {
    return 'The disk of the data folder is full: free some space.';
  }
  if (/SQLITE_(NOTADB|CORRUPT)/.test(description)) {
    return 'The store in the data folder is damaged: move it away, or choose another folder with --data.';
  }
  if (/EACCES|EPERM|EROFS|EEXIST|ENOTDIR|SQLITE_(CANTOPEN|IOERR)|readonly database|Unable to open/.test(description)) {
    return 'The data folder cannot be read or written: check its rights, or choose another with --data.';
  }
  return undefined;
};

const frameworkRefusals: Record<number, () => Refusal> = {
  403: notFound,
  404: notFound,
  413: () => new Refusal(413, 'BODY_TOO_LARGE', '提交的内容过大。'),
  415: () => new Refusal(415, 'JSON_REQUIRED', '请求格式不受支持。'),
  416: () => new Refusal(416, 'RANGE_NOT_SATISFIABLE', '请求的范围超出了文件长度。'),
};

const refusalFor = (error: FastifyError, print: (line: string) => void): Refusal => {
  if (error instanceof Refusal) return error;
  // The page was left in the middle of a compressed answer, which is no fault of the server.
  const status = error.code === 'ERR_STREAM_PREMATURE_CLOSE' ? 400 : (error.statusCode ?? 500);
  if (status < 500) return (frameworkRefusals[status] ?? badRequest)();
  const trouble = dataFolderTrouble(error);
  print(trouble ?? error.stack ?? error.message);
  return trouble
    ? new Refusal(507, 'STORAGE_UNAVAILABLE', '服务器暂时无法保存记录，请稍后重试。')
    : new Refusal(500, 'SERVER_ERROR', '服务暂时出现问题，请稍后重试。');
};

/** Answers any error. Unexpected ones are printed, but the learner is told nothing about them. */
export const failureAnswerer =
  (print: (line: string) => void) =>
  (error: FastifyError & { headers?: Record<string, string> }, _request: unknown, reply: FastifyReply) => {
    const { status, code, message, details } = refusalFor(error, print);
    reply
      .code(status)
      .headers({ ...error.headers, 'cache-control': 'no-store' })
      .type('application/json')
      .send({ ...details, error: message, code });
  };
