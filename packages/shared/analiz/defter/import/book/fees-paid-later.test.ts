import { expect, test } from 'vitest';
import { parseBookImportRows } from '../parse-rows.ts';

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

test.each([
  ['on the day of each receipt', ['2025-11-06', '2025-12-06'], [''], []],
  ['that day for two months', ['2025-11-06', '2025-12-06'], ['', ''], ['06.12.2025']],
  ['some days after each receipt', ['2025-11-30', '2025-12-30'], [''], ['30.12.2025']],
])('January’s statement comes before its receipts: a monthly fee was paid %s', (_, days, paid, late) => {
  const invoices = days.map((day) => ({ ...receipt(day), documentNo: day }));
  expect(read(paid, invoices).late).toEqual(late.map((day) => expect.stringContaining(`(${day}, `)));
});
