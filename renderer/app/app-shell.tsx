import { useQueryClient } from '@tanstack/react-query';
import { RouterProvider } from '@tanstack/react-router';
import { useEffect, useState } from 'react';
import { LeaveQuestion } from '#kit/form/leave-question.tsx';
import { mayLeave, registerForm, unsavedOn } from '#kit/form/open-forms.ts';
import { forgetFailures } from '#kit/messages/toasts.ts';
import { useAuth } from '#kit/session/auth.ts';
import { copyCells } from '#kit/table/copied-cells.ts';
import { findInLists } from '#kit/table/undrawn-rows.ts';
import { call, holdWhileWorking } from './api/call.ts';
import { useZvEvent } from './api/hooks.ts';
import { veriDegistiGecersizKil } from './api/invalidation.ts';
import { AppContextProvider } from './context/app-context-provider.tsx';
import { leaveRecords } from './context/record-address.ts';
import { SignOutContext } from './frame/sign-out.ts';
import { useActivity } from './input/use-activity.ts';
import { useMenuRefresh } from './menu/menu-state.ts';
import { createAppRouter } from './router.tsx';

const HEARTBEAT_MS = 60_000;

const WORK_CUT_SHORT = 'Süren toplu işlem yarıda kalır; sırada bekleyenler yapılmaz.';
holdWhileWorking(() => registerForm({ unsaved: WORK_CUT_SHORT, lostBy: 'oturum' }));

/** Keeps the session alive while the user works. */
function useHeartbeat(): void {
  const { status, refresh } = useAuth();
  const beat = async () => {
    const { locked } = await call('auth.heartbeat', {}).catch(() => ({ locked: true }));
    if (locked) await refresh();
  };
  useActivity(() => void beat(), HEARTBEAT_MS, !status?.locked);
}

/** Has the browser ask before the window closes over unsaved entries. */
function holdWindow(event: BeforeUnloadEvent) {
  if (unsavedOn('oturum')) event.preventDefault();
}

interface LastUser {
  userId?: string | undefined;
  /** Where he left. */
  hash?: string;
}

/**
 * The same user goes on where he was; another begins at the start, whatever the last one had open, or where the program
 * has led since: to the screen for a file that was opened with it.
 */
function routerFor(last: LastUser, userId: string | undefined) {
  if (last.userId !== undefined && last.userId !== userId && last.hash === window.location.hash)
    window.history.replaceState(null, '', '#/');
  last.userId = userId;
  return createAppRouter();
}

interface Props {
  /** Who worked in this window before. */
  last: LastUser;
  onSignOut(): void;
}

/** The work area of the signed-in user. */
export function AppShell({ last, onSignOut }: Props) {
  const cache = useQueryClient();
  const { user } = useAuth();
  const [router] = useState(() => routerFor(last, user?.id));
  useEffect(() => forgetFailures, []);
  useEffect(
    () => () => {
      last.hash = window.location.hash;
    },
    [last],
  );
  useEffect(() => {
    document.addEventListener('copy', copyCells);
    window.addEventListener('keydown', findInLists, { capture: true });
    return () => {
      document.removeEventListener('copy', copyCells);
      window.removeEventListener('keydown', findInLists, { capture: true });
    };
  }, []);
  useEffect(() => {
    window.addEventListener('beforeunload', holdWindow);
    return () => window.removeEventListener('beforeunload', holdWindow);
  }, []);
  useHeartbeat();
  useMenuRefresh();
  useZvEvent('veri.degisti', (payload) => void veriDegistiGecersizKil(cache, payload));
  return (
    <SignOutContext value={() => void mayLeave('oturum').then((leaves) => leaves && onSignOut())}>
      <AppContextProvider onLeaveCompany={() => leaveRecords(router)}>
        <RouterProvider router={router} />
      </AppContextProvider>
      <LeaveQuestion />
    </SignOutContext>
  );
}
