/*
 * Gathers what the account risk scan needs for a run, performs the scan and keeps the last result
 * for each database. computeHesapRisk first takes a digest of the data that can change for the
 * run, and returns the kept computation if the digest matches and the memory has not been
 * reclaimed; otherwise it runs the scan in steps. The generators hand their steps on to the
 * caller, who decides when to pause. Where the scan doesn't apply or the trial balance has no
 * lines, the computation carries a reason in place of a result.
 */
import { z } from 'zod';
import { type ScanResult, scanAccounts } from '#engine/denetim/hesap-risk/scan.ts';
import { OTHER_CURRENT_ACCOUNTS } from '#shared/analiz/accounts/current-accounts.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { holdsTurnoversAlone } from '#shared/analiz/tablolar/lines/turnovers-alone.ts';
import type { HesapRiskScan } from '#shared/contracts/denetim/hesap-risk.ts';
import { nullableText } from '#shared/contracts/fields.ts';
import type { Steps } from '#shared/data/steps.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { BOOK_TYPE_LABELS } from '#shared/sirket/companies/book-types.ts';
import { periodMonthsOf } from '#shared/sirket/periods/period-length.ts';
import { applicabilityTag } from '#shared/uyum/applicability/applicability.ts';
import { HESAP_RISK_APPLICABILITY_CODE } from '#shared/uyum/applicability/rows/trial-balance-risks.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import { periodOfStoredRun } from '../../analiz/context/records.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import { type AnalysisRunRow, getAnalysisRun } from '../../db/stores/analiz/analysis-runs.ts';
import { bookTypeOfPeriod } from '../../db/stores/analiz/book-types.ts';
import { beganAmidYear } from '../../db/stores/analiz/own-turnovers.ts';
import { linesOfAccounts } from '../../db/stores/analiz/trial-balance-lines.ts';
import { mizanLinesInSteps } from '../../db/stores/analiz/trial-balance-steps.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { uncostedIn } from '../../db/stores/analiz/uncosted-sales.ts';
import { journalOpeningNets, lacksOpening } from '../../db/stores/belge/journal-opening.ts';
import { getSettingRow } from '../../db/stores/settings.ts';
import { type CompanyRow, getCompany } from '../../db/stores/sirket/companies.ts';
import { companyYears, lawDayOfPeriod } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { engagementSpans } from '../../db/stores/takvim/office.ts';
import { sisterAccounts } from '../../db/stores/uyum/related-parties.ts';
import { listComplianceResults } from '../../db/stores/uyum/run-results.ts';
import { earlierBalances, earlierBalancesTrace } from '../../db/stores/vergi/earlier-balances.ts';
import { partnerYear, partnerYearTrace } from '../../db/stores/vergi/year-ledger.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { digestOf } from '../../security/digest.ts';

/**
 * Holds both ids, so the mark is separate for each period of each company. Changing the format
 * would leave the stored marks unread.
 */
export const HESAP_RISK_OVERDUE_KEY = (companyId: string, periodId: string): string =>
  `analiz.hesap-risk-368.${companyId}.${periodId}`;

/**
 * Also what a stored value that doesn't fit the schema turns into, so a damaged mark reads as not
 * overdue and raises no error.
 */
const UNMARKED = { overdue: false, note: null, markedAt: null, markedBy: null };
const markSchema = z
  .object({ overdue: z.boolean(), note: nullableText, markedAt: nullableText, markedBy: nullableText })
  .catch(UNMARKED);

/** The mark belongs to the period, so all its runs see the same. */
export function readOverdue368Mark(db: Db, { companyId, periodId }: AnalysisRunRow) {
  const key = HESAP_RISK_OVERDUE_KEY(companyId, periodId);
  const row = getSettingRow(db, key);
  const { overdue, ...mark } = markSchema.parse(parseWireJson(row?.valueJson ?? null));
  // Version 0 stands for a mark that has not been stored yet.
  return { marked: overdue, ...mark, version: row?.version ?? 0 };
}

