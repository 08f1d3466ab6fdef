/*
 * Each case sets one hand-typed entry against a list's rows and checks whether findTyped takes
 * them for the same, for perhaps the same, or for neither.
 */
import { expect, test } from 'vitest';
import { findTyped } from './typed-entries.ts';

/** "03-05 Kira @Ali 200": the day, what for, to whom and how many lira. */
function entryOf(told: string) {
  // The last word is the amount; without “@” the party's group is undefined, so its default makes
  // it null.
  const [, day, description = '', counterparty = null, amount] =
    /^(\S+) (.+?)(?: @(.+))? (\S+)$/.exec(told) ?? [];
  return {
    entryDate: `2025-${day}`,
    description,
    counterparty,
    kind: 'gider',
    expenseCategory: null,
    amountMinor: Math.round(Number(amount) * 100),
    vatRate: '0',
    vatMinor: 0,
  } as const;
}

// The amounts are equal in every case, so the rest decides: “Mart kirası” and “Dükkan kirası” are
// the same on one day, but only perhaps two days apart.
test.each([
  ['03-27 Ali maaş 28075.5', '03-28 Personel ödemesi 28075.5', 'same'],
  ['03-05 Kira @Eczane Deniz 200', '03-03 Eczane ödemesi @Eczane Deniz Ltd. Şti. 200', 'same'],
  ['03-01 Mart kirası 200', '03-01 Dükkan kirası 200', 'same'],
  ['03-03 Mart kirası 200', '03-01 Dükkan kirası 200', 'perhaps'],
  ['03-31 Ali maaş 28075.5', '04-05 Personel ödemesi 28075.5', 'perhaps'],
  ['03-31 Maaş 28075.5', '04-30 Maaş 28075.5', null],
  ['03-01 Moda kirası 200', '03-01 Kadıköy kirası 200', null],
  ['03-01 Kira @Ali Kaya 200', '03-01 Kira @Nuri Tan 200', null],
  ['03-03 Kırtasiye 500', '03-05 Temizlik 500', null],
  ['03-07 Benzin 1000.5', '03-03 Yakıt 1000.5;03-06 Yakıt 1000.5;03-09 Yakıt 1000.5', null],
])('beside the typed “%s”, a list’s “%s” is %s', (typed, list, expected) => {
  const { same, perhaps } = findTyped(
    list.split(';').map(entryOf),
    [{ ...entryOf(typed), source: 'elle' }],
    new Set(),
  );
  // Where null is expected both must be empty, and a match that lands in the wrong one fails, too.
  expect([same.length, perhaps.length]).toEqual([
    Number(expected === 'same'),
    Number(expected === 'perhaps'),
  ]);
});
