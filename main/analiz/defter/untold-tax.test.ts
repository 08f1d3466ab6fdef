import { expect, test } from 'vitest';
import { D } from '#shared/money/decimal.ts';
import { assumedOfRentsPaid, type TaxedEntry, untoldOfFees } from './untold-tax.ts';

const fee = (description: string, withholding = 0, source: TaxedEntry['source'] = 'dbs_excel') =>
  ({
    kind: 'gelir',
    date: '2026-01-14',
    description,
    source,
    counterparty: 'Ergene At Çiftliği Ltd. Şti.',
    expenseCategory: null,
    amount: D(7_200),
    vat: D(720),
    withholding: D(withholding),
  }) satisfies TaxedEntry;

test.each([
  ['Paraziter ve vitamin', 'dbs_excel', 0],
  ['Satılan ilaçlar', 'elle', 0],
  ['İlaç bedeli', 'elle', 0],
  ['Aralık at muayenesi', 'dbs_excel', 1],
  ['Gece nöbeti', 'elle', 1],
] as const)(
  'beside a company’s fee with its withheld tax “%s” (%s) is told %i times to lack it',
  (description, source, told) => {
    const [examined, other] = [fee('At muayenesi', 1_440), fee(description, 0, source)];
    expect(untoldOfFees([examined, other], [examined, other])).toHaveLength(told);
  },
);

test('a rent without withheld tax is told once, and with the tax of the whole where it says that it is gross', () => {
  const rent = (description: string, lira: number, vat = 0) => ({
    ...fee(description),
    kind: 'gider' as const,
    counterparty: 'Veli Tok',
    expenseCategory: 'kira',
    amount: D(lira),
    vat: D(vat),
  });
  const taxed = { ...rent('Elektrik', 900, 180), expenseCategory: 'enerji' };
  const told = (now: TaxedEntry, ...before: TaxedEntry[]) => assumedOfRentsPaid([now, taxed], before).length;
  const january = rent('Ocak kirası', 20_000);
  expect([
    told(january),
    told(rent('Şubat kirası', 20_000), january),
    told(rent('Şubat kirası', 25_000), january),
    told(rent('Şubat kirası', 20_000), { ...january, source: 'elle' }),
  ]).toEqual([1, 0, 1, 1]);
  expect(assumedOfRentsPaid([rent('Ocak kirası (brüt)', 20_000), taxed], [])).toEqual([
    expect.stringMatching(/^Ödenen brüt kirada .*: kesilecek vergi 4\.000,00 ₺/),
  ]);
});
