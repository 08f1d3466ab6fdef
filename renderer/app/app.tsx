/*
 * Builds the window around the signed-in user. The order of nesting matters: the session and the
 * settings are read through the query cache, and the theme needs the session. The gate passes its
 * sign-out function on to the work area.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { type ReactNode, useState } from 'react';
import { ThemedToaster } from '#kit/messages/themed-toaster.tsx';
import { TooltipProvider } from '#kit/primitives/popover.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { ThemeProvider } from '#kit/theme/theme-provider.tsx';
import { AuthGate } from '../giris/auth-gate.tsx';
import { KurtarmaHatirlatici } from '../yonetim/recovery/recovery-reminder.tsx';
import { useApiQuery } from './api/hooks.ts';
import { createQueryCache } from './api/query-cache.ts';
import { deferred } from './deferred.tsx';
import { AuthProvider } from './session-provider.tsx';

/**
 * Loaded by a dynamic import, so the work area's code is fetched apart from the start.
 */
const AppShell = deferred(async () => (await import('./app-shell.tsx')).AppShell);

const TOOLTIP_DELAY_MS = 300;

/** Dresses the window in what the signed-in user has chosen; a lock changes nothing. */
function UserTheme({ children }: { children: ReactNode }) {
  const { status, user } = useAuth();
  // A lock only stops the queries; what they have already read stays in the cache, and so does the
  // theme.
  const enabled = user !== null && !status?.locked;
  const { data: settings } = useApiQuery('settings.get', {}, { enabled });
  const { data: logo } = useApiQuery('settings.getLogo', {}, { enabled });
  return (
    <ThemeProvider settings={settings} logoDataUrl={logo?.dataUrl}>
      {children}
    </ThemeProvider>
  );
}

export function App() {
  const [cache] = useState(createQueryCache);
  // One object for the life of the window. AppShell writes to it, so it outlives a sign-out.
  const [last] = useState({});
  return (
    <QueryClientProvider client={cache}>
      <AuthProvider>
        <UserTheme>
          <TooltipProvider delayDuration={TOOLTIP_DELAY_MS}>
            <AuthGate shell={(signOut) => <AppShell last={last} onSignOut={signOut} />} />
            <KurtarmaHatirlatici />
            <ThemedToaster />
          </TooltipProvider>
        </UserTheme>
      </AuthProvider>
    </QueryClientProvider>
  );
}
