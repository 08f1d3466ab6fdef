/*
 * Runs the whole app against a test core to check that confirming a NACE code and then saving the
 * form work together. The confirmation changes the stored company while the form is open, so the
 * form has to take over both the new code and the new version without losing what the user has
 * typed.
 */
import { render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { buildNaceSuggestion } from '#shared/sirket/companies/nace-suggestion.ts';
import { App } from '../../../app/app.tsx';
import { connectPage } from '../../../app/testing/bridge.ts';

test('a NACE code confirmed in the form stays when the form is saved', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD, rememberDays: null });
  const company = await core.request('companies.create', {
    code: 'ADA',
    name: 'Ada Ltd.',
    naceCode: '47.11.01',
  });
  // Stands for a plate that was read with another code than the card's 47.11.01. Its type comes
  // from the contract, so a change there shows up here.
  const plate: OperationOutput<'sektor.levhaOku'> = {
    status: 'okundu',
    fileName: 'levha.pdf',
    fileId: null,
    documentKind: null,
    reason: null,
    ocrUsed: false,
    taxNo: { value: null, matchesCompany: null, message: null },
    taxOffice: null,
    title: null,
    notes: [],
    suggestion: buildNaceSuggestion({
      code: '62.01.01',
      name: null,
      evidence: null,
      source: 'vergi_levhasi',
      detail: 'levha.pdf',
      classification: null,
      confidence: 'yuksek',
      warnings: [],
      fileId: null,
      company,
    }),
  };
  // Only the reading of the plate is answered by hand. Confirming and saving reach the core, so
  // version checks and stored values are the real ones.
  connectPage(async (name, payload, context) =>
    name === 'sektor.levhaOku' ? { ok: true, data: plate } : core.router.dispatch(name, payload, context),
  );
  // The address is set before the app is drawn, so that it opens on the companies page.
  window.location.hash = '/yonetim/sirketler';
  render(<App />);
  const user = userEvent.setup();
  const press = async (name: string) => user.click(await screen.findByRole('button', { name }));
  const row = await screen.findByRole('row', { name: /Ada Ltd\./ });
  await user.click(within(row).getByRole('button', { name: 'Satır eylemleri' }));
  await user.click(await screen.findByRole('menuitem', { name: /^Düzenle/ }));
  // Typed before the confirmation on purpose: the tax office must outlive it and be saved later.
  await user.type(await screen.findByLabelText(/^Vergi dairesi/), 'Kadıköy');
  await press('Vergi levhasından oku');
  await press('Şirket kartına yaz');
  // Saving has to wait until the form has taken over the confirmed code; an earlier click could
  // still send the old card.
  await vi.waitFor(() => expect(screen.getByLabelText(/^NACE kodu/)).toHaveProperty('value', '62.01.01'));
  await press('Kaydet');
  await screen.findByText('Şirket bilgileri güncellendi.');
  // The source shows that the save didn't pass the confirmed code off as one typed by hand.
  expect(await core.request('companies.get', { id: company.id })).toMatchObject({
    naceCode: '62.01.01',
    naceSource: 'vergi_levhasi',
    taxOffice: 'Kadıköy',
  });
});
