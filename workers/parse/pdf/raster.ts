import { constants, inflateSync } from 'node:zlib';
import { numberAfter, type PdfObjects } from './objects.ts';
import { unpredictPng } from './png-rows.ts';

/** A colour page of A3 at 600 dots per inch takes two thirds of it. */
const MOST_RASTER_BYTES = 300_000_000;
/** Some writers add a few bytes after the last row. */
const SPARE_BYTES = 65_536;

/** An image as its dictionary describes it. */
export interface ImageShape {
  width: number;
  height: number;
  bitsPerComponent: number;
  /** 1 gray, 3 red-green-blue, 4 cyan-magenta-yellow-black. */
  components: number;
}

/** An image file of the simplest kind, which every picture reader knows. */
export function pnm(
  magic: 'P4' | 'P5' | 'P6',
  width: number,
  height: number,
  raster: Uint8Array,
): Uint8Array {
  const head = `${magic}\n${width} ${height}\n${magic === 'P4' ? '' : '255\n'}`;
  return Buffer.concat([Buffer.from(head), raster]);
}

function inflated(raw: Uint8Array, mostBytes: number): Uint8Array | null {
  try {
    // Scanners often leave out the checksum at the end.
    return inflateSync(raw, { maxOutputLength: mostBytes, finishFlush: constants.Z_SYNC_FLUSH });
  } catch {
    return null;
  }
}

function rgbOfCmyk(raster: Uint8Array): Uint8Array {
  const rgb = new Uint8Array((raster.length / 4) * 3);
  for (let from = 0, to = 0; from < raster.length; from += 4) {
    const black = raster[from + 3] ?? 0;
    for (let ink = 0; ink < 3; ink++) rgb[to++] = 255 - Math.min(255, (raster[from + ink] ?? 0) + black);
  }
  return rgb;
}

/** The image as a file that OCR reads, or why it can't be one, in Turkish. */
export function flateToPnm(
  raw: Uint8Array,
  dictionary: string,
  { width, height, bitsPerComponent, components }: ImageShape,
  objects: PdfObjects,
  compressed: boolean,
): Uint8Array | string {
  const rowBytes = Math.ceil((width * components * bitsPerComponent) / 8);
  const size = rowBytes * height;
  if (size > MOST_RASTER_BYTES) return 'görüntü çok büyük';
  // Rows with a predictor begin with a byte that names it.
  const data = compressed ? inflated(raw, size + height + SPARE_BYTES) : raw;
  if (!data) return 'Flate sıkıştırması çözülemedi';

  const predictor = numberAfter(dictionary, '/Predictor', objects) ?? 1;
  if (predictor !== 1 && predictor < 10) return 'TIFF öngörücülü görüntü desteklenmiyor';
  const pixelBytes = Math.max(1, Math.ceil((components * bitsPerComponent) / 8));
  const whole = predictor === 1 ? data : unpredictPng(data, rowBytes, pixelBytes);
  if (!whole) return 'PNG öngörücüsü çözülemedi';
  if (whole.length < size) return 'görüntü verisi eksik';

  const raster = whole.subarray(0, size);
  const complement = () => raster.map((byte) => 255 - byte);
  const inverted = /\/Decode\s*\[\s*1(\.0*)?\s+0(\.0*)?\s*\]/.test(dictionary);
  // In a bitmap file 1 is black, in a PDF white.
  if (bitsPerComponent === 1 && components === 1)
    return pnm('P4', width, height, inverted ? raster : complement());
  if (bitsPerComponent !== 8) return `${bitsPerComponent} bitlik renk derinliği desteklenmiyor`;
  if (components === 1) return pnm('P5', width, height, inverted ? complement() : raster);
  if (components === 3) return pnm('P6', width, height, raster);
  if (components === 4) return pnm('P6', width, height, rgbOfCmyk(raster));
  return 'renk uzayı desteklenmiyor';
}
