// The information file that lies beside a firm's data.
import { z } from 'zod';
import { vknBicimiOf } from '../../belge/levha/tablo.ts';
import { isValidIsoDate } from '../../dates/iso-date.ts';
import { BOOK_TYPE_CODES, type BookType } from '../../sirket/companies/book-types.ts';
import { typeInTitle } from '../../sirket/companies/title-type.ts';
import { foldChars, toTurkishUpper } from '../../text/folding.ts';
import { firmNumbers } from './firm-numbers.ts';
import { BEYAN_ETIKETLERI, fieldOfKey, type KunyeAlani, yasakAnahtarMi } from './keys.ts';

export const isKunyeDosyasi = (name: string): boolean => name.toLowerCase() === 'sirketbilgileri.ini';

/** "31122025" as "20251231" */
function yearFirst(digits: string): string {
  // Digits of another shape leave y undefined; Number(y) is then NaN, the test fails and they come
  // back unchanged.
  const [, d, m, y] = /^(\d\d)(\d\d)(\d{4})$/.exec(digits) ?? [];
  // The year's lower bound keeps a stamp that is year-first already: "20101201" would otherwise
  // pass as 20 October 1201 and be turned round.
  return isValidIsoDate(`${y}-${m}-${d}`) && Number(y) > 1900 ? `${y}${m}${d}` : digits;
}

/** Of two archives, the greater stamp is the newer; null for a file that is no such archive. */
export function arsivDamgasi(name: string): string | null {
  const parts = /^SirketBilgileri_(\d+(?:[-_. ]+\d+)*)\.zip$/i.exec(name)?.[1]?.split(/\D+/).map(yearFirst);
  if (!parts) return null;
  // "31-12-2025_1430" splits into 31, 12, 2025 and 1430: a third part of four digits after a short
  // first one means day, month, year. The first three are reversed and the time stays behind them.
  // "2025-12-31" begins with four digits and keeps its order.
  const dayFirst = parts[2]?.length === 4 && (parts[0]?.length ?? 0) <= 2;
  const ordered = dayFirst ? [...parts.slice(0, 3).reverse(), ...parts.slice(3)] : parts;
  // The stamps are compared as text, so each part is padded to one width; without the zeros "9"
  // would sort after "10". Fourteen places hold a date and time written in one run.
  return ordered.map((part) => part.padStart(14, '0')).join('');
}

const text = z.string().nullable();

/**
 * Null stands for a value that the source lacks or that could not be understood. The list's row
 * schema extends this one, so a field added here appears in its rows as well, and kunyeAyristir
 * has to fill it.
 */
export const kunyeSchema = z.object({
  unvan: text,
  kimlikNo: text,
  kimlikTuru: z.enum(['VKN', 'TCKN']).nullable(),
  /** A sole trader has both a tax and an identity number. */
  digerKimlikNo: text,
  vergiDairesi: text,
  vergiDairesiKodu: text,
  adres: text,
  ilce: text,
  il: text,
  postaKodu: text,
  telefon: text,
  eposta: text,
  web: text,
  defterTuru: z.enum(BOOK_TYPE_CODES).nullable(),
  beyanDonemleri: z.array(
    z.object({ etiket: z.string(), siklik: z.enum(['aylik', 'uc_aylik', 'belirsiz']) }),
  ),
  aktif: z.boolean().nullable(),
  faaliyetKodu: text,
  mersisNo: text,
  firmaKodu: text,
  subeAdi: text,
  sgk: z.object({
    isyeriKodu: text,
    kanunNo: text,
    isyeriTuru: text,
    mulkiyetDurumu: text,
    dosyaAcilis: text,
    dosyaKapanis: text,
    iskurIsyeriNo: text,
    sicilParcalari: z.record(z.string(), z.string()),
  }),
  /** Why the firm can't be imported. */
  neden: text,
  yasakAnahtarSayisi: z.int(),
});
export type Kunye = z.output<typeof kunyeSchema>;

export interface KunyeKaydi {
  key: string;
  klasorAdi: string;
  /** From the scan's root; empty also for what comes from an archive. */
  klasorYolu: string;
  kunye: Kunye;
  /**
   * Tells the two meanings of an empty klasorYolu apart: with "ini" it is the scan's root, with
   * "zip" there is no folder to search. Check it before matching files by path.
   */
  kaynak: 'ini' | 'zip';
}

