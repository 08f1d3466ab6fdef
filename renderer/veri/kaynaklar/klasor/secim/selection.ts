// Which firms and years of a program's folder are chosen, and the ways to choose many at once.

import type { KunyeSatiri, YilSatiri } from '#shared/kaynak/kunye/satir.ts';
import { defterSorulurMu } from '#shared/kaynak/kunye/sirket-karti.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';

/** A chosen firm without a year gets its company card only. */
interface FirmaSecimi {
  secili: boolean;
  /**
   * Kept as chosen, even for a year that the row no longer has; seciliYillar matches it with the
   * present row.
   */
  yillar: readonly number[];
}
/**
 * By the row's key. A missing key means the firm was not touched, so read it through secimOf.
 */
export type Secim = Readonly<Record<string, FirmaSecimi>>;
type Rows = readonly KunyeSatiri[];

/**
 * The starting state, from which the type Secenekler is taken. The casts are needed for that: a
 * bare null or {} would give a type that accepts no book type.
 */
export const BOS_SECENEKLER = {
  guncelle: false,
  gerekce: '',
  yilsizOnay: false,
  buyukOnay: false,
  yetkili: false,
  analizGerekcesi: '',
  /** Of new firms whose source doesn't tell it; a firm's own choice, by its key, goes before the common one. */
  ortakDefterTuru: null as BookType | null,
  defterTurleri: {} as Readonly<Record<string, BookType | null>>,
};
export type Secenekler = typeof BOS_SECENEKLER;

/** Each firm-year takes a copy on the disk, and about a minute. */
export const KLASOR_EN_COK_FIRMA_YIL = 500;
/**
 * Reached at 30 itself, while 500 above still passes.
 */
export const KLASOR_UYARI_ESIGI = 30;

export const secimOf = (secim: Secim, key: string): FirmaSecimi =>
  secim[key] ?? { secili: false, yillar: [] };

/**
 * Both are asked for, since a row that was read can still lack a tax number. Bulk choices and
 * counts go through this test.
 */
export const secilebilirMi = ({ durum, kimlikNo }: KunyeSatiri): boolean =>
  durum === 'okundu' && kimlikNo !== null;

export const yeniDefterSorulurMu = (row: KunyeSatiri): boolean =>
  row.kayit.tur === 'yeni' && defterSorulurMu(row);

/**
 * A firm's own null counts as no answer and falls back to the common choice.
 */
export const secilenDefterTuru = (options: Secenekler, key: string): BookType | null =>
  options.defterTurleri[key] ?? options.ortakDefterTuru;

/**
 * An added year without a transfer record counts as finished. With one, it needs either `defter`
 * or both a trial balance and its analysis: mizanId 'm' with analiz and defter false is not
 * finished, so the year can be chosen again.
 */
export const tamamMi = ({ eklendi, aktarim }: YilSatiri): boolean =>
  eklendi && (!aktarim || aktarim.defter || (aktarim.mizanId !== null && aktarim.analiz));

/**
 * Keeps the order of the row, on which topluYil relies for the newest year.
 */
export const eklenebilirYillar = ({ yillar }: KunyeSatiri): number[] =>
  yillar.filter((year) => !tamamMi(year)).map(({ yil }) => yil);

export const BOS_SUZGEC = { arama: '', mukellef: '', kayit: '', aktif: '', yillar: [] as readonly number[] };
export type Suzgec = typeof BOS_SUZGEC;

/**
 * Holds null as a real value to match, so the filter below asks whether the key is there and not
 * whether its value is truthy. An empty `aktif` is no key and filters nothing.
 */
const ACTIVITY: Readonly<Record<string, boolean | null>> = { aktif: true, pasif: false, bilinmiyor: null };

