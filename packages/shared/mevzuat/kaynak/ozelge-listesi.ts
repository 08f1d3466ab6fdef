// The tax authority's lists of laws and of rulings, as its portal answers.
import { isoFromUtcMs, isValidIsoDate } from '../../dates/iso-date.ts';
import { defined } from '../../money/defined.ts';
import type { Ozelge } from '../kayit/parsed.ts';
import { htmlToText, inlineText } from '../metin/html-text.ts';
import { KaynakBicimiHatasi } from './hatalar.ts';
import { trTarihiIso } from './tarih.ts';

/**
 * Counted in characters of the plain text, after the markup is gone; a longer ruling is cut and
 * flagged, not dropped.
 */
export const OZELGE_METIN_SINIRI = defined(
  200_000,
  'Teknik sınır: özelgeler birkaç sayfadır; bundan uzunu listeye yanlış konmuş ektir.',
  '2026-01-01',
);

/**
 * The three values agree: 20 pages of 50 records make 1000. Changing one calls for another look at
 * the others.
 */
export const GIB_OZELGE = defined(
  { sayfaBoyutu: 50, enCokSayfa: 20, enCokKayit: 1000 },
  'Program yöntemi: portalın kendi sayfaları kadar büyük sayfalar; daha çoğu tam indirmeyle alınır.',
  '2026-01-01',
);

export interface KanunKaydi {
  id: number;
  no: string;
  ad: string;
  kabulTarihi: string | null;
  resmiGazeteTarihi: string | null;
  resmiGazeteSayisi: string | null;
}

export interface OzelgeSayfasi {
  /** From 0. */
  sayfa: number;
  /**
   * Null when the answer gives no whole number, so unknown stays distinct from 0.
   */
  toplamSayfa: number | null;
  toplamKayit: number | null;
  /**
   * True only when the answer says so outright; a missing mark counts as false.
   */
  sonSayfa: boolean;
  ozelgeler: Ozelge[];
  /** Records without an identifier or a title. */
  atlanan: number;
}

const KANUN_LISTESI = 'GİB kanun listesi';
const OZELGE_LISTESI = 'GİB özelge listesi';

/**
 * Values stay unknown so that each has to pass a check before use.
 */
type Fields = Readonly<Record<string, unknown>>;
const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/**
 * Nothing is converted: "5", 1.5 and numbers beyond the safe range all give null, while 0 is kept.
 */
const integer = (value: unknown): number | null => (Number.isSafeInteger(value) ? Number(value) : null);
/**
 * Blank strings count as missing, but others come back untrimmed, so callers trim where it
 * matters.
 */
const text = (value: unknown): string | null => (typeof value === 'string' && value.trim() ? value : null);

/**
 * Added to a UTC time so that its UTC day is the Turkish one: 21:00 on the 4th becomes 00:00 on
 * the 5th.
 */
const TURKISH_TIME_MS = 3 * 3_600_000;

/** The day that a date value names; a point in time with its zone is read by the Turkish calendar. */
export function isoGun(value: unknown): string | null {
  const written = text(value)?.trim() ?? '';
  // Only a time with a zone is shifted. "2025-05-05T00:00:00" has none and keeps its written day
  // below.
  if (/^\d{4}-\d{2}-\d{2}T.*(?:Z|[+-]\d{2}:?\d{2})$/.test(written)) {
    // "+0300" becomes "+03:00", the form that the language's date format defines; without the
    // colon, parsing would depend on the engine.
    const time = Date.parse(written.replace(/([+-]\d{2})(\d{2})$/, '$1:$2'));
    return Number.isNaN(time) ? null : isoFromUtcMs(time + TURKISH_TIME_MS);
  }
  // The first ten characters must be a real ISO day; otherwise the whole value is tried as a
  // Turkish date, such as "05.05.2025".
  const day = written.slice(0, 'yyyy-mm-dd'.length);
  return isValidIsoDate(day) ? day : trTarihiIso(written);
}

