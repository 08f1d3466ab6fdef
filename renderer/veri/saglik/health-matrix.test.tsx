/*
 * Runs the whole app against a test core to check that a matrix cell leads to the right screen for
 * a company that was not the current one. The page's calls go through connectPage to the core's
 * router, so the click, the change of company and period, and the opened summary are exercised
 * together.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('a missing analysis of another company’s book leads to that company’s summary', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const shop = { code: 'BAKKAL', name: 'Bakkal', companyType: 'SAHIS', bookType: 'isletme' } as const;
  const { id: companyId } = await owner.call('companies.create', shop);
  // Two years make the choice of period matter: the test clicks 2024, and 2025 would be the wrong
  // result.
  for (const year of [2024, 2025]) await owner.call('periods.create', { companyId, year, interimMonths: 12 });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/veri/saglik';
  render(<App />);
  const user = userEvent.setup();
  const cell = await screen.findByRole('button', { name: 'Bakkal, 2024, Analiz: Yok' });
  // Ada has no periods and therefore no matrix cells, so this button lies outside the matrix.
  // Waiting for it shows that Ada is named there before the switch.
  await screen.findByRole('button', { name: /Ada/ });
  await user.click(cell);
  await user.click(screen.getByRole('button', { name: 'Hesap özetini aç' }));
  await screen.findByRole('heading', { name: 'İşletme Hesabı Özeti' });
  // The summary is open by now, so the buttons naming Bakkal and 2024 show that the company and
  // the period have both moved.
  expect(screen.getByRole('button', { name: /Bakkal/ })).toBeTruthy();
  expect(screen.getByRole('button', { name: /2024/ })).toBeTruthy();
});
