/*
 * Takes a recovery key and a new password in one step. The key is local state and is handed over
 * on submit, while the passwords belong to the caller and are changed through its callback.
 */
import { useState } from 'react';
import { FormField } from '#kit/form/form-field.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { NewPasswordFields, type NewPasswords, passwordErrors } from './new-password-fields.tsx';
import { StepForm, type StepProps } from './step-form.tsx';

interface Props extends StepProps {
  passwords: NewPasswords;
  onPasswordsChange(passwords: NewPasswords): void;
  onSend(recoveryKey: string): void;
}

export function KeyStep({ passwords, onPasswordsChange, onSend, ...step }: Props) {
  const [key, setKey] = useState('');
  const [errors, setErrors] = useState<ReturnType<typeof passwordErrors> & { key?: string }>({});
  const send = () => {
    // Checks the key only for being there; whether it is the right one is for the caller's request
    // to find out. Missing key and password errors are shown at once.
    const found = {
      ...passwordErrors(passwords),
      ...(!key.trim() && { key: 'Kurtarma anahtarını yazın.' }),
    };
    setErrors(found);
    // An empty object means no errors. The key goes out as typed, not trimmed.
    if (!Object.keys(found).length) onSend(key);
  };
  return (
    <StepForm
      {...step}
      name="anahtar"
      title="Kurtarma anahtarıyla yenileyin"
      description="Anahtar bir kez kullanılır; girişten sonra yenisini üretirsiniz."
      submitLabel="Parolayı yenile"
      onSubmit={send}
    >
      <FormField label="Kurtarma anahtarı" htmlFor="kurtarma-anahtar" error={errors.key}>
        <Input
          id="kurtarma-anahtar"
          autoComplete="off"
          autoCapitalize="characters"
          spellCheck={false}
          autoFocus
          className="font-mono"
          value={key}
          onChange={(event) => setKey(event.target.value)}
        />
      </FormField>
      <NewPasswordFields passwords={passwords} onPasswordsChange={onPasswordsChange} errors={errors} />
    </StepForm>
  );
}
