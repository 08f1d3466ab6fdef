// What the cash and bank records tell of a run's company. They are today's, whatever the run's period.

import { findeksAge, overrunsOf } from '#shared/banka/limit/findeks.ts';
import { LIMIT_USAGE_BREACH_RATIO, LIMIT_USAGE_WARN_RATIO } from '#shared/banka/limit/thresholds.ts';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { D } from '#shared/money/decimal.ts';
import { settledFigure } from '#shared/money/settled.ts';
import { dailyFinance } from '#shared/nakit/daily/daily-finance.ts';
import type { SectionData } from '#shared/ozet/summary/input.ts';
import { formatDate } from '#shared/text/dates.ts';
import { getAnalysisRun } from '../../db/stores/analiz/analysis-runs.ts';
import { requestData } from '../../nakit/records/cash-data.ts';
import { judgedPlan } from '../../nakitplan/plan/compute.ts';
import type { HandlerContext } from '../../router/context.ts';
import { limitUsageOf, measuredCovenants } from '../overview/cards/bank.ts';

/**
 * Gives either the cash figures or a sentence that says why there are none; readSection tells the
 * two apart by type and shows the sentence as the reason of a waiting section.
 */
export function readCash(
  ctx: HandlerContext,
  { companyId }: AnalysisRunSummary,
): SectionData['cash'] | string {
  const data = requestData(ctx, companyId);
  // The forecast takes the cash flow items that include promises, in place of the plain ones in
  // data.
  const { forecast } = dailyFinance({ ...data, cashflowItems: data.cashflowWithPromises });
  // No currency at all means that nothing was entered, which is told differently from a forecast
  // that lacks a balance or a rate.
  if (!forecast.byCurrency.length)
    return 'Bakiye, beklenen tahsilat veya ödeme kaydı girilmediği için nakit tahmini yok.';
  const plan = judgedPlan(ctx.db, data);
  const { projected } = forecast.tryEquivalent;
  // Pairs the plan's weeks, which carry the dates, with each currency's weeks, which carry the
  // closing figure. With two currencies below zero in one week, that week gives two entries.
  const negativeWeeks = plan.currencies.flatMap(({ currency, weeks }) =>
    plan.weeks.flatMap(({ index, start, end }) => {
      // Matched by index rather than by position. A currency without that week, or a closing
      // figure without a value, drops out here; a closing of exactly 0 is not negative either.
      const closing = weeks.find((week) => week.index === index)?.closing;
      return closing?.value?.lt(0) ? { week: index, currency, start, end, closing } : [];
    }),
  );
  // A missing total in lira does not silence the section by itself: a currency that falls below
  // zero is still worth telling, so both must be absent.
  if (!projected.value && !negativeWeeks.length)
    return `Nakit tahmini hesaplanamadı: ${projected.missing?.join(', ') || 'güncel bakiye ya da kur eksik'}.`;
  // Here projected may lack its value, so whoever reads forecast30 must allow for that when
  // negativeWeeks is filled.
  return { forecast30: projected, horizonEnd: forecast.horizonEnd, negativeWeeks };
}

/**
 * Gives one row for the total of a currency and then one for each of its banks, along with the two
 * thresholds to judge them by.
 */
export function readLimits(
  { db, nowDate }: HandlerContext,
  { companyId }: AnalysisRunSummary,
): SectionData['limits'] | string {
  const { records, balances, labeler } = limitUsageOf(db, [companyId], companyId, localDateIso(nowDate));
  if (!balances.length) return 'Limit ve Findeks kaydı girilmediği için limit kullanımı hesaplanmadı.';
  return {
    warn: D(LIMIT_USAGE_WARN_RATIO.value),
    breach: D(LIMIT_USAGE_BREACH_RATIO.value),
    usage: balances.flatMap(({ banks, ...total }) => {
      const { currency } = total;
      // Age is judged within one currency, so an old report in dollars does not cast doubt on the
      // use of a lira limit.
      const old = findeksAge(records, localDateIso(nowDate), { currency }).filter(({ stale }) => stale);
      const noteOf = (ages: typeof old) =>
        ages.length
          ? `Findeks verisi eski: ${ages.map(({ bankId, oldest }) => `${labeler.bank(bankId)} ${formatDate(oldest)}`).join(', ')}.`
          : null;
      // The total has no bank name, which sets it apart from the bank rows. Its note names all
      // stale banks of the currency, while a bank's own row is marked only for its own old report.
      return [
        { ...total, bankName: null, usage: settledFigure(total.usage, noteOf(old)) },
        ...banks.map((bank) => ({
          ...bank,
          currency,
          bankName: labeler.bank(bank.bankId),
          overruns: overrunsOf(bank, currency),
          usage: settledFigure(bank.usage, noteOf(old.filter(({ bankId }) => bankId === bank.bankId))),
        })),
      ];
    }),
  };
}

/** A company without covenants lacks nothing. */
export const readCovenants = (
  ctx: HandlerContext,
  { id, companyId }: AnalysisRunSummary,
): SectionData['covenants'] => ({
  items: measuredCovenants(ctx, [companyId], () => getAnalysisRun(ctx.db, id)),
});