/**
 * The codes are compared trimmed and in capitals. Null means that they don't settle the book type,
 * and defterSorulurMu may then have the user asked.
 */
export function defterOf(
  code: string | null,
  secondCode: string | null,
  simple: string | null,
): BookType | null {
  const upper = (value: string | null) => toTurkishUpper(value?.trim() ?? '');
  if (upper(code) === 'G') return 'bilanco';
  if (!['İ', 'I'].includes(upper(code))) return null;
  // This flag is tested before the second code: "İ" with second code "1" and "E" here gives
  // basit_usul, not serbest_meslek.
  if (upper(simple) === 'E') return 'basit_usul';
  if (upper(secondCode) === '1') return 'serbest_meslek';
  return upper(secondCode) === '0' ? 'isletme' : null;
}

/**
 * Null means that nothing blocks the import. A missing title is reported before a missing number,
 * so a firm without either gets the first message.
 */
export function kimlikNedeni(unvan: string | null, kimlikNo: string | null): string | null {
  if (!unvan) return 'Unvan kaynakta boş; bu kayıt aktarılamaz.';
  return kimlikNo
    ? null
    : 'Vergi / TC kimlik numarası okunamadı: 10 haneli (VKN) ya da 11 haneli (TCKN) olmalıdır.';
}

/**
 * Reads the lines under [Genel] and returns a lookup by field, with the count of forbidden keys.
 * Lines before the first heading or under another one are passed over.
 */
