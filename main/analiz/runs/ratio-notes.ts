import type { StoredRunResult } from '#engine/calistirma/records/analysis-records.ts';
import { resultNotesOf } from '#shared/analiz/period-basis.ts';
import { OVERDRAFT_WARNING } from '#shared/analiz/tablolar/balance/build.ts';
import type { ReportSection } from '#shared/rapor/document.ts';
import type { Db } from '../../db/connection.ts';
import { type AnalysisRunRow, getAnalysisRun } from '../../db/stores/analiz/analysis-runs.ts';
import { openRunBefore } from '../../db/stores/analiz/open-runs.ts';
import { resultOf } from './result.ts';

type Result = Readonly<Partial<StoredRunResult>>;

/** Bank accounts in credit lessen the cash and stand in no debt. */
export const overdraftNotesOf = ({ balanceSheetWarnings = [] }: Result): string[] =>
  balanceSheetWarnings.flatMap(({ code, message }) => (code === OVERDRAFT_WARNING ? message : []));

/** After the closing the books have no income statement left: an earlier analysis of the period may have it. */
export function openRunNote(db: Db, run: AnalysisRunRow): string | null {
  const open = resultOf(run).incomeReason ? openRunBefore(db, run) : undefined;
  return open
    ? `Bu dönemin kapanıştan önceki mizanı programda: kâra ve satışa dayanan oranlar, skorlar ve stres testleri için analizin ${open.runNo}. sürümünü seçin.`
    : null;
}

/** What a run itself tells that has to stand wherever its ratios do, lest they mislead. */
export const ownRatioNotesOf = (result: Result): string[] => [
  ...overdraftNotesOf(result),
  ...resultNotesOf(result),
];

export const ratioNotesOf = (db: Db, run: AnalysisRunRow): string[] => [
  ...ownRatioNotesOf(resultOf(run)),
  ...[openRunNote(db, run) ?? []].flat(),
];

/** Stands in every report that shows ratios of a run; of several runs the last one tells of its overdraft. */
export function ratioNoteSections(db: Db, ...runIds: readonly string[]): ReportSection[] {
  const runs = runIds.flatMap((id) => getAnalysisRun(db, id) ?? []);
  const last = runs.at(-1);
  const notes = runs.flatMap((run) => [...resultNotesOf(resultOf(run)), openRunNote(db, run) ?? []].flat());
  const messages = [...(last ? overdraftNotesOf(resultOf(last)) : []), ...new Set(notes)];
  return messages.length ? [{ type: 'warning', level: 'uyari', messages }] : [];
}
