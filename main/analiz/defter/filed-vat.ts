// Whether a single-entry book and its VAT returns tell of the same sales and purchases.
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { PURCHASE_KINDS, SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { addMonths } from '#shared/dates/months.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { formatMoney } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { provided } from '../../runtime/provided.ts';

export interface FiledVat {
  periodLabel: string;
  /** None where the return doesn't say. */
  base: Decimal | null;
  calculated: Decimal | null;
  /** The tax to pay; less than nothing where VAT was left over, whether carried on or asked back. */
  balance: Decimal | null;
  carried: Decimal | null;
  /** When it was filed, or else noted. */
  filedOn: string;
}

/** What the company's VAT returns in force say. */
export const filedVat = provided<{
  of(db: Db, companyId: string): readonly FiledVat[];
  /** What a period's trial balance is estimated to carry on; none where it doesn't tell. */
  estimatedCarry(db: Db, companyId: string, periodId: string): Decimal | null;
}>('verilen KDV beyannameleri');

/** Invoices are rounded one by one, a return as a whole. */
const ROUNDING = 1;
const CENT = 0.01;

const monthsText = (months: readonly string[]) =>
  [...new Set([months.at(0), months.at(-1)])].map(formatMonth).join('–');

function differenceTo({ base, calculated }: FiledVat, sales: readonly BookEngineEntry[]) {
  const sum = (amountOf: (entry: BookEngineEntry) => Decimal) =>
    sales.reduce((total, entry) => total.plus(amountOf(entry)), ZERO);
  const [bookedBase, bookedVat] = [
    sum(({ amount }) => amount),
    sum(({ vat, vatWithheld }) => vat.minus(vatWithheld)),
  ];
  const isOtherBase = base?.minus(bookedBase).abs().gt(ROUNDING);
  // A return also holds VAT that was deducted before and is added again.
  const missingVat = bookedVat.minus(calculated ?? bookedVat);
  const isOtherVat = (isOtherBase || !base ? missingVat.abs() : missingVat).gt(ROUNDING);
  return { bookedBase, bookedVat, isOtherBase, untoldVat: isOtherVat ? missingVat : ZERO };
}

const isSame = ({ isOtherBase, untoldVat }: ReturnType<typeof differenceTo>): boolean =>
  !isOtherBase && untoldVat.isZero();

/**
 * How the taxed sales of a return's months differ from what it says. What customers sent back stands among its deductions and
 * what went back to suppliers among its sales (KDVK md. 35), where they haven't just lowered the one or the other.
 */
function salesDifference(filed: FiledVat, own: readonly BookEngineEntry[]) {
  const taxed = own.filter(({ vat }) => !vat.isZero());
  const lessReturned = taxed.filter(({ kind }) => SALES_KINDS.includes(kind));
  const sold = lessReturned.filter(({ vat }) => vat.gt(0));
  const sentBack = taxed
    .filter(({ kind, vat }) => PURCHASE_KINDS.includes(kind) && vat.lt(0))
    .map((entry) => ({ ...entry, amount: entry.amount.neg(), vat: entry.vat.neg(), vatWithheld: ZERO }));
  const asFiled = differenceTo(filed, [...sold, ...sentBack]);
  const others = [lessReturned, sold, [...lessReturned, ...sentBack]];
  return isSame(asFiled)
    ? asFiled
    : (others.map((sales) => differenceTo(filed, sales)).find(isSame) ?? asFiled);
}

/**
 * The returns that tell of other sales than the book of their months. When an entry was written proves nothing: most come
 * after the return, from the list of which it was made.
 */
export function differingReturns(
  returns: readonly FiledVat[],
  entries: readonly BookEngineEntry[],
  isOfPart: (month: string) => boolean,
): string[] {
  const byMonth = Map.groupBy(entries, ({ date }) => date.slice(0, 7));
  return returns.flatMap((one) => {
    const { periodLabel, base, calculated } = one;
    const months = monthsOfPeriod(periodLabel);
    const own = months.flatMap((month) => byMonth.get(month) ?? []);
    if (!own.length || !months.every(isOfPart)) return [];
    const { bookedBase, bookedVat, isOtherBase, untoldVat } = salesDifference(one, own);
    const differences = [
      ...(base && isOtherBase ? [`matrah ${formatMoney(base)}, defterde ${formatMoney(bookedBase)}`] : []),
      ...(calculated && !untoldVat.isZero()
        ? [`hesaplanan KDV ${formatMoney(calculated)}, defterde ${formatMoney(bookedVat)}`]
        : []),
    ];
    return differences.length
      ? `${monthsText(months)} KDV beyannamesi deftere uymuyor: ${differences.join('; ')}. Beyannameden sonra satış eklendi ya da iptal edildiyse düzeltme beyannamesi verin; defterde eksik satış varsa ekleyin.`
      : [];
  });
}

/** What was sent back stands on the other side of a return, unless its own side there lacks it. */
function vatOf(entries: readonly BookEngineEntry[], calculated: Decimal | null) {
  let [charged, deductible, soldBack, sentBack] = [ZERO, ZERO, ZERO, ZERO];
  for (const { kind, vat, vatWithheld } of entries) {
    const isSale = SALES_KINDS.includes(kind);
    if (!isSale && !PURCHASE_KINDS.includes(kind)) continue;
    const amount = isSale ? vat.minus(vatWithheld) : vat;
    if (isSale === amount.gt(0)) charged = charged.plus(amount.abs());
    else deductible = deductible.plus(amount.abs());
    if (amount.lt(0) && isSale) soldBack = soldBack.minus(amount);
    else if (amount.lt(0)) sentBack = sentBack.minus(amount);
  }
  const less = charged.minus(calculated ?? charged);
  const takenOff = [soldBack, sentBack, soldBack.plus(sentBack)].find((back) =>
    back.minus(less).abs().lte(ROUNDING),
  );
  return { charged: charged.minus(takenOff ?? ZERO), deductible: deductible.minus(takenOff ?? ZERO) };
}

/** All or one of some purchases whose VAT is an amount to the kuruş. */
const addingUpTo = <Entry extends { vat: Decimal }>(
  amount: Decimal,
  entries: readonly Entry[],
): readonly Entry[] | undefined =>
  [entries, ...entries.map((entry) => [entry])].find((some) =>
    some
      .reduce((sum, { vat }) => sum.plus(vat), ZERO)
      .minus(amount)
      .abs()
      .lte(CENT),
  );

/** What the return before a month has carried on into it. */
function carriedReader(returns: readonly FiledVat[]) {
  const carriedOn = new Map(
    returns.map(({ periodLabel, carried }) => [monthsOfPeriod(periodLabel).at(-1), carried]),
  );
  return (month: string) => carriedOn.get(addMonths(month, -1));
}

/**
 * The returns that have deducted the VAT of purchases which were cancelled since: to the kuruş what the book of their months
 * lacks. Other differences have other reasons, such as documents that came late.
 */
export function deductedThoughCancelled(
  returns: readonly FiledVat[],
  entries: readonly BookEngineEntry[],
  isOfPart: (month: string) => boolean,
  cancelled: () => readonly Pick<BookEngineEntry, 'date' | 'kind' | 'description' | 'vat'>[],
): string[] {
  const byMonth = Map.groupBy(entries, ({ date }) => date.slice(0, 7));
  const carriedInto = carriedReader(returns);
  return returns.flatMap(({ periodLabel, calculated, balance }) => {
    const months = monthsOfPeriod(periodLabel);
    const [first] = months;
    if (!first || !calculated || !balance || !months.every(isOfPart)) return [];
    const { deductible } = vatOf(
      months.flatMap((month) => byMonth.get(month) ?? []),
      calculated,
    );
    const deducted = calculated.minus(balance).minus(carriedInto(first) ?? ZERO);
    const tooMuch = deducted.minus(deductible);
    if (tooMuch.lte(ROUNDING)) return [];
    const gone = cancelled().filter(
      ({ date, kind, vat }) =>
        PURCHASE_KINDS.includes(kind) && vat.gt(0) && months.includes(date.slice(0, 7)),
    );
    const found = addingUpTo(tooMuch, gone);
    return found
      ? `${monthsText(months)} KDV beyannamesi deftere uymuyor: sonradan iptal edilen alışların KDV’si (${formatMoney(tooMuch)}) indirilmiş: ${found.map(({ description }) => description).join(', ')}. Belgesi iptal edildiyse düzeltme beyannamesi verin.`
      : [];
  });
}

/** The returns that have deducted just the purchases of their months, though the return before carried VAT on (KDVK md. 29/2). */
export function forgottenCarries(
  returns: readonly FiledVat[],
  entries: readonly BookEngineEntry[],
  isOfPart: (month: string) => boolean,
): string[] {
  const byMonth = Map.groupBy(entries, ({ date }) => date.slice(0, 7));
  const carriedInto = carriedReader(returns);
  return returns.flatMap(({ periodLabel, calculated, balance }) => {
    const months = monthsOfPeriod(periodLabel);
    const own = months.flatMap((month) => byMonth.get(month) ?? []);
    const carried = months[0] && carriedInto(months[0]);
    if (!own.length || !balance || !carried || carried.lte(ROUNDING) || !months.every(isOfPart)) return [];
    const { charged, deductible } = vatOf(own, calculated);
    const deducted = (calculated ?? charged).minus(balance);
    return deducted.minus(deductible).abs().lte(ROUNDING)
      ? `${monthsText(months)} KDV beyannamesinde önceki dönemden devreden ${formatMoney(carried)} indirilmemiş: indirilen ${formatMoney(deducted)} yalnız defterdeki alışların KDV’sidir. Düzeltme beyannamesi verin (KDVK md. 29/2).`
      : [];
  });
}

/**
 * How much less the last return of a fiscal year would carry on if the returns told of all sales in its book. Where a return
 * has tax to pay, a sale that it lacks raises that tax and takes nothing from the next one.
 */
export function carriedTooMuch(returns: readonly FiledVat[], entries: readonly BookEngineEntry[]): Decimal {
  const byMonth = Map.groupBy(entries, ({ date }) => date.slice(0, 7));
  const leftOf = (balance: Decimal) => Decimal.max(balance.neg(), ZERO);
  let excess = ZERO;
  for (const { months, ...one } of returns
    .map((one) => ({ ...one, months: monthsOfPeriod(one.periodLabel) }))
    .toSorted((a, b) => (a.months[0] ?? '').localeCompare(b.months[0] ?? ''))) {
    const own = months.flatMap((month) => byMonth.get(month) ?? []);
    const untold = own.length ? salesDifference(one, own).untoldVat : ZERO;
    const balance = one.balance ?? ZERO;
    const tooMuch = leftOf(balance).minus(leftOf(balance.plus(untold).plus(excess)));
    excess = Decimal.min(tooMuch, one.carried ?? ZERO);
  }
  return Decimal.max(excess, ZERO);
}

interface Deduction<Entry> {
  months: readonly string[];
  deducted: Decimal;
  /** The VAT of the purchases of these months. */
  deductible: Decimal;
  /** What the book holds of a return's months. */
  own: readonly Entry[];
  filedOn: string;
  /** What the return hasn't deducted of it; less than nothing where it has deducted more. */
  difference: Decimal;
}

/** How each return of some months differs from what their book has to deduct. */
function deductions<Entry extends BookEngineEntry>(
  returns: readonly FiledVat[],
  entries: readonly Entry[],
  carriedIn: Decimal,
): Deduction<Entry>[] {
  const byMonth = Map.groupBy(entries, ({ date }) => date.slice(0, 7));
  const filed = returns.map((one) => ({ ...one, months: monthsOfPeriod(one.periodLabel) }));
  const told = new Set(filed.flatMap(({ months }) => months));
  const untold = [...byMonth.keys()].filter((month) => !told.has(month));
  const parts = [
    ...filed,
    ...untold.map((month) => ({
      months: [month],
      calculated: null,
      balance: null,
      carried: null,
      filedOn: '',
    })),
  ].toSorted((a, b) => (a.months[0] ?? '').localeCompare(b.months[0] ?? ''));
  const differing: Deduction<Entry>[] = [];
  let left = carriedIn;
  for (const { months, calculated, balance, carried, filedOn } of parts) {
    const own = months.flatMap((month) => byMonth.get(month) ?? []);
    // Another office kept that month; what its return carried on is the book's.
    if (!own.length) {
      left = carried ?? left;
      continue;
    }
    const { charged, deductible } = vatOf(own, calculated);
    const available = deductible.plus(left);
    if (balance) {
      const deducted = (calculated ?? charged).minus(balance);
      const difference = available.minus(deducted);
      if (difference.abs().gt(ROUNDING))
        differing.push({ months, deducted, deductible, own, filedOn, difference });
    }
    left = carried ?? Decimal.max(available.minus(charged), ZERO);
  }
  return differing;
}

/**
 * The returns that have deducted more than the purchases of their months, what the return before carried on and what earlier
 * ones had missed. A return has one total, so whether its carry is wrong or the book lacks purchases only its user knows.
 */
export function deductedTooMuch(
  returns: readonly FiledVat[],
  entries: readonly BookEngineEntry[],
  isOfPart: (month: string) => boolean,
  cancelled: Parameters<typeof deductedThoughCancelled>[3],
): string[] {
  const carriedInto = carriedReader(returns);
  let missed = ZERO;
  return deductions(returns, entries, ZERO).flatMap(({ months, deducted, deductible, difference }) => {
    const tooMuch = difference.neg().minus(missed);
    missed = Decimal.max(missed.plus(difference), ZERO);
    const carried = carriedInto(months[0] ?? '');
    // A book without the VAT of its purchases proves nothing.
    if (tooMuch.lte(ROUNDING) || !carried?.gt(ROUNDING) || deductible.isZero() || !months.every(isOfPart))
      return [];
    const isOfReturn = (month: string) => months.includes(month);
    if (deductedThoughCancelled(returns, entries, isOfReturn, cancelled).length) return [];
    return `${monthsText(months)} KDV beyannamesinde ${formatMoney(tooMuch)} fazla indirilmiş görünüyor: indirilen ${formatMoney(deducted)}; önceki dönemden devreden ${formatMoney(carried)}, defterdeki alışların KDV’si ${formatMoney(deductible)}. Devreden yanlış yazıldıysa düzeltme beyannamesi verin; defterde eksik alış varsa ekleyin. Fark 2 No.lu beyannameyle ya da gümrükte ödenen KDV’yse doğrudur.`;
  });
}

/**
 * The VAT of purchases that the book of a fiscal year holds and its returns haven't deducted: documents that came after the
 * return of their month lower a later one, also next year's (KDVK md. 29/3). What a later return of the year made up for is
 * no longer among it, nor of what the year before had left.
 */
export const deductibleLater = (
  returns: readonly FiledVat[],
  entries: readonly BookEngineEntry[],
  carriedIn: Decimal,
  leftBefore = ZERO,
): Decimal =>
  deductions(returns, entries, carriedIn).reduce(
    (missed, { difference }) => Decimal.max(missed.plus(difference), ZERO),
    leftBefore,
  );

/** What was written on the day of a return is what it was made of. */
export const isWrittenSince = (writtenAt: string, filedOn: string): boolean =>
  writtenAt.slice(0, filedOn.length) > filedOn;

/**
 * The purchases that were written after the return of their month and deducted in none: to the kuruş what it lacks. Where the
 * whole month was written after it, nothing tells which of them it knew.
 */
export function deductedNowhere<Entry extends BookEngineEntry & { writtenAt: string }>(
  ...of: [returns: readonly FiledVat[], entries: readonly Entry[], carriedIn: Decimal]
): readonly Entry[] {
  let open: readonly Entry[] = [];
  for (const { own, filedOn, difference } of deductions(...of)) {
    const isSince = ({ writtenAt }: Entry) => isWrittenSince(writtenAt, filedOn);
    if (difference.lt(0)) {
      const written = open.filter((entry) => !isSince(entry));
      const madeUp = addingUpTo(difference.neg(), written) ?? written;
      open = open.filter((entry) => !madeUp.includes(entry));
      continue;
    }
    const since = own.filter(isSince);
    const late = since.filter(({ kind, vat }) => PURCHASE_KINDS.includes(kind) && vat.gt(0));
    if (since.length < own.length) open = [...open, ...(addingUpTo(difference, late) ?? [])];
  }
  return open;
}
