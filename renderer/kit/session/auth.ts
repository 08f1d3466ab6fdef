import { createContext, useContext } from 'react';
import type { SessionUser } from '#shared/access/session-user.ts';
import type { AuthStatus } from '#shared/contracts/users/auth.ts';

/** Who sits at the window, as the main process last answered. */
export interface AuthState {
  status: AuthStatus | undefined;
  loading: boolean;
  error: Error | null;
  user: SessionUser | null;
  remembered: AuthStatus['remembered'];
  /** Reads the status anew; resolves when the new answer is in. */
  refresh(): Promise<void>;
}

export const AuthContext = createContext<AuthState | null>(null);

export function useAuth(): AuthState {
  const state = useContext(AuthContext);
  if (!state) throw new Error('useAuth yalnız AuthProvider içinde kullanılabilir.');
  return state;
}
