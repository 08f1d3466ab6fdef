import type { StoredRunResult } from '#engine/calistirma/records/analysis-records.ts';
import { LONG_TERM_WORK_NOTE } from '#shared/analiz/long-term-work.ts';
import { OVERDRAFT_WARNING } from '#shared/analiz/tablolar/balance/build.ts';

type Result = Readonly<Partial<StoredRunResult>>;

/** Bank accounts in credit lessen the cash and stand in no debt. */
export const overdraftNotesOf = ({ balanceSheetWarnings = [] }: Result): string[] =>
  balanceSheetWarnings.flatMap(({ code, message }) => (code === OVERDRAFT_WARNING ? message : []));

/** What has to stand wherever the run's ratios do, lest they mislead. */
export const ratioNotesOf = (result: Result): string[] => [
  ...overdraftNotesOf(result),
  ...(result.longTermWork ? [LONG_TERM_WORK_NOTE] : []),
];
