import type { ReportDocument } from '#shared/rapor/document.ts';
import type { ReportFormat } from '#shared/rapor/formats.ts';
import type { ReportRenderContext } from './render-context.ts';

export const writePage = async (document: ReportDocument, rc: ReportRenderContext): Promise<string> =>
  (await import('./html/build-html.ts')).buildHtml(document, rc);

/** The bytes of the report's file. A writer is loaded, with its library, when its format is first asked for. */
export async function writeReport(
  document: ReportDocument,
  format: ReportFormat,
  rc: ReportRenderContext,
): Promise<Buffer> {
  switch (format) {
    case 'pdf':
      return (await import('./pdf/render-pdf.ts')).renderPdf(document, rc);
    case 'docx':
      return (await import('./docx/render-docx.ts')).renderDocx(document, rc);
    case 'xlsx':
      return (await import('./xlsx/render-xlsx.ts')).renderXlsx(document, rc);
    case 'html':
      return Buffer.from(await writePage(document, rc), 'utf8');
  }
}
