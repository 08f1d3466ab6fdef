import { and, asc, count, eq, exists, gte, isNotNull, lt, max, ne, not, sql } from 'drizzle-orm';
import { alias } from 'drizzle-orm/sqlite-core';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { KartDurumu, KartSuzgeci } from '#shared/mevzuat/kart/adlar.ts';
import type { Db } from '../../connection.ts';
import { findById, type NewRecord, type RepoContext, saveWithHistory } from '../../history/save.ts';
import { mevzuatAnalizleri, mevzuatAnalizParcalari, mevzuatDegisiklikKartlari } from '../../schema/index.ts';
import { inList, newestFirst } from '../conditions.ts';
import { onlyRow } from '../totals.ts';
import { bultenTarihi } from './analyses.ts';

const kart = mevzuatDegisiklikKartlari;

export type MevzuatKarti = typeof kart.$inferSelect;
export type YeniMevzuatKarti = NewRecord<typeof kart>;

export const listMevzuatKartlari = (db: Db, analizId: string): MevzuatKarti[] =>
  db.select().from(kart).where(eq(kart.analizId, analizId)).orderBy(asc(kart.sira)).all();

/** What a list may be narrowed to: a review state, or the cards that are left to a person. */
const matching = (analizId: string, suzgec: KartSuzgeci) => {
  if (suzgec === 'hepsi') return eq(kart.analizId, analizId);
  return and(
    eq(kart.analizId, analizId),
    suzgec === 'elle' ? eq(kart.tur, 'elle') : eq(kart.incelemeDurumu, suzgec),
  );
};

/** `sayfa` is counted from 1; a `boyut` of -1 gives all. */
export const listMevzuatKartSayfasi = (
  db: Db,
  analizId: string,
  { suzgec, sayfa, boyut }: { suzgec: KartSuzgeci; sayfa: number; boyut: number },
): MevzuatKarti[] =>
  db
    .select()
    .from(kart)
    .where(matching(analizId, suzgec))
    .orderBy(asc(kart.sira))
    .limit(boyut)
    .offset((sayfa - 1) * boyut)
    .all();

/** 0 while an analysis has no cards. */
export const sonKartSirasi = (db: Db, analizId: string): number =>
  onlyRow(
    db
      .select({ son: max(kart.sira) })
      .from(kart)
      .where(eq(kart.analizId, analizId))
      .get(),
  ).son ?? 0;

/** What each card of an analysis changes, without any text. */
export const listMevzuatKartHedefleri = (db: Db, analizId: string) =>
  db
    .select({
      id: kart.id,
      hedefTur: kart.hedefTur,
      hedefNo: kart.hedefNo,
      hedefAd: kart.hedefAd,
      maddeAnahtari: kart.maddeAnahtari,
      oncekiDurum: kart.oncekiDurum,
    })
    .from(kart)
    .where(eq(kart.analizId, analizId))
    .orderBy(asc(kart.sira))
    .all();

const CARDS_OF_ARTICLE = 20;

/** What changed an article, the newest first. */
export const listMevzuatKartlariByHedef = (
  db: Db,
  hedefTur: string,
  hedefNo: string,
  maddeAnahtari: string,
  limit = CARDS_OF_ARTICLE,
): MevzuatKarti[] =>
  db
    .select()
    .from(kart)
    .where(and(eq(kart.hedefTur, hedefTur), eq(kart.hedefNo, hedefNo), eq(kart.maddeAnahtari, maddeAnahtari)))
    .orderBy(...newestFirst(kart))
    .limit(limit)
    .all();

const CARDS_OF_SCAN = 5000;

/** What of a card says which article it changes; its texts would be read for nothing. */
const IMPACT_COLUMNS = {
  id: kart.id,
  analizId: kart.analizId,
  tur: kart.tur,
  hedefTur: kart.hedefTur,
  hedefNo: kart.hedefNo,
  hedefAd: kart.hedefAd,
  hedefBelgeId: kart.hedefBelgeId,
  maddeAnahtari: kart.maddeAnahtari,
  islem: kart.islem,
  yururlukTarihi: kart.yururlukTarihi,
  incelemeDurumu: kart.incelemeDurumu,
};
export type EtkiKarti = Pick<MevzuatKarti, keyof typeof IMPACT_COLUMNS>;

