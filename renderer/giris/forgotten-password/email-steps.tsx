/*
 * Holds the two steps of recovery by e-mail: asking for a code, then entering it with a new
 * password. Each checks its input locally and calls onSend only when nothing is wrong; the request
 * itself is the caller's. Address and passwords live with the caller, while the typed code and the
 * error texts are local and go when the step unmounts.
 */
import { useState } from 'react';
import { FormField } from '#kit/form/form-field.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { formatRemaining, useNow } from '../feedback.tsx';
import { NewPasswordFields, type NewPasswords, passwordErrors } from './new-password-fields.tsx';
import { StepForm, type StepProps } from './step-form.tsx';

interface EmailProps extends StepProps {
  maskedEmail: string | null;
  email: string;
  onEmailChange(email: string): void;
  onSend(): void;
}

export function EmailStep({ maskedEmail, email, onEmailChange, onSend, ...step }: EmailProps) {
  const [error, setError] = useState<string | null>(null);
  const send = () => {
    // Trimmed for the test only: spaces alone count as empty, but the caller's value stays as
    // typed.
    if (!email.trim()) return setError('Kayıtlı kurtarma e-postanızı yazın.');
    setError(null);
    onSend();
  };
  return (
    <StepForm
      {...step}
      name="eposta-iste"
      title="E-postanıza kod isteyin"
      description="Kod yalnız hesabınıza kayıtlı adrese gönderilir; parolanız bu bilgisayardan çıkmaz."
      submitLabel="Kod gönder"
      onSubmit={send}
    >
      <FormField
        label="Kurtarma e-postası"
        htmlFor="kurtarma-eposta"
        error={error}
        hint={maskedEmail ? `Kayıtlı adres: ${maskedEmail}` : undefined}
      >
        <Input
          id="kurtarma-eposta"
          type="email"
          autoComplete="off"
          autoFocus
          value={email}
          onChange={(event) => onEmailChange(event.target.value)}
        />
      </FormField>
    </StepForm>
  );
}

export interface SentCode {
  requestId: string;
  message: string;
  /** In milliseconds of the computer's clock. */
  expiresAt: number;
}

interface CodeProps extends StepProps {
  sent: SentCode;
  passwords: NewPasswords;
  onPasswordsChange(passwords: NewPasswords): void;
  onSend(code: string): void;
}

export function CodeStep({ sent, passwords, onPasswordsChange, onSend, ...step }: CodeProps) {
  const [code, setCode] = useState('');
  // One object serves both the code field and the password fields, which read their own keys from
  // it.
  const [errors, setErrors] = useState<ReturnType<typeof passwordErrors> & { code?: string }>({});
  // useNow renders the step again each second until the expiry. With 90,400 ms left this gives 91,
  // shown as "1 dk 31 sn"; from 0 on the hint asks for a new code instead.
  const secondsLeft = Math.max(0, Math.ceil((sent.expiresAt - useNow(sent.expiresAt)) / 1000));
  const send = () => {
    // Both checks run, so all errors appear together. '12345' adds a code error; ' 123456 ' passes
    // because of the trim, and spreading false adds no key.
    const found = {
      ...passwordErrors(passwords),
      ...(!/^\d{6}$/.test(code.trim()) && { code: 'E-postadaki 6 haneli doğrulama kodunu yazın.' }),
    };
    setErrors(found);
    // Counts keys, not values, so passwordErrors must leave out a field that is fine. The
    // passwords aren't passed along, since the caller already holds them.
    if (!Object.keys(found).length) onSend(code);
  };
  return (
    <StepForm
      {...step}
      name="eposta-kod"
      title="Kodu ve yeni parolayı yazın"
      submitLabel="Parolayı yenile"
      backLabel="Yeni kod iste"
      onSubmit={send}
    >
      <Notice>{sent.message}</Notice>
      <FormField
        label="Doğrulama kodu"
        htmlFor="kurtarma-kod"
        error={errors.code}
        hint={
          secondsLeft
            ? `Kodun kalan süresi: ${formatRemaining(secondsLeft)}`
            : 'Kodun süresi doldu; yeni kod isteyin.'
        }
      >
        <Input
          id="kurtarma-kod"
          inputMode="numeric"
          autoComplete="one-time-code"
          autoFocus
          className="font-mono tracking-widest"
          value={code}
          onChange={(event) => setCode(event.target.value)}
        />
      </FormField>
      <NewPasswordFields passwords={passwords} onPasswordsChange={onPasswordsChange} errors={errors} />
    </StepForm>
  );
}
