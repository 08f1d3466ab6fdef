/*
 * Switches between the two forms of the sign-in. While a challenge is held the code form is shown,
 * otherwise the one for name and password. The challenge comes from the status at the start or
 * from PasswordStep later, and both forms call refresh once the user is in. Username and feedback
 * are kept here because they pass from one form to the other.
 */
import { useState } from 'react';
import { call } from '#renderer/app/api/call.ts';
import type { AuthStatus } from '#shared/contracts/users/auth.ts';
import { AuthLayout } from './auth-layout.tsx';
import { type Feedback, feedbackOf } from './feedback.tsx';
import { IkiFaktorLoginStep } from './iki-faktor-login-step.tsx';
import { PasswordStep } from './password-step.tsx';

/** While the computer is remembered, its user needs no password for another try. */
const renewRemembered = async () => (await call('auth.status', {})).secondFactor?.challengeId;

interface Props {
  status: AuthStatus;
  refresh(): Promise<void>;
}

/** Signs a user in by name and password, and by a code where one is asked for. */
export function LoginScreen({ status, refresh }: Props) {
  // Read on each render to compare ids: only the challenge that came with the status gets renew.
  // One that was opened by a password can't be had again without it.
  const remembered = status.secondFactor;
  // The status counts only for the first render. A later one neither opens the code form nor
  // closes it under the user's hands.
  const [challenge, setChallenge] = useState(
    remembered && {
      id: remembered.challengeId,
      introduction: `${remembered.displayName} (${remembered.username}): ${remembered.message}`,
    },
  );
  const [username, setUsername] = useState(remembered?.username ?? status.lastUsername ?? '');
  const [feedback, setFeedback] = useState<Feedback | null>(null);

  // Leaves the username alone, so only the password has to be typed again. Going back by the
  // button brings no message and clears an older one.
  const backToPassword = (message?: string) => {
    setChallenge(null);
    setFeedback(message ? feedbackOf(message) : null);
  };

  return (
    <AuthLayout>
      {challenge ? (
        <IkiFaktorLoginStep
          challengeId={challenge.id}
          introduction={challenge.introduction}
          renew={challenge.id === remembered?.challengeId ? renewRemembered : undefined}
          onSuccess={refresh}
          onBack={backToPassword}
        />
      ) : (
        <PasswordStep
          status={status}
          username={username}
          onUsernameChange={setUsername}
          feedback={feedback}
          onFeedback={setFeedback}
          onSignedIn={refresh}
          onSecondFactor={(id, introduction) => setChallenge({ id, introduction })}
        />
      )}
    </AuthLayout>
  );
}
