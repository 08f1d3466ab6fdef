import { LockIcon } from 'lucide-react';
import type { ReactNode } from 'react';

/** A part of a wizard with its own heading. */
export { Card as Section } from '../fields/card.tsx';

interface Props {
  id: string;
  title?: string;
  /** Why nothing in the section can be used yet. */
  lockedReason?: string | null;
  children: ReactNode;
}

/** A stage of a screen that opens once the stages before it are done. */
export function WizardSection({ id, title, lockedReason, children }: Props) {
  const locked = Boolean(lockedReason);
  return (
    <section
      data-wizard-bolum={id}
      data-wizard-kilitli={locked ? 'evet' : 'hayir'}
      className="grid min-w-0 content-start gap-4 rounded-lg border bg-surface p-4 shadow-raised"
    >
      {title && <h2 className="font-semibold">{title}</h2>}
      {locked && (
        <p
          role="status"
          aria-live="polite"
          data-wizard-kilit-nedeni
          className="flex items-center gap-2 text-muted text-sm"
        >
          <LockIcon aria-hidden className="size-4 shrink-0" />
          {lockedReason}
        </p>
      )}
      <fieldset disabled={locked} className="grid min-w-0 gap-4 disabled:opacity-60">
        {children}
      </fieldset>
    </section>
  );
}
