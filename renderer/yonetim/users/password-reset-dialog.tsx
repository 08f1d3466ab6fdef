/*
 * Asks for a temporary password twice and sends both entries, with the user's id and version, to
 * users.resetPassword. A submit passes through react-hook-form's handleSubmit: on success a toast
 * is shown and the parent is asked to close the dialog; on failure the dialog stays open with what
 * was typed. No rules are registered on the inputs, so a password that is too short or differs
 * from its repetition is told only by the error that comes back.
 */
import { useForm } from 'react-hook-form';
import { errorOf, fieldId } from '#kit/form/bound-fields.tsx';
import { FormField } from '#kit/form/form-field.tsx';
import { isConflict } from '#kit/messages/conflict.ts';
import { applyServerErrors } from '#kit/messages/server-errors.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#kit/primitives/dialog.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { NEW_PASSWORD_HINT } from '#renderer/giris/new-password.ts';
import type { UserSummary } from '#shared/contracts/users/users.ts';

/**
 * The names applyServerErrors may attach an error to. The same tuple types the field helper below,
 * so drawing an input whose name is not listed here does not compile.
 */
const FIELDS = ['password', 'passwordConfirm'] as const;

interface Props {
  user: UserSummary;
  open: boolean;
  onOpenChange(open: boolean): void;
}

/** Gives a user who can't sign in any more a password for his next sign-in. */
export function PasswordResetDialog({ user: { id, version, displayName }, open, onOpenChange }: Props) {
  const form = useForm({ defaultValues: { password: '', passwordConfirm: '' } });
  const { isSubmitting } = form.formState;
  const reset = useApiMutation('users.resetPassword');
  const submit = form.handleSubmit(async (values) => {
    try {
      // The version is the one the row was opened with, so a change saved meanwhile can be told
      // apart as a conflict.
      await reset.mutateAsync({ id, version, ...values });
    } catch (error) {
      // A conflict belongs to neither input, so it goes to a toast instead of under a field.
      if (isConflict(error)) notifyError(error);
      else applyServerErrors(error, form.setError, FIELDS);
      // Leaves before the success toast and the close, which must run only after the password is
      // really set.
      return;
    }
    notifySuccess(`${displayName} geçici parolayla girebilir; ilk girişte kendi parolasını belirleyecek.`);
    onOpenChange(false);
  });
  const field = (name: (typeof FIELDS)[number], label: string, hint?: string) => (
    <FormField label={label} htmlFor={fieldId(name)} required error={errorOf(form, name)} hint={hint}>
      <Input id={fieldId(name)} type="password" autoComplete="new-password" {...form.register(name)} />
    </FormField>
  );
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{displayName}: geçici parola</DialogTitle>
          <DialogDescription>
            Açık oturumu ve hatırlanan bilgisayarları kapanır. Geçici parolayı kullanıcıya siz iletirsiniz.
          </DialogDescription>
        </DialogHeader>
        <form noValidate aria-busy={isSubmitting} onSubmit={submit} className="grid gap-4">
          {field('password', 'Geçici parola', NEW_PASSWORD_HINT)}
          {field('passwordConfirm', 'Geçici parola tekrarı')}
          <DialogFooter>
            <Button variant="outline" disabled={isSubmitting} onClick={() => onOpenChange(false)}>
              Vazgeç
            </Button>
            <Button type="submit" disabled={isSubmitting}>
              Parolayı sıfırla
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
