import type { Cell, SheetData } from '#shared/sheets/sheet.ts';
import { TOO_LARGE_MESSAGE, UnreadableFileError } from './unreadable-file.ts';

/** What fits into the worker's memory; a single cell far out would fill it with empty ones before it. */
export const MOST_CELLS = 20_000_000;
export const MOST_ROWS = 1_048_576;

/** Puts cells in their places; rows and sheets end with their last filled cell. */
export class SheetBuilder {
  readonly sheet: SheetData & { rows: Cell[][] };
  readonly #room: { cells: number };

  /** `room` is shared by the sheets of a workbook. */
  constructor(name: string, room: { cells: number }) {
    this.sheet = { name, rows: [] };
    this.#room = room;
  }

  /** Row and column from 0. */
  set(rowIndex: number, column: number, value: Cell): void {
    if (value === null || value === undefined || value === '') return;
    const { rows } = this.sheet;
    if (rowIndex >= MOST_ROWS) throw new UnreadableFileError(TOO_LARGE_MESSAGE);
    while (rows.length <= rowIndex) rows.push([]);
    const row = rows[rowIndex] ?? [];
    this.#room.cells += Math.max(0, column + 1 - row.length);
    if (this.#room.cells > MOST_CELLS) throw new UnreadableFileError(TOO_LARGE_MESSAGE);
    while (row.length < column) row.push(null);
    row[column] = value;
  }
}