const oncekiKart = alias(kart, 'onceki_kart');
const oncekiParca = alias(mevzuatAnalizParcalari, 'onceki_parca');

/** An earlier analysis of the same text gave the same card. */
const tekrarMi = (db: Db) =>
  exists(
    db
      .select({ id: oncekiKart.id })
      .from(oncekiKart)
      .innerJoin(oncekiParca, eq(oncekiParca.id, oncekiKart.parcaId))
      .where(
        and(
          eq(oncekiKart.hedefTur, kart.hedefTur),
          eq(oncekiKart.hedefNo, kart.hedefNo),
          sql`${oncekiKart.maddeAnahtari} IS ${kart.maddeAnahtari}`,
          lt(oncekiKart.analizId, kart.analizId),
          eq(oncekiKart.atif, kart.atif),
          eq(oncekiKart.kaynakMetin, kart.kaynakMetin),
          sql`${oncekiParca.metinSha256} = (SELECT metin_sha256 FROM ${mevzuatAnalizParcalari} WHERE id = ${kart.parcaId})`,
        ),
      ),
  );

/**
 * The cards that tell which document they change, the newest first; of a text that was analysed again, only those that
 * are new. `analizId`: those of one analysis.
 */
export const listMevzuatKartlariEtkiTaramasi = (
  db: Db,
  limit = CARDS_OF_SCAN,
  analizId?: string,
): EtkiKarti[] =>
  db
    .select(IMPACT_COLUMNS)
    .from(kart)
    .where(
      and(
        isNotNull(kart.hedefTur),
        isNotNull(kart.hedefNo),
        analizId ? eq(kart.analizId, analizId) : undefined,
        not(tekrarMi(db)),
      ),
    )
    .orderBy(...newestFirst(kart))
    .limit(limit)
    .all();

/** What was written from one time on until before another. */
export interface ZamanAraligi {
  from: string;
  before: string;
}

export const listMevzuatKartlariAraliginda = (db: Db, { from, before }: ZamanAraligi) =>
  db
    .select({ id: kart.id, tur: kart.tur })
    .from(kart)
    .where(and(gte(kart.createdAt, from), lt(kart.createdAt, before)))
    .all();

/**
 * How many cards each article has that nobody called irrelevant, in all or of one day, and the day of the latest;
 * without an article, of the document as a whole.
 */
export const maddeKartSayilari = (db: Db, gun?: string) =>
  db
    .select({
      hedefTur: kart.hedefTur,
      hedefNo: kart.hedefNo,
      maddeAnahtari: kart.maddeAnahtari,
      adet: count(),
      sonTarih: sql<string>`max(${bultenTarihi})`,
    })
    .from(kart)
    .innerJoin(mevzuatAnalizleri, eq(mevzuatAnalizleri.id, kart.analizId))
    .where(
      and(
        isNotNull(kart.hedefTur),
        isNotNull(kart.hedefNo),
        ne(kart.incelemeDurumu, 'ilgisiz'),
        gun ? eq(bultenTarihi, gun) : undefined,
      ),
    )
    .groupBy(kart.hedefTur, kart.hedefNo, kart.maddeAnahtari)
    .all();

/** The cards that other finished analyses of these rules hold for issues of a day. */
export const listGunKartlari = (
  db: Db,
  { gun, ayristiriciSurumu, haric }: { gun: string; ayristiriciSurumu: string; haric: string },
) =>
  db
    .select({
      atif: kart.atif,
      bolumBasligi: kart.bolumBasligi,
      hedefTur: kart.hedefTur,
      hedefNo: kart.hedefNo,
      hedefAd: kart.hedefAd,
      konumEtiketi: kart.konumEtiketi,
      kaynakMetin: kart.kaynakMetin,
      yeniMetin: kart.yeniMetin,
      eskiIbare: kart.eskiIbare,
    })
    .from(kart)
    .innerJoin(mevzuatAnalizleri, eq(mevzuatAnalizleri.id, kart.analizId))
    .where(
      and(
        eq(mevzuatAnalizleri.durum, 'tamam'),
        eq(mevzuatAnalizleri.ayristiriciSurumu, ayristiriciSurumu),
        eq(mevzuatAnalizleri.gazeteTarihi, gun),
        ne(kart.analizId, haric),
      ),
    )
    .all();

