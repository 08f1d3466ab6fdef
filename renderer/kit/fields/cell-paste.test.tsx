/*
 * Pastes spreadsheet text into a small table of CellInputs and reads the fields back. Without
 * grows the cells are typed into the fields that exist; with it the whole paste goes through
 * withPastedCells, which can add rows and leaves out totals. The messages to the user are looked
 * for on screen too.
 */
import { screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { renderInKit } from '../testing/kit-frame.tsx';
import { withPastedCells } from './cell-paste.ts';
import { CellInput } from './controlled-fields.tsx';

const user = userEvent.setup();
const FIELDS = ['ad', 'tutar'] as const;
/**
 * withPastedCells calls it with the index of the new row, so index 2 gives row number 3, which is
 * also its React key.
 */
const empty = (index: number) => ({ no: index + 1, ad: '', tutar: '' });

function Table({ grows }: { grows?: boolean }) {
  // Each change builds on the rows of its own render, so cells typed one after another need a
  // render in between.
  const [rows, setRows] = useState([empty(0), empty(1)]);
  return (
    <table>
      <tbody>
        {rows.map((row, index) => (
          <tr key={row.no}>
            {FIELDS.map((field) => (
              <td key={field}>
                <CellInput
                  label={`${field} ${index + 1}`}
                  numeric={field === 'tutar'}
                  value={row[field]}
                  onChange={(text) => setRows(rows.with(index, { ...row, [field]: text }))}
                  onCells={
                    grows
                      ? (cells) =>
                          setRows(
                            withPastedCells(rows, cells, {
                              fields: FIELDS,
                              index,
                              field,
                              blank: empty,
                            }),
                          )
                      : undefined
                  }
                />
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  );
}

const typed = () => screen.getAllByRole<HTMLInputElement>('textbox').map(({ value }) => value);

test('pasted cells spread over the fields of a table, and what finds no place is named', async () => {
  renderInKit(<Table />);
  await user.click(screen.getByLabelText('ad 1'));
  await user.paste('Kasa\t1.500,00\tfazla\r\nBanka\t2750\r\nÇek\t300\r\n');
  // The third column and the third row have no field here, so their cells are left over.
  expect(typed()).toEqual(['Kasa', '1.500,00', 'Banka', '2750']);
  await screen.findByText('Yapıştırılan hücrelerin bir kısmı tabloya sığmadı: "fazla", "Çek", "300".');
});

test('a table that can grow takes them all, and Enter leads down', async () => {
  renderInKit(<Table grows />);
  await user.click(screen.getByLabelText('tutar 2'));
  await user.paste('250\r\n300\r\n');
  expect(typed()).toEqual(['', '', '', '250', '', '300']);
  // Enter goes from tutar 2 to tutar 3 and selects its 300, so the typed 40 replaces it.
  await user.keyboard('{Enter}40');
  expect(typed().at(-1)).toBe('40');
});

test('the total of a copied list is no further row of it', async () => {
  renderInKit(<Table grows />);
  await user.click(screen.getByLabelText('ad 1'));
  await user.paste('Kasa\t100\r\nBanka\t50\r\nDönen varlıklar toplamı\t150\r\n');
  // 100 + 50 = 150, so the last row counts as the total and no third row is made.
  expect(typed()).toEqual(['Kasa', '100', 'Banka', '50']);
  await screen.findByText('Yapıştırılan listenin toplam satırları alınmadı.');
});
