/*
 * Checks when the parameter feed is due for another check, and how its versions are ordered. The
 * schedule cases cover each reason, the minute before an interval ends, a month that ends sooner
 * than the interval, and a clock that stands before the last check.
 */
import { expect, test } from 'vitest';
import { compareFeedVersions } from './announcement.ts';
import { feedCheckDue } from './schedule.ts';

// Times without a zone are the machine's own, as the rule's are.
test.each([
  ['dün', '2026-10-05T10:00', 'ilk', null],
  ['2026-10-31T23:00', '2026-11-01T00:05', 'ay', null],
  ['2025-12-31T23:00', '2026-01-01T00:05', 'yil', null],
  ['2026-10-05T10:00', '2026-10-12T10:00', 'sure', null],
  ['2026-10-05T10:00', '2026-10-12T09:59', null, '2026-10-12T10:00'],
  ['2026-10-28T10:00', '2026-10-29T10:00', null, '2026-11-01T00:00'],
  ['2026-10-05T10:00', '2025-03-01T10:00', null, '2026-10-12T10:00'],
])('after a check of %s, at %s the reason is %s', (last, now, reason, nextAt) => {
  expect(feedCheckDue(new Date(now), last, 7)).toEqual({
    due: reason !== null,
    reason,
    nextAt: nextAt && new Date(nextAt),
  });
});

// Expects exactly -1, 0 or 1, so the size of the difference must not come through.
test.each([
  ['1.2', '1.2.0', 0],
  ['1.10', '1.9', 1],
  ['1.99.99', '2', -1],
])('version %s against %s is %i', (a, b, order) => expect(compareFeedVersions(a, b)).toBe(order));