export function suzgecUygula<Row extends KunyeSatiri>(
  rows: readonly Row[],
  { arama, mukellef, kayit, aktif, yillar }: Suzgec,
): Row[] {
  // Both sides get the same folding, or letters that differ in form would not meet. The fields are
  // joined into one text, where a null one adds nothing, so a search may span two neighbouring
  // fields.
  const sought = normalizeForSearch(arama.trim());
  return rows.filter(
    (row) =>
      normalizeForSearch([row.unvan, row.kimlikNo, row.klasorAdi, row.vergiDairesi].join(' ')).includes(
        sought,
      ) &&
      (!mukellef || row.mukellefTuru === mukellef) &&
      (!kayit || row.kayit.tur === kayit) &&
      (!(aktif in ACTIVITY) || row.aktif === ACTIVITY[aktif]) &&
      (!yillar.length || row.yillar.some(({ yil }) => yillar.includes(yil))),
  );
}

/**
 * Counts year entries, which equals the firms as long as a row holds a year once. The newest year
 * comes first.
 */
export const yilSecenekleri = (rows: Rows): { yil: number; firma: number }[] =>
  [
    ...Map.groupBy(
      rows.flatMap(({ yillar }) => yillar),
      ({ yil }) => yil,
    ),
  ]
    .map(([yil, { length }]) => ({ yil, firma: length }))
    .sort((a, b) => b.yil - a.yil);

const withYear = (rows: Rows, yil: number) =>
  rows.filter((row) => secilebilirMi(row) && eklenebilirYillar(row).includes(yil));

/**
 * `secili` is counted within the fitting rows, so it can't exceed `uygun`; the two being equal
 * means that the year is chosen wherever it can be.
 */
export function yilToplami(rows: Rows, secim: Secim, yil: number): { uygun: number; secili: number } {
  const fit = withYear(rows, yil);
  return {
    uygun: fit.length,
    secili: fit.filter(({ key }) => secimOf(secim, key).yillar.includes(yil)).length,
  };
}

/**
 * Makes a new choice in which only the selectable ones of the given rows are replaced. Keys
 * outside `rows` stay as they were, so acting on a filtered list leaves the hidden firms alone.
 */
const changed = (
  secim: Secim,
  rows: Rows,
  next: (present: FirmaSecimi, row: KunyeSatiri) => FirmaSecimi,
): Secim => ({
  ...secim,
  ...Object.fromEntries(
    rows.filter(secilebilirMi).map((row) => [row.key, next(secimOf(secim, row.key), row)]),
  ),
});

/**
 * Touches only rows where the year can still be added. Taking a year away leaves the firm chosen:
 * {2025} without 2025 becomes a firm with no year, which secimEngeli then asks about.
 */
export const topluYilSec = (rows: Rows, secim: Secim, yil: number, on: boolean): Secim =>
  changed(secim, withYear(rows, yil), ({ secili, yillar }) =>
    on
      ? { secili: true, yillar: [...new Set([...yillar, yil])] }
      : { secili, yillar: yillar.filter((other) => other !== yil) },
  );

/**
 * An empty `bound` sets no limit. Choosing adds to the years already there, also those outside
 * `bound`; unchoosing drops all years of the firm, whatever `bound` says.
 */
export const gorunenleriSec = (rows: Rows, secim: Secim, on: boolean, bound: readonly number[] = []): Secim =>
  changed(secim, rows, ({ yillar }, row) => {
    const added = eklenebilirYillar(row).filter((yil) => !bound.length || bound.includes(yil));
    return { secili: on, yillar: on ? [...new Set([...yillar, ...added])] : [] };
  });

/**
 * Tests the row again, so a stored choice does not count while its row can't be selected.
 */
export const seciliSatirlar = <Row extends KunyeSatiri>(rows: readonly Row[], secim: Secim): Row[] =>
  rows.filter((row) => secilebilirMi(row) && secimOf(secim, row.key).secili);

/**
 * Replaces the years of the chosen firms instead of adding to them. 'en-yeni' takes the first
 * addable year, so rows must list the newest first: a finished 2026, then 2025 and 2024, gives
 * 2025.
 */
export const topluYil = (rows: Rows, secim: Secim, which: 'tum' | 'en-yeni'): Secim =>
  changed(secim, seciliSatirlar(rows, secim), (_present, row) => ({
    secili: true,
    yillar: eklenebilirYillar(row).slice(0, which === 'tum' ? undefined : 1),
  }));

