import type { ReportPreview } from '#shared/contracts/rapor/rapor.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { REPORT_PREVIEW_ROW_LIMIT } from '#shared/rapor/limits.ts';
import type { ReportRenderContext } from '#workers/report/render-context.ts';
import { renderPage } from '../pipeline/render.ts';
import { limitPreviewRows } from './preview-rows.ts';

/** The page that the HTML file would hold; its tables are cut unless `tam` asks for every row. */
export async function toPreview(
  whole: ReportDocument,
  rc: ReportRenderContext,
  tam: boolean,
): Promise<ReportPreview> {
  const limit = tam ? Number.POSITIVE_INFINITY : REPORT_PREVIEW_ROW_LIMIT;
  const { document, truncated, shownRows, totalRows } = limitPreviewRows(whole, limit);
  return {
    title: document.title,
    html: await renderPage(document, rc),
    kesildi: truncated,
    gosterilenSatir: shownRows,
    toplamSatir: totalRows,
  };
}
