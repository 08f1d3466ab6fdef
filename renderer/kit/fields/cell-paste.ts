import type { ClipboardEvent, KeyboardEvent } from 'react';
import { flushSync } from 'react-dom';
import { ZvError } from '#shared/errors/zv-error.ts';
import { readDate, readNumber } from '#shared/sheets/list-cells.ts';
import { totalWatcher } from '#shared/sheets/list-total.ts';
import { notifyError, notifyInfo } from '../messages/toasts.ts';
import { copiedCells, typeInto } from '../primitives/pasted.ts';

const NAMED = 5;

/** What found no place must not be missed unnoticed. */
function tellLeft(left: readonly string[]): void {
  const texts = left.filter((text) => text.trim());
  if (!texts.length) return;
  const more = texts.length > NAMED ? ` ve ${texts.length - NAMED} hücre daha` : '';
  const named = texts.slice(0, NAMED).map((text) => `"${text}"`);
  notifyError(
    new ZvError(
      'DOGRULAMA',
      `Yapıştırılan hücrelerin bir kısmı tabloya sığmadı: ${named.join(', ')}${more}.`,
    ),
  );
}

/** A copied list may end with its total, which would count as a further row. */
function withoutTotals(cells: readonly (readonly string[])[]): (readonly string[])[] {
  const width = Math.max(0, ...cells.map((texts) => texts.length));
  const columns = Array.from({ length: width }, totalWatcher);
  const minorOf = (text = '') => Math.round((readNumber(text).value?.toNumber() ?? 0) * 100);
  const rows = cells.filter(
    (texts) => !columns.map((isTotal, column) => isTotal(texts, minorOf(texts[column]))).some(Boolean),
  );
  if (rows.length < cells.length) notifyInfo('Yapıştırılan listenin toplam satırları alınmadı.');
  return rows;
}

interface Place<Row, Field> {
  /** The fields in the order of their columns. */
  fields: readonly Field[];
  /** Where the first cell goes. */
  index: number;
  field: Field;
  /** Makes a further row, in a table that can have more of them. */
  blank?: ((index: number) => Row) | undefined;
  /** A field's value for the text of a cell; none when it can't stand there. */
  read?(field: Field, text: string, row: Row): string | null;
}

/** The rows of a table after several cells were pasted into it. */
export function withPastedCells<Field extends string, Row extends Readonly<Record<Field, string>>>(
  rows: readonly Row[],
  cells: readonly (readonly string[])[],
  { fields, index, field, blank, read = (_, text) => text }: Place<Row, Field>,
): Row[] {
  const next = [...rows];
  const columns = fields.slice(fields.indexOf(field));
  const left: string[] = [];
  for (const [below, texts] of (blank ? withoutTotals(cells) : cells).entries()) {
    const row = next[index + below] ?? blank?.(index + below);
    const values: Record<string, string> = {};
    for (const [at, text] of texts.entries()) {
      const key = columns[at];
      const value = row && key !== undefined ? read(key, text.trim(), row) : null;
      if (key === undefined || value === null) left.push(text);
      else values[key] = value;
    }
    if (row) next[index + below] = { ...row, ...values };
  }
  tellLeft(left);
  return next;
}

/** Hands over what was pasted when it is more than one cell. */
export const severalCells =
  (take: (cells: string[][]) => void) =>
  (event: ClipboardEvent<HTMLInputElement>): void => {
    const cells = copiedCells(event.clipboardData.getData('text'));
    if (cells.flat().length < 2) return;
    event.preventDefault();
    take(cells);
  };

const FIELD = 'input[data-slot="input"]:not(:disabled)';

const ROW = 'tr, [data-cells]';
const fieldIn = (cell: Element) =>
  cell instanceof HTMLInputElement ? cell : cell.querySelector<HTMLInputElement>(FIELD);

/** The fields of a table from this one on, row by row; rows without one in its column are left out. */
function fieldsFrom(input: HTMLInputElement): (HTMLInputElement | null)[][] {
  const rows: (HTMLInputElement | null)[][] = [];
  const first = input.closest(ROW);
  const column = [...(first?.children ?? [])].findIndex((cell) => cell.contains(input));
  for (let row = first; row; row = row.nextElementSibling) {
    const fields = [...row.children].slice(column).map(fieldIn);
    if (fields[0]) rows.push(fields);
  }
  return rows;
}

/** For a short table of fixed rows: each cell is typed into its field. */
export function typeCells(input: HTMLInputElement, cells: readonly (readonly string[])[]): void {
  const fields = fieldsFrom(input);
  const left: string[] = [];
  for (const [below, texts] of cells.entries())
    for (const [beside, text] of texts.entries()) {
      const field = fields[below]?.[beside];
      const value = field?.type === 'date' ? readDate(text) : text.trim();
      // The next field's screen must know of this one.
      if (field && value !== null) flushSync(() => typeInto(field, value));
      else left.push(text);
    }
  tellLeft(left);
}

/** As in a spreadsheet, the Enter key leads to the cell below. In the last row it does what it does in any form. */
export function enterBelow(event: KeyboardEvent<HTMLInputElement>): void {
  const [, [below] = []] = event.key === 'Enter' ? fieldsFrom(event.currentTarget) : [];
  if (!below) return;
  event.preventDefault();
  below.focus();
  below.select();
}
