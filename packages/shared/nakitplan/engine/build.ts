import { isSeparatePaymentProduct } from '../../banka/kredi/product-types.ts';
import { compareKeys } from '../../dates/compare-keys.ts';
import { addDays, daysBetween } from '../../dates/iso-date.ts';
import type { RateTableRow } from '../../kur/rate-lookup.ts';
import { orderedCurrencies } from '../../money/currency-order.ts';
import { D, type Decimal, ZERO } from '../../money/decimal.ts';
import type { Figure } from '../../money/figure.ts';
import type { Issue } from '../../money/issue.ts';
import { accountBalances, type BalanceBasis, openingFigure } from '../../nakit/daily/balances.ts';
import {
  type DuePayment,
  duePayments,
  isUnplanned,
  missingAmountName,
} from '../../nakit/daily/due-payments.ts';
import { openingIssues } from '../../nakit/daily/opening-issues.ts';
import { withoutOverdrawn } from '../../nakit/daily/overdrawn.ts';
import { inCashScope } from '../../nakit/daily/scope.ts';
import { type CurrencyFigure, dailyCards, liraTotal } from '../../nakit/daily/totals.ts';
import { unrecordedPayments } from '../../nakit/daily/unrecorded-loans.ts';
import { enteredTwiceIssues } from '../../nakit/records/entered-twice.ts';
import { paidToHolderIssues } from '../../nakit/records/unsettled-issues.ts';
import {
  PLAN_BALANCE_ALERT_DAYS,
  PLAN_WEEK_COUNT,
  PLAN_WEEK_DAYS,
  type PlanWeekRange,
  planEndDate,
  seriesOf,
} from '../plan.ts';
import { type CashPlanScenario, normalizeScenario, scenarioParts, shockRates } from '../scenario.ts';
import { collectLines } from './lines.ts';
import type { CashPlanInput, PlanExclusions, SummedLine, WeekLine } from './plan-input.ts';
import { assembleSeries, bucketOf, type PlanSeries, type WeekTotals } from './series.ts';
import { buildActions, planNotes } from './texts.ts';

export interface WeekOneCheck {
  planCount: number;
  cardCount: number;
  rows: { currency: string; plan: Decimal; card: Decimal; equal: boolean }[];
  matches: boolean;
}

export interface CashPlan {
  asOf: string;
  startDate: string;
  endDate: string;
  weeks: PlanWeekRange[];
  options: { includeProbable: boolean; includeFinancing: boolean; balanceBasis: BalanceBasis };
  scenario: CashPlanScenario;
  scenarioActive: boolean;
  currencies: PlanSeries[];
  /** None while everything is in lira. */
  tryEquivalent: PlanSeries | null;
  lines: WeekLine[];
  exclusions: PlanExclusions;
  weekOneCheck: WeekOneCheck;
  actions: string[];
  notes: string[];
  issues: Issue[];
}

/** The first week begins today, whatever the weekday. */
const weekRanges = (asOf: string): PlanWeekRange[] =>
  Array.from({ length: PLAN_WEEK_COUNT }, (_, before) => ({
    index: before + 1,
    start: addDays(asOf, before * PLAN_WEEK_DAYS),
    end: addDays(asOf, (before + 1) * PLAN_WEEK_DAYS - 1),
  }));

/** Each week's totals; `sum` makes one figure of some lines. What is unplanned may fall due in any of them. */
function weekTotals(
  lines: readonly WeekLine[],
  unplanned: readonly SummedLine[],
  includeProbable: boolean,
  sum: (lines: readonly SummedLine[]) => Figure,
): WeekTotals[] {
  const byWeek = Map.groupBy(lines, ({ week }) => week);
  return Array.from({ length: PLAN_WEEK_COUNT }, (_, before) => {
    const all = byWeek.get(before + 1) ?? [];
    const incoming = all.filter(({ direction }) => direction === 'tahsilat');
    const collectionsCertain = sum(incoming.filter(({ probability }) => probability === 'kesin'));
    return {
      collectionsCertain,
      collectionsProbable: sum(incoming.filter(({ probability }) => probability === 'olasi')),
      collections: includeProbable ? sum(incoming) : collectionsCertain,
      payments: sum([...all.filter(({ direction }) => direction === 'odeme'), ...unplanned]),
      categories: new Map(
        [...Map.groupBy(all, ({ category }) => category)].map(([category, some]) => [category, sum(some)]),
      ),
    };
  });
}

const totalsOf = (lines: readonly SummedLine[]): CurrencyFigure[] =>
  [...Map.groupBy(lines, ({ currency }) => currency)].map(([currency, some]) => ({
    currency,
    figure: bucketOf(some),
  }));

