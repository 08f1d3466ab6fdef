/*
 * Changes the signed-in user's password from three fields. Field rules run first, then the
 * mutation; a failure is put back on the form, while success shows a toast, refreshes the auth
 * status and then tells the caller. The caller may leave out both callbacks, as a screen that is
 * replaced through the status needs neither.
 */
import { useForm } from 'react-hook-form';
import { FormField } from '#kit/form/form-field.tsx';
import { applyServerErrors } from '#kit/messages/server-errors.ts';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { PASSWORDS_DIFFER } from '#shared/contracts/users/auth.ts';
import { NEW_PASSWORD_HINT, newPasswordRule } from './new-password.ts';

interface Props {
  onDone?(): void;
  onCancel?(): void;
}

/**
 * Gives both the starting values and the type of the form, so a field added here must also go into
 * FIELDS to be named to the server error mapping.
 */
const EMPTY = { currentPassword: '', newPassword: '', newPasswordConfirm: '' };
type Values = typeof EMPTY;
const FIELDS = ['currentPassword', 'newPassword', 'newPasswordConfirm'] as const;

export function ChangePasswordForm({ onDone, onCancel }: Props) {
  const { refresh } = useAuth();
  const { register, handleSubmit, setError, formState } = useForm<Values>({ defaultValues: EMPTY });
  const { errors, isSubmitting } = formState;
  const changePassword = useApiMutation('auth.changePassword');

  const submit = handleSubmit(async (values) => {
    try {
      // mutateAsync rejects on failure, which is what lets the catch below see the error.
      await changePassword.mutateAsync(values);
    } catch (error) {
      applyServerErrors(error, setError, FIELDS);
      // Leaves before the toast and the refresh, so the form stays open with what was typed.
      return;
    }
    notifySuccess('Parolanız değiştirildi.');
    // Awaited inside the submit handler, so the button stays disabled until the new status is in,
    // and onDone runs after that.
    await refresh();
    onDone?.();
  });

  return (
    <form noValidate aria-busy={isSubmitting} onSubmit={submit} className="grid gap-4">
      <FormField
        label="Mevcut parola"
        htmlFor="parola-mevcut"
        required
        error={errors.currentPassword?.message}
      >
        <Input
          id="parola-mevcut"
          type="password"
          autoComplete="off"
          autoFocus
          {...register('currentPassword', { required: 'Mevcut parolayı yazın.' })}
        />
      </FormField>
      <FormField
        label="Yeni parola"
        htmlFor="parola-yeni"
        required
        error={errors.newPassword?.message}
        hint={NEW_PASSWORD_HINT}
      >
        <Input
          id="parola-yeni"
          type="password"
          autoComplete="new-password"
          {...register('newPassword', newPasswordRule)}
        />
      </FormField>
      <FormField
        label="Yeni parola tekrarı"
        htmlFor="parola-tekrar"
        required
        error={errors.newPasswordConfirm?.message}
      >
        <Input
          id="parola-tekrar"
          type="password"
          autoComplete="new-password"
          {...register('newPasswordConfirm', {
            // Compares with the other field's current value: 'abc' against 'abd' gives the
            // message. Two empty fields count as equal here, so emptiness is left to the rule of
            // the new password.
            validate: (confirm, { newPassword }) => confirm === newPassword || PASSWORDS_DIFFER,
          })}
        />
      </FormField>
      <div className="flex flex-wrap justify-end gap-2">
        {onCancel && (
          <Button variant="outline" onClick={onCancel}>
            Vazgeç
          </Button>
        )}
        <Button type="submit" disabled={isSubmitting}>
          Parolayı değiştir
        </Button>
      </div>
    </form>
  );
}
