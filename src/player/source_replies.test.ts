/*
 * Feeds replies with good, broken and refused bodies to `sourceResponseData` and checks the record
 * it returns or the status, code and message of its failure.
 */
import { expect, test } from 'vitest';
import { sourceResponseData } from './source_replies';

const unreachable = '课程服务暂时无法连接，请稍后重试。已有学习记录会保留。';
const malformed = '课程服务返回异常，请稍后重试。已有学习记录会保留。';
const invalid = 'SOURCE_RESPONSE_INVALID';

test.for([{}, { error: 'only a field', video: '/a.mp4' }])('a good reply yields its record %j', async (record) => {
  expect(await sourceResponseData(Response.json(record))).toEqual(record);
});

// Each row holds the reply's status, its body and the expected failure. An unusable body turns
// status 200 into 502, while a failing status is kept. With an empty `code` the error text becomes
// the code, as for 404, but it only becomes the message if it has Chinese characters.
test.for([
  [200, '', { status: 502, code: invalid, message: unreachable }],
  [200, '[]', { status: 502, code: invalid, message: malformed }],
  [500, '<h1>Error</h1>', { status: 500, code: invalid, message: unreachable }],
  [401, 'null', { status: 401, code: invalid, message: malformed }],
  [403, '{"error":"没有观看权限","code":"DENIED"}', { status: 403, code: 'DENIED', message: '没有观看权限' }],
  [404, '{"error":"not_found","code":""}', { status: 404, code: 'not_found', message: unreachable }],
  [409, '{"error":["冲突"]}', { status: 409, code: '', message: unreachable }],
] as const)('status %i with the body %j fails', async ([status, body, failure]) => {
  await expect(sourceResponseData(new Response(body, { status }))).rejects.toMatchObject(failure);
});

test('a cancellation while the body is read stays a cancellation', async () => {
  const cancellation = new DOMException('Aborted', 'AbortError');
  const reply = { ok: true, status: 200, json: () => Promise.reject(cancellation) };
  await expect(sourceResponseData(reply)).rejects.toBe(cancellation);
});
