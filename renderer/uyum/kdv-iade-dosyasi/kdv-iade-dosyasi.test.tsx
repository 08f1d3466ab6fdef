/*
 * Checks the ledger choice of the refund file through the rendered page, with its calls dispatched
 * to the router of a test core rather than to mocked answers.
 */
import { screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { renderInKit } from '#kit/testing/kit-frame.tsx';
import { testCore } from '#main/testing/test-core.ts';
import { testInvoices } from '#main/testing/test-invoices.ts';
import { connectPage } from '../../app/testing/bridge.ts';
import { KdvIadeDosyasi } from './kdv-iade-dosyasi.tsx';

test('the purchases are compared with the ledger that is chosen among several', async () => {
  const core = await testCore({ seeded: true });
  const { companyId, store, ledger, owner } = await testInvoices(core);
  await store({ no: 'A1', buys: true, lines: [[1000, 20]] });
  // The invoice of 1000 at 20 percent carries 200 of VAT, which this March ledger books under the
  // same number A1. The second ledger ends in February; it has to exist because the picker stays
  // hidden with fewer than two.
  ledger('2025-03-01', '2025-03-31', [['2025-03-10', '191.01', 200, 0, 'A1']]);
  ledger('2025-01-01', '2025-02-28', [['2025-02-10', '191.01', 70, 0, 'A0']]);
  connectPage((name, payload) => core.router.dispatch(name, payload));
  const user = userEvent.setup();
  renderInKit(
    <KdvIadeDosyasi companyId={companyId} tur="ihracat" donem="2025-03" iadeGirdisi={null} />,
    owner.user,
  );
  await user.click(screen.getByRole('button', { name: 'Dosyayı hazırla' }));
  await screen.findByText('191 borç hareketi');
  // Checked after the comparison has appeared, since the text would also be absent while the file
  // is still loading.
  expect(screen.queryByText(/muavin yok/)).toBeNull();
  await user.click(screen.getByRole('combobox', { name: '191 karşılaştırmasının muavini' }));
  await user.click(await screen.findByRole('option', { name: /01\.01\.2025/ }));
  await screen.findByText(/muavin yok/);
});