export function mevzuatKartSayilari(db: Db, analizId: string) {
  const inState = (state: KartDurumu) =>
    sql<number>`count(*) FILTER (WHERE ${kart.incelemeDurumu} = ${state})`;
  return onlyRow(
    db
      .select({
        toplam: count(),
        elle: sql<number>`count(*) FILTER (WHERE ${kart.tur} = 'elle')`,
        yeni: inState('yeni'),
        incelendi: inState('incelendi'),
        notAlindi: inState('not_alindi'),
        ilgisiz: inState('ilgisiz'),
        gorev: inState('gorev'),
      })
      .from(kart)
      .where(eq(kart.analizId, analizId))
      .get(),
  );
}

/** How many cards of each analysis nobody has looked at; an analysis without such cards is missing. */
export const yeniKartSayilari = (db: Db, analizIds: readonly string[]): Map<string, number> =>
  new Map(
    db
      .select({ analizId: kart.analizId, adet: count() })
      .from(kart)
      .where(and(inList(kart.analizId, analizIds), eq(kart.incelemeDurumu, 'yeni')))
      .groupBy(kart.analizId)
      .all()
      .map(({ analizId, adet }) => [analizId, adet]),
  );

export const ekleMevzuatKartlari = (
  repo: RepoContext,
  kartlar: readonly YeniMevzuatKarti[],
  reason: string,
): MevzuatKarti[] =>
  kartlar.map((each) => saveWithHistory(kart, each, repo, reason, { historyExtra: shortTexts(each) }));

const length = (text: string | null | undefined) => text && `[${text.length} karakter]`;

/** An article stands three times in its card. The history tells by its version where the store has it. */
const shortTexts = ({ oncekiMetin, yeniHali, farkJson }: Partial<KartOncekiAlanlari>) => ({
  oncekiMetin: length(oncekiMetin),
  yeniHali: length(yeniHali),
  farkJson: length(farkJson),
});

function requireCard(db: Db, id: string): MevzuatKarti {
  const stored = findById({ db }, kart, id);
  if (!stored) throw new ZvError('BULUNAMADI', 'Kart bulunamadı.');
  return stored;
}

/** What a user made of the card. `surum` is the version that he saw. */
export function incelenMevzuatKart(
  repo: RepoContext,
  id: string,
  surum: number,
  patch: Partial<Pick<YeniMevzuatKarti, 'incelemeDurumu' | 'kullaniciNotu' | 'aciklama'>>,
  reason: string,
): MevzuatKarti {
  const stored = requireCard(repo.db, id);
  const moves = patch.incelemeDurumu !== undefined && patch.incelemeDurumu !== stored.incelemeDurumu;
  return saveWithHistory(kart, { ...patch, id, version: surum }, repo, reason, {
    action: moves ? 'status' : 'update',
    historyExtra: shortTexts(stored),
  });
}

export type KartOncekiAlanlari = Pick<
  YeniMevzuatKarti,
  | 'hedefAd'
  | 'oncekiDurum'
  | 'hedefBelgeId'
  | 'oncekiSurumNo'
  | 'oncekiSha256'
  | 'oncekiMetin'
  | 'yeniHali'
  | 'yeniEtiketi'
  | 'farkJson'
  | 'oncekiNotlarJson'
>;

/** The article's earlier text, read anew from the legislation store. */
export function yenileMevzuatKartOnceki(
  repo: RepoContext,
  id: string,
  patch: Partial<KartOncekiAlanlari>,
  reason: string,
): MevzuatKarti {
  const stored = requireCard(repo.db, id);
  return saveWithHistory(kart, { ...patch, id, version: stored.version }, repo, reason, {
    historyExtra: shortTexts({ ...stored, ...patch }),
  });
}
