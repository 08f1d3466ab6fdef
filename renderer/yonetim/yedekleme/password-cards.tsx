/*
 * Offers the two uses of a backup password: a single portable backup, and a recovery password for
 * later automatic ones. Both cards hand their mutation's promise to the same password form, which
 * waits for it, shows its errors and empties itself on success. Removing the recovery password
 * needs no form and runs as a plain mutation.
 */
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { AyarlarKart } from '../settings/settings-card.tsx';
import { BackupProgressLine } from './backup-progress.tsx';
import { PasswordPairForm } from './password-pair-form.tsx';

/** A backup to carry away. */
export function PortableBackupCard() {
  // There is no `onError` because `PasswordPairForm` catches the rejected promise and shows the
  // error. An `onError` toast here would report the same failure twice.
  const create = useApiMutation('yedek.createPortable', {
    // The result may hold no entry; then there is no file name to announce and no success is
    // claimed.
    onSuccess: ({ entry }) =>
      entry && notifySuccess(`Parolalı yedek alındı ve doğrulandı: ${entry.fileName}.`),
  });
  return (
    <AyarlarKart
      title="Parolalı yedek"
      description="Her bilgisayarda açılır. Bilgisayar arızasına karşı USB belleğe ya da harici diske alın."
      note="Parola hiçbir yerde saklanmaz; unutulursa yedek açılamaz."
    >
      <PasswordPairForm submitLabel="Yerini seç ve yedekle…" onSubmit={create.mutateAsync} />
      {create.isPending && <BackupProgressLine />}
    </AyarlarKart>
  );
}

/** Makes every later backup open on another computer too. */
export function RecoveryPasswordCard({ setAt }: { setAt: string | null }) {
  // `setAt` comes from the overview, so both changes must have it fetched again. Otherwise the
  // badge, the date and the button's label would keep the former state.
  const invalidate = ['yedek.overview'] as const;
  // Serves the first password as well as a change; only the button's label differs. Errors go to
  // the form, as with the portable backup.
  const set = useApiMutation('yedek.setRecoveryPassword', {
    invalidate,
    onSuccess: () => notifySuccess('Kurtarma parolası kaydedildi; bundan sonraki yedeklerde geçerlidir.'),
  });
  // Called with `mutate` from a button, outside the form, so it has to report its own failure.
  const clear = useApiMutation('yedek.clearRecoveryPassword', {
    invalidate,
    // Once the fresh overview brings a null `setAt`, the date line with this button disappears.
    onSuccess: () => notifySuccess('Kurtarma parolası kaldırıldı.'),
    onError: notifyError,
  });
  return (
    <div data-kurtarma-parolasi={setAt ? 'tanimli' : 'yok'}>
      <AyarlarKart
        title="Kurtarma parolası"
        badge={
          <StatusBadge label={setAt ? 'Tanımlı' : 'Tanımlı değil'} tone={setAt ? 'success' : 'neutral'} />
        }
        description="Otomatik yedekler yalnız bu bilgisayarda açılır. Kurtarma parolası tanımlarsanız başka bilgisayarda da açılırlar."
        note="Parola saklanmaz. Önceki yedekler alındıkları andaki kurtarma parolasıyla açılır."
      >
        {setAt && (
          <p className="flex flex-wrap items-center gap-x-3 gap-y-2 text-sm">
            {formatDateTime(setAt)} tarihinde belirlendi.
            <ActionButton
              variant="outline"
              size="sm"
              permission="manageUsers"
              module="yonetim"
              disabled={clear.isPending}
              onClick={() => clear.mutate({})}
            >
              Kaldır
            </ActionButton>
          </p>
        )}
        <PasswordPairForm
          submitLabel={setAt ? 'Parolayı değiştir' : 'Parolayı belirle'}
          onSubmit={set.mutateAsync}
        />
      </AyarlarKart>
    </div>
  );
}
