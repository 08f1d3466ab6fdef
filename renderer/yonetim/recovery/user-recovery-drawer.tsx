/*
 * Lets an administrator change another user's recovery address or revoke that user's key. The
 * user's entry comes from the shared recovery list, and it fills the form, the status badge and
 * the conditions of both actions. Saving the address runs through the form and closes the drawer
 * on success. Revoking runs through a separate dialog that asks for a reason, rendered beside the
 * drawer. Both mutations refresh the recovery queries and the user list.
 */
import { useForm } from 'react-hook-form';
import { TextInputField } from '#kit/form/bound-fields.tsx';
import { FormDrawer } from '#kit/form/form-drawer.tsx';
import { FormSection } from '#kit/form/plain-fields.tsx';
import { isConflict } from '#kit/messages/conflict.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { applyServerErrors } from '#kit/messages/server-errors.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { KEY_STATUS_TONES, RECOVERY_QUERIES } from '#renderer/giris/recovery-signals.ts';
import { RECOVERY_KEY_STATUS_LABELS } from '#shared/access/sign-in.ts';
import type { UserSummary } from '#shared/contracts/users/users.ts';
import { recoveryEmailSaved } from './account-recovery-dialog.tsx';
import { useRecoveryList } from './recovery-cell.tsx';

interface Props {
  user: UserSummary;
  open: boolean;
  onOpenChange(open: boolean): void;
}

/** What an administrator may do about another user's ways of recovery. */
export function KurtarmaKullaniciDrawer({ user: { id, version, displayName }, open, onOpenChange }: Props) {
  const list = useRecoveryList();
  // Undefined while the list loads, after a failed first read, or when the user isn't in it.
  // Saving stays disabled in all three cases.
  const recovery = list.data?.find(({ userId }) => userId === id);
  // Unlike default values, these are followed: when the list arrives after the drawer has mounted,
  // the form takes over the address. A missing or null address becomes ''.
  const form = useForm({ values: { email: recovery?.recoveryEmail ?? '' } });
  // The user list is refreshed as well, since the version sent with a save comes from the user
  // summary handed to this drawer.
  const invalidate = [...RECOVERY_QUERIES, 'users.list'] as const;
  const setEmail = useApiMutation('users.setRecoveryEmail', { invalidate });
  const revoke = useApiMutation('users.revokeRecoveryKey', { invalidate });
  // The string given to ask is the display name and serves the title alone. The user to act on is
  // the id of this drawer's own user, which is why run ignores its first argument.
  const revoking = useReasonAction<string>({
    title: (name) => `${name} için kurtarma anahtarı iptal edilsin mi?`,
    description: () => 'Anahtar hemen geçersiz olur; kullanıcı sonraki girişinde yenisini üretebilir.',
    confirmLabel: 'Anahtarı iptal et',
    destructive: true,
    success: 'Kurtarma anahtarı iptal edildi.',
    // Returns the mutation's promise, so the helper can tell whether the revocation succeeded.
    run: (_name, reason) => revoke.mutateAsync({ userId: id, reason }),
  });
  const submit = form.handleSubmit(async ({ email }) => {
    try {
      // The version lets the server notice that the user was changed in the meantime. The address
      // is trimmed, so one made of spaces counts as removal. This form has no password field,
      // hence the undefined.
      const saved = await setEmail.mutateAsync({
        userId: id,
        version,
        email: email.trim(),
        password: undefined,
      });
      notifySuccess(recoveryEmailSaved(saved.recoveryEmail));
      // Reached only after a successful save; a failure leaves the drawer open with the typed
      // address.
      onOpenChange(false);
    } catch (error) {
      // A conflict concerns the whole record and not the address, so it is shown as a toast. Other
      // errors go to the form, where 'email' is the one field that can carry a message.
      if (isConflict(error)) notifyError(error);
      else applyServerErrors(error, form.setError, ['email']);
    }
  });
  // Without an entry the status counts as 'yok'. The badge then has a label to show, and the
  // revoke button stays disabled because it needs 'etkin'.
  const status = recovery?.key.status ?? 'yok';
  return (
    <>
      <FormDrawer
        open={open}
        onOpenChange={onOpenChange}
        title={`${displayName}: parola kurtarma`}
        description="Kullanıcı parolasını unutursa giriş ekranından bu yollarla yenisini belirler. Değişiklik kendisine bildirilir."
        onSubmit={submit}
        submitting={form.formState.isSubmitting}
        dirty={form.formState.isDirty}
        // An address that wasn't read must not be emptied.
        submitDisabledReason={recovery ? null : 'Kullanıcının kurtarma bilgileri henüz okunmadı.'}
      >
        <QueryErrorNotice error={list.error} what="Kurtarma bilgileri" onRetry={list.refetch} />
        <TextInputField
          form={form}
          name="email"
          label="Kurtarma e-postası"
          hint="Kaldırmak için boş bırakıp kaydedin."
        />
        <FormSection title="Kurtarma anahtarı">
          <div className="flex flex-wrap items-center justify-between gap-3">
            <StatusBadge label={RECOVERY_KEY_STATUS_LABELS[status]} tone={KEY_STATUS_TONES[status]} />
            <ActionButton
              variant="outline"
              size="sm"
              disabledReason={status === 'etkin' ? null : 'Kullanıcının etkin bir kurtarma anahtarı yok.'}
              onClick={() => revoking.ask(displayName)}
            >
              Anahtarı iptal et
            </ActionButton>
          </div>
          <p className="text-muted text-sm">
            Anahtarın başkasının eline geçtiğinden kuşkulanıyorsanız iptal edin. Anahtarı yalnız kullanıcının
            kendisi üretebilir.
          </p>
        </FormSection>
      </FormDrawer>
      {revoking.dialog}
    </>
  );
}
