import type { AyristirilmisMevzuat } from '#shared/mevzuat/kayit/parsed.ts';
import { KaynakBicimiHatasi } from '#shared/mevzuat/kaynak/hatalar.ts';
import { type MevzuatIpuclari, parseMevzuatMetni } from '#shared/mevzuat/kaynak/metin/ayristir.ts';
import { metinKalitesi } from '#shared/mevzuat/kaynak/metin/metin-kalitesi.ts';
import { wordHtmlMetni } from '#shared/mevzuat/kaynak/metin/word-html.ts';
import { decodeTextBytes } from '#shared/text/decode-text.ts';
import { extractPdfParagraphs } from '../pdf/paragraphs.ts';
import { UnreadableFileError } from '../unreadable-file.ts';

export interface MevzuatDosyasi {
  bytes: Uint8Array;
  bicim: 'pdf' | 'html' | 'metin';
  ipuclari: MevzuatIpuclari;
}

/**
 * A text of the law, or why the file holds none, as a sentence: it has no text at all, its text is damaged, or the text is
 * no law.
 */
export type MevzuatOkumasi =
  | { durum: 'okundu'; parsed: AyristirilmisMevzuat }
  | { durum: 'okunamadi'; eksik: 'metin' | 'kalite' | 'bicim'; neden: string };

const textOf = ({ bytes, bicim }: MevzuatDosyasi): Promise<string> | string => {
  if (bicim === 'pdf') return extractPdfParagraphs(bytes);
  return bicim === 'html' ? wordHtmlMetni(decodeTextBytes(bytes)) : decodeTextBytes(bytes);
};

/** Reads a consolidated text, whichever form its source gave it. */
export async function mevzuatOku(file: MevzuatDosyasi): Promise<MevzuatOkumasi> {
  try {
    const text = await textOf(file);
    const { neden } = metinKalitesi(text);
    if (neden) return { durum: 'okunamadi', eksik: 'kalite', neden: `Dosya kullanılamıyor: ${neden}` };
    return { durum: 'okundu', parsed: parseMevzuatMetni(text, file.ipuclari) };
  } catch (error) {
    if (error instanceof KaynakBicimiHatasi)
      return { durum: 'okunamadi', eksik: 'bicim', neden: error.neden };
    if (error instanceof UnreadableFileError)
      return { durum: 'okunamadi', eksik: 'metin', neden: 'PDF’in metin katmanı okunamadı.' };
    throw error;
  }
}

/** Several files on one thread: starting one for each would take longer than reading them. */
export async function mevzuatlariOku({
  files,
}: {
  files: readonly MevzuatDosyasi[];
}): Promise<MevzuatOkumasi[]> {
  const read: MevzuatOkumasi[] = [];
  for (const file of files) read.push(await mevzuatOku(file));
  return read;
}
