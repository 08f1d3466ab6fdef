import type { ClipboardEvent, SyntheticEvent } from 'react';
import { ZvError } from '#shared/errors/zv-error.ts';
import { readDate } from '#shared/sheets/list-cells.ts';
import { notifyError } from '../messages/toasts.ts';

/** What a spreadsheet puts on the clipboard: quotes stand around a cell that holds a line break, a tab or a quote. */
const CELL = /(?:"((?:[^"]|"")*)"(?=[\t\n]|$)|([^\t\n]*))([\t\n]|$)/y;

/** The copied cells, row by row. Even a single one ends in a line break. */
export function copiedCells(clipboard: string): string[][] {
  const text = clipboard.replace(/\r\n?/g, '\n').replace(/\n$/, '');
  const rows: string[][] = [[]];
  CELL.lastIndex = 0;
  for (let found = CELL.exec(text); found; found = CELL.exec(text)) {
    const [, quoted, plain = '', end] = found;
    rows.at(-1)?.push(quoted?.replaceAll('""', '"') ?? plain);
    if (!end) break;
    if (end === '\n') rows.push([]);
  }
  return rows;
}

/** Puts a text into a field as if it had been typed, so that its screen hears of it. */
export function typeInto(input: HTMLInputElement, text: string): void {
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input, text);
  input.dispatchEvent(new Event('input', { bubbles: true }));
}

const refuse = (event: SyntheticEvent, message: string) => {
  event.preventDefault();
  notifyError(new ZvError('DOGRULAMA', message));
};

/** The browser would run several copied amounts together into one. */
export function pasteNumber(event: ClipboardEvent<HTMLInputElement>): void {
  if (copiedCells(event.clipboardData.getData('text')).flat().length > 1)
    refuse(
      event,
      'Bu alan tek bir sayı alır. Birden çok hücre kopyaladınız; yalnız gereken hücreyi kopyalayın.',
    );
}

/** The browser takes no text into a date field. */
export function pasteDate(event: ClipboardEvent<HTMLInputElement>): void {
  const text = event.clipboardData.getData('text').trim();
  const date = readDate(text);
  if (date) {
    event.preventDefault();
    typeInto(event.currentTarget, date);
  } else if (text)
    refuse(event, 'Yapıştırılan metin tarih olarak okunamadı; tarihi 15.05.2026 biçiminde kopyalayın.');
}
