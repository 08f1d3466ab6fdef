/*
 * Runs the real operations on a seeded core with a fixed clock to check when a sold machine makes
 * a certificate's contribution pool uncertain. Each row sets the completion visa, the number of
 * spendings at the machine's price and the number of machines bought. The test then creates a
 * company, a certificate, the spendings and the machines in that order, because later calls need
 * the earlier ids, and reads the outcome from the certificate's evaluation.
 */
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { testCore } from '../../../testing/test-core.ts';

const PRICE = 340_000_000;

// The sale is dated 2026-07-15, so a visa of 2026-06-30 comes before it and one of 2026-08-30
// after it. With two machines and one spending, the machine that stayed accounts for that
// spending.
test.each([
  ['its spending is still there', {}, 1, 1, true],
  ['its spending is in the archive', {}, 0, 1, false],
  ['only that of a like machine is left', {}, 1, 2, false],
  ['the investment was complete by then', { completionVisaDate: '2026-06-30' }, 1, 1, false],
  ['it was sold within the investment', { completionVisaDate: '2026-08-30' }, 1, 1, true],
])(
  'a machine that was sold leaves its contribution in doubt where %s',
  async (_, certificate, spendings, bought, isTold) => {
    const core = await testCore({ seeded: true, now: '2026-09-01T09:00:00.000Z' });
    const { call } = await core.signedIn('sahip');
    const { id: companyId } = await call('companies.create', { code: 'ADA', name: 'Ada' });
    const { id: certificateId } = await call('tesvik.certificateAdd', {
      companyId,
      certificateNo: '512',
      investmentMinor: PRICE * 9,
      contributionRate: '0.2',
      discountRate: '0.6',
      applicationDate: '2025-09-01',
      issueDate: '2025-09-22',
      ...certificate,
    });
    const spent: OperationInput<'tesvik.spendingAdd'> = {
      companyId,
      certificateId,
      spentOn: '2026-03-11',
      amountMinor: PRICE,
      kind: 'makine',
      tags: ['vergi'],
    };
    // Neither this spending at twice the price nor the next one of another kind may pass for the
    // machine's own; the row with no further spending fails if either does.
    await call('tesvik.spendingAdd', { ...spent, amountMinor: PRICE * 2 });
    await call('tesvik.spendingAdd', { ...spent, kind: 'bina' });
    for (let count = 0; count < spendings; count++) await call('tesvik.spendingAdd', spent);
    const machine = { purchaseDate: '2026-03-11', kind: 'yeni', amountMinor: PRICE } as const;
    const sold = { eventKind: 'satis', eventDate: '2026-07-15' } as const;
    await call('istisna.kdvKaydet', {
      companyId,
      certificateId,
      title: 'Pres',
      input: { wizard: 'd13', date: '2026-03-11', machineAmountMinor: PRICE * bought },
      machines: Array.from({ length: bought }, (_, index) => ({
        ...machine,
        description: `Pres ${index + 1}`,
        ...(index === 0 && sold),
      })),
    });
    const [found] = await call('tesvik.certificates', { companyId });
    const { contributionPool, comments } = found?.evaluation ?? {};
    expect(contributionPool?.status).toBe(isTold ? 'tahmini' : 'kesin');
    // PRICE is in minor units, so 340,000,000 reads as 3.400.000,00 ₺. A missing evaluation gives
    // undefined here and fails the rows that expect false too.
    expect(comments?.some((text) => text.includes('Pres 1 (15.07.2026 satış, 3.400.000,00 ₺)'))).toBe(isTold);
  },
);
