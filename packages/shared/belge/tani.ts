import { foldChars } from '../text/folding.ts';
import { BELGE_TURLERI, BELGE_TURU_TANIMLARI, type BelgeTuru } from './turler.ts';

/** A file name that says what the file is weighs as much as three headings. */
export const AD_PUANI = 3;
export const BASLIK_PUANI = 1;
export const BASLIK_TAVANI = 4;
export const YUKSEK_GUVEN_ESIGI = 5;
export const ORTA_GUVEN_ESIGI = 3;
const CLEAR_LEAD = 2;
const NAMED_HEADINGS = 3;

export interface BelgeAdayi {
  kod: BelgeTuru;
  puan: number;
  /** A sentence that says what speaks for the type. */
  neden: string;
}

export interface BelgeTanisi {
  /** The best first. */
  adaylar: BelgeAdayi[];
  oneri: BelgeTuru | null;
  guven: 'yuksek' | 'orta' | 'dusuk';
}

/** Folded words with a blank on either side of each. */
const wordsOf = (text: string) =>
  ` ${foldChars(text)
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()} `;

function candidateOf(kod: BelgeTuru, name: string, sample: string, holdsMovements: boolean): BelgeAdayi {
  const { ad, adIpuclari, baslikIpuclari } = BELGE_TURU_TANIMLARI[kod];
  const inName = adIpuclari.find((hint) => name.includes(` ${hint} `));
  const headings = baslikIpuclari.filter((hint) => sample.includes(` ${hint} `));
  const reasons: string[] = [];
  if (inName) reasons.push(`dosya adında “${inName}” geçiyor`);
  if (headings.length) {
    const named = headings.slice(0, NAMED_HEADINGS).map((heading) => `“${heading}”`);
    reasons.push(`ilk satırlarda ${named.join(', ')} başlıkları var`);
  }
  const isLedger = holdsMovements && kod === 'musteri_ekstresi';
  if (isLedger) reasons.push('satırları hesapların tarihli hareketleri');
  return {
    kod,
    puan:
      (inName ? AD_PUANI : 0) +
      (isLedger ? BASLIK_TAVANI : Math.min(headings.length * BASLIK_PUANI, BASLIK_TAVANI)),
    neden: `${ad} olabilir: ${reasons.join(' ve ')}.`,
  };
}

/** Proposes what a picked file is by its name, its extension and its first lines. */
export function belgeTuruTani({
  ad,
  uzanti,
  ornekMetin,
  hareketler = false,
}: {
  ad: string;
  uzanti: string;
  ornekMetin?: string | null;
  /** The first rows are those of a journal or a ledger, which has the headings of a trial balance, too. */
  hareketler?: boolean;
}): BelgeTanisi {
  const extension = uzanti.trim().replace(/^\./, '').toLowerCase();
  const name = wordsOf(ad.replace(/\.[^.]*$/, ''));
  const sample = wordsOf(ornekMetin ?? '');
  const adaylar = BELGE_TURLERI.filter((kod) => BELGE_TURU_TANIMLARI[kod].uzantilar.includes(extension))
    .map((kod) => candidateOf(kod, name, sample, hareketler))
    .filter(({ kod, puan }) => puan > 0 && !(hareketler && kod === 'mizan'))
    .sort((a, b) => b.puan - a.puan);
  const [first, second] = adaylar;
  if (!first) return { adaylar, oneri: null, guven: 'dusuk' };
  const leads = first.puan - (second?.puan ?? 0) >= CLEAR_LEAD;
  const guven =
    first.puan >= YUKSEK_GUVEN_ESIGI && leads ? 'yuksek' : first.puan >= ORTA_GUVEN_ESIGI ? 'orta' : 'dusuk';
  return { adaylar, oneri: first.kod, guven };
}
