import { and, asc, count, eq, gt, not, type SQL, sql } from 'drizzle-orm';
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core';
import type { MevzuatTuru, Yururluk } from '#shared/mevzuat/kayit/kinds.ts';
import { aramaKatla } from '#shared/mevzuat/metin/search-words.ts';
import type { Db } from '../../../connection.ts';
import { insertRows } from '../../../record-table.ts';
import { mevzuatArama, mevzuatBelgeleri, mevzuatMaddeleri } from '../../../schema/index.ts';
import { inList, ofKinds, same, within } from '../../conditions.ts';
import { onlyRow } from '../../totals.ts';
import { eskiKopyalar } from './documents.ts';

export interface MevzuatAramaSuzgeci {
  turler?: readonly MevzuatTuru[];
  kurum?: string | null;
  /** The first and the last day of publication. */
  baslangic?: string | null;
  bitis?: string | null;
  yururluk?: Yururluk;
  /** Only these documents; none of an empty list. */
  belgeIdler?: readonly string[];
}

const arama = mevzuatArama;
const belge = mevzuatBelgeleri;
const madde = mevzuatMaddeleri;

const inState = (yururluk: Yururluk): SQL =>
  sql`EXISTS (SELECT 1 FROM ${madde} WHERE ${madde.seq} = ${arama.rowid} AND ${madde.yururluk} = ${yururluk})`;

/** For queries that join the document to the search table. */
export const aramaKosullari = (suzgec: MevzuatAramaSuzgeci): SQL | undefined =>
  and(
    ofKinds(belge.tur, suzgec.turler),
    same(belge.kurum, suzgec.kurum ?? undefined),
    within(belge.yayimTarihi, suzgec.baslangic ?? undefined, suzgec.bitis ?? undefined),
    suzgec.yururluk && inState(suzgec.yururluk),
    suzgec.belgeIdler && inList(arama.belgeId, suzgec.belgeIdler),
  );

/** A law that two sources gave is found once, unless its copies are asked for. */
function bulunacaklar(db: Db, suzgec: MevzuatAramaSuzgeci): SQL | undefined {
  const kopyalar = suzgec.belgeIdler ? [] : eskiKopyalar(db);
  return and(aramaKosullari(suzgec), kopyalar.length ? not(inList(arama.belgeId, kopyalar)) : undefined);
}

const matches = (fts: string): SQL => sql`${arama} MATCH ${fts}`;

/**
 * The numbers of the best hits. The articles are read only afterwards: their texts are so long that a look at each of
 * thousands of hits would be felt.
 */
const bestHits = (db: Db, fts: string, where: SQL | undefined, limit: number) => {
  const hits = db
    .select({ seq: arama.rowid, puan: sql<number>`bm25(${arama})`.as('puan') })
    .from(arama)
    .$dynamic();
  // Thousands of hits needn't each be joined with a document that no filter asks for.
  return (where ? hits.innerJoin(belge, eq(belge.id, arama.belgeId)) : hits)
    .where(and(matches(fts), where))
    .orderBy(sql`puan`, asc(arama.rowid))
    .limit(limit)
    .as('bulunan');
};

const hitColumns = {
  maddeId: madde.id,
  belgeId: belge.id,
  belgeAdi: belge.ad,
  belgeTuru: belge.tur,
  numara: belge.numara,
  maddeTuru: madde.tur,
  maddeNo: madde.no,
  baslik: madde.baslik,
};

const SIMPLE_LIMIT = 50;
const EXCERPT = 240;

export function araMevzuat(db: Db, fts: string, options: { tur?: MevzuatTuru; limit?: number } = {}) {
  const best = bestHits(db, fts, same(belge.tur, options.tur), options.limit ?? SIMPLE_LIMIT);
  return db
    .select({
      ...hitColumns,
      bolum: sql<string>`substr(${madde.metin}, 1, ${EXCERPT})`,
      puan: best.puan,
    })
    .from(best)
    .innerJoin(madde, eq(madde.seq, best.seq))
    .innerJoin(belge, eq(belge.id, madde.belgeId))
    .orderBy(sql`${best.puan}`, asc(madde.seq))
    .all();
}

const DETAILED_LIMIT = 30;

