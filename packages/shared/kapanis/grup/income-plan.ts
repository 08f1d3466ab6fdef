/*
 * Builds a company's monthly cash plan from its stored entries and the month's bank payment, then
 * totals it and words what is lacking. Missing input stays a missing figure with a reason rather
 * than turning into zero. A month in which the company didn't exist is marked notCalculable, and
 * totals and warnings leave it out instead of calling it incomplete.
 */
import { sumOf } from '../../analiz/tablolar/lines/sums.ts';
import { combineDiff, combineSum } from '../../money/combine.ts';
import { type Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { type Figure, figure, missing, partial } from '../../money/figure.ts';
import { fromMinor, minorToLira } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { formatMonth } from '../../text/dates.ts';
import type { COST_MODES } from './names.ts';

type CostMode = (typeof COST_MODES)[number] | null;

/**
 * What was entered for one month. Each of the two costs has its own mode, which decides whether
 * its fraction or its amount is read; the other field is ignored.
 */
export interface MonthPlan {
  id: string;
  revenueMinor: number | null;
  costMode: CostMode;
  /**
   * A decimal fraction in spite of the name: it multiplies the turnover without a division by 100,
   * so '0.6' of 1,000 gives 600.
   */
  costPct: string | null;
  costMinor: number | null;
  dibCostMode: CostMode;
  dibCostPct: string | null;
  dibCostMinor: number | null;
}

export const PLAN_FIGURE_LABELS = {
  income: 'Ciro',
  cost: 'Normal maliyet',
  profit: 'Normal kâr',
  dibCost: 'DİB’li maliyet',
  dibProfit: 'DİB’li kâr',
  payment: 'Banka ödeme yükü',
  net: 'Nakit dengesi',
} as const;
export const PLAN_FIGURES = ['income', 'cost', 'profit', 'dibCost', 'dibProfit', 'payment', 'net'] as const;
export type PlanMonth = Record<(typeof PLAN_FIGURES)[number], Figure> & { month: string };

/**
 * Null means that the cost can't be told: no mode chosen, or a share without a turnover or
 * fraction. A turnover of zero is still a Decimal object and so passes the test, giving a cost of
 * zero.
 */
function incomeCost(
  turnover: Decimal | null,
  mode: CostMode,
  fraction: string | null,
  minor: number | null,
): Decimal | null {
  if (mode === 'tutar') return minorToLira(minor);
  return mode === 'yuzde' && turnover && fraction !== null ? toMoney(turnover.times(fraction)) : null;
}

/**
 * The flag sets this apart from an amount that somebody still has to enter.
 */
const ABSENT: Figure = {
  ...missing('Şirketin kurulmadığı ya da kapandığı ayın planı olmaz.', [], [], 'para'),
  notCalculable: true,
};

/** Of a company that wasn't founded yet, or had ended, nothing is awaited. */
export const monthWithoutCompany = (month: string, payment: Figure): PlanMonth => ({
  month,
  income: ABSENT,
  cost: ABSENT,
  profit: ABSENT,
  dibCost: ABSENT,
  dibProfit: ABSENT,
  payment,
  net: ABSENT,
});

/**
 * Without a plan the planned figures are missing, while the payment is passed through as given.
 */
export function monthlyCashFlow(month: string, plan: MonthPlan | undefined, payment: Figure): PlanMonth {
  const planned = (key: keyof typeof PLAN_FIGURE_LABELS, amount: Decimal | null | undefined) => {
    const label = `${formatMonth(month)} · ${PLAN_FIGURE_LABELS[key]}`;
    // An amount of zero counts as entered, since a Decimal object is truthy; only null and
    // undefined lead to the missing figure.
    return plan && amount
      ? figure(amount, [src('kayit', `${plan.id}:${key}`, label, { table: 'income_plans', amount })], {
          unit: 'para',
        })
      : missing(`${label} girilmemiş.`, [], [PLAN_FIGURE_LABELS[key]], 'para');
  };
  const income = planned(
    'income',
    typeof plan?.revenueMinor === 'number' ? fromMinor(plan.revenueMinor) : null,
  );
  // Income has to be worked out first, because a cost given as a share is taken from its value.
  const cost = planned('cost', plan && incomeCost(income.value, plan.costMode, plan.costPct, plan.costMinor));
  const dibCost = planned(
    'dibCost',
    plan && incomeCost(income.value, plan.dibCostMode, plan.dibCostPct, plan.dibCostMinor),
  );
  // Each result is income less one figure. The net balance subtracts the bank payment alone, not
  // the costs.
  const left = (spent: Figure, key: keyof typeof PLAN_FIGURE_LABELS) =>
    combineDiff(income, spent, 'para', PLAN_FIGURE_LABELS[key]);
  return {
    month,
    income,
    cost,
    profit: left(cost, 'profit'),
    dibCost,
    dibProfit: left(dibCost, 'dibProfit'),
    payment,
    net: left(payment, 'net'),
  };
}

/**
 * Works for one figure across months, and across companies if their months are passed together.
 * With 100 in one month, nothing entered in a second and no company in a third, two are awaited
 * and one is known: the result is a partial total of 100 with one lacking.
 */
export function cashFlowTotal(months: readonly PlanMonth[], key: (typeof PLAN_FIGURES)[number]): Figure {
  const awaited = months.map((month) => month[key]).filter(({ notCalculable }) => !notCalculable);
  const known = awaited.filter(({ value }) => value !== null);
  if (!known.length)
    return missing('Toplam hesaplanamadı: hiçbir ayda veri yok; bilgi bekleniyor.', [], [], 'para');
  const [total, sources] = [sumOf(known, ({ value }) => value ?? ZERO), known.flatMap((one) => one.sources)];
  const lacking = awaited.length - known.length;
  return lacking
    ? partial(
        total,
        sources,
        [`${lacking} ay veya şirket verisi eksik`],
        'para',
        'Kısmi toplam: yalnız verisi girilen aylar ve şirketler toplandı.',
      )
    : combineSum(known, 'para');
}

export const planWarnings = (months: readonly PlanMonth[], company: string): string[] =>
  months.flatMap(({ month, income, cost }) => {
    // At most one warning a month: without income, a cost taken as a share of it would be missing
    // as a mere consequence.
    if (income.notCalculable) return [];
    if (income.value === null) return `${month}: ${company} için ciro girilmemiş; sonuç kısmidir.`;
    return cost.value === null
      ? `${month}: ${company} için normal maliyet girilmemiş; normal kâr hesaplanamadı.`
      : [];
  });

/** What several months have in common is said once. */
export function groupMonthlyWarnings(warnings: readonly string[], monthsShown: number): string[] {
  // Relies on the "2025-01: " prefix that planWarnings writes. The defaults are needed because
  // groupBy leaves out a group that has no members.
  const { dated = [], others = [] } = Object.groupBy(warnings, (text) =>
    /^\d{4}-\d{2}: /.test(text) ? 'dated' : 'others',
  );
  // Texts that are equal after the prefix form one group. The company's name is part of that text,
  // so different companies stay apart.
  const grouped = [...Map.groupBy(dated, (text) => text.slice('2025-01: '.length))].map(([rest, texts]) => {
    const months = texts.map((text) => formatMonth(text.slice(0, 7))).join(', ');
    if (texts.length === 1) return `${months}: ${rest}`;
    // With three months shown, a text found in all three names no months, while one found in two
    // lists both. A single occurrence was handled above, so it names its month even if only one is
    // shown.
    return texts.length === monthsShown
      ? `${monthsShown} ayın tamamında ${rest}`
      : `${texts.length} ayda (${months}): ${rest}`;
  });
  return [...grouped, ...others];
}
