/*
 * Stores and reads the impacts of legislation changes, each found by its etkiAnahtari, by the
 * start of that key for a change card, or by the match or calendar row it refers to. An impact
 * enters in the state 'yeni' and is changed later by a patch, both through saveWithHistory. A
 * patch that sets durum also clears askidakiDurum, unless it gives that field a value itself.
 */
import { and, count, eq, gte, lt, sql } from 'drizzle-orm';
import type { EtkiDurumu } from '#shared/mevzuat/esleme/adlar.ts';
import type { Db } from '../../connection.ts';
import { type NewRecord, type RepoContext, saveWithHistory } from '../../history/save.ts';
import { mevzuatEtkileri } from '../../schema/index.ts';
import { newestFirst, ofKinds, startsWith } from '../conditions.ts';
import { onlyRow } from '../totals.ts';
import type { ZamanAraligi } from './cards.ts';

const etki = mevzuatEtkileri;

export type MevzuatEtkisi = typeof etki.$inferSelect;

export const findMevzuatEtkiAnahtarla = (db: Db, etkiAnahtari: string): MevzuatEtkisi | undefined =>
  db.select().from(etki).where(eq(etki.etkiAnahtari, etkiAnahtari)).get();

/** The newest first. */
export const listMevzuatEtkileri = (
  db: Db,
  durumlar: readonly EtkiDurumu[] | undefined,
  limit: number,
): MevzuatEtkisi[] =>
  db
    .select()
    .from(etki)
    .where(ofKinds(etki.durum, durumlar))
    .orderBy(...newestFirst(etki))
    .limit(limit)
    .all();

/** Those of one change card. */
export const listMevzuatEtkileriKartin = (db: Db, kartId: string): MevzuatEtkisi[] =>
  db
    .select()
    .from(etki)
    .where(startsWith(etki.etkiAnahtari, `kart:${kartId}:`))
    .all();

export const listMevzuatEtkileriEslemenin = (db: Db, eslemeId: string): MevzuatEtkisi[] =>
  db.select().from(etki).where(eq(etki.eslemeId, eslemeId)).all();

/**
 * The start is included and the end is not, so ranges that follow one another neither miss an
 * impact nor list it twice: one created exactly at the border belongs to the later range.
 */
export const listMevzuatEtkileriAraliginda = (db: Db, { from, before }: ZamanAraligi) =>
  db
    .select({
      kaynakTuru: etki.kaynakTuru,
      kaynakKimligi: etki.kaynakKimligi,
      durum: etki.durum,
      hedefTur: etki.hedefTur,
      hedefKod: etki.hedefKod,
    })
    .from(etki)
    .where(and(gte(etki.createdAt, from), lt(etki.createdAt, before)))
    .all();

/** Every known key, for a scan that would else ask for thousands one by one. */
export const listMevzuatEtkiAnahtarlari = (db: Db): Set<string> =>
  new Set(
    db
      .select({ etkiAnahtari: etki.etkiAnahtari })
      .from(etki)
      .all()
      .map((row) => row.etkiAnahtari),
  );

export function mevzuatEtkiSayilari(db: Db) {
  // The filter lets each count take only its own state, so one pass over the table gives the total
  // and all the states together.
  const inState = (durum: EtkiDurumu) => sql<number>`count(*) FILTER (WHERE ${etki.durum} = ${durum})`;
  // An aggregate without grouping yields one row even from an empty table, with every count 0, so
  // onlyRow has its row.
  return onlyRow(
    db
      .select({
        toplam: count(),
        yeni: inState('yeni'),
        incelendi: inState('incelendi'),
        ilgisiz: inState('ilgisiz'),
        parametreGuncellendi: inState('parametre_guncellendi'),
      })
      .from(etki)
      .get(),
  );
}

/**
 * The type keeps durum out of the input, and the literal after the spread sets it, so an impact
 * added here can't start in another state.
 */
export const ekleMevzuatEtki = (
  repo: RepoContext,
  girdi: Omit<NewRecord<typeof etki>, 'durum'>,
  reason: string,
): MevzuatEtkisi => saveWithHistory(etki, { ...girdi, durum: 'yeni' }, repo, reason);

/** `surum` is the version that the user saw. */
export const guncelleMevzuatEtki = (
  repo: RepoContext,
  stored: MevzuatEtkisi,
  surum: number,
  patch: Partial<
    Pick<MevzuatEtkisi, 'durum' | 'askidakiDurum' | 'kullaniciNotu' | 'vadeTakvimiId' | 'vadeTarihi'>
  >,
  reason: string,
): MevzuatEtkisi =>
  saveWithHistory(
    etki,
    { ...(patch.durum && { askidakiDurum: null }), ...patch, id: stored.id, version: surum },
    repo,
    reason,
    {
      action: patch.durum && patch.durum !== stored.durum ? 'status' : 'update',
    },
  );

/** The impacts whose reminder is this row of the tax calendar. */
export const takvimSatirininEtkileri = (db: Db, vadeTakvimiId: string): MevzuatEtkisi[] =>
  db.select().from(etki).where(eq(etki.vadeTakvimiId, vadeTakvimiId)).all();