/** Whether the first week holds the same instalments and maturities as the seven-day card of the daily screen. */
export function weekOneCheckOf(
  lines: readonly WeekLine[],
  dueItems: readonly DuePayment[],
  asOf: string,
  rateTable: readonly RateTableRow[],
): WeekOneCheck {
  const [card] = dailyCards(dueItems, asOf, rateTable, { windows: [PLAN_WEEK_DAYS] });
  const dues = lines.filter(
    ({ week, category }) => week === 1 && (category === 'taksit' || category === 'urun_vade'),
  );
  const [planned, shown] = [totalsOf(dues), card?.byCurrency ?? []];
  const rows = orderedCurrencies([...planned, ...shown].map(({ currency }) => currency)).map((currency) => {
    const total = (totals: readonly CurrencyFigure[]) =>
      totals.find((one) => one.currency === currency)?.figure.value ?? ZERO;
    return { currency, plan: total(planned), card: total(shown), equal: total(planned).equals(total(shown)) };
  });
  const cardCount = card?.count ?? 0;
  return {
    planCount: dues.length,
    cardCount,
    rows,
    matches: dues.length === cardCount && rows.every(({ equal }) => equal),
  };
}

/** A loan counts from its first day on, but what it will bring may be among the expected collections already. */
function laterLoansNote({ products, asOf, companyId }: CashPlanInput, endDate: string): string[] {
  const later = products.filter(
    (product) =>
      inCashScope({ companyId }, product) &&
      product.status === 'aktif' &&
      (product.usedDate ?? '') > asOf &&
      (product.usedDate ?? '') <= endDate &&
      !isSeparatePaymentProduct(product),
  );
  return later.length
    ? [
        `${later.length} kredi henüz kullanılmadı; geri ödemesi plana kullanıldığı gün girer. Parasını beklenen tahsilat olarak girdiyseniz kredinin vadesinden sonraki haftalar o kadar fazla görünür.`,
      ]
    : [];
}

/** In which week and currency the money runs out, if everything known happens on its date. */
export function buildCashPlan(input: CashPlanInput): CashPlan {
  const { asOf, companyId, labeler, includeProbable, includeFinancing } = input;
  const scenario = normalizeScenario(input.scenario);
  const endDate = planEndDate(asOf);
  const balances = accountBalances(input.balances, asOf, {
    companyId,
    maxAgeDays: PLAN_BALANCE_ALERT_DAYS.value,
    labeler,
  });
  const dueItems = withoutOverdrawn(duePayments(input), balances.accounts, input.products);
  const collected = collectLines(input, endDate, scenario, dueItems);
  const lines = collected.lines
    .map((line) => ({ ...line, week: 1 + Math.floor((daysBetween(asOf, line.date) ?? 0) / PLAN_WEEK_DAYS) }))
    .sort((a, b) => compareKeys(a.date, b.date));
  const unplanned = dueItems.filter(isUnplanned).map(
    (item): SummedLine => ({
      ...item,
      amount: null,
      label: `${labeler.bank(item.bankId)} · ${missingAmountName(item)}`,
      estimated: false,
      probability: 'kesin',
    }),
  );
  const unrecorded = unrecordedPayments(input.unrecordedLoans, { companyId }).map(
    ({ unknown: label, ...loans }): SummedLine => ({
      ...loans,
      amount: null,
      label,
      estimated: false,
      probability: 'kesin',
    }),
  );

  const currencies = orderedCurrencies(
    [...lines, ...unplanned, ...balances.accounts].map(({ currency }) => currency),
  ).map((currency) => {
    const inCurrency = (record: { currency: string }) => record.currency === currency;
    const [own, open] = [lines.filter(inCurrency), unplanned.filter(inCurrency)];
    const companies = new Set([...own, ...open].flatMap((line) => line.companyId ?? []));
    const opening = openingFigure(
      currency,
      balances.accounts.filter(inCurrency),
      companies,
      'serbest',
      labeler,
      input.movedMoney,
    );
    return assembleSeries(
      currency,
      false,
      opening,
      weekTotals(own, [...open, ...unrecorded.filter(inCurrency)], includeProbable, bucketOf),
    );
  });

  const shocked = shockRates(input.rateTable, D(scenario.fxShock));
  const inLira = (parts: readonly CurrencyFigure[]) => liraTotal(parts, shocked, asOf);
  const tryEquivalent = currencies.some(({ currency }) => currency !== 'TRY')
    ? assembleSeries(
        'TRY',
        true,
        inLira(currencies.map(({ currency, opening }) => ({ currency, figure: opening }))),
        weekTotals(lines, [...unplanned, ...unrecorded], includeProbable, (some) => inLira(totalsOf(some))),
      )
    : null;

  return {
    asOf,
    startDate: asOf,
    endDate,
    weeks: weekRanges(asOf),
    options: { includeProbable, includeFinancing, balanceBasis: 'serbest' },
    scenario,
    scenarioActive: scenarioParts(scenario).length > 0,
    currencies,
    tryEquivalent,
    lines,
    exclusions: collected.exclusions,
    weekOneCheck: weekOneCheckOf(lines, dueItems, asOf, input.rateTable),
    actions: buildActions(seriesOf({ currencies, tryEquivalent })),
    notes: [...planNotes(collected, includeProbable), ...laterLoansNote(input, endDate)],
    issues: [
      ...collected.issues,
      ...enteredTwiceIssues({ ...input, dueItems }),
      ...paidToHolderIssues(input.cheques),
      ...balances.issues,
      ...openingIssues(balances.accounts, {
        products: input.products,
        dueItems,
        asOf,
        companyId,
        lastDay: endDate,
        movedMoney: input.movedMoney,
        movements: input.movements,
        labeler,
      }),
    ],
  };
}