export function companyOfRun(db: Db, { companyId }: AnalysisRunRow): CompanyRow {
  const company = getCompany(db, companyId);
  if (!company) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Çalıştırmanın şirketi'));
  return company;
}

/** Books that were begun amid the year, as those of a client who came in it, may hold sales without their VAT. */
function mayLackFirstMonths(db: Db, mizan: TrialBalanceRow | undefined, period: FiscalPeriodRow): boolean {
  const { companyId, startDate, endDate } = period;
  // Called in two steps: the first takes the companies, the second gives the span of one of them.
  const { from } = engagementSpans(db, [companyId])(companyId);
  // ISO dates compare correctly as text. For a period from 2025-01-01 to 2025-12-31, an engagement
  // from 2025-04-01 counts as taken over; one from 2025-01-01 doesn't, as the first month is
  // covered, and neither does one from 2026-02-01.
  const isTakenOver = Boolean(from && startDate < from && from <= endDate);
  return mizan !== undefined && (isTakenOver || beganAmidYear(db, mizan));
}

/**
 * `result` and `emptyReason` exclude each other: one of them is null and the other is set. `lines`
 * is empty whenever there is no result.
 */
export interface HesapRiskComputation {
  run: AnalysisRunRow;
  applicability: HesapRiskScan['applicability'];
  lines: readonly ParsedMizanLine[];
  previousLabel: string | null;
  result: ScanResult | null;
  /** Why there is no result. */
  emptyReason: string | null;
}

/** Changes with all that `computeHesapRisk` reads; a run's own trial balance stays as it is. */
export function hesapRiskState(db: Db, run: AnalysisRunRow): string {
  const { companyType } = companyOfRun(db, run);
  const bookType = bookTypeOfPeriod(db, run.companyId, run.periodId);
  const period = periodOfStoredRun(db, run);
  const { endDate, interimMonths } = period;
  const taxDay = lawDayOfPeriod(db, period);
  const closesYear = companyYears(db, run.companyId).closesYear(period);
  // The previous run enters the digest through its trial balance and label, the parts of it that
  // the scan uses.
  const previousRun = run.prevRunId ? getAnalysisRun(db, run.prevRunId) : undefined;
  const mizan = findById({ db }, trialBalances, run.trialBalanceId);
  // An input added to `compute` that can change while the run stays the same has to be added here
  // too, or the kept computation would be returned after the change. The tax day enters only when
  // it differs from the period's end. The sister accounts are worked out from the lines of a few
  // accounts, which spares reading the whole trial balance just to test the digest. The mark is
  // represented by its version, which stands for its content.
  return digestOf(
    canonicalJson([
      mayLackFirstMonths(db, mizan, period),
      [run.id, run.trialBalanceId, previousRun?.trialBalanceId, previousRun?.periodLabel],
      [bookType, companyType, endDate, interimMonths, closesYear, ...(taxDay === endDate ? [] : [taxDay])],
      readOverdue368Mark(db, run).version,
      listComplianceResults(db, run.id),
      partnerYearTrace(db, period),
      earlierBalancesTrace(db, period),
      sisterAccounts(db, period, linesOfAccounts(db, run.trialBalanceId, OTHER_CURRENT_ACCOUNTS)),
      legalParameterSet(db).set,
    ]),
  );
}

/** The last one, for whoever opens one account after the other; it may take 200 MB, so memory comes first. */
const lastComputation = new WeakMap<Db, { state: string; kept: WeakRef<HesapRiskComputation> }>();

/**
 * Reading the state comes first on each call, even when the result is then taken from memory.
 * There is one place per database, so computing another run displaces the one before.
 */
