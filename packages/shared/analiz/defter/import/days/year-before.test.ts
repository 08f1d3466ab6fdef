/*
 * Feeds small January cost lists to ofYearBefore and checks what it moves to the year before. The
 * entries come from costEntry, completed with the row and payment fields of an import, and a
 * callback stands for the old year's book. Most cases look at due, what moves without a word of
 * it; the last adds told, what moves by its text.
 */
import { expect, test } from 'vitest';
import { supportsEarned } from '../payroll/support-taken-off.ts';
import { costEntry } from '../payroll/testing/wage-costs.ts';
import { ofYearBefore } from './year-before.ts';

test.each([
  ['2025-12', 1],
  // An owner's list of months has them beside their wages.
  ['2026-01', 0],
])('of the support in a premium that January pays for %s the old year has %i', (month, count) => {
  const premium = {
    ...costEntry('2026-01-31', 'SGK', 10_868_63),
    rowNo: 2,
    expenseCategory: null,
    collected: true,
    collectedOn: null,
  };
  const supports = supportsEarned([[premium, { supportMinor: 1_269_90, reliefMinor: 0, months: [month] }]]);
  // December's gross wage proves that there was staff: without a wage in either list nothing that
  // is due would move.
  const before = [costEntry('2025-12-31', 'Brüt ücret', 30_881_53)];
  expect(ofYearBefore(supports, () => before).due.size).toBe(count);
});

test.each([
  ['MUHSGK ÖDEMESİ', true],
  ['VERGİ TAHSİLATI 0003', true],
  // Some banks name no tax.
  ['GİB VERGİ ÖDEMESİ', true],
  ['Beyannamenin damga vergisi', false],
  ['ELEKTRİK FATURASI', false],
  ['Ali Kaya · Maliyet', false],
])('what January pays as “%s” beside its first wages is December’s: %s', (description, isDue) => {
  // The wage of 5 January is no month's end, so rows are grouped by rowNo and the payment isn't
  // weighed against this wage.
  const entries = [
    costEntry('2027-01-05', 'MERT SÜNGER MAAŞ', 28_075_50),
    costEntry('2027-01-26', description, 8_934_25),
  ].map((entry, at) => ({
    ...entry,
    rowNo: at + 2,
    expenseCategory: null,
    collected: true,
    collectedOn: null,
  }));
  const { due } = ofYearBefore(entries, () => []);
  // The wage may be due as well, so only row 3, the payment, is looked for.
  expect(Array.from(due, ({ rowNo }) => rowNo).includes(3)).toBe(isDue);
});

// Both days are the month's end, so wage and premium form one group: 12.138,53 is about 43% of
// 28.075,50, and 9.557,02 about 34%.
test.each([
  ['of its wage', 12_138_53, false],
  ['of December’s', 9_557_02, true],
])('a premium in a list of January’s costs is the old year’s where it is a share %s', (_, minor, isDue) => {
  const entries = [costEntry('2026-01-31', 'Maaşlar', 28_075_50), costEntry('2026-01-31', 'SGK', minor)].map(
    (entry, at) => ({ ...entry, rowNo: at + 2, expenseCategory: null, collected: true, collectedOn: null }),
  );
  expect(ofYearBefore(entries, () => []).due.size > 0).toBe(isDue);
});

test.each([
  ['TOPLU MAAŞ ÖDEMESİ', 'SGK PRİMİ 12/2025', 2],
  // Whoever gets as much as in December is a worker, if the premium is that of such a wage.
  ['ALİ KAYA HAVALE', 'SGK TAHSİLAT', 2],
  ['ALİ KAYA HAVALE', 'ELEKTRİK', 0],
])('January’s “%s” goes to the year before together with its “%s”', (wage, premium, count) => {
  const paid = (year: string) => costEntry(`${year}-05`, wage, 22_104_67);
  const entries = [paid('2026-01'), costEntry('2026-01-31', premium, 7_776_96)].map((entry, at) => ({
    ...entry,
    rowNo: at + 2,
    expenseCategory: null,
    collected: true,
    collectedOn: null,
  }));
  // For the bare name the premium decides: 7.776,96 / 22.104,67 is about 0,35. Beside electricity
  // nothing is due, and December isn't even read.
  const { told, due } = ofYearBefore(entries, () => [paid('2025-12')]);
  expect(told.size + due.size).toBe(count);
});
