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

/** How the movements know a number: with the invoice's whole amount, with another one, or not at all. */
function knownNumbers(movements: readonly Movement[]) {
  const amounts = new Set(movements.map(({ number, minor }) => `${number}|${minor}`));
  const numbers = new Set(movements.map(({ number }) => number));
  return ({ number, minor }: Invoice) =>
    !number || amounts.has(`${number}|${minor}`) ? 'whole' : numbers.has(number) ? 'partly' : null;
}

/** Invoices of which neither a movement nor their VAT tells: some have none, or none that is deducted. */
export function untoldByVat(
  invoices: readonly Invoice[],
  movements: readonly Movement[],
  vat: BookedByNumber,
  isSales: boolean,
): Map<string, Invoice> {
  const knownOf = knownNumbers(movements);
  return new Map(
    invoices.flatMap((invoice) => {
      const known = knownOf(invoice);
      const isTold =
        known === 'whole' ||
        (!known && vat.get(invoice.number)?.minor === bookedOf(invoice.rows, isSales).vatMinor);
      return isTold ? [] : [[invoice.number, invoice] as const];
    }),
  );
}

/**
 * Of these a voucher with the number and the whole amount tells the same, on whichever accounts: a part may have been paid
 * in advance.
 */
export function* totalsByNumber(
  lines: readonly LedgerLine[],
  invoices: ReadonlyMap<string, Invoice>,
): Steps<Map<string, Booking>> {
  const vouchers = new Map<string, Booking & { number: string; debit: number; credit: number }>();
  yield* forEachInSteps(lines, (line) => {
    const { id, txDate: tarih, debitMinor, creditMinor } = line;
    const number = numaraKatla(numberOf(line));
    const key = `${number}|${tarih}`;
    const voucher = vouchers.get(key) ?? { number, tarih, entryIds: [], debit: 0, credit: 0 };
    voucher.debit += debitMinor;
    voucher.credit += creditMinor;
    voucher.entryIds.push(id);
    vouchers.set(key, voucher);
  });
  const whole = [...vouchers.values()].filter(({ number, debit, credit }) => {
    const amount = Math.abs(invoices.get(number)?.minor ?? 0);
    return debit === amount && credit === amount;
  });
  return new Map(whole.map(({ number, tarih, entryIds }) => [number, { tarih, entryIds }]));
}

/** The invoices that were booked under their number though no movement has their whole amount. */
export function* paidAtOnce(
  invoices: readonly Invoice[],
  movements: readonly Movement[],
  { vat, totals }: { vat: BookedByNumber; totals: ReadonlyMap<string, Booking> },
  { isSales, to }: { isSales: boolean; to: string },
): Steps<Map<Invoice, Movement>> {
  const knownOf = knownNumbers(movements);
  yield;
  const taken = new Set<string>();
  const paid = new Map<Invoice, Movement>();
  yield* forEachInSteps(invoices, (invoice) => {
    const { rows, number, belgeNo, taxNo, name, nameKey, minor } = invoice;
    const known = knownOf(invoice);
    if (known === 'whole' || taken.has(number)) return;
    const byVat = known ? undefined : vat.get(number);
    const booking = byVat?.minor === bookedOf(rows, isSales).vatMinor ? byVat : totals.get(number);
    if (!booking) return;
    taken.add(number);
    const { tarih, entryIds } = booking;
    const party = taxNo ?? nameKey;
    const isNextTo = tarih > to;
    paid.set(invoice, { belgeNo, number, tarih, party, name, nameKey, minor, isNextTo, entryIds });
  });
  return paid;
}
