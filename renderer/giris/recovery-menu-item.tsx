/*
 * Renders a user menu entry that fires a window event when chosen, so the menu holds no reference
 * to the dialog.
 */
import { LifeBuoyIcon } from 'lucide-react';
import { DropdownMenuItem } from '#kit/primitives/dropdown-menu.tsx';
import { openAccountRecovery } from './recovery-signals.ts';

/** The entry of the user menu. */
export function KurtarmaMenuOgesi() {
  return (
    <DropdownMenuItem onSelect={openAccountRecovery}>
      <LifeBuoyIcon />
      Hesap kurtarma
    </DropdownMenuItem>
  );
}
