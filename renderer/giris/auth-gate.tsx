/*
 * Maps the auth status to one screen name and draws the matching screen. That name is also written
 * on the body element. Screens don't navigate: they call the backend and then refresh the status,
 * and the new status picks the next screen. The lock isn't one of the names; it is drawn after the
 * current screen, which stays mounted beneath and keeps its state.
 */
import { LoaderCircleIcon } from 'lucide-react';
import { type ReactNode, useLayoutEffect } from 'react';
import { useUnsavedOn } from '#kit/form/open-forms.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { usePermission } from '#kit/session/permission.ts';
import { useTheme } from '#kit/theme/theme.ts';
import { call } from '#renderer/app/api/call.ts';
import { deferred } from '#renderer/app/deferred.tsx';
import type { AuthStatus } from '#shared/contracts/users/auth.ts';
import { AuthHeading, AuthLayout } from './auth-layout.tsx';
import { LockScreen } from './lock-screen.tsx';
import { LoginScreen } from './login-screen.tsx';

const ChangePasswordScreen = deferred(
  async () => (await import('./change-password-screen.tsx')).ChangePasswordScreen,
);
const SetupWizard = deferred(async () => (await import('./setup-wizard.tsx')).SetupWizard);

type Screen = 'yukleniyor' | 'kurulum' | 'giris' | 'parola' | 'sirket' | 'ana';

/** What stands in the window; a lock covers it without changing it. */
function screenOf(status: AuthStatus | undefined): Screen {
  // The order of the tests is the rule. A user who must change the password and has no company
  // gets 'parola' first, and 'sirket' only once a refreshed status no longer asks for the change.
  if (!status) return 'yukleniyor';
  if (status.setupRequired) return 'kurulum';
  if (!status.user) return 'giris';
  if (status.user.mustChangePassword) return 'parola';
  return status.hasCompanies ? 'ana' : 'sirket';
}

interface Props {
  /** The work area of the signed-in user. */
  shell(signOut: () => void): ReactNode;
}

export function AuthGate({ shell }: Props) {
  const { status, refresh } = useAuth();
  const screen = screenOf(status);
  // A layout effect runs before the browser paints, so the attribute is already right when the new
  // screen first shows.
  useLayoutEffect(() => {
    document.body.dataset.zvScreen = screen;
  }, [screen]);

  const signOut = () => {
    // Refresh runs after a failed logout too: the failure is shown as a toast, and the status read
    // anew decides whether the user is still signed in.
    call('auth.logout', {}).catch(notifyError).finally(refresh);
  };

  if (!status) return <Opening />;
  // The key on the login screen makes React mount it afresh when the challenge id changes, which
  // drops whatever state the former one held.
  return (
    <>
      {(screen === 'kurulum' || screen === 'sirket') && (
        <FirstCompany setupRequired={status.setupRequired} refresh={refresh} onSignOut={signOut} />
      )}
      {screen === 'giris' && (
        <LoginScreen key={status.secondFactor?.challengeId} status={status} refresh={refresh} />
      )}
      {screen === 'parola' && <ChangePasswordScreen forced onSignOut={signOut} />}
      {screen === 'ana' && shell(signOut)}
      {status.locked && <SessionLock onSignOut={signOut} />}
    </>
  );
}

function Opening() {
  const { error, refresh } = useAuth();
  // Reached only while there is no status at all, so an error beside a known status doesn't take
  // the user's screen away.
  if (error)
    return (
      <AuthLayout>
        <QueryErrorNotice error={error} what="Oturum bilgisi" onRetry={refresh} />
      </AuthLayout>
    );
  return (
    <div role="status" className="grid h-dvh place-content-center">
      <LoaderCircleIcon aria-hidden className="size-6 animate-spin text-muted" />
      <span className="sr-only">Zevra açılıyor…</span>
    </div>
  );
}

function SessionLock({ onSignOut }: { onSignOut(): void }) {
  const { user, refresh } = useAuth();
  const { brandName, logoDataUrl } = useTheme();
  const unsaved = useUnsavedOn('oturum') !== null;
  if (!user) return null;
  const unlock = async (password: string) => {
    const result = await call('auth.unlock', { password });
    // A refusal goes back as text for the lock screen, null means success. The lock itself goes
    // only when the refreshed status no longer says locked, hence the awaited refresh.
    if (result.status !== 'ok') return result.message;
    await refresh();
    return null;
  };
  return (
    <LockScreen
      displayName={user.displayName}
      username={user.username}
      brandName={brandName}
      logoDataUrl={logoDataUrl}
      unsaved={unsaved}
      onUnlock={unlock}
      onSignOut={onSignOut}
    />
  );
}

interface FirstCompanyProps {
  setupRequired: boolean;
  refresh(): Promise<void>;
  onSignOut(): void;
}

/** The first-run wizard; a user who may not add companies waits for one that he may open. */
function FirstCompany({ setupRequired, refresh, onSignOut }: FirstCompanyProps) {
  const { can, canModule } = usePermission();
  // Tested before the permissions, because 'kurulum' is chosen without looking for a user.
  if (setupRequired) return <SetupWizard mode="tam" refresh={refresh} />;
  if (can('create') && canModule('yonetim')) return <SetupWizard mode="sirket" refresh={refresh} />;
  return (
    <AuthLayout>
      <div className="grid gap-5">
        <AuthHeading title="Açabileceğiniz şirket yok">
          Hesabınıza henüz şirket tanımlanmadı. Yöneticinizden size bir şirket açmasını isteyin, sonra yeniden
          deneyin.
        </AuthHeading>
        <Button size="lg" onClick={refresh}>
          Yeniden dene
        </Button>
        <Button variant="ghost" onClick={onSignOut}>
          Çıkış yap
        </Button>
      </div>
    </AuthLayout>
  );
}
