/*
 * Renders one income line of a non-freelance book with two descriptions and checks when the box
 * for its collection appears and what it reports.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { DraftFields } from './draft-fields.tsx';
import { newRow } from './draft-row.ts';

test('a typed rent can be told to be owed, what a business sells can’t', async () => {
  const onChange = vi.fn();
  const fieldsOf = (description: string) => {
    const row = { ...newRow(1, '2025-03-05', 'gelir'), description };
    return <DraftFields row={row} number={1} freelance={false} onChange={onChange} onRemove={undefined} />;
  };
  // A new row starts as collected and the book isn't a freelancer's, so here the description alone
  // decides whether the box is shown.
  const { rerender } = render(fieldsOf('Hurda satışı'));
  expect(screen.queryByRole('checkbox')).toBeNull();
  rerender(fieldsOf('DÜKKAN KİRASI MART'));
  // The capital “KİRASI” also proves that the dotted İ is recognised.
  await userEvent.click(screen.getByRole('checkbox', { name: 'Tahsil edildi' }));
  expect(onChange).toHaveBeenCalledWith(expect.objectContaining({ collected: false }));
});
