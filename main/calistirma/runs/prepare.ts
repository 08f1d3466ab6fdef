/*
 * Gathers from the database what the analysis thread computes with, and what checking and storing
 * need beside it. The work is a generator run in steps with pauses between them, so the data can
 * change while it is being read. Two things guard against that: the fingerprint is taken before
 * the lines are read, and the version of the trial balance is compared after them. Input and
 * context go to the thread; previous run, thresholds, parameters and fingerprint serve the answer
 * to the user and the stored run.
 */
import { setImmediate } from 'node:timers/promises';
import type { AnalysisSource } from '#engine/analiz/confidence.ts';
import type { AnalysisContext } from '#engine/calistirma/records/analysis-records.ts';
import { OTHER_CURRENT_ACCOUNTS } from '#shared/analiz/accounts/current-accounts.ts';
import { sourceTypeOf, type TrialBalanceSource } from '#shared/analiz/trial-balance.ts';
import type { SourceInfo } from '#shared/belge/taninma/outcome.ts';
import { type Steps, withPauses } from '#shared/data/steps.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { companyTypeOn } from '#shared/sirket/companies/company-types.ts';
import { formatPeriod } from '#shared/sirket/periods/periods.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import type { SentAnalysis } from '#workers/parse/analyze.ts';
import { beyannameMetaOf } from '../../analiz/context/declaration.ts';
import { periodOf } from '../../analiz/context/records.ts';
import {
  comparativePeriod,
  flowOpeningOf,
  foundedWithin,
  openingPeriod,
  sentLinesInSteps,
} from '../../analiz/context/related-lines.ts';
import { soldAssets } from '../../analiz/context/sold-assets.ts';
import { unpaidAssets } from '../../analiz/context/unpaid-assets.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { heldPeriod } from '../../db/stores/analiz/held-period.ts';
import { findComparativeRun } from '../../db/stores/analiz/related-runs.ts';
import { linesOfAccounts } from '../../db/stores/analiz/trial-balance-lines.ts';
import { packedLinesInSteps } from '../../db/stores/analiz/trial-balance-steps.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { uncostedIn } from '../../db/stores/analiz/uncosted-sales.ts';
import { cashlessMoves } from '../../db/stores/belge/cashless-moves.ts';
import { heldBooks, incomeBeginsOn, lacksOpening } from '../../db/stores/belge/journal-opening.ts';
import { revaluedInLedger } from '../../db/stores/belge/revalued-at-end.ts';
import { revaluedCash } from '../../db/stores/belge/revalued-cash.ts';
import { revaluedLoans } from '../../db/stores/belge/revalued-loans.ts';
import { companyYears, lawDayOfPeriod } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { sisterAccounts } from '../../db/stores/uyum/related-parties.ts';
import { earlierBalances } from '../../db/stores/vergi/earlier-balances.ts';
import { partnerYear, partnerYearTrace } from '../../db/stores/vergi/year-ledger.ts';
import { type SectorThresholds, sectorThresholds } from '../../oran/sektor/sector-thresholds.ts';
import { type LegalParameterSet, legalParameterSet } from '../../parametre/parameter-set.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { relatedMarks } from '../../uyum/related-parties/list.ts';
import { groupAccounts } from './group-accounts.ts';
import { analizGirdiIzi } from './input-fingerprint.ts';

/** An analysis with everything it needs, ready for its thread. */
export interface PreparedAnalysis {
  /**
   * Part of what `traceOf` in the dry run hashes, so a value that differs from one preparation to
   * the next, such as a time, would keep a checked result from ever being taken over.
   */
  input: SentAnalysis;
  /**
   * Mostly ids, labels and traces that tell where the input came from. It is hashed together with
   * the input.
   */
  context: AnalysisContext;
  /** The run with which it will be compared. */
  previousRun: AnalysisRunRow | null;
  /**
   * Without the overrides, which travel in the input.
   */
  thresholds: Omit<SectorThresholds, 'overrides'>;
  /**
   * Without the set itself, which travels in the input; what remains describes it, such as its
   * source and count.
   */
  parameters: Omit<LegalParameterSet, 'set'>;
  /** None when the user chose the run to compare with: that choice outlasts what comes later. */
  inputFingerprint: string | null;
}

