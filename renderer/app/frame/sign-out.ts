import { createContext, useContext } from 'react';

/** Ends the session; the sign-in screen follows. */
export const SignOutContext = createContext<() => void>(() => {});

export const useSignOut = () => useContext(SignOutContext);
