/*
 * Keeps the articles of documents chosen for watching. A selection is found by document kind,
 * document number and article key, and the list is sorted by the same three. Adding one and
 * changing its state are recorded in the history.
 */
import { and, asc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import { mevzuatIzlemeSecimleri } from '../../schema/index.ts';

const secim = mevzuatIzlemeSecimleri;

export type MevzuatIzlemeSecimi = typeof secim.$inferSelect;

export const listMevzuatIzlemeSecimleri = (db: Db): MevzuatIzlemeSecimi[] =>
  db.select().from(secim).orderBy(asc(secim.belgeTur), asc(secim.belgeNo), asc(secim.maddeAnahtari)).all();

export const findMevzuatIzlemeSecimi = (
  db: Db,
  belgeTur: string,
  belgeNo: string,
  maddeAnahtari: string,
): MevzuatIzlemeSecimi | undefined =>
  db
    .select()
    .from(secim)
    .where(
      and(eq(secim.belgeTur, belgeTur), eq(secim.belgeNo, belgeNo), eq(secim.maddeAnahtari, maddeAnahtari)),
    )
    .get();

/**
 * Takes no state, so a new selection starts with the column's default. It doesn't look for an
 * existing one; `findMevzuatIzlemeSecimi` does that.
 */
export const ekleMevzuatIzlemeSecimi = (
  repo: RepoContext,
  girdi: Pick<MevzuatIzlemeSecimi, 'belgeTur' | 'belgeNo' | 'maddeAnahtari' | 'maddeEtiketi' | 'ad'>,
  reason: string,
): MevzuatIzlemeSecimi => saveWithHistory(secim, girdi, repo, reason);

/**
 * Changes nothing but the state; `surum` is the version that the caller read.
 */
export const durumMevzuatIzlemeSecimi = (
  repo: RepoContext,
  id: string,
  surum: number,
  durum: MevzuatIzlemeSecimi['durum'],
  reason: string,
): MevzuatIzlemeSecimi =>
  saveWithHistory(secim, { durum, id, version: surum }, repo, reason, { action: 'status' });
