/*
 * Reads the stored articles of legislation versions: lists of one version in the order of sira, at
 * three widths, or single articles and texts by key. The exception to that scope is the highest
 * seq of the whole table, which the writing of a new version starts from.
 */
import { and, asc, eq, max } from 'drizzle-orm';
import type { Db } from '../../../connection.ts';
import { mevzuatMaddeleri } from '../../../schema/index.ts';
import { inList } from '../../conditions.ts';

export type MevzuatMaddesi = typeof mevzuatMaddeleri.$inferSelect;

const { id, sira, tur, no, anahtar, baslik, yururluk, metinSha256 } = mevzuatMaddeleri;

/** The articles of a version without their texts. */
export const listMevzuatMaddeOzetleri = (db: Db, surumId: string) =>
  db
    .select({ id, sira, tur, no, anahtar, baslik, yururluk })
    .from(mevzuatMaddeleri)
    .where(eq(mevzuatMaddeleri.surumId, surumId))
    .orderBy(asc(sira))
    .all();

export const listMevzuatMaddeleri = (db: Db, surumId: string): MevzuatMaddesi[] =>
  db.select().from(mevzuatMaddeleri).where(eq(mevzuatMaddeleri.surumId, surumId)).orderBy(asc(sira)).all();

export const listMevzuatMaddeOzetDegerleri = (db: Db, surumId: string) =>
  db
    .select({ tur, no, anahtar, baslik, yururluk, metinSha256 })
    .from(mevzuatMaddeleri)
    .where(eq(mevzuatMaddeleri.surumId, surumId))
    .orderBy(asc(sira))
    .all();

/** The texts of some articles of a version by their keys. */
export const mevzuatMaddeMetinleri = (
  db: Db,
  surumId: string,
  anahtarlar: readonly string[],
): Map<string, string> =>
  new Map(
    db
      .select({ anahtar, metin: mevzuatMaddeleri.metin })
      .from(mevzuatMaddeleri)
      .where(and(eq(mevzuatMaddeleri.surumId, surumId), inList(anahtar, anahtarlar)))
      .all()
      .map((row) => [row.anahtar, row.metin]),
  );

/**
 * The key is looked up within one version because each new version stores its own rows for its
 * articles, so the same key can occur under several version ids.
 */
export const getMevzuatMaddeByAnahtar = (db: Db, surumId: string, key: string): MevzuatMaddesi | undefined =>
  db
    .select()
    .from(mevzuatMaddeleri)
    .where(and(eq(mevzuatMaddeleri.surumId, surumId), eq(anahtar, key)))
    .get();

export { getMevzuatMaddeByAnahtar as getMevzuatMaddeAnahtarla };

/**
 * Taken over all versions, and 0 while the table is empty, where max gives null. addArticles
 * numbers on from here: after 41, three new articles get 42, 43 and 44, which also become their
 * rowids in the search table.
 */
export const sonMaddeSirasi = (db: Db): number =>
  db
    .select({ son: max(mevzuatMaddeleri.seq) })
    .from(mevzuatMaddeleri)
    .get()?.son ?? 0;
