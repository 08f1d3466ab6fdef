import { defined } from '../../../money/defined.ts';
import { foldChars } from '../../../text/folding.ts';

export const METIN_KALITESI = defined(
  { enAzKarakter: 200, cidOrani: 0.1, bozukKodlamaOrani: 0.01, bilinenSozOrani: 0.005 },
  'Program yöntemi: en kısa mevzuat metinleri birkaç yüz karakterdir; yanlış kodlanmış Türkçe metinde harflerin onda biri bozuktur; mevzuat metninde her sekiz sözcükten biri “ve”, “bir”, “ile” gibi bilinen bir sözdür.',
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

/** What no text does without, in Turkish or, as annexes may be, in English. Titles may still be readable. */
const USUAL_WORDS =
  /\b(?:ve|bir|bu|ile|icin|olarak|veya|olan|gore|kadar|diger|the|of|and|[a-z]{3,}(?:[dt][iu]r|l[ae]r|n[iu]n|[dt][ae]n))\b/g;

const timesIn = (text: string, pattern: RegExp): number => text.match(pattern)?.length ?? 0;

function kusur(text: string): string | null {
  const { enAzKarakter, cidOrani, bozukKodlamaOrani, bilinenSozOrani } = METIN_KALITESI.value;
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
  // Fonts that don't name their letters give any others in their place.
  if (timesIn(folded, USUAL_WORDS) <= timesIn(folded, /[a-z]{2,}/g) * bilinenSozOrani)
    return 'PDF metin katmanı okunamadı (yazı tipi kodlaması çözülemedi).';
  return null;
}

/** Whether a text can be used, or must be read again by OCR or refused. */
export function metinKalitesi(text: string): MetinKalitesi {
  const neden = kusur(text);
  return { ok: neden === null, neden };
}
