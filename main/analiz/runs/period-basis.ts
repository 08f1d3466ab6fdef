/*
 * Tells which months a run's figures rest on and which doubts go with them. periodBasisOf reads
 * the stored period, has the shared view word its basis and puts the doubts about the books, the
 * opening and the comparison in front. Reports go through periodBasisScopeEntry, which takes the
 * result from the run's own row, and withPeriodBasis, which sets that entry into a document's
 * scope or hands the document back unchanged when there is no run. The doubts are looked up on
 * each call, so one can appear long after the run was made.
 */
import {
  type PeriodBasisView,
  periodBasisScope,
  periodBasisView,
  type RunPeriods,
  type ScopeEntry,
  scopeWithBasis,
} from '#shared/analiz/period-basis.ts';
import type { Db } from '../../db/connection.ts';
import {
  type AnalysisRunRow,
  completedRunRef,
  newerDraftTrialBalance,
} from '../../db/stores/analiz/analysis-runs.ts';
import { currencyDoubtOf } from '../../db/stores/belge/journal-opening.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { periodOfStoredRun } from '../context/records.ts';
import { outdatedComparison } from '../views/compare-run.ts';
import { correctedBooks } from './corrected-books.ts';
import { outdatedOpening } from './outdated-opening.ts';
import { perhapsFounded } from './perhaps-founded.ts';
import { openRunNote } from './ratio-notes.ts';
import { resultOf } from './result.ts';

export function periodBasisOf(db: Db, run: AnalysisRunRow, result: RunPeriods): PeriodBasisView {
  const period = periodOfStoredRun(db, run);
  const closesYear = companyYears(db, run.companyId).closesYear(period);
  const basis = periodBasisView(result, period.interimMonths, closesYear);
  const compared = run.prevRunId ? completedRunRef(db, run.prevRunId) : undefined;
  // A check without a note loses its pair in the filter, short text included. The order here is
  // the order shown: doubts about the currency and the founding read "Tutarlar TL olmayabilir ·
  // Şirket bu dönemde kurulmuş olabilir", then the basis.
  const doubts = [
    [currencyDoubtOf(db, { companyId: run.companyId, id: run.trialBalanceId }), 'Tutarlar TL olmayabilir'],
    [correctedBooks(db, run.trialBalanceId), 'Defterler bu dönem okunduktan sonra düzeltildi'],
    [openRunNote(db, run), 'Gelir tablosu kapanıştan önceki sürümde'],
    [outdatedOpening(db, run), 'Açılış, önceki yılın bugünkü sonuna uymuyor'],
    [perhapsFounded(db, run), 'Şirket bu dönemde kurulmuş olabilir'],
    [outdatedComparison(db, run), 'Karşılaştırılan dönemin daha yeni bir analizi var'],
    [
      correctedBooks(db, compared?.trialBalanceId ?? null),
      'Karşılaştırılan dönemin defterleri sonradan düzeltildi',
    ],
  ].filter(([note]) => note);
  // The spread has to come first: the joined summary and notes replace those of the basis.
  return {
    ...basis,
    // Narrow windows cut the line's end.
    summary: [...doubts.map(([, summary]) => summary), basis.summary].join(' · '),
    notes: [...doubts.flatMap(([note]) => note ?? []), ...basis.notes],
  };
}

/** A report has no badge that offers to renew the analysis. */
export function periodBasisScopeEntry(db: Db, run: AnalysisRunRow): ScopeEntry {
  const basis = periodBasisOf(db, run, resultOf(run));
  const summary = newerDraftTrialBalance(db, run.companyId, run.periodId)
    ? `Dönemin daha yeni bir mizanı analizini bekliyor · ${basis.summary}`
    : basis.summary;
  return periodBasisScope({ ...basis, summary });
}

/** The report document with the line on the run's periods in its scope. */
export const withPeriodBasis = <Document extends { scope: readonly ScopeEntry[] }>(
  document: Document,
  db: Db,
  run: AnalysisRunRow | null,
): Document =>
  run ? { ...document, scope: scopeWithBasis(document.scope, periodBasisScopeEntry(db, run)) } : document;
