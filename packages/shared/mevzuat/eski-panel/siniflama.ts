// Which files of the former legislation panel's folder are read, and as what.
import { defined } from '../../money/defined.ts';
import { foldChars } from '../../text/folding.ts';
import type { MevzuatTuru } from '../kayit/kinds.ts';
import { arsivTarihi, bolumle, duzYol, ipuclari } from './dosya-adi.ts';

/**
 * "okunacak" is missing here because it is the classifier's own state for a file still to be read;
 * the last three are shared with EskiPanelDosyasi.
 */
export const ESKI_PANEL_DURUMLARI = [
  'hazir',
  'hatali',
  'mukerrer',
  'atlandi',
  'yasak',
  'desteklenmiyor',
] as const;
export type EskiPanelDurumu = (typeof ESKI_PANEL_DURUMLARI)[number];

export const ESKI_PANEL_DURUM_ADLARI: Readonly<Record<EskiPanelDurumu, string>> = {
  hazir: 'Aktarılacak',
  hatali: 'Hatalı',
  mukerrer: 'Zaten kayıtlı',
  atlandi: 'Atlandı',
  yasak: 'Okunmaz',
  desteklenmiyor: 'Desteklenmiyor',
};

/**
 * dosyaBayti comes to 41,943,040 bytes and onizlemeOmruMs to 1,800,000 ms, half an hour.
 */
export const ICE_AKTARMA_SINIRLARI = defined(
  { enCokDosya: 200, dosyaBayti: 40 * 1024 * 1024, onizlemeOmruMs: 30 * 60_000 },
  'Teknik sınır: en uzun kanunun metni 2 MB tutar; iki yüz belge bir seferde belleğe sığar.',
  '2026-01-01',
);

export interface EskiPanelDosyasi {
  /** Relative to the chosen folder. */
  yol: string;
  klasor: 'cache' | 'arsiv' | 'raporlar' | 'diger';
  stem: string;
  uzanti: string;
  amac: 'mevzuat' | 'rapor' | null;
  durum: 'okunacak' | 'desteklenmiyor' | 'yasak' | 'atlandi';
  neden: string | null;
  /** What the user can do about it. */
  duzeltme: string | null;
  /**
   * Set only while the file is to be read. Dated copies share the key of the present text:
   * "gvk_193_20240131" and "gvk_193" both give "eski-panel:gvk_193".
   */
  kaynakAnahtari: string | null;
  turIpucu: MevzuatTuru | null;
  numaraIpucu: string | null;
  arsivTarihi: string | null;
}

/** Names that may stand for identity data, settings, passwords or keys. */
const GIZLI_AD =
  /parola|sifre|passw|passphrase|secret|credential|apikey|(?<![a-z])(?:kimlik|identity|anahtar|token|config|yapilandirma|ayarlar|settings)|(?<![a-z])(?:pass|pwd|keys?|env|id_(?:rsa|ed25519|ecdsa))(?![a-z])|\.(?:pem|pfx|p12|kdbx|jks|ini|cfg|conf)$/;
/**
 * Tests each folder and the file name separately, so that the pattern's endings such as ".pem"
 * also match at the end of a folder name.
 */
const isSecret = (yol: string): boolean =>
  foldChars(yol)
    .split('/')
    .some((name) => GIZLI_AD.test(name));

const METIN_UZANTILARI: readonly string[] = ['html', 'htm', 'txt', 'pdf'];
/** Of several forms of one text the one that loses the least. */
const OKUNUR_ONCELIGI = METIN_UZANTILARI;

/**
 * "arsiv" counts at any depth, the other two only as the first folder: "cache/arsiv" is "arsiv",
 * but "x/cache" is "diger". A file directly in the chosen folder has an empty dizin and is "diger"
 * too.
 */
function klasorOf(dizin: string): EskiPanelDosyasi['klasor'] {
  const folders = dizin.toLowerCase().split('/');
  if (folders.includes('arsiv')) return 'arsiv';
  return folders[0] === 'cache' || folders[0] === 'raporlar' ? folders[0] : 'diger';
}

const NOTHING_TO_DO = 'İşlem gerekmiyor.';

