/*
 * Gathers what the closing checklist needs for one stored run and hands it to the engine, whose
 * result it returns unchanged. The run gives the period and, when it has one, the trial balance;
 * these two then steer the reads from the other stores. The caller brings the lines and, if it has
 * them, the opening lines. The work is a generator: the bare yields part the synchronous reads so
 * that a driver can pause between them, and yield* passes on the pauses of the longer reads.
 */
import { kapanisListesiInSteps } from '#engine/kapanis/checklist.ts';
import type { Checklist, ChecklistInput } from '#engine/kapanis/records.ts';
import type { Steps } from '#shared/data/steps.ts';
import { periodOfStoredRun } from '../../analiz/context/records.ts';
import { foundedWithin } from '../../analiz/context/related-lines.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { uncostedIn } from '../../db/stores/analiz/uncosted-sales.ts';
import { cashlessMoves } from '../../db/stores/belge/cashless-moves.ts';
import { namedBooksLackOpening } from '../../db/stores/belge/journal-opening.ts';
import { ledgerOpeningInSteps } from '../../db/stores/belge/ledger-opening.ts';
import { revaluedAtEnd } from '../../db/stores/belge/revalued-at-end.ts';
import { revaluedLoans } from '../../db/stores/belge/revalued-loans.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { companyTypeOfPeriod, companyYears, lawDayOfPeriod } from '../../db/stores/sirket/fiscal-years.ts';
import { sisterAccounts } from '../../db/stores/uyum/related-parties.ts';
import { earlierBalances } from '../../db/stores/vergi/earlier-balances.ts';
import { partnerYear } from '../../db/stores/vergi/year-ledger.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { yearReliefs } from '../../vergi/girdiler/year-reliefs.ts';
import { kurDegerlemeOf } from '../kur-degerleme/record.ts';
import { fxRatesFor } from './fx-rates.ts';

/** The closing checklist of a run's books, with all that the program knows beside them. */
export function* checklistOfRun(
  db: Db,
  run: AnalysisRunRow,
  { lines, openingLines }: Pick<ChecklistInput, 'lines' | 'openingLines'>,
): Steps<Checklist> {
  const period = periodOfStoredRun(db, run);
  const { year, interimMonths: months, endDate } = period;
  const closesYear = companyYears(db, period.companyId).closesYear(period);
  // A run without a trial balance id leaves this undefined, and the cashless moves and uncosted
  // sales are then left out of the input altogether rather than given as empty.
  const mizan = run.trialBalanceId ? findById({ db }, trialBalances, run.trialBalanceId) : undefined;
  yield;
  const fxRates = fxRatesFor(db, lines, endDate);
  yield;
  const revaluation = yield* kurDegerlemeOf(db, run, lines, period);
  yield;
  const lacksOpening = namedBooksLackOpening(db, run);
  const { startDate } = companyYears(db, period.companyId).fiscalYearOf(period);
  // The stored ledger is asked for its opening only if the caller brought none. The test is for
  // truth, so an empty list from the caller counts as an opening that was brought.
  const voucher = openingLines ? [] : yield* ledgerOpeningInSteps(db, period, startDate);
  const loans = revaluedLoans(db, mizan);
  // An entry revalued at the end is dropped only when all its loan codes are known already, so
  // that no loan is listed twice. With A known, an entry for A alone goes, while one for A and B
  // stays whole.
  const known = new Set(loans.flatMap((one) => one.loans));
  const others = (yield* revaluedAtEnd(db, period)).filter(
    (one) => !one.loans.every((code) => known.has(code)),
  );
  // The opening is settled in order: the caller's lines, then the ledger's voucher if it has rows,
  // then an empty list for a company founded within the period whose books don't lack an opening,
  // and null otherwise. An empty list and null thus differ, and merging them would take an unfound
  // opening for one that had nothing in it. The reliefs are read and passed only when the period
  // closes the year.
  return yield* kapanisListesiInSteps({
    lines,
    period: { year, months, endDate, closesYear },
    // A company that began within the year had nothing before.
    openingLines:
      openingLines ?? (voucher.length ? voucher : !lacksOpening && foundedWithin(db, period) ? [] : null),
    ...(mizan && { cashlessMoves: cashlessMoves(db, mizan), uncosted: uncostedIn(db, mizan, period) }),
    fxRates,
    revaluation,
    revaluedLoans: [...loans, ...others],
    lacksOpening,
    companyType: companyTypeOfPeriod(db, period),
    naceCode: getCompany(db, period.companyId)?.naceCode,
    taxDay: lawDayOfPeriod(db, period),
    partnerYear: yield* partnerYear(db, period),
    earlierBalances: earlierBalances(db, period),
    sisterAccounts: sisterAccounts(db, period, lines),
    parameters: legalParameterSet(db).set,
    ...(closesYear && {
      reliefs: yield* yearReliefs(db, { companyId: run.companyId, periodId: period.id }, year, endDate),
    }),
  });
}
