import { useQueryClient } from '@tanstack/react-query';
import { RouterProvider } from '@tanstack/react-router';
import { useState } from 'react';
import { useAuth } from '#kit/session/auth.ts';
import { call } from './api/call.ts';
import { useZvEvent } from './api/hooks.ts';
import { veriDegistiGecersizKil } from './api/invalidation.ts';
import { AppContextProvider } from './context/app-context-provider.tsx';
import { SignOutContext } from './frame/sign-out.ts';
import { useActivity } from './input/use-activity.ts';
import { useMenuRefresh } from './menu/menu-state.ts';
import { createAppRouter } from './router.tsx';

const HEARTBEAT_MS = 60_000;

/** Keeps the session alive while the user works. */
function useHeartbeat(): void {
  const { status, refresh } = useAuth();
  const beat = async () => {
    const { locked } = await call('auth.heartbeat', {}).catch(() => ({ locked: true }));
    if (locked) await refresh();
  };
  useActivity(() => void beat(), HEARTBEAT_MS, !status?.locked);
}

/** The work area of the signed-in user. */
export function AppShell({ onSignOut }: { onSignOut(): void }) {
  const cache = useQueryClient();
  const [router] = useState(createAppRouter);
  useHeartbeat();
  useMenuRefresh();
  useZvEvent('veri.degisti', (payload) => void veriDegistiGecersizKil(cache, payload));
  return (
    <SignOutContext value={onSignOut}>
      <AppContextProvider>
        <RouterProvider router={router} />
      </AppContextProvider>
    </SignOutContext>
  );
}
