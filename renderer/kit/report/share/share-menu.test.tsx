/*
 * Exercises the share menu against a test core, from the click to the mail that arrives or the
 * setting that is stored. `drawMenu` builds the core, saves a sample report and connects the page
 * to it, so each test begins with that. `choose` then opens a menu entry and `press` a button,
 * both waiting for what they need to appear.
 */
import { join } from 'node:path';
import { screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { createInertShareSystem } from '#main/runtime/platform/share-system.ts';
import { testCore, testFolder } from '#main/testing/test-core.ts';
import { saveMailAccount, testMailServer } from '#main/testing/test-mail.ts';
import { connectPage } from '../../../app/testing/bridge.ts';
import { renderInKit } from '../../testing/kit-frame.tsx';
import { ShareMenu } from './share-menu.tsx';

const user = userEvent.setup();

async function drawMenu() {
  const { mails, createSmtpTransport } = testMailServer();
  const share = createInertShareSystem({
    platform: 'linux',
    createSmtpTransport,
    // Does nothing, so that no browser or mail program is started by a test.
    openExternal: async () => {},
  });
  const core = await testCore({ platform: { share, networkEnabled: true } });
  const owner = await core.signedIn('sahip');
  core.shell.picks.push([join(testFolder(), 'ornek.html')]);
  const saved = await owner.call('rapor.generateSample', { format: 'html' });
  // Stops at the real cause if the sample wasn't saved, and narrows the type so that
  // `saved.report` can be read below.
  if (saved.status !== 'ok') throw new Error('Rapor kaydedilmedi.');
  // The page and `owner.call` reach the same core, so a test can read back what the dialogs have
  // stored.
  connectPage((name, payload) => core.router.dispatch(name, payload));
  renderInKit(<ShareMenu report={saved.report} />, owner.user);
  return { owner, mails };
}

/**
 * The button's accessible name goes on with the file name, so only its beginning is matched.
 */
async function choose(item: RegExp) {
  await user.click(screen.getByRole('button', { name: /^Paylaş/ }));
  await user.click(await screen.findByRole('menuitem', { name: item }));
}
const press = async (name: string) => user.click(await screen.findByRole('button', { name }));

test('a wrong address is told at its field, a failed mail keeps the dialog, a sent one closes it', async () => {
  const { owner, mails } = await drawMenu();
  await saveMailAccount(owner);
  await choose(/E-posta/);
  // Sent with no recipient at all, to get the message for an empty list.
  await press('Gönder');
  await screen.findByText(/en az bir alıcı adresi yazın/);
  await user.type(screen.getByLabelText('Kime'), 'ada@ornek.com; bora');
  await press('Gönder');
  await screen.findByText(/ad@ornek.com biçiminde/);
  await user.type(screen.getByLabelText('Kime'), '@ornek.com');
  await press('Gönder');
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  // The array has to match in length too, so this also proves that the two refused attempts sent
  // nothing.
  expect(mails).toMatchObject([{ to: ['ada@ornek.com', 'bora@ornek.com'], subject: 'Örnek rapor' }]);
});

test('the way of mailing and the wish to see no guide are remembered', async () => {
  const { owner } = await drawMenu();
  await choose(/E-posta/);
  // The checkbox is there because no channel is stored yet and the owner may change the settings.
  // No mail account is set up in this test, so the mail program is the proposed channel.
  await user.click(await screen.findByRole('checkbox', { name: 'Bu seçimi hatırla' }));
  await press('Posta programında aç');
  await screen.findByText(/Posta programınızda yeni ileti açıldı/);
  expect(await owner.call('paylasim.ayarlar', {})).toMatchObject({ emailChannel: 'istemci' });

  await choose(/WhatsApp/);
  await press('WhatsApp’ı aç');
  expect((await screen.findByTestId('paylasim-rehber')).textContent).toContain('panoda dosyanın yolu var');
  await user.click(screen.getByLabelText('Bir daha gösterme'));
  // Closes with Escape and not the button, to show that the tick is stored that way too.
  await user.keyboard('{Escape}');
  await choose(/WhatsApp/);
  await press('WhatsApp’ı aç');
  await screen.findByText(/WhatsApp Web açıldı\. Dosya panoya/);
  // Checked only after the notice has appeared; any earlier, the guide could be absent just
  // because the answer hadn't come.
  expect(screen.queryByTestId('paylasim-rehber')).toBeNull();
});
