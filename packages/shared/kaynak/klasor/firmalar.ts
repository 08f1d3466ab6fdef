// From what the files hold to the firms and years that the user chooses from.
import { z } from 'zod';
import { vknBicimiOf } from '../../belge/levha/tablo.ts';
import { compareText } from '../../text/folding.ts';
import { foldName } from '../company-code.ts';
import { defterIpucuOf, defterIpucuSchema } from './defter-ipucu.ts';
import { DOSYA_TURLERI, type DosyaOzeti, type FirmaKarti } from './dosya-ozeti.ts';
import { isBookYear, yolYili } from './yol-yili.ts';

const text = z.string().nullable();

const firmaYiliSchema = z.object({
  yil: z.int().nullable(),
  dosyaId: z.string(),
  tur: z.enum(DOSYA_TURLERI),
  boyutBayt: z.number(),
  degisim: z.string(),
  fisSatiri: z.number().nullable(),
  ilkTarih: text,
  sonTarih: text,
  /** By the file's own card, or only by where it lies. */
  baglanti: z.enum(['icerik', 'konum_ipucu']),
  digerDosyaSayisi: z.int(),
  defterIpucu: defterIpucuSchema,
  bordro: z.enum(['var', 'yok', 'bilinmiyor']),
});
export type FirmaYili = z.output<typeof firmaYiliSchema>;

export const taramaFirmasiSchema = z.object({
  key: z.string(),
  ad: text,
  vkn: text,
  vknTuru: z.enum(['VKN', 'TCKN']).nullable(),
  kodlar: z.array(z.string()),
  /** The newest first. */
  yillar: z.array(firmaYiliSchema),
  kaynak: z.enum(['icerik', 'kayit_listesi', 'konum_ipucu']),
  notlar: z.array(z.string()),
});
export type TaramaFirmasi = z.output<typeof taramaFirmasiSchema>;

const NOTES = {
  list: 'Firma, çok firmalı bir kayıt listesinden okundu; yıl verisi başka dosyalardan eşleşirse listelenir.',
  location:
    'Bazı yıl dosyaları firma kartıyla aynı konumda bulunduğu için ilişkilendirildi (konum ipucu); doğrulanmalı.',
  noCard:
    'Bu veri tabanından firma kartı (unvan, vergi numarası) okunamadı; firma Bilgi bekleniyor olarak listelendi.',
  years:
    'Bir veri tabanında birden çok yılın fişi görünüyor; yıl son fiş tarihine göre alındı, doğrulanmalı.',
  yearsOfPlace:
    'Bir veri tabanında birden çok yılın fişi görünüyor; yıl klasör ya da dosya adından alındı, doğrulanmalı.',
};

/**
 * Empty and null items are dropped, and the rest keep the order in which they first came.
 */
function addOnce(list: string[], item: string | null): void {
  if (item && !list.includes(item)) list.push(item);
}

/**
 * The kind of number is worked out once, here. That is enough because the number is part of the
 * key, so a firm never gains or changes it afterwards.
 */
const newFirm = (key: string, kaynak: TaramaFirmasi['kaynak'], vkn: string | null = null): TaramaFirmasi => ({
  key,
  ad: null,
  vkn,
  vknTuru: vknBicimiOf(vkn)?.tur ?? null,
  kodlar: [],
  yillar: [],
  kaynak,
  notlar: [],
});

/**
 * The prefixes keep a number and a title from meeting as the same key; files without a firm get a
 * third one, "d:". A card with a number and one without it have different keys, so they are joined
 * before this, in firmsOnCards.
 */
const keyOf = ({ vkn, ad }: FirmaKarti) => (vkn ? `v:${vkn}` : `u:${foldName(ad ?? '')}`);

/** The root has no parent. */
function folderOf(yol: string, up = 0): string | null {
  // For a/2024/x.mdf this gives a/2024, and a with up = 1. For x.mdf it gives the empty root, and
  // null with up = 1. Both separators come out as "/", so that folders compare equal.
  const parts = yol.split(/[\\/]/);
  return parts.length > up ? parts.slice(0, -1 - up).join('/') : null;
}

/** The numbers of firms by the folder in which their cards lie and by their title. */
type NumbersNear = ReadonlyMap<string, ReadonlySet<string>>;

