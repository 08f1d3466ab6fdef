/*
 * Renders the whole app against a test core and checks how two saves of the same settings combine.
 * The form is edited first, a second save then goes straight through the core, and the page is
 * left and reopened before the form itself is saved. The result must hold the edits of both.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testBooks } from '#main/testing/test-books.ts';
import { testCore } from '#main/testing/test-core.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

/**
 * Dispatching the event by hand lets popstate listeners hear of the new hash before this function
 * returns.
 */
function goTo(path: string) {
  window.location.hash = path;
  window.dispatchEvent(new PopStateEvent('popstate'));
}

test('saving one report default keeps what a colleague saved meanwhile', async () => {
  const core = await testCore();
  testBooks(core.database).company('ADA');
  const owner = await core.signedIn('sahip');
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/rapor/sablon';
  const { unmount } = render(<App />);
  await userEvent.click(await screen.findByRole('switch', { name: /imza alanı/ }));
  await userEvent.type(await screen.findByLabelText('Hazırlayan'), 'Ayşe');

  const settings = await owner.call('rapor.settingsGet', {});
  // Both sides change the same nested object but different fields of it, so replacing the block as
  // a whole would lose one of them.
  const signatureBlock = { ...settings.signatureBlock, approvedBy: 'Can' };
  await owner.call('rapor.settingsSave', { ...settings, fileNamePattern: 'tarih_ad', signatureBlock });
  goTo('/');
  // Waits until the page is gone; otherwise the button found below could still belong to the old
  // one.
  await expect.poll(() => screen.queryByText('Varsayılanları kaydet')).toBeNull();
  goTo('/rapor/sablon');
  await userEvent.click(await screen.findByRole('button', { name: 'Varsayılanları kaydet' }));
  await expect
    .poll(() => owner.call('rapor.settingsGet', {}))
    .toMatchObject({
      fileNamePattern: 'tarih_ad',
      signatureBlock: { show: true, preparedBy: 'Ayşe', approvedBy: 'Can' },
    });
  unmount();
});
