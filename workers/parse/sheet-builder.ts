import type { Cell, SheetData } from '#shared/sheets/sheet.ts';
import { TOO_LARGE_MESSAGE, UnreadableFileError } from './unreadable-file.ts';

/** What fits into the worker's memory; a single cell far out would fill it with empty ones before it. */
export const MOST_CELLS = 20_000_000;
export const MOST_ROWS = 1_048_576;
/** A small file can name one long text in a hundred thousand cells, and each gets a copy on its way out of the worker. */
const MOST_CHARACTERS = 200_000_000;

/** What the sheets of a workbook hold together. */
export class SheetRoom {
  #cells = 0;
  #characters = 0;

  take(cells: number, value: Cell): void {
    this.#cells += cells;
    if (typeof value === 'string') this.#characters += value.length;
    if (this.#cells > MOST_CELLS || this.#characters > MOST_CHARACTERS)
      throw new UnreadableFileError(TOO_LARGE_MESSAGE);
  }
}

/** Puts cells in their places; rows and sheets end with their last filled cell. */
export class SheetBuilder {
  readonly sheet: SheetData & { rows: Cell[][]; hiddenRows?: number[] };
  readonly #room: SheetRoom;
  readonly #hidden = new Set<number>();

  readonly #isHidden: boolean;

  /** `room` is shared by the sheets of a workbook. Of a hidden sheet every row is. */
  constructor(name: string, room: SheetRoom, isHidden = false) {
    this.sheet = { name, rows: [] };
    this.#room = room;
    this.#isHidden = isHidden;
  }

  /** Tells of a row, from 0, that the spreadsheet doesn't show it, before its cells come. */
  hide(rowIndex: number): void {
    this.#hidden.add(rowIndex);
  }

  /** Row and column from 0. */
  set(rowIndex: number, column: number, value: Cell): void {
    if (value === null || value === undefined || value === '') return;
    const { rows } = this.sheet;
    if (rowIndex >= MOST_ROWS) throw new UnreadableFileError(TOO_LARGE_MESSAGE);
    if (rows.length <= rowIndex) {
      // The last row is whole, and needs none of the places that the engine reserves for a growing list.
      const last = rows.length - 1;
      rows[last] &&= rows[last].slice();
    }
    while (rows.length <= rowIndex) rows.push([]);
    const row = rows[rowIndex] ?? [];
    this.#room.take(Math.max(0, column + 1 - row.length), value);
    while (row.length < column) row.push(null);
    row[column] = value;
    if (!this.#hidden.delete(rowIndex) && !this.#isHidden) return;
    this.sheet.hiddenRows ??= [];
    if (this.sheet.hiddenRows.at(-1) !== rowIndex) this.sheet.hiddenRows.push(rowIndex);
  }
}

/** Whatever a user hides is rather an old list than the one that he brings. */
export const visibleFirst = <Sheet extends { isHidden: boolean }>(sheets: readonly Sheet[]): Sheet[] =>
  sheets.toSorted((a, b) => Number(a.isHidden) - Number(b.isHidden));
