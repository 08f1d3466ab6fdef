/*
 * Follows a user through the whole application from the system status to the jobs screen, with a
 * test core answering the page's calls.
 */
import { render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('the way from the system status leads to where a job runs at once, and its run is listed', async () => {
  const core = await testCore();
  addUser(core, 'ada', { role: 'sahip', allCompanies: true });
  await (await core.signedIn('sahip')).call('companies.create', { code: 'A', name: 'A Ltd.' });
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD, rememberDays: 7 });
  // The page's calls go straight to the core's router, so real handlers answer them.
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  // Set before rendering, so that the application starts on this screen.
  window.location.hash = '/yonetim/sistem-durumu';
  render(<App />);
  await userEvent.click(await screen.findByRole('link', { name: 'İşleri çalıştır' }));
  await userEvent.click(
    await screen.findByRole('button', { name: 'Günlük saklama budaması: şimdi çalıştır' }),
  );
  // The region exists only once there are runs, so finding it waits for the list. Searching within
  // it matters because the table of jobs shows the same title.
  const runs = await screen.findByRole('region', { name: 'Son çalışmalar' });
  await within(runs).findByText('Günlük saklama budaması');
  await within(runs).findByText('Başarılı');
});
