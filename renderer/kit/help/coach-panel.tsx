import { ShieldCheckIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { classes } from '../classes.ts';
import { HelpTopicLink } from './help-button.tsx';

interface Props {
  title: string;
  stepLabel?: string;
  /** What happens in this step. */
  children: ReactNode;
  /** What the user can rely on meanwhile. */
  assurance?: ReactNode;
  helpTopic?: string;
  className?: string;
}

/** Stands beside a wizard's step and explains it. */
export function CoachPanel({ title, stepLabel, children, assurance, helpTopic, className }: Props) {
  return (
    <aside
      aria-label="Bu adımda ne oluyor"
      className={classes('grid content-start gap-3 rounded-lg border bg-sunken p-4', className)}
    >
      <p className="flex justify-between gap-2 text-muted text-xs">
        <span className="font-medium uppercase tracking-wide">Bu adımda ne oluyor</span>
        {stepLabel && <span>{stepLabel}</span>}
      </p>
      <h2 className="font-semibold text-lg">{title}</h2>
      <div className="grid gap-2">{children}</div>
      {assurance && (
        <div role="note" className="flex gap-2 rounded-md border bg-surface p-3">
          <ShieldCheckIcon aria-hidden className="mt-0.5 size-4 shrink-0 text-success" />
          <div className="min-w-0">
            <p className="font-medium">Güvence</p>
            <div className="text-muted">{assurance}</div>
          </div>
        </div>
      )}
      {helpTopic && <HelpTopicLink topic={helpTopic} />}
    </aside>
  );
}
