import { useEffect, useEffectEvent } from 'react';

const openForms = new Set<() => Promise<boolean>>();

/** Before another company is selected: what was begun for this one must not end in the other's books. */
export async function closeForms(): Promise<boolean> {
  for (const close of openForms) if (!(await close())) return false;
  return true;
}

/** `close` answers false when the user stays with what he has typed. */
export function useOpenForm(open: boolean, close: () => Promise<boolean>): void {
  const onClose = useEffectEvent(close);
  useEffect(() => {
    if (!open) return;
    const ask = () => onClose();
    openForms.add(ask);
    return () => void openForms.delete(ask);
  }, [open]);
}
