/*
 * Renders a report as a workbook: a cover, a sheet for each table and, on request, a sheet of
 * formulas. The table sheets are named before anything is written, because the cover and the
 * formulas refer to them by these names.
 */
import type { ReportDocument } from '#shared/rapor/document.ts';
import { sheetName } from '#shared/rapor/print/sheet-name.ts';
import { resolveStyle } from '../layout/style.ts';
import type { ReportRenderContext } from '../render-context.ts';
import { Book } from './book/book.ts';
import { writeCover } from './cover.ts';
import { writeFormulaSheet } from './formula-sheet.ts';
import { type NamedTable, writeTableSheet } from './table-sheet.ts';

/** Excel keeps this name for its list of changes. */
const RESERVED_SHEET_NAME = 'history';

export function renderXlsx(document: ReportDocument, rc: ReportRenderContext): Buffer {
  // One set goes to every call of sheetName, so the cover, the tables and the formula sheet are
  // all named against the same taken names.
  const used = new Set([RESERVED_SHEET_NAME]);
  const coverName = sheetName('Rapor', used);
  const tables: NamedTable[] = document.sections
    .filter((section) => section.type === 'table')
    .map((section, index) => {
      // Counts tables, not sections: the second table is "Tablo 2" even when it is the fifth
      // section.
      const heading = section.heading || `Tablo ${index + 1}`;
      return { section, heading, sheetName: sheetName(section.sheetName || heading, used) };
    });

  const book = new Book();
  writeCover(book, coverName, document, tables, rc);
  for (const table of tables) writeTableSheet(book, table, document, rc);
  if (rc.excelFormulas) writeFormulaSheet(book, sheetName('Hesap', used), document, tables, rc);
  return book.end({
    title: document.title,
    subject: document.code,
    firm: resolveStyle(rc.brand, rc.layout).headerName,
    user: rc.generatedBy,
    written: rc.generatedAt,
  });
}
