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
import { type KeptEntry, type MadeReturn, provenChange } from './former-books.ts';

export interface FiledIncome extends MadeReturn {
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
export const TOLERATED = 0.1;

const taxable = (amount: Decimal) => Decimal.max(amount, ZERO);
const isSame = (one: Decimal, other: Decimal) => one.minus(other).abs().lte(ROUNDING);
const isNear = (declared: Decimal, booked: Decimal) =>
  declared
    .minus(booked)
    .abs()
    .lte(Decimal.max(booked.times(TOLERATED), ROUNDING));

export interface FormerProfit {
  profit: Decimal;
  /** Of income tax, from what was earned. */
  withheld: Decimal;
  /** Something that it held was taken back since, which no return can have left out on purpose. */
  hasLost: boolean;
  /** The book was whole when the return was noted, and has changed since: that is no part of it, whatever else it holds. */
  isSince?: boolean;
}

export interface BookedQuarter {
  summary: BookAccountSummary;
  /** What the book had when the return was made, where it has changed since. */
  former: FormerProfit | null;
  /** Without an inventory, or while months may lack, nobody knows the profit, unless the return fitted it before it changed. */
  isKnown: boolean;
  /** Of provisional tax, where the profit doesn't tell it. */
  rate: Decimal | null;
  /** Each of which may have lowered the base of the return, but not the profit of the book. */
  deductions: readonly Decimal[];
  /** A later return of the year counts from its first day, too, and has made up for what was paid too much. */
  isMadeUp: boolean;
  /** Of its year. */
  isLast: boolean;
}

/** What a provisional return says, and what the book gives for it. */
function comparedWith({ profit, base, tax }: FiledIncome, booked: Decimal, computed: Decimal | null) {
  if (profit) return { what: 'ticari kâr', declared: profit, known: booked };
  if (base) return { what: 'matrah', declared: base, known: booked };
  return tax && computed ? { what: 'hesaplanan vergi', declared: tax, known: computed } : null;
}

/** Whether a return says to the kuruş what a book had. */
export function fitsProfit(
  { profit, base, tax }: FiledIncome,
  booked: Decimal,
  rate: Decimal | null,
): boolean {
  if (profit) return isSame(profit, booked);
  if (base) return isSame(base, taxable(booked));
  return tax !== null && rate !== null && isSame(tax, taxable(booked).times(rate));
}

/** Provisional tax that was paid too much is set off next time; after the year's last quarter by the annual return. */
export const excessTaken = (isLast: boolean): string =>
  `düzeltme beyannamesiyle geri alabilir ya da ${isLast ? 'yıllık beyannamenin' : 'sonraki dönemin'} vergisinden düşebilirsiniz`;

const TAX_CHANGES = {
  more: 'eksik beyan edilmiş görünüyor; %10’u aşan eksik için ceza ve gecikme faizi istenir (GVK mük. md. 120). Beyannameden sonra deftere kayıt eklendiyse ya da iptal edildiyse düzeltme beyannamesi verin; defterde eksik gider varsa ekleyin.',
  less: (isLast: boolean) =>
    `fazla beyan edilmiş görünüyor. Beyannameden sonra deftere kayıt eklendiyse ya da iptal edildiyse fazlasını ${excessTaken(isLast)}; defterde eksik gelir varsa ekleyin.`,
  none: 'Ödenecek vergi bununla değişmiyor: gelirden kesilen vergi, hesaplananı iki durumda da karşılıyor.',
};

/** Why a provisional return doesn't fit the book of its months. */
export function differingQuarter(
  filed: FiledIncome,
  { summary, former, isKnown, rate: ownRate, deductions, isMadeUp, isLast }: BookedQuarter,
): string | null {
  const { provisionalTax, nonDeductible } = summary;
  const booked = summary.profit.value;
  if (!booked || !isKnown || !provisionalTax?.applicable) return null;
  const computed = provisionalTax.computed.value;
  const compared = comparedWith(filed, booked, computed);
  if (!compared) return null;
  const { what, declared, known } = compared;
  const rate = booked.gt(0) && computed ? computed.div(booked) : ownRate;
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
  // What is withheld from fees is often more than the tax: then nothing was paid, and nothing is due.
  const withheld = summary.withholding.onIncome.value ?? ZERO;
  const taxThen = isTax ? said : rate && said.times(rate);
  const due =
    tax && taxThen
      ? taxable((isShort ? taxThen.plus(tax) : taxThen.minus(tax)).minus(withheld)).minus(
          taxable(taxThen.minus(former?.withheld ?? withheld)),
        )
      : null;
  const isMore = due ? due.gt(0) : isShort;
  const amount = due ? `${formatMoney(due.abs())} ` : '';
  const advice = due?.abs().lte(ROUNDING)
    ? TAX_CHANGES.none
    : `Vergi ${amount}${isMore ? TAX_CHANGES.more : TAX_CHANGES.less(isLast)}`;
  const asked =
    isShort && !filed.profit
      ? ' Beyannamede istisna, indirim ya da geçmiş yıl zararı düşüldüyse beyannamenin ticari kârını Beyannamelere yazın.'
      : '';
  return `${filed.periodLabel} geçici vergi beyannamesi deftere uymuyor: ${what} ${formatMoney(declared)}, defterde ${formatMoney(known)}. ${advice}${asked}`;
}

/** Of a book whose stock nobody knows, what it has gained or lost since a provisional return is known all the same. */
export function changedQuarter(
  { periodLabel, profit, base }: FiledIncome,
  { summary, isMadeUp, isLast }: Pick<BookedQuarter, 'summary' | 'isMadeUp' | 'isLast'>,
  former: FormerProfit | undefined,
): string | null {
  const [declared, booked] = [profit ?? base, summary.profit.value];
  if (!former?.isSince || !declared || !booked || !summary.provisionalTax?.applicable) return null;
  const change = booked.minus(former.profit);
  const should = taxable(declared.plus(change));
  if (isNear(taxable(declared), should) || (change.lt(0) && isMadeUp)) return null;
  return `${periodLabel} geçici vergi beyannamesi deftere uymuyor: beyannameden sonra eklenen ya da iptal edilen kayıtlar kazancı ${formatMoney(change.abs())} ${change.gt(0) ? 'artırdı. Beyannamede yoklarsa düzeltme beyannamesi verin: %10’u aşan eksik için ceza ve gecikme faizi istenir (GVK mük. md. 120)' : `azalttı. Beyannamede yoklarsa fazlasını ${excessTaken(isLast)}`}.`;
}

/**
 * Why an annual return doesn't fit the book of its year. A person's base also holds other income and what he may deduct: it
 * proves something only where it fits the profit as it was before the book changed, and most the one that is nearest.
 */
export function differingYear(
  { periodLabel, profit, base }: FiledIncome,
  booked: Decimal,
  isKnown: boolean,
  formerProfits: readonly FormerProfit[],
  /** What is told where no change of the book explains it. */
  short: string | null = null,
): string | null {
  const declared = profit ?? base;
  if (declared && isSame(declared, profit ? booked : taxable(booked))) return null;
  const [nearest] = formerProfits
    .flatMap(({ profit: former, hasLost }) => {
      const change = booked.minus(former).abs();
      const off = declared?.minus(profit ? former : taxable(former)).abs();
      const leeway = isKnown || hasLost ? change.times(TOLERATED) : ZERO;
      return off && change.gt(ROUNDING) && off.lte(Decimal.max(leeway, ROUNDING)) ? { former, off } : [];
    })
    .toSorted((one, other) => one.off.comparedTo(other.off));
  if (short && !nearest) return short;
  const former = nearest?.former ?? formerProfits.find(({ isSince }) => isSince)?.profit;
  const change = booked.minus(former ?? booked);
  if (change.abs().lte(ROUNDING)) return null;
  const ifLacking = nearest ? '' : 'beyannamede yoklarsa ';
  const amounts = declared
    ? `: ${profit ? 'ticari kâr' : 'matrah'} ${formatMoney(declared)}, defterdeki kazanç ${formatMoney(booked)}`
    : '';
  return `${periodLabel} yıllık beyannamesi deftere uymuyor${amounts}. Beyannameden sonra eklenen ya da iptal edilen kayıtlar kazancı ${formatMoney(change.abs())} ${change.gt(0) ? `artırdı: ${ifLacking}düzeltme beyannamesi verin` : `azalttı: ${ifLacking}düzeltme beyannamesiyle fazla vergiyi geri alabilirsiniz`}.`;
}

/** What may lower the profit of an annual return, but not that of the book. */
export interface YearAllowance {
  /** Of costs that may not be deducted, which some returns add again only later. */
  nonDeductible: Decimal;
  fixedAssets: Decimal;
  /** Of a young owner. */
  exempt: { amount: Decimal; isSure: boolean } | null;
}

/** Of what was bought in a year, no more is written off in it (VUK mük. md. 315). */
const MOST_WRITTEN_OFF = 0.5;

/** Why an annual return is held to tell of less than its whole book has earned: other income and deductions lower no profit. */
export function shortYear(
  { periodLabel, profit }: FiledIncome,
  booked: Decimal,
  { nonDeductible, fixedAssets, exempt }: YearAllowance,
): string | null {
  const least = taxable(booked.minus(nonDeductible).minus(fixedAssets.times(MOST_WRITTEN_OFF)));
  if (!profit || profit.gte(least) || isNear(profit, least)) return null;
  const isExempt = exempt?.isSure ? isNear : isSame;
  if (exempt && [least, booked].some((one) => isExempt(profit, taxable(one.minus(exempt.amount)))))
    return null;
  return `${periodLabel} yıllık beyannamesi deftere uymuyor: ticari kâr / mesleki kazanç beyannamede ${formatMoney(profit)}, defterde ${formatMoney(booked)}; ${formatMoney(booked.minus(profit))} eksik beyan edilmiş görünüyor. Kayıtlar doğruysa düzeltme beyannamesi verin; kendiliğinden verilirse pişmanlıktan yararlanılabilir (VUK md. 371). Amortisman gibi bir gider defterde eksikse ekleyin.`;
}

const withheldIn = (months: readonly string[], entries: readonly BookEngineEntry[]) =>
  entries.reduce(
    (sum, { kind, date, withholding }) =>
      SPENDING_KINDS.includes(kind) && months.includes(date.slice(0, 7)) ? sum.plus(withholding) : sum,
    ZERO,
  );

/**
 * The withholding returns that tell of less than the book of their months has withheld, or fitted it until
 * something was changed. They also hold the tax of wages, so that more than the book has proves nothing by itself.
 */
export function differingWithholdings(
  returns: readonly FiledIncome[],
  entries: readonly KeptEntry[],
  cancelled: readonly KeptEntry[],
  isOfPart: (month: string) => boolean,
): string[] {
  const own = returns.flatMap((filed) => {
    const { kind, periodLabel, tax } = filed;
    const months = monthsOfPeriod(periodLabel);
    if (kind !== 'muhtasar' || !tax || !months.length || !months.every(isOfPart)) return [];
    const booked = withheldIn(months, entries);
    return { filed, months, tax, booked, lacking: booked.minus(tax) };
  });
  return own.flatMap(({ filed, months, tax, booked, lacking }) => {
    const [first = '', last = ''] = [months[0], months.at(-1)];
    const beside = own.filter(
      (other) => other.months.at(-1) === addMonths(first, -1) || other.months[0] === addMonths(last, 1),
    );
    // Tax is withheld when the invoice is paid or booked: the return next to it may tell of it.
    const isBeside = beside.some((other) => isSame(other.lacking.neg(), lacking));
    // What is left beside the book is the tax of wages, as in the next month.
    const isOfWages = (rest: Decimal) => beside.some((other) => isSame(other.lacking.neg(), rest));
    const isOfReturn = ({ date }: KeptEntry) => months.includes(date.slice(0, 7));
    const isChanged =
      lacking.lt(-ROUNDING) &&
      provenChange(filed, entries.filter(isOfReturn), cancelled.filter(isOfReturn), ({ since, gone }) => {
        const former = booked.minus(withheldIn(months, since)).plus(withheldIn(months, gone));
        return (
          !isSame(former, booked) &&
          (isSame(former, tax) || (former.gt(ROUNDING) && isOfWages(tax.minus(former))))
        );
      });
    if (isBeside || !(lacking.gt(ROUNDING) || isChanged)) return [];
    const name = [...new Set([first, last])].map(formatMonth).join('–');
    return `${name} muhtasar beyannamesi deftere uymuyor: kesilen vergi ${formatMoney(tax)}, defterde ${formatMoney(booked)}. Beyannameden sonra stopajlı gider eklendiyse ya da iptal edildiyse düzeltme beyannamesi verin.`;
  });
}
