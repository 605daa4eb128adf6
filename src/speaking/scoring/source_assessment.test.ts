// @vitest-environment happy-dom
import { describe, expect, test, vi } from 'vitest';
import { ApiError, type fetchJsonPayload } from '../../core/session/transport';
import { assessmentProblemInfo, assessmentServiceFailure } from './assessment_failures';
import { recordingReference, sameRecordingReference } from './reference';
import { createSourceAssessmentClient, type AssessmentRequest } from './source_assessment';

/**
 * A take must name the `sourceId`, 'kite', as its `courseId`; the `id` does not count for that.
 */
const course = { id: 'kids-kite', sourceSystem: 'kids', sourceId: 'kite' } as const;
const fields = { durationMs: 900, courseId: 'kite', cueIndex: 2, referenceText: 'Up!', start: 1, translation: '飞！' };

/**
 * The client reads owner, learner and time from `world` at each check, so a test changes them by
 * assigning to it. The new Map keeps gaps out of the memory that clients share by default.
 */
const openClient = () => {
  const world = { owner: 'a', learner: 'child', time: 0 };
  const request = vi.fn<typeof fetchJsonPayload>(async () => ({ answered: true }));
  const shared = { course, request, store: new Map(), getContext: () => world, now: () => world.time };
  const client = createSourceAssessmentClient({ ...shared, owner: 'a', learner: 'child' });
  // An AbortController can stand for the options, since only its `signal` is read.
  const assess = (changes: Partial<AssessmentRequest> = {}) =>
    client.assess({ blob: new Blob(['abc'], { type: 'audio/mp4' }), ...fields, ...changes }, new AbortController());
  // Shares the store with the first client, so only the learner in the gap's key keeps the two
  // apart.
  const sibling = createSourceAssessmentClient({ ...shared, owner: 'a', learner: 'other' });
  return { world, request, assess, sibling, unavailable: client.unavailable };
};

describe('the client', () => {
  test("sends a word to its source's address, in the learner's name", async () => {
    // The client passes no learner to `deviceHeaders`, so the name expected in the header has to
    // be set up outside the client.
    history.replaceState(null, '', '?learner=child');
    const { assess, request } = openClient();
    expect(await assess({ kind: 'word' })).toEqual({ answered: true });
    const [address, { headers, body } = {}, limit] = request.mock.calls[0]!;
    expect([address, limit]).toEqual(['/api/v3/source/kids/word-pronunciation', 75_000]);
    expect(headers).toMatchObject({ 'X-BCN-Learner': 'child', 'X-BCN-Source-Request': '1' });
    // Compared as text, so the order of the keys counts: the request's own fields first, then the
    // audio and its type. 'YWJj' is 'abc' in base64.
    expect(body).toBe(JSON.stringify({ ...fields, kind: 'word', audioBase64: 'YWJj', mimeType: 'audio/mp4' }));
  });

  test('sends no take of another course, and drops the reply for an earlier owner', async () => {
    const { assess, request, world } = openClient();
    await expect(assess({ courseId: 'bees' })).rejects.toMatchObject({ code: 'ASSESSMENT_COURSE_MISMATCH' });
    expect(request).not.toHaveBeenCalled();
    // The owner changes while the request is being answered. The checks before sending have passed
    // by then, and the one after the reply must cancel.
    request.mockImplementation(async () => ({ answeredFor: (world.owner = 'b') }));
    await expect(assess()).rejects.toMatchObject({ name: 'AbortError' });
  });

  test('remembers a gap for five minutes, for this learner and kind alone', async () => {
    const { assess, request, world, unavailable, sibling } = openClient();
    const message = '单词在线评分尚未接通；可听发音、查释义和录音回放。';
    request.mockRejectedValueOnce(new ApiError('没有找到', { status: 404 }));
    // A 404 is a gap for a word, so the gap's message replaces the service's own, while the facts
    // for support keep the status.
    await expect(assess({ kind: 'word' })).rejects.toMatchObject({ message, assessmentInfo: { status: 404 } });
    await expect(assess({ kind: 'word' })).rejects.toMatchObject({ message, code: 'ASSESSMENT_SERVICE_UNAVAILABLE' });
    // One call after two attempts proves that the second was refused from memory. The sentence and
    // the other learner have keys of their own and stay available.
    expect([unavailable('sentence'), sibling.unavailable('word'), request.mock.calls.length]).toEqual(['', '', 1]);
    // The gap was stored at 0 and expires at 0 + 300,000. An entry goes as soon as `expires <=
    // now()`, so it is gone at exactly that moment.
    world.time = 300_000;
    expect(unavailable('word')).toBe('');
  });
});

// The order of the checks matters: 403 returns before the code is looked at, so the same code is a
// gap with 409 only. A bare 404 says nothing about sentences.
test.for([
  [{ code: 'LEARNER_MAPPING_REQUIRED', status: 403 }, undefined],
  [{ code: 'LEARNER_MAPPING_REQUIRED', httpStatus: 409 }, ['sentence']],
  [{ code: 'SPEECH_NOT_CONFIGURED' }, ['sentence', 'word']],
  [{ code: 'WORD_ASSESSMENT_NOT_SUPPORTED' }, ['word']],
  [{ code: 'PRONUNCIATION_SOURCE_UNSUPPORTED' }, ['sentence']],
  [{ message: '此来源的评分尚未接通' }, ['sentence']],
  [{ status: 404 }, undefined],
])('the failure %j of a sentence is a gap for %j', ([failure, kinds]) => {
  expect(assessmentServiceFailure(failure)?.kinds).toEqual(kinds);
});

test('a problem record lets through nothing that does not fit its pattern', () => {
  // The word to be kept out sits in the code, the message and the course's id, so each way into
  // the record is tried.
  const error = { code: 'token=secret', status: 600, message: 'secret' };
  const info = assessmentProblemInfo({
    course: { ...course, id: 'a secret' },
    error,
    cueIndex: -1,
    frontend: 'v<1>.2',
  });
  expect(info).toMatchObject({
    appCourseId: 'UNKNOWN',
    sourceId: 'kite',
    status: null,
    cueIndex: null,
    frontend: 'v1.2',
  });
  // Searches the whole record, including fields not listed above, such as the code.
  expect(JSON.stringify(info)).not.toContain('secret');
});

describe('a reference', () => {
  // Each fault breaks one rule: an index given as text is not converted, a blank id is empty once
  // cleaned, and 501 characters are one over the limit.
  test.for([{ cueIndex: '3' }, { start: -1 }, { courseId: ' ' }, { referenceText: 'a'.repeat(501) }])(
    'with %j is none, and not even the same as itself',
    (fault) => {
      const value = { ...fields, ...fault };
      // Both keys are empty for an invalid value. Without the test for an empty key, two invalid
      // references would count as equal.
      expect([recordingReference(value), sameRecordingReference(value, value)]).toEqual([null, false]);
    },
  );

  // An undefined `referenceText` falls back to `text`, whose outer white space is cleaned off.
  // `fields` has no `end`, which reads as null and so differs from 2.
  test.for([
    [{ translation: '别的' }, true],
    [{ referenceText: undefined, text: ' Up!\n' }, true],
    [{ end: 2 }, false],
    [{ owner: 'b' }, false],
    [{ kind: 'word' }, false],
  ] as const)('that differs by %j is the same: %s', ([change, same]) => {
    expect(sameRecordingReference(fields, { ...fields, ...change })).toBe(same);
  });
});
