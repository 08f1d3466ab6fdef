/*
 * Renders content for a test inside the query client, session, theme and tooltip providers, with
 * the toaster and the leave question beside it. The session is a fixed, finished one that belongs
 * to a user with access to all companies, so nothing has to be loaded first.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { render } from '@testing-library/react';
import type { ReactNode } from 'react';
import type { SessionUser } from '#shared/access/session-user.ts';
import { LeaveQuestion } from '../form/leave-question.tsx';
import { ThemedToaster } from '../messages/themed-toaster.tsx';
import { TooltipProvider } from '../primitives/popover.tsx';
import { AuthContext } from '../session/auth.ts';
import { ThemeProvider } from '../theme/theme-provider.tsx';

const OWNER: SessionUser = {
  id: 'sahip',
  username: 'sahip',
  displayName: 'Sahip',
  role: 'sahip',
  permissions: [],
  allCompanies: true,
  companyIds: [],
  modules: [],
  mustChangePassword: false,
  previousLoginAt: null,
};

/** Draws a part of the kit with what stands around every screen. */
export function renderInKit(content: ReactNode, user: Partial<SessionUser> = {}) {
  // Fields in `user` replace those of `OWNER` one by one; a list such as `modules` is replaced
  // whole, not merged.
  const session = {
    status: undefined,
    loading: false,
    error: null,
    user: { ...OWNER, ...user },
    remembered: null,
    refresh: async () => {},
  };
  return render(content, {
    // The client is made within the wrapper, so one call's cached answers don't reach the next.
    wrapper: ({ children }) => (
      <QueryClientProvider client={new QueryClient()}>
        <AuthContext value={session}>
          <ThemeProvider>
            <TooltipProvider>
              {children}
              <ThemedToaster />
              <LeaveQuestion />
            </TooltipProvider>
          </ThemeProvider>
        </AuthContext>
      </QueryClientProvider>
    ),
  });
}
