import { createContext, type ReactNode, useContext } from 'react';

const EmbeddedContext = createContext(false);

/** Wraps a screen that is shown within a tab of another: its header becomes that of a part. */
export function GomuluEkran({ children }: { children: ReactNode }) {
  return <EmbeddedContext value>{children}</EmbeddedContext>;
}

export const useGomuluEkran = (): boolean => useContext(EmbeddedContext);
