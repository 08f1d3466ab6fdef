// Each block is written below what the sheet holds.
import type { ImageSection, KeyValueSection, WarningSection } from '#shared/rapor/document.ts';
import { formatReportCell } from '#shared/rapor/print/cell-format.ts';
import { type ImageSize, PIXELS_PER_INCH, pictureSize } from '../layout/image-size.ts';
import { warningTitle } from '../layout/wording.ts';
import type { Sheet } from './book/sheet.ts';
import type { Look } from './book/styles.ts';
import { GRAY, NOTE_LOOK, valueCell, WRAPPED } from './cells.ts';
import { heightFor, LINE_HEIGHT } from './row-height.ts';

/** In characters. */
export const COVER_WIDTHS = [38, 28, 22, 22] as const;
/**
 * 72 points to the inch over 96 pixels to the inch.
 */
export const POINTS_PER_PIXEL = 0.75;
const PICTURE_ROOM: ImageSize = { width: 760, height: 900 };
/** Of the usual font: across the page, in a label's column and in the columns beside it. */
const LINE_CHARS = { page: 105, label: 38, value: 70 };

const WARNING_COLORS = { bilgi: 'FF1565C0', uyari: 'FFB26A00', kritik: 'FFC62828' } as const;

/** A text across the page. */
export function writeText(sheet: Sheet, text: string, look: Look = {}, leastHeight = 0): void {
  // The caller's look comes last, so it can replace the alignment at the top, as the band with a
  // logo does.
  const cell = { value: text, look: { ...WRAPPED, ...look }, span: COVER_WIDTHS.length };
  // Merged cells need their height given. 210 characters in one paragraph fill two lines of 105,
  // which makes 30 points at the usual size and 25 at size 9.
  sheet.addRow([cell], Math.max(leastHeight, heightFor(text, LINE_CHARS.page, look.size)));
}

export function writeTexts(sheet: Sheet, texts: readonly string[], look?: Look): void {
  for (const text of texts) writeText(sheet, text, look);
}

export function writeHeading(sheet: Sheet, heading: string | undefined, accent: string): void {
  if (heading) writeText(sheet, heading, { bold: true, size: 12, color: accent });
}

export function writeKeyValue(sheet: Sheet, section: KeyValueSection, accent: string): void {
  writeHeading(sheet, section.heading, accent);
  for (const item of section.items) {
    const shown = formatReportCell(item.value, item);
    // Values stand right beside their labels, so numbers are asked to the left here too. The text
    // formatted above serves both the cell and the height below.
    const value = valueCell(item.value, { ...item, align: 'left' }, shown);
    // The taller side decides: a label of 50 characters needs two lines of 38 and so 30 points,
    // even beside a short value.
    sheet.addRow(
      [
        { value: item.label, look: { ...WRAPPED, color: GRAY } },
        { ...value, span: COVER_WIDTHS.length - 1 },
      ],
      Math.max(heightFor(item.label, LINE_CHARS.label), heightFor(shown.text, LINE_CHARS.value)),
    );
  }
  sheet.skipRows();
}

export function writeWarning(sheet: Sheet, section: WarningSection): void {
  writeText(sheet, warningTitle(section), { bold: true, color: WARNING_COLORS[section.level] });
  writeTexts(
    sheet,
    section.messages.map((message) => `• ${message}`),
  );
  sheet.skipRows();
}

export function writeImage(sheet: Sheet, section: ImageSection, accent: string): void {
  writeHeading(sheet, section.heading, accent);
  const size = pictureSize(section, PIXELS_PER_INCH, PICTURE_ROOM);
  sheet.placePicture({ data: section.data, format: section.imageFormat, column: 0, size });
  // Skips the rows that the picture covers, so that the caption lands below it. A height of 400
  // pixels is 300 points, or 20 rows of 15; rounding up keeps a partly covered row free.
  sheet.skipRows(Math.ceil((size.height * POINTS_PER_PIXEL) / LINE_HEIGHT));
  if (section.caption) writeText(sheet, section.caption, NOTE_LOOK);
  sheet.skipRows();
}
