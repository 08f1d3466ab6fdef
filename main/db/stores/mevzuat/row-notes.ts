/*
 * Keeps the notes that users put on single rows of a target such as a ruling. A note is found by
 * target kind, target id and row, and saving looks there first: no note means a new record, a
 * stored one is changed in place. Saving therefore needs no id from the caller.
 */
import { and, asc, eq } from 'drizzle-orm';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../../connection.ts';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import { mevzuatSatirNotlari } from '../../schema/index.ts';
import { inList } from '../conditions.ts';

const satirNotu = mevzuatSatirNotlari;

export type MevzuatSatirNotu = typeof satirNotu.$inferSelect;
type RowOfNote = Pick<MevzuatSatirNotu, 'hedefTuru' | 'hedefId' | 'satirRef'>;

export const getMevzuatSatirNotu = (
  db: Db,
  hedefTuru: RowOfNote['hedefTuru'],
  hedefId: string,
  satirRef: string,
): MevzuatSatirNotu | undefined =>
  db
    .select()
    .from(satirNotu)
    .where(
      and(
        eq(satirNotu.hedefTuru, hedefTuru),
        eq(satirNotu.hedefId, hedefId),
        eq(satirNotu.satirRef, satirRef),
      ),
    )
    .get();

/**
 * The notes of one target, in the text order of their rows.
 */
export const listMevzuatSatirNotlari = (db: Db, hedefTuru: RowOfNote['hedefTuru'], hedefId: string) =>
  db
    .select()
    .from(satirNotu)
    .where(and(eq(satirNotu.hedefTuru, hedefTuru), eq(satirNotu.hedefId, hedefId)))
    .orderBy(asc(satirNotu.satirRef))
    .all();

/** The notes on these rulings, by ruling. */
export const listOzelgeNotlari = (db: Db, belgeIdler: readonly string[]): Map<string, MevzuatSatirNotu> =>
  new Map(
    db
      .select()
      .from(satirNotu)
      .where(and(eq(satirNotu.hedefTuru, 'ozelge'), inList(satirNotu.hedefId, belgeIdler)))
      .all()
      .map((note) => [note.hedefId, note]),
  );

export function kaydetMevzuatSatirNotu(
  repo: RepoContext,
  girdi: RowOfNote & Pick<MevzuatSatirNotu, 'metin' | 'durum'> & { beklenenSurum?: number | null },
  reason: string,
): MevzuatSatirNotu {
  const { beklenenSurum, hedefTuru, hedefId, satirRef, metin, durum } = girdi;
  const stored = getMevzuatSatirNotu(repo.db, hedefTuru, hedefId, satirRef);
  // Nothing is stored yet, so `beklenenSurum` isn't looked at.
  if (!stored)
    return saveWithHistory(satirNotu, { hedefTuru, hedefId, satirRef, metin, durum }, repo, reason);
  const { id, version } = stored;
  // Without an expected version the stored one is compared with itself and passes. With 2 stored
  // and 1 expected, the save is refused.
  if ((beklenenSurum ?? version) !== version)
    throw new ZvError(
      'SURUM_CAKISMASI',
      'Bu not siz açtıktan sonra değişti. Sayfayı yenileyip güncel notu görün.',
    );
  // The three key columns are left out, so a note can't move to another row. The history tells a
  // change of state from an edit of the text alone.
  return saveWithHistory(satirNotu, { id, version, metin, durum }, repo, reason, {
    action: durum === stored.durum ? 'update' : 'status',
  });
}
