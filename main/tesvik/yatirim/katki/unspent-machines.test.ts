/*
 * Checks when a certificate's evaluation tells of listed machines that its spendings leave out.
 * Each case sets up one certificate with its own spendings and machines, reads it back through the
 * service and picks the comment by its opening words. The clock stands at 2026-06-01, later than
 * the invoice dates, so no invoice is in the future.
 */
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { testCore } from '../../../testing/test-core.ts';

const tl = (lira: number) => lira * 100;
const MILLION = 1_000_000;

type Machine = Partial<OperationInput<'tesvikYasam.machineSave'>>;
const machine = (lira: number, more: Machine = {}): Machine => ({
  amountMinor: tl(lira),
  invoiceDate: '2026-03-10',
  ...more,
});
/**
 * Prices the machine at 50 lira to the euro: 4 million lira become 80,000 euros, with the lira
 * value beside them. A sum that took amountMinor for lira would be wrong by that factor.
 */
const inEuro = (lira: number) =>
  machine(lira / 50, { currency: 'EUR', amountTryMinor: tl(lira), origin: 'ithal' });

// In the first case 10 million are listed and 6 million spent; the gap of 4 million is a whole
// machine and more than a quarter of the spendings. In the fourth the gap is 50,000: more than the
// small machine's 30,000, but far below a quarter of 6,030,000, so nothing is told.
test.each<[string, number[], Machine[], string | null]>([
  [
    'one that nobody wrote down as spent',
    [6 * MILLION],
    [machine(6 * MILLION), inEuro(4 * MILLION)],
    '4.000.000,00 ₺',
  ],
  ['a year’s sum for all of them', [10 * MILLION], [machine(6 * MILLION), inEuro(4 * MILLION)], null],
  ['a price with its VAT, or at another day’s rate', [5 * MILLION], [machine(6 * MILLION)], null],
  [
    'a small one beside a large one at another rate',
    [6 * MILLION, 30_000],
    [inEuro(6_050_000), machine(30_000)],
    null,
  ],
  ['one that is only ordered', [], [machine(4 * MILLION, { invoiceDate: null })], null],
  ['one from before the application', [], [machine(4 * MILLION, { invoiceDate: '2025-05-01' })], null],
])(
  'machines of the list that are among no spendings are told beside the contribution: %s',
  async (_, spent, machines, told) => {
    const core = await testCore({ now: '2026-06-01T09:00:00.000Z' });
    const owner = await core.signedIn('sahip');
    const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
    const { id: certificateId } = await owner.call('tesvik.certificateAdd', {
      companyId,
      certificateNo: '512',
      investmentMinor: tl(30 * MILLION),
      contributionRate: '0.2',
      discountRate: '0.6',
      applicationDate: '2025-09-01',
      issueDate: '2025-09-22',
    });
    const here = { companyId, certificateId };
    for (const lira of spent)
      await owner.call('tesvik.spendingAdd', {
        ...here,
        spentOn: '2026-03-10',
        amountMinor: tl(lira),
        kind: 'makine',
        tags: ['vergi'],
      });
    // The zero only satisfies the contract's required field; each case's own amount comes later in
    // the spread and replaces it.
    for (const one of machines)
      await owner.call('tesvikYasam.machineSave', { ...here, description: 'Pres', amountMinor: 0, ...one });
    const [certificate] = await owner.call('tesvik.certificates', { companyId });
    const comments = certificate?.evaluation.comments.filter((text) =>
      text.startsWith('Makine listesindeki'),
    );
    expect(comments).toEqual(told ? [expect.stringContaining(told)] : []);
  },
);
