import { useEffect } from 'react';
import { currentScreenPath, openHelp } from '#kit/help/address.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { useApiMutation, useZvEvent } from '../api/hooks.ts';

/** A popover isn't a dialog: the screen behind it stays in use. */
const ACIK_DIYALOG_SECICI =
  ':is([role="dialog"], [role="alertdialog"])[data-state="open"]:not([data-slot="popover-content"])';

const isDialogOpen = () => document.querySelector(ACIK_DIYALOG_SECICI) !== null;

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
    if (actionKind(action) === 'yedek-al') backup.mutate({});
  });
  return null;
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
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, []);
  return null;
}

/** What listens and speaks for the whole window without a place of its own. */
export function AppNotices() {
  return (
    <>
      <MenuActions />
      <YardimKisayolu />
    </>
  );
}
