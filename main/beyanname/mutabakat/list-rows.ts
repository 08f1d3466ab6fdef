import type { FaturaSatiri } from '#shared/beyanname/mutabakat/invoice-list.ts';
import type { Steps } from '#shared/data/steps.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../../db/connection.ts';
import type { RowsAhead } from '../../db/rows-ahead.ts';
import { hasListRows, listRowPages, listRowWriter } from '../../db/stores/beyanname/reconciliation-files.ts';

/** The invoices of a list that still count; none of one whose rows can't be read. */
export function* readListRows(db: Db, listId: string): Steps<FaturaSatiri[] | null> {
  const rows: FaturaSatiri[] = [];
  for (const page of listRowPages(db, listId)) {
    for (const row of page) rows.push(row);
    yield;
  }
  return rows.length || hasListRows(db, listId) ? rows : null;
}

/** Gives the id of the list that is yet to come. */
export async function writeRowsAhead(
  ahead: RowsAhead,
  rows: readonly FaturaSatiri[],
  cancelled: readonly FaturaSatiri[] = [],
): Promise<string> {
  const listId = ahead.newId();
  const write = listRowWriter(ahead.handle.db, listId);
  await ahead.write(rows, write);
  await ahead.write(cancelled, (row) => write({ ...row, iptal: true }));
  return listId;
}

/** A restore may have put other data in place meanwhile. */
export function assertRowsStand(db: Db, listId: string): void {
  if (!hasListRows(db, listId))
    throw new ZvError('DOGRULAMA', 'Veriler bu sırada değişti, liste kaydedilmedi. Yeniden deneyin.');
}
