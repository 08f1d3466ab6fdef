/*
 * Checks that the cash plan expects just the part of a planned tax that the bank statement does
 * not show as paid. Two returns are filed, one payment is planned by hand, a statement is imported
 * into a new bank account, and `cashPlan.get` is read last. The plan, the returns and the
 * movements are tied together by sums and wording, as no test links them itself.
 */
import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';
import { pickLines } from '../../testing/test-picked-file.ts';

const PAID = '24.11.2026;VERGİ TAHSİLATI KDV 10/2026;-18240,35;50000';
/**
 * Sends the same sum back a day later, so the balance returns from 50,000 to 68,240.35 and the tax
 * is open again.
 */
const BACK = '25.11.2026;VERGİ TAHSİLATI KDV 10/2026 İPTAL;18240,35;68240,35';

// The stamp duty case plans 791 more than was paid and still expects nothing. In the next one
// 25,856.25 − 18,240.35 leaves 7,615.90, which is exactly the other return, so that stays open. A
// part payment of 10,000 leaves 8,240.35.
test.each<[string, planned: [string, number], lines: string[], expectedLira: number]>([
  ['matched with its movement', ['Ekim KDV', 18_240.35], [PAID], 0],
  ['matched, and sent back', ['Ekim KDV', 18_240.35], [PAID, BACK], 18_240.35],
  ['planned with its stamp duty', ['Ekim KDV', 19_031.35], [PAID], 0],
  ['planned with another one that is open', ['Ekim vergileri', 25_856.25], [PAID], 7_615.9],
  [
    'paid in part',
    ['Ekim KDV', 18_240.35],
    ['24.11.2026;VERGİ TAHSİLATI KDV 10/2026;-10000;50000'],
    8_240.35,
  ],
  ['paid with another', ['Ekim KDV', 18_240.35], ['24.11.2026;VERGİ DAİRESİ TAHSİLATI;-25856,25;50000'], 0],
  ['a premium of another sum', ['SGK primi', 15_000], ['30.11.2026;SGK PRİM TAHSİLATI;-15250;50000'], 0],
  ['not paid', ['Ekim KDV', 18_240.35], ['24.11.2026;MARKET;-100;50000'], 18_240.35],
])(
  'of a planned tax, in the loaded statement %s, the cash plan expects what is open',
  async (_, [title, lira], lines, expectedLira) => {
    const core = await testCore({ now: '2026-12-03T09:00:00.000Z', seeded: true });
    const owner = await core.signedIn('sahip');
    const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
    const { id: companyId } = await owner.call('companies.create', card);
    for (const [kind, odenecekMinor] of [
      ['kdv1', 18_240_35],
      ['muhtasar', 7_615_90],
    ] as const) {
      const filed = { companyId, kind, periodLabel: '2026-10', status: 'verildi' } as const;
      await owner.call('beyanname.kaydet', { ...filed, filedAt: '2026-11-21', totals: { odenecekMinor } });
    }
    const plan = { companyId, kind: 'odeme', source: 'vergi', title, dueDate: '2026-11-30' } as const;
    // Rounding is needed because a product such as 18,240.35 × 100 need not be a whole number in
    // floating point.
    await owner.call('cashflowItems.create', { ...plan, amountMinor: Math.round(lira * 100) });
    const bank = await owner.call('banks.create', { name: 'Kuzey', shortName: 'Kuzey', branch: 'Merkez' });
    const account = { companyId, bankId: bank.id, label: 'Vadesiz', currency: 'TRY' };
    const { id: bankAccountId } = await owner.call('bankAccounts.create', account);
    // The file has to be picked before `statementImport.open`, whose token `apply` then needs.
    pickLines(core, ['Tarih;Açıklama;Tutar;Bakiye', ...lines]);
    const picked = await owner.call('statementImport.open', {});
    const token = picked.status === 'ok' ? picked.token : '';
    await owner.call('statementImport.apply', { companyId, bankAccountId, token });
    const planned = await owner.call('cashPlan.get', { companyId });
    const expected = planned.lines.filter(({ label }) => label.startsWith(title));
    // A settled tax must have no line in the plan at all; a line of zero would fail here.
    expect(expected.map(({ amountMinor }) => (amountMinor ?? 0) / 100)).toEqual(
      expectedLira ? [expectedLira] : [],
    );
  },
);
