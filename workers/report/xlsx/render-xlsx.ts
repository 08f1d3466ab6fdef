import type { ReportDocument, TableSection } from '#shared/rapor/document.ts';
import { sheetName } from '#shared/rapor/print/sheet-name.ts';
import { resolveStyle } from '../layout/style.ts';
import type { ReportRenderContext } from '../render-context.ts';
import { writeCover } from './cover.ts';
import { writeFormulaSheet } from './formula-sheet.ts';
import { nameSubject } from './page-setup.ts';
import { type TableSheetInfo, writeTableSheet } from './table-sheet.ts';

/** Excel keeps this name for its list of changes. */
const RESERVED_SHEET_NAME = 'history';

const loadExcel = async () => (await import('exceljs')).default;

export async function renderXlsx(document: ReportDocument, rc: ReportRenderContext): Promise<Buffer> {
  const { Workbook } = await loadExcel();
  const { headerName } = resolveStyle(rc.brand, rc.layout);
  const workbook = new Workbook();
  workbook.creator = headerName;
  workbook.company = headerName;
  workbook.lastModifiedBy = rc.generatedBy;
  workbook.created = rc.generatedAt;
  workbook.modified = rc.generatedAt;
  workbook.title = document.title;
  workbook.subject = document.code;

  const used = new Set([RESERVED_SHEET_NAME]);
  const cover = workbook.addWorksheet(sheetName('Rapor', used));
  const tables: TableSheetInfo[] = [];
  for (const section of document.sections) {
    if (section.type !== 'table') continue;
    const heading = section.heading || `Tablo ${tables.length + 1}`;
    // The library quotes a name for the rows that repeat in print without doubling its apostrophes, which spoils the file.
    const wished = (section.sheetName || heading).replaceAll("'", '’');
    tables.push(writeTableSheet(workbook, section, sheetName(wished, used), heading, rc));
  }
  const bySection = new Map<TableSection, TableSheetInfo>(tables.map((table) => [table.section, table]));
  writeCover(workbook, cover, document, bySection, rc);
  if (rc.excelFormulas) writeFormulaSheet(workbook, tables, sheetName('Hesap', used), rc);
  for (const sheet of workbook.worksheets) nameSubject(sheet, document);
  return Buffer.from(await workbook.xlsx.writeBuffer());
}
