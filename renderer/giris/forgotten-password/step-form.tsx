/*
 * Gives the recovery steps their common form: a heading, the fields as children, the feedback and
 * the buttons to send and to go back. A step checks its own fields in onSubmit, since the
 * browser's validation is turned off here. While busy is set, both buttons are locked and the
 * submit button says so.
 */
import type { FormEvent, ReactNode } from 'react';
import { Button } from '#kit/primitives/button.tsx';
import { AuthHeading } from '../auth-layout.tsx';
import { type Feedback, FeedbackNote, useNow } from '../feedback.tsx';

/** What every step that sends something is given. */
export interface StepProps {
  busy: boolean;
  feedback: Feedback | null;
  onBack(): void;
}

interface Props extends StepProps {
  /** The mark by which the step is found. */
  name: string;
  title: string;
  description?: ReactNode;
  submitLabel: string;
  backLabel?: string;
  onSubmit(): void;
  children: ReactNode;
}

export function StepForm({
  name,
  title,
  description,
  submitLabel,
  backLabel = 'Geri',
  busy,
  feedback,
  onBack,
  onSubmit,
  children,
}: Props) {
  const now = useNow(feedback?.waitUntil);
  const submit = (event: FormEvent) => {
    // Without it the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // The locked button isn't relied on alone; a submit that arrives while a request is running is
    // dropped as well.
    if (!busy) onSubmit();
  };
  return (
    <form noValidate data-kurtarma-adim={name} aria-busy={busy} onSubmit={submit} className="grid gap-5">
      <AuthHeading title={title}>{description}</AuthHeading>
      {children}
      <FeedbackNote feedback={feedback} now={now} />
      <div className="grid gap-2">
        <Button type="submit" size="lg" disabled={busy}>
          {busy ? 'Bekleyin…' : submitLabel}
        </Button>
        <Button variant="ghost" disabled={busy} onClick={onBack}>
          {backLabel}
        </Button>
      </div>
    </form>
  );
}
