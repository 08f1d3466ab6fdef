/*
 * Runs each span through the three questions asked of it: whether it holds on a day, whether it
 * holds in a month, and on how many days. They must agree: no days in March means not in March.
 */
import { expect, test } from 'vitest';
import { closableSpan, daysHeld, holdsIn, holdsOn, type Span } from './span.ts';

/**
 * A record closed on 15 March last holds on the 14th, so one begun on 1 March counts 14 days.
 */
const closed = (closedFrom: string, span: Span) => closableSpan({ status: 'kapali', closedFrom }, span);
const march = { from: '2026-03-01', to: '2026-03-31' };

test.each<[name: string, span: Span, on15: boolean, inMarch: boolean, days: number]>([
  ['without days', {}, true, true, 31],
  ['from the last day of the month', { from: '2026-03-31', to: null }, false, true, 1],
  ['to the first day of the month', { to: '2026-03-01' }, false, true, 1],
  ['ended on the day before', { from: '2025-01-01', to: '2026-02-28' }, false, false, 0],
  ['to the day itself', { from: '2026-03-15', to: '2026-03-15' }, true, true, 1],
  ['closed on the day', closed('2026-03-15', { from: '2026-03-01' }), false, true, 14],
  ['closed on the day on which it began', closed('2026-03-15', { from: '2026-03-15' }), false, false, 0],
  ['ended before it was closed', closed('2026-06-01', { to: '2026-03-10' }), false, true, 10],
  [
    'archived after it was closed',
    closableSpan({ status: 'arsiv', closedFrom: '2026-03-20' }),
    false,
    false,
    0,
  ],
])('%s: on 15 March, in March, on how many of its days', (_, span, on15, inMarch, days) => {
  expect([holdsOn(span, '2026-03-15'), holdsIn(span, '2026-03'), daysHeld(span, march)]).toEqual([
    on15,
    inMarch,
    days,
  ]);
});
