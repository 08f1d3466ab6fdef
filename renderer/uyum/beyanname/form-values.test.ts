/*
 * Checks when the form warns that saving would replace a filed return, and what the warning says.
 * The cases vary a form against one stored head office return and look for its tax in the note.
 */
import { expect, test } from 'vitest';
import { EMPTY_FORM, replacedNote } from './form-values.ts';

const headOffice = {
  id: 'merkez',
  kind: 'muhtasar',
  periodId: null,
  periodLabel: '2025-10',
  status: 'verildi',
  sha256: 'a1',
  totals: { odenecekMinor: 20_000_00 },
} as const;

// The last column tells whether 20.000,00 must appear. With the same hash, 20.000,00 typed equals
// the stored 2,000,000 kuruş and gives no note, while 14.000,00 differs and gives one.
test.each([
  ['a second return of the month', {}, '2025-10', true],
  ['its draft', { status: 'taslak' }, '2025-10', false],
  ['the same file again', { sha256: 'a1', totals: { odenecekMinor: '20.000,00' } }, '2025-10', false],
  [
    'the same file after a branch was added',
    { sha256: 'a1', totals: { odenecekMinor: '14.000,00' } },
    '2025-10',
    true,
  ],
  ['the record itself', { id: 'merkez' }, '2025-10', false],
  ['another month', {}, '2025-11', false],
] as const)('the form of %s says whose tax it takes away', (_, fields, label, isTold) => {
  const note = replacedNote({ ...EMPTY_FORM, kind: 'muhtasar', ...fields }, label, [headOffice]);
  expect(note?.includes('20.000,00') ?? false).toBe(isTold);
});

test('the form of a correction asks for the whole tax, of which its payment slip prints the difference', () => {
  const before = { ...headOffice, kind: 'gecici', periodLabel: '2025-Q1' } as const;
  const note = replacedNote({ ...EMPTY_FORM, kind: 'gecici' }, '2025-Q1', [before]);
  expect(note).toContain('dönemin tüm vergisini yazın');
});
