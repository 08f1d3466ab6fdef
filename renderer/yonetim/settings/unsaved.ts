import { createContext, useContext, useEffect } from 'react';

/** Where the cards of the settings screen tell that they hold edits which nobody has saved yet. */
export const UnsavedEditsContext = createContext<(key: string, dirty: boolean) => void>(() => {});

/** Reports a card's unsaved edits under a key of its own. */
export function useAyarlarDegisiklik(key: string, dirty: boolean): void {
  const report = useContext(UnsavedEditsContext);
  useEffect(() => {
    report(key, dirty);
    return () => report(key, false);
  }, [report, key, dirty]);
}