/** The records of an answer and what stands around them. */
export function kapsayici(json: string, kaynak: string): { content: unknown[]; resultContainer: Fields } {
  let answer: unknown;
  try {
    answer = JSON.parse(json);
  } catch {
    throw new KaynakBicimiHatasi(kaynak, 'Yanıt JSON değil (HTML hata sayfası ya da boş yanıt olabilir).');
  }
  const resultContainer = isFields(answer) ? answer.resultContainer : null;
  if (!isFields(resultContainer))
    throw new KaynakBicimiHatasi(kaynak, 'Yanıtta "resultContainer" alanı yok.');
  const { content } = resultContainer;
  if (!Array.isArray(content)) throw new KaynakBicimiHatasi(kaynak, 'Yanıtta kayıt listesi ("content") yok.');
  return { content, resultContainer };
}

export function parseOzelgeSayfasi(json: string): OzelgeSayfasi {
  const { content, resultContainer } = kapsayici(json, OZELGE_LISTESI);
  // A null becomes an empty array, which flatMap drops; each record thus yields one ruling or
  // none, and the subtraction for `atlanan` holds.
  const ozelgeler = content.flatMap((record) => ozelgeOf(record) ?? []);
  // A few bad records are tolerated and counted, but if none can be read the form has probably
  // changed, and an empty result would hide that. A truly empty list passes.
  if (content.length && !ozelgeler.length)
    throw new KaynakBicimiHatasi(
      OZELGE_LISTESI,
      'Listedeki hiçbir kayıtta beklenen alanlar (id, başlık) yok; yanıt yapısı değişmiş olabilir.',
    );
  return {
    sayfa: integer(resultContainer.number) ?? 0,
    toplamSayfa: integer(resultContainer.totalPages),
    toplamKayit: integer(resultContainer.totalElements),
    sonSayfa: resultContainer.last === true,
    ozelgeler,
    atlanan: content.length - ozelgeler.length,
  };
}

function ozelgeOf(record: unknown): Ozelge | null {
  if (!isFields(record)) return null;
  const id = integer(record.id);
  const baslik = inlineText(text(record.title) ?? '');
  // The title is tested after its markup is removed, so one made of tags alone doesn't count. A
  // missing text, number or date doesn't cost the ruling its place.
  if (id === null || !baslik) return null;
  const metin = htmlToText(text(record.description) ?? '');
  const most = OZELGE_METIN_SINIRI.value;
  return {
    id,
    kanunNo: text(record.kanunNo)?.trim() ?? null,
    kanunAdi: text(record.kanunTitle)?.trim() ?? null,
    tarih: isoGun(record.ozelgeTarih),
    ozelgeNo: text(record.ozelgeNo)?.trim() ?? null,
    baslik,
    url: text(record.siteLink)?.trim() ?? null,
    metin: metin.slice(0, most),
    kisaltildi: metin.length > most,
  };
}

/**
 * Unlike the rulings' page, this result doesn't tell how many records were dropped.
 */
export function parseKanunListesi(json: string): KanunKaydi[] {
  const { content } = kapsayici(json, KANUN_LISTESI);
  const laws = content.flatMap((record): KanunKaydi[] => {
    if (!isFields(record)) return [];
    const [id, no, ad] = [integer(record.id), text(record.kanunNo)?.trim(), text(record.title)];
    // A law needs its number as well as an id and a title; the dates and the gazette's issue may
    // be null.
    if (id === null || !no || !ad) return [];
    return [
      {
        id,
        no,
        ad: inlineText(ad),
        kabulTarihi: isoGun(record.kanunKabulTarihi),
        resmiGazeteTarihi: isoGun(record.resmiGazeteTarih),
        resmiGazeteSayisi: text(record.resmiGazeteSayi)?.trim() ?? null,
      },
    ];
  });
  if (content.length && !laws.length)
    throw new KaynakBicimiHatasi(
      KANUN_LISTESI,
      'Listedeki hiçbir kayıtta beklenen alanlar (id, kanun numarası, ad) yok; yanıt yapısı değişmiş olabilir.',
    );
  return laws;
}
