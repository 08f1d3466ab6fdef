/*
 * Collects a password and its repetition and hands both to the caller's `onSubmit`. The form
 * compares nothing itself; a rejection from the caller is turned into errors on its fields.
 */
import { useId } from 'react';
import { useForm } from 'react-hook-form';
import { FormField } from '#kit/form/form-field.tsx';
import { applyServerErrors } from '#kit/messages/server-errors.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Input } from '#kit/primitives/input.tsx';

/**
 * Gives the starting values, the state `reset` returns to and the type of what `onSubmit`
 * receives.
 */
const EMPTY = { password: '', passwordConfirm: '' };
const FIELDS = ['password', 'passwordConfirm'] as const;

interface Props {
  submitLabel: string;
  /**
   * Must return a promise that rejects on failure: resolving counts as success and empties the
   * fields.
   */
  onSubmit(passwords: typeof EMPTY): Promise<unknown>;
}

/** Takes a new password twice. */
export function PasswordPairForm({ submitLabel, onSubmit }: Props) {
  // Two of these forms stand on the same page, so fixed ids would tie a label to the wrong input.
  const id = useId();
  const { register, handleSubmit, setError, reset, formState } = useForm({ defaultValues: EMPTY });
  const { errors, isSubmitting } = formState;
  const submit = handleSubmit(async (passwords) => {
    try {
      await onSubmit(passwords);
      // Reached only after success; after a failure the typed passwords stay for correction.
      reset();
    } catch (error) {
      applyServerErrors(error, setError, FIELDS);
    }
  });
  const field = (name: (typeof FIELDS)[number], label: string) => (
    <FormField label={label} htmlFor={`${id}-${name}`} required error={errors[name]?.message}>
      <Input id={`${id}-${name}`} type="password" autoComplete="new-password" {...register(name)} />
    </FormField>
  );
  return (
    <form noValidate aria-busy={isSubmitting} onSubmit={submit} className="grid gap-4">
      <div className="grid gap-4 sm:grid-cols-2">
        {field('password', 'Parola')}
        {field('passwordConfirm', 'Parola (yeniden)')}
      </div>
      <ActionButton
        type="submit"
        variant="outline"
        permission="manageUsers"
        module="yonetim"
        disabled={isSubmitting}
        className="justify-self-start"
      >
        {submitLabel}
      </ActionButton>
    </form>
  );
}
