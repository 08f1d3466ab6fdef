/*
 * Reads files, their credits and their support lines. Support lines take two steps: the stored
 * rows come first, then the cash plan items they point to, whose booked state is laid over them.
 * For rules that depend on credits, a file is widened by the ids of its refused ones.
 */
import { and, asc, desc } from 'drizzle-orm';
import { bookedLine } from '#shared/tesvik/kosgeb/cash.ts';
import type { Db } from '../../../connection.ts';
import { kosCredits, kosFiles, kosSupportLines } from '../../../schema/index.ts';
import { emptyLast, inList } from '../../conditions.ts';
import { bookedItems } from '../../nakit/cashflow-items.ts';
import { type FileFilter, ofFiles, scoped } from '../destek/projects.ts';

export type KosFileRow = typeof kosFiles.$inferSelect;
export type KosCreditRow = typeof kosCredits.$inferSelect;
export type KosSupportLineRow = typeof kosSupportLines.$inferSelect;

/** The newest first. */
export const listKosFiles = (db: Db, filter: FileFilter = {}): KosFileRow[] =>
  db
    .select()
    .from(kosFiles)
    .where(and(scoped(kosFiles, filter), filter.fileIds && inList(kosFiles.id, filter.fileIds)))
    .orderBy(desc(kosFiles.createdAt), desc(kosFiles.id))
    .all();

export const listKosCredits = (db: Db, filter: FileFilter = {}): KosCreditRow[] =>
  db
    .select()
    .from(kosCredits)
    .where(ofFiles(kosCredits, filter))
    .orderBy(asc(kosCredits.createdAt), asc(kosCredits.id))
    .all();

export type KosFileWithCredits = KosFileRow & { refusedCredits: ReadonlySet<string> };

/**
 * Works without the database, for callers that already hold the credits. It doesn't check whose
 * credits they are, so pass only those of the file. With K1 'reddedildi' and K2 in another state
 * the set holds K1 alone, since `flatMap` drops the empty list.
 */
export const withCredits = (
  file: KosFileRow,
  credits: readonly Pick<KosCreditRow, 'id' | 'bankStatus'>[],
): KosFileWithCredits => ({
  ...file,
  refusedCredits: new Set(credits.flatMap(({ id, bankStatus }) => (bankStatus === 'reddedildi' ? id : []))),
});

/** The file as its supports depend on it. */
export const readWithCredits = (db: Db, file: KosFileRow): KosFileWithCredits =>
  withCredits(file, listKosCredits(db, { companyIds: [file.companyId], fileIds: [file.id] }));

/** By their day; those without one stand last. Once a line's item of the cash plan is booked, its money has moved. */
export function listKosSupportLines(db: Db, filter: FileFilter = {}): KosSupportLineRow[] {
  const lines = db
    .select()
    .from(kosSupportLines)
    .where(ofFiles(kosSupportLines, filter))
    .orderBy(emptyLast(kosSupportLines.dueOn), asc(kosSupportLines.createdAt), asc(kosSupportLines.id))
    .all();
  const booked = bookedItems(
    db,
    lines.map(({ cashflowItemId }) => cashflowItemId),
  );
  // The fields from `bookedLine` are spread last and so win over the stored ones. The order stays
  // that of the stored `dueOn`.
  return lines.map((line) => ({ ...line, ...bookedLine(line, booked.get(line.cashflowItemId)) }));
}
