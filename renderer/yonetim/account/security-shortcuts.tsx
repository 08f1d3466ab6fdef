/*
 * Lists what protects the account, each row with its state and one button. The buttons lead to
 * different places: a dialog held here, another tab through the address, the recovery functions of
 * the sign-in part, or a question for a reason. The states come from the profile, except that of
 * the recovery key, which has a query of its own.
 */
import { KeyRoundIcon, LifeBuoyIcon, LockKeyholeIcon, LogOutIcon, ShieldCheckIcon } from 'lucide-react';
import { useState } from 'react';
import { mayLeave } from '#kit/form/open-forms.ts';
import { Button } from '#kit/primitives/button.tsx';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#kit/primitives/dialog.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { useUrlFilters } from '#renderer/app/context/url-filters.ts';
import { ChangePasswordForm } from '#renderer/giris/change-password-form.tsx';
import { openAccountRecovery, openRecoveryKeyDialog } from '#renderer/giris/recovery-signals.ts';
import { RECOVERY_KEY_STATUS_LABELS } from '#shared/access/sign-in.ts';
import type { UserProfile } from '#shared/contracts/users/users.ts';
import { formatDate } from '#shared/text/dates.ts';
import { Card, ShortcutRow } from './card.tsx';

export function SecurityShortcuts({ profile }: { profile: UserProfile }) {
  // Only the setter is needed. The two-factor row sets `sekme` through it and asks with `replace:
  // false` that the current address isn't replaced, so that the way back leads to this screen.
  const [, setFilters] = useUrlFilters();
  // Opened by the password row. Finishing the form, cancelling it and closing the dialog itself
  // all end in false, so the form needs no knowledge of the dialog around it.
  const [changingPassword, setChangingPassword] = useState(false);
  // Undefined until the answer is there, and also when the query fails. The row then shows "…" as
  // its state, and its button can still be used.
  const { data: recovery } = useApiQuery('users.recoveryStatus', {});
  const revoke = useApiMutation('users.revokeSessions');
  // `ask(profile)` opens the question, and `run` gets the same record back together with the
  // reason. The element in `signOutEverywhere.dialog` has to stay in the markup below, or asking
  // would show nothing.
  const signOutEverywhere = useReasonAction<UserProfile>({
    title: () => 'Oturumlarınız kapatılsın mı?',
    description: () =>
      'Bu oturum kapanır ve sizi hatırlayan bütün bilgisayarlar yeniden parola ister. Parolanızla yeniden girersiniz.',
    confirmLabel: 'Oturumlarımı kapat',
    destructive: true,
    success: 'Oturumlarınız kapatıldı.',
    // The promise is returned and not just started, so that the action can wait for the outcome
    // and learn of a failure.
    run: ({ id }, reason) => revoke.mutateAsync({ id, reason }),
  });
  // Ending the sessions ends this one too, so the last row first asks `mayLeave` and opens the
  // question only when the answer is true. `void` marks that nobody waits for this chain.
  return (
    <Card title="Güvenlik kısayolları" icon={ShieldCheckIcon}>
      <ul className="-my-3 divide-y">
        <ShortcutRow
          icon={LockKeyholeIcon}
          title="Parola"
          detail={
            profile.passwordChangedAt
              ? `Son değişiklik: ${formatDate(profile.passwordChangedAt)}`
              : 'Parolanızı istediğiniz zaman değiştirebilirsiniz.'
          }
          action={
            <Button variant="outline" size="sm" onClick={() => setChangingPassword(true)}>
              Parolayı değiştir
            </Button>
          }
        />
        <ShortcutRow
          icon={ShieldCheckIcon}
          title="İki faktörlü doğrulama"
          detail={profile.totpEnabled ? 'Açık: girişte kod istenir.' : 'Kapalı: yalnız parola istenir.'}
          action={
            <Button
              variant="outline"
              size="sm"
              onClick={() => setFilters({ sekme: 'iki-faktor' }, { replace: false })}
            >
              {profile.totpEnabled ? 'Yönet' : 'Kur'}
            </Button>
          }
        />
        <ShortcutRow
          icon={KeyRoundIcon}
          title="Kurtarma anahtarı"
          detail={recovery ? `Durumu: ${RECOVERY_KEY_STATUS_LABELS[recovery.key.status]}` : '…'}
          action={
            <Button variant="outline" size="sm" onClick={openRecoveryKeyDialog}>
              Yeni anahtar oluştur
            </Button>
          }
        />
        <ShortcutRow
          icon={LifeBuoyIcon}
          title="Kurtarma e-postası"
          detail={profile.recoveryEmail ?? 'Kayıtlı adres yok.'}
          action={
            <Button variant="outline" size="sm" onClick={openAccountRecovery}>
              Düzenle
            </Button>
          }
        />
        <ShortcutRow
          icon={LogOutIcon}
          title="Oturumlar"
          detail="Bu oturumu ve sizi hatırlayan bütün bilgisayarları birlikte kapatır."
          action={
            <Button
              variant="outline"
              size="sm"
              onClick={() =>
                void mayLeave('oturum').then((leaves) => leaves && signOutEverywhere.ask(profile))
              }
            >
              Oturumlarımı kapat
            </Button>
          }
        />
      </ul>
      {signOutEverywhere.dialog}
      <Dialog open={changingPassword} onOpenChange={setChangingPassword}>
        <DialogContent aria-describedby={undefined}>
          <DialogHeader>
            <DialogTitle>Parolayı değiştir</DialogTitle>
          </DialogHeader>
          <ChangePasswordForm
            onDone={() => setChangingPassword(false)}
            onCancel={() => setChangingPassword(false)}
          />
        </DialogContent>
      </Dialog>
    </Card>
  );
}
