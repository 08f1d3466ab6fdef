/*
 * Asks for the username with which the recovery starts. The text belongs to the parent and only
 * the message about an empty field is kept here; the rest of the step's props pass straight on to
 * StepForm, which calls send on submit.
 */
import { useState } from 'react';
import { FormField } from '#kit/form/form-field.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { StepForm, type StepProps } from './step-form.tsx';

interface Props extends StepProps {
  username: string;
  onUsernameChange(username: string): void;
  onSend(): void;
}

export function UsernameStep({ username, onUsernameChange, onSend, ...step }: Props) {
  const [error, setError] = useState<string | null>(null);
  const send = () => {
    // Blanks alone count as empty and nothing is sent. The trim is for this check only: ' ada '
    // passes, and the parent still holds it as typed.
    if (!username.trim()) return setError('Kullanıcı adını yazın.');
    // An earlier message goes before sending, or it would still stand beside a name that has been
    // filled in.
    setError(null);
    onSend();
  };
  return (
    <StepForm
      {...step}
      name="kullanici"
      title="Parolamı unuttum"
      description="Kullanıcı adınızı yazın; hesabınız için açık olan kurtarma yolları gösterilir."
      submitLabel="Devam et"
      backLabel="Giriş ekranına dön"
      onSubmit={send}
    >
      <FormField label="Kullanıcı adı" htmlFor="kurtarma-kullanici" error={error}>
        <Input
          id="kurtarma-kullanici"
          autoComplete="off"
          autoCapitalize="none"
          spellCheck={false}
          autoFocus
          value={username}
          onChange={(event) => onUsernameChange(event.target.value)}
        />
      </FormField>
    </StepForm>
  );
}
