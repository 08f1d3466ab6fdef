// Whether a single-entry book and its returns of profit and of withheld tax tell the same.
import type { BookAccountSummary, BookEngineEntry } from '#engine/analiz/books/records.ts';
import { SPENDING_KINDS } from '#shared/analiz/defter/entries.ts';
import { addMonths } from '#shared/dates/months.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { formatMoney } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { provided } from '../../runtime/provided.ts';

export interface FiledIncome {
  /** Ids sort in the order in which records were made. */
  id: string;
  kind: 'gecici' | 'yillik' | 'muhtasar';
  periodLabel: string;
  /** Of the fiscal year, where several bear its name. */
  periodId: string | null;
  /** None where the return doesn't say. */
  profit: Decimal | null;
  base: Decimal | null;
  /** As calculated or withheld, before anything is taken off. */
  tax: Decimal | null;
}

/** What the company's returns in force say of its profit and of the tax that it withheld. */
export const filedIncome = provided<{ of(db: Db, companyId: string): readonly FiledIncome[] }>(
  'verilen kazanç ve stopaj beyannameleri',
);

/** Returns round their kuruş. */
const ROUNDING = 1;
/** A provisional return may fall short by so much of what it should say (GVK mük. md. 120). */
const TOLERATED = 0.1;

const taxable = (amount: Decimal) => Decimal.max(amount, ZERO);
const isSame = (one: Decimal, other: Decimal) => one.minus(other).abs().lte(ROUNDING);
const isNear = (declared: Decimal, booked: Decimal) =>
  declared
    .minus(booked)
    .abs()
    .lte(Decimal.max(booked.times(TOLERATED), ROUNDING));

export interface BookedQuarter {
  summary: BookAccountSummary;
  /** Each of which may have lowered the base of the return, but not the profit of the book. */
  deductions: readonly Decimal[];
  /** A later return of the year counts from its first day, too, and has made up for what was paid too much. */
  isMadeUp: boolean;
}

/** What a provisional return says, and what the book gives for it. */
function comparedWith({ profit, base, tax }: FiledIncome, booked: Decimal, computed: Decimal | null) {
  if (profit) return { what: 'ticari kâr', declared: profit, known: booked };
  if (base) return { what: 'matrah', declared: base, known: booked };
  return tax && computed ? { what: 'hesaplanan vergi', declared: tax, known: computed } : null;
}

/** Why a provisional return doesn't fit the book of its months. */
export function differingQuarter(
  filed: FiledIncome,
  { summary, deductions, isMadeUp }: BookedQuarter,
): string | null {
  const { provisionalTax, nonDeductible } = summary;
  const booked = summary.profit.value;
  // Without an inventory, or while months may lack, nobody knows the profit.
  if (!booked || summary.profit.status !== 'kesin' || !provisionalTax?.applicable) return null;
  const computed = provisionalTax.computed.value;
  const compared = comparedWith(filed, booked, computed);
  if (!compared) return null;
  const { what, declared, known } = compared;
  const rate = booked.gt(0) && computed ? computed.div(booked) : null;
  const isTax = known !== booked;
  const [said, should] = [taxable(declared), taxable(known)];
  const isShort = said.lt(should);
  const lowered = filed.profit
    ? // Some books deduct it, and the return adds it again.
      [nonDeductible.value ?? ZERO]
    : deductions.map((one) => (isTax && rate ? one.times(rate) : one));
  const expected = [should, ...(isShort ? lowered.map((one) => taxable(known.minus(one))) : [])];
  if (expected.some((one) => isNear(said, one)) || (!isShort && isMadeUp)) return null;
  const difference = Decimal.min(...expected.filter((one) => one.gt(said) === isShort))
    .minus(said)
    .abs();
  const tax = isTax ? difference : rate && difference.times(rate);
  const amount = tax ? `${formatMoney(tax)} ` : '';
  const advice = isShort
    ? `Vergi ${amount}eksik beyan edilmiş görünüyor; %10’u aşan eksik için ceza ve gecikme faizi istenir (GVK mük. md. 120). Beyannameden sonra deftere kayıt eklendiyse ya da iptal edildiyse düzeltme beyannamesi verin; defterde eksik gider varsa ekleyin.`
    : `Vergi ${amount}fazla beyan edilmiş görünüyor. Beyannameden sonra deftere kayıt eklendiyse ya da iptal edildiyse fazlasını düzeltme beyannamesiyle geri alabilir ya da sonraki dönemin vergisinden düşebilirsiniz; defterde eksik gelir varsa ekleyin.`;
  const asked =
    isShort && !filed.profit
      ? ' Beyannamede istisna, indirim ya da geçmiş yıl zararı düşüldüyse beyannamenin ticari kârını Beyannamelere yazın.'
      : '';
  return `${filed.periodLabel} geçici vergi beyannamesi deftere uymuyor: ${what} ${formatMoney(declared)}, defterde ${formatMoney(known)}. ${advice}${asked}`;
}

