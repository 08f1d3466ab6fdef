/*
 * Draws the two inputs for choosing a password and checks the pair before it is sent. The fields
 * keep no state of their own: values and errors come in as props, and a keystroke in either input
 * hands the parent a whole new pair. The caller therefore owns the passwords and decides when
 * passwordErrors is run.
 */
import { FormField } from '#kit/form/form-field.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { PASSWORD_MIN_LENGTH } from '#shared/access/sign-in.ts';
import { PASSWORDS_DIFFER } from '#shared/contracts/users/auth.ts';
import { NEW_PASSWORD_HINT, newPasswordRule } from '../new-password.ts';

export interface NewPasswords {
  newPassword: string;
  newPasswordConfirm: string;
}

/**
 * Holds messages under the names of the fields, not passwords. A missing key means that the field
 * passed.
 */
export type PasswordErrors = Partial<NewPasswords>;

/** What is wrong with a new password before it is sent. */
export function passwordErrors({ newPassword, newPasswordConfirm }: NewPasswords): PasswordErrors {
  // A false condition spreads to nothing, so a valid pair gives {}. Both checks run on their own:
  // 'kısa' with an empty confirmation is too short and also differs from '', which gives two
  // messages.
  return {
    ...(newPassword.length < PASSWORD_MIN_LENGTH && { newPassword: newPasswordRule.minLength.message }),
    ...(newPassword !== newPasswordConfirm && { newPasswordConfirm: PASSWORDS_DIFFER }),
  };
}

interface Props {
  passwords: NewPasswords;
  onPasswordsChange(passwords: NewPasswords): void;
  errors: PasswordErrors;
}

export function NewPasswordFields({ passwords, onPasswordsChange, errors }: Props) {
  return (
    <>
      <FormField
        label="Yeni parola"
        htmlFor="kurtarma-yeni"
        error={errors.newPassword}
        hint={NEW_PASSWORD_HINT}
      >
        <Input
          id="kurtarma-yeni"
          type="password"
          autoComplete="new-password"
          value={passwords.newPassword}
          onChange={(event) => onPasswordsChange({ ...passwords, newPassword: event.target.value })}
        />
      </FormField>
      <FormField label="Yeni parola tekrarı" htmlFor="kurtarma-tekrar" error={errors.newPasswordConfirm}>
        <Input
          id="kurtarma-tekrar"
          type="password"
          autoComplete="new-password"
          value={passwords.newPasswordConfirm}
          onChange={(event) => onPasswordsChange({ ...passwords, newPasswordConfirm: event.target.value })}
        />
      </FormField>
    </>
  );
}
