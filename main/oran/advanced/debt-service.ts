/*
 * Works out what companies have to pay on their loans in the months after a period's end and
 * computes the extended ratios, DSCR among them, from it. Instalment plans and loans without a
 * plan are read for all companies together; the resulting readers are then asked by company and
 * closing day. buildDebtSchedule joins their answers with exchange rates and EBITDA, and
 * extendedRatiosOf turns the schedule into ratios. loadExtended does this for one run,
 * extendedRatiosByRun for many. Stored amounts are in minor units until fromMinor or minorToLira
 * converts them.
 */
import { MODULE_LABELS } from '#shared/access/modules.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import { ebitdaOf, extendedSources } from '#shared/analiz/snapshot/extended-snapshot.ts';
import { addMonthsIso } from '#shared/dates/add-months.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { FX_LOOKBACK_DAYS } from '#shared/kur/fx-rate.ts';
import { toEngineFxRate } from '#shared/kur/rate-lookup.ts';
import { decimalText } from '#shared/money/decimal.ts';
import { estimated, type Figure, missing } from '#shared/money/figure.ts';
import { fromMinor, minorToLira, sumMinor } from '#shared/money/minor.ts';
import {
  buildDebtSchedule,
  type DebtSchedule,
  type ScheduleInstallment,
  scheduleEndOf,
} from '#shared/oran/advanced/debt-schedule.ts';
import type { RatioResult } from '#shared/oran/evaluation/result.ts';
import { computeExtendedRatios } from '#shared/oran/library/library.ts';
import { previousRunOf } from '../../analiz/views/compare-run.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { listBanks } from '../../db/stores/banka/banks.ts';
import { installmentsDueWithin, listInstallments } from '../../db/stores/banka/installments.ts';
import { listProducts } from '../../db/stores/banka/products.ts';
import { listFxRates } from '../../db/stores/kur/fx-rates.ts';
import { listPayments } from '../../db/stores/nakit/payments.ts';
import { findFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { onlyRow } from '../../db/stores/totals.ts';
import type { HandlerContext } from '../../router/context.ts';
import { noteNeed } from '../../users/noted-needs.ts';
import { statementsOfRun } from '../ratios/extended-ratios.ts';
import { type AdvancedContext, loadAdvancedContext } from './context.ts';
import { loansWithoutPlan, type PlanlessLoans } from './loans.ts';

/**
 * The reason is null exactly when access is allowed, and debtSchedulesFor hands both on to
 * buildDebtSchedule.
 */
export function bankaAccess({ modules }: SessionUser) {
  const allowed = modules.includes('banka');
  const reason = `${MODULE_LABELS.banka} modülü kullanıcınız için açık değil; borç servisi takvimi kredi taksit planlarından okunamadı.`;
  return { allowed, reason: allowed ? null : reason };
}

/** The valid payments of each instalment. */
const paymentsByInstallment = (db: Db, productIds: readonly string[]) =>
  Map.groupBy(listPayments(db, { productIds, statuses: ['gecerli'] }), ({ installmentId }) => installmentId);

/**
 * Of each company what its repayment plans asked for after a day, without what had been paid until then. A loan that was
 * refinanced would count twice: of a closed one only what was paid counts.
 */
function installmentsAfter(db: Db, companyIds: readonly string[]) {
  // Archived banks are included, because their loans can still be due. A bank that isn't found is
  // labelled Banka.
  const bankNames = new Map(listBanks(db, { includeArchived: true }).map(({ id, name }) => [id, name]));
  const products = new Map(
    listProducts(db, { companyIds, statuses: ['aktif', 'kapali'] }).map((one) => [one.id, one]),
  );
  const payments = paymentsByInstallment(db, [...products.keys()]);
  // An instalment whose product has another status finds no company here; it is grouped under
  // undefined and isn't asked for.
  const byCompany = Map.groupBy(
    listInstallments(db, { companyIds }),
    ({ productId }) => products.get(productId)?.companyId,
  );
  return (companyId: string, asOf: string): ScheduleInstallment[] =>
    (byCompany.get(companyId) ?? []).flatMap(({ id, seqNo, dueDate, ...row }) => {
      const product = products.get(row.productId);
      // An instalment due on the closing day itself belongs to overdueInstallments, which takes
      // dates up to asOf, while this function takes those after it; so none falls into both. A
      // loan closed by that day asks for nothing more.
      if (!product || dueDate <= asOf || (product.closedFrom && product.closedFrom <= asOf)) return [];
      const { bankId, productType, contractNo, currency, status, doubt } = product;
      const early = (payments.get(id) ?? []).filter(({ paidDate }) => paidDate <= asOf);
      // An active loan counts with its full instalment even if it was paid since, because that
      // payment belongs to the time looked at. Of 50.000 with 20.000 paid by asOf, 30.000 remain.
      // A closed loan counts with its paid amount: 15.000 paid after asOf count as 15.000, paid by
      // then as 0.
      const dueMinor =
        (status === 'aktif' ? row.totalMinor : row.paidMinor) -
        Number(sumMinor(early.map(({ amountMinor }) => amountMinor)));
      if (dueMinor <= 0) return [];
      // Which part of an instalment a smaller payment covered isn't known.
      const partOf = (minor: number | null) => minorToLira(dueMinor === row.totalMinor ? minor : null);
      return {
        id,
        seqNo,
        dueDate,
        currency,
        doubt,
        productLabel: `${bankNames.get(bankId) ?? 'Banka'} · ${productType}${contractNo ? ` (${contractNo})` : ''}`,
        total: fromMinor(dueMinor),
        principal: partOf(row.principalMinor),
        interest: partOf(row.interestMinor),
      };
    });
}

/** Of each company what its repayment plans had asked for by a day and was still unpaid on it; of a loan closed since, what was paid later. */
function overdueInstallments(db: Db, companyIds: readonly string[]) {
  const products = new Map(
    listProducts(db, { companyIds, statuses: ['aktif', 'kapali'] }).map((product) => [product.id, product]),
  );
  const productIds = [...products.keys()];
  const due = listInstallments(db, { productIds });
  const payments = paymentsByInstallment(db, productIds);
  return (companyId: string, asOf: string) =>
    due.flatMap(({ id, productId, dueDate, totalMinor, paidMinor }) => {
      const product = products.get(productId);
      if (product?.companyId !== companyId || dueDate > asOf) return [];
      const later = (payments.get(id) ?? []).filter(({ paidDate }) => paidDate > asOf);
      // Rebuilds the state of that day: what is unpaid now plus what was paid since. Of 70.000
      // with 20.000 paid before asOf and 50.000 after it, 0 + 50.000 were open. The remainder of a
      // closed loan is dropped, or a refinanced one would look unpaid.
      const open = fromMinor(product.status === 'aktif' ? totalMinor - paidMinor : 0).plus(
        fromMinor(sumMinor(later.map(({ amountMinor }) => amountMinor))),
      );
      return open.greaterThan(0) ? { currency: product.currency, amount: open } : [];
    });
}

/** Of the loans that stood at a period's end what they ask for in the time after it. */
const loansAfter = (
  loans: PlanlessLoans,
  companyId: string,
  asOf: string,
  to: string,
): ScheduleInstallment[] =>
  loans
    .payments(companyId, { from: addDays(asOf, 1), to, heldOn: asOf })
    .map(({ label, principal, interest, unknown, ...payment }) => {
      // If part of the payment is unknown, its total is just the known principal. Zero becomes
      // null there, so that a payment whose interest alone is unknown isn't taken for nothing due.
      const known = principal.isZero() ? null : principal;
      return {
        ...payment,
        seqNo: null,
        productLabel: label,
        ...(unknown
          ? { unknown, total: known, principal: known, interest: null }
          : { total: principal.plus(interest), principal, interest }),
      };
    });

/** Changes with the debt service of a period that ends on the day. */
export function debtServiceTrace(db: Db, companyId: string, asOf: string, months: number) {
  const to = addMonthsIso(asOf, months);
  const loans = loansAfter(loansWithoutPlan.get().reader(db, [companyId], asOf), companyId, asOf, to);
  // Totals are part of the trace, so filling in a loan's interest terms changes it: 400.000
  // without them becomes 460.000 with 60.000 of interest.
  return [
    installmentsDueWithin(db, companyId, addDays(asOf, 1), to),
    loans.map(({ id, dueDate, currency, total }) => [id, dueDate, currency, decimalText(total)]),
  ];
}

export function ebitdaFigure({ current }: Pick<AdvancedContext, 'current'>): Figure {
  const ebitda = ebitdaOf(current);
  // Looked at before ebitda is used: where the amounts hide the depreciation, notCalculable sets
  // the figure apart from the plain gap at the end, which names what is needed.
  const hidden = current.obstacles?.depreciation;
  if (hidden) return { ...missing(`FAVÖK hesaplanamadı: ${hidden}.`, [], [], 'para'), notCalculable: true };
  return ebitda
    ? estimated(
        ebitda,
        extendedSources(current, ['operatingProfit']),
        'FAVÖK = faaliyet kârı + amortisman (tahmini).',
        'para',
      )
    : missing(
        'FAVÖK için faaliyet kârı ve dönem amortismanı gerekir (açılış bilançosu: önceki yıl sonu mizanı).',
        [],
        ['FAVÖK'],
        'para',
      );
}

/**
 * The little that a schedule needs of a run. AdvancedContext fits it, and so do the lighter
 * records of extendedRatiosByRun, which build no whole context.
 */
interface Indebted {
  summary: Pick<AdvancedContext['summary'], 'companyId' | 'periodEndDate' | 'interimMonths'>;
  current: AdvancedContext['current'];
}

/** For whom debt service is read. */
export interface DebtReader {
  db: Db;
  today: string;
  access: ReturnType<typeof bankaAccess>;
}

export const debtReaderOf = (ctx: HandlerContext): DebtReader => ({
  db: ctx.db,
  today: localDateIso(ctx.nowDate),
  access: bankaAccess(ctx.requireUser()),
});

/** Every company's loans are read together. */
function debtSchedulesFor({ db, today, access }: DebtReader, runs: readonly Indebted[]): DebtSchedule[] {
  // Several runs may belong to one company, whose loans are then read once.
  const companyIds = [...new Set(runs.map(({ summary }) => summary.companyId))];
  // Without access these three readers stay null, no loan is read and the lists below are empty.
  const installmentsOf = access.allowed ? installmentsAfter(db, companyIds) : null;
  const loans = access.allowed ? loansWithoutPlan.get().reader(db, companyIds, today) : null;
  const overdue = access.allowed ? overdueInstallments(db, companyIds) : null;
  // The schedules keep the order of the runs, on which extendedRatiosByRun relies to pair them by
  // index.
  return runs.map((run) => {
    const { periodEndDate: asOf, interimMonths, companyId } = run.summary;
    const installments = [
      ...(installmentsOf?.(companyId, asOf) ?? []),
      ...(loans ? loansAfter(loans, companyId, asOf, scheduleEndOf(asOf, interimMonths)) : []),
    ];
    const unpaid = [...(overdue?.(companyId, asOf) ?? []), ...(loans?.overdue(companyId, asOf) ?? [])];
    // A run that took nothing from the loan records doesn't note the module.
    if (installments.length || unpaid.length) noteNeed('banka');
    // The rates end with the closing day, so one of a later day can't change the schedule of a
    // past period.
    const lastDays = { from: addDays(asOf, -FX_LOOKBACK_DAYS.value), to: asOf };
    const rates = [...new Set(installments.map(({ currency }) => currency))].flatMap((currency) =>
      listFxRates(db, { currency, ...lastDays }).map(toEngineFxRate),
    );
    return buildDebtSchedule({
      asOf,
      installments,
      overdue: unpaid,
      rates,
      access,
      windowMonths: interimMonths,
      ebitda: ebitdaFigure(run),
      financialDebt: run.current.base.finansalBorc,
    });
  });
}

/** A part of the instalments would flatter their coverage, so it gives none. */
export const debtServiceOf = ({ windowTotal: { value, status, sources } }: DebtSchedule) =>
  value && status !== 'kismi' ? { value, sources } : null;

/** The extended ratios of a run. */
function extendedRatiosOf(
  context: Omit<Parameters<typeof computeExtendedRatios>[0], 'debtService'>,
  schedule: DebtSchedule,
): RatioResult[] {
  const { overdueNote, windowTotal } = schedule;
  const debtService = debtServiceOf(schedule);
  // With a usable debt service the note tells of overdue amounts, if there are any; without one it
  // is the note of the window's total, which has no value or a partial one.
  const note = debtService ? overdueNote : windowTotal.note;
  // Only DSCR is given the note, unless it doesn't apply. The text is appended to the ratio's own,
  // and empty parts are left out.
  return computeExtendedRatios({ ...context, debtService }).map((ratio) =>
    ratio.code === 'DSCR' && !ratio.notApplicable && note
      ? {
          ...ratio,
          ...(overdueNote && { leftOut: overdueNote }),
          figure: { ...ratio.figure, note: [ratio.figure.note, note].filter(Boolean).join(' ') },
        }
      : ratio,
  );
}

/** A run with its debt service and the ratios that follow from both. */
export function loadExtended(ctx: HandlerContext, runId: string) {
  const context = loadAdvancedContext(ctx, runId);
  // One run gives one schedule, which onlyRow takes out of the list.
  const schedule = onlyRow(debtSchedulesFor(debtReaderOf(ctx), [context])[0]);
  return { context, schedule, extended: extendedRatiosOf(context, schedule) };
}
export type ExtendedRun = ReturnType<typeof loadExtended>;

/** The extended ratios of each run that kept its statements. */
export function extendedRatiosByRun(
  reader: DebtReader,
  runs: readonly AnalysisRunRow[],
): Map<string, RatioResult[]> {
  const periodIds = [...new Set(runs.map(({ periodId }) => periodId))];
  const periods = new Map(findFiscalPeriods(reader.db, periodIds).map((period) => [period.id, period]));
  const loaded = runs.flatMap((run) => {
    const statements = statementsOfRun(reader.db, run);
    const period = periods.get(run.periodId);
    // Runs without statements or period drop out and their ids are absent from the map, so a
    // caller must expect to find no entry.
    if (!statements || !period) return [];
    const { companyId, endDate: periodEndDate, interimMonths } = period;
    const previousRun = previousRunOf(reader.db, run);
    // A run without an earlier one stays in, with null as its previous amounts.
    const previous = (previousRun && statementsOfRun(reader.db, previousRun)?.current) ?? null;
    return { ...statements, previous, id: run.id, summary: { companyId, periodEndDate, interimMonths } };
  });
  const schedules = debtSchedulesFor(reader, loaded);
  return new Map(
    loaded.flatMap((run, index) => {
      const schedule = schedules[index];
      return schedule ? [[run.id, extendedRatiosOf(run, schedule)] as const] : [];
    }),
  );
}
