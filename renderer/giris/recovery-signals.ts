import type { Tone } from '#kit/page/tones.ts';
import type { Role } from '#shared/access/roles.ts';

// The account-recovery dialogs stand beside the whole window and are opened from anywhere by a signal.
export const ACCOUNT_RECOVERY_SIGNAL = 'zv:hesap-kurtarma';
export const RECOVERY_KEY_SIGNAL = 'zv:kurtarma-anahtari';

export const openAccountRecovery = (): void => void window.dispatchEvent(new Event(ACCOUNT_RECOVERY_SIGNAL));
export const openRecoveryKeyDialog = (): void => void window.dispatchEvent(new Event(RECOVERY_KEY_SIGNAL));

/** Right after the first run its owner is offered a key. */
export const shouldOfferSetupKey = (
  setupWasRequired: boolean | undefined,
  setupRequired: boolean,
  authenticated: boolean,
  role: Role | undefined,
): boolean => setupWasRequired === true && !setupRequired && authenticated && role === 'sahip';

interface KeyPrompt {
  ready: boolean;
  fetching: boolean;
  /** The recovery status asks for a new key. */
  promptNewKey: boolean;
  /** The user has put it off until the next start. */
  postponed: boolean;
  dialogOpen: boolean;
}

export const shouldPromptNewKey = (prompt: KeyPrompt): boolean =>
  prompt.ready && !prompt.fetching && prompt.promptNewKey && !prompt.postponed && !prompt.dialogOpen;

/** The reads that a change of the recovery ways makes stale. */
export const RECOVERY_QUERIES = ['users.recoveryStatus', 'users.recoveryList'] as const;

export const KEY_STATUS_TONES: Readonly<Record<'yok' | 'etkin' | 'kullanildi' | 'iptal', Tone>> = {
  yok: 'neutral',
  etkin: 'success',
  kullanildi: 'warning',
  iptal: 'neutral',
};
