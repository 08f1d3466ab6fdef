/*
 * Declares what a user can set for the cash plan report and turns those values into a computed
 * plan. Numbers arrive as text and go through numberParam, which checks and bounds them;
 * loadCashPlan then builds scenario and options, loads the records in scope and runs the
 * computation. The numbers are checked before the records are loaded, so bad input fails early.
 */
import { localDateIso } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { D, type Decimal, decimalText, HUNDRED } from '#shared/money/decimal.ts';
import { PROMISE_ISSUES } from '#shared/nakit/promises/promise-pool.ts';
import type { CashPlan } from '#shared/nakitplan/engine/build.ts';
import { planEndDate } from '#shared/nakitplan/plan.ts';
import { FX_MAX_PERCENT, FX_MIN_PERCENT, MAX_COLLECTION_DELAY_DAYS } from '#shared/nakitplan/scenario.ts';
import { type ReportParamSpec, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { percentOrNone } from '#shared/text/percent.ts';
import { ANY_COMPANY_PARAM, reportScope } from '../../nakit/reports/common.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import { noteNeed } from '../../users/noted-needs.ts';
import { computePlan, resolveLoanScenario } from '../plan/compute.ts';

/**
 * The default given here has to agree with how loadCashPlan reads a missing value: flags that
 * default to true are tested with !== false, the one that defaults to false with === true.
 */
const flag = (key: string, label: string, defaultValue: boolean): ReportParamSpec => ({
  key,
  label,
  type: 'evetHayir',
  defaultValue,
});

/**
 * Kept as a constant because its key and label are used twice, in the parameter list and when the
 * value is read, where the label also words the error.
 */
const DELAY = {
  key: 'gecikme',
  label: 'Tahsilat gecikmesi',
  type: 'metin',
  hint: 'Gün olarak; boş bırakılırsa gecikme yoktur.',
} as const;
const RATE = {
  key: 'oran',
  label: 'Gerçekleşme oranı',
  type: 'metin',
  hint: 'Tahsilatların gelmesi beklenen yüzdesi; boş bırakılırsa 100.',
} as const;
const SHOCK = {
  key: 'kur',
  label: 'Kur şoku',
  type: 'metin',
  hint: 'Kurlardaki yüzde değişim; boş bırakılırsa 0.',
} as const;

export const CASH_PLAN_PARAMS: readonly ReportParamSpec[] = [
  ANY_COMPANY_PARAM,
  flag('olasi', 'Olası tahsilatları toplama kat', true),
  flag('finansman', 'Faiz ve komisyon tahminini ekle', false),
  flag('vergi', 'Vergi takvimindeki son günleri ekle', true),
  DELAY,
  RATE,
  SHOCK,
  {
    key: 'kredi',
    label: 'Kredi denemesi',
    type: 'metin',
    hint: '13 Haftalık Nakit Planı ekranında seçilen kredi denemesi; boş bırakılabilir.',
  },
];

/**
 * Gives the number on the scale it was typed in, so callers that need a fraction divide by 100
 * themselves. Missing text gives the fallback, which isn't held against the bounds.
 */
export function numberParam(
  text: string | null,
  label: string,
  fallback: number,
  least: number,
  most: number,
): Decimal {
  if (text === null) return D(fallback);
  // The percent reader returns a fraction, and multiplying by 100 undoes that: 80 becomes 0.8 and
  // then 80 again. A delay in days takes the same route, 15 to 0.15 to 15. Signs are allowed for
  // the currency shock; a delay of -5 therefore passes here and is refused by the range check.
  const fraction = percentOrNone(text, { signed: true });
  if (!fraction)
    throw fieldError(label, `${label} bir sayı olmalıdır (örneğin 80).`, {
      issue: `${label} bir sayı olmalıdır.`,
    });
  const value = D(fraction).times(HUNDRED);
  // Both bounds are allowed values: a rate of 0 or 100 passes, 101 doesn't.
  if (value.lessThan(least) || value.greaterThan(most))
    throw fieldError(label, `${label} ${least} ile ${most} arasında olmalıdır.`);
  return value;
}

/** The plan that a report's parameters ask for. */
export function loadCashPlan(
  params: ReportParams,
  ctx: ReportBuildContext,
): { plan: CashPlan; companyText: string } {
  const number = ({ key, label }: ReportParamSpec, fallback: number, least: number, most: number) =>
    numberParam(textParam(params, key), label, fallback, least, most);
  const trialId = textParam(params, 'kredi');
  // Rate and shock go to the engine as decimal text in fractions, so a typed rate of 80 arrives as
  // 0.8. The delay stays a plain number of days. A loan trial is resolved together with the
  // company parameter.
  const scenario = {
    collectionDelayDays: number(DELAY, 0, 0, MAX_COLLECTION_DELAY_DAYS.value).toNumber(),
    collectionRate: decimalText(number(RATE, 100, 0, 100).dividedBy(100)),
    fxShock: decimalText(number(SHOCK, 0, FX_MIN_PERCENT, FX_MAX_PERCENT).dividedBy(100)),
    newLoan: trialId ? resolveLoanScenario(ctx, trialId, textParam(params, ANY_COMPANY_PARAM.key)) : null,
  };
  const options = {
    includeProbable: params.olasi !== false,
    includeFinancing: params.finansman === true,
    includeTaxCalendar: params.vergi !== false,
  };
  // The end date is worked out from the local date of ctx.now, so the records loaded reach to the
  // end of a plan that starts today.
  const { data, companyText } = reportScope(params, ctx, planEndDate(localDateIso(ctx.now)));
  const plan = computePlan(ctx.db, data, options, scenario);
  // Has to follow the computation, since it looks at the plan's own issues. The need is noted when
  // the data names customers and at least one issue code starts with the promise prefix.
  if (data.namesCustomers && plan.issues.some(({ code }) => code.startsWith(PROMISE_ISSUES)))
    noteNeed('musteri');
  return { plan, companyText };
}
