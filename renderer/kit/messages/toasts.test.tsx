import { screen, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { call } from '../../app/api/call.ts';
import { connectPage } from '../../app/testing/bridge.ts';
import { renderInKit } from '../testing/kit-frame.tsx';
import { notifyError, notifySuccess } from './toasts.ts';

test('a failure is told once, and no longer when the same step has succeeded', async () => {
  const core = await testCore();
  await core.signedIn('sahip');
  connectPage((...request) => core.router.dispatch(...request));
  renderInKit(null);
  const create = (name: string) => call('companies.create', { code: 'ADA', name }).catch(notifyError);
  await create('');
  await create('');
  const messages = () => screen.queryAllByRole('listitem');
  await waitFor(() => expect(messages()).toHaveLength(1));
  await create('Ada Ticaret A.Ş.');
  await waitFor(() => expect(messages()).toHaveLength(0));

  const [ada] = await call('companies.list', {});
  const archive = (id = '') =>
    call('companies.archive', { id, version: 1, reason: 'Devredildi' }).catch(notifyError);
  await archive('01MAYYTWP9ZMHYBXY1XA87A1VV');
  notifyError(new ZvError('IC_HATA', 'E-posta gönderilemedi.'));
  await archive(ada?.id);
  notifySuccess('Şirket arşive alındı.');
  await screen.findByText('Şirket arşive alındı.');
  expect(messages()).toHaveLength(3);
});
