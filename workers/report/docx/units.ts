// Word counts lengths in twips (1/20 point), text sizes in half points, lines in eighths of a point, pictures in pixels.

import type * as DocxModule from 'docx';
import { ESTIMATED_MARK } from '#shared/rapor/print/cell-format.ts';
import type { PageOrientation } from '../layout/orientation.ts';
import { bareColor, COLORS, ESTIMATE_MARK_LOOK } from '../layout/style.ts';
import { printableLines } from '../layout/wording.ts';

/**
 * The whole module as a type, so helpers can take the loaded library as an argument and need no
 * import of it at run time.
 */
export type Docx = typeof DocxModule;
/**
 * What a page section can hold here; parts of a report are passed around as flat lists of these.
 */
export type Block = DocxModule.Paragraph | DocxModule.Table;

/**
 * Keeps the estimate mark on the same line as the figure it belongs to.
 */
const NO_BREAK_SPACE = '\u00A0';

export const TWIPS_PER_POINT = 20;
/**
 * An inch has 1440 twips and 96 pixels, which makes 15.
 */
export const TWIPS_PER_PIXEL = 15;

/** A4, upright. */
export const PAGE_TWIPS = { width: 11906, height: 16838 };
export const MARGIN_TWIPS = 850;
/**
 * The side margins of key-value cells, 5 points each.
 */
export const CELL_MARGIN_TWIPS = 100;

export const TEXT = bareColor(COLORS.text);
export const MUTED = bareColor(COLORS.muted);
export const BORDER = bareColor(COLORS.border);

/**
 * The width between the margins: 10206 twips upright and 15138 sideways. The image part compares
 * against the upright value to tell the orientation, so the two must stay different.
 */
export const contentWidth = (orientation: PageOrientation): number =>
  (orientation === 'yatay' ? PAGE_TWIPS.height : PAGE_TWIPS.width) - 2 * MARGIN_TWIPS;

/**
 * Sizes are eighths of a point: 4 is half a point and 24 is 3 points.
 */
export const line = (size: number, color = BORDER) => ({ style: 'single', size, color }) as const;

const NONE = { style: 'none', size: 0, color: 'auto' } as const;
/**
 * All sides are spelled out, so that fixedTable can lay a caller's borders over them and every
 * side not named stays without a line.
 */
const NO_BORDERS = {
  top: NONE,
  bottom: NONE,
  left: NONE,
  right: NONE,
  insideHorizontal: NONE,
  insideVertical: NONE,
};

/**
 * The 'clear' pattern draws nothing over the fill, so the cell shows the plain colour.
 */
export const shaded = (color: string) => ({ type: 'clear', color: 'auto', fill: bareColor(color) }) as const;
/**
 * 'dxa' is Word's name for twips in table widths.
 */
export const twips = (size: number) => ({ size, type: 'dxa' }) as const;

/**
 * Sizes are doubled to half points when a run is made, so 8.5 becomes 17; callers must not double
 * them.
 */
export interface RunLook {
  /** In points. */
  size: number;
  /**
   * Falls back to the normal text colour.
   */
  color?: string;
  bold?: boolean;
  italics?: boolean;
}

/** A text keeps its line breaks. */
export const runs = (
  docx: Docx,
  text: string,
  { size, color = TEXT, ...weight }: RunLook,
): DocxModule.TextRun[] =>
  text.startsWith(ESTIMATED_MARK)
    ? [estimateMark(docx, size), ...runs(docx, text.slice(ESTIMATED_MARK.length), { size, color, ...weight })]
    : printableLines(text).map(
        (part, index) =>
          new docx.TextRun({ text: part, size: size * 2, color, ...weight, ...(index && { break: 1 }) }),
      );

/**
 * Made as a run of its own because its size and colour differ from the figure after it. The scaled
 * size is rounded to a whole number of half points.
 */
const estimateMark = (docx: Docx, size: number) =>
  new docx.TextRun({
    text: ESTIMATED_MARK + NO_BREAK_SPACE,
    size: Math.round(size * ESTIMATE_MARK_LOOK.scale * 2),
    color: bareColor(COLORS.estimate),
    bold: true,
  });

/**
 * The children are set after the options, so the paragraph's content comes from the text alone.
 */
export const textParagraph = (
  docx: Docx,
  text: string,
  look: RunLook,
  options: DocxModule.IParagraphOptions = {},
): DocxModule.Paragraph => new docx.Paragraph({ ...options, children: runs(docx, text, look) });

/** Word joins two tables that nothing stands between. */
export const spacer = (docx: Docx): DocxModule.Paragraph =>
  new docx.Paragraph({ spacing: { before: 120, line: 40, lineRule: 'exact' }, keepNext: true });

/** A table that keeps the widths it is given and draws no lines but those asked for. */
export const fixedTable = (
  docx: Docx,
  columnWidths: readonly number[],
  rows: readonly DocxModule.TableRow[],
  { borders, margins }: Pick<DocxModule.ITableOptions, 'borders' | 'margins'>,
): DocxModule.Table =>
  new docx.Table({
    rows,
    columnWidths,
    layout: 'fixed',
    width: twips(columnWidths.reduce((sum, width) => sum + width, 0)),
    borders: { ...NO_BORDERS, ...borders },
    ...(margins && { margins }),
  });