/**
 * Why an annual return doesn't fit the book of its year. A person's base also holds other income and what he may deduct: it
 * proves something only where it fits the profit as it was before the book changed.
 */
export function differingYear(
  { periodLabel, profit, base }: FiledIncome,
  booked: Decimal,
  formerProfits: readonly Decimal[],
): string | null {
  const declared = profit ?? base;
  if (!declared || isSame(declared, profit ? booked : taxable(booked))) return null;
  const former = formerProfits.find((one) => {
    const change = booked.minus(one).abs();
    const told = profit ? one : taxable(one);
    return (
      change.gt(ROUNDING) &&
      declared
        .minus(told)
        .abs()
        .lte(Decimal.max(change.times(TOLERATED), ROUNDING))
    );
  });
  if (!former) return null;
  const change = booked.minus(former);
  return `${periodLabel} yıllık beyannamesi deftere uymuyor: ${profit ? 'ticari kâr' : 'matrah'} ${formatMoney(declared)}, defterdeki kazanç ${formatMoney(booked)}. Beyannameden sonra eklenen ya da iptal edilen kayıtlar kazancı ${formatMoney(change.abs())} ${change.gt(0) ? 'artırdı: düzeltme beyannamesi verin' : 'azalttı: düzeltme beyannamesiyle fazla vergiyi geri alabilirsiniz'}.`;
}

const withheldIn = (months: readonly string[], entries: readonly BookEngineEntry[]) =>
  entries.reduce(
    (sum, { kind, date, withholding }) =>
      SPENDING_KINDS.includes(kind) && months.includes(date.slice(0, 7)) ? sum.plus(withholding) : sum,
    ZERO,
  );

/**
 * The withholding returns that tell of less than the book of their months has withheld, or just of what was cancelled
 * since. They also hold the tax of wages, so that more than the book has proves nothing.
 */
export function differingWithholdings(
  returns: readonly FiledIncome[],
  entries: readonly BookEngineEntry[],
  cancelled: readonly BookEngineEntry[],
  isOfPart: (month: string) => boolean,
): string[] {
  const own = returns.flatMap(({ kind, periodLabel, tax }) => {
    const months = monthsOfPeriod(periodLabel);
    if (kind !== 'muhtasar' || !tax || !months.length || !months.every(isOfPart)) return [];
    const booked = withheldIn(months, entries);
    return { months, tax, booked, lacking: booked.minus(tax) };
  });
  return own.flatMap(({ months, tax, booked, lacking }) => {
    const [first = '', last = ''] = [months[0], months.at(-1)];
    // Tax is withheld when the invoice is paid or booked: the return next to it may tell of it.
    const isBeside = own.some(
      (other) =>
        (other.months.at(-1) === addMonths(first, -1) || other.months[0] === addMonths(last, 1)) &&
        isSame(other.lacking.neg(), lacking),
    );
    const gone = cancelled.filter(
      ({ kind, withholding, date }) =>
        SPENDING_KINDS.includes(kind) && withholding.gt(0) && months.includes(date.slice(0, 7)),
    );
    const isCancelled =
      lacking.lt(-ROUNDING) &&
      [gone, ...gone.map((one) => [one])].some((some) => isSame(withheldIn(months, some), lacking.neg()));
    if (isBeside || !(lacking.gt(ROUNDING) || isCancelled)) return [];
    const name = [...new Set([first, last])].map(formatMonth).join('–');
    return `${name} muhtasar beyannamesi deftere uymuyor: kesilen vergi ${formatMoney(tax)}, defterde ${formatMoney(booked)}. Beyannameden sonra stopajlı gider eklendiyse ya da iptal edildiyse düzeltme beyannamesi verin.`;
  });
}
