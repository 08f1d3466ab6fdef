/*
 * Sums due payments and cheques by currency and, for the payments, brings those sums to one lira
 * figure. dueTotals groups first and hands the groups to liraTotal; dailyCards does so for each
 * window of days, while chequeSummary stops at the currency sums. Sources, status and the names of
 * missing inputs travel with the amounts, so a currency without a value makes the lira total
 * missing instead of too small.
 */
import { addDays } from '../../dates/iso-date.ts';
import { type ConversionItem, sumTry } from '../../kur/lira-value.ts';
import type { RateTableRow } from '../../kur/rate-lookup.ts';
import { totalsByCurrency } from '../../money/bucket.ts';
import { ZERO } from '../../money/decimal.ts';
import { type Figure, type FigureStatus, figure, missing, STATUS_RANK } from '../../money/figure.ts';
import { fromMinor } from '../../money/minor.ts';
import {
  CHEQUE_DIRECTIONS,
  type ChequeDirection,
  type ChequeStatus,
  isOpenCheque,
} from '../records/cheques.ts';
import type { EngineCheque } from '../records/engine-records.ts';
import { chequeSource } from '../records/sources.ts';
import { DAILY_CARD_WINDOWS } from '../thresholds.ts';
import { type DuePayment, moneyItemOf, selectDailyPayments } from './due-payments.ts';
import { inCashScope } from './scope.ts';

export interface CurrencyFigure {
  currency: string;
  figure: Figure;
}

export const zeroMoney = (): Figure => figure(ZERO, [], { unit: 'para' });

/**
 * Each name is kept once, in the order in which it first turns up; figures that lack nothing add
 * none.
 */
export const missingNamesOf = (figures: readonly Figure[]): string[] => [
  ...new Set(figures.flatMap((part) => part.missing ?? [])),
];

/** The status of the least sure figure. */
export const worstStatus = (figures: readonly Figure[]): FigureStatus =>
  figures.reduce<FigureStatus>(
    (worst, { status }) => (STATUS_RANK[status] > STATUS_RANK[worst] ? status : worst),
    'kesin',
  );

/** The totals of several currencies as one in lira. A total without a value leaves none, as a missing rate does. */
export function liraTotal(
  parts: readonly CurrencyFigure[],
  rateTable: readonly RateTableRow[],
  asOf: string,
): Figure {
  // Tests for null, not for zero: a currency that sums to zero has a known value and is converted
  // like the others.
  const lacking = parts.map((part) => part.figure).filter(({ value }) => value === null);
  if (lacking.length) {
    const names = missingNamesOf(lacking);
    return missing(
      `TL karşılığı hesaplanamadı: ${names.join(', ')} eksik.`,
      lacking.flatMap(({ sources }) => sources),
      names,
      'para',
    );
  }
  // A figure can have a value and still name missing inputs. Each name becomes an item of zero,
  // which leaves the sum alone but tells sumTry of the gap: 100 USD with one missing name gives
  // two items, 100 and 0. No null value gets this far, so the fallback to ZERO changes no amount.
  const items = parts.flatMap(
    ({ currency, figure: { value, sources, status, missing: names = [] } }): ConversionItem[] => [
      { currency, amount: value ?? ZERO, sources, estimated: status === 'tahmini' },
      ...names.map((unknown) => ({ currency, amount: ZERO, sources: [], unknown })),
    ],
  );
  return sumTry(items, rateTable, asOf);
}

export interface DueTotals {
  count: number;
  byCurrency: CurrencyFigure[];
  tryEquivalent: Figure;
}

/** Each currency is converted as one sum, so that its rate is looked up once. */
export function dueTotals(
  items: readonly DuePayment[],
  rateTable: readonly RateTableRow[],
  asOf: string,
): DueTotals {
  const byCurrency = totalsByCurrency(items.map(moneyItemOf));
  return { count: items.length, byCurrency, tryEquivalent: liraTotal(byCurrency, rateTable, asOf) };
}

export interface DailyCard extends DueTotals {
  days: number;
  from: string;
  to: string;
}

/**
 * Both ends belong to the window, hence the minus one: 7 days from 2026-03-10 end on 2026-03-16.
 * All windows start on asOf and so overlap; adding the cards together would count payments twice.
 */
export const dailyCards = (
  items: readonly DuePayment[],
  asOf: string,
  rateTable: readonly RateTableRow[],
  { windows = DAILY_CARD_WINDOWS.value, bankId }: { windows?: readonly number[]; bankId?: string } = {},
): DailyCard[] =>
  windows.map((days) => ({
    days,
    from: asOf,
    to: addDays(asOf, days - 1),
    ...dueTotals(selectDailyPayments(items, asOf, String(days), bankId), rateTable, asOf),
  }));

/**
 * Returns an entry for each direction, with a count of 0 where no cheque is left, so callers
 * needn't handle an absent one.
 */
export const chequeSummary = (
  cheques: readonly EngineCheque[],
  { status, companyId }: { status?: ChequeStatus; companyId?: string } = {},
): { direction: ChequeDirection; count: number; byCurrency: CurrencyFigure[] }[] =>
  CHEQUE_DIRECTIONS.map((direction) => {
    // A given status is matched exactly, whether or not such cheques are still open; without one,
    // only open cheques count.
    const kept = cheques.filter(
      (cheque) =>
        cheque.direction === direction &&
        (status ? cheque.status === status : isOpenCheque(cheque)) &&
        inCashScope({ companyId }, cheque),
    );
    const items = kept.map((cheque) => ({
      currency: cheque.currency,
      amount: fromMinor(cheque.amountMinor),
      sources: [chequeSource(cheque)],
    }));
    return { direction, count: kept.length, byCurrency: totalsByCurrency(items) };
  });
