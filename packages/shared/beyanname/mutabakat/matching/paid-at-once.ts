// An invoice that is paid at once reaches no customer's or supplier's account. Its number on other accounts tells of it.
import { forEachInSteps, type Steps } from '../../../data/steps.ts';
import { numaraKatla } from '../../efatura/merge.ts';
import { bookedOf, TOLERATED_MINOR } from '../invoice-list.ts';
import { type Invoice, type LedgerLine, type Movement, numberOf } from './documents.ts';

interface Booking {
  tarih: string;
  entryIds: number[];
}
export type BookedByNumber = ReadonlyMap<string, Booking & { minor: number }>;

export function* vatByNumber(lines: readonly LedgerLine[], isSales: boolean): Steps<BookedByNumber> {
  const booked = new Map<string, { minor: number; tarih: string; entryIds: number[] }>();
  yield* forEachInSteps(lines, (line) => {
    const number = numaraKatla(numberOf(line));
    const minor = isSales ? line.creditMinor : line.debitMinor;
    if (!number || !minor) return;
    const known = booked.get(number) ?? { minor: 0, tarih: line.txDate, entryIds: [] };
    known.minor += minor;
    known.entryIds.push(line.id);
    booked.set(number, known);
  });
  return booked;
}

/**
 * Whether an invoice's number stands on the VAT account with another amount than its own. A buyer may deduct less: the
 * VAT of cars and of their costs is an expense (KDVK md. 30).
 */
export const isVatMisbooked = (
  invoices: readonly Invoice[],
  booked: BookedByNumber,
  isSales: boolean,
): boolean =>
  invoices.some(({ rows, number, isBeside, isNextTo }) => {
    const vat = isBeside || isNextTo ? undefined : booked.get(number);
    const own = vat && bookedOf(rows, isSales).vatMinor;
    if (!vat || typeof own !== 'number') return false;
    return (isSales ? Math.abs(vat.minor - own) : vat.minor - own) > TOLERATED_MINOR;
  });

/** Invoices of which neither a movement nor their VAT tells: some have none, or none that is deducted. */
export const untoldByVat = (
  invoices: readonly Invoice[],
  movements: readonly Movement[],
  vat: BookedByNumber,
  isSales: boolean,
): Map<string, Invoice> => {
  const known = new Set(movements.map(({ number }) => number));
  return new Map(
    invoices.flatMap((invoice) =>
      invoice.number &&
      !known.has(invoice.number) &&
      vat.get(invoice.number)?.minor !== bookedOf(invoice.rows, isSales).vatMinor
        ? [[invoice.number, invoice] as const]
        : [],
    ),
  );
};

/** Of these a line with the number and the whole amount, on whichever account, tells the same. */
export function* totalsByNumber(
  lines: readonly LedgerLine[],
  invoices: ReadonlyMap<string, Invoice>,
): Steps<Map<string, Booking>> {
  const booked = new Map<string, Booking>();
  yield* forEachInSteps(lines, (line) => {
    const number = numaraKatla(numberOf(line));
    const amount = Math.abs(invoices.get(number)?.minor ?? 0);
    if (amount && (line.debitMinor === amount || line.creditMinor === amount))
      booked.set(number, { tarih: line.txDate, entryIds: [line.id] });
  });
  return booked;
}

/** The invoices that were booked under their number though no movement has it. */
export function* paidAtOnce(
  invoices: readonly Invoice[],
  movements: readonly Movement[],
  { vat, totals }: { vat: BookedByNumber; totals: ReadonlyMap<string, Booking> },
  { isSales, to }: { isSales: boolean; to: string },
): Steps<Map<Invoice, Movement>> {
  const taken = new Set(movements.map(({ number }) => number));
  yield;
  const paid = new Map<Invoice, Movement>();
  yield* forEachInSteps(invoices, (invoice) => {
    const { rows, number, belgeNo, taxNo, name, nameKey, minor } = invoice;
    const byVat = vat.get(number);
    const booking = byVat?.minor === bookedOf(rows, isSales).vatMinor ? byVat : totals.get(number);
    if (!booking || taken.has(number)) return;
    taken.add(number);
    const { tarih, entryIds } = booking;
    const party = taxNo ?? nameKey;
    const isNextTo = tarih > to;
    paid.set(invoice, { belgeNo, number, tarih, party, name, nameKey, minor, isNextTo, entryIds });
  });
  return paid;
}
