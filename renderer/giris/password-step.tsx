/*
 * Draws the sign-in form and sends name and password. Username and feedback belong to the parent
 * and outlast a change to the code form, while the password and the choice to be remembered end
 * with this form. An answer is a refusal, a finished sign-in or a challenge for a second factor,
 * and signIn passes each to its own callback. The link below the button leads to the recovery and
 * brings the recovered name back.
 */
import { type FormEvent, useRef, useState } from 'react';
import { FormField } from '#kit/form/form-field.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { Button } from '#kit/primitives/button.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import type { AuthStatus } from '#shared/contracts/users/auth.ts';
import { AuthHeading } from './auth-layout.tsx';
import { type Feedback, FeedbackNote, feedbackOf, useNow } from './feedback.tsx';
import { ParolamiUnuttumBaglantisi } from './forgotten-password/link.tsx';
import { greeting } from './greeting.ts';
import { RememberChoice } from './remember-choice.tsx';

const PREFERRED_REMEMBER_DAYS = 7;

interface Props {
  status: AuthStatus;
  username: string;
  onUsernameChange(username: string): void;
  feedback: Feedback | null;
  onFeedback(feedback: Feedback | null): void;
  onSignedIn(): Promise<void>;
  onSecondFactor(challengeId: string, introduction: string): void;
}

export function PasswordStep({
  status: { rememberPolicy, recentUsers },
  username,
  onUsernameChange,
  feedback,
  onFeedback,
  onSignedIn,
  onSecondFactor,
}: Props) {
  const [password, setPassword] = useState('');
  const [remember, setRemember] = useState(false);
  // Takes 7 days where the policy offers them and its first option otherwise: from 1 and 30 it
  // picks 1. An empty list leaves undefined. The function runs once, so a later status doesn't
  // overturn what the user chose.
  const [days, setDays] = useState(
    () =>
      rememberPolicy.options.find((option) => option === PREFERRED_REMEMBER_DAYS) ??
      rememberPolicy.options[0],
  );
  const passwordRef = useRef<HTMLInputElement>(null);
  // Serves twice: for the note with the feedback and for the hour in the greeting.
  const now = useNow(feedback?.waitUntil);
  const login = useApiMutation('auth.login');

  // The way of every attempt that was sent and failed: the password has to be typed again, and the
  // name stays.
  const refuse = (refusal: Feedback) => {
    onFeedback(refusal);
    setPassword('');
    passwordRef.current?.focus();
  };

  const signIn = async () => {
    // null asks for no remembering. It is sent when the box isn't ticked, when there are no days
    // to choose from, and also when the policy was switched off after the tick, since the box is
    // hidden then but its state remains.
    const rememberDays = remember && rememberPolicy.enabled ? (days ?? null) : null;
    const result = await login.mutateAsync({ username, password, rememberDays });
    if (result.status === 'hata') return refuse(feedbackOf(result.message, result.waitSeconds));
    // The parent keeps the feedback beyond this form, so an old refusal is cleared before either
    // way on.
    onFeedback(null);
    if (result.status === 'ok') return onSignedIn();
    // Neither refused nor done: the password was right but a code is still wanted. The message
    // becomes the introduction of the next form.
    onSecondFactor(result.challengeId, result.message);
  };

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (login.isPending) return;
    // Nothing has been sent yet, so this goes to onFeedback and not through refuse: a password
    // already typed stays while the name is filled in. The name may not be blank; a password of
    // blanks is let through.
    if (!username.trim() || !password) return onFeedback(feedbackOf('Kullanıcı adı ve parolayı yazın.'));
    // signIn returns the promise of onSignedIn, so a failure after the accepted password is shown
    // here too and not lost.
    signIn().catch((error) => refuse(feedbackOf(errorMessage(error))));
  };

  // The focus starts where something is left to type: in the username while it is empty, otherwise
  // in the password.
  return (
    <form noValidate aria-busy={login.isPending} onSubmit={submit} className="grid gap-5">
      <AuthHeading title={greeting(new Date(now).getHours())}>
        Çalışmaya başlamak için giriş yapın.
      </AuthHeading>
      <FormField label="Kullanıcı adı" htmlFor="giris-kullanici">
        <Input
          id="giris-kullanici"
          list="giris-kullanicilar"
          autoComplete="off"
          autoCapitalize="none"
          spellCheck={false}
          autoFocus={!username}
          value={username}
          onChange={(event) => onUsernameChange(event.target.value)}
        />
        <datalist id="giris-kullanicilar">
          {recentUsers.map((user) => (
            <option key={user.username} value={user.username}>
              {user.displayName}
            </option>
          ))}
        </datalist>
      </FormField>
      <FormField label="Parola" htmlFor="giris-parola">
        <Input
          id="giris-parola"
          ref={passwordRef}
          type="password"
          autoComplete="off"
          autoFocus={Boolean(username)}
          value={password}
          onChange={(event) => setPassword(event.target.value)}
        />
      </FormField>
      <FeedbackNote feedback={feedback} now={now} />
      {rememberPolicy.enabled && (
        <RememberChoice
          checked={remember}
          onCheckedChange={setRemember}
          options={rememberPolicy.options}
          lasting={rememberPolicy.lasting}
          days={days}
          onDaysChange={setDays}
        />
      )}
      <div className="grid gap-3">
        <Button type="submit" size="lg" disabled={login.isPending}>
          {login.isPending ? 'Giriş yapılıyor…' : 'Giriş yap'}
        </Button>
        <ParolamiUnuttumBaglantisi
          username={username}
          onRecovered={(recovered) => {
            // The recovered name replaces whatever stood in the field, and the refusal of the
            // earlier try goes. The user then signs in with the new password himself.
            onUsernameChange(recovered);
            onFeedback(null);
          }}
        />
      </div>
    </form>
  );
}
