/*
 * Drives the install dialog and the tools panel through the real request router, with only the
 * network, tool detection, signature check and MSI run replaced. Each test builds a computer
 * without LocalDB, clicks through the page as a user would and reads the outcome from the screen.
 * The returned `state` is shared with the fakes, so a test can change the computer halfway.
 */
import { createHash } from 'node:crypto';
import { screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { renderInKit } from '#kit/testing/kit-frame.tsx';
import { TOOL_DOWNLOADS } from '#main/kaynak/araclar/releases.ts';
import { setKaynakTestHooks } from '#main/kaynak/runtime.ts';
import { testCore } from '#main/testing/test-core.ts';
import { connectPage } from '../../../app/testing/bridge.ts';
import { LocalDbGerekli } from './localdb-gerekli.tsx';
import { LICENSE_CONSENT } from './missing-tools.ts';
import { ToolsPanel } from './tools-panel.tsx';

const user = userEvent.setup();
/**
 * Waits for the element to appear, so that steps may follow each other without explicit waits for
 * loading.
 */
const click = async (name: string, role = 'button') => user.click(await screen.findByRole(role, { name }));

async function computerWithoutTools(pinned = true) {
  // Builds a new Response per call, because a response body can be read only once.
  const fetchImpl = vi.fn(async () => new Response('paket'));
  const core = await testCore({ platform: { networkEnabled: true, fetchImpl } });
  await core.signedIn('sahip');
  const state = { signed: false, installed: false };
  // Size and checksum match the fake body: 'paket' is 5 bytes. The signature is then the one check
  // that `state.signed` decides.
  const release = {
    url: 'https://download.microsoft.com/a',
    bytes: 5,
    sha256: createHash('sha256').update('paket').digest('hex'),
  };
  setKaynakTestHooks(core.router, {
    tools: { localDb: async () => ({ installed: state.installed, version: null }) },
    installDeps: {
      downloads: {
        sqlcmd: { ...TOOL_DOWNLOADS.sqlcmd, ...release },
        localdb: { ...TOOL_DOWNLOADS.localdb, ...release, ...(!pinned && { url: '' }) },
      },
      verifyAuthenticode: async () => ({ ok: state.signed, subject: null, status: '' }),
      // Marks LocalDB as installed, so the next status query finds it and the warning goes away.
      async installLocalDbMsi() {
        state.installed = true;
      },
    },
  });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  return { state, fetchImpl };
}

test('a failed LocalDB ends the run; the verdict of a good one outlives the warning', async () => {
  const { state, fetchImpl } = await computerWithoutTools();
  renderInKit(<LocalDbGerekli baglam="Yedek okuma" />);
  await click('LocalDB’yi şimdi kur');
  await click(LICENSE_CONSENT, 'checkbox');
  await click('İndir ve kur');
  await screen.findByText(/imzası doğrulanamadı/);
  // One fetch proves that the run stopped at LocalDB: go-sqlcmd is ticked by default and would
  // have caused a second.
  expect(fetchImpl).toHaveBeenCalledOnce();

  state.signed = true;
  await click('Kapat');
  // Reopening resets phase and results but keeps the licence consent, which is why it isn't ticked
  // again here.
  await click('LocalDB’yi şimdi kur');
  // Unticks the box, leaving LocalDB as the only tool of this run.
  await click('go-sqlcmd de kurulsun', 'checkbox');
  await click('İndir ve kur');
  await screen.findByText('Kurulum tamamlandı; LocalDB kullanıma hazır.');
  expect(screen.queryByText('LocalDB bu bilgisayarda kurulu değil.')).toBeNull();
  expect(screen.getByText(/Kaldığınız işe dönüp/)).toBeTruthy();
});

test('a build without a download of LocalDB promises none', async () => {
  // Empties the URL of LocalDB alone, which makes its row unpinned and switches the flow to manual
  // mode.
  await computerWithoutTools(false);
  renderInKit(<LocalDbGerekli baglam="Yedek okuma" />);
  await click('Kurulum adımları');
  await screen.findByText(/SQL Server Express LocalDB’yi elle kurun/);
  expect(screen.queryByText('LocalDB’yi şimdi kur')).toBeNull();
});

test('the tools panel shows an install that failed as an error', async () => {
  await computerWithoutTools();
  // The install button is bound to the module `analiz`, so the frame has to provide it.
  renderInKit(<ToolsPanel />, { modules: ['analiz'] });
  await user.type(await screen.findByLabelText('Onay'), 'kur');
  await click(LICENSE_CONSENT, 'checkbox');
  await click('LocalDB’yi indir ve kur');
  const toast = (await screen.findByText(/imzası doğrulanamadı/)).closest('[data-type]');
  expect(toast?.getAttribute('data-type')).toBe('error');
});
