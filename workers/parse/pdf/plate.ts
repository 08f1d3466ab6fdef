import { plateText } from '#shared/belge/vergi/plate-columns.ts';
import { barcodeIn } from './barcode.ts';
import { extractPdfPageImages } from './page-images.ts';
import { readPdfText } from './text-layer.ts';

export interface PlatePdf {
  /** Label by label; empty for a scan. */
  text: string;
  /** What the bar codes of its pictures say: a company's tax number is printed in no other way. */
  barcodes: string[];
}

/** Of a plate's pictures, the bar code among them; smaller ones are no wider than a line of text is high. */
const LEAST_SIDE = 20;
const MOST_PICTURES = 20;

export async function readPlatePdf(bytes: Uint8Array): Promise<PlatePdf> {
  const { text, words } = await readPdfText(bytes);
  const columns = words.map(plateText);
  const limits = { maxPages: MOST_PICTURES, minSide: LEAST_SIDE, ofAllKinds: true };
  const { images } = await extractPdfPageImages(bytes, limits);
  return {
    text: columns.some(Boolean) ? columns.filter(Boolean).join('\n') : text,
    barcodes: images.flatMap((image) => barcodeIn(image) ?? []),
  };
}
