import type { StoredRunResult } from '#engine/calistirma/records/analysis-records.ts';
import { resultNotesOf } from '#shared/analiz/period-basis.ts';
import { OVERDRAFT_WARNING } from '#shared/analiz/tablolar/balance/build.ts';
import type { ReportSection } from '#shared/rapor/document.ts';
import type { Db } from '../../db/connection.ts';
import { getAnalysisRun } from '../../db/stores/analiz/analysis-runs.ts';
import { resultOf } from './result.ts';

type Result = Readonly<Partial<StoredRunResult>>;

/** Bank accounts in credit lessen the cash and stand in no debt. */
export const overdraftNotesOf = ({ balanceSheetWarnings = [] }: Result): string[] =>
  balanceSheetWarnings.flatMap(({ code, message }) => (code === OVERDRAFT_WARNING ? message : []));

/** What has to stand wherever the run's ratios do, lest they mislead. */
export const ratioNotesOf = (result: Result): string[] => [
  ...overdraftNotesOf(result),
  ...resultNotesOf(result),
];

/** Stands in every report that shows ratios of a run; of several runs the last one tells of its overdraft. */
export function ratioNoteSections(db: Db, ...runIds: readonly string[]): ReportSection[] {
  const results = runIds.map((id) => {
    const run = getAnalysisRun(db, id);
    return run ? resultOf(run) : {};
  });
  const messages = [...overdraftNotesOf(results.at(-1) ?? {}), ...new Set(results.flatMap(resultNotesOf))];
  return messages.length ? [{ type: 'warning', level: 'uyari', messages }] : [];
}
