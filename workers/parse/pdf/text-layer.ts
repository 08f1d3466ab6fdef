import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { ogelerdenSatirlar } from '#shared/beyanname/reading/page-lines.ts';
import { DAMAGED_MESSAGE, PASSWORD_MESSAGE, UnreadableFileError } from '../unreadable-file.ts';

/** Loaded when a PDF comes: it takes half a second. It runs in this thread and evaluates no code of the file. */
export async function pdfJsYukle() {
  // @ts-expect-error: this half has no types. It only makes itself known, so that the library starts no thread for it.
  await import('pdfjs-dist/legacy/build/pdf.worker.mjs');
  return import('pdfjs-dist/legacy/build/pdf.mjs');
}

/** Whatever the library stumbles over is in the file: it gets nothing else. */
const fileError = (cause: unknown) =>
  new UnreadableFileError(
    cause instanceof Error && cause.name === 'PasswordException' ? PASSWORD_MESSAGE : DAMAGED_MESSAGE,
    { cause },
  );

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
  const { getDocument } = await pdfJsYukle();
  // The library takes the bytes away from their owner.
  const loading = getDocument({ data: new Uint8Array(bytes), verbosity: 0 });
  try {
    const document = await loading.promise.catch((error) => Promise.reject(fileError(error)));
    refuse(document.numPages);
    const pages: Page[] = [];
    for (let pageNo = 1; pageNo <= document.numPages; pageNo++)
      pages.push(
        read(await textsOfPage(document, pageNo).catch((error) => Promise.reject(fileError(error)))),
      );
    return pages;
  } finally {
    await loading.destroy();
  }
}

async function textsOfPage(document: PDFDocumentProxy, pageNo: number): Promise<PageText[]> {
  const page = await document.getPage(pageNo);
  const { items } = await page.getTextContent();
  page.cleanup();
  return items.flatMap((item) => ('str' in item ? [item] : []));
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
