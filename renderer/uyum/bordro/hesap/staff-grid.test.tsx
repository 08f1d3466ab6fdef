/*
 * Checks pasting and keyboard movement in the staff grid, through a small parent that holds the
 * rows in state as a real page would.
 */
import { screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { renderInKit } from '#kit/testing/kit-frame.tsx';
import { emptyRow, type GridRow } from '../formlar/wages.ts';
import { StaffGrid } from './staff-grid.tsx';

function Grid() {
  const [rows, setRows] = useState<readonly GridRow[]>([emptyRow()]);
  return <StaffGrid rows={rows} errors={{}} onChange={setRows} actions={null} />;
}

test('a pasted column of wages fills the list, and Enter leads through all of its pages', async () => {
  const user = userEvent.setup();
  renderInKit(<Grid />);
  // The query waits for the cell, since a row on another page appears only after the grid has
  // rendered again.
  const wage = (row: number) => screen.findByLabelText<HTMLInputElement>(`${row}. satır: Brüt ücret`);
  await user.click(await wage(1));
  // Thirty lines, "1.000,00" to "30.000,00", are pasted into a list of one row.
  await user.paste(Array.from({ length: 30 }, (_, index) => `${index + 1}.000,00\r\n`).join(''));
  await user.click(await wage(25));
  await user.keyboard('{Enter}');
  expect(document.activeElement).toBe(await wage(26));
  expect((await wage(30)).value).toBe('30.000,00');
});
