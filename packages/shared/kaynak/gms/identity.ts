// Whose books, and of which years, a backup holds.
import { firmNumbers } from '../kunye/firm-numbers.ts';
import { type GmsDosyaAdi, gmsDosyaAdiAyristir, isFirmTable } from './layout.ts';
import { dayOf, xmlKayitlariGez } from './xml-rows.ts';

/**
 * One fiscal year of a firm. The dates are null when the year is known only from a file name.
 */
export interface GmsYili {
  yil: number;
  baslangic: string | null;
  bitis: string | null;
  veritabani: string | null;
}

/**
 * key is the lower-cased FIRMA_ID, or the lower-cased database name when the identity file tells
 * of no firm.
 */
export interface GmsFirmasi {
  key: string;
  ad: string | null;
  veritabani: string | null;
  firmaKodu: string | null;
  tabloKodu: string | null;
  yillar: GmsYili[];
}

export interface GmsKunyesi {
  tarih: string | null;
  veritabaniSurumu: string | null;
  firmalar: GmsFirmasi[];
}

/**
 * Both ends are included. A missing DONEM_YIL becomes Number(null) = 0 and so falls outside, which
 * keeps a row without a year from adding one.
 */
const YEARS = { first: 1900, last: 2200 };

const newFirm = (key: string): GmsFirmasi => ({
  key,
  ad: null,
  veritabani: null,
  firmaKodu: null,
  tabloKodu: null,
  yillar: [],
});

/**
 * Keeps one entry for each year. A repeated year only fills in a missing database name; the dates
 * of the first entry stay.
 */
function addYear({ yillar }: GmsFirmasi, year: GmsYili): void {
  if (!Number.isInteger(year.yil) || year.yil < YEARS.first || year.yil > YEARS.last) return;
  const known = yillar.find(({ yil }) => yil === year.yil);
  if (known) known.veritabani ??= year.veritabani;
  else yillar.push(year);
}

/** The names of the firm's own files tell its code, and years that the identity file leaves out. */
function completeFromFiles(firm: GmsFirmasi, files: readonly GmsDosyaAdi[]): void {
  // Compared in lower case, since file names and the identity file may differ in case. For
  // "GMS_1", a year's file of database "GMS_1_2025" matches by its prefix.
  const database = firm.veritabani?.toLowerCase();
  const own = files.filter(({ veritabani, yil }) => {
    const name = veritabani.toLowerCase();
    return name === database || (yil !== null && name.startsWith(`${database}_`));
  });
  // A file without a year got into the list only by an exact database name, so its code is
  // preferred to that of a prefix match, which may be another firm's.
  firm.firmaKodu ??= (own.find(({ yil }) => yil === null) ?? own[0])?.firmaKodu ?? null;
  // The name of one firm's database can begin with another's: "GMS_1" and "GMS_1_2".
  for (const { yil, veritabani, firmaKodu } of own)
    if (yil !== null && firmaKodu === firm.firmaKodu)
      addYear(firm, { yil, baslangic: null, bitis: null, veritabani });
  firm.yillar.sort((a, b) => a.yil - b.yil);
}

/**
 * Rows with the same FIRMA_ID are merged into one firm, each adding its year. With ??= the first
 * value found wins, and later rows only fill gaps. A null text gives no rows, so the firm then
 * comes from the file names.
 */
