// What an import of a folder came to, and how a retry joins it.
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import type { Aktarim } from '#shared/kaynak/kunye/satir.ts';
import type { SelectionMeta } from '../../sunucu/target.ts';
import type { Secim } from '../secim/selection.ts';

/** Stands for the year in the result of a company card that could not be opened. */
export const CARD_YEAR = 0;

/**
 * One year of one firm. An entry whose yil is CARD_YEAR speaks of the company card instead, and
 * the counts and retries below leave it out.
 */
export interface YilSonucu {
  yil: number;
  durum: 'hazir' | 'atlandi' | 'bos' | 'uyarili' | 'hata';
  mesaj: string;
  /**
   * Tells a year that was stopped, which may be retried, from one that was already there, which
   * may not.
   */
  atlamaNedeni?: 'durduruldu' | 'zaten_eklendi';
  /** There once the year has its copy. */
  aktarim?: Aktarim | undefined;
}

/**
 * One firm; key is what a retry is matched on when its result is joined to the earlier one.
 */
export interface SatirSonucu {
  key: string;
  unvan: string;
  companyId: string | null;
  /** What became of the company card. */
  kartMesaji: string | null;
  yillar: YilSonucu[];
}

export interface KlasorSonucu {
  satirlar: SatirSonucu[];
  yilsizKart: number;
  sources: DataSource[];
  meta: SelectionMeta;
  createdCompanies: string[];
  createdPeriods: number;
}

/**
 * The keys are those of yilAnahtari, in the set as well as in the record of reasons.
 */
export interface YenidenDeneme {
  anahtarlar: ReadonlySet<string>;
  ortakGerekce: string;
  yilGerekceleri: Readonly<Record<string, string>>;
}

/**
 * Firm "A" and year 2025 give "A|2025". Choice, reasons and earlier copies are all looked up by
 * this text, so they must build it here.
 */
export const yilAnahtari = (key: string, yil: number): string => `${key}|${yil}`;

/**
 * The order of the entries is also the order of KATEGORILER, and so of the cards on the screen.
 */
const CATEGORY_OF = {
  hazir: 'dolu',
  bos: 'bos',
  uyarili: 'uyarili',
  hata: 'hatali',
  atlandi: 'atlanmis',
} as const;
export const KATEGORILER = Object.values(CATEGORY_OF);
export type Kategori = (typeof KATEGORILER)[number];

/**
 * Failed and warned years qualify, and a skipped one just when it was stopped. A card entry never
 * does, even with the state "hata".
 */
export const yenidenDenenebilirMi = ({ yil, durum, atlamaNedeni }: YilSonucu): boolean =>
  yil !== CARD_YEAR && (durum === 'hata' || durum === 'uyarili' || atlamaNedeni === 'durduruldu');

/**
 * Card entries are taken out before the counting and come back as kartHatasi alone. A firm with
 * 2024, 2025 and a card entry thus adds 2 to firmaYil and 1 to kartHatasi.
 */
export function sonucOzeti(rows: readonly SatirSonucu[]) {
  const all = rows.flatMap(({ yillar }) => yillar);
  const years = all.filter(({ yil }) => yil !== CARD_YEAR);
  const count = (category: Kategori) => years.filter(({ durum }) => CATEGORY_OF[durum] === category).length;
  return {
    firma: rows.length,
    firmaYil: years.length,
    dolu: count('dolu'),
    bos: count('bos'),
    uyarili: count('uyarili'),
    hatali: count('hatali'),
    atlanmis: count('atlanmis'),
    durdurulan: years.filter(({ atlamaNedeni }) => atlamaNedeni === 'durduruldu').length,
    kartHatasi: all.length - years.length,
    yenidenDenenebilir: years.filter(yenidenDenenebilirMi).length,
  };
}

/**
 * Firms left without a matching year drop out. The rows are copied before their years are
 * narrowed, so the result itself stays whole.
 */
