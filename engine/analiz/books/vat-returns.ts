/*
 * Settles VAT as a chain of returns: entries are netted per month or quarter, then the periods are
 * walked in order while an excess deduction moves on to the next. The result is the sum paid over
 * all periods and what the last one leaves over. A carry from before the first entry starts the
 * chain; if it is unknown, the chain starts at zero and the figures are marked partial where VAT
 * occurs.
 */
import { PURCHASE_KINDS, SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { addMonths } from '#shared/dates/months.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { type Figure, figure } from '#shared/money/figure.ts';
import type { SourceRef } from '#shared/money/source-ref.ts';
import type { BookEngineEntry, VatSummary } from './records.ts';

/** What the last return before the first entries left over. */
export interface CarriedVat {
  amount: Decimal;
  source: SourceRef;
  /** Why the amount isn't certain. */
  flaw: string | null;
}

/** The first month of its quarter. */
const quarterOf = (month: string): string => addMonths(month, -((Number(month.slice(-2)) - 1) % 3));

export type VatPeriod = 'ay' | 'ceyrek';

const NOTES: Readonly<Record<VatPeriod, string>> = {
  ay: 'KDV her ay beyan edilmiş sayıldı; yalnız yük taşıyanlar gibi üç ayda bir beyan verenlerde tutar değişebilir (KDV Genel Uygulama Tebliği V/B-1).',
  ceyrek: 'Basit usulde KDV üç ayda bir beyan edilir (KDV Genel Uygulama Tebliği V/B-1).',
};

export const PAYABLE_RULE = 'Hesaplanan KDV indirilecek KDV’yi aştığı kadar ödenir.';
export const CARRIED_RULE = 'İndirilecek KDV hesaplanan KDV’yi aştığı kadar sonraki döneme devreder.';

const CARRIED = 'önceki dönemden devreden KDV';
const UNKNOWN_CARRY =
  'Önceki dönemden devreden KDV bilinmediği için hesaba katılmadı; önceki ayın KDV beyannamesini Beyannamelere kaydedin.';

/** A purchase's VAT lowers the tax of its own and of later returns, never of earlier ones (KDVK md. 29/2). */
export function declaredVat(
  entries: readonly BookEngineEntry[],
  { sources }: Figure,
  carried: CarriedVat | null,
  period: VatPeriod,
): Pick<VatSummary, 'payable' | 'carriedForward'> {
  const balances = new Map<string, Decimal>();
  for (const { date, kind, vat, vatWithheld } of entries) {
    // Signed balance: sales raise the debt, purchases lower it, other kinds add nothing.
    const own = SALES_KINDS.includes(kind)
      ? vat.minus(vatWithheld)
      : PURCHASE_KINDS.includes(kind)
        ? vat.neg()
        : ZERO;
    const month = date.slice(0, 7);
    // The quarter's key is its first month: for 2024-05, (5 - 1) % 3 is 1, so it becomes 2024-04.
    const key = period === 'ay' ? month : quarterOf(month);
    balances.set(key, own.plus(balances.get(key) ?? ZERO));
  }
  let paid = ZERO;
  let left = carried?.amount ?? ZERO;
  // Year-month keys sort by time as text. The order matters, since each step uses what the former
  // left: balances of -100, 60 and 70 pay 0, 0 and 30.
  for (const [, balance] of [...balances].sort(([a], [b]) => a.localeCompare(b))) {
    const due = balance.minus(left);
    if (due.gt(0)) paid = paid.plus(due);
    left = due.lt(0) ? due.neg() : ZERO;
  }
  // Landlords and other exempt people file no returns from which anything could come.
  const isTaxed = entries.some(({ vat }) => !vat.isZero());
  // A known carry brings its own flaw, if it has one.
  const doubt = carried ? carried.flaw : isTaxed ? UNKNOWN_CARRY : null;
  const made = (value: Decimal, rule: string): Figure =>
    figure(value, carried ? [...sources, carried.source] : sources, {
      unit: 'para',
      note: [rule, NOTES[period], ...(doubt ? [doubt] : [])].join(' '),
      ...(doubt && { status: 'kismi', missing: [CARRIED] }),
    });
  return {
    payable: made(paid, PAYABLE_RULE),
    carriedForward: made(left, CARRIED_RULE),
  };
}
