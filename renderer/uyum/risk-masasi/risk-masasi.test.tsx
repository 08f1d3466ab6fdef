/*
 * Runs the whole app against a seeded test core and checks how the risk desk and its address bar
 * follow each other. Both tests run the 2025 analysis first, connect the page to the core's
 * router, set the hash and only then render, since the app starts from the address it finds.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testAnalyses } from '#main/testing/test-analyses.ts';
import { SECOND_YEAR } from '#main/testing/two-years.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('the summary names the gravest finding by its importance; a filter that hides all can be cleared', async () => {
  const { core, owner, run } = await testAnalyses();
  await run(2025, SECOND_YEAR);
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/uyum/risk-masasi?durum=cozuldu&onem=kritik';
  render(<App />);
  const [gravest] = (await owner.call('bulgu.liste', { severities: ['kritik', 'yuksek'], limit: 1 })).items;
  // Matched by its beginning because the summary may add the company or period in brackets after
  // the title.
  const named = await screen.findByText((text) => text.startsWith(gravest?.title ?? '?'));
  expect(named.closest('[data-onem]')?.getAttribute('data-onem')).toBe(gravest?.severity);

  await userEvent.click(await screen.findByRole('button', { name: 'Süzgeci temizle' }));
  await expect.poll(() => screen.queryByText('Bu süzgece uyan bulgu yok')).toBeNull();
  expect(window.location.hash).toBe('#/uyum/risk-masasi');
  // The header counts as a row too, so more than 2 means that findings are listed again.
  expect((await screen.findAllByRole('row')).length).toBeGreaterThan(2);
});

test('the period chosen in the top bar takes the place of every period in the address', async () => {
  const { core, run } = await testAnalyses();
  await run(2025, SECOND_YEAR);
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/uyum/risk-masasi?donem=hepsi&onem=kritik';
  render(<App />);
  await userEvent.click(await screen.findByRole('button', { name: /^Dönem: (2025|Tüm)/ }));
  await userEvent.click(await screen.findByRole('menuitemradio', { name: '2025' }));
  // Only `donem` leaves the address; the importance filter has to survive the change of period.
  await expect.poll(() => window.location.hash).toBe('#/uyum/risk-masasi?onem=kritik');
});
