/*
 * Reads the versions of legislation texts, joined to their documents where facts of both are
 * needed. Versions can be reached by their own ids, by the document's id or by the key of its
 * source. The change history goes the other way: it picks documents first, then adds the first and
 * last access found among their versions.
 */
import { and, asc, desc, eq, max, min, sql } from 'drizzle-orm';
import type { MevzuatTuru } from '#shared/mevzuat/kayit/kinds.ts';
import type { Db } from '../../../connection.ts';
import { mevzuatBelgeleri, mevzuatSurumleri } from '../../../schema/index.ts';
import { inList, same } from '../../conditions.ts';
import { countRows } from '../../totals.ts';

export type MevzuatSurumu = typeof mevzuatSurumleri.$inferSelect;

/** Where each of these texts comes from and how it can be told again. */
export const listMevzuatKunyeleri = (db: Db, surumIdler: readonly string[]) =>
  new Map(
    db
      .select({
        surumId: mevzuatSurumleri.id,
        resmiUrl: mevzuatBelgeleri.resmiUrl,
        erisimTarihi: mevzuatSurumleri.erisimTarihi,
        surumNo: mevzuatSurumleri.surumNo,
        sha256: mevzuatSurumleri.sha256,
        kaynakBicimi: mevzuatSurumleri.kaynakBicimi,
      })
      .from(mevzuatSurumleri)
      .innerJoin(mevzuatBelgeleri, eq(mevzuatBelgeleri.id, mevzuatSurumleri.belgeId))
      .where(inList(mevzuatSurumleri.id, surumIdler))
      .all()
      .map(({ surumId, ...kunye }) => [surumId, kunye]),
  );

/** The newest first. */
export const listMevzuatSurumleri = (db: Db, belgeId: string, limit = -1): MevzuatSurumu[] =>
  db
    .select()
    .from(mevzuatSurumleri)
    .where(eq(mevzuatSurumleri.belgeId, belgeId))
    .orderBy(desc(mevzuatSurumleri.surumNo))
    .limit(limit)
    .all();

/** What is known of every text that a source's document has had, the newest first. */
export const listMevzuatSurumOzetleri = (db: Db, kaynakAnahtari: string) =>
  db
    .select({
      surumNo: mevzuatSurumleri.surumNo,
      sha256: mevzuatSurumleri.sha256,
      kaynakSha256: mevzuatSurumleri.kaynakSha256,
      maddeSayisi: mevzuatSurumleri.maddeSayisi,
      ad: mevzuatSurumleri.ad,
      tur: mevzuatBelgeleri.tur,
      numara: mevzuatBelgeleri.numara,
    })
    .from(mevzuatSurumleri)
    .innerJoin(mevzuatBelgeleri, eq(mevzuatBelgeleri.id, mevzuatSurumleri.belgeId))
    .where(eq(mevzuatBelgeleri.kaynakAnahtari, kaynakAnahtari))
    .orderBy(desc(mevzuatSurumleri.surumNo))
    .all();

export interface GecmisSuzgeci {
  tur?: MevzuatTuru | undefined;
  /** Only these documents; none of an empty list. */
  belgeIdler?: readonly string[] | undefined;
}

/**
 * Caps the rows but not the total: with 350 matching documents, satirlar holds 200 and toplam says
 * 350.
 */
const MOST_DOCUMENTS = 200;

/** The documents with how often their texts changed, the most changed first. */
export function listMevzuatGecmisi(db: Db, { tur, belgeIdler }: GecmisSuzgeci = {}, limit = MOST_DOCUMENTS) {
  const belge = mevzuatBelgeleri;
  // A missing list drops the condition, while an empty one is truthy in JavaScript and still
  // reaches inList. The same condition serves the rows and the count at the end, so both speak of
  // the same documents.
  const where = and(same(belge.tur, tur), belgeIdler && inList(belge.id, belgeIdler));
  // The count comes from the current version number, so no version rows need counting: a document
  // at version 3 counts 3, one without a version 0. The id closes the sort order, which keeps ties
  // from falling differently on either side of the limit.
  const satirlar = db
    .select({
      belgeId: belge.id,
      tur: belge.tur,
      numara: belge.numara,
      ad: belge.ad,
      yururlukDurumu: belge.yururlukDurumu,
      // Versions are counted from 1 and never removed.
      surumSayisi: sql<number>`coalesce(${belge.guncelSurumNo}, 0)`.as('surum_sayisi'),
    })
    .from(belge)
    .where(where)
    .orderBy(desc(sql`surum_sayisi`), asc(belge.tur), asc(belge.numara), asc(belge.id))
    .limit(limit)
    .all();
  // Runs after the limit has been applied, so only versions of the documents listed above are
  // grouped, to one row for each document.
  const accesses = db
    .select({
      belgeId: mevzuatSurumleri.belgeId,
      ilkErisim: min(mevzuatSurumleri.erisimTarihi),
      sonErisim: max(mevzuatSurumleri.erisimTarihi),
    })
    .from(mevzuatSurumleri)
    .where(
      inList(
        mevzuatSurumleri.belgeId,
        satirlar.map(({ belgeId }) => belgeId),
      ),
    )
    .groupBy(mevzuatSurumleri.belgeId)
    .all();
  const accessOf = new Map(accesses.map((row) => [row.belgeId, row]));
  return {
    satirlar: satirlar.map((row) => {
      // A document without versions has no row in the map; the empty object then lets both
      // defaults set null.
      const { ilkErisim = null, sonErisim = null } = accessOf.get(row.belgeId) ?? {};
      return { ...row, ilkErisim, sonErisim };
    }),
    toplam: countRows(db, belge, where),
  };
}
