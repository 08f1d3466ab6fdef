/*
 * Types dates key by key into the kit's date Input, leaves the field and checks the value it then
 * holds.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { Input } from './input.tsx';

// The last two cases lean on the held 2024-06-10: 1.2 borrows its year, 3.2025 its day.
test.each([
  ['3.11.2025', '2025-11-03'],
  ['5/1/2026', '2026-01-05'],
  ['1,2,26', '2026-02-01'],
  ['1.2', '2024-02-01'],
  ['3.2025', '2025-03-10'],
])('a date typed as %s is read with its separators', (typed, date) => {
  render(<Input type="date" aria-label="Tarih" defaultValue="2024-06-10" />);
  const field = screen.getByLabelText<HTMLInputElement>('Tarih');
  for (const key of typed) fireEvent.keyDown(field, { key });
  fireEvent.blur(field);
  expect(field.value).toBe(date);
});

// No key is typed here, so only the held value counts: 0026 becomes 2026, 0001 stays.
test.each([
  ['0026-02-10', '2026-02-10'],
  ['0001-02-05', '0001-02-05'],
])('the year of %s is completed only if two digits were typed', (value, date) => {
  render(<Input type="date" aria-label="Tarih" defaultValue={value} />);
  const field = screen.getByLabelText<HTMLInputElement>('Tarih');
  fireEvent.blur(field);
  expect(field.value).toBe(date);
});
