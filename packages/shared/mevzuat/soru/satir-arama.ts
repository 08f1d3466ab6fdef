// A question about a report is answered with the rows of that report, and with nothing else.
import { formatInteger } from '../../text/display.ts';
import { compareText, foldChars } from '../../text/folding.ts';
import { yazimlari } from '../arastirma/konu.ts';
import { aramaSozcukleri } from '../metin/search-words.ts';
import { soruTerimleri, terimEslesir } from './sozcukler.ts';

export interface RaporSatiri {
  /** Where the row stands, as users are told: "Kaynak · Adres". */
  atif: string;
  bolum: string;
  metin: string;
}

export interface BulunanSatir extends RaporSatiri {
  puan: number;
  eslesen: string[];
}

export interface SatirAramasi {
  satirlar: BulunanSatir[];
  terimler: string[];
  /** Terms that stand in no row. */
  bulunmayan: string[];
  ileti: string;
}

/** Who asks for "KDV" means "Katma Değer Vergisi" as well. */
const gecer = (words: readonly string[], term: string): boolean =>
  yazimlari(foldChars(term)).some((yazim) => {
    const parts = yazim.split(' ');
    // The parts of a spelling must match consecutive words. Past the last word the empty string
    // stands in, which matches no part, so a phrase cut off by the end of the row doesn't count.
    return words.some((_, at) => parts.every((part, next) => terimEslesir(words[at + next] ?? '', part)));
  });

export const SORU_VARSAYILAN_SINIR = 10;

const ALL_TERMS = 1.5;
const round = (score: number): number => Math.round(score * 1000) / 1000;

export function raporSatirlarindaAra(
  rows: readonly RaporSatiri[],
  soru: string,
  limit = SORU_VARSAYILAN_SINIR,
): SatirAramasi {
  const terimler = soruTerimleri(soru);
  // A question of stop words alone ends here; further down it would get the sentence for a search
  // without result, quoting nothing.
  if (!terimler.length)
    return {
      satirlar: [],
      terimler,
      bulunmayan: [],
      ileti:
        'Sorunuzda aranacak anlamlı bir sözcük yok. Raporda geçen bir konu, kanun adı ya da madde numarası yazın.',
    };
  const matched = rows.map((row) => {
    // The section is searched with the text, so a term in its name matches each row of that
    // section. `atif` is not searched.
    const words = aramaSozcukleri(`${row.bolum} ${row.metin}`);
    return { row, eslesen: terimler.filter((term) => gecer(words, term)) };
  });
  const rowsWith = new Map(
    terimler.map((term) => [term, matched.filter(({ eslesen }) => eslesen.includes(term)).length]),
  );
  const found = matched
    .filter(({ eslesen }) => eslesen.length)
    .map(({ row, eslesen }): BulunanSatir => {
      // Rare terms weigh more: among 10 rows a term found in one weighs 1 + ln 11 = 3.398, a term
      // found in all 1 + ln 2 = 1.693.
      const weights = eslesen.map(
        (term) => 1 + Math.log(1 + rows.length / Math.max(1, rowsWith.get(term) ?? 0)),
      );
      const sum = weights.reduce((total, weight) => total + weight, 0);
      // Comparing lengths is enough, since `eslesen` is filtered from `terimler`, which holds each
      // word once. Scores are rounded before the sort, so rows equal to three decimals are ordered
      // by place.
      return { ...row, eslesen, puan: round(eslesen.length === terimler.length ? sum * ALL_TERMS : sum) };
    })
    .sort((a, b) => b.puan - a.puan || compareText(a.atif, b.atif));
  const satirlar = found.slice(0, limit);
  const bulunmayan = terimler.filter((term) => !rowsWith.get(term));
  return {
    satirlar,
    terimler,
    bulunmayan,
    ileti: sentence(terimler, bulunmayan, found.length, satirlar.length),
  };
}

function sentence(
  terms: readonly string[],
  missing: readonly string[],
  found: number,
  shown: number,
): string {
  if (!found)
    return `Bu raporda “${terms.join(' ')}” ile eşleşen satır yok. Başka bir sözcük deneyin; yanıt yalnız bu raporun satırlarından verilir.`;
  // `found` counts the matches before the limit, so the reader learns how many rows are held back.
  const cut = shown < found ? `; en uygun ${shown} tanesi gösteriliyor` : '';
  const never = missing.length ? ` Raporda hiç geçmeyen sözcük: ${missing.join(', ')}.` : '';
  return `Bu raporda ${formatInteger(found)} satır sorunuzla eşleşiyor${cut}.${never}`;
}
