/*
 * Warns that the backup key can't be opened and lets the owner create a new one after a
 * confirmation. Other users see only who can do it. The button merely opens the dialog; the
 * dialog's confirmation starts the renewal, and a toast reports the result.
 */
import { useState } from 'react';
import { Notice } from '#kit/form/notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import { ConfirmDialog } from '#kit/record/alert-dialog.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';

/** Without its key this computer encrypts no backup, and only the owner may give up what the key has sealed. */
export function LostKeyNotice() {
  // The role decides between button and text. While no user is known, the text is shown.
  const { user } = useAuth();
  // Keeps the question apart from the act: renewing costs stored passwords, so a single click must
  // not be enough.
  const [isAsked, setAsked] = useState(false);
  // `mutate` returns at once and throws nothing to the dialog, so a failure is reported through
  // `onError`.
  const renew = useApiMutation('yedek.renewKey', {
    onSuccess: () => notifySuccess('Yeni anahtar oluşturuldu. “Şimdi yedekle” ile yeni bir yedek alın.'),
    onError: notifyError,
  });
  return (
    <Notice tone="danger">
      Bu bilgisayarın yedek anahtarı açılmıyor; Windows parolanız bir yönetici tarafından sıfırlanmış
      olabilir. Yeni anahtar oluşturulana kadar otomatik yedek alınamaz.{' '}
      {user?.role === 'sahip' ? (
        <Button variant="outline" size="sm" disabled={renew.isPending} onClick={() => setAsked(true)}>
          Yeni anahtar oluştur…
        </Button>
      ) : (
        'Yeni anahtarı sahip kullanıcı bu ekrandan oluşturur.'
      )}
      <ConfirmDialog
        open={isAsked}
        onOpenChange={setAsked}
        title="Yeni anahtar oluşturulsun mu?"
        description="E-posta, veri kaynağı ve kurtarma parolalarını yeniden yazmanız gerekir. Önceki otomatik yedekler yalnız kurtarma parolasıyla açılır. Eski anahtar saklanır: eski Windows parolanıza dönebiliyorsanız vazgeçip önce onu deneyin."
        confirmLabel="Yeni anahtar oluştur"
        onConfirm={() => renew.mutate({})}
      />
    </Notice>
  );
}
