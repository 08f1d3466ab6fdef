// Excel fits rows to wrapped texts by itself, but not those of merged cells; other programs show them over each other.
import { printableLines } from '../layout/wording.ts';
import type { Cell } from './book/sheet.ts';
import { USUAL_SIZE } from './book/styles.ts';

/** In points. */
export const LINE_HEIGHT = 15;
/** What a step of indentation takes of a column's width. */
export const INDENT_CHARS = 1.5;
/** However far a text is set in. */
const LEAST_CHARS = 4;

export function heightFor(text: string, lineChars: number, size = USUAL_SIZE): number {
  const scale = size / USUAL_SIZE;
  const lines = printableLines(text).reduce(
    (sum, line) => sum + Math.max(1, Math.ceil((line.length * scale) / lineChars)),
    0,
  );
  return Math.ceil(lines * LINE_HEIGHT * scale);
}

/** None for a row of single lines. */
export function rowHeight(cells: readonly (Cell | null)[], widths: readonly number[]): number | undefined {
  const heights = cells.map((cell, index) => {
    if (typeof cell?.value !== 'string' || !cell.look.wrap) return 0;
    const { indent = 0, size } = cell.look;
    const chars = (widths[index] ?? 0) - indent * INDENT_CHARS;
    return heightFor(cell.value, Math.max(LEAST_CHARS, chars), size);
  });
  const height = Math.max(0, ...heights);
  return height > LINE_HEIGHT ? height : undefined;
}
