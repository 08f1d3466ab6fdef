/*
 * Drives the whole app against a test core to check that the ledger opens on the cash account,
 * follows a choice in the account totals, and that the journal lists both accounts. The steps
 * build on each other: login, company, period, trial balance and run come first, then the journal
 * lines go straight into the stores, and only then is the page connected and rendered.
 */
import { render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { insertJournalLines } from '#main/db/stores/belge/journal-lines.ts';
import { getFiscalPeriod } from '#main/db/stores/sirket/periods.ts';
import { testBooks } from '#main/testing/test-books.ts';
import { testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('the ledger walks the cash account first, the journal shows every line', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD, rememberDays: null });
  const { id: companyId } = await core.request('companies.create', { code: 'A', name: 'A Ltd.' });
  const { id: periodId } = await core.request('periods.create', { companyId, year: 2025, interimMonths: 12 });
  // Debit and credit are both 500, so the trial balance is even and matches the journal lines
  // inserted below.
  const rows = [
    { accountCode: '100', debit: '500', credit: '' },
    { accountCode: '500', debit: '', credit: '500' },
  ];
  const mizan = await core.request('analizYukleme.elleGiris', { companyId, periodId, wizardId: 'w', rows });
  await core.request('analiz.baslat', { trialBalanceId: mizan.id, jobId: 'a' });

  const books = testBooks(core.database);
  const period = getFiscalPeriod(books.db, periodId);
  if (!period) throw new Error('Dönem yok.');
  // The import is tied to the same trial balance as the run, and its line count agrees with the
  // two lines that follow.
  const { id } = books.journalImport(period, 1, { trialBalanceId: mizan.id, lineCount: 2 });
  const line = { txDate: '2025-01-01', lineClass: 'acilis', inTrialBalance: true } as const;
  // Amounts are in minor units here: 500_00 is 50000, the 500 of the trial balance.
  insertJournalLines(books.db, id, [
    { ...line, rowNo: 1, accountCode: '100', mainCode: '100', debitMinor: 500_00, creditMinor: 0 },
    { ...line, rowNo: 2, accountCode: '500', mainCode: '500', debitMinor: 0, creditMinor: 500_00 },
  ]);

  // The page's calls go directly to the core's router, so the screens work on the data stored
  // above.
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/analiz/yevmiye-kasa';
  render(<App />);
  const user = userEvent.setup();
  // Waits for a cell with 100 as the sign that the rows have arrived, then reports which of the
  // two codes are present. It suits only lists that contain 100; for the ledger of 500 it would
  // wait until it fails.
  const accountsIn = async (caption: string) => {
    const list = within(await screen.findByRole('region', { name: caption }));
    await list.findAllByRole('cell', { name: '100' });
    return ['100', '500'].filter((code) => list.queryAllByRole('cell', { name: code }).length);
  };
  await user.click(await screen.findByRole('tab', { name: 'Defteri Kebir' }));
  expect(await accountsIn('Defteri kebir')).toEqual(['100']);
  await user.click(screen.getByText('Ana hesap toplamları', { selector: 'summary' }));
  const totals = within(await screen.findByRole('region', { name: 'Ana hesap toplamları' }));
  // A double click opens the row, which hands 500 to the ledger's account filter. The pattern is
  // anchored so that the row is found by its code and not by an amount of 500.
  await user.dblClick(await totals.findByRole('row', { name: /^500/ }));
  const ledger = within(screen.getByRole('region', { name: 'Defteri kebir' }));
  // The old rows may still stand while the new query runs, so the test waits for 100 to go before
  // it looks for 500.
  await waitFor(() => expect(ledger.queryByRole('cell', { name: '100' })).toBeNull());
  await ledger.findByRole('cell', { name: '500' });
  await user.click(screen.getByRole('tab', { name: 'Yevmiye' }));
  // The journal tab mounts its own list without an account filter, so the choice of 500 doesn't
  // carry over.
  expect(await accountsIn('Yevmiye')).toEqual(['100', '500']);
});
