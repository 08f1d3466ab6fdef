// What was read of an accounting program's income and expense book; one source's rows are active in a period.
import { and, asc, desc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { type NewRecord, type RepoContext, saveWithHistory } from '../../history/save.ts';
import { gelirGiderOzeti as summaries } from '../../schema/index.ts';
import { inList, ofPeriod, onlyActive } from '../conditions.ts';

export type GelirGiderRow = typeof summaries.$inferSelect;

/** The month of the year's own row. */
export const YEAR_ROW = 0;

/**
 * Gives only active rows unless other statuses are named. Within a source the year's own row comes
 * first, since its month is 0, and the months follow in order.
 */
export const listGelirGiderOzeti = (
  db: Db,
  companyId: string,
  periodId: string,
  statuses: readonly GelirGiderRow['status'][] = ['aktif'],
): GelirGiderRow[] =>
  db
    .select()
    .from(summaries)
    .where(and(ofPeriod(summaries, companyId, periodId), inList(summaries.status, statuses)))
    .orderBy(asc(summaries.dataSourceId), asc(summaries.month))
    .all();

/**
 * Should more than one active row exist for the year, the one calculated last counts, and the
 * higher id among equal times.
 */
export const getGelirGiderYillik = (db: Db, companyId: string, periodId: string): GelirGiderRow | undefined =>
  db
    .select()
    .from(summaries)
    .where(
      and(
        ofPeriod(summaries, companyId, periodId),
        onlyActive(summaries.status),
        eq(summaries.month, YEAR_ROW),
      ),
    )
    .orderBy(desc(summaries.calculatedAt), desc(summaries.id))
    .get();

/**
 * The same for all rows of one save, so the caller gives it once beside them.
 */
type Origin = Pick<
  GelirGiderRow,
  'companyId' | 'periodId' | 'dataSourceId' | 'backupId' | 'sourceSha256' | 'year'
>;
type Amounts = Omit<NewRecord<typeof summaries>, keyof Origin | 'calculatedAt' | 'status'>;

/** Writes a source's rows over its earlier ones and retires those of other sources. */
export function saveGelirGiderOzeti(
  repo: RepoContext,
  { rows, ...origin }: Origin & { rows: readonly Amounts[] },
) {
  // Retired rows are read as well. A source that lost its place to another one and is now read
  // again gets its old rows back under their ids.
  const stored = listGelirGiderOzeti(repo.db, origin.companyId, origin.periodId, ['aktif', 'eski']);
  const isOwn = ({ dataSourceId }: GelirGiderRow) => dataSourceId === origin.dataSourceId;
  const earlier = new Map(stored.filter(isOwn).map(({ month, id, version }) => [month, { id, version }]));
  for (const row of rows) {
    const known = earlier.get(row.month);
    // The order of the spreads matters. The known id and version lead the save to the earlier row,
    // and without them a new row is made. The null stands before the row's own values, so it
    // clears a stored ozetJson when the new row brings none.
    saveWithHistory(
      summaries,
      { ...known, ...origin, ozetJson: null, ...row, calculatedAt: repo.now, status: 'aktif' },
      repo,
      known ? 'Gelir–gider özeti yeniden işlendi' : 'Gelir–gider özeti kalıcı yazıldı',
    );
  }
  // Rows that are 'eski' already are passed over, so they get no further history entry.
  const others = stored.filter((row) => !isOwn(row) && row.status === 'aktif');
  const reason = 'Aynı dönem için başka kaynaktan yeni özet yazıldı';
  for (const { id, version } of others)
    saveWithHistory(summaries, { id, version, status: 'eski' }, repo, reason, { action: 'status' });
  // With months 0 and 1 stored for this source and rows for 0, 1 and 2, guncellenen is 2 and
  // olusturulan 3 - 2 = 1.
  const guncellenen = rows.filter(({ month }) => earlier.has(month)).length;
  return { olusturulan: rows.length - guncellenen, guncellenen, eskiyeAlinan: others.length };
}
