import type { PlanDto, PlanRequest, PlanSeriesDto } from '#shared/contracts/nakitplan/plan.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { zeroMoney } from '#shared/nakit/daily/totals.ts';
import { buildCashPlan, type CashPlan } from '#shared/nakitplan/engine/build.ts';
import type { CashPlanInput, PlanTaxDate } from '#shared/nakitplan/engine/plan-input.ts';
import type { PlanSeries } from '#shared/nakitplan/engine/series.ts';
import { type PlanOptions, planEndDate } from '#shared/nakitplan/plan.ts';
import type { PlanLoan } from '#shared/nakitplan/scenario.ts';
import { loanFromTrial } from '#shared/nakitplan/trial-loan.ts';
import { calendarEndNote } from '#shared/parametre/tax-deadline.ts';
import { cappedFigures } from '#shared/wire/capped-figures.ts';
import { toSourceRefDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { decisionTrials } from '../../db/schema/index.ts';
import { taxRecords } from '../../db/stores/takvim/filed-taxes.ts';
import {
  companiesByDeadlines,
  lastTaxDeadline,
  owesTax,
  taxDeadlinesBetween,
} from '../../db/stores/takvim/tax-calendar.ts';
import { type NakitData, requestData } from '../../nakit/records/cash-data.ts';
import type { HandlerContext } from '../../router/context.ts';

/** Who asks for a plan: a request, or a report. */
export type PlanReader = Pick<HandlerContext, 'db' | 'scope' | 'assertCompanyAccess'>;

export function resolveLoanScenario(
  ctx: PlanReader,
  trialId: string,
  companyId: string | null | undefined,
): PlanLoan {
  const trial = findById(ctx, decisionTrials, trialId);
  if (trial?.status !== 'aktif')
    throw new ZvError('BULUNAMADI', 'Seçilen kredi denemesi bulunamadı veya arşivde.');
  ctx.assertCompanyAccess(trial.companyId);
  if (companyId && trial.companyId !== companyId)
    throw new ZvError(
      'DOGRULAMA',
      'Seçilen kredi denemesi başka bir şirkete ait. Planın şirketine ait bir deneme seçin.',
    );
  const { loan, problem } = loanFromTrial(trial);
  if (!loan) throw new ZvError('DOGRULAMA', problem ?? 'Kredi denemesi kullanılamıyor.');
  return loan;
}

/**
 * The deadlines for which some company has neither planned a payment nor filed and paid. A cancelled payment covers
 * none.
 */
export function uncoveredTaxItems(db: Db, data: NakitData): PlanTaxDate[] {
  const companies = data.companies.filter(({ status }) => status !== 'arsiv');
  const groups = companiesByDeadlines(
    db,
    companies.map(({ id }) => id),
    data.asOf,
  );
  const uncovered = groups.flatMap(({ companyIds, years }) => {
    const { deadlines, rowIdsOf } = taxDeadlinesBetween(db, data.asOf, planEndDate(data.asOf), years);
    const { stateOf } = taxRecords(db, deadlines, rowIdsOf, companyIds);
    return deadlines.filter((deadline) =>
      companies.some((company) => {
        if (!companyIds.includes(company.id) || !owesTax(company, deadline)) return false;
        const { planned, byHand, isSettled } = stateOf(company.id, deadline);
        return !planned.length && !byHand.length && !isSettled;
      }),
    );
  });
  return [...new Map(uncovered.map((deadline) => [`${deadline.id} ${deadline.dueDate}`, deadline])).values()];
}

export const buildPlanInput = (
  data: NakitData,
  { includeProbable, includeFinancing }: PlanOptions,
  scenario: CashPlanInput['scenario'],
  taxCalendar: readonly PlanTaxDate[],
): CashPlanInput => ({
  ...data,
  earlierTerms: includeFinancing ? data.earlierTerms() : new Map(),
  cashflowItems: data.cashflowWithPromises,
  promiseIssues: data.promiseMerge.issues,
  includeProbable,
  includeFinancing,
  scenario,
  taxCalendar,
});

/** The plan of the loaded companies. */
export const computePlan = (
  db: Db,
  data: NakitData,
  options: PlanOptions,
  scenario?: CashPlanInput['scenario'],
): CashPlan =>
  buildCashPlan(
    options.includeTaxCalendar
      ? withCalendarEnd(db, buildPlanInput(data, options, scenario, uncoveredTaxItems(db, data)))
      : buildPlanInput(data, options, scenario, []),
  );

/** Weeks after the calendar's end lack their taxes. */
function withCalendarEnd(db: Db, input: CashPlanInput): CashPlanInput {
  const message = calendarEndNote(lastTaxDeadline(db), planEndDate(input.asOf));
  if (!message) return input;
  const ended = { code: 'vergi_takvimi_bitti', severity: 'uyari', message } as const;
  return { ...input, promiseIssues: [...input.promiseIssues, ended] };
}

export function planFromRequest(
  ctx: HandlerContext,
  { companyId, scenario, ...options }: PlanRequest,
): CashPlan {
  // Within a comparison the router doesn't see the company.
  if (companyId) ctx.assertCompanyAccess(companyId);
  const newLoan = scenario.loanTrialId ? resolveLoanScenario(ctx, scenario.loanTrialId, companyId) : null;
  return computePlan(ctx.db, requestData(ctx, companyId, planEndDate), options, { ...scenario, newLoan });
}

export const seriesDto = (series: PlanSeries): PlanSeriesDto =>
  cappedFigures({
    ...series,
    weeks: series.weeks.map((week) => ({
      ...week,
      categories: series.categories.map((category) => ({
        category,
        figure: week.categories.get(category) ?? zeroMoney(),
      })),
    })),
  });

export function toPlanDto(plan: CashPlan, { companyId, includeTaxCalendar }: PlanRequest): PlanDto {
  const { scenario, weekOneCheck } = plan;
  const loan = scenario.newLoan;
  return {
    ...plan,
    companyId: companyId ?? null,
    options: { ...plan.options, includeTaxCalendar },
    scenario: {
      ...scenario,
      newLoan: loan && {
        id: loan.id,
        label: loan.label,
        currency: loan.currency,
        disbursementDate: loan.disbursementDate,
        installmentCount: loan.installments.length,
      },
    },
    currencies: plan.currencies.map(seriesDto),
    tryEquivalent: plan.tryEquivalent && seriesDto(plan.tryEquivalent),
    lines: plan.lines.map(({ amount, sources, note, ...line }) => ({
      ...line,
      amountMinor: amount && decimalToMinor(amount),
      sources: sources.map(toSourceRefDto),
      note: note ?? null,
    })),
    weekOneCheck: {
      ...weekOneCheck,
      rows: weekOneCheck.rows.map(({ plan: planned, card, ...row }) => ({
        ...row,
        planMinor: decimalToMinor(planned),
        cardMinor: decimalToMinor(card),
      })),
    },
    issues: plan.issues.map(({ code, severity, message }) => ({ code, severity, message })),
    taxCalendarCount: plan.lines.filter(({ category }) => category === 'vergi_takvimi').length,
  };
}
