/*
 * Keeps the read indexes of gazette issues, one lookup being by date, number and repeat number
 * together. Saving goes through that lookup first and then adds the issue, leaves it alone or
 * replaces it, with saveWithHistory doing each write.
 */
import { and, desc, eq, max } from 'drizzle-orm';
import type { Db } from '../../../connection.ts';
import { type NewRecord, type RepoContext, saveWithHistory } from '../../../history/save.ts';
import { mevzuatGazeteSayilari } from '../../../schema/index.ts';

export type MevzuatGazeteSayisi = typeof mevzuatGazeteSayilari.$inferSelect;

const { tarih, sayi, mukerrer } = mevzuatGazeteSayilari;

export const listMevzuatGazeteSayilari = (db: Db, limit: number): MevzuatGazeteSayisi[] =>
  db.select().from(mevzuatGazeteSayilari).orderBy(desc(tarih), desc(sayi), desc(mukerrer)).limit(limit).all();

export const getMevzuatGazeteSayisi = (
  db: Db,
  date: string,
  no: number,
  repeated = 0,
): MevzuatGazeteSayisi | undefined =>
  db
    .select()
    .from(mevzuatGazeteSayilari)
    .where(and(eq(tarih, date), eq(sayi, no), eq(mukerrer, repeated)))
    .get();

export const enYeniGazeteTarihi = (db: Db): string | null =>
  db
    .select({ son: max(tarih) })
    .from(mevzuatGazeteSayilari)
    .get()?.son ?? null;

/** An index that changed on its page takes the place of the one that was read before; that one stays in the history. */
export function kaydetMevzuatGazeteSayisi(
  repo: RepoContext,
  issue: NewRecord<typeof mevzuatGazeteSayilari>,
  reason: string,
): { sonuc: 'yeni' | 'degismedi' | 'guncellendi'; id: string } {
  // An issue that leaves mukerrer undefined is looked up as 0, by the default of the parameter.
  const stored = getMevzuatGazeteSayisi(repo.db, issue.tarih, issue.sayi, issue.mukerrer);
  if (!stored) return { sonuc: 'yeni', id: saveWithHistory(mevzuatGazeteSayilari, issue, repo, reason).id };
  const { id, version, sha256 } = stored;
  // An equal hash ends here without a write, so reading the same index again adds nothing to the
  // history.
  if (sha256 === issue.sha256) return { sonuc: 'degismedi', id };
  // The stored id and version stand after the spread so that they win over any in the issue, and
  // the save falls on the existing row.
  saveWithHistory(
    mevzuatGazeteSayilari,
    { ...issue, id, version },
    repo,
    'Fihrist değişti; önceki hali sürüm geçmişinde',
  );
  return { sonuc: 'guncellendi', id };
}