function readFields(content: string) {
  const fields = new Map<string, string>();
  let skipped = 0;
  let inGeneral = false;
  // Trimming drops a byte-order mark too.
  for (const line of content.split('\n').map((raw) => raw.trim())) {
    if (line.startsWith('[')) inGeneral = line.toLowerCase() === '[genel]';
    // The first equals sign parts key and value, so a value such as "a?b=c" keeps its own. A line
    // without a key is skipped below.
    const equals = line.indexOf('=');
    if (!inGeneral || equals < 1 || /^[;#]/.test(line)) continue;
    const key = line.slice(0, equals);
    const field = fieldOfKey(key);
    // A forbidden key is only counted and its value is not kept, even if the key would name a
    // field. For other keys the first line wins: a later duplicate changes nothing, even where the
    // first was empty.
    if (yasakAnahtarMi(key)) skipped++;
    else if (field && !fields.has(field)) fields.set(field, line.slice(equals + 1).trim());
  }
  // An empty value becomes null here, which the ?? fallbacks further down rely on.
  return { skipped, of: (field: KunyeAlani) => fields.get(field) || null };
}

const joined = (...parts: (string | null)[]) => parts.filter(Boolean).join(' ') || null;

/** Only words tell the frequency: what a bare number means is not known. */
function siklikOf(code: string): Kunye['beyanDonemleri'][number]['siklik'] {
  // Blanks are removed so that "3 aylik" meets "3aylik". A bare "3" ends as belirsiz.
  const word = foldChars(code).replace(/\s/g, '');
  if (['a', 'aylik'].includes(word)) return 'aylik';
  return ['u', 'ucaylik', '3aylik'].includes(word) ? 'uc_aylik' : 'belirsiz';
}

/**
 * An unknown or missing word gives null, so that it isn't mistaken for an inactive firm.
 */
function flagOf(value: string | null): boolean | null {
  const word = foldChars(value ?? '');
  if (['e', 'evet', '1', 'true'].includes(word)) return true;
  return ['h', 'hayir', '0', 'false'].includes(word) ? false : null;
}

/**
 * On the left the name under which a part is stored in sicilParcalari, on the right the field it
 * is read from.
 */
const SICIL_PARCALARI: readonly [string, KunyeAlani][] = [
  ['sssk', 'sgkSicilSssk'],
  ['sssn', 'sgkSicilSssn'],
  ['ssilck', 'sgkSicilIl'],
  ['sskok', 'sgkSicilSskok'],
  ['sube2', 'sgkSicilSube'],
];

/** One part of a title may hold the whole of it, and the other its beginning or the same again. */
function withoutRepeat(first: string, second: string | null): string | null {
  // The added space makes the prefix test end at a whole word: "abc " does not begin "abcd ltd ",
  // though "abc" would.
  const [a, b] = [`${foldChars(first)} `, `${foldChars(second ?? '')} `];
  if (a.startsWith(b)) return first;
  return b.startsWith(a) ? second : joined(first, second);
}

/** The number may bring its area code itself. */
function telefonOf(area: string | null, number: string | null): string | null {
  const digitsOf = (text: string | null) => (text ?? '').replace(/\D/g, '').replace(/^0/, '');
  const [code, digits] = [digitsOf(area), digitsOf(number)];
  // Area "0212" and number "0212 000 00 00" become 212 and 2120000000, so the number stands alone.
  // A seven-digit number that happens to begin with 212 is too short for this and gets its area
  // code in front.
  return code && digits.length === 10 && digits.startsWith(code) ? number : joined(area, number);
}

/** A long title of a company goes on where a person's name stands; his surname is the first of the two. */
function titleOf(of: (field: KunyeAlani) => string | null): string | null {
  const [surname, name] = [of('soyadi'), of('adi')];
  const first = of('unvanBirinci');
  // The name field continues the title only while the surname is empty; with a surname it belongs
  // to a person and stays out.
  const second = of('unvanIkinci') ?? (surname ? null : name);
  if (first) return withoutRepeat(first, second);
  const inOrder = joined(surname, name);
  // Surname and name change places only if the words show no company type and tcknAlternatif
  // passes vknBicimiOf. Otherwise they may be a company title split over two fields, whose order
  // must stay.
  return typeInTitle(inOrder) || !vknBicimiOf(of('tcknAlternatif')) ? inOrder : joined(name, surname);
}

/**
 * A firm that can't be imported is still returned, with the reason in neden, so that the list can
 * show it and the user can complete it.
 */
export function kunyeAyristir(content: string): Kunye {
  const { of, skipped } = readFields(content);
  // Fields without a value are left out altogether, so neither the declarations nor the registry
  // parts hold empty entries.
  const filled = (list: readonly [string, KunyeAlani][]) =>
    list.flatMap(([name, field]) => {
      const value = of(field);
      return value ? [[name, value] as const] : [];
    });
  const unvan = titleOf(of);
  const numbers = [of('kimlikNo'), of('tcknAlternatif'), of('vknAlternatif')];
  // The first number becomes the firm's own. digerKimlikNo takes the first of the rest that is of
  // the other kind, so a second number of the same kind is not shown there.
  const [kimlik, ...others] = firmNumbers(unvan, numbers);
  return {
    unvan,
    kimlikNo: kimlik?.deger ?? null,
    kimlikTuru: kimlik?.tur ?? null,
    digerKimlikNo: others.find(({ tur }) => tur !== kimlik?.tur)?.deger ?? null,
    vergiDairesi: of('vergiDairesi'),
    vergiDairesiKodu: of('vergiDairesiKodu'),
    adres: joined(of('adres1'), of('adres2'), of('semt')),
    ilce: of('ilce'),
    il: of('il') ?? of('sehir'),
    postaKodu: of('postaKodu'),
    telefon: telefonOf(of('alanKodu'), of('telefon')),
    eposta: of('eposta'),
    web: of('web'),
    defterTuru: defterOf(of('defterKodu'), of('defterIkinciKod'), of('basitUsul')),
    beyanDonemleri: filled(BEYAN_ETIKETLERI).map(([etiket, code]) => ({ etiket, siklik: siklikOf(code) })),
    aktif: flagOf(of('aktif')),
    faaliyetKodu: of('faaliyetKodu'),
    mersisNo: of('mersisNo'),
    firmaKodu: of('firmaKodu'),
    subeAdi: of('subeAdi'),
    sgk: {
      isyeriKodu: of('sgkIsyeriKodu'),
      kanunNo: of('sgkKanunNo'),
      isyeriTuru: of('sgkIsyeriTuru'),
      mulkiyetDurumu: of('sgkMulkiyetDurumu'),
      dosyaAcilis: of('sgkDosyaAcilis'),
      dosyaKapanis: of('sgkDosyaKapanis'),
      iskurIsyeriNo: of('iskurIsyeriNo'),
      sicilParcalari: Object.fromEntries(filled(SICIL_PARCALARI)),
    },
    neden: kimlikNedeni(unvan, kimlik?.deger ?? null),
    yasakAnahtarSayisi: skipped,
  };
}

/**
 * Parsing an empty text gives each field its empty value, but also a neden for the missing title.
 * Whoever passes a title must therefore pass neden too.
 */
export const bosKunye = (known: Partial<Kunye>): Kunye => ({ ...kunyeAyristir(''), ...known });
