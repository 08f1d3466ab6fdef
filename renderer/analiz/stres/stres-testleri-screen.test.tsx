/*
 * Runs the whole app against the real router, with two analysis runs of test data, and checks that
 * entries and results are kept for each run. The hash decides which run is open, so the test moves
 * between runs as a user would by changing the address.
 */
import { act, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testTwoYears } from '#main/testing/two-years.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

const sales = () => screen.findByRole<HTMLInputElement>('textbox', { name: /^Satışlar .*: Satış değişimi$/ });

test('another analysis begins with the presets, and whoever comes back finds his scenarios with their result', async () => {
  const { core, runId, firstRunId } = await testTwoYears();
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  const openRun = (id: string) =>
    act(async () => {
      // The popstate event is sent by hand so that the app is told of the new address at once,
      // inside act.
      window.location.hash = `/analiz/stres-testleri?calistirma=${id}`;
      window.dispatchEvent(new PopStateEvent('popstate'));
    });
  await openRun(runId);
  render(<App />);
  const user = userEvent.setup();
  await user.clear(await sales());
  await user.type(await sales(), '-20');
  const stale = /aşağıdaki sonuçlar önceki girdilere aittir/;
  screen.getByText(stale);
  await user.click(screen.getByRole('button', { name: 'Hesapla' }));
  // The amounts tell the runs apart: 20 percent of 1,500,000 is 300,000 here, while the other run
  // loses 10 percent of 1,000,000.
  const result = /^Net satışlar 300\.000,00 ₺ azalır/;
  await screen.findByText(result);
  expect(screen.queryByText(stale)).toBeNull();

  await openRun(firstRunId);
  await screen.findByText(/^Net satışlar 100\.000,00 ₺ azalır/);
  // The preset value, untouched by the -20 typed for the other run.
  expect((await sales()).value).toBe('-10');
  await openRun(runId);
  await screen.findByText(result);
  expect((await sales()).value).toBe('-20');
});
