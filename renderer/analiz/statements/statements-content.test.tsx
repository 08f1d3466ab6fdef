/*
 * Runs the whole application on the statements address and checks how the address, the top bar and
 * the comparison work together. Each test books its runs, connects the page to the core's router,
 * sets the hash and then renders, in that order, because the first render already reads the
 * address and asks for data.
 */
import { render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testAnalyses } from '#main/testing/test-analyses.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('the published form of the balance sheet names the cash that is overdrawn', async () => {
  const { core, run } = await testAnalyses();
  // Account 100 stands in credit by 374.569,45, which is cash overdrawn. The sheet still balances:
  // 374.569,45 and 125.430,55 make up the 500.000 on account 120.
  const { id } = await run(2025, [
    ['100', '', '374569,45'],
    ['120', '500000'],
    ['500', '', '125430,55'],
  ]);
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = `/analiz/mali-tablolar?calistirma=${id}`;
  render(<App />);
  await screen.findByText('Aktif (Varlıklar)');
  // The notice must name both the account and its amount, in Turkish number format.
  expect(screen.getByText(/^Alacak bakiyesi veren nakit/).textContent).toContain('100 (374.569,45 ₺)');
});

test('an exported table is of the run that is shown, not of the top bar’s period', async () => {
  const { core, run } = await testAnalyses();
  const balances = [
    ['102', '10'],
    ['500', '', '10'],
  ] as const;
  // The run in the address is the earlier one, while a later run of 2025 exists too, so a mix-up
  // of the two would show in the file name.
  const earlier = await run(2024, balances);
  await run(2025, balances);
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = `/analiz/mali-tablolar?calistirma=${earlier.id}&sekme=spread`;
  render(<App />);
  await userEvent.click(await screen.findByRole('button', { name: 'PDF olarak dışa aktar' }));
  await userEvent.click(await screen.findByTestId('rapor-penceresi-html'));
  // `at(-1)` takes the last save request; it is undefined until one arrives, so the check is
  // repeated until then.
  await waitFor(() =>
    expect(core.shell.asked.files.at(-1)?.defaultPath).toContain('ADA Spread görünümü 2024_'),
  );
});

test('another period chosen in the top bar takes the place of the run in the address', async () => {
  const { core, run } = await testAnalyses();
  const earlier = await run(2024, [
    ['102', '10'],
    ['500', '', '10'],
  ]);
  await run(2025, [
    ['102', '77'],
    ['500', '', '77'],
  ]);
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = `/analiz/mali-tablolar?calistirma=${earlier.id}&sekme=spread`;
  render(<App />);
  // Looks the selector up anew on each call, as the element may have been replaced after a change
  // of period.
  const shown = () => screen.findByRole('combobox', { name: 'Analiz çalıştırması' });
  expect((await shown()).textContent).toMatch(/^2024/);
  // Going to 2024 first makes the step to 2025 a real change, whichever year the top bar started
  // with.
  for (const year of ['2024', '2025']) {
    await userEvent.click(screen.getByRole('button', { name: /^Dönem: 20/ }));
    await userEvent.click(await screen.findByRole('menuitemradio', { name: year }));
  }
  await waitFor(async () => expect((await shown()).textContent).toMatch(/^2025/));
  // The run has left the address, but the chosen tab stays in it.
  expect(window.location.hash).toBe('#/analiz/mali-tablolar?sekme=spread');
});

test('a comparison that was chosen for another company is dropped', async () => {
  const { core, books, run } = await testAnalyses();
  const balances = [
    ['102', '10'],
    ['500', '', '10'],
  ] as const;
  // This run belongs to BORA, so the address below asks for a comparison across two companies.
  const other = await run(2025, balances, 12, books.company('BORA').id);
  const own = await run(2025, balances);
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = `/analiz/mali-tablolar?calistirma=${own.id}&karsilastir=${other.id}`;
  render(<App />);
  await screen.findByText('Aktif (Varlıklar)');
  // Both texts are awaited first; the absence of the message would prove nothing on a page that is
  // still loading.
  await screen.findByText('Ne oluyor?');
  expect(screen.queryByText(/aynı şirkete ait olmalıdır/)).toBeNull();
});