/** The best hits with their whole texts. */
export function enIyiMaddeler(db: Db, fts: string, suzgec: MevzuatAramaSuzgeci, limit: number) {
  const best = bestHits(db, fts, bulunacaklar(db, suzgec), limit);
  return db
    .select({
      ...hitColumns,
      surumId: madde.surumId,
      kurum: belge.kurum,
      belgeTarihi: belge.yayimTarihi,
      anahtar: madde.anahtar,
      yururluk: madde.yururluk,
      metin: madde.metin,
      puan: best.puan,
    })
    .from(best)
    .innerJoin(madde, eq(madde.seq, best.seq))
    .innerJoin(belge, eq(belge.id, madde.belgeId))
    .orderBy(sql`${best.puan}`, asc(madde.seq))
    .all();
}

/** The best hits, and how many there are in all. */
export const araMevzuatAyrintili = (
  db: Db,
  fts: string,
  suzgec: MevzuatAramaSuzgeci = {},
  limit = DETAILED_LIMIT,
) => ({ satirlar: enIyiMaddeler(db, fts, suzgec, limit), toplam: bulunanSayisi(db, fts, suzgec) });

export type MevzuatAramaSatiri = ReturnType<typeof araMevzuatAyrintili>['satirlar'][number];

export function bulunanSayisi(db: Db, fts: string, suzgec: MevzuatAramaSuzgeci): number {
  const where = bulunacaklar(db, suzgec);
  const hits = db.select({ toplam: count() }).from(arama);
  const found = where
    ? hits.innerJoin(belge, eq(belge.id, arama.belgeId)).where(and(matches(fts), where))
    : hits.where(matches(fts));
  return onlyRow(found.get()).toplam;
}

const MOST_DOCUMENTS = 5000;

export const araMevzuatBelgeKimlikleri = (
  db: Db,
  fts: string,
  suzgec: MevzuatAramaSuzgeci = {},
  limit = MOST_DOCUMENTS,
): string[] =>
  db
    .selectDistinct({ id: arama.belgeId })
    .from(arama)
    .innerJoin(belge, eq(belge.id, arama.belgeId))
    .where(and(matches(fts), bulunacaklar(db, suzgec)))
    .orderBy(asc(arama.belgeId))
    .limit(limit)
    .all()
    .map(({ id }) => id);

/** The column names a document in which something matches. */
export const bulunanBelgeler = (column: SQLiteColumn, fts: string): SQL =>
  sql`${column} IN (SELECT ${arama.belgeId} FROM ${arama} WHERE ${matches(fts)})`;

interface SearchedArticle {
  seq: number;
  belgeId: string;
  id: string;
  aramaBaslik: string;
  aramaMetin: string;
}

export const addToSearch = (db: Db, maddeler: readonly SearchedArticle[]): void =>
  insertRows(
    db,
    arama,
    maddeler.map(({ seq, belgeId, id, aramaBaslik, aramaMetin }) => ({
      rowid: seq,
      belgeId,
      maddeId: id,
      baslik: aramaBaslik,
      metin: aramaMetin,
    })),
  );

export const removeFromSearch = (db: Db, surumId: string): void =>
  void db
    .delete(arama)
    .where(sql`${arama.rowid} IN (SELECT ${madde.seq} FROM ${madde} WHERE ${madde.surumId} = ${surumId})`)
    .run();

/** So many texts are in memory at a time. */
const REBUILT_AT_ONCE = 500;

/** Makes the search anew from the stored articles; gives their number. */
export function yenidenKurMevzuatAramasi(db: Db, katla: (metin: string) => string): number {
  db.delete(arama).run();
  let written = 0;
  for (let after = 0; ; ) {
    const articles = db
      .select({
        seq: madde.seq,
        belgeId: madde.belgeId,
        id: madde.id,
        baslik: madde.baslik,
        metin: madde.metin,
      })
      .from(madde)
      .innerJoin(belge, and(eq(belge.id, madde.belgeId), eq(belge.guncelSurumId, madde.surumId)))
      .where(gt(madde.seq, after))
      .orderBy(asc(madde.seq))
      .limit(REBUILT_AT_ONCE)
      .all();
    addToSearch(
      db,
      articles.map(({ baslik, metin, ...place }) => ({
        ...place,
        aramaBaslik: katla(baslik ?? ''),
        aramaMetin: katla(metin),
      })),
    );
    written += articles.length;
    const last = articles.at(-1);
    if (!last) return written;
    after = last.seq;
  }
}

/** A data file whose search table was made just now has it empty. */
export function doldurMevzuatAramasi(db: Db): void {
  if (!db.select({ rowid: arama.rowid }).from(arama).limit(1).get()) yenidenKurMevzuatAramasi(db, aramaKatla);
}
