import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testAnalyses } from '#main/testing/test-analyses.ts';
import { SECOND_YEAR } from '#main/testing/two-years.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('a filter that hides every finding can be cleared on the spot', async () => {
  const { core, run } = await testAnalyses();
  await run(2025, SECOND_YEAR);
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/uyum/risk-masasi?durum=cozuldu&onem=kritik';
  render(<App />);
  await userEvent.click(await screen.findByRole('button', { name: 'Süzgeci temizle' }, { timeout: 8000 }));
  await expect.poll(() => screen.queryByText('Bu süzgece uyan bulgu yok')).toBeNull();
  expect(window.location.hash).toBe('#/uyum/risk-masasi');
  expect((await screen.findAllByRole('row', {}, { timeout: 8000 })).length).toBeGreaterThan(2);
});
