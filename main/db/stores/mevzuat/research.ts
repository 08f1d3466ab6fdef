/*
 * Stores researches and the summaries written for them later. The list picks four columns, so what
 * was found isn't loaded; its default limit of -1 means no limit in SQLite. Adding and summarising
 * both go through `saveWithHistory`, and a summary changes only the three `ozet` columns of a
 * research that exists.
 */
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../../connection.ts';
import { findById, type NewRecord, type RepoContext, saveWithHistory } from '../../history/save.ts';
import { mevzuatArastirmalari } from '../../schema/index.ts';
import { newestFirst } from '../conditions.ts';
import { countRows } from '../totals.ts';

const arastirma = mevzuatArastirmalari;

export type MevzuatArastirmasi = typeof arastirma.$inferSelect;

/** The newest first, without what was found. */
export const listMevzuatArastirmalari = (db: Db, limit = -1) =>
  db
    .select({
      id: arastirma.id,
      konu: arastirma.konu,
      toplamEslesme: arastirma.toplamEslesme,
      createdAt: arastirma.createdAt,
    })
    .from(arastirma)
    .orderBy(...newestFirst(arastirma))
    .limit(limit)
    .all();

export const countMevzuatArastirmalari = (db: Db): number => countRows(db, arastirma, undefined);

export const ekleMevzuatArastirma = (
  repo: RepoContext,
  values: NewRecord<typeof arastirma>,
  reason: string,
): MevzuatArastirmasi => saveWithHistory(arastirma, values, repo, reason);

/** `surum` is the version that the caller read. */
export function yazMevzuatArastirmaOzeti(
  repo: RepoContext,
  id: string,
  surum: number,
  ozet: Pick<NewRecord<typeof arastirma>, 'ozetDurumu' | 'ozetMetin' | 'ozetZamani'>,
  reason: string,
): MevzuatArastirmasi {
  // Looked up first so that an unknown id gets this message before anything is written.
  if (!findById(repo, arastirma, id)) throw new ZvError('BULUNAMADI', 'Araştırma kaydı bulunamadı.');
  // The version goes along so that the save can tell whether the record has changed since the
  // caller read it.
  return saveWithHistory(arastirma, { ...ozet, id, version: surum }, repo, reason);
}
