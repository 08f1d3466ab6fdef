/*
 * Checks that moneyBeside passes over a former list once entries already asked about make up half
 * its sum or more.
 */
import { expect, test } from 'vitest';
import { moneyBeside } from './other-lists.ts';

const cost = (amountMinor: number, file: string) => ({
  kind: 'gider' as const,
  entryDate: '2025-01-05',
  amountMinor,
  vatMinor: 0,
  sourceRef: `${file}, satır 2`,
});

// The list holds 22_900: with 22_000 named, the 900 left doubles to 1_800, too little; with 900
// named, 22_000 is left and told.
test.each([
  [22_000, []],
  [900, [22_000]],
])('a question that names most of another list’s money speaks for its rest: %i', (named, told) => {
  const beside = moneyBeside({
    added: [cost(33_000, 'bordro.csv')],
    inBook: [cost(22_000, 'gider.csv'), cost(900, 'gider.csv')],
    isAsked: ({ amountMinor }) => amountMinor === named,
    own: undefined,
    others: [{ id: 'L1', months: ['gider 2025-01 gider.csv'], others: [] }],
  });
  expect(beside.map(({ storedMinor }) => storedMinor)).toEqual(told);
});
