/*
 * Checks on sample descriptions which payments count as loan instalments with interest inside, and
 * which left-out months the summary note still lists once an interest entry exists.
 */
import { expect, test } from 'vitest';
import { hasLoansInterest, instalmentsNote } from './loan-instalments.ts';

// Naming just one of “anapara” and “faiz” means the sum is already split, so false; naming both or
// neither leaves it whole.
test.each([
  ['TAŞIT KREDİSİ TAKSİDİ', true],
  ['KRD TAKSİT TAHSİLATI 3/24', true],
  ['Halkbank esnaf kefalet kredi geri ödemesi', true],
  ['Kredi taksidi (anapara + faiz)', true],
  ['TAKSİT TAHSİLATI 5', true],
  ['KREDİ TAKSİT ANAPARA', false],
  ['Kredi taksidi faizi', false],
  ['KREDİ KARTI ÖDEMESİ', false],
  ['KREDİ TAHSİS ÜCRETİ', false],
  ['Konut kredisi taksidi', false],
  ['Kasko taksidi, araç', false],
  ['Okul taksidi', false],
])('whether “%s” has a loan’s interest in it beside its principal: %s', (description, hasInterest) => {
  expect(hasLoansInterest({ kind: 'gider', description })).toBe(hasInterest);
});

// `told` reads the first parentheses of the note, which hold the months; the law references in
// parentheses come after them.
test('a summary asks for the interest of the months since it was typed last', () => {
  const leftOut = ['2026-10', '2026-11'].map((month) => ({ description: 'KREDİ TAKSİDİ', month }));
  const told = (date: string, description: string, source = 'elle') =>
    instalmentsNote(leftOut, [{ date, description, source, kind: 'gider' }]).map(
      (text) => /\(([^)]*)\)/.exec(text)?.[1],
    );
  // Interest dated in October covers months up to 2026-10, so only 2026-11 stays open.
  expect(told('2026-10-31', 'Kredi faizi')).toEqual(['Kasım 2026']);
  expect(told('2026-12-31', 'Kredi faizi')).toEqual([]);
  // A bank lists what it takes for an overdraft, too.
  expect(told('2026-12-31', 'KREDİ FAİZİ', 'dbs_excel')).toEqual(['Ekim 2026, Kasım 2026']);
});
