import { buildExtendedSnapshot, type StatementLineValue } from '#shared/analiz/snapshot/extended-snapshot.ts';
import { tabloRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { fromMinor } from '#shared/money/minor.ts';
import type { RatioResult } from '#shared/oran/evaluation/result.ts';
import { computeExtendedRatios } from '#shared/oran/library/library.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { listStatementAmounts } from '../../db/stores/analiz/run-results.ts';

/** The amounts of a run from which the extended ratios are made; none for a run that kept no snapshot. */
export function statementsOfRun(db: Db, run: AnalysisRunRow) {
  const { snapshot, depreciation, cashflow, netProfitReliable = true, estimated = false } = resultOf(run);
  if (!snapshot) return null;
  const linesOf = (type: 'bilanco' | 'gelir_tablosu'): StatementLineValue[] =>
    listStatementAmounts(db, run.id, type).map(({ itemCode, label, amountMinor, status }) => {
      const amount = amountMinor === null ? null : fromMinor(amountMinor);
      return {
        ...{ itemCode, label, amount },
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
