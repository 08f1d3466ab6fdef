/*
 * Runs boughtBeforeDoubt over pairs of a list being added and a book, to see when costs of sold
 * goods and purchases of goods lead to a question, and what it quotes. The order of the two
 * arguments decides which wording comes back.
 */
import { expect, test } from 'vitest';
import type { BookEntryKind } from '../../entries.ts';
import { boughtBeforeDoubt } from './bought-before.ts';

/**
 * Entries made with one list name share a row reference, and that is what ties a cost to its sale.
 */
const entry = (list: string, kind: BookEntryKind, description: string, lira: number) => ({
  entryDate: '2025-03-05',
  kind,
  description,
  amountMinor: lira * 100,
  vatMinor: 0,
  vatRate: '0',
  sourceRef: `${list}, satır 2`,
});
const JOB = [entry('is', 'gelir', 'Alınan Ücret', 2500), entry('is', 'gider', 'Parça Maliyeti', 1600)];
const INVOICE = [entry('fatura', 'emtia_alis', 'Balata', 4000)];

// No question comes without a purchase on the other side: “Kira” names no goods. A cost with no
// sale on its row isn't a cost of sales, so the last case finds none.
test.each([
  ['jobs after the invoices of their parts', JOB, INVOICE, ['(toplam 1.600,00 ₺): “Parça Maliyeti”']],
  ['the invoices after the jobs', INVOICE, JOB, ['(toplam 4.000,00 ₺): “Balata”']],
  [
    'a customer’s job',
    [entry('is', 'gelir', 'Ece · Ücret', 2500), entry('is', 'gider', 'Ece · Maliyet', 700)],
    INVOICE,
    ['(toplam 700,00 ₺): “Ece · Maliyet”'],
  ],
  [
    'a part named by its column alone, behind which stands whose car it was',
    [
      entry('is', 'gelir', 'Fren · Ücret · 34 AB 1', 2500),
      entry('is', 'gider', 'Fren · Parça · 34 AB 1', 900),
    ],
    INVOICE,
    ['(toplam 900,00 ₺): “Fren · Parça · 34 AB 1”'],
  ],
  ['jobs alone', JOB, [entry('kasa', 'gider', 'Kira', 900)], []],
  ['a book that has both', JOB, [...JOB, ...INVOICE], []],
  ['a cost without a sale', [entry('is', 'gider', 'Parça Maliyeti', 1600)], INVOICE, []],
])('whether sold goods were bought before is asked once: %s', (_, added, inBook, asked) => {
  // Lengths have to agree too, so an empty list demands that nothing is asked.
  expect(boughtBeforeDoubt(added, inBook)).toMatchObject(
    asked.map((text) => ({ text: expect.stringContaining(text) })),
  );
});

test('what settles it for all months is told either way', () => {
  // Each order adds the closing advice at a different place in the code, so both are run.
  const texts = [boughtBeforeDoubt(JOB, INVOICE), boughtBeforeDoubt(INVOICE, JOB)]
    .flat()
    .map(({ text }) => text);
  expect(texts).toEqual([expect.stringContaining('“Sayılmaz”'), expect.stringContaining('“Sayılmaz”')]);
});
