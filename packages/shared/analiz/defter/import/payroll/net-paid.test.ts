/*
 * Checks which bank payments paidByLists counts as a payroll's net wages. Payments and wages are
 * built as cost entries and matched by sum within a month's span; only the size of ofPayroll is
 * compared. The first test varies the payments, the second the rules of the month.
 */
import { expect, test } from 'vitest';
import type { ListedEntry } from '../book/listed-entries.ts';
import { paidByLists } from '../book/two-lists.ts';
import { costEntry, RULES_OF_2026 as rules } from './testing/wage-costs.ts';

/**
 * The description has both "brüt" and "işveren", so netsOf divides the amount by one plus the
 * employer's share before premiums and tax come off.
 */
const wage = (worker: string, amountMinor: number, withholdingMinor: number) => ({
  ...costEntry('2026-10-31', 'Brüt ücret ve işveren payı', amountMinor),
  counterparty: worker,
  withholdingMinor,
});
// Their net wages are 41.537,16, 33.938,92 and 28.075,50: 103.551,58 in all.
const payroll = [
  wage('Ali Er', 70_858_50, 7_741_80),
  wage('Ece Su', 50_830_63, 1_482_40),
  wage('Can Al', 40_214_03, 0),
];

// 30.000 and 73.551,58 make 103.551,58, so the fee of 36,75 stays out; 33.900 misses Ece Su's wage
// by 38,92.
test.each([
  ['30 TOPLU ÖDEME TALİMATI 103551.58', 1],
  ['15 TOPLU AVANS ÖDEMESİ 30000; 30 TOPLU MAAŞ 73551.58; 30 HESAP ÜCRETİ 36.75', 2],
  ['15 PARA TRANSFERİ 30000; 30 GİDEN FAST 73551.58', 2],
  ['30 GİDEN FAST 33938.92', 1],
  // September's, too.
  ['30 TOPLU ÖDEME 207103.16', 1],
  ['30 TOPLU MAAŞ 207000', 1],
  // Its rest is the next month's.
  ['15 AVANS 10000', 1],
  ['15 PERSONEL AVANSI 10000', 1],
  ['15 AVANS KAYA TOPTAN 10000', 0],
  ['30 GİDEN FAST 33900', 0],
  ['30 KAYA TOPTAN 30000; 30 EGE GIDA 73551.58', 0],
])('of the payments “%s” %i are the payroll’s net wages', (paid, count) => {
  const payments = paid.split('; ').map((one) => {
    const [, day = '', text = '', sum] = /^(\d+) (.*) ([\d.]+)$/.exec(one) ?? [];
    return costEntry(`2026-10-${day}`, text, Math.round(Number(sum) * 100));
  });
  // The same wages again, so both months come to 207.103,16.
  const september = payroll.map((entry) => ({ ...entry, entryDate: '2026-09-30' }));
  const duties = { '2026-09': rules, '2026-10': rules };
  const inBook = [...september, ...payroll];
  expect(paidByLists<ListedEntry>(payments, inBook, false, new Set(), duties).ofPayroll.size).toBe(count);
});

const printed = { costMinor: 161_903_16, stampMinor: null, premiumMinor: null, unrelievedMinor: 0 };

// Three weeks of 15.000 leave the last to decide: 103.676,36 is 124,78 above the usual net, and
// 107.000,10 is exactly the printed sum.
test.each([
  ['before the new year’s least wage is known', 58_676_36, { isWageRaised: true }],
  // Whose premiums are lower, no rate tells.
  ['as a pensioner’s payroll has them', 62_000_10, { columns: [{ ...printed, paidOutMinor: [107_000_10] }] }],
])('weekly wages are the payroll’s %s', (_, last, told) => {
  const january = payroll.map((entry) => ({ ...entry, entryDate: '2027-01-31' }));
  const weeks = ['05', '12', '19', '26'].map((day) =>
    costEntry(`2027-01-${day}`, 'MAAŞ ÖDEMESİ', day === '26' ? last : 15_000_00),
  );
  const duties = { '2027-01': { ...rules, ...told } };
  expect(paidByLists<ListedEntry>(weeks, january, false, new Set(), duties).ofPayroll.size).toBe(4);
});
