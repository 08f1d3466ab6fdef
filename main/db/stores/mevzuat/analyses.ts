/*
 * Stores analyses of legislation texts together with their numbered parts, and answers the queries
 * for the work queue, the progress display and the bulletin. The state in `durum` decides who sees
 * an analysis: 'kuyrukta' and 'calisiyor' count as open work, 'tamam' goes into the bulletin, and
 * 'hata' leads to the list of unreadable headings. Creating and updating go through
 * saveWithHistory with a reason, while progress is written straight to the row. The queries for a
 * span of days share the expression `bultenTarihi`, so that filter, order and result agree on the
 * day.
 */
import { and, asc, between, count, eq, inArray, isNotNull, sql } from 'drizzle-orm';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../../connection.ts';
import { findById, type NewRecord, type RepoContext, saveWithHistory } from '../../history/save.ts';
import { mevzuatAnalizleri, mevzuatAnalizParcalari } from '../../schema/index.ts';
import { inList, newestFirst } from '../conditions.ts';
import { onlyRow } from '../totals.ts';

export type MevzuatAnalizi = typeof mevzuatAnalizleri.$inferSelect;
export type MevzuatAnalizParcasi = typeof mevzuatAnalizParcalari.$inferSelect;

const analiz = mevzuatAnalizleri;
const parca = mevzuatAnalizParcalari;

export const listMevzuatAnalizleri = (db: Db, limit: number): MevzuatAnalizi[] =>
  db
    .select()
    .from(analiz)
    .orderBy(...newestFirst(analiz))
    .limit(limit)
    .all();

/**
 * A count without grouping gives one row even for an empty table, so onlyRow has its row and the
 * result is then 0.
 */
export const mevzuatAnalizSayisi = (db: Db): number =>
  onlyRow(db.select({ adet: count() }).from(analiz).get()).adet;

/** Those that wait or were running when the program closed, the oldest first. */
export const listAcikMevzuatAnalizleri = (db: Db): MevzuatAnalizi[] =>
  db
    .select()
    .from(analiz)
    .where(inArray(analiz.durum, ['kuyrukta', 'calisiyor']))
    .orderBy(asc(analiz.createdAt), asc(analiz.id))
    .all();

/**
 * Gives whole rows, `metin` included, which may be very long; listAnalizParcaOzetleri serves
 * callers that need no text.
 */
export const listMevzuatAnalizParcalari = (db: Db, analizId: string): MevzuatAnalizParcasi[] =>
  db.select().from(parca).where(eq(parca.analizId, analizId)).orderBy(asc(parca.sira)).all();

/** The parts without their texts. */
export const listAnalizParcaOzetleri = (db: Db, analizId: string) =>
  db
    .select({
      id: parca.id,
      sira: parca.sira,
      baslik: parca.baslik,
      url: parca.url,
      durum: parca.durum,
      hataIletisi: parca.hataIletisi,
      metinSha256: parca.metinSha256,
      bayt: parca.bayt,
    })
    .from(parca)
    .where(eq(parca.analizId, analizId))
    .orderBy(asc(parca.sira))
    .all();

/** How far the analyses are that wait or run, the oldest first. */
export const listAnalizIlerlemeleri = (db: Db) =>
  db
    .select({
      id: analiz.id,
      durum: analiz.durum,
      asama: analiz.asama,
      ilerleme: analiz.ilerleme,
      bitenParca: sql<number>`count(${parca.id}) FILTER (WHERE ${parca.durum} IN ('tamam', 'hata'))`,
    })
    .from(analiz)
    .leftJoin(parca, eq(parca.analizId, analiz.id))
    .where(inArray(analiz.durum, ['kuyrukta', 'calisiyor']))
    .groupBy(analiz.id)
    .orderBy(asc(analiz.createdAt), asc(analiz.id))
    .all();

/** Where items of the Gazette were read to the end before, the newest first. */
export const listMevzuatCozumlenenAdresler = (
  db: Db,
  adresler: readonly string[],
): { url: string; analizId: string }[] =>
  adresler.length
    ? db
        .select({ url: sql<string>`${parca.url}`, analizId: parca.analizId })
        .from(parca)
        .where(and(inList(parca.url, adresler), eq(parca.durum, 'tamam')))
        .orderBy(...newestFirst(parca))
        .all()
    : [];

/** An analysis without a Gazette date belongs to the day on which its text was fetched, by the user's clock. */
export const bultenTarihi = sql<string>`coalesce(${analiz.gazeteTarihi}, date(${analiz.erisimTarihi}, 'localtime'))`;

/**
 * Both end days belong to the span, and the same day twice asks for that day alone. Days are
 * compared as text, so they must be written as YYYY-MM-DD. Without a Gazette date, a text fetched
 * at 2026-01-15T22:30Z counts for 2026-01-16 on a clock three hours ahead of UTC.
 */
export const listMevzuatBultenAnalizleri = (db: Db, ilkGun: string, sonGun: string) =>
  db
    .select({
      analizId: analiz.id,
      baslik: analiz.baslik,
      gazeteTarihi: analiz.gazeteTarihi,
      gazeteSayisi: analiz.gazeteSayisi,
      kaynakTuru: analiz.kaynakTuru,
      kaynakUrl: analiz.kaynakUrl,
      erisimTarihi: analiz.erisimTarihi,
      belgeSha256: analiz.belgeSha256,
      ayristiriciSurumu: analiz.ayristiriciSurumu,
      programSurumu: analiz.programSurumu,
      kartSayisi: analiz.kartSayisi,
      elleSayisi: analiz.elleSayisi,
      uyariJson: analiz.uyariJson,
      bultenTarihi,
    })
    .from(analiz)
    .where(and(eq(analiz.durum, 'tamam'), between(bultenTarihi, ilkGun, sonGun)))
    .orderBy(bultenTarihi, asc(analiz.createdAt), asc(analiz.id))
    .all();

