/*
 * Drives the report button through its window against a test core: choose a report, preview it,
 * save it, and see what happens when saving is cancelled, succeeds or fails. `drawButton` books a
 * small run, connects the page to the core's router and returns the shell, whose queued picks
 * stand for the answers to the save dialog. A second test takes rights away and expects a disabled
 * button with its reason.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { renderInKit } from '#kit/testing/kit-frame.tsx';
import { testAnalyses } from '#main/testing/test-analyses.ts';
import { testFolder } from '#main/testing/test-core.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import { connectPage } from '../../app/testing/bridge.ts';
import { initialPrefs } from './preferences.ts';
import { StatementsReportButton } from './report-button.tsx';

const user = userEvent.setup();
/**
 * Without an iframe this gives an empty string instead of throwing, so `waitFor` can go on trying
 * until the preview is there.
 */
const previewed = () => document.querySelector('iframe')?.getAttribute('srcdoc') ?? '';

async function drawButton(rights: Partial<SessionUser> = {}) {
  const { core, owner, run } = await testAnalyses();
  // The entries balance: 160 on account 102 against 100 on 500 and 60 on 600.
  const analysed = await run(2025, [
    ['102', '160'],
    ['500', '', '100'],
    ['600', '', '60'],
  ]);
  connectPage((name, payload) => core.router.dispatch(name, payload));
  const prefs = initialPrefs('gelir', null);
  renderInKit(<StatementsReportButton run={analysed} compareRunId={null} tab="gelir" prefs={prefs} />, {
    ...owner.user,
    ...rights,
  });
  return core.shell;
}

test('the window saves the report that was chosen, as its preview shows it', async () => {
  const shell = await drawButton();
  await user.click(screen.getByTestId('rapor-al'));
  await screen.findByTitle('Gelir tablosu ön izlemesi');
  await user.click(screen.getByRole('radio', { name: /^Tüm mali tablolar/ }));
  await user.click(screen.getByTestId('rapor-al-yorumlar'));
  // The `s` flag lets the pattern run over line breaks, as the preview is a whole HTML document.
  await waitFor(() => expect(previewed()).toMatch(/Yorumlar:.*Fon Akım/s));

  // No pick is queued yet, so this first attempt ends as cancelled and must leave no last saved
  // report behind.
  await user.click(screen.getByRole('radio', { name: /^HTML/ }));
  await user.click(screen.getByTestId('rapor-al-olustur'));
  await screen.findByText('Kaydetme iptal edildi; dosya oluşturulmadı.');
  expect(screen.queryByTestId('rapor-al-son')).toBeNull();

  // The pick has to be queued before the click that asks for it.
  const path = join(testFolder(), 'tablolar.html');
  shell.picks.push([path]);
  await user.click(screen.getByTestId('rapor-penceresi-html'));
  await screen.findByText('Mali tablolar raporu kaydedildi: tablolar.html');
  // The file must equal the preview character for character, which holds only while both come from
  // the same rendering.
  expect(readFileSync(path, 'utf8')).toBe(previewed());
  expect(shell.asked.opened).toEqual([path]);
  expect(screen.getByTestId('rapor-al-son').textContent).toContain('tablolar.html');
  await screen.findByRole('heading', { name: 'Son kaydedilenler' });

  // This path treats the file just saved as a folder, so writing must fail; the button then has to
  // return to its normal label.
  shell.picks.push([join(path, 'dosyanın-içinde.html')]);
  await user.click(screen.getByTestId('rapor-al-olustur'));
  await screen.findByText(/^Rapor dosyası yazılamadı/);
  expect(screen.getByTestId('rapor-al-olustur').textContent).toBe('HTML olarak kaydet');
});

test.each<[Partial<SessionUser>, string]>([
  [{ role: 'izleyici', permissions: ['read'] }, "Bu işlem için 'Dışa aktarma' yetkisi gerekir."],
  [{ modules: ['analiz'] }, 'Bu işlem için Raporlar modülünün açık olması gerekir.'],
])('who may not export is told why', async (rights, reason) => {
  // Each case overrides part of the owner's rights: first the role and its permissions, then the
  // open modules.
  await drawButton(rights);
  expect(screen.getByRole('note', { name: reason }).querySelector('button')?.disabled).toBe(true);
});
