import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testAnalyses } from '#main/testing/test-analyses.ts';
import { App } from '../../../app/app.tsx';
import { connectPage } from '../../../app/testing/bridge.ts';

const WAIT = { timeout: 20_000 };

test('a half-typed connection is there again when its tab is opened anew, but for the password', async () => {
  const { core } = await testAnalyses();
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/veri/kaynaklar?sekme=yeni';
  render(<App />);
  const field = (name: RegExp) => screen.findByLabelText<HTMLInputElement>(name, {}, WAIT);
  fireEvent.change(await field(/^Sunucu(?! sert)/), { target: { value: 'MUHASEBE' } });
  fireEvent.change(await field(/^Parola/), { target: { value: 'gizli' } });
  const user = userEvent.setup();
  await user.click(screen.getByRole('tab', { name: 'Kaynak listesi' }));
  await waitFor(() => expect(screen.queryByLabelText(/^Parola/)).toBeNull(), WAIT);
  await user.click(screen.getByRole('tab', { name: 'Canlı bağlantı' }));
  expect((await field(/^Sunucu(?! sert)/)).value).toBe('MUHASEBE');
  expect((await field(/^Parola/)).value).toBe('');
});
