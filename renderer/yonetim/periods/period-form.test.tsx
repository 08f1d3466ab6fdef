/*
 * Runs one correction through the real form, the app and a test core, then reads the stored period
 * back. It guards the rule that a changed year moves the start and end dates along, including the
 * end of February.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('a corrected year takes the days of the period with it', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD, rememberDays: null });
  const { id: companyId } = await core.request('companies.create', { code: 'ADA', name: 'Ada' });
  await core.request('periods.create', { companyId, year: 2025, interimMonths: 2 });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  // Set before rendering, so that the app starts on the companies screen.
  window.location.hash = '/yonetim/sirketler';
  render(<App />);

  const user = userEvent.setup();
  await user.click(await screen.findByRole('button', { name: /Dönemi düzelt/ }));
  // One change event delivers the whole year; typing would pass through partial years first.
  fireEvent.change(await screen.findByLabelText(/^Yıl/), { target: { value: '2024' } });
  await user.type(screen.getByLabelText(/^Gerekçe/), 'Yıl yanlış seçilmiş');
  await user.click(screen.getByRole('button', { name: 'Kaydet' }));
  // Saving is asynchronous, so the list is asked again until it matches. Two months of 2025 end on
  // 28 February, and the same period in 2024 has to end on the 29th.
  await vi.waitFor(async () =>
    expect(await core.request('periods.list', { companyId })).toMatchObject([
      { year: 2024, startDate: '2024-01-01', endDate: '2024-02-29' },
    ]),
  );
});