export function gmsYedekKunyesiOku(text: string | null, names: readonly string[]): GmsKunyesi {
  const kunye: GmsKunyesi = { tarih: null, veritabaniSurumu: null, firmalar: [] };
  const firms = new Map<string, GmsFirmasi>();
  for (const row of xmlKayitlariGez(text ?? '')) {
    const cell = (column: string) => row.get(column) ?? null;
    const key = row.get('FIRMA_ID')?.toLowerCase();
    if (!key) continue;
    // Nineteen characters keep the date and time and drop the rest: "2025-03-01T00:00:00+03:00"
    // becomes "2025-03-01T00:00:00".
    kunye.tarih ??= cell('TARIH')?.slice(0, 19) ?? null;
    kunye.veritabaniSurumu ??= cell('DB_VERSIYON');
    const firm = firms.get(key) ?? newFirm(key);
    firms.set(key, firm);
    firm.ad ??= cell('FIRMA_AD');
    firm.veritabani ??= cell('FIRMA_VERITABANI_AD');
    firm.tabloKodu ??= cell('TABLO_KODU');
    addYear(firm, {
      yil: Number(cell('DONEM_YIL')),
      baslangic: dayOf(row.get('DONEM_BAS_TAR')),
      bitis: dayOf(row.get('DONEM_BIT_TAR')),
      veritabani: cell('DONEM_VERITABANI_AD'),
    });
  }
  // Names that don't fit the pattern, such as the identity file's own, give an empty list and drop
  // out.
  const files = names.flatMap((name) => gmsDosyaAdiAyristir(name) ?? []);
  // Used only if no row named a firm. It yields a single firm, from the first yearless firm table.
  const first = files.find((file) => file.yil === null && isFirmTable(file));
  kunye.firmalar = [...firms.values()];
  if (!firms.size && first)
    kunye.firmalar.push({
      ...newFirm(first.veritabani.toLowerCase()),
      veritabani: first.veritabani,
      firmaKodu: first.firmaKodu,
    });
  // Has to follow the fallback above, so that a firm known only by its file also gets its years.
  for (const firm of kunye.firmalar) completeFromFiles(firm, files);
  return kunye;
}

export interface GmsFirmaDetayi {
  unvan: string | null;
  kimlikNo: string | null;
  kimlikTuru: 'VKN' | 'TCKN' | null;
  vergiDairesi: string | null;
  il: string | null;
}

export function gmsFirmaDetayiOku(text: string): GmsFirmaDetayi | null {
  // Takes the first row only; the generator stops there and the rest isn't parsed.
  const [row] = xmlKayitlariGez(text);
  if (!row) return null;
  const unvan = row.get('UNVAN') ?? null;
  const columns = ['VERGI_KIMLIK_NO', 'TC_KIMLIK_NO'];
  // Both number columns are handed over together with the title, and the first identity that comes
  // back supplies the number and its kind.
  const [identity] = firmNumbers(
    unvan,
    columns.map((column) => row.get(column) ?? null),
  );
  return {
    unvan,
    kimlikNo: identity?.deger ?? null,
    kimlikTuru: identity?.tur ?? null,
    vergiDairesi: row.get('VERGI_DAIRE_AD') ?? null,
    il: row.get('IL') ?? null,
  };
}

/** Why the firm can't be transferred. */
export function firmaEngeli(detay: GmsFirmaDetayi | null): string | null {
  // Null as the result means that nothing stands in the way. A missing table and an unreadable
  // number get different messages.
  if (!detay) return 'Firma tanıtım tablosu (T_BIL_FIRMA_DETAY) yedekte bulunamadı; şirketle eşleştirilemez.';
  return detay.kimlikNo
    ? null
    : 'Bu firmanın vergi kimlik numarası yedekten okunamadı (10 ya da 11 haneli değil); şirketle eşleştirilemediği için aktarılamaz.';
}

export interface GmsYilOzeti {
  fisSayisi: number;
  satirSayisi: number;
  ilkTarih: string | null;
  sonTarih: string | null;
}

export function gmsYilOzeti(headers: string, satirSayisi: number): GmsYilOzeti {
  // One entry for each voucher header, null where the date can't be read, so fisSayisi also counts
  // undated vouchers.
  const days = Array.from(xmlKayitlariGez(headers), (row) => dayOf(row.get('TARIH')));
  // ISO days sort correctly as text, which makes the first and last entries the earliest and
  // latest day.
  const known = days.filter((day) => day !== null).sort();
  return {
    fisSayisi: days.length,
    satirSayisi,
    ilkTarih: known[0] ?? null,
    sonTarih: known.at(-1) ?? null,
  };
}
