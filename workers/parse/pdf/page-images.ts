import type { PDFPageProxy } from 'pdfjs-dist';
import { type DecodedImage, type PageImage, type Placement, pageImage } from './gray-image.ts';
import { fileError, openPdf, pdfJsYukle } from './text-layer.ts';

export interface PageImages {
  /** In the order of the pages. */
  images: PageImage[];
  /** What was left out and why, for the user. */
  skipped: string[];
}

export interface PageImageOptions {
  maxPages: number;
  /** Smaller pictures are logos, stamps and signatures. */
  minSide: number;
  /** Else of stencils and pictures only those that cover more of a page. */
  ofAllKinds?: boolean;
}

/** A picture where the page shows it; its data comes by its name, or lies within the page's own instructions. */
interface Shown {
  /** One or, where the scanner cut the page into strips, all of them from the top down. */
  strips: unknown[];
  width: number;
  height: number;
  /** One colour through a stencil: some copiers lay the text so over a coarse picture of the paper. */
  isMask: boolean;
  placement: Placement;
}

/** Points that may lie between two strips: places are rounded. */
const STRIP_GAP = 1;

/** Both as one picture, where the lower goes on exactly below the upper. */
function joined(upper: Shown, lower: Shown): Shown | null {
  if (upper.width !== lower.width || upper.isMask !== lower.isMask) return null;
  const [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0] = upper.placement;
  const [a2 = 0, b2 = 0, c2 = 0, d2 = 0, e2 = 0, f2 = 0] = lower.placement;
  const gaps = [a2 - a, b2 - b, e2 + c2 - e, f2 + d2 - f];
  if (gaps.some((gap) => Math.abs(gap) > STRIP_GAP)) return null;
  return {
    ...upper,
    strips: [...upper.strips, ...lower.strips],
    height: upper.height + lower.height,
    placement: [a, b, c + c2, d + d2, e2, f2],
  };
}

const areaOf = (shown: readonly Shown[]): number =>
  shown.reduce((sum, { width, height }) => sum + width * height, 0);

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

const isImage = (value: unknown): value is DecodedImage =>
  isRecord(value) &&
  typeof value.width === 'number' &&
  typeof value.height === 'number' &&
  (value.data instanceof Uint8Array || value.data instanceof Uint8ClampedArray);

/** The pictures of a page that are large enough, those in strips as a whole. */
async function shownOn(page: PDFPageProxy, { minSide, ofAllKinds }: PageImageOptions): Promise<Shown[]> {
  const { OPS, Util } = await pdfJsYukle();
  const { fnArray, argsArray } = await page.getOperatorList();
  const all: Shown[] = [];
  const outer: Placement[] = [];
  let placement: Placement = page.getViewport({ scale: 1 }).transform;
  const add = (data: unknown, width: unknown, height: unknown, isMask: boolean) => {
    if (typeof width !== 'number' || typeof height !== 'number') return;
    const next = { strips: [data], width, height, isMask, placement };
    const last = all.at(-1);
    const whole = last && (joined(last, next) ?? joined(next, last));
    if (whole) all.pop();
    all.push(whole ?? next);
  };
  for (const [index, operator] of fnArray.entries()) {
    const args: unknown = argsArray[index];
    const [first, second, third]: unknown[] = Array.isArray(args) ? args : [];
    if (operator === OPS.save || operator === OPS.paintFormXObjectBegin) outer.push(placement);
    if (operator === OPS.restore || operator === OPS.paintFormXObjectEnd)
      placement = outer.pop() ?? placement;
    else if (operator === OPS.transform) placement = Util.transform([...placement], numbersOf(args));
    else if (operator === OPS.paintFormXObjectBegin && first)
      placement = Util.transform([...placement], numbersOf(first));
    else if (operator === OPS.paintImageXObject) add(first, second, third, false);
    else if (operator === OPS.paintInlineImageXObject && isRecord(first))
      add(first, first.width, first.height, false);
    else if (operator === OPS.paintImageMaskXObject && isRecord(first))
      add(typeof first.data === 'string' ? first.data : first, first.width, first.height, true);
  }
  const shown = all.filter(({ width, height }) => Math.min(width, height) >= minSide);
  if (ofAllKinds) return shown;
  const masks = shown.filter(({ isMask }) => isMask);
  const pictures = shown.filter(({ isMask }) => !isMask);
  return areaOf(masks) >= areaOf(pictures) ? masks : pictures;
}

const numbersOf = (values: unknown): number[] =>
  Array.isArray(values)
    ? values.map(Number)
    : values instanceof Float32Array
      ? [...values]
      : [1, 0, 0, 1, 0, 0];

/** What a page's picture decodes to; nothing when it can't be. */
async function decoded({ commonObjs, objs }: PDFPageProxy, data: unknown): Promise<DecodedImage | null> {
  const image: unknown =
    typeof data === 'string'
      ? await new Promise((resolve) =>
          (data.startsWith('g_') ? commonObjs : objs).get(data, resolve, () => resolve(null)),
        )
      : data;
  return isImage(image) ? image : null;
}

/** Takes the page pictures out of a scanned PDF. */
export async function extractPdfPageImages(
  bytes: Uint8Array,
  options: PageImageOptions,
): Promise<PageImages> {
  const { maxPages } = options;
  const images: PageImage[] = [];
  const skipped: string[] = [];
  const without: number[] = [];
  const { document, close } = await openPdf(bytes);
  try {
    for (let pageNo = 1; pageNo <= document.numPages; pageNo++) {
      const page = await document.getPage(pageNo);
      const shown = await shownOn(page, options);
      if (!shown.length) without.push(pageNo);
      for (const { strips, placement } of shown) {
        if (images.length === maxPages) {
          skipped.push(`İlk ${maxPages} sayfadan sonraki görüntüler okunmadı.`);
          return { images, skipped: [...skipped, ...unreadPages(without)] };
        }
        const image = pageImage(await Promise.all(strips.map((data) => decoded(page, data))), placement);
        if (image) images.push(image);
        else skipped.push(`${images.length + skipped.length + 1}. görüntü: görüntü verisi okunamadı.`);
      }
      page.cleanup();
    }
  } catch (error) {
    skipped.push(fileError(error).message);
  } finally {
    await close();
  }
  return { images, skipped: images.length ? [...skipped, ...unreadPages(without)] : skipped };
}

/** Such a page is blank, damaged or the only one with a text of its own: the user must know that it is missing. */
const unreadPages = (pages: readonly number[]): string[] =>
  pages.length ? [`Taranmış görüntüsü bulunmayan sayfalar okunmadı: ${pages.join(', ')}.`] : [];
