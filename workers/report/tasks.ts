import type { ReportFormat } from '#shared/rapor/formats.ts';
import type { Tasks } from '../serve-task.ts';
import { type PackedDocument, unpackDocument } from './packed-document.ts';
import type { ReportRenderContext } from './render-context.ts';
import { writeReport } from './write-report.ts';

export interface WriteInput {
  document: PackedDocument;
  format: ReportFormat;
  rc: ReportRenderContext;
}

export const reportTasks = {
  write: ({ document, format, rc }: WriteInput): Promise<Uint8Array> =>
    writeReport(unpackDocument(document), format, rc),
} satisfies Tasks;
