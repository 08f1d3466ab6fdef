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
  data: unknown;
  width: number;
  height: number;
  /** One colour through a stencil: some copiers lay the text so over a coarse picture of the paper. */
  isMask: boolean;
  placement: Placement;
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

/** The pictures of a page that are large enough. */
async function shownOn(page: PDFPageProxy, { minSide, ofAllKinds }: PageImageOptions): Promise<Shown[]> {
  const { OPS, Util } = await pdfJsYukle();
  const { fnArray, argsArray } = await page.getOperatorList();
  const shown: Shown[] = [];
  const outer: Placement[] = [];
  let placement: Placement = page.getViewport({ scale: 1 }).transform;
  const add = (data: unknown, width: unknown, height: unknown, isMask: boolean) => {
    if (typeof width === 'number' && typeof height === 'number' && Math.min(width, height) >= minSide)
      shown.push({ data, width, height, isMask, placement });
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
  const { document, close } = await openPdf(bytes);
  try {
    for (let pageNo = 1; pageNo <= document.numPages; pageNo++) {
      const page = await document.getPage(pageNo);
      for (const { data, placement } of await shownOn(page, options)) {
        if (images.length === maxPages) {
          skipped.push(`İlk ${maxPages} sayfadan sonraki görüntüler okunmadı.`);
          return { images, skipped };
        }
        const picture = await decoded(page, data);
        const image = picture && pageImage(picture, placement);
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
  return { images, skipped };
}
