/*
 * Drives the whole app against a test core to check that an amount typed into the sheet form
 * survives a change of layout. Calls from the page are dispatched to the core's router, and a
 * signed-in user and a company are set up before rendering.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('an amount comes back with the layout that has a place for it', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/analiz/yonetim-bilancosu';
  render(<App />);
  const choose = async (layout: string) => {
    await userEvent.click(screen.getByRole('combobox', { name: 'Düzen' }));
    await userEvent.click(await screen.findByRole('option', { name: layout }));
  };
  await userEvent.click(await screen.findByRole('button', { name: 'Bilanço ekle' }));
  await screen.findByRole('combobox', { name: 'Düzen' });
  await choose('POS ve akreditifli düzen');
  await userEvent.type(screen.getByLabelText('POS alacakları tutarı'), '1.250,00');
  await choose('Standart düzen');
  // Shows that the field is gone in the standard layout, so the value found at the end was
  // restored and did not just stay mounted.
  expect(screen.queryByLabelText('POS alacakları tutarı')).toBeNull();
  await choose('POS ve akreditifli düzen');
  expect(screen.getByLabelText('POS alacakları tutarı')).toHaveProperty('value', '1.250,00');
});