/** A later reading may have taken a chosen year from the row. */
export const seciliYillar = (row: KunyeSatiri, secim: Secim): YilSatiri[] =>
  row.yillar.filter(({ yil }) => secimOf(secim, row.key).yillar.includes(yil));

/**
 * Also catches a firm whose chosen years have all gone from its row.
 */
export const yilsizSecililer = (rows: Rows, secim: Secim): KunyeSatiri[] =>
  seciliSatirlar(rows, secim).filter((row) => !seciliYillar(row, secim).length);

export function secimSayilari(rows: Rows, secim: Secim): { firma: number; firmaYil: number; yeni: number } {
  const chosen = seciliSatirlar(rows, secim);
  return {
    firma: chosen.length,
    firmaYil: chosen.flatMap((row) => seciliYillar(row, secim)).length,
    yeni: chosen.filter(({ kayit }) => kayit.tur === 'yeni').length,
  };
}

/**
 * With no years at all it stays silent, since the note is about one year missing among others.
 */
export function eksikYilNotu(years: readonly { yil: number }[], buYil: number): string | null {
  if (!years.length || years.some(({ yil }) => yil === buYil)) return null;
  return `Bu klasörde ${buYil} verisi bulunamadı. Yıl listesi yalnız içinde veri dosyası (.mdf, .bak ya da .yed) bulunan yıllardan oluşur; firma klasöründe ${buYil} adlı boş bir klasör varsa o yıl listelenmez. Program klasöründeki Yedek klasöründe adı “FİRMA_YIL_…” biçiminde yedek varsa o yıl “Yedekten” rozetiyle zaten listelenir; listelenmiyorsa ${buYil} yedeği yoktur ya da adı firma klasörüyle eşleşmemiştir (ekrandaki “Eşleşmeyen yedekler” özetine bakın). ${buYil} verisi için programdan yedek alıp “Yedek dosyası” seçeneğiyle de ekleyebilirsiniz.`;
}

const SHORTEST_REASON = 5;

/** What keeps the choice from being imported, rights aside. */
export function secimEngeli(rows: Rows, secim: Secim, options: Secenekler): string | null {
  // The obstacles are tried in this order and the first one found is returned, so the user gets
  // one request at a time. Null means that nothing is in the way.
  const { firma, firmaYil } = secimSayilari(rows, secim);
  if (!firma) return 'Aktarılacak en az bir firma seçin.';
  const asked = seciliSatirlar(rows, secim).filter(
    (row) => yeniDefterSorulurMu(row) && !secilenDefterTuru(options, row.key),
  );
  // Names the first firm and counts the others: with three firms asked, the text has one name and
  // “ve 2 firmanın daha”.
  if (asked.length)
    return `${asked[0]?.unvan ?? 'Firma'}${asked.length > 1 ? ` ve ${asked.length - 1} firmanın daha` : ''} için defter türünü seçin; kaynakta yazmıyor.`;
  // Blanks around the reason don't count: “ abcd ” is four characters long and is refused.
  if (options.guncelle && options.gerekce.trim().length < SHORTEST_REASON)
    return 'Güncelleme için gerekçe yazın.';
  // Unlike the limit of 30 below, no consent lifts this one: 500 passes and 501 is refused.
  if (firmaYil > KLASOR_EN_COK_FIRMA_YIL)
    return `Bir seferde en çok ${KLASOR_EN_COK_FIRMA_YIL} firma-yıl alınabilir; seçimi azaltın.`;
  if (yilsizSecililer(rows, secim).length && !options.yilsizOnay)
    return 'Yıl seçilmeyen firmalar için “yalnız şirket kartı açılır, veri alınmaz” onayını verin ya da yıl seçin.';
  if (firmaYil >= KLASOR_UYARI_ESIGI && !options.buyukOnay)
    return 'Çok sayıda firma-yıl seçtiniz; süre ve disk kullanımı uyarısını onaylayın.';
  return options.yetkili ? null : 'Önce “Bu bilgileri aktarmaya yetkiliyim” onayını verin.';
}
