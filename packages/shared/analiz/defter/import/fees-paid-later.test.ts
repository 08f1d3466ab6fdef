/*
 * Runs a small bank list against one receipt and checks two things: whether a doubt is raised that
 * the money came in a later quarter, and how many payments remain in the result. The receipt's
 * day, the day its user gave for the money and the words of the bank rows vary by case.
 */
import { expect, test } from 'vitest';
import { parseBookImportRows } from './parse-rows.ts';

/**
 * Fee 30.000 plus VAT 6.000 less 6.000 withheld leaves 30.000, which is the sum of the bank rows
 * below.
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

test.each([
  ['in the next year', receipt('2025-12-30'), [''], LATE, 0],
  ['by a fee’s own word', receipt('2025-12-30'), [' VEKALET ÜCRETİ'], LATE, 0],
  ['in its own quarter', receipt('2026-01-02'), [''], [], 0],
  ['late, as its user has said', receipt('2025-12-30', '2026-01-06'), [''], [], 0],
  ['twice', receipt('2026-01-02'), ['', ''], [], 1],
  ['beside his expert', receipt('2026-01-02'), [' BİLİRKİŞİ ÜCRETİ'], [], 1],
])('a lawyer’s receipt that the bank shows as paid %s', (_, invoice, paid, late, open) => {
  // The first payment falls on 06.01.2026, a second one on 07.01.2026.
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
    invoices: [invoice],
  });
  expect([doubts.filter((doubt) => doubt.includes('makbuzun parası')), payments.length]).toEqual([
    late,
    open,
  ]);
});
