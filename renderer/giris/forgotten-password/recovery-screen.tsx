/*
 * Runs the password recovery as a small state machine: the step names the form on screen and
 * carries the data that form needs. The username leads to a choice of ways, and from there either
 * to the recovery key or to an e-mail request and its code. Both ways end in settle, which shows
 * the closing page or the refusal. Username, e-mail and passwords are kept beside the step, so
 * they outlast the change from one form to another. Requests go through run, which turns a failure
 * into feedback.
 */
import { CircleCheckIcon } from 'lucide-react';
import { useState } from 'react';
import { errorMessage } from '#kit/messages/error-text.ts';
import { Button } from '#kit/primitives/button.tsx';
import { call } from '#renderer/app/api/call.ts';
import type { PasswordResetResult } from '#shared/contracts/users/kurtarma.ts';
import { AuthHeading, AuthLayout } from '../auth-layout.tsx';
import { type Feedback, feedbackOf } from '../feedback.tsx';
import { ChoiceStep, type RecoveryOptions } from './choice-step.tsx';
import { CodeStep, EmailStep, type SentCode } from './email-steps.tsx';
import { KeyStep } from './key-step.tsx';
import type { NewPasswords } from './new-password-fields.tsx';
import { UsernameStep } from './username-step.tsx';

/**
 * Each variant carries what its form can't do without, so a code step without a sent request
 * doesn't compile. The options travel along so that going back to the choice needs no second call.
 */
type Step =
  | { name: 'kullanici' }
  | { name: 'secim' | 'anahtar' | 'eposta-iste'; options: RecoveryOptions }
  | { name: 'eposta-kod'; options: RecoveryOptions; sent: SentCode }
  | { name: 'bitti'; message: string };

const NO_PASSWORDS: NewPasswords = { newPassword: '', newPasswordConfirm: '' };

interface Props {
  initialUsername: string;
  /**
   * Gets the trimmed username as soon as the reset has succeeded, while the closing page is still
   * to be shown; onClose follows only when the user leaves.
   */
  onRecovered(username: string): void;
  onClose(): void;
}

/** Leads a user without a password to a new one. Nobody is signed in by it. */
export function ParolaKurtarmaScreen({ initialUsername, onRecovered, onClose }: Props) {
  const [step, setStep] = useState<Step>({ name: 'kullanici' });
  const [username, setUsername] = useState(initialUsername);
  const [email, setEmail] = useState('');
  // One pair serves both the key form and the code form. After a code has run out, the passwords
  // typed with it are still filled in for the next one.
  const [passwords, setPasswords] = useState(NO_PASSWORDS);
  const [feedback, setFeedback] = useState<Feedback | null>(null);
  const [busy, setBusy] = useState(false);

  // Moves between steps at the user's wish. The feedback is cleared with it, or a refusal of one
  // form would still stand on the next.
  const go = (next: Step) => {
    setFeedback(null);
    setStep(next);
  };
  // Wraps every request of this screen. A call while another is under way is dropped, and the old
  // feedback goes before the new attempt. A rejection is caught and shown, so that busy is taken
  // back after a failure too and the form can be used again.
  const run = async (ask: () => Promise<void>) => {
    if (busy) return;
    setBusy(true);
    setFeedback(null);
    await ask().catch((error) => setFeedback(feedbackOf(errorMessage(error))));
    setBusy(false);
  };
  // Takes the result of either way. The options are passed in because the step they come from may
  // be replaced here.
  const settle = (result: PasswordResetResult, options: RecoveryOptions) => {
    if (result.status === 'ok') {
      onRecovered(username.trim());
      return setStep({ name: 'bitti', message: result.message });
    }
    // Some refusals can't be mended on the same form. With restart set, the user lands on the
    // e-mail request and the message is shown there; without it he stays where he is and can
    // correct his input.
    if (result.restart) setStep({ name: 'eposta-iste', options });
    setFeedback(feedbackOf(result.message, result.waitSeconds));
  };

  const shared = { busy, feedback };
  const passwordFields = { passwords, onPasswordsChange: setPasswords };
  const content = () => {
    switch (step.name) {
      case 'kullanici':
        return (
          <UsernameStep
            {...shared}
            username={username}
            onUsernameChange={setUsername}
            onBack={onClose}
            onSend={() =>
              run(async () => {
                const options = await call('auth.kurtarmaSecenekleri', { username });
                setStep({ name: 'secim', options });
              })
            }
          />
        );
      case 'secim':
        return (
          <ChoiceStep
            username={username}
            options={step.options}
            onKey={() => go({ ...step, name: 'anahtar' })}
            onEmail={() => go({ ...step, name: 'eposta-iste' })}
            onBack={() => go({ name: 'kullanici' })}
          />
        );
      case 'anahtar':
        return (
          <KeyStep
            {...shared}
            {...passwordFields}
            onBack={() => go({ ...step, name: 'secim' })}
            onSend={(recoveryKey) =>
              run(async () =>
                settle(
                  await call('auth.kurtarmaAnahtariIleSifirla', { username, recoveryKey, ...passwords }),
                  step.options,
                ),
              )
            }
          />
        );
      case 'eposta-iste':
        return (
          <EmailStep
            {...shared}
            maskedEmail={step.options.maskedEmail}
            email={email}
            onEmailChange={setEmail}
            onBack={() => go({ ...step, name: 'secim' })}
            onSend={() =>
              run(async () => {
                const answer = await call('auth.epostaSifirlamaIste', { username, email });
                // The step stays the same on a refusal, so the address can be corrected and sent
                // again.
                if (answer.status === 'hata')
                  return setFeedback(feedbackOf(answer.message, answer.waitSeconds));
                // The answer gives a lifetime, not a point in time. With 600 seconds the code ends
                // 600,000 ms after the answer arrived, by this computer's clock.
                const expiresAt = Date.now() + answer.expiresInSec * 1000;
                setStep({ ...step, name: 'eposta-kod', sent: { ...answer, expiresAt } });
              })
            }
          />
        );
      case 'eposta-kod':
        return (
          <CodeStep
            {...shared}
            {...passwordFields}
            sent={step.sent}
            onBack={() => go({ name: 'eposta-iste', options: step.options })}
            onSend={(code) =>
              run(async () => {
                // Ties the typed code to the request that was answered last; a new request brings
                // a new id along with its step.
                const { requestId } = step.sent;
                const input = { username, requestId, code, ...passwords };
                settle(await call('auth.epostaSifirlamaDogrula', input), step.options);
              })
            }
          />
        );
      case 'bitti':
        return <Done message={step.message} onClose={onClose} />;
    }
  };
  // Called as a function, not used as a component: content is a new function on each render, so as
  // a component it would be mounted anew at every keystroke and the input would lose its focus.
  return <AuthLayout>{content()}</AuthLayout>;
}

/**
 * The last page offers no way back into the recovery. Its only button takes the focus, so Enter is
 * enough to leave.
 */
function Done({ message, onClose }: { message: string; onClose(): void }) {
  return (
    <div data-kurtarma-adim="bitti" className="grid gap-5">
      <CircleCheckIcon aria-hidden className="size-9 text-success" />
      <div role="status">
        <AuthHeading title="Parolanız yenilendi">{message}</AuthHeading>
      </div>
      <Button size="lg" autoFocus onClick={onClose}>
        Giriş ekranına dön
      </Button>
    </div>
  );
}
