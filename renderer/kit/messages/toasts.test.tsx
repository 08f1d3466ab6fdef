import { screen, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { call } from '../../app/api/call.ts';
import { connectPage } from '../../app/testing/bridge.ts';
import { renderInKit } from '../testing/kit-frame.tsx';
import { notifyError } from './toasts.ts';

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
});
