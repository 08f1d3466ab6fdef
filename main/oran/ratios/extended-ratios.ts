import { buildExtendedSnapshot, type StatementLineValue } from '#shared/analiz/snapshot/extended-snapshot.ts';
import { tabloRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { minorToLira } from '#shared/money/minor.ts';
import type { RatioResult } from '#shared/oran/evaluation/result.ts';
import { computeExtendedRatios } from '#shared/oran/library/library.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { listStatementAmounts } from '../../db/stores/analiz/run-results.ts';

type RunStatements = ReturnType<typeof readStatements>;

const KEPT_RUNS = 500;
const keptOf = new WeakMap<Db, Map<string, RunStatements>>();

/**
 * The amounts of a run from which the extended ratios are made; none for a run that kept no snapshot. What a run has
 * stored never changes, and the home screen asks for every company's again after each write.
 */
export function statementsOfRun(db: Db, run: AnalysisRunRow): RunStatements {
  const kept = keptOf.get(db) ?? new Map<string, RunStatements>();
  keptOf.set(db, kept);
  const known = kept.get(run.id);
  if (known !== undefined) return known;
  if (kept.size >= KEPT_RUNS) kept.clear();
  const statements = readStatements(db, run);
  kept.set(run.id, statements);
  return statements;
}

function readStatements(db: Db, run: AnalysisRunRow) {
  const { snapshot, depreciation, cashflow, netProfitReliable = true, estimated = false } = resultOf(run);
  if (!snapshot) return null;
  const linesOf = (type: 'bilanco' | 'gelir_tablosu'): StatementLineValue[] =>
    listStatementAmounts(db, run.id, type).map(({ itemCode, label, amountMinor, status }) => {
      const amount = minorToLira(amountMinor);
      return {
        itemCode,
        label,
        amount,
        sources: amount ? [tabloRef(itemCode, label, amount)] : [],
        estimated: status === 'tahmini',
      };
    });
  const incomeLines = linesOf('gelir_tablosu');
  const current = buildExtendedSnapshot({
    base: snapshot,
    incomeLines,
    balanceLines: linesOf('bilanco'),
    incomeReliable: netProfitReliable,
    depreciation,
    cashflow,
  });
  return { current, incomeAvailable: incomeLines.length > 0, estimated, netProfitReliable };
}

/** The ratios that a run doesn't store, computed from what it does. Statements tell nothing of debt service. */
export function extendedRatiosOfRun(db: Db, run: AnalysisRunRow): RatioResult[] {
  const statements = statementsOfRun(db, run);
  return statements ? computeExtendedRatios({ ...statements, previous: null, debtService: null }) : [];
}
