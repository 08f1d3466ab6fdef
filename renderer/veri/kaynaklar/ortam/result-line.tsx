/*
 * Draws one outcome as a list item: a title, a status at the far end in the colour of its tone,
 * and details below. CheckLine builds such a line from a check, and stateOf is the single place
 * where passed, failed and unmeasured get their icon, wording and tone. Since each line is an li,
 * callers have to put it inside a list.
 */
import { CircleCheckIcon, CircleDashedIcon, CircleXIcon, TriangleAlertIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { classes } from '#kit/classes.ts';

/**
 * The keys are also the type of `tone`, so a new tone is added here.
 */
const TONES = { success: 'text-success', danger: 'text-danger', muted: 'text-muted' };

interface Props {
  title: ReactNode;
  status: string;
  tone: keyof typeof TONES;
  children?: ReactNode;
}

export const ResultLine = ({ title, status, tone, children }: Props) => (
  <li className="grid gap-1 py-2 text-sm">
    <div className="flex items-center gap-3">
      <span className="wrap-anywhere flex min-w-0 items-center gap-2 font-medium">{title}</span>
      <span className={classes('ml-auto shrink-0', TONES[tone])}>{status}</span>
    </div>
    {children && <div className="wrap-anywhere grid gap-1 text-muted">{children}</div>}
  </li>
);

function stateOf(passed: boolean | null) {
  // Null has to be caught first: it is falsy and would otherwise read as failed. `as const` keeps
  // `tone` a key of TONES.
  if (passed === null) return { Icon: CircleDashedIcon, status: 'Ölçülmedi', tone: 'muted' } as const;
  return passed
    ? ({ Icon: CircleCheckIcon, status: 'Uygun', tone: 'success' } as const)
    : ({ Icon: CircleXIcon, status: 'Düzeltilmeli', tone: 'danger' } as const);
}

/**
 * Hidden from screen readers, so whoever uses it alone has to give the state in words, as
 * CheckLine does with its status.
 */
export function CheckIcon({ passed }: { passed: boolean | null }) {
  const { Icon, tone } = stateOf(passed);
  return <Icon aria-hidden className={classes('size-4 shrink-0', TONES[tone])} />;
}

interface CheckProps {
  check: { label: string; passed: boolean | null; detail: string; fix: string | null };
  badge?: ReactNode;
  children?: ReactNode;
}

/** Something that passed, failed or wasn't measured, and what to do about it. */
export function CheckLine({ check: { label, passed, detail, fix }, badge, children }: CheckProps) {
  const { status, tone } = stateOf(passed);
  return (
    <ResultLine
      title={
        <>
          <CheckIcon passed={passed} />
          {label}
          {badge}
        </>
      }
      status={status}
      tone={tone}
    >
      <p>{detail}</p>
      {children}
      {fix && (
        <p className="flex gap-1.5 text-ink">
          <TriangleAlertIcon aria-hidden className="mt-0.5 size-4 shrink-0 text-warning" />
          {fix}
        </p>
      )}
    </ResultLine>
  );
}
