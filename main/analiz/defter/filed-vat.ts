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
import {
  type BookChange,
  formerEntries,
  isWrittenSince,
  type KeptEntry,
  type MadeReturn,
  provenChange,
} from './former-books.ts';
import { listed } from './untold-tax.ts';

export interface FiledVat extends MadeReturn {
  periodLabel: string;
  /** None where the return doesn't say. */
  base: Decimal | null;
  calculated: Decimal | null;
  /** The tax to pay; less than nothing where VAT was left over, whether carried on or asked back. */
  balance: Decimal | null;
  carried: Decimal | null;
  /** What the company owed in its sellers' place by the other return of these months, which this one may deduct. */
  ownCharge: Decimal;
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

const isPurchase = ({ kind }: BookEngineEntry) => PURCHASE_KINDS.includes(kind);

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

const ofMonths = <Entry extends { date: string }>(entries: readonly Entry[], months: readonly string[]) =>
  entries.filter(({ date }) => months.includes(date.slice(0, 7)));

/** A month without entries may have been kept elsewhere, unless its return was made of what was cancelled since. */
const isEmptied = (filed: FiledVat, cancelled: readonly KeptEntry[]): boolean =>
  cancelled.some(({ id, changedAt }) => id < filed.id && changedAt >= filed.notedAt) ||
  provenChange(filed, [], cancelled, ({ gone }) => isSame(salesDifference(filed, gone))) === true;

/**
 * The returns that tell of other sales than the book of their months. When an entry was written proves nothing: most come
 * after the return, from the list of which it was made.
 */
export function differingReturns(
  returns: readonly FiledVat[],
  entries: readonly BookEngineEntry[],
  isOfPart: (month: string) => boolean,
  cancelled: () => readonly KeptEntry[],
): string[] {
  const byMonth = Map.groupBy(entries, ({ date }) => date.slice(0, 7));
  return returns.flatMap((one) => {
    const { periodLabel, base, calculated } = one;
    const months = monthsOfPeriod(periodLabel);
    const own = months.flatMap((month) => byMonth.get(month) ?? []);
    if (!months.every(isOfPart)) return [];
    if (!own.length && !isEmptied(one, ofMonths(cancelled(), months))) return [];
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

/** By how much a return has deducted more than it was carried and these purchases bear out. */
function unborne({ calculated, balance }: FiledVat, own: readonly BookEngineEntry[], carried: Decimal) {
  const { charged, deductible } = vatOf(own, calculated);
  return (calculated ?? charged)
    .minus(balance ?? ZERO)
    .minus(carried)
    .minus(deductible);
}

/** Whether a later return has charged what an earlier one deducted too much (KDVK md. 35), or deducted that much less. */
function madeUpReader(returns: readonly FiledVat[], entries: readonly BookEngineEntry[]) {
  const byMonth = Map.groupBy(entries, ({ date }) => date.slice(0, 7));
  const carriedInto = carriedReader(returns);
  const isSameAmount = (one: Decimal, other: Decimal) => one.minus(other).abs().lte(ROUNDING);
  return (months: readonly string[], tooMuch: Decimal): boolean =>
    returns.some((later) => {
      const [first = '', ...others] = monthsOfPeriod(later.periodLabel);
      const own = [first, ...others].flatMap((month) => byMonth.get(month) ?? []);
      if (first <= (months.at(-1) ?? '') || !own.length || !later.balance) return false;
      const added = later.calculated?.minus(vatOf(own, null).charged);
      const less = unborne(later, own, carriedInto(first) ?? ZERO).neg();
      return (added && isSameAmount(added, tooMuch)) || isSameAmount(less, tooMuch);
    });
}

const resultText = (balance: Decimal): string =>
  `${balance.lt(0) ? 'devreden' : 'ödenecek'} KDV ${formatMoney(balance.abs())}`;

/** Without the VAT that a return has charged, only its result can tell of sales that were changed since. */
function otherResult(
  one: FiledVat,
  own: readonly BookEngineEntry[],
  former: readonly BookEngineEntry[],
  tooMuch: Decimal,
) {
  const { base, balance } = one;
  const isOfSales = !vatOf(own, null).charged.eq(vatOf(former, null).charged);
  // What its base tells, or a purchase that came late, is told as such.
  if (!balance || (base && !isSame(salesDifference(one, own))) || (tooMuch.lt(0) && !isOfSales)) return null;
  return `${resultText(balance)}, defterde ${resultText(balance.plus(tooMuch))}. Beyannameden sonra kayıt eklendi ya da iptal edildiyse düzeltme beyannamesi verin.`;
}

/**
 * The returns that fitted the purchases of their months until some were cancelled, or written anew with less VAT. Other
 * differences have other reasons, such as documents that came late.
 */
export function deductedThoughCancelled(
  returns: readonly FiledVat[],
  entries: readonly KeptEntry[],
  isOfPart: (month: string) => boolean,
  cancelled: () => readonly KeptEntry[],
): string[] {
  const byMonth = Map.groupBy(entries, ({ date }) => date.slice(0, 7));
  const carriedInto = carriedReader(returns);
  const isMadeUp = madeUpReader(returns, entries);
  return returns.flatMap((one) => {
    const { periodLabel, calculated, balance } = one;
    const months = monthsOfPeriod(periodLabel);
    const [first] = months;
    if (!first || !balance || !months.every(isOfPart)) return [];
    const own = months.flatMap((month) => byMonth.get(month) ?? []);
    const carried = carriedInto(first) ?? ZERO;
    const tooMuch = unborne(one, own, carried);
    if ((calculated ? tooMuch : tooMuch.abs()).lte(ROUNDING)) return [];
    const why = provenChange(one, own, ofMonths(cancelled(), months), (change) => {
      const { since, gone } = change;
      const former = formerEntries(own, change);
      if (unborne(one, former, carried).abs().gt(ROUNDING)) return null;
      if (!calculated) return otherResult(one, own, former, tooMuch);
      const bought = gone.filter((entry) => isPurchase(entry) && entry.vat.gt(0));
      const names = (bought.length ? bought : since).map(({ description }) => description);
      return `sonradan iptal edilen ya da düşürülen alışların KDV’si (${formatMoney(tooMuch)}) indirilmiş: ${listed(names)}. Defter doğruysa düzeltme beyannamesi verin.`;
    });
    return why && !isMadeUp(months, tooMuch)
      ? `${monthsText(months)} KDV beyannamesi deftere uymuyor: ${why}`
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

interface Deduction<Entry> {
  filed: FiledVat;
  months: readonly string[];
  deducted: Decimal;
  /** The VAT of the purchases of these months. */
  deductible: Decimal;
  /** What the book holds of a return's months. */
  own: readonly Entry[];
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
  const filed = returns.map((one) => ({ filed: one, months: monthsOfPeriod(one.periodLabel) }));
  const told = new Set(filed.flatMap(({ months }) => months));
  const untold = [...byMonth.keys()].filter((month) => !told.has(month));
  const parts = [...filed, ...untold.map((month) => ({ filed: null, months: [month] }))].toSorted((a, b) =>
    (a.months[0] ?? '').localeCompare(b.months[0] ?? ''),
  );
  const differing: Deduction<Entry>[] = [];
  let left = carriedIn;
  for (const { months, filed } of parts) {
    const { calculated = null, balance = null, carried = null } = filed ?? {};
    const own = months.flatMap((month) => byMonth.get(month) ?? []);
    // Another office kept that month; what its return carried on is the book's.
    if (!own.length) {
      left = carried ?? left;
      continue;
    }
    const { charged, deductible } = vatOf(own, calculated);
    const available = deductible.plus(left);
    if (filed && balance) {
      const deducted = (calculated ?? charged).minus(balance);
      const difference = available.minus(deducted);
      if (difference.abs().gt(ROUNDING))
        differing.push({ filed, months, deducted, deductible, own, difference });
    }
    left = carried ?? Decimal.max(available.minus(charged), ZERO);
  }
  return differing;
}

/** Of some purchases those whose VAT no return deducts. */
type NeverDeducted = (entries: readonly BookEngineEntry[]) => readonly BookEngineEntry[];

/** Of fewer returns nobody can tell that their book is always off. */
const LEAST_COMPARED = 3;

/**
 * Of whatever the returns have deducted beyond the purchases so far, the amount by which each goes further; with `mayBeFirst`
 * also where only last year's tell whether their book is always off.
 */
function excesses(
  returns: readonly FiledVat[],
  entries: readonly BookEngineEntry[],
  neverDeducted: NeverDeducted,
  mayBeFirst = false,
) {
  const all = deductions(returns, entries, ZERO);
  if (!all.some(({ difference }) => difference.lt(0))) return [];
  const never = new Set(neverDeducted(entries));
  const carriedInto = carriedReader(returns);
  const monthsWith = (some: readonly BookEngineEntry[]) => new Set(some.map(({ date }) => date.slice(0, 7)));
  const bearing = monthsWith(entries.filter((entry) => isPurchase(entry) && entry.vat.gt(0)));
  // Who books what he buys on the day on which he pays it is always off, and up to a month's purchases behind his returns.
  const booked = monthsWith(entries);
  const compared = returns.filter(
    ({ balance, periodLabel }) => balance && monthsOfPeriod(periodLabel).some((month) => booked.has(month)),
  );
  const isUsual = bearing.size * 2 > booked.size;
  const isOftenOff = !(mayBeFirst && compared.length < LEAST_COMPARED) && all.length * 2 > compared.length;
  const mostOfMonth = Decimal.max(...all.map(({ deductible }) => deductible));
  let ahead = ZERO;
  let missed = ZERO;
  const isMadeUp = madeUpReader(returns, entries);
  return all.flatMap(({ filed, months, own, difference, ...one }) => {
    const tooMuch = difference.neg().minus(missed).minus(filed.ownCharge);
    ahead = ahead.minus(difference).minus(filed.ownCharge);
    const leftOut = own.reduce((sum, entry) => (never.has(entry) ? sum.plus(entry.vat) : sum), ZERO);
    missed = Decimal.max(missed.plus(difference).minus(leftOut), ZERO);
    const carried = carriedInto(months[0] ?? '');
    // Without the VAT that it has charged, a return may lack sales just as well.
    const isKnown = carried && (filed.calculated || carried.gt(ROUNDING));
    // A book without the VAT of its purchases proves nothing.
    const isBooked = !one.deductible.isZero() || (isUsual && !own.some(isPurchase));
    const isProven = isKnown && isBooked && !(isOftenOff && ahead.lte(mostOfMonth));
    return tooMuch.gt(ROUNDING) && isProven && !isMadeUp(months, tooMuch)
      ? { ...one, months, carried, tooMuch }
      : [];
  });
}

interface BooksBeside {
  /** Last year's book: January deducts what came late of it. */
  entriesBefore: () => readonly BookEngineEntry[];
  neverDeducted: NeverDeducted;
}
const NOTHING_BESIDE: BooksBeside = { entriesBefore: () => [], neverDeducted: () => [] };

function provenExcesses(
  returns: readonly FiledVat[],
  entries: readonly BookEngineEntry[],
  isOfPart: (month: string) => boolean,
  { entriesBefore, neverDeducted }: BooksBeside,
) {
  const found = excesses(returns, entries, neverDeducted, true).filter(({ months }) =>
    months.every(isOfPart),
  );
  if (!found.length) return found;
  const before = entriesBefore();
  const firstMonths = new Set(found.map(({ months }) => months[0]));
  return excesses(returns, [...before, ...entries], neverDeducted).filter(({ months }) =>
    firstMonths.has(months[0]),
  );
}

/**
 * The returns that have deducted more than the purchases of their months, what the return before carried on and what earlier
 * ones had missed. A return has one total, so whether that is wrong or the book lacks purchases only its user knows.
 */
export function deductedTooMuch(
  returns: readonly FiledVat[],
  entries: readonly KeptEntry[],
  isOfPart: (month: string) => boolean,
  cancelled: () => readonly KeptEntry[],
  beside = NOTHING_BESIDE,
): string[] {
  const found = provenExcesses(returns, entries, isOfPart, beside);
  return found.flatMap(({ months, deducted, deductible, carried, tooMuch }) => {
    const isOfReturn = (month: string) => months.includes(month);
    if (deductedThoughCancelled(returns, entries, isOfReturn, cancelled).length) return [];
    const hasCarry = carried.gt(ROUNDING);
    const carry = hasCarry ? `önceki dönemden devreden ${formatMoney(carried)}, ` : '';
    return `${monthsText(months)} KDV beyannamesinde ${formatMoney(tooMuch)} fazla indirilmiş görünüyor: indirilen ${formatMoney(deducted)}; ${carry}defterdeki alışların KDV’si ${formatMoney(deductible)}. ${hasCarry ? 'Devreden yanlış' : 'İndirilecek KDV yanlış'} yazıldıysa düzeltme beyannamesi verin; defterde eksik alış varsa ekleyin. Fark 2 No.lu beyannameyle ya da gümrükte ödenen KDV’yse doğrudur.`;
  });
}

/**
 * How much less the last of some returns would carry on if they told of all sales in the book, and deducted no more than its
 * purchases. Where a return has tax to pay, a sale that it lacks raises that tax and takes nothing from the next one.
 */
export function carriedTooMuch(
  returns: readonly FiledVat[],
  entries: readonly BookEngineEntry[],
  beside = NOTHING_BESIDE,
): Decimal {
  const byMonth = Map.groupBy(entries, ({ date }) => date.slice(0, 7));
  const overDeducted = new Map(
    provenExcesses(returns, entries, () => true, beside).map(({ months, tooMuch }) => [months[0], tooMuch]),
  );
  const leftOf = (balance: Decimal) => Decimal.max(balance.neg(), ZERO);
  let excess = ZERO;
  for (const { months, ...one } of returns
    .map((one) => ({ ...one, months: monthsOfPeriod(one.periodLabel) }))
    .toSorted((a, b) => (a.months[0] ?? '').localeCompare(b.months[0] ?? ''))) {
    const own = months.flatMap((month) => byMonth.get(month) ?? []);
    const untold = own.length ? salesDifference(one, own).untoldVat : ZERO;
    const lacking = untold.plus(overDeducted.get(months[0]) ?? ZERO);
    const balance = one.balance ?? ZERO;
    const tooMuch = leftOf(balance).minus(leftOf(balance.plus(lacking).plus(excess)));
    excess = Decimal.min(tooMuch, one.carried ?? ZERO);
  }
  return Decimal.max(excess, ZERO);
}

export const carriedTooMuchText = (excess: Decimal): string =>
  `Önceki KDV beyannameleri deftere uymuyor: defterdeki satış ve alışlarla devreden KDV ${formatMoney(excess)} azalır, burada azaltılmadı. Düzeltme beyannamesi verip Beyannamelere kaydedin.`;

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

/** The VAT by which what came since exceeds what was taken back for it: an entry is corrected by writing it anew. */
function gained({ since, gone }: BookChange): KeptEntry[] {
  const bears = (entry: KeptEntry) => isPurchase(entry) && entry.vat.gt(0);
  let less = gone.filter(bears).reduce((sum, { vat }) => sum.plus(vat), ZERO);
  return since
    .filter(bears)
    .toSorted((a, b) => b.vat.comparedTo(a.vat))
    .flatMap((entry) => {
      const taken = Decimal.min(less, entry.vat);
      less = less.minus(taken);
      return entry.vat.gt(taken) ? { ...entry, vat: entry.vat.minus(taken) } : [];
    });
}

/**
 * The purchases that were written after the return of their month, or written anew with more VAT, and deducted in none: to
 * the kuruş what it lacks. Where the whole month was written after it, nothing tells which of them it knew.
 */
export function deductedNowhere(
  returns: readonly FiledVat[],
  entries: readonly KeptEntry[],
  carriedIn: Decimal,
  cancelled: readonly KeptEntry[],
): readonly KeptEntry[] {
  let open: readonly KeptEntry[] = [];
  for (const { filed, months, own, difference } of deductions(returns, entries, carriedIn)) {
    if (difference.lt(0)) {
      const written = open.filter(({ writtenAt }) => !isWrittenSince(writtenAt, filed.filedOn));
      const madeUp =
        [open, written].map((some) => addingUpTo(difference.neg(), some)).find(Boolean) ?? written;
      open = open.filter((entry) => !madeUp.includes(entry));
      continue;
    }
    const late = provenChange(filed, own, ofMonths(cancelled, months), (change) =>
      addingUpTo(difference, gained(change)),
    );
    open = [...open, ...(late ?? [])];
  }
  return open;
}
