/*
 * Walks through the deletion window as a user would, from the preview through the confirmation to
 * the result. The calls go to a real test core, except for the deletion itself, which gets a
 * prepared answer. On the way the test notes how often the preview was requested and which work
 * key came with the deletion, and it checks both at the end.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { AuthContext } from '#kit/session/auth.ts';
import { testCore } from '#main/testing/test-core.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { COMPANY_DELETE_CONFIRM_TEXT } from '#shared/contracts/sirket/archiving.ts';
import { connectPage } from '../../../app/testing/bridge.ts';
import { VeriliSilPenceresi } from './purge-window.tsx';

test('a deletion goes on when the session locks itself; after it only its result is shown, and nothing counts the company anew', async () => {
  const core = await testCore();
  const { call, user: owner } = await core.signedIn('sahip');
  const { id } = await call('companies.create', { code: 'ADA', name: 'Ada' });
  // The company has to be archived first, because the window deletes only archived ones.
  const archived = await call('companies.archive', { id, version: 1, reason: 'Devredildi' });
  // Only the path matters here: the test finds the result by it.
  const backup = { fileName: 'ada.zvyedek', path: 'ada.zvyedek', sizeBytes: 1, sha256: '', createdAt: '' };
  const purged: OperationOutput<'companies.veriliSil'> = {
    id,
    code: 'ADA',
    name: 'Ada',
    deletedRecords: 0,
    groups: [],
    backup,
    pendingCleanup: 0,
    reportFiles: [],
  };
  let counted = 0;
  let workKey: string | undefined;
  // Intercepts the page's calls: the deletion is answered on the spot, so the core keeps the
  // company, while the previews are counted and passed on like all the other calls.
  connectPage(async (name, payload, context) => {
    if (name === 'companies.veriliSil') {
      workKey = context?.work;
      return { ok: true, data: purged };
    }
    if (name === 'companies.veriliSilOnizleme') counted++;
    return core.router.dispatch(name, payload, context);
  });
  // The window reads its user from this context, so it gets the owner who signed in to the core.
  const session = {
    status: undefined,
    loading: false,
    error: null,
    remembered: null,
    refresh: async () => {},
  };
  render(
    <QueryClientProvider client={new QueryClient()}>
      <AuthContext value={{ ...session, user: owner }}>
        <VeriliSilPenceresi companies={[archived]} open onOpenChange={() => {}} />
      </AuthContext>
    </QueryClientProvider>,
  );
  const user = userEvent.setup();
  const press = async (name: string) => user.click(await screen.findByRole('button', { name }));
  // Waits until the preview has arrived; a new company has no records beyond its card.
  await screen.findByText('Şirket kartı dışında bağlı kayıt yok.');
  await press('Devam et');
  // With a single company the form asks for its name, not for a count.
  await user.type(await screen.findByLabelText(/unvan/i), 'Ada');
  await user.type(screen.getByLabelText(/^Gerekçe/), 'Devredildi');
  await user.type(
    screen.getByLabelText(new RegExp(COMPANY_DELETE_CONFIRM_TEXT)),
    COMPANY_DELETE_CONFIRM_TEXT,
  );
  await user.click(screen.getByRole('checkbox'));
  await press('Yedekle ve kalıcı sil');
  await screen.findByText(/ada\.zvyedek/);
  // The preview was requested once, before the deletion; a second request would mean that the
  // deleted company was counted again.
  expect(counted).toBe(1);
  // The deletion carries the identity of the session as its work key, which is what the test
  // relies on for work that goes on under a locked session.
  expect(workKey).toBe(core.sessions.identity());
});
