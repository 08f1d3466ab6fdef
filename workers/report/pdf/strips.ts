// A report is set as a column of strips, one for each line; pages are cut between them afterwards.
import type { CellAlign } from '#shared/rapor/print/cell-format.ts';
import { breakLines } from './lines.ts';
import type { Pen, Run } from './pen.ts';

export interface Strip {
  height: number;
  /** The gap above it, which the top of a page does without. */
  before?: number;
  /** Stays on one page with the next strip. */
  keep?: boolean;
  /** What stands above it when it opens a page: the head of its table. */
  head?: readonly Strip[] | undefined;
  /** Its background, painted before any strip of the page is drawn. */
  paint?(x: number, y: number): void;
  draw(x: number, y: number): void;
}

/** Where strips are set, and with what. */
export interface Area {
  pen: Pen;
  width: number;
  /** Of an empty page. */
  height: number;
  accent: string;
}

export interface Cell {
  runs: readonly Run[];
  /** Of the text, from the row's left edge. */
  left: number;
  width: number;
  align?: CellAlign | undefined;
}

export interface RowLook {
  before?: number;
  padTop?: number;
  padBottom?: number;
  fill?: string | undefined;
  /** The colour of a bar down the left edge. */
  bar?: string;
  /** Thickness of the lines above and below. */
  ruleTop?: number;
  ruleBottom?: number;
  /** Stays with what follows the row. */
  keep?: boolean;
  /** Pages may turn between its lines. */
  flows?: boolean;
  head?: readonly Strip[];
}

const LINE_HEIGHT = 1.3;
/** Where the letters stand in their line, in font sizes from its top. */
const BASELINE = 1;
const BAR_WIDTH = 3;
/** Fills that merely touch show a seam on screens. */
const FILL_OVERLAP = 0.5;
const ALIGN_SHARES: Readonly<Record<CellAlign, number>> = { left: 0, center: 0.5, right: 1 };

export const heightOf = (strips: readonly Strip[]): number =>
  strips.reduce((sum, { height, before = 0 }) => sum + before + height, 0);

/** The same strips, their last on one page with what follows. */
export const withNext = (strips: readonly Strip[]): Strip[] =>
  strips.map((strip, index) => (index === strips.length - 1 ? { ...strip, keep: true } : strip));

/** Cells side by side across the area. */
export function row({ pen, width }: Area, cells: readonly Cell[], look: RowLook = {}): Strip[] {
  const { padTop = 0, padBottom = 0, fill, bar, ruleTop, ruleBottom } = look;
  const size = Math.max(0, ...cells.flatMap(({ runs }) => runs.map((run) => run.size)));
  const set = cells.map((cell) => ({ cell, lines: breakLines(pen, cell.runs, cell.width) }));
  const count = Math.max(0, ...set.map(({ lines }) => lines.length));

  return Array.from({ length: count }, (_, index) => {
    const first = index === 0;
    const last = index === count - 1;
    const top = first ? padTop : 0;
    const height = top + size * LINE_HEIGHT + (last ? padBottom : 0);
    // Even of a flowing text no single line is left behind or sent ahead.
    const keepsNextLine = !look.flows || first || index === count - 2;
    return {
      height,
      before: first ? (look.before ?? 0) : 0,
      keep: last ? (look.keep ?? false) : keepsNextLine,
      head: look.head,
      paint(x, y) {
        const filled = height + (last && ruleBottom ? 0 : FILL_OVERLAP);
        if (fill) pen.fill(x, y, width, filled, fill);
        if (bar) pen.fill(x, y, BAR_WIDTH, filled, bar);
      },
      draw(x, y) {
        if (first && ruleTop) pen.rule(x, y + ruleTop / 2, width, ruleTop);
        if (last && ruleBottom) pen.rule(x, y + height - ruleBottom / 2, width, ruleBottom);
        for (const { cell, lines } of set) {
          const line = lines[index];
          if (!line) continue;
          const slack = (cell.width - line.width) * ALIGN_SHARES[cell.align ?? 'left'];
          pen.write(line.runs, x + cell.left + slack, y + top + size * BASELINE);
        }
      },
    };
  });
}

/** A text across the whole area. */
export const text = (area: Area, runs: readonly Run[], look: RowLook & Pick<Cell, 'align'> = {}): Strip[] =>
  row(area, [{ runs, left: 0, width: area.width, align: look.align }], { flows: true, ...look });

export function drawStrips(strips: readonly Strip[], x: number, top: number): void {
  for (const layer of ['paint', 'draw'] as const) {
    let y = top;
    for (const strip of strips) {
      y += strip.before ?? 0;
      strip[layer]?.(x, y);
      y += strip.height;
    }
  }
}

/** The runs of strips that want to stay together. */
function* chains(strips: readonly Strip[]): Generator<Strip[]> {
  let start = 0;
  for (const [index, { keep }] of strips.entries()) {
    if (keep && index < strips.length - 1) continue;
    yield strips.slice(start, index + 1);
    start = index + 1;
  }
}

/** Cuts strips into pages. What stays together moves on as a whole, unless not even an empty page would hold it. */
export function paginate(strips: readonly Strip[], room: number): Strip[][] {
  const pages: Strip[][] = [];
  let page: Strip[] = [];
  let free = 0;

  function place(chain: readonly Strip[]) {
    const [first, ...rest] = chain;
    if (!first) return;
    if (pages.length && heightOf(chain) <= free) {
      page.push(...chain);
      free -= heightOf(chain);
      return;
    }
    const opening = [...(first.head ?? []), first].map((strip, at) => (at ? strip : { ...strip, before: 0 }));
    if (rest.length && heightOf(opening) + heightOf(rest) > room) {
      for (const strip of chain) place([strip]);
      return;
    }
    page = [...opening, ...rest];
    pages.push(page);
    free = room - heightOf(page);
  }

  for (const chain of chains(strips)) place(chain);
  return pages;
}
