/*
 * Defines the report tasks: each unpacks the document and passes it with the render context to a
 * writer. One gives the file's bytes, the other the page's text in pieces, which joined in order
 * give it back.
 */
import type { ReportFormat } from '#shared/rapor/formats.ts';
import type { Tasks } from '../serve-task.ts';
import { type PackedDocument, unpackDocument } from './packed-document.ts';
import type { ReportRenderContext } from './render-context.ts';
import { writePage, writeReport } from './write-report.ts';

interface PageInput {
  document: PackedDocument;
  rc: ReportRenderContext;
}

interface WriteInput extends PageInput {
  format: ReportFormat;
}

export interface ReportTaskInputs {
  write: WriteInput;
  page: PageInput;
}

/**
 * A page of 4,500 characters comes as 2,000, 2,000 and 500. The pattern counts code points, so no
 * surrogate pair is split, and takes in line breaks; an empty page gives an empty list.
 */
export const reportTasks = {
  write: ({ document, format, rc }: WriteInput): Promise<Uint8Array> =>
    writeReport(unpackDocument(document), format, rc),
  /** In pieces so short that the main process takes hundreds of them within a frame. */
  page: async ({ document, rc }: PageInput): Promise<string[]> =>
    (await writePage(unpackDocument(document), rc)).match(/.{1,2000}/gsu) ?? [],
} satisfies Tasks;
