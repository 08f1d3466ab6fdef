// From when to when something holds. Each kind of record says so once, beside its statuses; whoever counts it asks with
// the day or month that the sum is about, not with today's status.
import { addDays, daysBetween } from './iso-date.ts';
import { addMonthsClamped, monthEnd } from './months.ts';

/** A first and a last day, both included; one that isn't recorded bounds nothing. */
export interface Span {
  from?: string | null | undefined;
  to?: string | null | undefined;
}

/** Of what counts nowhere, in the past neither: an archived record. */
export const NEVER: Span = { from: '9999-12-31', to: '0001-01-01' };

const later = (a: Span['from'], b: Span['from']) => (a && b ? (a > b ? a : b) : a || b);
const earlier = (a: Span['to'], b: Span['to']) => (a && b ? (a < b ? a : b) : a || b);

export const monthSpan = (month: string) => ({ from: `${month}-01`, to: monthEnd(month) });

/** The days that both have; without any, it holds on no day. */
export const commonSpan = (a: Span, b: Span): Span => ({
  from: later(a.from, b.from),
  to: earlier(a.to, b.to),
});

export const holdsOn = ({ from, to }: Span, day: string): boolean =>
  (!from || from <= day) && (!to || day <= to);

/** For a record that names its days so. */
export const validOn = (
  { validFrom, validTo }: { validFrom: string | null; validTo?: string | null | undefined },
  day: string,
): boolean => holdsOn({ from: validFrom, to: validTo }, day);

/** On at least one day of the other. */
export function meets(span: Span, other: Span): boolean {
  const { from, to } = commonSpan(span, other);
  return !from || !to || from <= to;
}

/** On at least one day of the month. */
export const holdsIn = (span: Span, month: string): boolean => meets(span, monthSpan(month));

/** On how many days from the first to the last of these. */
export function daysHeld(span: Span, within: { from: string; to: string }): number {
  const { from, to } = commonSpan(span, within);
  return Math.max((daysBetween(from ?? within.from, to ?? within.to) ?? -1) + 1, 0);
}

/** Whole months since a day, and the days of the one that has begun. */
export function lateSpan(dueDate: string, paidOn: string): { months: number; days: number } {
  let months = 0;
  while (addMonthsClamped(dueDate, months + 1) <= paidOn) months += 1;
  return { months, days: Math.max(0, daysBetween(addMonthsClamped(dueDate, months), paidOn) ?? 0) };
}

interface Closable {
  status: string;
  /** The day of closing is the first on which it no longer holds. */
  closedFrom: string | null;
}

/** Of a record that ends before it is put away; of one that was closed on an unknown day nothing is left to count. */
export function closableSpan({ status, closedFrom }: Closable, span: Span = {}): Span {
  if (status === 'aktif') return span;
  return status === 'kapali' && closedFrom ? commonSpan(span, { to: addDays(closedFrom, -1) }) : NEVER;
}

/** A record's days as they are stored: the day of closing is the first on which it no longer holds. */
interface StoredDays {
  validFrom?: string | undefined;
  closedFrom?: string | null | undefined;
}

/** A record in three: before, during and after days on which it reads otherwise; it holds on the first of them. */
export function dividedBy<Held extends StoredDays>(
  held: Held,
  { from, until }: { from: string; until: string | null },
): { before: Held | null; during: Held; after: Held | null } {
  const isLonger = until && (!held.closedFrom || until < held.closedFrom);
  return {
    before: (held.validFrom ?? '') < from ? { ...held, closedFrom: from } : null,
    during: { ...held, validFrom: from, ...(isLonger && { closedFrom: until }) },
    after: isLonger ? { ...held, validFrom: until } : null,
  };
}
