import type { StoredRunResult } from '#engine/analiz/records/analysis-records.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';

/** What a run keeps beside its statements and ratios; runs of earlier versions lack some of it. */
export const resultOf = ({ resultJson }: Pick<AnalysisRunRow, 'resultJson'>): Partial<StoredRunResult> =>
  parseWireJson<StoredRunResult>(resultJson) ?? {};