/** The headings of a span's analyses that could read nothing at all, where no other analysis has read them since. */
export const listMevzuatOkunamayanOgeler = (db: Db, ilkGun: string, sonGun: string) => {
  // Only analyses with a Gazette date take part, so `bultenTarihi` is that date here and the day
  // of fetching plays no role. Parts without an address are still among these rows.
  const found = db
    .select({ baslik: parca.baslik, url: parca.url, bultenTarihi })
    .from(parca)
    .innerJoin(analiz, eq(parca.analizId, analiz.id))
    .where(
      and(eq(analiz.durum, 'hata'), isNotNull(analiz.gazeteTarihi), between(bultenTarihi, ilkGun, sonGun)),
    )
    .orderBy(bultenTarihi, asc(parca.sira))
    .all();
  // The empty array makes flatMap drop parts without an address. An address counts as read as soon
  // as a part with it is 'tamam', whichever analysis the part belongs to.
  const read = new Set(
    listMevzuatCozumlenenAdresler(
      db,
      found.flatMap(({ url }) => url ?? []),
    ).map(({ url }) => url),
  );
  // One row per address: a Map keeps the place of the first entry but the value of the last. Rows
  // A of the 14th, B of the 14th and A of the 15th become A of the 15th, then B. All rows without
  // an address fall under one key, which the filter removes.
  return [...new Map(found.map((item) => [item.url, item])).values()].filter(
    ({ url }) => url && !read.has(url),
  );
};

/**
 * What the caller supplies. The stage of the analysis, and each part's number and link to its
 * analysis, are set by olusturMevzuatAnaliz and so are not accepted here.
 */
type NewAnalysis = Pick<
  NewRecord<typeof analiz>,
  | 'kaynakTuru'
  | 'baslik'
  | 'kaynakUrl'
  | 'gazeteTarihi'
  | 'gazeteSayisi'
  | 'erisimTarihi'
  | 'girdiJson'
  | 'ayristiriciSurumu'
  | 'programSurumu'
> & { parcalar: readonly Pick<NewRecord<typeof parca>, 'baslik' | 'turIpucu' | 'url'>[] };

/** Puts an analysis with its parts into the queue. */
export function olusturMevzuatAnaliz(
  repo: RepoContext,
  { parcalar, ...input }: NewAnalysis,
  reason: string,
): { analiz: MevzuatAnalizi; parcalar: MevzuatAnalizParcasi[] } {
  // The analysis is saved first because its parts need its id. Their `sira` follows the order of
  // the input from 1, so three parts get 1, 2 and 3, and the lists sort by it.
  const created = saveWithHistory(analiz, { ...input, asama: 'Kuyruğa alındı' }, repo, reason);
  return {
    analiz: created,
    parcalar: parcalar.map((part, index) =>
      saveWithHistory(parca, { ...part, analizId: created.id, sira: index + 1 }, repo, reason),
    ),
  };
}

export function guncelleMevzuatAnaliz(
  repo: RepoContext,
  id: string,
  patch: Partial<NewRecord<typeof analiz>>,
  reason: string,
): MevzuatAnalizi {
  const stored = findById(repo, analiz, id);
  if (!stored) throw new ZvError('BULUNAMADI', 'Analiz kaydı bulunamadı.');
  // Naming a state is not enough for 'status': a patch with 'tamam' for an analysis that is
  // already 'tamam' is recorded as 'update'.
  const action = patch.durum && patch.durum !== stored.durum ? 'status' : 'update';
  // `id` and `version` stand after the patch, so values of the same name in it cannot replace
  // them. The version is that of the row just read, as callers pass none.
  return saveWithHistory(analiz, { ...patch, id, version: stored.version }, repo, reason, { action });
}

/** A part's text may be a whole issue of the Gazette: it stays out of the history. */
export function guncelleMevzuatParca(
  repo: RepoContext,
  id: string,
  patch: Partial<NewRecord<typeof parca>>,
  reason: string,
): MevzuatAnalizParcasi {
  const stored = findById(repo, parca, id);
  if (!stored) throw new ZvError('BULUNAMADI', 'Analiz parçası bulunamadı.');
  // Undefined means that the patch leaves the text alone, so the stored one is described; null
  // means that the patch clears it.
  const metin = patch.metin === undefined ? stored.metin : patch.metin;
  // A text of 1200 characters is noted in the history as "[1200 karakter]"; a null text stays
  // null.
  return saveWithHistory(parca, { ...patch, id, version: stored.version }, repo, reason, {
    action: patch.durum && patch.durum !== stored.durum ? 'status' : 'update',
    historyExtra: { metin: metin && `[${metin.length} karakter]` },
  });
}

/** Written many times a minute, so without a version of its own. */
export const yazMevzuatAnalizIlerleme = (db: Db, id: string, asama: string, ilerleme: number): void =>
  void db.update(analiz).set({ asama, ilerleme }).where(eq(analiz.id, id)).run();
