import { defined } from '../../../money/defined.ts';
import { foldChars } from '../../../text/folding.ts';

export const METIN_KALITESI = defined(
  { enAzKarakter: 200, cidOrani: 0.1, bozukKodlamaOrani: 0.01 },
  'Program yöntemi: en kısa mevzuat metinleri birkaç yüz karakterdir; yanlış kodlanmış Türkçe metinde harflerin onda biri bozuktur.',
  '2026-01-01',
);

export interface MetinKalitesi {
  ok: boolean;
  /** Goes on from the caller's own words; none when the text is usable. */
  neden: string | null;
}

/** What a PDF's text layer gives for a letter of an unknown font; it takes the place of about eight letters. */
const FONT_CODE = /\(cid:\d+\)/g;
const LETTERS_OF_CODE = 8;
/** What Turkish letters become when their bytes are read in another code page. */
const MISREAD = /[ÃÅÄ\ufffd]/g;

const timesIn = (text: string, pattern: RegExp): number => text.match(pattern)?.length ?? 0;

function kusur(text: string): string | null {
  const { enAzKarakter, cidOrani, bozukKodlamaOrani } = METIN_KALITESI.value;
  if (text.length < enAzKarakter) return 'metin çok kısa; belge boş ya da yalnız görüntü içeriyor.';
  const folded = foldChars(text);
  if (
    folded.includes('sayfa bulunamadi') &&
    folded.includes('mevzuat bilgi sistemi') &&
    !/madde\s+\d/.test(folded)
  )
    return 'kaynak sayfası bulunamadı (404); mevzuat numarası ya da türü yanlış olabilir.';
  if ((timesIn(text, FONT_CODE) * LETTERS_OF_CODE) / text.length > cidOrani)
    return 'PDF metin katmanı okunamadı (yazı tipi kodlaması çözülemedi).';
  if (timesIn(text, MISREAD) / text.length > bozukKodlamaOrani)
    return 'karakter kodlaması bozuk (Türkçe harfler okunamıyor).';
  return null;
}

/** Whether a text can be used, or must be read again by OCR or refused. */
export function metinKalitesi(text: string): MetinKalitesi {
  const neden = kusur(text);
  return { ok: neden === null, neden };
}
