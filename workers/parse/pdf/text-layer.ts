import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import type { PrintedWord } from '#shared/belge/taninma/printed-table.ts';
import { ogelerdenSatirlar } from '#shared/beyanname/reading/page-lines.ts';
import { hasTurkishLetters, hasWesternLetters, westernAsTurkish } from '#shared/text/western-letters.ts';
import { DAMAGED_MESSAGE, PASSWORD_MESSAGE, UnreadableFileError } from '../unreadable-file.ts';

/** Loaded when a PDF comes: it takes half a second. It runs in this thread and evaluates no code of the file. */
export async function pdfJsYukle() {
  // @ts-expect-error: this half has no types. It only makes itself known, so that the library starts no thread for it.
  await import('pdfjs-dist/legacy/build/pdf.worker.mjs');
  return import('pdfjs-dist/legacy/build/pdf.mjs');
}

/** Whatever the library stumbles over is in the file: it gets nothing else. */
export const fileError = (cause: unknown) =>
  new UnreadableFileError(
    cause instanceof Error && cause.name === 'PasswordException' ? PASSWORD_MESSAGE : DAMAGED_MESSAGE,
    { cause },
  );

/** Where the build takes the decoders of fax and archive pictures from; the program finds them beside its code. */
export const packagedDecodersDir = (): string =>
  join(dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json')), 'wasm');
const decodersDir = (): string =>
  import.meta.filename.endsWith('.ts') ? packagedDecodersDir() : join(import.meta.dirname, 'wasm');

/** A colour page of A3 at 600 dots per inch is smaller. */
const MOST_PIXELS = 100_000_000;

export async function openPdf(
  bytes: Uint8Array,
): Promise<{ document: PDFDocumentProxy; close(): Promise<void> }> {
  const { getDocument } = await pdfJsYukle();
  const loading = getDocument({
    // The library takes the bytes away from their owner.
    data: new Uint8Array(bytes),
    verbosity: 0,
    wasmUrl: `${decodersDir()}/`,
    maxImageSize: MOST_PIXELS,
  });
  const close = () => loading.destroy();
  try {
    return { document: await loading.promise, close };
  } catch (error) {
    await close();
    throw fileError(error);
  }
}

type PageText = Extract<
  Awaited<ReturnType<PDFPageProxy['getTextContent']>>['items'][number],
  { str: string }
>;

/** What `read` makes of the texts of each page; `refuse` may turn a document down by its page count. */
export async function readPdfPages<Page>(
  bytes: Uint8Array,
  read: (texts: PageText[]) => Page,
  refuse: (pageCount: number) => void = () => {},
): Promise<Page[]> {
  const { document, close } = await openPdf(bytes);
  try {
    refuse(document.numPages);
    const pages: Page[] = [];
    for (let pageNo = 1; pageNo <= document.numPages; pageNo++)
      pages.push(
        read(await textsOfPage(document, pageNo).catch((error) => Promise.reject(fileError(error)))),
      );
    return pages;
  } finally {
    await close();
  }
}

async function textsOfPage(document: PDFDocumentProxy, pageNo: number): Promise<PageText[]> {
  const page = await document.getPage(pageNo);
  const { items } = await page.getTextContent();
  page.cleanup();
  return inTurkish(items.flatMap((item) => ('str' in item ? [item] : [])));
}

/** Each font of a page names its letters for itself. */
function inTurkish(texts: PageText[]): PageText[] {
  if (!texts.some(({ str }) => hasWesternLetters(str))) return texts;
  const turkishFonts = new Set(
    texts.flatMap(({ str, fontName }) => (hasTurkishLetters(str) ? fontName : [])),
  );
  return texts.map((text) =>
    turkishFonts.has(text.fontName) ? text : { ...text, str: westernAsTurkish(text.str) },
  );
}

export interface PdfLines {
  satirlar: string[];
  sayfaSayisi: number;
}

/** The printed lines of all pages. */
export async function readPdfLines(
  bytes: Uint8Array,
  refuse?: (pageCount: number) => void,
): Promise<PdfLines> {
  const pages = await readPdfPages(bytes, ogelerdenSatirlar, refuse);
  return { satirlar: pages.flat(), sayfaSayisi: pages.length };
}

/** The text layer, line by line; empty for a scan. */
export const extractPdfText = async (bytes: Uint8Array): Promise<string> =>
  (await readPdfLines(bytes)).satirlar.join('\n');

const wordsOf = (texts: readonly PageText[]): PrintedWord[] =>
  texts.flatMap(({ str: text, width, transform: [, , slant = 0, upright = 0, left = 0, height = 0] }) =>
    text.trim() ? [{ text, left, right: left + width, height, size: Math.hypot(slant, upright) }] : [],
  );

export interface PdfText {
  text: string;
  /** Each page's words and their places. */
  words: PrintedWord[][];
}

export async function readPdfText(bytes: Uint8Array): Promise<PdfText> {
  const pages = await readPdfPages(bytes, (texts) => ({
    lines: ogelerdenSatirlar(texts),
    words: wordsOf(texts),
  }));
  return { text: pages.flatMap(({ lines }) => lines).join('\n'), words: pages.map(({ words }) => words) };
}
