// An invoice that is paid at once reaches no customer's or supplier's account. Its number on other accounts tells of it.
import { numberOf } from '../../../belge/muavin/entry.ts';
import { forEachInSteps, type Steps } from '../../../data/steps.ts';
import { numaraKatla } from '../../efatura/merge.ts';
import { bookedOf, TOLERATED_MINOR } from '../invoice-list.ts';
import type { Invoice, LedgerLine, Movement } from './documents.ts';
import { isOneExport } from './exports.ts';
import type { Pairs } from './match.ts';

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

export type Amounts = Record<'baseMinor' | 'vatMinor', number>;

/**
 * What documents that aren't booked as invoiced leave between a list and the accounts of sales and VAT: list less ledger.
 * The VAT account tells by the invoice's number. A buyer may deduct less: the VAT of cars and of their costs is an expense
 * (KDVK md. 30).
 */
export function* leftOver(
  invoices: readonly Invoice[],
  pairs: Pairs,
  booked: BookedByNumber,
  isSales: boolean,
): Steps<Amounts> {
  const left = { baseMinor: 0, vatMinor: 0 };
  const bearers = new Map<string, number>();
  yield* forEachInSteps(invoices, ({ number }) => void bearers.set(number, (bearers.get(number) ?? 0) + 1));
  yield* forEachInSteps(invoices, (invoice) => {
    if (invoice.isNextTo) return;
    const { baseMinor, vatMinor, deferredMinor } = bookedOf(invoice.rows, isSales);
    const movement = pairs.get(invoice)?.movement;
    if (!movement) {
      left.baseMinor += baseMinor ?? 0;
      left.vatMinor += vatMinor ?? 0;
      return;
    }
    const told = bearers.get(invoice.number) === 1 ? booked.get(invoice.number)?.minor : undefined;
    const gap = told === undefined || vatMinor === null ? 0 : vatMinor - told;
    const isRight =
      Math.abs(gap) <= TOLERATED_MINOR ||
      (isSales ? Math.abs(gap + deferredMinor) <= TOLERATED_MINOR : gap > 0);
    const vatGap = isRight || movement.isNextTo ? 0 : gap;
    left.vatMinor += vatGap;
    const isOneSale = invoice.isExport && isOneExport(invoice.minor, movement.minor);
    if (isSales && invoice.minor > 0 && !movement.isNextTo && !isOneSale)
      left.baseMinor += invoice.minor - movement.minor - vatGap;
  });
  return left;
}

/** How the movements know a number: with the invoice's whole amount, with another one, or not at all. */
function* knownNumbers(movements: readonly Movement[]) {
  const amounts = new Map<string, number[]>();
  yield* forEachInSteps(movements, ({ number, minor }) => {
    const known = amounts.get(number);
    if (known) known.push(minor);
    else amounts.set(number, [minor]);
  });
  return ({ number, minor, isExport }: Invoice) => {
    const booked = amounts.get(number);
    const isWhole = (one: number) => one === minor || (isExport && isOneExport(minor, one));
    return !number || booked?.some(isWhole) ? 'whole' : booked ? 'partly' : null;
  };
}

/** Invoices of which neither a movement nor their VAT tells: some have none, or none that is deducted. */
export function* untoldByVat(
  invoices: readonly Invoice[],
  movements: readonly Movement[],
  vat: BookedByNumber,
  isSales: boolean,
): Steps<Map<string, Invoice>> {
  const knownOf = yield* knownNumbers(movements);
  const untold = new Map<string, Invoice>();
  yield* forEachInSteps(invoices, (invoice) => {
    const known = knownOf(invoice);
    const isTold =
      known === 'whole' ||
      (!known && vat.get(invoice.number)?.minor === bookedOf(invoice.rows, isSales).vatMinor);
    if (!isTold) untold.set(invoice.number, invoice);
  });
  return untold;
}

/** What the exchange rate did to an advance in another currency is no part of the invoice. */
const [GAINS, LOSSES] = ['646', '656'] as const;

/**
 * Of these a voucher with the number and the whole amount tells the same, on whichever accounts: a part may have been paid
 * in advance.
 */
