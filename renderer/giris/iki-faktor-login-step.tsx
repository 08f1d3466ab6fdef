/*
 * Asks for the second-factor code and finishes the sign-in with it. The code is sent together with
 * the id of the challenge, and the answer signs the user in, asks for another try or leads back to
 * the password. Where renew is given and the challenge has run out, a new one is fetched and the
 * same code is sent once more without the user doing anything.
 */
import { type FormEvent, useRef, useState } from 'react';
import { FormField } from '#kit/form/form-field.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { Button } from '#kit/primitives/button.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { AuthHeading } from './auth-layout.tsx';

interface Props {
  challengeId: string;
  introduction: string;
  /** Opens the step anew once its time is up and gives the new challenge, where that takes no password. */
  renew?: (() => Promise<string | undefined>) | undefined;
  onSuccess(): Promise<void>;
  /** Back to name and password, with a message when this step can't go on. */
  onBack(message?: string): void;
}

/** The main process words it so when the step itself is over, not only the code wrong. */
const isOver = (message: string) => /yeniden giriş|süresi doldu/.test(message);

export function IkiFaktorLoginStep({ challengeId, introduction, renew, onSuccess, onBack }: Props) {
  const [code, setCode] = useState('');
  const [message, setMessage] = useState<string | null>(null);
  const codeRef = useRef<HTMLInputElement>(null);
  const verifyLogin = useApiMutation('ikifaktor.verifyLogin');

  // Takes the id as an argument because it calls itself with a renewed one, while the prop still
  // names the old challenge.
  const verify = async (id: string): Promise<void> => {
    const result = await verifyLogin.mutateAsync({ challengeId: id, code });
    if (result.status === 'ok') return onSuccess();
    // A refusal with a waiting time is never renewed. Without renew the result is undefined and
    // the refusal is handled below. A new id has to differ from the one just sent, or the same
    // ended challenge would be tried again and again.
    const next = result.waitSeconds === null && isOver(result.message) ? await renew?.() : undefined;
    // Nobody has looked at the code yet.
    if (next && next !== id) return verify(next);
    // From here on the code counts as refused, so the field is emptied for the next one.
    setCode('');
    codeRef.current?.focus();
    // A waiting time or an ended step can't be settled on this form, so the message goes along to
    // the password form. Any other refusal stays here for another try.
    if (result.waitSeconds !== null || isOver(result.message)) return onBack(result.message);
    setMessage(result.message);
  };

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (verifyLogin.isPending) return;
    if (!code.trim()) return setMessage('Doğrulama kodunu veya kurtarma kodunu yazın.');
    // Also catches a failure of renew or onSuccess, as verify waits for both. The code stays in
    // the field then and can be sent again.
    verify(challengeId).catch((error) => setMessage(errorMessage(error)));
  };

  return (
    <form noValidate aria-busy={verifyLogin.isPending} onSubmit={submit} className="grid gap-5">
      <AuthHeading title="İki faktörlü doğrulama">{introduction}</AuthHeading>
      <FormField
        label="Doğrulama kodu"
        htmlFor="giris-kod"
        error={message}
        hint="Telefonunuz yanınızda değilse kurtarma kodlarınızdan birini (XXXXX-XXXXX) yazın. Her kurtarma kodu bir kez kullanılır."
      >
        <Input
          id="giris-kod"
          ref={codeRef}
          maxLength={20}
          autoFocus
          autoComplete="one-time-code"
          spellCheck={false}
          className="h-11 text-lg tabular-nums tracking-widest"
          value={code}
          onChange={(event) => setCode(event.target.value)}
        />
      </FormField>
      <div className="grid gap-2">
        <Button type="submit" size="lg" disabled={verifyLogin.isPending}>
          {verifyLogin.isPending ? 'Doğrulanıyor…' : 'Doğrula ve giriş yap'}
        </Button>
        <Button variant="ghost" onClick={() => onBack()}>
          Kullanıcı adı ve parolaya dön
        </Button>
      </div>
    </form>
  );
}
