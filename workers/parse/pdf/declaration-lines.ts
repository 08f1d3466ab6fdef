import { defined } from '#shared/money/defined.ts';
import { UnreadableFileError } from '../unreadable-file.ts';
import { type PdfLines, readPdfLines } from './text-layer.ts';

export const TEBLIG49_AZAMI_SAYFA = defined(
  150,
  'Teknik sınır: ekleriyle birlikte bir yıllık beyanname bunun yarısını bulmaz.',
  '2026-01-01',
);

/** The printed lines of a declaration; a scan has none. Longer documents are something else. */
export const teblig49PdfSatirlari = (bytes: Uint8Array): Promise<PdfLines> =>
  readPdfLines(bytes, (pageCount) => {
    if (pageCount > TEBLIG49_AZAMI_SAYFA.value)
      throw new UnreadableFileError(
        `PDF ${pageCount} sayfa; beyanname için beklenen en çok ${TEBLIG49_AZAMI_SAYFA.value} sayfadır.`,
      );
  });
