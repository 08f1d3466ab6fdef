import type { Workbook, Worksheet } from 'exceljs';
import type { ReportDocument, ReportSection, TableSection } from '#shared/rapor/document.ts';
import { collectFootnotes } from '#shared/rapor/print/footnotes.ts';
import { formatInteger } from '#shared/text/display.ts';
import { fitInto, LOGO_BOX, readImageSize } from '../layout/image-size.ts';
import { type ReportStyle, resolveStyle, shownLogo } from '../layout/style.ts';
import {
  disclaimerOf,
  FOOTNOTES_HEADING,
  metaLine,
  printableLines,
  SIGNATURE_DATE,
  SIGNATURE_HEADING,
  SIGNATURE_LINE,
  signatureColumns,
  titleLines,
} from '../layout/wording.ts';
import type { ReportRenderContext } from '../render-context.ts';
import { argb, font, GRAY, LINE_HEIGHT } from './cells.ts';
import {
  COVER_WIDTHS,
  POINTS_PER_PIXEL,
  placePicture,
  writeHeading,
  writeImage,
  writeKeyValue,
  writeText,
  writeTexts,
  writeWarning,
} from './cover-blocks.ts';
import { applyPageSetup } from './page-setup.ts';
import type { TableSheetInfo } from './table-sheet.ts';

const SMALL_PRINT = { size: 9, color: { argb: GRAY } };
const PIXELS_PER_INDENT = 9;

function writeBand(workbook: Workbook, sheet: Worksheet, style: ReportStyle): number {
  const color = { argb: argb(style.accent) };
  const next = writeText(sheet, 1, style.headerName, { bold: true, size: 15, color });
  const band = sheet.getCell(1, 1);
  band.border = { bottom: { style: 'medium', color } };
  const logo = shownLogo(style);
  if (!logo) return next;
  const size = fitInto(readImageSize(logo.data, logo.format), LOGO_BOX.width, LOGO_BOX.height);
  const onRight = style.logoPosition === 'sag';
  placePicture(workbook, sheet, logo, { column: onRight ? COVER_WIDTHS.length : 1, row: 1, size });
  const indent = onRight ? 0 : Math.ceil(size.width / PIXELS_PER_INDENT) + 1;
  band.alignment = { horizontal: 'left', vertical: 'middle', wrapText: true, indent };
  sheet.getRow(1).height = Math.max(sheet.getRow(1).height, size.height * POINTS_PER_PIXEL + 6);
  return next;
}

/** One signer to a row: the cover's columns aren't equally wide. */
function writeSignatures(sheet: Worksheet, firstRow: number, rc: ReportRenderContext): number {
  const columns = signatureColumns(rc);
  if (!columns) return firstRow;
  let row = writeText(sheet, firstRow, SIGNATURE_HEADING, { bold: true });
  for (const { role, name } of columns) {
    sheet.mergeCells(row, 3, row, COVER_WIDTHS.length);
    const texts = [`${role}\nAd soyad: ${name ?? SIGNATURE_LINE}`, SIGNATURE_DATE, `İmza: ${SIGNATURE_LINE}`];
    for (const [index, text] of texts.entries()) {
      const cell = sheet.getCell(row, index + 1);
      cell.value = text;
      cell.font = font({ size: 10 });
      cell.alignment = { vertical: 'bottom', wrapText: true };
    }
    sheet.getRow(row++).height = 3 * LINE_HEIGHT;
  }
  return row + 1;
}

/** Everything but the tables, in the report's order; where a table stands, the cover names its sheet. */
export function writeCover(
  workbook: Workbook,
  sheet: Worksheet,
  document: ReportDocument,
  tables: ReadonlyMap<TableSection, TableSheetInfo>,
  rc: ReportRenderContext,
): void {
  const style = resolveStyle(rc.brand, rc.layout);
  const accent = argb(style.accent);
  for (const [index, width] of COVER_WIDTHS.entries()) sheet.getColumn(index + 1).width = width;
  sheet.views = [{ showGridLines: false }];
  applyPageSetup(sheet, false, rc);

  function writeSection(row: number, section: ReportSection): number {
    switch (section.type) {
      case 'keyValue':
        return writeKeyValue(sheet, section, row, accent);
      case 'warning':
        return writeWarning(sheet, section, row);
      case 'image':
        return writeImage(workbook, sheet, section, row, accent);
      case 'paragraph':
        return (
          writeTexts(sheet, writeHeading(sheet, row, section.heading, accent), printableLines(section.text)) +
          1
        );
      case 'table': {
        const reference = `Tablo "${tables.get(section)?.sheetName}" sayfasındadır (${formatInteger(section.rows.length)} satır).`;
        return writeText(sheet, writeHeading(sheet, row, section.heading, accent), reference) + 1;
      }
    }
  }

  let row = writeText(sheet, writeBand(workbook, sheet, style) + 1, document.title, { bold: true, size: 17 });
  if (document.subtitle) row = writeText(sheet, row, document.subtitle, { color: { argb: GRAY } });
  const meta = metaLine(document, rc);
  if (meta) row = writeText(sheet, row, meta, SMALL_PRINT);
  row++;
  const items = titleLines(document).flat();
  if (items.length) row = writeKeyValue(sheet, { type: 'keyValue', items }, row, accent);
  row = document.sections.reduce(writeSection, row);

  const notes = collectFootnotes(document);
  if (notes.length)
    row = writeTexts(sheet, writeText(sheet, row, FOOTNOTES_HEADING, { bold: true }), notes, SMALL_PRINT) + 1;
  row = writeSignatures(sheet, row, rc);
  if (style.footerText) row = writeText(sheet, row, style.footerText, { size: 9 });
  writeText(sheet, row, disclaimerOf(document), SMALL_PRINT);
}
