/*
 * Takes three monthly returns from filing to payment through the office's calls and checks what
 * the work list tells once only their payment is open. Each case loads one bank statement, with a
 * correction filed afterwards in the last case, and compares the issue codes about payment and
 * lateness. The clock is moved before each filing, so the calls have to run in the order of their
 * dates.
 */
import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';
import { statementsOf } from '../../testing/test-statements.ts';

/**
 * Each payment is 791 more than the amount filed below, for example 8791 for 8,000.00.
 */
const PAID = ['28.09.2026;KDV ÖDEMESİ;-8791', '28.10.2026;KDV ÖDEMESİ;-9791'];

test.each([
  ['all paid by card', ['12.11.2026;KREDİ KARTI ÖDEMESİ;-41000,20'], null, Array(3).fill('odeme_soruluyor')],
  ['the last one not paid', PAID, null, ['gecikmis_is']],
  [
    'a correction of which no statement could show the payment',
    [...PAID, '30.11.2026;KDV ÖDEMESİ;-10791'],
    13_000_00,
    ['odeme_gorunmedi'],
  ],
])('work of which only the payment is open: %s', async (_, lines, correctedMinor, told) => {
  const core = await testCore({ now: '2026-08-01T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId, startedOn: '2026-08-01' });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'KDV' });
  const file = (periodLabel: string, filedAt: string, odenecekMinor: number) => {
    core.setNow(`${filedAt}T09:00:00.000Z`);
    const filed = { companyId, kind: 'kdv1', status: 'verildi', filedAt, periodLabel } as const;
    return owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor } });
  };
  await file('2026-08', '2026-09-25', 8_000_00);
  await file('2026-09', '2026-10-26', 9_000_00);
  await file('2026-10', '2026-11-24', 10_000_00);
  const { candidates } = await owner.call('ofis.donemIsleri', { from: '2026-09-01', to: '2026-11-30' });
  await owner.call('ofis.takvimdenIsOlustur', { items: candidates });
  // The fixed first and last lines make the statement run from 1 September to 30 November in each
  // case.
  const statement = ['01.09.2026;ÜCRET;-10', ...lines, '30.11.2026;POS;2000'];
  await statementsOf(core, owner, companyId, [['2026-12-03', ...statement]]);
  // Filed after the statement's last line, so no loaded line can be of a day after the correction.
  if (correctedMinor) await file('2026-10', '2026-12-10', correctedMinor);
  core.setNow('2026-12-12T09:00:00.000Z');
  const { items } = await owner.call('ofis.donemIsleri', {});
  const codes = items.flatMap(({ issues }) => issues.map(({ code }) => code));
  expect(codes.filter((code) => /^(?:odeme_|gecikmis)/.test(code))).toEqual(told);
});
