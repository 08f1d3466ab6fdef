/*
 * Feeds parseStatementBytes small workbooks built in memory and checks what it takes from outside
 * the cell values: the mark of a hidden row and the name of the sheet.
 */
import { expect, test } from 'vitest';
import { parseStatementBytes } from './read-statement.ts';
import { handmadeWorkbook, workbookFile } from './testing/sample-files.ts';

test('rows of a statement that a spreadsheet hides are read and told', async () => {
  const row = (cells: readonly string[], marks = '') =>
    `<row${marks}>${cells.map((cell) => `<c t="str"><v>${cell}</v></c>`).join('')}</row>`;
  const sheet = [
    row(['Tarih', 'Açıklama', 'Tutar', 'Bakiye']),
    row(['07.03.2025', 'Ada', '100,00', '100,00']),
    row(['08.03.2025', 'Ece', '-40,00', '60,00'], ' hidden="1"'),
  ].join('');
  const { lines, doubts } = await parseStatementBytes({ bytes: handmadeWorkbook({ sheet }) });
  // The heading isn't a movement, so three rows give two lines, the hidden one included.
  expect(lines).toHaveLength(2);
  expect(doubts).toEqual([expect.stringContaining('gizlenmiş 1 satır')]);
});

test('a sheet that is named for a currency holds an account in it', async () => {
  const rows = [
    ['Tarih', 'Açıklama', 'Tutar', 'Bakiye'],
    ['07.03.2025', 'Ada', 100, 100],
  ];
  const currencyOn = async (name: string) =>
    (await parseStatementBytes({ bytes: workbookFile({ [name]: rows }) })).currency;
  // Neither "Sayfa1" nor the headings name a currency, so the answer stays null instead of falling
  // back to a default.
  expect([await currencyOn('EUR Hesap'), await currencyOn('Sayfa1')]).toEqual(['EUR', null]);
});
