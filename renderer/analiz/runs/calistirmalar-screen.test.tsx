/*
 * Drives the analysis runs screen through the whole app, with a test core answering the calls, and
 * checks the stored result as well as the messages. A shared setup makes one company and period,
 * analyses a first trial balance and enters a later one. The tests then renew a run, reject a
 * draft and withdraw an analysis, and a last one checks the summary function without rendering.
 */
import { render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';
import { calistirmalarOzeti } from './runs-summary.ts';

/**
 * Amounts are text, and the side that is not given stays an empty string.
 */
const row = (accountCode: string, debit: string, credit = '') => ({ accountCode, debit, credit });
/**
 * Balanced with 500 on each side.
 */
const SOUND = [row('100', '500'), row('500', '', '500')];
/** Owes more than it has: the analysis wants to know why that is accepted. */
const IN_DEBT = [row('100', '100'), row('320', '', '300'), row('500', '', '50'), row('580', '250')];

/** The screen of a period with one analysis and a trial balance that came later, analysed or not. */
async function open(isAnalysed = false) {
  const core = await testCore();
  addUser(core, 'ada');
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD, rememberDays: null });
  const { id: companyId } = await core.request('companies.create', { code: 'A', name: 'A Ltd.' });
  const period = await core.request('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const place = { companyId, periodId: period.id, wizardId: 'w' };
  const first = await core.request('analizYukleme.elleGiris', { ...place, rows: SOUND });
  await core.request('analiz.baslat', { trialBalanceId: first.id, jobId: 'a' });
  // The clock moves on before the second entry, so that its trial balance counts as the later one.
  core.setNow('2026-01-15T09:10:00.000Z');
  // These rows balance too: 100 + 250 in debit against 300 + 50 in credit.
  const later = await core.request('analizYukleme.elleGiris', { ...place, rows: IN_DEBT });

  // The second analysis raises a warning, so it needs an acceptance and a reason; the first one
  // went through without.
  const acceptance = { acceptWarnings: true, warningReason: 'Sermaye artırımı sürüyor' };
  if (isAnalysed)
    await core.request('analiz.baslat', { trialBalanceId: later.id, jobId: 'b', ...acceptance });

  // The bridge and the address have to be in place before the render, because the app calls the
  // core and picks its page as it starts.
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/veri/calistirmalar';
  render(<App />);
  return { core, companyId, later, user: userEvent.setup() };
}

// The number is the version that the renewal will create: one existing run leads to 2, two lead to
// 3.
test.each([
  [2, 'waits for its analysis'],
  [3, 'has been analysed'],
])('run %i, renewed from the first one, is of the later trial balance, which %s', async (version) => {
  const { core, companyId, later, user } = await open(version === 3);
  await screen.findByText(version === 3 ? 'Eski sürüm' : 'Yeni mizan var');
  // The last row is the oldest run, which is the one to renew. The fallback to the body is there
  // for the type, as `at` may return undefined.
  await user.click(screen.getAllByRole('button', { name: 'Satır eylemleri' }).at(-1) ?? document.body);
  await user.click(await screen.findByRole('menuitem', { name: 'Yeniden analiz et' }));
  const question = within(await screen.findByRole('dialog'));
  await user.type(question.getByLabelText(/^Gerekçe/), 'Sermaye artırımı sürüyor');
  await user.click(question.getByRole('button', { name: 'Analiz et' }));

  await screen.findByText(`Yeni sürüm kaydedildi: 2025, sürüm ${version}.`);
  const [run] = await core.request('analiz.calistirmalar', { companyId });
  // The row clicked belongs to the first trial balance, yet the new run must use the later one.
  expect(run).toMatchObject({ trialBalanceId: later.id, warningReason: 'Sermaye artırımı sürüyor' });
});

test('a draft that was left behind is rejected, and a wrong analysis withdrawn', async () => {
  const { core, companyId, user } = await open();
  await user.click(await screen.findByRole('button', { name: 'Reddet' }));
  await giveReason('Reddet');
  await screen.findByText('Taslak reddedildi.');
  await user.click(screen.getByRole('button', { name: 'Satır eylemleri' }));
  await user.click(await screen.findByRole('menuitem', { name: 'Geri çek' }));
  await giveReason('Geri çek');
  await screen.findByText('Analiz geri çekildi; dönemin başka analizi yok.');
  expect(await core.request('analiz.calistirmalar', { companyId })).toEqual([]);
  await screen.findByRole('heading', { name: /için henüz çalıştırma yok/ });

  // Searches inside the dialog, because the page behind it may have a button of the same name.
  async function giveReason(confirm: string) {
    const dialog = within(await screen.findByRole('dialog'));
    await user.type(dialog.getByLabelText(/^Gerekçe/), 'Başka şirketin mizanı');
    await user.click(dialog.getByRole('button', { name: confirm }));
  }
});

test('a trial balance of a period without an analysis is work that waits', () => {
  const analysed = { periodLabel: '2024', yeniMizanVar: false };
  // A company without runs and one whose runs are of another period must give the same advice.
  for (const runs of [[], [analysed]]) {
    const { attention, next } = calistirmalarOzeti('Ada', runs, ['2025']);
    expect(attention).toEqual(['Mizanı yüklü, analizi yapılmamış dönem: 2025.']);
    expect(next).toEqual([expect.stringContaining('Analiz et')]);
  }
});
