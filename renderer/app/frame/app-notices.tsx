import { useQueryClient } from '@tanstack/react-query';
import { lazy, Suspense, useEffect, useState } from 'react';
import { currentScreenPath, openHelp } from '#kit/help/address.ts';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { useAuth } from '#kit/session/auth.ts';
import { useApiMutation, useZvEvent } from '../api/hooks.ts';
import { isDialogOpen } from '../input/open-dialog.ts';

const WhatsNewDialog = lazy(async () => ({
  default: (await import('../../surum/whats-new-dialog.tsx')).WhatsNewDialog,
}));
const UpdateDialog = lazy(async () => ({
  default: (await import('../../surum/update-dialog.tsx')).UpdateDialog,
}));

const hasModifier = ({ ctrlKey, altKey, shiftKey, metaKey }: KeyboardEvent) =>
  ctrlKey || altKey || shiftKey || metaKey;

export const f1YardimAcmali = (event: KeyboardEvent, dialogOpen: boolean) =>
  !dialogOpen && !hasModifier(event);

const openScreenHelp = () => openHelp(currentScreenPath());

const actionKind = (action: unknown) =>
  typeof action === 'object' && action !== null && 'kind' in action ? action.kind : undefined;

/** Carries out what the application menu leaves to the window. */
function MenuActions() {
  const backup = useApiMutation('yedek.createNow', {
    onSuccess: ({ entry }) => notifySuccess(`Şifreli yedek alındı ve doğrulandı: ${entry.fileName}.`),
    onError: notifyError,
  });
  useZvEvent('menu.action', (action) => {
    if (actionKind(action) !== 'yedek-al' || backup.isPending) return;
    notifyInfo('Yedek alınıyor…');
    backup.mutate({});
  });
  return null;
}

/** Shows the new version that the user asked for; the lock screen comes first. */
function UpdateNotice() {
  const cache = useQueryClient();
  const { status } = useAuth();
  const [open, setOpen] = useState(false);
  useZvEvent('update.available', () => {
    void cache.invalidateQueries({ queryKey: ['guncelleme.status'] });
    setOpen(true);
  });
  if (!open || status?.locked) return null;
  return (
    <Suspense>
      <UpdateDialog open onOpenChange={setOpen} />
    </Suspense>
  );
}

/** F1 and the application menu open the help of the open screen. */
function YardimKisayolu() {
  useZvEvent('menu.action', (action) => {
    if (actionKind(action) === 'yardim-baglam' && !isDialogOpen()) openScreenHelp();
  });
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key !== 'F1') return;
      // Whether or not help opens: the browser's own F1 never does.
      if (!hasModifier(event)) event.preventDefault();
      if (f1YardimAcmali(event, isDialogOpen())) openScreenHelp();
    };
    window.addEventListener('keydown', onKeyDown, { capture: true });
    return () => window.removeEventListener('keydown', onKeyDown, { capture: true });
  }, []);
  return null;
}

/** What listens and speaks for the whole window without a place of its own. */
export function AppNotices() {
  return (
    <>
      <Suspense>
        <WhatsNewDialog />
      </Suspense>
      <UpdateNotice />
      <MenuActions />
      <YardimKisayolu />
    </>
  );
}
