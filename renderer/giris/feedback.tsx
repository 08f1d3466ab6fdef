/*
 * Holds a refusal message together with an optional end of waiting, and shows both. feedbackOf
 * turns seconds into a fixed point in time, useNow supplies a ticking clock, and FeedbackNote
 * works out the rest from the two, so no counter has to be kept.
 */
import { CircleAlertIcon } from 'lucide-react';
import { useEffect, useState } from 'react';

/** What a refused step tells, and until when it pays to wait. */
export interface Feedback {
  message: string;
  waitUntil: number | null;
}

const SECOND_MS = 1_000;

export const feedbackOf = (message: string, waitSeconds: number | null = null): Feedback => ({
  message,
  waitUntil: waitSeconds === null ? null : Date.now() + waitSeconds * SECOND_MS,
});

/** The current time, moving on every second until the wait is over. */
export function useNow(waitUntil: number | null | undefined): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!waitUntil) return;
    // The state may be old when a new wait begins, so it is set at once instead of a second later.
    setNow(Date.now());
    const timer = setInterval(() => {
      setNow(Date.now());
      if (Date.now() >= waitUntil) clearInterval(timer);
    }, SECOND_MS);
    return () => clearInterval(timer);
  }, [waitUntil]);
  return now;
}

/** 65 → "1 dk 05 sn" */
export function formatRemaining(seconds: number): string {
  const minutes = Math.floor(seconds / 60);
  const rest = seconds % 60;
  return minutes ? `${minutes} dk ${String(rest).padStart(2, '0')} sn` : `${rest} sn`;
}

export function FeedbackNote({ feedback, now }: { feedback: Feedback | null; now: number }) {
  if (!feedback) return null;
  // Rounds up: 2,500 ms left shows 3 seconds, 200 ms shows 1. A past or null end gives 0, which
  // hides the countdown.
  const seconds = Math.max(0, Math.ceil(((feedback.waitUntil ?? now) - now) / SECOND_MS));
  return (
    <div className="flex gap-2.5 rounded-md border border-danger/35 bg-danger-soft px-3 py-2.5">
      <CircleAlertIcon aria-hidden className="mt-0.5 size-4 shrink-0 text-danger" />
      <p className="min-w-0">
        <span role="alert">{feedback.message}</span>
        {seconds > 0 && <span className="tabular-nums"> Kalan süre: {formatRemaining(seconds)}.</span>}
      </p>
    </div>
  );
}
