/*
 * Checks how strictly the replies of the download service are read, and what is kept of a failure
 * for support. `listOf` and `check` start from a reply that passes, and a case then overrides a
 * member or supplies a bad row, so a refusal can be put down to that one change. Tickets are
 * checked with the time set to 0, which makes each expiry a plain number of milliseconds.
 */
import { describe, expect, test } from 'vitest';
import type { Course } from '../course';
import { downloadProblemInfo, readDownloadResources, validateDownloadTicket } from './authorisation';

const course: Course = { id: 'app-1', sourceSystem: 'learn', sourceId: 'site-1' };

describe('the list of resources', () => {
  const listOf = (items: unknown, members = {}) =>
    readDownloadResources(
      { ok: true, sourceSystem: 'learn', courseId: 'site-1', appCourseId: 'app-1', items, ...members },
      course,
    );
  const pdf = (path: unknown) => ({ path, kind: 'document' });

  test('takes extensions in any case, and names a row without a label', () => {
    expect(listOf([pdf('a/B.PDF')])).toEqual([{ path: 'a/B.PDF', kind: 'document', label: '授权资源' }]);
  });

  // The path 'good.pdf' is fine by itself. It fails here because the row before it has the same
  // path, and a list may not repeat one.
  test.for([
    'a%20b.pdf',
    'a/../b.pdf',
    '//host/a.pdf',
    'file:a.pdf',
    'a\\b.pdf',
    'a.pdf?x.pdf',
    'a\n.pdf',
    'good.pdf',
    '',
    7,
  ])('fails whole for the path %j', (path) =>
    expect(() => listOf([pdf('good.pdf'), pdf(path)])).toThrow('下载清单包含无效资源。'),
  );

  test.for([pdf('a.mp4'), { path: 'a.mkv', kind: 'media' }])('fails for $path as $kind', (row) => {
    expect(() => listOf([row])).toThrow('下载资源类型不一致。');
  });

  // 'app-1' is the app's id of the course, where `courseId` has to be the site's. The last case
  // has 101 rows, one more than the limit.
  test.for([{ ok: false }, { courseId: 'app-1' }, { items: {} }, { items: Array(101).fill(pdf('a.pdf')) }])(
    'is refused with an odd member (%#)',
    (members) => expect(() => listOf([], members)).toThrow('下载清单与当前课程不一致。'),
  );
});

describe('a ticket', () => {
  const origin = 'https://app.example';
  const path = `/api/downloads/${'t'.repeat(20)}`;
  const at = (time: number) => ({ expiresAt: new Date(time).toISOString() });
  const check = (members: object) =>
    validateDownloadTicket(
      { ok: true, kind: 'document', downloadUrl: path, fileName: '讲义.pdf', ...at(300_000), ...members },
      origin,
      0,
    );

  test('may last five minutes', () => {
    expect(check({})).toEqual({ url: origin + path, fileName: '讲义.pdf', kind: 'document', expiresAt: 300_000 });
  });

  // Several cases sit just past a limit: the shortened path leaves 19 characters of the 20
  // required, 177 letters and ".pdf" make 181 of the 180 allowed, and a ticket that ends at 0 is
  // already over. The path with dots resolves to /api/auth/me.
  test.for([
    [{ ok: 'true' }, '下载授权未完成'],
    [{ kind: 'archive' }, '下载授权未完成'],
    [{ downloadUrl: `https://app.example.net${path}` }, '下载授权地址无效'],
    [{ downloadUrl: `https://user@app.example${path}` }, '下载授权地址无效'],
    [{ downloadUrl: `${path}?file=1` }, '下载授权地址无效'],
    [{ downloadUrl: `${path}/../../auth/me` }, '下载授权地址无效'],
    [{ downloadUrl: path.slice(0, -1) }, '下载授权地址无效'],
    [at(0), '下载授权已过期'],
    [at(300_001), '下载授权已过期'],
    [{ expiresAt: 'soon' }, '下载授权已过期'],
    [{ fileName: '../讲义.pdf' }, '下载文件名无效'],
    [{ fileName: `${'a'.repeat(177)}.pdf` }, '下载文件名无效'],
    [{ fileName: '讲义.txt' }, '文档类型无效'],
    [{ kind: 'media', fileName: '影片.apk' }, '媒体类型无效'],
  ] as const)('is refused with %j', ([members, message]) => {
    expect(() => check(members)).toThrow(message);
  });
});

// The space makes the id unfit, 7 is no status, and the code contains "=". Each is replaced whole,
// whereas the build tag only loses its unfit characters.
test('the problem information lets no free text through', () => {
  expect(
    downloadProblemInfo({ ...course, sourceId: '138 0013' }, { status: 7, code: 'token=abc' }, 'later', 'build <1>'),
  ).toEqual({
    phase: 'unknown',
    sourceSystem: 'learn',
    sourceId: 'UNKNOWN',
    appCourseId: 'app-1',
    status: null,
    code: 'DOWNLOAD_UNCLASSIFIED',
    frontend: 'build1',
  });
});
