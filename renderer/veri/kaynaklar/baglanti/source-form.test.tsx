/*
 * Checks which unsaved entries the connection form keeps, with calls dispatched to the router of a
 * test core. One test goes through the whole app and its tabs; the other renders the form alone
 * and changes the saved record beneath it.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { renderInKit } from '#kit/testing/kit-frame.tsx';
import { liveSourceCore } from '#main/testing/sql/live-source.ts';
import { testAnalyses } from '#main/testing/test-analyses.ts';
import { App } from '../../../app/app.tsx';
import { connectPage } from '../../../app/testing/bridge.ts';
import { SourceForm } from './source-form.tsx';

test('a half-typed connection is there again when its tab is opened anew, but for the password', async () => {
  const { core } = await testAnalyses();
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/veri/kaynaklar?sekme=yeni';
  render(<App />);
  const field = (name: RegExp) => screen.findByLabelText<HTMLInputElement>(name);
  // The lookahead keeps out the checkbox "Sunucu sertifikasına güven", whose label begins with the
  // same word.
  fireEvent.change(await field(/^Sunucu(?! sert)/), { target: { value: 'MUHASEBE' } });
  fireEvent.change(await field(/^Parola/), { target: { value: 'gizli' } });
  const user = userEvent.setup();
  await user.click(screen.getByRole('tab', { name: 'Kaynak listesi' }));
  // Waits until the form is gone, or the checks below could read the old fields, which never lost
  // their values.
  await waitFor(() => expect(screen.queryByLabelText(/^Parola/)).toBeNull());
  await user.click(screen.getByRole('tab', { name: 'Canlı bağlantı' }));
  expect((await field(/^Sunucu(?! sert)/)).value).toBe('MUHASEBE');
  expect((await field(/^Parola/)).value).toBe('');
});

test('a name that was typed before the mapping was saved leaves the mapping in place', async () => {
  const { core, owner, companyId, source, map } = await liveSourceCore();
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  const form = async () => <SourceForm companyId={companyId} source={await source()} />;
  const { rerender } = renderInKit(await form(), owner.user);
  fireEvent.change(screen.getByLabelText(/^Kaynak adı/), { target: { value: 'Merkez' } });
  await map();
  // Read after the mapping, so this is the profile that the form didn't know when the name was
  // typed.
  const { profileId } = await source();
  rerender(await form());
  fireEvent.change(screen.getByLabelText(/^Port/), { target: { value: '1500' } });
  fireEvent.click(screen.getByRole('button', { name: 'Kaydet' }));
  // Name and port come from typing on either side of the rerender, the profile from the newer
  // record.
  await waitFor(async () => expect(await source()).toMatchObject({ name: 'Merkez', port: 1500, profileId }));
});
