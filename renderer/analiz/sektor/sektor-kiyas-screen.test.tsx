/*
 * Walks through the sector comparison in the whole app, drawn in the test page and connected to a
 * test core. It starts with a run that has no sector data, uploads a set by way of the empty
 * screen, and then switches between the annualised and the interim view. At the end it analyses
 * the same trial balance again and checks that the new run was scored by the sector's bands. The
 * steps build on each other and can't be reordered.
 */
import { cleanup, render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { pickSectorFile, testSectorFile, testSectorSet } from '#main/testing/test-sector.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

/** Half a year in which assets of 1,000 earned 50. */
const ROWS = [
  { accountCode: '100', debit: '1000', credit: '' },
  { accountCode: '320', debit: '', credit: '500' },
  { accountCode: '500', debit: '', credit: '450' },
  { accountCode: '600', debit: '', credit: '200' },
  { accountCode: '621', debit: '150', credit: '' },
];

test('the empty screen leads to the upload; then an interim ratio is scored only while it is annualised', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD, rememberDays: null });
  const { id: companyId } = await core.request('companies.create', {
    code: 'A',
    name: 'A Ltd.',
    naceCode: '46.51',
  });
  // Six months make the period an interim one, so a yearly ratio doubles the result of the period.
  const period = await core.request('periods.create', { companyId, year: 2025, interimMonths: 6 });
  const mizan = await core.request('analizYukleme.elleGiris', { companyId, periodId: period.id, rows: ROWS });
  // This run is made before any sector data exists, which is what brings up the empty screen and
  // later the advice to run again.
  await core.request('analiz.baslat', { trialBalanceId: mizan.id, jobId: 'a' });
  // Sets up the file that the upload button will receive further down. It has three quartiles each
  // for two ratios.
  pickSectorFile(
    core,
    testSectorFile([testSectorSet({ CARI_ORAN: ['1', '1.3', '1.9'], ROA: ['0.01', '0.04', '0.08'] })]),
  );

  // Sends the calls of the page to the router of the core, so the screen works on the data created
  // above.
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/analiz/sektor-kiyas';
  render(<App />);
  const user = userEvent.setup();
  await user.click(await screen.findByRole('button', { name: 'Sektör verisi sekmesini aç' }));
  await user.click(await screen.findByRole('button', { name: 'Sektör verisi yükle' }));
  await screen.findByText(/^sektor\.json: 1 yeni set eklendi/);
  await screen.findByText('Toptan ticaret');

  window.history.back();
  await screen.findByText(/analizi yeniden çalıştırın/);
  // Looks the row up at each call, so after a click it reads the table as it is then.
  const row = (name: RegExp) => within(screen.getByRole('row', { name }));
  // Sales of 200 less costs of 150 leave 50. Annualised that is 100, and on assets of 1,000 it
  // gives 10 percent, above the upper quartile of 0.08.
  row(/^Aktif Kârlılığı/).getByText('%10,0');
  row(/^Aktif Kârlılığı/).getByText('Olumlu');

  await user.click(await screen.findByRole('button', { name: 'Dönemsel' }));
  // The interim view takes the 50 as it is: 50 of 1,000 is 5 percent.
  row(/^Aktif Kârlılığı/).getByText('%5,0');
  // queryByText returns null when nothing matches, whereas getByText would throw, so absence has
  // to be tested this way.
  expect(row(/^Aktif Kârlılığı/).queryByText('İyi')).toBeNull();
  row(/^Aktif Kârlılığı/).getByText('Puanlanmaz');
  // Cari Oran is made of balances and isn't annualised, so it keeps its score in the interim view.
  row(/^Cari Oran/).getByText('Olumlu');

  // The second run starts after the upload, so it can take its bands from the set.
  const again = await core.request('analiz.baslat', { trialBalanceId: mizan.id, jobId: 'b' });
  // The first app must be unmounted before the second is rendered, or the queries would find
  // elements of both.
  cleanup();
  window.location.hash = `/analiz/sektor-kiyas?calistirma=${again.id}`;
  render(<App />);
  // Two, because the uploaded set has quartiles for CARI_ORAN and ROA alone.
  await screen.findByText(/^Bu çalıştırmada 2 oranın bandı .* \(NACE 46\.51\);/);
  expect(screen.queryByText(/analizi yeniden çalıştırın/)).toBeNull();

  // Assets of 1,000 against the 500 on account 320 give 2,00, which the dialog must state.
  await user.click(screen.getByRole('button', { name: 'Cari Oran' }));
  await within(await screen.findByRole('dialog')).findByText(/^Cari Oran 2,00 kat/);
});
