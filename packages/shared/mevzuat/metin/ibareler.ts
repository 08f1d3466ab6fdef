// Consolidated texts say of every changed provision by which law it was changed:
// "(Değişik birinci fıkra: 4/12/2008-5813/1 md.; Ek: 2/7/2012-6352/3 md.)".
import { compareText, foldChars } from '../../text/folding.ts';
import { bosluk, isoTarih, trTarih } from '../gazete/belge/yazim.ts';

export const IBARE_TUR_ADLARI = {
  ek: 'Eklenmiş',
  degisik: 'Değişik',
  mulga: 'Mülga',
  iptal: 'İptal',
  yeniden: 'Yeniden düzenlenmiş',
  diger: 'Diğer',
} as const;

export type IbareTuru = keyof typeof IBARE_TUR_ADLARI;

/** The note of one change. */
export interface Ibare {
  tur: IbareTuru;
  turAdi: string;
  /** Its own words. */
  ham: string;
  /** The part that was changed, when not the whole article: "birinci fıkra". */
  kapsam: string | null;
  tarih: string | null;
  /** "5813"; "KHK-703" for a decree-law, which is numbered apart. */
  kanunNo: string | null;
  maddeNo: string | null;
  yururlukTarihi: string | null;
}

const KINDS = ['ek', 'degisik', 'mulga', 'iptal', 'yeniden'] as const;

export function ibareTuru(word: string): IbareTuru {
  const folded = foldChars(word);
  return KINDS.find((kind) => folded.startsWith(kind)) ?? 'diger';
}

/** "(EK: 7C)" points to an annex. */
const ANNEX = 'ek\\s*:\\s*\\d{1,2}(?:[a-z]|(?!\\s*[\\d/]))';
const KIND_WORD = `(?!${ANNEX})(?:${KINDS.join('|')})(?=[\\s:,])(?: duzenleme\\b)?`;
/** The colon is sometimes forgotten: "(Değişik 30/12/1980-2365/26 md.)". */
const COLON = '(?::|(?<= )(?=\\d{1,2}/\\d{1,2}/\\d{4}-\\d))';
/** "(Son fıkra mülga: …)", "(Başlığı ile Birlikte Değişik: …)": the place may stand first. */
const PLACE_FIRST = `(?:basligi ile birlikte (?=${KIND_WORD})|[a-z, ]*\\b(?:fikra|cumle|ben[dt]|hukum|ibare)[a-z]* (?=${KIND_WORD}\\s*:))?`;
const IBARE_PARANTEZ = new RegExp(`\\(\\s*(${PLACE_FIRST}${KIND_WORD}[^()]*?${COLON}[^()]*)\\)`, 'g');
const IBARE_PARCASI = new RegExp(`^(${PLACE_FIRST})(${KIND_WORD})([^:]*?)${COLON}(.*)$`);
/** Communiqués and regulations name the issue that brought the change: "RG-31/10/2024-32708". */
const IBARE_GAZETE = /^\s*rg\s*-?\s*(\d{1,2}\/\d{1,2}\/\d{4})/;
const IBARE_TARIH_KANUN =
  /(\d{1,2}\/\d{1,2}\/\d{4})\s*[-–/]?\s*((?:khk\s*[-/]\s*)?\d+(?:-khk)?)\s*[/-]\s*(?:(\d+(?:\s*\/\s*[a-z](?![a-z]))?)|gecici)/;
/** Typesetting leaves gaps: "2 9 /1/201 6 - 6663 / 19 md." */
const GAP = /(?<=[\d/]) (?=[\d/])/g;
const YURURLUK_TARIHI =
  /yururluk[a-z]*(?: tarihi)? ?: ?(\d{1,2})\/(\d{1,2})\/(\d{4})|(\d{1,2})\/(\d{1,2})\/(\d{4}) tarihinde(?:n itibaren)? yururluge/;

