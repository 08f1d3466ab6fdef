/*
 * Fetches the report window's code on demand and holds the state with which it is drawn. `ac`
 * imports the component and then stores it together with its settings. Until the first import is
 * done `pencere` is null, and a failed import ends in a toast with the state unchanged.
 */
import { type ReactNode, useCallback, useContext, useState } from 'react';
import { notifyError } from '../messages/toasts.ts';
import { ScreenRightsContext } from '../page/screen-trail.ts';
import type { RaporPenceresi } from './rapor-penceresi.tsx';
import type { RaporPenceresiAyarlari } from './settings.ts';

interface Opening {
  Pencere: typeof RaporPenceresi;
  settings: RaporPenceresiAyarlari;
  open: boolean;
  /** Each opening starts with fresh choices. */
  number: number;
}

/** `ac` opens the report window, whose code it brings; `pencere` is the window, for the screen to place. */
export function useRaporPenceresi(): { ac(settings: RaporPenceresiAyarlari): void; pencere: ReactNode } {
  const [opening, setOpening] = useState<Opening>();
  const rights = useContext(ScreenRightsContext);
  const ac = useCallback(
    (asked: RaporPenceresiAyarlari) => {
      const { kaynak } = asked;
      // Only a 'tablo' source takes on the screen's rights. They are spread last, so they win over
      // fields of the same name in the source.
      const settings = kaynak.tur === 'tablo' ? { ...asked, kaynak: { ...kaynak, ...rights } } : asked;
      import('./rapor-penceresi.tsx').then(
        ({ RaporPenceresi: Pencere }) =>
          setOpening((last) => ({ Pencere, settings, open: true, number: (last?.number ?? 0) + 1 })),
        notifyError,
      );
    },
    [rights],
  );
  if (!opening) return { ac, pencere: null };
  const { Pencere, settings, open, number } = opening;
  const onOpenChange = (next: boolean) => setOpening({ ...opening, open: next });
  // Closing only sets `open` to false. The next `ac` raises the number, say from 1 to 2, and the
  // changed key makes React build the window anew.
  return { ac, pencere: <Pencere key={number} {...settings} open={open} onOpenChange={onOpenChange} /> };
}