/** What the thread needs of it. */
export type AnalysisTask = Pick<PreparedAnalysis, 'input' | 'context'>;

/**
 * What the caller may decide about the analysis; all else follows from the trial balance.
 */
interface AnalysisWish {
  acceptWarnings: boolean;
  /** The run to compare with; by default that of the nearest earlier period. */
  compareRun?: AnalysisRunRow | undefined;
}

/**
 * Names the engine's source for each source of a trial balance. Both `elle` and `defter` become
 * ELLE, so the engine cannot tell them apart by this field. The record type keeps a new source
 * from compiling until it is listed here.
 */
const ANALYSIS_SOURCES: Readonly<Record<TrialBalanceSource, AnalysisSource>> = {
  xlsx: 'XLSX',
  xls: 'XLS',
  csv: 'CSV',
  pdf: 'PDF',
  spread: 'SPREAD',
  sql: 'SQL',
  elle: 'ELLE',
  defter: 'ELLE',
};

/** Three months of a year bear its name only with their length. A name that a user gave stays. */
const labelOf = (whole: FiscalPeriodRow, held: FiscalPeriodRow): string =>
  whole.label === formatPeriod(whole) ? formatPeriod(held) : whole.label;

/**
 * Runs the steps with `setImmediate` as the pause, so a large trial balance does not hold up the
 * event loop. The reads together are therefore no single snapshot of the database.
 */
export const prepareAnalysis = (...of: Parameters<typeof preparationInSteps>): Promise<PreparedAnalysis> =>
  withPauses(preparationInSteps(...of), setImmediate);

