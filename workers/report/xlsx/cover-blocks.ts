// Each block is written from the row it is given and answers with the next free one.
import type { Font, Workbook, Worksheet } from 'exceljs';
import type { ImageSection, KeyValueSection, WarningSection } from '#shared/rapor/document.ts';
import { formatReportCell } from '#shared/rapor/print/cell-format.ts';
import { type ImageSize, PIXELS_PER_INCH, pictureSize } from '../layout/image-size.ts';
import { printableLines, warningTitle } from '../layout/wording.ts';
import { cellText, font, GRAY, LINE_HEIGHT, MAX_ROW_HEIGHT, NOTE_FONT, writeValueCell } from './cells.ts';

/** In characters. */
export const COVER_WIDTHS = [38, 28, 22, 22] as const;
export const POINTS_PER_PIXEL = 0.75;
const PICTURE_ROOM: ImageSize = { width: 760, height: 900 };
/** Of the usual font: across the page, in a label's column and in the columns beside it. */
const LINE_CHARS = { page: 105, label: 38, value: 70 };
const USUAL_SIZE = 11;

const WARNING_COLORS = { bilgi: 'FF1565C0', uyari: 'FFB26A00', kritik: 'FFC62828' } as const;
const WRAPPED = { vertical: 'top', wrapText: true } as const;

/** Excel doesn't fit the height of merged cells by itself. */
export function heightFor(text: string, lineChars: number, size = USUAL_SIZE): number {
  const scale = size / USUAL_SIZE;
  const lines = printableLines(text).reduce(
    (sum, line) => sum + Math.max(1, Math.ceil((line.length * scale) / lineChars)),
    0,
  );
  return Math.min(MAX_ROW_HEIGHT, Math.ceil(lines * LINE_HEIGHT * scale));
}

/** A text across the page. */
export function writeText(sheet: Worksheet, row: number, text: string, look: Partial<Font> = {}): number {
  sheet.mergeCells(row, 1, row, COVER_WIDTHS.length);
  const cell = sheet.getCell(row, 1);
  cell.value = cellText(text);
  cell.font = font(look);
  cell.alignment = WRAPPED;
  sheet.getRow(row).height = heightFor(text, LINE_CHARS.page, look.size);
  return row + 1;
}

export const writeTexts = (
  sheet: Worksheet,
  row: number,
  texts: readonly string[],
  look?: Partial<Font>,
): number => texts.reduce((next, text) => writeText(sheet, next, text, look), row);

export const writeHeading = (
  sheet: Worksheet,
  row: number,
  heading: string | undefined,
  accent: string,
): number =>
  heading ? writeText(sheet, row, heading, { bold: true, size: 12, color: { argb: accent } }) : row;

export function writeKeyValue(
  sheet: Worksheet,
  section: KeyValueSection,
  firstRow: number,
  accent: string,
): number {
  let row = writeHeading(sheet, firstRow, section.heading, accent);
  for (const item of section.items) {
    const label = sheet.getCell(row, 1);
    label.value = cellText(item.label);
    label.font = font({ color: { argb: GRAY } });
    label.alignment = WRAPPED;
    sheet.mergeCells(row, 2, row, COVER_WIDTHS.length);
    const shown = formatReportCell(item.value, item);
    writeValueCell(sheet.getCell(row, 2), item.value, { ...item, align: 'left' }, shown);
    sheet.getRow(row).height = Math.max(
      heightFor(item.label, LINE_CHARS.label),
      heightFor(shown.text, LINE_CHARS.value),
    );
    row++;
  }
  return row + 1;
}

export function writeWarning(sheet: Worksheet, section: WarningSection, firstRow: number): number {
  const look = { bold: true, color: { argb: WARNING_COLORS[section.level] } };
  const row = writeText(sheet, firstRow, warningTitle(section), look);
  const bullets = section.messages.map((message) => `• ${message}`);
  return writeTexts(sheet, row, bullets) + 1;
}

/** `column` and `row` count from 1; the size is in pixels. */
export function placePicture(
  workbook: Workbook,
  sheet: Worksheet,
  { data, format }: { data: Uint8Array; format: 'png' | 'jpeg' },
  { column, row, size }: { column: number; row: number; size: ImageSize },
): void {
  const id = workbook.addImage({ base64: Buffer.from(data).toString('base64'), extension: format });
  sheet.addImage(id, { tl: { col: column - 1, row: row - 1 }, ext: size });
}

export function writeImage(
  workbook: Workbook,
  sheet: Worksheet,
  section: ImageSection,
  firstRow: number,
  accent: string,
): number {
  const row = writeHeading(sheet, firstRow, section.heading, accent);
  const size = pictureSize(section, PIXELS_PER_INCH, PICTURE_ROOM);
  placePicture(
    workbook,
    sheet,
    { data: section.data, format: section.imageFormat },
    { column: 1, row, size },
  );
  const below = row + Math.ceil((size.height * POINTS_PER_PIXEL) / LINE_HEIGHT);
  return (section.caption ? writeText(sheet, below, section.caption, NOTE_FONT) : below) + 1;
}
