/*
 * Runs the whole app page against a test core to show that correcting a saved record doesn't cost
 * the user an unsaved draft. One paper is stored through the core before rendering, the other
 * exists only as typed text in the form.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { openIncentives } from '#main/testing/open-incentives.ts';
import { testCore } from '#main/testing/test-core.ts';
import { App } from '../../../app/app.tsx';
import { connectPage } from '../../../app/testing/bridge.ts';

test('a paper that was begun is still there after another was corrected', async () => {
  const core = await testCore({ seeded: true });
  await openIncentives(core);
  const { id: companyId } = await core.request('companies.create', { code: 'ADA', name: 'Ada' });
  await core.request('istisna.damgaKaydet', {
    companyId,
    title: 'Eski sözleşme',
    input: {
      docKind: 'hizmet_tedarik_sozlesmesi',
      date: '2026-03-02',
      basis: 'yok',
      amountMinor: 100_000_00,
    },
  });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/tesvik/istisna/damga-harc';
  render(<App />);
  const user = userEvent.setup();
  // Looks the field up anew on each call, since changing tabs or opening a record may put another
  // element in its place.
  const title = () => screen.findByLabelText(/^Belge adı/);
  await user.type(await title(), 'Yeni sipariş');
  await user.click(screen.getByRole('tab', { name: 'Kayıtlar' }));
  await user.dblClick(await screen.findByText('Eski sözleşme'));
  expect(await title()).toHaveProperty('value', 'Eski sözleşme');
  await user.click(screen.getByText('Kaydet'));
  await screen.findByText(/değerlendirmesi kaydedildi/);
  // Saving ends the correction, and the form returns to the half-typed paper instead of an empty
  // one.
  expect(await title()).toHaveProperty('value', 'Yeni sipariş');
});
