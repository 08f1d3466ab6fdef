/*
 * Runs a manual update check and picks one way to tell the outcome: focus on the window or a
 * message box.
 */
import type { MainWindow, Shell } from '#shell/types.ts';
import type { SessionManager } from '../../security/session-manager.ts';
import type { UpdateService } from './update-service.ts';

interface Parts {
  updates: UpdateService;
  sessions: Pick<SessionManager, 'current'>;
  window: Pick<MainWindow, 'focus'>;
  dialogs: Shell['dialogs'];
}

/** The update check of the application menu: a signed-in user sees a new version in the window. */
export async function checkUpdatesFromMenu({ updates, sessions, window, dialogs }: Parts): Promise<void> {
  const { status, message } = await updates.check({ manual: true });
  const isOffered = status === 'yeni_surum';
  // The manual check has already emitted the new version to the window, so bringing it forward is
  // enough. Without a session the dialog tells of it instead.
  if (isOffered && sessions.current()) return window.focus();
  await dialogs.messageBox({
    kind: 'info',
    title: 'Güncelleme',
    message: isOffered
      ? `${message} Giriş yaptıktan sonra Yönetim > Ayarlar ve Hesabım > Güncellemeler bölümünden indirip kurabilirsiniz.`
      : message,
    buttons: ['Tamam'],
  });
}
