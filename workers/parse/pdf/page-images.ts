import { dictionaryOf, indexObjects, numberAfter, type PdfObjects, streamBytes } from './objects.ts';
import { flateToPnm } from './raster.ts';

/** A scanned page as a picture that OCR reads. */
export interface PageImage {
  data: Uint8Array;
  format: 'jpeg' | 'pnm';
  width: number;
  height: number;
  objectNo: number;
}

export interface PageImages {
  /** In the order of the file. */
  images: PageImage[];
  /** What was left out and why, for the user. */
  skipped: string[];
}

export interface PageImageOptions {
  maxPages: number;
  /** Smaller pictures are logos, stamps and signatures. */
  minSide: number;
}

const MOST_REFERENCES = 3;

/** How many colours a pixel has; null for colour spaces that can't be read. */
export function componentsOf(dictionary: string, objects: PdfObjects, depth = 0): 1 | 3 | 4 | null {
  // A palette names the colour space of its entries, too.
  if (dictionary.includes('/Indexed')) return null;
  if (/\/(Device|Cal)Gray\b/.test(dictionary)) return 1;
  if (/\/(Device|Cal)RGB\b/.test(dictionary)) return 3;
  if (/\/DeviceCMYK\b/.test(dictionary)) return 4;
  const profile = dictionary.match(/\/ICCBased\s+(\d+)\s+\d+\s+R/)?.[1];
  if (profile) {
    const body = objects.get(Number(profile))?.body;
    const count = body === undefined ? null : numberAfter(dictionaryOf(body), '/N', objects);
    return count === 1 || count === 3 || count === 4 ? count : null;
  }
  const reference =
    dictionary.match(/\/ColorSpace\s+(\d+)\s+\d+\s+R/)?.[1] ?? dictionary.match(/^\s*(\d+)\s+\d+\s+R/)?.[1];
  const body = reference && objects.get(Number(reference))?.body;
  return body && depth < MOST_REFERENCES ? componentsOf(body, objects, depth + 1) : null;
}

/** Compressions of fax machines and archives, by what their filter is called. */
const UNKNOWN_COMPRESSIONS: readonly (readonly [filter: string, name: string])[] = [
  ['CCITTFax', 'CCITT faks'],
  ['JBIG2', 'JBIG2'],
  ['JPX', 'JPEG 2000'],
];

const isJpeg = (raw: Uint8Array) => raw[0] === 0xff && raw[1] === 0xd8;

type Picture = Pick<PageImage, 'data' | 'format'>;

/** The picture, or why there is none. */
function pictureOf(
  raw: Uint8Array | null,
  dictionary: string,
  size: { width: number; height: number },
  objects: PdfObjects,
): Picture | string {
  const filter = dictionary.match(/\/Filter\s*(\[[^\]]*\]|\/\w+)/)?.[1] ?? '';
  if (!raw) return 'görüntü verisi okunamadı.';
  const unknown = UNKNOWN_COMPRESSIONS.find(([name]) => filter.includes(name));
  if (unknown) return `${unknown[1]} sıkıştırması desteklenmiyor.`;
  const isFlate = filter.includes('FlateDecode');
  const isDct = filter.includes('DCTDecode');
  if (isDct && !isFlate)
    return isJpeg(raw) ? { data: new Uint8Array(raw), format: 'jpeg' } : 'görüntü verisi okunamadı.';
  if (filter && isFlate === isDct) return `${filter} görüntü biçimi desteklenmiyor.`;
  const components = componentsOf(dictionary, objects);
  if (!components) return 'renk uzayı desteklenmiyor.';
  const bitsPerComponent = numberAfter(dictionary, '/BitsPerComponent', objects) ?? 8;
  const file = flateToPnm(raw, dictionary, { ...size, bitsPerComponent, components }, objects, isFlate);
  return typeof file === 'string' ? `${file}.` : { data: file, format: 'pnm' };
}

/** Takes the page pictures out of a scanned PDF. */
export function extractPdfPageImages(bytes: Uint8Array, { maxPages, minSide }: PageImageOptions): PageImages {
  const text = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('latin1');
  const objects = indexObjects(text);
  const images: PageImage[] = [];
  const skipped: string[] = [];
  for (const object of objects.values()) {
    const dictionary = dictionaryOf(object.body);
    if (!/\/Subtype\s*\/Image\b/.test(dictionary) || /\/ImageMask\s+true\b/.test(dictionary)) continue;
    const width = numberAfter(dictionary, '/Width', objects) ?? 0;
    const height = numberAfter(dictionary, '/Height', objects) ?? 0;
    if (Math.min(width, height) < minSide) continue;
    if (images.length === maxPages) {
      skipped.push(`İlk ${maxPages} sayfadan sonraki görüntüler okunmadı.`);
      break;
    }
    const raw = streamBytes(bytes, text, object, numberAfter(dictionary, '/Length', objects));
    const picture = pictureOf(raw, dictionary, { width, height }, objects);
    if (typeof picture === 'string')
      skipped.push(`${images.length + skipped.length + 1}. görüntü: ${picture}`);
    else images.push({ ...picture, width, height, objectNo: object.no });
  }
  return { images, skipped };
}
