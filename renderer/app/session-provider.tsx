import { type QueryClient, usePrefetchQuery, useQuery, useQueryClient } from '@tanstack/react-query';
import { type ReactNode, useCallback, useMemo } from 'react';
import { AuthContext } from '#kit/session/auth.ts';
import type { AuthStatus } from '#shared/contracts/users/auth.ts';
import { call } from './api/call.ts';
import { queryKeyOf, useZvEvent } from './api/hooks.ts';
import { forgetUser, refreshAnswers } from './api/query-cache.ts';

const STATUS_KEY = queryKeyOf('auth.status', {});

/** Forgets the last user's answers before the window hears of the next one. */
async function readStatus(cache: QueryClient): Promise<AuthStatus> {
  const status = await call('auth.status', {});
  const before = cache.getQueryData<AuthStatus>(STATUS_KEY);
  if (before && before.user?.id !== status.user?.id) forgetUser(cache);
  else if (before?.locked && !status.locked) void refreshAnswers(cache);
  return status;
}

/** Keeps for the whole window who is signed in. */
export function AuthProvider({ children }: { children: ReactNode }) {
  const cache = useQueryClient();
  const query = {
    queryKey: STATUS_KEY,
    queryFn: () => readStatus(cache),
    staleTime: Number.POSITIVE_INFINITY,
    retry: 1,
  };
  // Asked before the first drawing, not after it: the answer is on its way meanwhile.
  usePrefetchQuery(query);
  const { data, isPending, error } = useQuery(query);
  const refresh = useCallback(() => cache.invalidateQueries({ queryKey: STATUS_KEY }), [cache]);
  useZvEvent('session.locked', refresh);
  useZvEvent('session.ended', refresh);
  const state = useMemo(
    () => ({
      status: data,
      loading: isPending,
      error,
      user: data?.user ?? null,
      remembered: data?.remembered ?? null,
      refresh,
    }),
    [data, isPending, error, refresh],
  );
  return <AuthContext value={state}>{children}</AuthContext>;
}
