/*
 * Keeps the rows that tie an article of a document to a target, told apart by five key columns.
 * Reads go straight to the database; both writes go through `saveWithHistory` with a reason. The
 * time of decision is set here from the state and `repo.now`, so a caller can't pass one in when
 * adding.
 */
import { and, asc, eq } from 'drizzle-orm';
import type { EslemeDurumu } from '#shared/mevzuat/esleme/adlar.ts';
import type { Db } from '../../connection.ts';
import { type NewRecord, type RepoContext, saveWithHistory } from '../../history/save.ts';
import { mevzuatEslemeleri } from '../../schema/index.ts';
import { ofKinds } from '../conditions.ts';

const esleme = mevzuatEslemeleri;

export type MevzuatEslemesi = typeof esleme.$inferSelect;

/**
 * An empty `durumlar` narrows nothing: the mappings of every state are listed.
 */
export const listMevzuatEslemeleri = (db: Db, durumlar?: readonly EslemeDurumu[]): MevzuatEslemesi[] =>
  db
    .select()
    .from(esleme)
    .where(ofKinds(esleme.durum, durumlar))
    .orderBy(asc(esleme.belgeNo), asc(esleme.maddeAnahtari), asc(esleme.hedefTur), asc(esleme.hedefKod))
    .all();

export type EslemeKimligi = Pick<
  MevzuatEslemesi,
  'belgeTur' | 'belgeNo' | 'maddeAnahtari' | 'hedefTur' | 'hedefKod'
>;

export const findMevzuatEsleme = (db: Db, kimlik: EslemeKimligi): MevzuatEslemesi | undefined =>
  db
    .select()
    .from(esleme)
    .where(
      and(
        eq(esleme.belgeNo, kimlik.belgeNo),
        eq(esleme.maddeAnahtari, kimlik.maddeAnahtari),
        eq(esleme.hedefTur, kimlik.hedefTur),
        eq(esleme.hedefKod, kimlik.hedefKod),
        eq(esleme.belgeTur, kimlik.belgeTur),
      ),
    )
    .get();

/** Only a mapping in force has been decided on. */
const decidedAt = (durum: EslemeDurumu, { now }: RepoContext) => (durum === 'gecerli' ? now : null);

/** The caller has looked whether there is one. */
export const ekleMevzuatEsleme = (
  repo: RepoContext,
  girdi: Omit<NewRecord<typeof esleme>, 'kararZamani'>,
  reason: string,
): MevzuatEslemesi =>
  saveWithHistory(esleme, { ...girdi, kararZamani: decidedAt(girdi.durum, repo) }, repo, reason);

export function kararMevzuatEsleme(
  repo: RepoContext,
  id: string,
  surum: number,
  durum: EslemeDurumu,
  reason: string,
): MevzuatEslemesi {
  // In other states `kararZamani` is left out instead of set to null, so this call doesn't clear a
  // time that an earlier decision wrote.
  const values = durum === 'gecerli' ? { durum, kararZamani: repo.now } : { durum };
  // `surum` is the version that the caller read.
  return saveWithHistory(esleme, { ...values, id, version: surum }, repo, reason, { action: 'status' });
}
