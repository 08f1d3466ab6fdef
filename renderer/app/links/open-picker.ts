import { useEffect, useState } from 'react';

type Picker = 'sirket' | 'donem';

const listeners = new Map<Picker, () => void>();

/** Unfolds the top bar's choice of companies or periods, from wherever it is asked for. */
export const openPicker = (picker: Picker): void => listeners.get(picker)?.();

/** Whether the top bar's choice is unfolded. */
export function usePickerOpen(picker: Picker) {
  const [open, setOpen] = useState(false);
  useEffect(() => {
    listeners.set(picker, () => setOpen(true));
    return () => void listeners.delete(picker);
  }, [picker]);
  return { open, onOpenChange: setOpen };
}
