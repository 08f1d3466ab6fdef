/*
 * Books a 600,000 generator as an expense (770 against supplier account 320), runs one comparison
 * and expects the comparisons screen to show the resulting finding with its date and text.
 */
import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { testInvoices } from '#main/testing/test-invoices.ts';
import { voucher } from '#main/testing/told-vouchers.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('a voucher that is wrong by itself stands on the screen to which its finding leads', async () => {
  const core = await testCore();
  const { books, owner, companyId, ledger } = await testInvoices(core);
  const periodId = books.period(companyId, 2025).id;
  const machine = voucher('2025-12-11', 'JENERATÖR', null, ['770 Gider', 600_000], ['320 Bayi', -600_000]);
  ledger('2025-01-01', '2025-12-31', machine, periodId);
  // The comparison runs before the page is rendered, because the screen reads findings on opening
  // but calculates only when the user asks for it.
  await owner.call('karsilastirma.calistir', { companyId, periodId, tur: 'beyan_muavin' });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/analiz/karsilastirmalar';
  render(<App />);
  const told = await screen.findByText(/sabit kıymet olabilir: 600\.000,00/);
  expect(told.textContent).toMatch(/11\.12\.2025.*JENERATÖR/);
});
