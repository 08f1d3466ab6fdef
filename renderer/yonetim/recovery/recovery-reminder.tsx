/*
 * Decides when the recovery dialogs open, from three sources: the session status, the recovery
 * status query and two window events. One state holds the key dialog's mode, where null means
 * closed, and another holds whether the account dialog is open. Changes that follow from the
 * session are made during render, each behind a condition that its own update must turn false.
 * Both dialogs are loaded through deferred imports.
 */
import { useEffect, useState } from 'react';
import { useAuth } from '#kit/session/auth.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { deferred } from '#renderer/app/deferred.tsx';
import {
  ACCOUNT_RECOVERY_SIGNAL,
  RECOVERY_KEY_SIGNAL,
  shouldOfferSetupKey,
  shouldPromptNewKey,
} from '#renderer/giris/recovery-signals.ts';
import type { KeyDialogMode } from './recovery-key-dialog.tsx';

const HesapKurtarmaDialog = deferred(
  async () => (await import('./account-recovery-dialog.tsx')).HesapKurtarmaDialog,
);
const KurtarmaAnahtariDialog = deferred(
  async () => (await import('./recovery-key-dialog.tsx')).KurtarmaAnahtariDialog,
);

/** Stands beside the whole window: offers a recovery key when one is due and opens the recovery dialogs on a signal. */
export function KurtarmaHatirlatici() {
  const { status, user } = useAuth();
  const [keyMode, setKeyMode] = useState<KeyDialogMode | null>(null);
  const [accountOpen, setAccountOpen] = useState(false);
  // Ids of users who chose to wait. The list isn't cleared on sign-out, so it holds for as long as
  // this component stays mounted.
  const [postponed, setPostponed] = useState<readonly string[]>([]);
  // The setup flag last seen, undefined before the first status. If setup goes from required to
  // done, the rule is called with true and then false.
  const [setupWasRequired, setSetupWasRequired] = useState<boolean>();
  const ready = Boolean(user && status?.authenticated && !status.locked && !user.mustChangePassword);
  // With no cache time, an answer is dropped as soon as nothing observes it any more.
  const recovery = useApiQuery('users.recoveryStatus', {}, { enabled: ready, gcTime: 0 });

  if (status && setupWasRequired !== status.setupRequired) {
    setSetupWasRequired(status.setupRequired);
    if (shouldOfferSetupKey(setupWasRequired, status.setupRequired, status.authenticated, user?.role))
      setKeyMode('kurulum');
  }
  // Without a user both dialogs are closed, so a mode left from one session can't open a dialog in
  // the next.
  if (!user && (keyMode || accountOpen)) {
    setKeyMode(null);
    setAccountOpen(false);
  }
  const due = shouldPromptNewKey({
    ready,
    fetching: recovery.isFetching,
    promptNewKey: recovery.data?.promptNewKey ?? false,
    postponed: user !== null && postponed.includes(user.id),
    dialogOpen: keyMode !== null,
  });
  // Setting the mode renders again with dialogOpen true. shouldPromptNewKey has to answer false
  // then, or this line would repeat without end.
  if (due) setKeyMode('yenile');

  useEffect(() => {
    const openAccount = () => setAccountOpen(true);
    // An open dialog keeps its mode: 'yenile' stays 'yenile', and only null becomes 'profil'. The
    // updater form reads the current mode, so the listeners can be registered once.
    const openKey = () => setKeyMode((open) => open ?? 'profil');
    window.addEventListener(ACCOUNT_RECOVERY_SIGNAL, openAccount);
    window.addEventListener(RECOVERY_KEY_SIGNAL, openKey);
    return () => {
      window.removeEventListener(ACCOUNT_RECOVERY_SIGNAL, openAccount);
      window.removeEventListener(RECOVERY_KEY_SIGNAL, openKey);
    };
  }, []);

  if (!user) return null;
  return (
    <>
      {keyMode && (
        <KurtarmaAnahtariDialog
          // A key that is on show outlasts a lock.
          open={ready}
          mode={keyMode}
          username={user.username}
          onClose={(result) => {
            if (result === 'sonra') setPostponed((ids) => [...ids, user.id]);
            setKeyMode(null);
          }}
        />
      )}
      <HesapKurtarmaDialog
        open={ready && accountOpen}
        onOpenChange={setAccountOpen}
        onGenerateKey={() => {
          // The account dialog gives way first, so the two dialogs don't stand open together.
          setAccountOpen(false);
          setKeyMode('profil');
        }}
      />
    </>
  );
}
