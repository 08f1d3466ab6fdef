/*
 * Drives the score screen through the whole app against a test core, with trial balances small
 * enough to check by hand. openScores enters the years, runs an analysis for each and opens the
 * last run; the tests then read the page as a user would. One test has a year to compare with, the
 * other has none and checks how gaps are named.
 */
import { render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

/** Balances by account, credits negative. */
type Year = Readonly<Record<number, number>>;

/**
 * Each year must balance: here debits and credits are both 1400, in the next year both 2050. The
 * profit of 1000 − 900 = 100 comes back there as the credit on 570.
 */
const FIRST: Year = { 102: 300, 120: 200, 320: -250, 500: -150, 600: -1000, 621: 700, 632: 200 };
/** Sales are up by half, but the customers haven't paid: a profit of 75 used 125 of cash. */
const SECOND: Year = { 102: 175, 120: 450, 320: -300, 500: -150, 570: -100, 600: -1500, 621: 1125, 632: 300 };

async function openScores(...years: Year[]) {
  const core = await testCore();
  addUser(core, 'ada');
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD, rememberDays: null });
  const { id: companyId } = await core.request('companies.create', { code: 'A', name: 'A Ltd.' });
  let runId = '';
  // The years go in one after the other, so the earlier one is already analysed when the next run
  // starts and can serve as its comparison.
  for (const [index, balances] of years.entries()) {
    const period = await core.request('periods.create', { companyId, year: 2024 + index, interimMonths: 12 });
    // The sign picks the column: 300 on 102 becomes a debit of 300, −250 on 320 a credit of 250.
    const rows = Object.entries(balances).map(([accountCode, amount]) => ({
      accountCode,
      debit: amount > 0 ? `${amount}` : '',
      credit: amount < 0 ? `${-amount}` : '',
    }));
    const mizan = await core.request('analizYukleme.elleGiris', { companyId, periodId: period.id, rows });
    runId = (await core.request('analiz.baslat', { trialBalanceId: mizan.id, jobId: `a${index}` })).id;
  }
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  // Set before the render, so the app starts on this run's score screen.
  window.location.hash = `/analiz/saglik-skoru?calistirma=${runId}`;
  render(<App />);
  await screen.findByText('Sağlık puanının bileşenleri');
  const user = userEvent.setup();
  const expand = async (name: RegExp) => {
    // The weakest component starts open, and a click would close it. Looking only for a collapsed
    // button makes the call harmless on an open row.
    const closed = screen.queryByRole('button', { name, expanded: false });
    if (closed) await user.click(closed);
  };
  return { user, expand };
}

const row = (name: RegExp) => within(screen.getByRole('row', { name }));
/**
 * The row's name is a `th` with the role rowheader, so the cells are the `td`s and the last one
 * holds the points.
 */
const lastCell = (name: RegExp) => row(name).getAllByRole('cell').at(-1)?.textContent;

test('two years give the Beneish score, and a ratio is explained and copied without leaving the screen', async () => {
  const { user, expand } = await openScores(FIRST, SECOND);
  // −2.48 + 0.92 × 0.5 + 0.528 × 0.2 + 0.892 × 0.5 − 0.327 × (0.96 − 1) + 4.679 × 200 / 625
  const beneish = within(screen.getByRole('region', { name: 'Beneish M-skoru' }));
  // The terms come from the balances: receivables to sales 0.30 / 0.20 = 1.5, margin 0.30 / 0.25 =
  // 1.2, sales 1500 / 1000 = 1.5, debt share 0.48 / 0.50 = 0.96, and profit less cash flow (75 +
  // 125) / 625. They add up to 0.04196.
  await beneish.findByText('0,042');
  beneish.getByText('Yüksek');
  beneish.getByText(/^Kaldıraç endeksi 0,96: borçların aktifteki payı azaldı/);
  row(/^Amortisman endeksi/).getByText('Nötr kabul');

  await expand(/^Likidite \d+ puan/);
  expect(lastCell(/^Cari Oran/)).toBe('100');
  expect(lastCell(/^Net İşletme Sermayesi/)).toBe('Puanlanmaz');
  await user.click(row(/^Cari Oran/).getByRole('button'));
  const info = within(await screen.findByRole('dialog', { name: 'Cari Oran' }));
  within(await info.findByRole('region', { name: 'Bu şirkette' })).getByText('625,00 ₺');

  let copied = '';
  // Stands in for the browser's copy command: it keeps the text of the focused text area and
  // reports success only if there was some.
  document.execCommand = () => {
    if (document.activeElement instanceof HTMLTextAreaElement) copied = document.activeElement.value;
    return copied !== '';
  };
  await user.click(info.getByRole('button', { name: 'Kopyala' }));
  await screen.findByText('Oran bilgisi panoya kopyalandı.');
  // 625 / 300 = 2.08 this year and 500 / 250 = 2.00 the year before.
  expect(copied.split('\n')).toContain(
    'Bu şirkette (2025 · sürüm 1): 2,08 kat, İyi bandı; önceki dönem 2,00 kat (değişim +0,08 kat).',
  );
});

test('what one year cannot tell is named as missing and never scored as zero', async () => {
  const { user, expand } = await openScores(FIRST);
  await screen.findByText(/^Karşılaştırma dönemi .* analiz edilmediği için/);
  screen.getByRole('button', { name: /^Nakit üretimi\s*Bilgi bekleniyor\s*Ağırlık %0$/ });
  screen.getByText('Önceki dönemin mizanını yükleyin');

  await expand(/^Faaliyet etkinliği/);
  // FIRST has no stock account, so the ratio doesn't apply, which is not the same as waiting for
  // data.
  expect(lastCell(/^Stokta Kalma Süresi/)).toBe('—');
  await user.click(row(/^Stokta Kalma Süresi/).getByRole('button'));
  await within(await screen.findByRole('dialog')).findByText(/^Uygulanmaz — /);
  await user.keyboard('{Escape}');

  const coverage = within(screen.getByText(/veri eksikliğinden puanlanamayanlar/));
  await user.click(coverage.getByRole('button', { name: 'Kâr Kalitesi (Nakit / Kâr)' }));
  await screen.findByText(/^Kâr Kalitesi \(Nakit \/ Kâr\) hesaplanamadı: /);
});