export function sonucSuz(rows: readonly SatirSonucu[], filter: Kategori | 'tumu'): readonly SatirSonucu[] {
  if (filter === 'tumu') return rows;
  // "hatali" takes in more than its own state: warned and stopped years can be retried and are
  // listed under it too. The list may therefore hold more than the count on that card.
  const matches = (year: YilSonucu) =>
    CATEGORY_OF[year.durum] === filter || (filter === 'hatali' && yenidenDenenebilirMi(year));
  return rows
    .map((row) => ({ ...row, yillar: row.yillar.filter(matches) }))
    .filter(({ yillar }) => yillar.length);
}

/** Years that failed for one reason tell it once. */
export const yillariGrupla = (years: readonly YilSonucu[]): YilSonucu[][] => [
  ...Map.groupBy(years, ({ durum, mesaj, yil }) =>
    durum === 'hazir' || yil === CARD_YEAR ? yil : mesaj,
  ).values(),
];

/**
 * Turns retry keys back into the form of a folder selection. With the keys "A|2024" and "A|2025",
 * firm A comes out with both years, and a firm with no wanted year gets no entry.
 */
export const yenidenDenemeSecimi = (rows: readonly SatirSonucu[], keys: ReadonlySet<string>): Secim =>
  Object.fromEntries(
    rows.flatMap(({ key, yillar }) => {
      const wanted = yillar
        .map(({ yil }) => yil)
        .filter((yil) => yil !== CARD_YEAR && keys.has(yilAnahtari(key, yil)));
      return wanted.length ? [[key, { secili: true, yillar: wanted }]] : [];
    }),
  );

/**
 * Years without a copy are left out, so a missing key means that there is nothing to go on from.
 */
export const oncekiBilgileri = (rows: readonly SatirSonucu[]): Map<string, Aktarim> =>
  new Map(
    rows.flatMap(({ key, yillar }) =>
      yillar.flatMap(({ yil, aktarim }) => (aktarim ? [[yilAnahtari(key, yil), aktarim] as const] : [])),
    ),
  );

/**
 * The last item of a key wins but keeps the place of the first, as a Map does: 2024 old, 2025,
 * 2024 new gives 2024 new, 2025.
 */
const latestBy = <Item>(items: readonly Item[], keyOf: (item: Item) => unknown) => [
  ...new Map(items.map((item) => [keyOf(item), item])).values(),
];

/**
 * Firms keep their earlier order, and those known from the retry alone follow at the end. Firms
 * that were not retried pass through unchanged.
 */
export function sonuclariBirlestir(before: KlasorSonucu, retry: KlasorSonucu): KlasorSonucu {
  const rows = new Map(before.satirlar.map((row) => [row.key, row]));
  // CARD_YEAR is 0 and would sort last among descending years; the largest integer brings the card
  // entry to the front.
  const cardFirst = ({ yil }: YilSonucu) => (yil === CARD_YEAR ? Number.MAX_SAFE_INTEGER : yil);
  for (const row of retry.satirlar) {
    const kept = rows.get(row.key);
    // The earlier card entry is dropped for a retried firm, so a card failure remains just when
    // the retry reports it again.
    const earlier = kept?.yillar.filter(({ yil }) => yil !== CARD_YEAR) ?? [];
    // Retried years replace the earlier ones, while the company id and card message of the first
    // run are kept where it had them.
    rows.set(row.key, {
      ...row,
      companyId: kept?.companyId ?? row.companyId,
      kartMesaji: kept?.kartMesaji ?? row.kartMesaji,
      yillar: latestBy([...earlier, ...row.yillar], ({ yil }) => yil).sort(
        (a, b) => cardFirst(b) - cardFirst(a),
      ),
    });
  }
  // yilsizKart stays that of the first run, whereas created periods are added up. Sources and
  // created companies are joined without duplicates, and on the same id the source from the retry
  // wins.
  return {
    satirlar: [...rows.values()],
    yilsizKart: before.yilsizKart,
    sources: latestBy([...before.sources, ...retry.sources], ({ id }) => id),
    meta: { ...before.meta, ...retry.meta },
    createdCompanies: [...new Set([...before.createdCompanies, ...retry.createdCompanies])],
    createdPeriods: before.createdPeriods + retry.createdPeriods,
  };
}
