/*
 * Checks whether the calculation of 2026 warns that the saved one of 2025 used a contribution
 * which the ledger lacks. Each case saves the calculation of 2025 first, then moves the clock,
 * writes to the ledger or the certificate, and at last calculates 2026. That order matters,
 * because unwrittenUses compares the creation time of ledger records with that of the calculation.
 * A warning must also turn the used contribution from a settled figure into an estimate.
 */
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { testCore } from '../../../testing/test-core.ts';

/**
 * A million lira in minor units, so the amounts below need no further conversion.
 */
const MILLION = 1_000_000_00;

interface Case {
  certificate?: Partial<OperationInput<'tesvik.certificateAdd'>>;
  spentOn?: string;
  /**
   * The day on which the calculation of 2025 is saved. It is 2026-04-20 unless a case says
   * otherwise; a day within 2025 makes the calculation too early to count.
   */
  savedOn?: string;
  /** Of the year, and of its third quarter. */
  written?: Record<string, number>;
  /** Used before the ledger, in millions. */
  typed?: number;
  archived?: boolean;
  senaryo?: 'projeksiyon';
  /**
   * The amount that the warning must name; without it no warning may appear. Ten million use 1.5
   * million, or 0.15 for each lira, so the 4 million written for the third quarter cover 600,000
   * and leave 900,000.
   */
  told?: string;
}

// Ten million of earnings have used 1.5 million of the 2.7 million that were earned.
test.each<[string, Case]>([
  ['forgotten', { told: '1.500.000,00 ₺' }],
  ['of which the ledger has the third quarter', { written: { '2025-Q3': 4 }, told: '900.000,00 ₺' }],
  ['written for the year, even if for less', { written: { 2025: 6 } }],
  ['typed on the certificate since', { typed: 1.5 }],
  [
    'beside an earlier year’s that the certificate has',
    {
      certificate: {
        applicationDate: '2024-01-10',
        issueDate: '2024-02-02',
        usedContributionMinor: MILLION,
      },
      told: '1.500.000,00 ₺',
    },
  ],
  [
    'beside an earlier year’s that was written since',
    {
      certificate: { applicationDate: '2024-01-10', issueDate: '2024-02-02' },
      spentOn: '2024-06-12',
      written: { 2024: 4 },
      told: '1.500.000,00 ₺',
    },
  ],
  ['from before the year was over', { savedOn: '2025-11-20' }],
  ['whose calculation is in the archive', { archived: true }],
  ['of a projection', { senaryo: 'projeksiyon' }],
])('a year’s use is told to later years where the ledger lacks it: %s', async (_, one) => {
  const { certificate = {}, spentOn = '2025-06-12', savedOn = '2026-04-20', written = {} } = one;
  const { typed, archived, senaryo, told } = one;
  const { setNow, signedIn } = await testCore({ seeded: true, now: `${savedOn}T09:00:00.000Z` });
  const owner = await signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'MESE', name: 'Meşe' });
  const { id: certificateId } = await owner.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '541',
    investmentMinor: 9 * MILLION,
    contributionRate: '0.3',
    discountRate: '0.6',
    regime: '3305',
    applicationDate: '2025-01-10',
    issueDate: '2025-02-02',
    ...certificate,
  });
  await owner.call('tesvik.spendingAdd', {
    companyId,
    certificateId,
    spentOn,
    amountMinor: 9 * MILLION,
    kind: 'makine',
    tags: ['vergi'],
  });
  const calculate = (yil: number) => ({
    yil,
    donem: String(yil),
    senaryo: 'gerceklesen' as const,
    kurumlar: { ticariBilancoKariMinor: 10 * MILLION },
    donemKazanci: { yatirimMinor: 10 * MILLION },
    belgeler: [{ belgeId: certificateId }],
  });
  // The scenario is spread last so that it replaces the realised one from calculate, and only in
  // the case that sets it.
  const hesap = { arac: 'indirimliKv' as const, girdi: { ...calculate(2025), ...(senaryo && { senaryo }) } };
  const saved = await owner.call('vergiHesap.kaydet', { companyId, title: '2025', hesap });
  if (archived)
    await owner.call('vergiHesap.durum', {
      id: saved.id,
      version: saved.version,
      status: 'arsiv',
      reason: 'Deneme',
    });
  // Ledger records written from here on are younger than the saved calculation. A use of 2024
  // written now can't have been known to it, so it must not reduce what is missing for 2025.
  setNow('2027-04-10T09:00:00.000Z');
  for (const [period, millions] of Object.entries(written))
    await owner.call('tesvik.useAdd', {
      companyId,
      certificateId,
      period,
      source: 'yatirim',
      taxableBaseMinor: millions * MILLION,
    });
  const [row] = await owner.call('tesvik.certificates', { companyId });
  // Sends the row back as it was read, with only the used contribution changed. The typed 1.5
  // million equal the whole use of 2025, so nothing is left to tell.
  if (typed && row)
    await owner.call('tesvik.certificateUpdate', { ...row, usedContributionMinor: typed * MILLION });
  const { kalemler, uyarilar } = await owner.call('vergiHesap.indirimliKv', {
    companyId,
    girdi: calculate(2026),
  });
  const used = kalemler.find(({ key }) => key === 'kullanilanKatki')?.figure;
  // Without an expected amount the search text starts right after the number, so a warning about
  // any amount would fail the case.
  expect([
    used?.status,
    uyarilar.join().includes(`${told ?? ''} tutarı Katkı Kullanım Defteri’nde yok`),
  ]).toEqual(told ? ['tahmini', true] : ['kesin', false]);
});
