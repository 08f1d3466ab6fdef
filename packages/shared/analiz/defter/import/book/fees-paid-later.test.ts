/*
 * Runs January 2026 bank rows through `parseBookImportRows` beside receipts, invoices and payrolls
 * that mostly date from the months before. The first two tables go through `read`, which reduces
 * the result to the doubts about late receipts and the number of payments left open. The later
 * tests read the result directly, for December's wages, premiums and bills that January pays.
 */
import { expect, test } from 'vitest';
import { parseBookImportRows } from '../parse-rows.ts';

/**
 * The bank shows exactly the fee, because the VAT and the tax withheld cancel out: 30.000 + 6.000
 * - 6.000 = 30.000.
 */
const receipt = (entryDate: string, collectedOn: string | null = null) => ({
  entryDate,
  documentNo: '102',
  kind: 'gelir' as const,
  counterparty: 'Boz Tekstil A.Ş.',
  description: 'Dava',
  amountMinor: 30_000_00,
  vatMinor: 6000_00,
  vatWithheldMinor: 0,
  withholdingMinor: 6000_00,
  collected: true,
  collectedOn,
});
const LATE = [expect.stringContaining('30.12.2025, 30.000,00 ₺; parası 06.01.2026')];

function read(paid: readonly string[], invoices: readonly ReturnType<typeof receipt>[]) {
  // The first payment falls on 06.01.2026 and a second on 07.01.2026, which the expected days
  // below rely on.
  const rows = [
    ['Tarih', 'Açıklama', 'Tutar'],
    ...paid.map((words, at) => [`0${at + 6}.01.2026`, `GELEN EFT BOZ TEKSTİL A.Ş.${words}`, 30_000]),
  ];
  const { doubts, payments } = parseBookImportRows(rows, {
    headerRow: 0,
    mapping: { date: 0, description: 1, amount: 2 },
    defaultKind: 'gelir',
    bookType: 'serbest_meslek',
    startDate: '2026-01-01',
    endDate: '2026-12-31',
    today: '2026-02-01',
    invoices,
  });
  return { late: doubts.filter((doubt) => doubt.includes('makbuzun parası')), open: payments.length };
}

// A doubt needs a receipt from before the year and no `collectedOn` that already explains the
// payment. One receipt settles one payment, so the second of two stays open, as does an expert's
// fee of the same sum from the same payer.
test.each([
  ['in the next year', receipt('2025-12-30'), [''], LATE, 0],
  ['by a fee’s own word', receipt('2025-12-30'), [' VEKALET ÜCRETİ'], LATE, 0],
  ['in its own quarter', receipt('2026-01-02'), [''], [], 0],
  ['late, as its user has said', receipt('2025-12-30', '2026-01-06'), [''], [], 0],
  ['twice', receipt('2026-01-02'), ['', ''], [], 1],
  ['beside his expert', receipt('2026-01-02'), [' BİLİRKİŞİ ÜCRETİ'], [], 1],
])('a lawyer’s receipt that the bank shows as paid %s', (_, invoice, paid, late, open) => {
  expect(read(paid, [invoice])).toEqual({ late, open });
});

// Receipts on the 6th of each month suggest that 06.01 pays January's own fee, whose receipt is
// yet to come. Only a second payment is then left over for December. Receipts at the month's end
// leave 06.01 to pay the one of 30.12.
test.each([
  ['on the day of each receipt', ['2025-11-06', '2025-12-06'], [''], []],
  ['that day for two months', ['2025-11-06', '2025-12-06'], ['', ''], ['06.12.2025']],
  ['some days after each receipt', ['2025-11-30', '2025-12-30'], [''], ['30.12.2025']],
])('January’s statement comes before its receipts: a monthly fee was paid %s', (_, days, paid, late) => {
  // Each receipt needs its own number, since `receipt` gives 102 to all of them.
  const invoices = days.map((day) => ({ ...receipt(day), documentNo: day }));
  expect(read(paid, invoices).late).toEqual(late.map((day) => expect.stringContaining(`(${day}, `)));
});