function* preparationInSteps(
  db: Db,
  trialBalance: TrialBalanceRow,
  { acceptWarnings, compareRun }: AnalysisWish,
): Steps<PreparedAnalysis> {
  const { id, companyId, periodId, sourceType } = trialBalance;
  const company = requireCompany(db, companyId);
  // The period as this trial balance holds it, which can be shorter than the one stored under
  // `periodId`. The label below is drawn from both.
  const period = heldPeriod(db, id);
  // Opening and comparison are looked up apart, because a run chosen by the user replaces only the
  // comparison.
  const opening = yield* openingPeriod(db, trialBalance, period);
  const ownOpening = yield* flowOpeningOf(db, trialBalance, period);
  // A chosen run wins over the nearest earlier one. With neither there may be no comparison, and
  // the fields taken from it become null.
  const comparison = comparativePeriod(
    db,
    trialBalance,
    period,
    compareRun ?? findComparativeRun(db, period)?.run,
  );
  // The values go to the thread, their description to the context and the answer. The thresholds
  // on the next line are split the same way.
  const { set, ...parameters } = legalParameterSet(db);
  const { overrides, ...thresholds } = sectorThresholds(db, company, period.endDate);
  // Before the lines: what changes while they are read makes the analysis outdated.
  const inputFingerprint = compareRun ? null : analizGirdiIzi({ db, company, period }, trialBalance);
  const lines = yield* packedLinesInSteps(db, id);
  const openingLines = yield* sentLinesInSteps(db, opening);
  // Mostly the year before opens the period and is compared with it.
  const comparativeLines =
    comparison?.run && comparison.run.id === opening?.run?.id
      ? openingLines
      : yield* sentLinesInSteps(db, comparison);
  // Shared by the trace, the partners' ledger, the earlier balances and the input, so that all of
  // them go by the same related parties.
  const marks = relatedMarks(db, period);
  // Taken before the ledger is read in steps, so it describes the state in which that reading
  // began. It ends up in the context.
  const ledgerTrace = partnerYearTrace(db, period, marks);
  const ledgerOfPartners = yield* partnerYear(db, period, marks);
  // A program's vouchers tell more.
  const hasVouchers = Boolean(heldBooks(trialBalance)?.journalId);
  // Null with vouchers: loans and cash then come from `revaluedLoans` and `revaluedCash`. Without
  // vouchers the ledger supplies both. If it has no answer, the loans fall back to `revaluedLoans`
  // and the input gets no `revaluedCash` at all.
  const inLedger = hasVouchers ? null : yield* revaluedInLedger(db, period);
  // The lines were read across pauses and could mix two states if the trial balance was saved
  // meanwhile. A row that has been deleted has no version and fails here too. Changes to other
  // data do not fail; they show later in the fingerprint.
  if (findById({ db }, trialBalances, id)?.version !== trialBalance.version)
    throw new ZvError('SURUM_CAKISMASI', 'Mizan analiz sürerken değişti.');
  // Comparison and opening may each be missing, hence the null defaults. The ids in the context
  // and `previousRun` come from the same comparison, so the run that is stored as the previous one
  // is the one whose lines the engine was given.
  return {
    input: {
      lines,
      openingLines,
      openingPeriodLabel: opening?.label ?? null,
      flowOpening: ownOpening && {
        label: ownOpening.label,
        lines: ownOpening.ownLines,
        note: ownOpening.note,
      },
      foundedOn: foundedWithin(db, period),
      comparativeLines,
      comparativePeriodLabel: comparison?.label ?? null,
      comparativeMonths: comparison?.months ?? null,
      comparativeIsOlder: comparison?.isOlder ?? false,
      periodLabel: labelOf(periodOf(db, periodId), period),
      companyName: company.name,
      companyType: companyTypeOn(company, period.endDate),
      naceCode: company.naceCode,
      periodEnd: period.endDate,
      taxDay: lawDayOfPeriod(db, period),
      interimMonths: period.interimMonths,
      closesYear: companyYears(db, companyId).closesYear(period),
      sourceType: ANALYSIS_SOURCES[sourceTypeOf(sourceType)],
      sourceInfo: parseWireJson<SourceInfo>(trialBalance.sourceInfoJson),
      uncosted: uncostedIn(db, trialBalance, period),
      lacksOpening: lacksOpening(db, trialBalance),
      incomeBeginsOn: incomeBeginsOn(db, trialBalance),
      parameters: set,
      overrides,
      declaration: beyannameMetaOf(db, companyId, periodId, trialBalance.headerMetaJson)?.meta ?? null,
      marks,
      partnerYear: ledgerOfPartners,
      earlierBalances: earlierBalances(db, period, marks),
      revaluedLoans: inLedger?.loans ?? revaluedLoans(db, trialBalance),
      ...(inLedger && { revaluedCash: inLedger.cash }),
      ...(hasVouchers && {
        revaluedCash: revaluedCash(db, trialBalance),
        cashlessMoves: cashlessMoves(db, trialBalance),
      }),
      unpaidAssets: yield* unpaidAssets(db, id, period),
      soldAssets: yield* soldAssets(db, period),
      groupAccounts: groupAccounts(db, id, period),
      sisterAccounts: sisterAccounts(db, period, linesOfAccounts(db, id, OTHER_CURRENT_ACCOUNTS)),
      options: { acceptWarnings },
    },
    context: {
      ...thresholds,
      previousRunId: comparison?.run?.id ?? null,
      previousLabel: comparison?.label ?? null,
      comparativePeriodId: comparison?.run?.periodId ?? null,
      openingRunId: opening?.run?.id ?? null,
      openingPeriodId: opening?.run?.periodId ?? null,
      partnerYearTrace: ledgerTrace,
      parameterSource: parameters.source,
      parameterCount: parameters.count,
      parameterUnverified: parameters.unverified,
    },
    previousRun: comparison?.run ?? null,
    thresholds,
    parameters,
    inputFingerprint,
  };
}
