// A payroll that is forgotten for a month comes after the statement in which its taxes and premiums were paid. What these have beside it
// counts when they are left out for it; what was left out before it came, nobody has told.
import type { ListedEntry } from '#shared/analiz/defter/import/book/listed-entries.ts';
import { type PaidForStaff, payrollIn } from '#shared/analiz/defter/import/book/paid-payrolls.ts';
import { notInBook } from '#shared/analiz/defter/import/payroll/beside-payments.ts';
import { namesTakenOff, supportsIn } from '#shared/analiz/defter/import/payroll/support-taken-off.ts';
import {
  besideWages,
  isBesideWages,
  namesBesideWages,
  taxesPaidOf,
} from '#shared/analiz/defter/import/payroll/taxes-paid.ts';
import { addMonths, monthOf } from '#shared/dates/months.ts';
import { writtenAfter } from '../year.ts';
import type { BesideBook } from './beside-book.ts';
import { asEntry, returnsTold, wagesTold, withWagesOf } from './returns-told.ts';

/** Of what a list's user leaves out, what may be his staff's wages, taxes and premiums. */
export function withPaidForStaff(
  before: readonly PaidForStaff[],
  leftOut: readonly ListedEntry[],
  since: string,
): PaidForStaff[] {
  const now = leftOut
    .filter(({ kind, vatMinor }) => kind === 'gider' && !vatMinor)
    .map(({ entryDate, description, amountMinor }) => ({ entryDate, description, amountMinor }));
  const all = [...before, ...now].filter(({ entryDate }) => entryDate >= since);
  return [...new Map(all.map((paid) => [JSON.stringify(paid), paid])).values()];
}

/** A return is for three months at most. */
const MONTHS_OF_RETURN = [1, 2, 3];

export function paidBeforePayroll(
  { asked, db, written, added }: BesideBook,
  leftOut: readonly PaidForStaff[],
): string[] {
  const late = payrollIn(added);
  const months = new Set(Array.from(late, ({ entryDate }) => monthOf(entryDate)));
  const isLater = ({ entryDate }: PaidForStaff) =>
    MONTHS_OF_RETURN.some((more) => months.has(addMonths(monthOf(entryDate), -more)));
  // Of what its bank has as well its user is asked there.
  const later = notInBook(leftOut.filter(isLater), written);
  if (!later.length) return [];
  // What January paid of December's stands in the next book.
  const told = new Set(
    [...written, ...writtenAfter(db, asked.period, MONTHS_OF_RETURN.length)]
      .filter(isBesideWages)
      .map(({ entryDate }) => entryDate),
  );
  const paid = later.filter(({ entryDate }) => !told.has(entryDate)).map(asEntry);
  const duties = withWagesOf(
    returnsTold(db, asked.period),
    wagesTold(asked.session, asked.sheetIndex, added),
  );
  const listed = written.filter(({ source }) => source !== 'elle');
  const payroll = [...payrollIn(listed), ...late];
  // Of the least wages nothing is withheld: then all of the payment is beside them.
  const taxes = [...taxesPaidOf(paid, payroll, listed, duties).values()].filter(besideWages);
  const supports = supportsIn(paid, payroll, duties).map(([, less]) => less);
  const parts = [
    ...(taxes.length ? [`${namesBesideWages(taxes)} gider`] : []),
    ...(supports.length ? [`primden düşülen ${namesTakenOff(supports)} gelir`] : []),
  ];
  return parts.length
    ? [
        `Bu bordronun vergisi ya da primi bordro gelmeden ödendi, ödemeyi almadınız. İçindekiler hiçbir kayıtta yok: ${parts.join(', ')} olarak Kayıtlar sekmesinde ekleyin (GVK md. 40 ve 68).`,
      ]
    : [];
}