// December's rest is 44.439,36 - 30.409,10 - 13.413,94 = 616,32. The bill is paid with its VAT,
// 22.500 + 4.500 = 27.000, but the doubt names it without.
test.each([
  ['serbest_meslek' as const, ['(KDV hariç 22.500,00 ₺)'], ['2', '3'], 616_32],
  ['isletme' as const, [], [], 0],
])('what January pays of December’s costs is asked about in a book of %s', (bookType, bills, wages, rest) => {
  const cost = {
    ...receipt('2025-12-16'),
    kind: 'gider' as const,
    counterparty: 'Dentaş Dental Ltd',
    description: 'Sarf malzemesi',
    amountMinor: 22_500_00,
    vatMinor: 4500_00,
    withholdingMinor: 0,
  };
  // Both months cost the same, so the sum can't tell which one a payment is for. November's
  // payroll, though nothing here pays it, must not add to the rest.
  const payrolls = ['2025-11-30', '2025-12-31'].map((entryDate, at) => ({
    ...cost,
    entryDate,
    documentNo: null,
    documentType: 'diger' as const,
    vatRate: '0',
    counterparty: 'Merve Işık',
    description: 'Brüt ücret ve işveren payı',
    amountMinor: 44_439_36,
    vatMinor: 0,
    sourceRef: `bordro.csv, satır ${at + 2}`,
  }));
  const rows = [
    ['Tarih', 'Açıklama', 'Tutar'],
    ['03.01.2026', 'MERVE IŞIK MAAŞ', -30_409.1],
    ['30.01.2026', 'SGK PRİM TAHSİLATI 12/2025', -13_413.94],
    ['14.01.2026', 'DENTAŞ DENTAL LTD FATURA ÖDEMESİ', -27_000],
    ['15.01.2026', 'DANIŞMANLIK', 12_000],
  ];
  const { doubts, paidLater, paidEarlierMinor } = parseBookImportRows(rows, {
    headerRow: 0,
    mapping: { date: 0, description: 1, amount: 2 },
    defaultKind: 'gelir',
    bookType,
    startDate: '2026-01-01',
    endDate: '2026-12-31',
    today: '2026-02-01',
    invoices: [cost],
    listed: payrolls,
  });
  expect(paidLater).toEqual(wages);
  // What is left of December's wage may have been paid in December.
  expect(paidEarlierMinor).toBe(rest);
  expect(doubts.filter((doubt) => doubt.includes('alış faturası'))).toEqual(
    bills.map((sum) => expect.stringContaining(sum)),
  );
});

test('what January pays of December’s wages is a cost once, though another list has it by other words', () => {
  // The premium of 13.413,94 stands in a second file, four days before the bank's row and in other
  // words.
  const listed = [
    { entryDate: '2025-12-31', description: 'Brüt ücret ve işveren payı', amountMinor: 44_439_36 },
    { entryDate: '2026-01-26', description: 'Sekreter SGK Aralık', amountMinor: 13_413_94 },
  ].map((cost, at) => ({
    ...receipt(cost.entryDate),
    ...cost,
    kind: 'gider' as const,
    documentNo: null,
    documentType: 'diger' as const,
    vatRate: '0',
    counterparty: at ? null : 'Merve Işık',
    vatMinor: 0,
    withholdingMinor: 0,
    sourceRef: `liste ${at}.csv, satır 2`,
  }));
  const rows = [
    ['Tarih', 'Açıklama', 'Tutar'],
    ['03.01.2026', 'MERVE IŞIK MAAŞ', -30_409.1],
    ['30.01.2026', 'SGK PRİM TAHSİLATI 12/2025', -13_413.94],
    ['15.01.2026', 'DANIŞMANLIK', 12_000],
  ];
  const { payments, paidLater } = parseBookImportRows(rows, {
    headerRow: 0,
    mapping: { date: 0, description: 1, amount: 2 },
    defaultKind: 'gelir',
    bookType: 'serbest_meslek',
    startDate: '2026-01-01',
    endDate: '2026-12-31',
    today: '2026-02-01',
    listed,
  });
  // Both rows stay payments, but only the wage in row 2 counts as paid later. Were row 3 there
  // too, the premium that the other list has would be a cost twice.
  expect([payments.map(({ rowNo }) => rowNo), paidLater]).toEqual([[2, 3], ['2']]);
});
