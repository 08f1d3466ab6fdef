/*
 * Checks which entries of a list paidInGross takes for a part of a gross rent, fee or wage. Short
 * strings become entries through entryOf, and through datedOf where the day matters; the results
 * are compared as descriptions or dates. The tables go from a list alone, to taxes matched with a
 * book's December rents, to net payments that each use up one gross amount.
 */
import { expect, test } from 'vitest';
import type { ImportedEntry } from '../imported-rows.ts';
import { paidInGross } from './paid-in-gross.ts';

/** "Muhasebe @Ali 200+40": what for, to whom and how many lira with their VAT. */
function entryOf(told: string): ImportedEntry {
  const [, description = '', counterparty = null, amount, vat = 0] =
    /^(.+?)(?: @(.+))? (\d+)(?:\+(\d+))?$/.exec(told) ?? [];
  // Zero withheld tax matters: an entry that has some is neither a net payment nor a rent to be
  // tried as gross.
  const amounts = { amountMinor: Number(amount) * 100, vatMinor: Number(vat) * 100, withholdingMinor: 0 };
  // No documentType is set, so only words such as "ödemesi" can mark an entry as a payment.
  return { entryDate: '2026-01-26', kind: 'gider', description, counterparty, ...amounts } as ImportedEntry;
}

// A tax that also fits a net rent is left out: 5000 is a fifth of 20000 + 5000, but a fourth of
// Ali's 20000 as well.
test.each([
  ['Fırın kirası @Hayriye 35000; Kira stopajı 7000', ['Kira stopajı']],
  ['Fırın kirası @Hayriye 28000; Kira stopajı 7000', []],
  ['Kira @Ali 20000; Kira @Can 5000; Kira stopajı 5000; Kira stopajı 1250', []],
  ['Kira @Veli 22500; Muhasebe ücreti @SMMM Ece Su 3000+600; Muhtasar 5100', ['Muhtasar']],
  ['Muhasebe ücreti @SMMM Ece Su 3000+600; Muhtasar 600', ['Muhtasar']],
  ['Muhasebe ücreti @Su Ltd. Şti. 3000+600; Muhtasar 600', []],
  ['Kira @Veli 22500; Kira @Can 10000; Muhasebe ücreti 3000+600; Muhtasar 6500', ['Muhtasar']],
  ['Kira @Veli 18000; Muhasebe ücreti 3000+600; Muhtasar 4500', []],
  ['Brüt ücret @Celal Arı 40000; Maaş ödemesi @Celal Arı 31200', ['Maaş ödemesi']],
  ['Brüt ücret @Celal Arı 40000; İkramiye @Celal Arı 31200; Maaş @Can Er 31200', []],
])('of a list without withheld tax, “%s”, the gross amounts cover %j', (told, parts) => {
  const entries = told.split('; ').map(entryOf);
  expect([...paidInGross(entries, [])].map(({ description }) => description)).toEqual(parts);
});

test.each([
  ['Kira @Ali 25000', 'Kira @Ali 30000; Muhtasar ödemesi 5000', ['Muhtasar ödemesi']],
  ['Kira @Ali 20000', 'Kira @Ali 30000; Muhtasar ödemesi 5000', []],
  ['Kira @Ali 28000', 'Kira @Ali 35000; Kira stopajı 7000', []],
  ['Kira @Ali 25000', 'Kira @Ali 25000; Muhtasar ödemesi 9000', []],
])('after last December’s “%s”, “%s” pays %j of a gross rent', (before, told, parts) => {
  // The later entryDate replaces the January one of entryOf, so the rent falls in the month before
  // the tax.
  const inBook = before.split('; ').map((one) => ({ ...entryOf(one), entryDate: '2025-12-03' }));
  expect(
    [...paidInGross(told.split('; ').map(entryOf), inBook)].map(({ description }) => description),
  ).toEqual(parts);
});

/** "05.02 Kira ödemesi @Ali 12000": on which day of 2026. */
const datedOf = (told: string): ImportedEntry => ({
  ...entryOf(told.slice(6)),
  entryDate: `2026-${told.slice(3, 5)}-${told.slice(0, 2)}`,
});

// Each gross 15000 leaves 12000 after 3000 of tax. A rent payment that names no month reaches back
// 25 days, others 45: 05.02 misses 05.01 unless it says "Ocak".
test.each([
  ['05.01 Ocak kirası', '', '05.02 Kira ödemesi 12000', []],
  ['05.01 Kira', '', '03.02 Kira ödemesi 12000', []],
  ['05.01 Ocak kirası', '', '05.02 Ocak kira ödemesi 12000', ['05.02']],
  ['31.01 Ocak kirası', '', '05.02 Kira ödemesi 12000', ['05.02']],
  ['31.01 Ocak kirası', '05.01 Kira ödemesi 12000', '05.02 Kira ödemesi 12000', []],
  ['05.01 Kira', '05.01 Kira ödemesi 12000', '05.01 Kira ödemesi 12000; 05.02 Kira ödemesi 12000', ['05.01']],
  [
    '31.01 Kira; 28.02 Kira',
    '',
    '05.02 Kira ödemesi 12000; 05.03 Kira ödemesi 12000; 06.04 Kira ödemesi 12000',
    ['05.02', '05.03'],
  ],
  ['05.01 Avukat', '', '10.02 Avukat ödemesi 12000', ['10.02']],
])('a gross amount is paid once: of “%s” with “%s” cancelled, “%s” pays %j', (before, gone, told, paid) => {
  const entriesOf = (some: string) => some.split('; ').filter(Boolean).map(datedOf);
  // The lookahead puts the amount before each ";" and at the end: "31.01 Kira; 28.02 Kira" gets
  // 15000 twice.
  const gross = entriesOf(before.replaceAll(/(?=;|$)/g, ' 15000')).map((one) => ({
    ...one,
    withholdingMinor: 3000_00,
  }));
  expect(
    [...paidInGross(entriesOf(told), gross, entriesOf(gone))].map(({ entryDate }) =>
      entryDate.slice(5).split('-').reverse().join('.'),
    ),
  ).toEqual(paid);
});