const titleOf = ({ ad }: FirmaKarti) => foldName(ad ?? '');
const placeOf = (folder: string | null, card: FirmaKarti) => `${folder}|${titleOf(card)}`;

function numbersByPlace(files: readonly DosyaOzeti[]): NumbersNear {
  const numbers = new Map<string, Set<string>>();
  for (const { yol, kartlar } of files)
    for (const card of kartlar) {
      // A card without a title is left out: all such cards in a folder would share one place and
      // lend each other their numbers.
      const place = placeOf(folderOf(yol), card);
      if (card.vkn && titleOf(card)) numbers.set(place, (numbers.get(place) ?? new Set()).add(card.vkn));
    }
  return numbers;
}

/**
 * A firm's card may stand in two tables of a file, or in a file of its own beside the year's, and only one of them has the
 * number; a sole trader has two. By title and place it is one firm.
 */
function firmsOnCards({ yol, kartlar }: DosyaOzeti, near: NumbersNear): FirmaKarti[] {
  const cards = kartlar.filter(({ ad, vkn }) => ad || vkn);
  // Cards are grouped by title, and one without a title by its number, so untitled cards of
  // different firms don't fall together.
  return [...Map.groupBy(cards, (card) => titleOf(card) || card.vkn).values()].flatMap((same) => {
    // Each number is kept once. Cards without a number drop out here and matter only if the whole
    // group has none.
    const numbered = [...new Map(same.flatMap((card) => (card.vkn ? [[card.vkn, card]] : []))).values()];
    const [first, second, third] = numbered;
    // Two numbers of different length, such as 1234567890 and 10000000146, are taken for one
    // trader's, and the first stands for him. Two of the same length, or three and more, stay
    // separate firms with the same title.
    if (first) return second && !third && first.vkn?.length !== second.vkn?.length ? [first] : numbered;
    return same.map((card) => {
      // The file's own folder is asked before its parent. A number is taken over only if it is the
      // sole one known there for this title; with two the card stays as it is, since either could
      // be wrong.
      const numbers = near.get(placeOf(folderOf(yol), card)) ?? near.get(placeOf(folderOf(yol, 1), card));
      const [vkn = null, other] = numbers ?? [];
      return other ? card : { ...card, vkn };
    });
  });
}

/** A mistyped date, or the day of 1899 that stands for none, tells no year. */
function yearIn(date: string | null): number | null {
  // A missing date becomes NaN, which fails both bounds of isBookYear and so ends as null too.
  const year = Number(date?.slice(0, 4));
  return isBookYear(year) ? year : null;
}

function ekleYil(firm: TaramaFirmasi, file: DosyaOzeti, baglanti: FirmaYili['baglanti']): void {
  const { id: dosyaId, tur, boyutBayt, degisim, defterTablolari } = file;
  const { fisSatiri = null, ilkTarih = null, sonTarih = null, hesapSayisi = null } = file.yil ?? {};
  const [first, last] = [yearIn(ilkTarih), yearIn(sonTarih)];
  // One voucher with a mistyped date would move the whole file into its year.
  const named = yolYili(file.yol);
  // The path's year counts only if it lies between the years of the first and last voucher. With
  // dates from 2024 to 2042, a path that says 2024 wins; one that says 2020 is ignored and the
  // last date decides.
  const isNamed = named && first && last && first <= named && named <= last;
  // Dates within one year need no note. The text tells the user which source decided, so it must
  // follow the same condition as the year below.
  if (first && last && first !== last) addOnce(firm.notlar, isNamed ? NOTES.yearsOfPlace : NOTES.years);
  const payroll = file.bordro?.var ? 'var' : 'yok';
  firm.yillar.push({
    yil: isNamed ? named : (last ?? first),
    dosyaId,
    tur,
    boyutBayt,
    degisim,
    fisSatiri,
    ilkTarih,
    sonTarih,
    baglanti,
    digerDosyaSayisi: 0,
    defterIpucu: defterIpucuOf(fisSatiri, (hesapSayisi ?? 0) > 0, defterTablolari, firm.vknTuru),
    bordro: file.bordro ? payroll : 'bilinmiyor',
  });
}