export function* totalsByNumber(
  lines: readonly LedgerLine[],
  invoices: ReadonlyMap<string, Invoice>,
): Steps<Map<string, Booking & { minor: number }>> {
  const vouchers = new Map<
    string,
    Booking & { number: string } & Record<'debit' | 'credit' | 'bought' | 'sold', number>
  >();
  yield* forEachInSteps(lines, (line) => {
    const { id, txDate: tarih, accountCode, debitMinor, creditMinor } = line;
    const number = numaraKatla(numberOf(line));
    const key = `${number}|${tarih}`;
    const sums = { debit: 0, credit: 0, bought: 0, sold: 0 };
    const voucher = vouchers.get(key) ?? { number, tarih, entryIds: [], ...sums };
    voucher.debit += debitMinor;
    voucher.credit += creditMinor;
    if (!accountCode.startsWith(LOSSES)) voucher.bought += debitMinor;
    if (!accountCode.startsWith(GAINS)) voucher.sold += creditMinor;
    voucher.entryIds.push(id);
    vouchers.set(key, voucher);
  });
  const whole = new Map<string, Booking & { minor: number }>();
  yield* forEachInSteps(vouchers.values(), ({ number, tarih, entryIds, debit, credit, bought, sold }) => {
    const { minor = 0, isExport = false } = invoices.get(number) ?? {};
    const exported = sold || credit;
    const isWhole = isExport ? isOneExport(minor, exported) : [bought, sold].includes(Math.abs(minor));
    if (debit === credit && isWhole)
      whole.set(number, { tarih, entryIds, minor: isExport ? exported : minor });
  });
  return whole;
}

const placeOf = (tarih: string, minor: number) => `${tarih}|${minor}`;

/**
 * The VAT of purchases whose vouchers bear a number of their own and hold no supplier's account, by its day and amount: many
 * ledgers have no invoice's number.
 */
export function* unnumberedVat(
  lines: readonly LedgerLine[],
  movements: readonly Movement[],
): Steps<Map<string, Booking[]>> {
  const ofSuppliers = new Set<string>();
  yield* forEachInSteps(movements, ({ tarih, number }) => void ofSuppliers.add(`${tarih}|${number}`));
  const vouchers = new Map<string, Booking & { minor: number }>();
  yield* forEachInSteps(lines, ({ id, txDate: tarih, debitMinor, ...line }) => {
    const number = numaraKatla(numberOf(line));
    const key = `${tarih}|${number}`;
    if (!debitMinor || !/^\d+$/.test(number) || ofSuppliers.has(key)) return;
    const voucher = vouchers.get(key) ?? { tarih, minor: 0, entryIds: [] };
    voucher.minor += debitMinor;
    voucher.entryIds.push(id);
    vouchers.set(key, voucher);
  });
  return Map.groupBy(vouchers.values(), ({ tarih, minor }) => placeOf(tarih, minor));
}

/** The invoices that were booked under their number, or on their day, though no movement has their whole amount. */
export function* paidAtOnce(
  invoices: readonly Invoice[],
  movements: readonly Movement[],
  {
    vat,
    totals,
    unnumbered,
  }: Record<'vat' | 'totals', BookedByNumber> & { unnumbered: Map<string, Booking[]> },
  { isSales, to }: { isSales: boolean; to: string },
): Steps<Map<Invoice, Movement>> {
  const knownOf = yield* knownNumbers(movements);
  const taken = new Set<string>();
  const paid = new Map<Invoice, Movement>();
  yield* forEachInSteps(invoices, (invoice) => {
    const { rows, number, belgeNo, taxNo, name, nameKey, isExport } = invoice;
    const known = knownOf(invoice);
    if (known === 'whole' || taken.has(number)) return;
    const byVat = known ? undefined : vat.get(number);
    const { vatMinor } = bookedOf(rows, isSales);
    const isByVat = byVat?.minor === vatMinor;
    const byNumber = isByVat ? byVat : totals.get(number);
    const booking =
      byNumber ?? (known ? undefined : unnumbered.get(placeOf(invoice.tarih, vatMinor ?? 0))?.pop());
    if (!booking) return;
    taken.add(number);
    const { tarih, entryIds } = booking;
    const minor = isExport && !isByVat && byNumber ? byNumber.minor : invoice.minor;
    const party = taxNo ?? nameKey;
    const isNextTo = tarih > to;
    paid.set(invoice, { belgeNo, number, tarih, party, name, nameKey, minor, isNextTo, entryIds });
  });
  return paid;
}

/** What the VAT account holds of sales under no invoice's number: shops that are paid at once book a day in one sum. */
export function* vatSums(
  lines: readonly LedgerLine[],
  invoices: readonly Invoice[],
  to: string,
): Steps<Movement[]> {
  const told = new Set<string>();
  yield* forEachInSteps(invoices, ({ number }) => void told.add(number));
  const sums = new Map<string, Movement>();
  yield* forEachInSteps(lines, (line) => {
    const { id, txDate: tarih, creditMinor } = line;
    const number = numaraKatla(numberOf(line));
    if (creditMinor <= 0 || (number && told.has(number))) return;
    const key = `${tarih}|${number}`;
    const known = sums.get(key);
    if (known) {
      known.minor += creditMinor;
      known.entryIds.push(id);
      return;
    }
    const unnamed = { belgeNo: null, number: '', name: null, nameKey: '', party: '' };
    sums.set(key, { ...unnamed, tarih, minor: creditMinor, isNextTo: tarih > to, entryIds: [id] });
  });
  return [...sums.values()];
}
