import type { StoredRunResult } from '#engine/calistirma/records/analysis-records.ts';
import { settledFigures } from '#shared/money/settled.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';

type WithResult = Pick<AnalysisRunRow, 'resultJson'>;

/** A view of the run's balances: where its books began without theirs, no figure of it is exact. */
export const ofItsBooks = <View>(run: WithResult, view: View): View =>
  settledFigures(view, resultOf(run).snapshot?.open?.balances);

const parsed = new WeakMap<WithResult, Partial<StoredRunResult>>();

/**
 * What a run keeps beside its statements and ratios; runs of earlier versions lack some of it. Several parts of a view
 * ask for it, and with thousands of accounts it takes long to parse: each row that was read is parsed once.
 */
export function resultOf(run: WithResult): Readonly<Partial<StoredRunResult>> {
  const known = parsed.get(run);
  if (known) return known;
  const result = parseWireJson<StoredRunResult>(run.resultJson) ?? {};
  parsed.set(run, result);
  return result;
}
