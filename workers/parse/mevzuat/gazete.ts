import { ogelerdenSatirlar } from '#shared/beyanname/reading/page-lines.ts';
import {
  analizEtGazete,
  type GazeteAnalizi,
  type GazeteAnalizSecenekleri,
} from '#shared/mevzuat/gazete/analiz.ts';
import {
  type DepoMaddesi,
  type KartMetinleri,
  kartMetinleriniKur,
  type MetinKarti,
} from '#shared/mevzuat/kart/metinler.ts';
import { metinKalitesi } from '#shared/mevzuat/kaynak/metin/metin-kalitesi.ts';
import { readPdfPages } from '../pdf/text-layer.ts';

export interface GazetePdfMetni {
  metin: string;
  sayfaSayisi: number;
  /** The numbers of the pages that have no text: decisions are often printed as pictures. */
  bosSayfalar: number[];
}

/** The printed lines of an issue. */
export async function gazetePdfMetni({ bytes }: { bytes: Uint8Array }): Promise<GazetePdfMetni> {
  const pages = await readPdfPages(bytes, ogelerdenSatirlar);
  return {
    metin: pages.flat().join('\n'),
    sayfaSayisi: pages.length,
    bosSayfalar: pages.flatMap((lines, index) => (isUnread(lines) ? [index + 1] : [])),
  };
}

/** A page's printed head alone is shorter. */
const SHORTEST_PAGE = 120;
/** Signs that stand within words only where a font gives wrong letters. */
const WRONG_LETTERS = /\p{L}[<>=?@[\]{}|\\^~]+\p{L}/gu;
const MOST_WRONG_LETTERS = 10;

function isUnread(lines: readonly string[]): boolean {
  const text = lines.join('\n');
  if (text.length < SHORTEST_PAGE) return true;
  return (text.match(WRONG_LETTERS)?.length ?? 0) > MOST_WRONG_LETTERS && !metinKalitesi(text).ok;
}

/** Searches the text of a Gazette issue, or of one of its items, for changes of the law. */
export const gazeteAnalizi = ({
  metin,
  secenekler,
}: {
  metin: string;
  secenekler: GazeteAnalizSecenekleri;
}): GazeteAnalizi => analizEtGazete(metin, secenekler);

export interface KartMetniIstegi {
  kart: MetinKarti;
  /** The legislation store has the document. */
  belgeVar: boolean;
  madde: DepoMaddesi | null;
  /** The number of the amending law. */
  kanunNo: string | null;
}

/** The articles that cards speak of, before and after the change; one answer for each card. */
export const kartMetinleri = ({ istekler }: { istekler: readonly KartMetniIstegi[] }): KartMetinleri[] =>
  istekler.map(({ kart, belgeVar, madde, kanunNo }) => kartMetinleriniKur(kart, belgeVar, madde, kanunNo));
