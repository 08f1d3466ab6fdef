/*
 * Writes the cover of the workbook from top to bottom: the band with name and logo, the title and
 * its facts, the sections, and last the footnotes, signatures and small print. The helpers append
 * to one sheet that writeCover adds, so the order of calls is the order on the page. Tables have
 * their own sheets and appear here as a sentence with the sheet's name, which is why those names
 * must be settled before.
 */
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
import type { Book } from './book/book.ts';
import type { Sheet } from './book/sheet.ts';
import type { Look } from './book/styles.ts';
import { argb, GRAY } from './cells.ts';
import {
  COVER_WIDTHS,
  POINTS_PER_PIXEL,
  writeHeading,
  writeImage,
  writeKeyValue,
  writeText,
  writeTexts,
  writeWarning,
} from './cover-blocks.ts';
import { pageEdges } from './page-setup.ts';
import { LINE_HEIGHT } from './row-height.ts';
import type { NamedTable } from './table-sheet.ts';

const SMALL_PRINT: Look = { size: 9, color: GRAY };
/**
 * An estimate of how far one step of indentation moves a text; it turns a logo's width into steps.
 */
const PIXELS_PER_INDENT = 9;

function writeBand(sheet: Sheet, style: ReportStyle): void {
  const color = argb(style.accent);
  const look: Look = { bold: true, size: 15, color, line: { side: 'bottom', style: 'medium', color } };
  const logo = shownLogo(style);
  if (!logo) {
    writeText(sheet, style.headerName, look);
    return;
  }
  const size = fitInto(readImageSize(logo.data, logo.format), LOGO_BOX.width, LOGO_BOX.height);
  const onRight = style.logoPosition === 'sag';
  sheet.placePicture({ ...logo, column: onRight ? COVER_WIDTHS.length - 1 : 0, size });
  // A logo on the left lies over the start of the row, so the name moves past it: at 100 pixels
  // wide, 100 / 9 rounds up to 12, and one more step makes a gap. On the right it lies over the
  // last column and the name can stay.
  const indent = onRight ? 0 : Math.ceil(size.width / PIXELS_PER_INDENT) + 1;
  const beside: Look = { ...look, horizontal: 'left', vertical: 'center', indent };
  // The row has to hold the logo as well as the name: 40 pixels are 30 points, and 6 more leave
  // some air. A name that wraps to more than that still gets its full height.
  writeText(sheet, style.headerName, beside, size.height * POINTS_PER_PIXEL + 6);
}

/** One signer to a row: the cover's columns aren't equally wide. */
function writeSignatures(sheet: Sheet, rc: ReportRenderContext): void {
  const columns = signatureColumns(rc);
  if (!columns) return;
  writeText(sheet, SIGNATURE_HEADING, { bold: true });
  const look: Look = { size: 10, vertical: 'bottom', wrap: true };
  // Three lines of height with the texts at the bottom leave room to sign above them. The third
  // cell spans the two columns that remain of the four.
  for (const { role, name } of columns)
    sheet.addRow(
      [
        { value: `${role}\nAd soyad: ${name ?? SIGNATURE_LINE}`, look },
        { value: SIGNATURE_DATE, look },
        { value: `İmza: ${SIGNATURE_LINE}`, look, span: COVER_WIDTHS.length - 2 },
      ],
      3 * LINE_HEIGHT,
    );
  sheet.skipRows();
}

/** Everything but the tables, in the report's order; where a table stands, the cover names its sheet. */
export function writeCover(
  book: Book,
  name: string,
  document: ReportDocument,
  tables: readonly NamedTable[],
  rc: ReportRenderContext,
): void {
  const style = resolveStyle(rc.brand, rc.layout);
  const accent = argb(style.accent);
  const sheet = book.addSheet({
    name,
    widths: COVER_WIDTHS,
    hasHead: false,
    landscape: false,
    ...pageEdges(document, rc),
  });

  function writeSection(section: ReportSection): void {
    if (section.type === 'keyValue') writeKeyValue(sheet, section, accent);
    else if (section.type === 'warning') writeWarning(sheet, section);
    else if (section.type === 'image') writeImage(sheet, section, accent);
    else {
      // Tables and plain texts share this branch; a table brings just the one sentence from
      // placeOf.
      writeHeading(sheet, section.heading, accent);
      writeTexts(sheet, section.type === 'table' ? [placeOf(section)] : printableLines(section.text));
      sheet.skipRows();
    }
  }

  function placeOf(section: TableSection): string {
    // Compared by identity, because two tables may have the same heading. The list must therefore
    // hold the very section objects of this document; an equal copy wouldn't match.
    const table = tables.find((named) => named.section === section);
    return `Tablo "${table?.sheetName}" sayfasındadır (${formatInteger(section.rows.length)} satır).`;
  }

  writeBand(sheet, style);
  sheet.skipRows();
  writeText(sheet, document.title, { bold: true, size: 17 });
  if (document.subtitle) writeText(sheet, document.subtitle, { color: GRAY });
  const meta = metaLine(document, rc);
  if (meta) writeText(sheet, meta, SMALL_PRINT);
  sheet.skipRows();
  // The nested lines are flattened, since the cover gives every item a row of its own. Without
  // items the block is left out, along with its blank row.
  const items = titleLines(document).flat();
  if (items.length) writeKeyValue(sheet, { type: 'keyValue', items }, accent);
  for (const section of document.sections) writeSection(section);

  const notes = collectFootnotes(document);
  if (notes.length) {
    writeText(sheet, FOOTNOTES_HEADING, { bold: true });
    writeTexts(sheet, notes, SMALL_PRINT);
    sheet.skipRows();
  }
  writeSignatures(sheet, rc);
  if (style.footerText) writeText(sheet, style.footerText, { size: 9 });
  writeText(sheet, disclaimerOf(document), SMALL_PRINT);
}
