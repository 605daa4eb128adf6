/*
 * Checks the calendar of signed days with a campaign that covers 20 January to 9 March 2028 in
 * Beijing time. The cases go from choosing the month, through the state of single days, to the
 * shape of a whole month.
 */
import { expect, test } from 'vitest';
import { calendarModel, shiftMonth } from './calendar';

// From 20 January to the end of 9 March, Beijing time.
const campaign = { id: 'c', startsAt: '2028-01-19T16:00:00Z', endsAt: '2028-03-09T16:00:00Z' };
/**
 * Two days are signed within the campaign. The others lie before it, do not exist (30 February) or
 * are no date.
 */
const days = ['2028-01-19', '2028-01-21', '2028-02-30', '2028-02-02', 'soon'];

test.for([
  ['2028-02-02', '', '2028-02'],
  ['2028-02-02', '2027-06', '2028-01'],
  ['2028-02-02', '2028-09', '2028-02'],
  ['2028-02-02', 'January', '2028-02'],
  ['2028-07-01', '', '2028-03'],
  ['some day', '', undefined],
] as const)('on %s the request "%s" shows %s', ([today, requested, month]) => {
  expect(calendarModel({ days, campaign }, today, requested)?.month).toBe(month);
});

test.for([
  ['2028-01-19', '活动前'],
  ['2028-01-20', '未签到'],
  ['2028-01-21', '已签到'],
  ['2028-03-05', '今天待签到'],
  ['2028-03-09', '未到日期'],
  ['2028-03-10', '活动后'],
] as const)('%s is "%s"', ([day, label]) => {
  const model = calendarModel({ days, campaign }, '2028-03-05', day.slice(0, 7));
  expect(model?.days.find(({ key }) => key === day)?.label).toBe(label);
});

// 1 January 2028 is a Saturday, so five blanks precede it. January counts 1, as the 19th is before
// the start.
test('a month begins under its weekday, has its leap day, and counts only days of the campaign', () => {
  const [january, february] = ['2028-01', '2028-02'].map((month) =>
    calendarModel({ days, campaign }, '2028-03-05', month),
  );
  expect(january).toMatchObject({ offset: 5, monthCount: 1, label: '2028 年 1 月' });
  expect(february?.days).toHaveLength(29);
  expect([shiftMonth('2028-01', -1), shiftMonth('2028-12', 1)]).toEqual(['2027-12', '2029-01']);
});