export function* computeHesapRisk(db: Db, run: AnalysisRunRow): Steps<HesapRiskComputation> {
  const state = hesapRiskState(db, run);
  const last = lastComputation.get(db);
  const known = last?.state === state ? last.kept.deref() : undefined;
  // The caller's own run row replaces the kept one, since the row may have been read anew although
  // the digest is the same.
  if (known) return { ...known, run };
  const computation = yield* compute(db, run);
  // Stored under the state taken before the scan. If data changed during its pauses, the next call
  // finds another digest and computes again instead of trusting a mixed result.
  lastComputation.set(db, { state, kept: new WeakRef(computation) });
  return computation;
}

function* compute(db: Db, run: AnalysisRunRow): Steps<HesapRiskComputation> {
  const { companyType } = companyOfRun(db, run);
  const bookType = bookTypeOfPeriod(db, run.companyId, run.periodId);
  const applicability = {
    bookType,
    bookTypeLabel: BOOK_TYPE_LABELS[bookType],
    ...applicabilityTag(HESAP_RISK_APPLICABILITY_CODE, bookType),
  };
  // The applicability goes along even without a result, so the book type and its status can still
  // be shown.
  const empty = (emptyReason: string) => ({
    run,
    applicability,
    emptyReason,
    lines: [],
    previousLabel: null,
    result: null,
  });
  // Decided before any line is read, as a scan that doesn't apply needs no trial balance.
  if (applicability.status === 'uygulanmaz') return empty(applicability.reason);
  const lines = yield* mizanLinesInSteps(db, run.trialBalanceId);
  if (!lines.length)
    return empty(
      'Bilgi bekleniyor: bu çalıştırmanın mizanında satır yok. Veri > Belge yükle ekranından mizan yükleyip analizi yeniden çalıştırın.',
    );
  const period = periodOfStoredRun(db, run);
  const previousRun = run.prevRunId ? getAnalysisRun(db, run.prevRunId) : undefined;
  // Without a previous run, or with one whose trial balance has no lines, this is an empty list
  // and the scan goes without a comparison.
  const earlier = previousRun ? yield* mizanLinesInSteps(db, previousRun.trialBalanceId) : [];
  const mizan = findById({ db }, trialBalances, run.trialBalanceId);
  // May be undefined when there is no trial balance row; the map of opening balances built from it
  // below is then empty.
  const opening = mizan && journalOpeningNets(db, mizan);
  // Set under the same condition as `previousLines`, so the scan gets either both or neither. A
  // previous run with no lines would otherwise give its label to a comparison that can't be made.
  const previousLabel = earlier.length && previousRun ? previousRun.periodLabel : null;
  // The arguments are worked out before the scan starts, including the partner's year, which is
  // itself read in steps. An opening counts as lacking if either the stored journal or the lines
  // themselves show it, the second by holding turnovers alone. Sister accounts are matched here
  // with the full set of lines, unlike in the digest.
  const result = yield* scanAccounts({
    lines,
    previousLabel,
    previousLines: earlier.length ? earlier : null,
    opening: new Map(opening?.map(({ mainCode, netMinor }) => [mainCode, minorToDecimal(netMinor)])),
    parameters: legalParameterSet(db).set,
    asOf: period.endDate,
    taxDay: lawDayOfPeriod(db, period),
    months: periodMonthsOf(period.interimMonths),
    closesYear: companyYears(db, run.companyId).closesYear(period),
    complianceResults: listComplianceResults(db, run.id),
    companyType,
    partnerYear: yield* partnerYear(db, period),
    earlierBalances: earlierBalances(db, period),
    uncosted: mizan && uncostedIn(db, mizan, period),
    sisterAccounts: sisterAccounts(db, period, lines),
    lacksOpening:
      mizan !== undefined &&
      (lacksOpening(db, mizan) || holdsTurnoversAlone(lines, earlier.length ? earlier : null)),
    mayLackFirstMonths: mayLackFirstMonths(db, mizan, period),
    overdue368: readOverdue368Mark(db, run).marked,
  });
  return { run, applicability, lines, previousLabel, result, emptyReason: null };
}
