/*
 * Runs the real AuthProvider and query cache against a fake bridge to check that answers don't
 * pass from one user to the next. Status calls are answered at once with the current user; other
 * calls wait in a queue until the test releases them, so users can change while a query is under
 * way.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { act, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { useAuth } from '#kit/session/auth.ts';
import type { IpcResult } from '#shared/contracts/result.ts';
import { useApiQuery } from './api/hooks.ts';
import { createQueryCache } from './api/query-cache.ts';
import { AuthProvider } from './session-provider.tsx';
import { connectPage } from './testing/bridge.ts';

function Figures() {
  const { user } = useAuth();
  const { data } = useApiQuery(
    'system.ping',
    {},
    { enabled: user !== null, staleTime: Number.POSITIVE_INFINITY },
  );
  return (
    <p>
      {user?.id}: {data?.version ?? 'boş'}
    </p>
  );
}

test("the next user gets neither the last one's answers nor those still under way", async () => {
  let user = 'ada';
  const waiting: ((result: IpcResult) => void)[] = [];
  const page = connectPage((name) =>
    name === 'auth.status'
      ? Promise.resolve({ ok: true, data: { user: { id: user } } })
      : new Promise((resolve) => waiting.push(resolve)),
  );
  // Releases the oldest waiting call; act lets React take in the result before the test goes on.
  const answer = (version: string) => act(async () => waiting.shift()?.({ ok: true, data: { version } }));
  const signIn = (next: string) =>
    act(async () => {
      // The user must change before the event goes out, because session.ended makes the provider
      // ask for auth.status again.
      user = next;
      page.emit('session.ended', {});
    });

  render(
    <QueryClientProvider client={createQueryCache()}>
      <AuthProvider>
        <Figures />
      </AuthProvider>
    </QueryClientProvider>,
  );
  await screen.findByText('ada: boş');
  await signIn('can');
  await screen.findByText('can: boş');
  // The first call in the queue is still ada's. Its late answer must not appear under can.
  await answer("ada'nın");
  expect(screen.getByText('can: boş')).toBeTruthy();
  await answer("can'ın");
  await screen.findByText("can: can'ın");
  // The query names no user and its answer never goes stale, so a leftover would show here instead
  // of 'boş'.
  await signIn('ada');
  await screen.findByText('ada: boş');
});
