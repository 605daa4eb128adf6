/*
 * Checks how an id finds its known defect: spaces around it are ignored, one prefix of its source
 * is accepted but not two, and another source or none finds nothing.
 */
import { expect, test } from 'vitest';
import { courseMediaIssue } from './media_issues';

const TRUNCATED = 'content-slow-english-0014-1c1618a8';
const OVERRUN = 'cbs-sunday-morning-20260712-xms3l3i51io';

test.for([
  ['kids', ` ${TRUNCATED} `, 'incomplete-media'],
  ['kids', `kids-${TRUNCATED}`, 'incomplete-media'],
  ['kids', `kids:${TRUNCATED}`, 'incomplete-media'],
  ['kids', `kids-kids-${TRUNCATED}`, undefined],
  ['learn', `learn:${OVERRUN}`, 'subtitle-timing'],
  ['kids', OVERRUN, undefined],
  [undefined, OVERRUN, undefined],
])('the issue of %s "%s" is %s', ([source, id, kind]) => {
  expect(courseMediaIssue(source, id)?.kind).toBe(kind);
});
