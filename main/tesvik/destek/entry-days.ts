import { daysByMonth } from '#shared/dates/months.ts';
import type { Db } from '../../db/connection.ts';
import { hasMoreEntriesThan } from '../../db/stores/tesvik/destek/entries.ts';

/** So many are read within a frame or two. */
const ENTRIES_AT_ONCE = 1000;

/** The days in portions in which a company's dated records are read, the latest first: a large centre's month by month. */
export const entryDays = (
  db: Db,
  companyId: string,
  { from, to }: { from: string; to: string },
): readonly { from: string; to: string }[] =>
  hasMoreEntriesThan(db, ENTRIES_AT_ONCE, { companyId, from, to }) ? daysByMonth(from, to) : [{ from, to }];
