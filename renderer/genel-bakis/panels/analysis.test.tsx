/*
 * Runs the real app against an in-process core and checks that opening an analysis from the
 * overview also moves the top bar to the analysed period. The core is filled first and connected
 * to the page afterwards, so the first render already finds the company, its periods and its
 * analysis. One more expectation covers the collateral total.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('the top bar goes along to the period whose scores are opened', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD, rememberDays: null });
  const { id: companyId } = await core.request('companies.create', { code: 'A', name: 'A Ltd.' });
  const periodOf = (year: number) => core.request('periods.create', { companyId, year, interimMonths: 12 });
  // Only 2024 gets a trial balance and an analysis, while 2025 is the period shown at the start.
  // With a single period the last expectation would hold without any switch.
  const { id: periodId } = await periodOf(2024);
  await periodOf(2025);
  const rows = [
    { accountCode: '102', debit: '100', credit: '' },
    { accountCode: '500', debit: '', credit: '100' },
  ];
  const { id: trialBalanceId } = await core.request('analizYukleme.elleGiris', { companyId, periodId, rows });
  await core.request('analiz.baslat', { trialBalanceId, jobId: 'a' });
  // An expired letter of guarantee guards nothing any more.
  for (const maturityDate of ['2020-01-31', null])
    await core.request('collaterals.create', {
      companyId,
      collateralType: 'diger',
      bankNameText: 'Ada Bankası',
      amountMinor: 5_00,
      currency: 'TRY',
      maturityDate,
    });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/';
  render(<App />);
  const user = userEvent.setup();
  await screen.findByRole('button', { name: 'Dönem: 2025' });
  // Two collaterals were created, so a count of 1 proves that the one that matured in 2020 is left
  // out and the one without a maturity date is kept.
  await screen.findByText('TRY · 1 kayıt');
  await user.click(await screen.findByTitle('Sağlık ve güven skorunu aç'));
  await screen.findByRole('button', { name: 'Dönem: 2024' });
});
