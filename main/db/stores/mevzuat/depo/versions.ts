import { and, asc, count, desc, eq, max, min } from 'drizzle-orm';
import type { Db } from '../../../connection.ts';
import { findById } from '../../../history/save.ts';
import { mevzuatBelgeleri, mevzuatSurumleri } from '../../../schema/index.ts';
import { inList } from '../../conditions.ts';

export type MevzuatSurumu = typeof mevzuatSurumleri.$inferSelect;

export const getMevzuatSurum = (db: Db, surumId: string): MevzuatSurumu | undefined =>
  findById({ db }, mevzuatSurumleri, surumId);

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

/** The number of the newest version of that source's document with this text; none when it never had it. */
export const kayitliMi = (db: Db, kaynakAnahtari: string, sha256: string): number | null =>
  db
    .select({ surumNo: mevzuatSurumleri.surumNo })
    .from(mevzuatSurumleri)
    .innerJoin(mevzuatBelgeleri, eq(mevzuatBelgeleri.id, mevzuatSurumleri.belgeId))
    .where(and(eq(mevzuatBelgeleri.kaynakAnahtari, kaynakAnahtari), eq(mevzuatSurumleri.sha256, sha256)))
    .orderBy(desc(mevzuatSurumleri.surumNo))
    .get()?.surumNo ?? null;

/** Every document with how often its text changed, the most changed first. */
export const listMevzuatGecmisi = (db: Db) =>
  db
    .select({
      belgeId: mevzuatBelgeleri.id,
      tur: mevzuatBelgeleri.tur,
      numara: mevzuatBelgeleri.numara,
      ad: mevzuatBelgeleri.ad,
      yururlukDurumu: mevzuatBelgeleri.yururlukDurumu,
      surumSayisi: count(mevzuatSurumleri.id),
      ilkErisim: min(mevzuatSurumleri.erisimTarihi),
      sonErisim: max(mevzuatSurumleri.erisimTarihi),
    })
    .from(mevzuatBelgeleri)
    .leftJoin(mevzuatSurumleri, eq(mevzuatSurumleri.belgeId, mevzuatBelgeleri.id))
    .groupBy(mevzuatBelgeleri.id)
    .orderBy(
      desc(count(mevzuatSurumleri.id)),
      asc(mevzuatBelgeleri.tur),
      asc(mevzuatBelgeleri.numara),
      asc(mevzuatBelgeleri.id),
    )
    .all();
