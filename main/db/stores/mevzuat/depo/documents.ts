import { and, asc, count, eq, isNotNull, max, min, ne, type SQL } from 'drizzle-orm';
import { alias, type SQLiteColumn } from 'drizzle-orm/sqlite-core';
import type { MevzuatTuru } from '#shared/mevzuat/kayit/kinds.ts';
import type { Db } from '../../../connection.ts';
import { mevzuatBelgeleri } from '../../../schema/index.ts';
import { inList, same, startsWith } from '../../conditions.ts';
import { onlyRow } from '../../totals.ts';

export type MevzuatBelgesi = typeof mevzuatBelgeleri.$inferSelect;

const { id, tur, numara, kurum, yayimTarihi, erisimTarihi } = mevzuatBelgeleri;

const DEFAULT_PAGE = 500;

function matching(db: Db, where: SQL | undefined, limit = -1, offset = 0): MevzuatBelgesi[] {
  return db
    .select()
    .from(mevzuatBelgeleri)
    .where(where)
    .orderBy(asc(tur), asc(numara), asc(id))
    .limit(limit)
    .offset(offset)
    .all();
}

export const listMevzuatBelgeleri = (
  db: Db,
  options: { tur?: MevzuatTuru; limit?: number; offset?: number } = {},
) => matching(db, same(tur, options.tur), options.limit ?? DEFAULT_PAGE, options.offset);

export const listMevzuatBelgeleriTuruyle = (db: Db, kind: MevzuatTuru, limit: number) =>
  matching(db, eq(tur, kind), limit);

/** One for each source that has the document. */
export const listMevzuatBelgeleriNoIle = (db: Db, kind: string, no: string) =>
  matching(db, and(eq<SQLiteColumn>(tur, kind), eq(numara, no)));

export const listMevzuatBelgeleriByNumara = (db: Db, no: string, kinds: readonly MevzuatTuru[]) =>
  matching(db, and(eq(numara, no), inList(tur, kinds)));

/** The documents with one of these numbers, whatever their kinds. */
export const listMevzuatBelgeleriNumaralarla = (db: Db, numbers: readonly string[]): MevzuatBelgesi[] =>
  matching(db, inList(numara, numbers));

/** Without a kind of everything but rulings, which are far too many to go through. */
export const listMevzuatAdlari = (db: Db, kind?: MevzuatTuru) =>
  db
    .select({ id, numara, ad: mevzuatBelgeleri.ad })
    .from(mevzuatBelgeleri)
    .where(kind ? eq(tur, kind) : ne(tur, 'ozelge'))
    .orderBy(asc(id))
    .all();

export const findMevzuatBelgeKaynakla = (db: Db, kaynakAnahtari: string): MevzuatBelgesi | undefined =>
  db.select().from(mevzuatBelgeleri).where(eq(mevzuatBelgeleri.kaynakAnahtari, kaynakAnahtari)).get();

/** The former panel's copies of documents that have come from their official source, too. */
export function eskiKopyalar(db: Db): string[] {
  const resmi = alias(mevzuatBelgeleri, 'resmi');
  return db
    .selectDistinct({ id })
    .from(mevzuatBelgeleri)
    .innerJoin(resmi, and(eq(resmi.tur, tur), eq(resmi.numara, numara), eq(resmi.kaynakTuru, 'mevzuat-gov')))
    .where(startsWith(mevzuatBelgeleri.kaynakAnahtari, 'eski-panel:'))
    .all()
    .map((row) => row.id);
}

/** "kanun:193" of every stored document that has a number. */
export const listMevzuatNumaraliBelgeAnahtarlari = (db: Db): Set<string> =>
  new Set(
    db
      .selectDistinct({ tur, numara })
      .from(mevzuatBelgeleri)
      .where(isNotNull(numara))
      .all()
      .map((row) => `${row.tur}:${row.numara}`),
  );

/** The number of each document's newest version; one that is gone is missing. */
export const guncelSurumNolari = (db: Db, belgeIdler: readonly string[]): Map<string, number | null> =>
  new Map(
    db
      .select({ id, surumNo: mevzuatBelgeleri.guncelSurumNo })
      .from(mevzuatBelgeleri)
      .where(inList(id, belgeIdler))
      .all()
      .map((row) => [row.id, row.surumNo]),
  );

/** The source was read again and has the same text. */
export const yazMevzuatErisimi = (db: Db, belgeId: string, zaman: string): void =>
  void db.update(mevzuatBelgeleri).set({ erisimTarihi: zaman }).where(eq(id, belgeId)).run();

export const countMevzuatTurleri = (db: Db) =>
  db.select({ tur, adet: count() }).from(mevzuatBelgeleri).groupBy(tur).orderBy(asc(tur)).all();

/** What a search can be narrowed by. */
export function mevzuatAramaSecenekleri(db: Db) {
  const kurumlar = db
    .select({ kurum, adet: count() })
    .from(mevzuatBelgeleri)
    .groupBy(kurum)
    .orderBy(asc(kurum))
    .all()
    .flatMap(({ kurum: name, adet }) => (name ? [{ kurum: name, adet }] : []));
  const dates = db
    .select({ enEskiTarih: min(yayimTarihi), enYeniTarih: max(yayimTarihi) })
    .from(mevzuatBelgeleri)
    .get();
  return { turler: countMevzuatTurleri(db), kurumlar, ...onlyRow(dates) };
}

export const sonMevzuatErisimi = (db: Db): string | null =>
  onlyRow(
    db
      .select({ son: max(erisimTarihi) })
      .from(mevzuatBelgeleri)
      .get(),
  ).son;
