/*
 * Checks which titles count as wages, and that two payments of wages, one settled and one open,
 * each get the movement of their exact amount.
 */
import { expect, test } from 'vitest';
import { namesWages, paidWages } from './paid-wages.ts';

// The last title begins with “Ücretler”, which the bare pattern accepts, so it is false only where
// a keyword rule of another class answers first.
test.each([
  ['Ücretler', true],
  ['Aralık avans ve ücretler', true],
  ['Ücret ödemesi', true],
  ['Nakliye ücretleri', false],
  ['Noter ücreti', false],
  ['Ücretler ve komisyonlar', false],
])('“%s” are wages: %s', (title, areWages) => {
  expect(namesWages(title)).toBe(areWages);
});

test('of two payments of wages each takes the movement of its amount', () => {
  const wages = (id: string, dueDate: string, amountMinor: bigint, settledOn: string | null) => ({
    id,
    companyId: 'a',
    kind: 'odeme' as const,
    source: 'manuel' as const,
    title: 'Maaşlar',
    counterparty: null,
    dueDate,
    payDay: dueDate,
    amountMinor,
    currency: 'TRY',
    probability: 'kesin' as const,
    status: settledOn ? ('gerceklesti' as const) : ('bekliyor' as const),
    settledOn,
    linkedTable: null,
    linkedId: null,
    updatedAt: '',
  });
  const move = (txDate: string, amountMinor: number) => ({
    id: txDate,
    companyId: 'a',
    bankId: 'b',
    bankAccountId: 'h',
    accountLabel: '',
    txDate,
    amountMinor,
    text: 'PERSONEL MAAŞ',
  });
  const items = [wages('1', '2026-02-10', 42_686n, null), wages('2', '2026-02-08', 67_000n, '2026-02-16')];
  // Money out is negative here, planned amounts positive. An open payment reaches twenty days past
  // its pay day, so the 17th still counts for the 10th.
  const moves = [move('2026-02-16', -67_000), move('2026-02-17', -42_686)];
  const paid = paidWages(
    items,
    () => moves,
    () => false,
  );
  // Settled payments come before open ones, so '2' leads though it was passed second.
  expect(paid.map(({ item, movements }) => [item.id, ...movements.map(({ id }) => id)])).toEqual([
    ['2', '2026-02-16'],
    ['1', '2026-02-17'],
  ]);
});
