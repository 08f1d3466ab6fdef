/*
 * Shortens a report document by keeping the first rows of its tables, and counts shown against
 * total rows along the way. The input isn't changed: cut tables and the document around them are
 * shallow copies.
 */
import type { ReportDocument } from '#shared/rapor/document.ts';
import { formatInteger } from '#shared/text/display.ts';

export interface PreviewRows {
  document: ReportDocument;
  truncated: boolean;
  shownRows: number;
  totalRows: number;
}

/** Cuts every table to its first rows and says so; the totals stay those of the whole table. */
export function limitPreviewRows(document: ReportDocument, limit: number): PreviewRows {
  let shownRows = 0;
  let totalRows = 0;
  const sections = document.sections.map((section) => {
    if (section.type !== 'table') return section;
    totalRows += section.rows.length;
    shownRows += Math.min(section.rows.length, limit);
    return section.rows.length > limit ? { ...section, rows: section.rows.slice(0, limit) } : section;
  });
  // Equal sums mean that no table was cut, as each adds at most its own length. An infinite limit
  // also ends here, so the footnote never has to print it.
  if (shownRows === totalRows) return { document, truncated: false, shownRows, totalRows };
  const footnotes = [
    ...(document.footnotes ?? []),
    `Ön izlemede her tablodan ilk ${formatInteger(limit)} satır gösterilir; kaydedilen dosya tablonun tamamını içerir. Toplamlar tablonun tamamını kapsar.`,
  ];
  return { document: { ...document, sections, footnotes }, truncated: true, shownRows, totalRows };
}