export function siniflaEskiPanelDosyasi(path: string): EskiPanelDosyasi {
  const yol = duzYol(path);
  const { dizin, stem, uzanti } = bolumle(yol);
  const klasor = klasorOf(dizin);
  // Starts as unsupported with no hints, so a branch below must set "okunacak" expressly before a
  // file is read.
  const file: EskiPanelDosyasi = {
    yol,
    klasor,
    stem,
    uzanti,
    amac: null,
    durum: 'desteklenmiyor',
    neden: null,
    duzeltme: null,
    kaynakAnahtari: null,
    turIpucu: null,
    numaraIpucu: null,
    arsivTarihi: null,
  };
  // Has to stay the first check: a name that hints at secrets is refused whatever its folder or
  // extension.
  if (isSecret(yol))
    return {
      ...file,
      durum: 'yasak',
      neden:
        'Dosya adı kimlik, yapılandırma, parola ya da anahtar içerebileceğini gösteriyor; güvenlik için hiçbir koşulda okunmaz.',
      duzeltme: 'Bu dosyayı içe aktarma klasöründen çıkarmanıza gerek yok; program onu açmaz.',
    };
  if (klasor === 'diger')
    return {
      ...file,
      neden: 'Dosya "cache" ya da "raporlar" klasöründe değil; içe aktarma yalnız bu iki klasörü okur.',
      duzeltme: 'Eski panelin ana klasörünü ya da doğrudan "cache" klasörünü seçin.',
    };
  const form = `.${uzanti || '?'}`;
  // Comes before the check of text extensions, because a PDF or TXT is readable as legislation but
  // here only repeats a report.
  if (klasor === 'raporlar')
    return uzanti === 'html' || uzanti === 'htm'
      ? {
          ...file,
          amac: 'rapor',
          durum: 'okunacak',
          kaynakAnahtari: `eski-rapor:${stem.toLowerCase()}`,
          turIpucu: 'eski_rapor',
        }
      : {
          ...file,
          neden: `${form} dosyası aynı raporun başka bir çıktısıdır; rapor HTML dosyasından okunur.`,
          duzeltme: NOTHING_TO_DO,
        };
  if (!METIN_UZANTILARI.includes(uzanti))
    return {
      ...file,
      amac: 'mevzuat',
      neden:
        uzanti === 'bin'
          ? 'Ham ikili yedek dosyası; metin olarak okunamaz.'
          : `${form} uzantılı dosya mevzuat metni olarak tanınmıyor.`,
      duzeltme: NOTHING_TO_DO,
    };
  // The date must come off before the hints are taken: "mevzuat_1_5_7300_20240131" doesn't fit the
  // portal pattern and would yield number 1 and no kind, whereas "mevzuat_1_5_7300" yields a kanun
  // numbered 7300.
  const { taban, tarih } = arsivTarihi(stem);
  const { tur, numara } = ipuclari(taban);
  return {
    ...file,
    amac: 'mevzuat',
    durum: 'okunacak',
    kaynakAnahtari: `eski-panel:${taban.toLowerCase()}`,
    turIpucu: tur,
    numaraIpucu: numara,
    arsivTarihi: klasor === 'arsiv' ? tarih : null,
  };
}

const isText = ({ amac, durum }: EskiPanelDosyasi): boolean => amac === 'mevzuat' && durum === 'okunacak';

/** Of one text that lies in several forms only one is read. */
export function planlaEskiPanel(yollar: readonly string[]): EskiPanelDosyasi[] {
  const files = yollar.map(siniflaEskiPanelDosyasi);
  // The folder is part of the key, so an archived copy never displaces the text in "cache"; the
  // stem still holds its date, so copies of different days don't compete either.
  const keyOf = ({ klasor, stem }: EskiPanelDosyasi) => `${klasor}/${stem.toLowerCase()}`;
  const rank = ({ uzanti }: EskiPanelDosyasi) => OKUNUR_ONCELIGI.indexOf(uzanti);
  const chosen = new Map<string, EskiPanelDosyasi>();
  for (const file of files.filter(isText)) {
    const best = chosen.get(keyOf(file));
    // A lower rank wins: html is 0, htm 1, txt 2 and pdf 3. Equal ranks, as with one name in two
    // subfolders, go to the smaller path, so the choice doesn't depend on the order of the input.
    if (!best || rank(file) < rank(best) || (rank(file) === rank(best) && file.yol < best.yol))
      chosen.set(keyOf(file), file);
  }
  return files.map((file) => {
    const best = isText(file) ? chosen.get(keyOf(file)) : file;
    // Compares by identity, which works because the map holds the same objects as files. Reports
    // and refused files are their own best and pass unchanged.
    if (!best || best === file) return file;
    return {
      ...file,
      durum: 'atlandi',
      neden: `Aynı belgenin .${best.uzanti} dosyası var; o okunur.`,
      duzeltme: NOTHING_TO_DO,
      kaynakAnahtari: null,
    };
  });
}

/** Dated copies come first and the newest last, so that the present text becomes the last version. */
export function okumaSirasi(a: EskiPanelDosyasi, b: EskiPanelDosyasi): number {
  // indexOf gives 0 for "arsiv", 1 for "cache" and -1 for the rest; the unsigned shift turns -1
  // into 4294967295, which puts those last.
  const place = ({ klasor }: EskiPanelDosyasi) => ['arsiv', 'cache'].indexOf(klasor) >>> 0;
  const before = (x: string, y: string) => Number(x > y) - Number(x < y);
  // Dates are written year first, so comparing them as text sorts them by day; undated copies
  // count as '' and precede dated ones. The path settles ties.
  return place(a) - place(b) || before(a.arsivTarihi ?? '', b.arsivTarihi ?? '') || before(a.yol, b.yol);
}