/** One file for each year: the fullest, then the latest. */
const secici = (years: readonly FirmaYili[]): FirmaYili[] =>
  [...Map.groupBy(years, ({ yil, dosyaId }) => yil ?? dosyaId).values()]
    .flatMap((group) =>
      group
        .sort((a, b) => (b.fisSatiri ?? -1) - (a.fisSatiri ?? -1) || b.degisim.localeCompare(a.degisim))
        .slice(0, 1)
        .map((kept) => ({ ...kept, digerDosyaSayisi: group.length - 1 })),
    )
    .sort((a, b) => (b.yil ?? 0) - (a.yil ?? 0));

/**
 * Works in two passes, because a file with vouchers may come before the file with its firm's card:
 * first all cards become firms, then each file with vouchers looks for its owner. The maps hold
 * the same firm objects, so what is added through one is seen through the others.
 */
export function firmalariBirlestir(ozetler: readonly DosyaOzeti[]): TaramaFirmasi[] {
  const files = ozetler.filter(({ durum }) => durum === 'okundu');
  const numbers = numbersByPlace(files);
  const firms = new Map<string, TaramaFirmasi>();
  const ownerOfFile = new Map<string, TaramaFirmasi>();
  const firmsOfFolder = new Map<string | null, Set<TaramaFirmasi>>();

  for (const file of files) {
    // Keyed once more, so that a card repeated in a file counts once. The size then tells a firm's
    // own file from a list of many firms.
    const cards = new Map(firmsOnCards(file, numbers).map((card) => [keyOf(card), card]));
    for (const [key, card] of cards) {
      // The first file that names a firm decides its source. One met first in a list stays
      // "kayit_listesi" even if a file of its own follows.
      const firm = firms.get(key) ?? newFirm(key, cards.size > 1 ? 'kayit_listesi' : 'icerik', card.vkn);
      firms.set(key, firm);
      firm.ad ??= card.ad;
      addOnce(firm.kodlar, card.kod);
      if (cards.size > 1) addOnce(firm.notlar, NOTES.list);
      else {
        // Only a file with a single card owns its vouchers and vouches for its folder. A list
        // would make each of its firms a rival for every file beside it.
        ownerOfFile.set(file.id, firm);
        const folder = folderOf(file.yol);
        // A set, so that a firm with two files in one folder isn't its own rival.
        firmsOfFolder.set(folder, (firmsOfFolder.get(folder) ?? new Set<TaramaFirmasi>()).add(firm));
      }
    }
  }

  for (const file of files.filter(({ yil }) => (yil?.fisSatiri ?? 0) > 0)) {
    const owner = ownerOfFile.get(file.id);
    // The parent folder is asked only if no firm is known in the file's own. Two firms there are
    // already a rivalry, which the parent can't settle. The first two entries are enough to tell
    // one firm from several.
    const [near, rival] =
      firmsOfFolder.get(folderOf(file.yol)) ?? firmsOfFolder.get(folderOf(file.yol, 1)) ?? [];
    if (owner) ekleYil(owner, file, 'icerik');
    else if (near && !rival) {
      // A link by place lowers the source of a firm that had its own card; a firm from a list
      // keeps "kayit_listesi".
      ekleYil(near, file, 'konum_ipucu');
      addOnce(near.notlar, NOTES.location);
      if (near.kaynak === 'icerik') near.kaynak = 'konum_ipucu';
    } else {
      // The key is the file's id, so two files without a card are never merged, even if they lie
      // side by side.
      const unknown = { ...newFirm(`d:${file.id}`, 'icerik'), notlar: [NOTES.noCard] };
      firms.set(unknown.key, unknown);
      ekleYil(unknown, file, 'icerik');
    }
  }

  // Files are chosen per year only now, when every firm has all its candidates. Firms without a
  // title come last, and the key settles equal titles, so the order doesn't depend on the order of
  // the files.
  return [...firms.values()]
    .map((firm) => ({ ...firm, yillar: secici(firm.yillar) }))
    .sort(
      (a, b) =>
        Number(!a.ad) - Number(!b.ad) || compareText(a.ad ?? '', b.ad ?? '') || compareText(a.key, b.key),
    );
}
