/*
 * Shows a dismissible note above a link to the menu's settings screen. It appears when the loaded
 * menu config is marked as upgraded and the signed-in user has no stored dismissal. Dismissing
 * writes that mark and also sets local state.
 */
import { Link } from '@tanstack/react-router';
import { InfoIcon } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#kit/primitives/button.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { readStored, writeStored } from '#kit/stored.ts';
import { MENU_ROUTE, useMenuState } from './menu-state.ts';

const MENU_YENILENDI_METNI =
  'Menü bu sürümde yeniden düzenlendi; bazı başlıklar artık varsayılan olarak kapalı. Verileriniz silinmedi; kapalı başlıkları Modüller ve menü ekranından yeniden açabilirsiniz.';

/**
 * The user's id is part of the key, so one user's dismissal doesn't hide the note from another.
 */
const menuYenilendiKey = (userId: string) => `zv.menu-yenilendi.${userId}`;

/**
 * Accepts the boolean true alone; a stored "true" or 1 doesn't count as a dismissal.
 */
const isTrue = (value: unknown): value is boolean => value === true;

/** Tells the users of an upgraded installation once that the menu has changed. */
export function MenuYenilendiNotu() {
  const { user } = useAuth();
  const { config, pending } = useMenuState();
  const [dismissed, setDismissed] = useState(false);
  // Stands after all hooks, which React needs called in the same order on each render. It also
  // narrows user, whose id the key needs.
  if (!user || pending || dismissed || !config?.upgraded) return null;
  const key = menuYenilendiKey(user.id);
  if (readStored(key, false, isTrue)) return null;
  const dismiss = () => {
    writeStored(key, true);
    // Writing the mark doesn't render the component again; this state does, and hides the note at
    // once.
    setDismissed(true);
  };
  return (
    <div
      role="note"
      className="mb-5 flex flex-wrap items-center gap-3 rounded-md border border-info/30 bg-info-soft px-4 py-2.5 text-sm"
    >
      <InfoIcon aria-hidden className="size-4 shrink-0 text-info" />
      <p className="min-w-64 flex-1">{MENU_YENILENDI_METNI}</p>
      <Button asChild variant="outline" size="sm">
        <Link to={MENU_ROUTE}>Modüller ve menü</Link>
      </Button>
      <Button variant="ghost" size="sm" onClick={dismiss}>
        Anladım
      </Button>
    </div>
  );
}