/** Where these notes stand, with their parentheses. */
export const ibareAraliklari = (text: string): { bas: number; bitis: number }[] =>
  [...foldChars(text).matchAll(IBARE_PARANTEZ)].map(({ 0: note, index }) => ({
    bas: index,
    bitis: index + note.length,
  }));

/** The text of a provision without these notes; white space has been collapsed. */
export function ibareleriCikar(text: string): string {
  const notes = ibareAraliklari(text);
  return [
    ...notes.map(({ bas }, place) => text.slice(notes[place - 1]?.bitis, bas)),
    text.slice(notes.at(-1)?.bitis),
  ].join(' ');
}

function inForceDate(folded: string): string | null {
  const [, ...found] = YURURLUK_TARIHI.exec(folded) ?? [];
  const [day, month, year] = found.filter(Boolean);
  return day && month && year ? isoTarih(day, month, year) : null;
}

/** The notes of an article's changes, in the order of its text. */
export function yururlukIbareleri(article: string): Ibare[] {
  const text = bosluk(article);
  return [...foldChars(text).matchAll(IBARE_PARANTEZ)].flatMap(({ 1: inner = '', 0: whole, index }) => {
    const start = index + whole.indexOf(inner);
    const yururlukTarihi = inForceDate(inner);
    return text
      .slice(start, start + inner.length)
      .split(';')
      .map((part) => part.trim())
      .flatMap((ham): Ibare[] => {
        const [, place = '', kind, scope = '', rest = ''] = IBARE_PARCASI.exec(foldChars(ham)) ?? [];
        if (!kind) return [];
        const [, date = IBARE_GAZETE.exec(rest)?.[1], law, law_article] =
          IBARE_TARIH_KANUN.exec(rest.replace(GAP, '')) ?? [];
        const start = place.length + kind.length;
        const part = place.startsWith('basligi') ? '' : ham.slice(0, place.length);
        const tur = ibareTuru(kind);
        return [
          {
            tur,
            turAdi: IBARE_TUR_ADLARI[tur],
            ham,
            kapsam: (part + ham.slice(start, start + scope.length)).trim() || null,
            tarih: trTarih(date),
            kanunNo:
              law
                ?.replace(/\s/g, '')
                .replace(/^khk[-/]|^(?=\d+-khk)/, 'KHK-')
                .replace('-khk', '') ?? null,
            maddeNo: law_article?.replace(/\s/g, '').toLocaleUpperCase('tr') ?? null,
            yururlukTarihi,
          },
        ];
      });
  });
}

/** What one law changed in a text. */
export interface DegistirenKanun {
  kanunNo: string;
  /** The earliest that its notes give. */
  tarih: string | null;
  etkilenenMadde: number;
  turler: { tur: IbareTuru; adet: number }[];
}

const byDate = (a: DegistirenKanun, b: DegistirenKanun): number =>
  compareText(a.tarih ?? '9999', b.tarih ?? '9999') || compareText(a.kanunNo, b.kanunNo);

export function degistirenKanunlariTopla(
  articles: readonly { anahtar: string; ibareler: readonly Ibare[] }[],
): DegistirenKanun[] {
  const notes = articles.flatMap(({ anahtar, ibareler }) =>
    ibareler.flatMap((ibare) => (ibare.kanunNo ? [{ ...ibare, kanunNo: ibare.kanunNo, anahtar }] : [])),
  );
  return [...Map.groupBy(notes, ({ kanunNo }) => kanunNo)]
    .map(([kanunNo, own]) => ({
      kanunNo,
      tarih: own.flatMap(({ tarih }) => tarih ?? []).sort()[0] ?? null,
      etkilenenMadde: new Set(own.map(({ anahtar }) => anahtar)).size,
      turler: [...Map.groupBy(own, ({ tur }) => tur)].map(([tur, { length }]) => ({ tur, adet: length })),
    }))
    .sort(byDate);
}
