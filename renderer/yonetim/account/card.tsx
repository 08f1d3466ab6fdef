/*
 * Lays out the sections of the account screen: a titled card, and the rows of a list inside it. A
 * row is an `li`, so its caller has to put the list around it.
 */
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';

interface CardProps {
  title: string;
  description?: string;
  icon?: LucideIcon;
  children: ReactNode;
}

/**
 * `icon` is renamed because JSX takes a lower-case tag for an HTML element.
 */
export function Card({ title, description, icon: Icon, children }: CardProps) {
  return (
    <section aria-label={title} className="grid gap-4 rounded-lg border bg-surface p-5 shadow-raised">
      <header className="flex items-start gap-2.5">
        {Icon && <Icon aria-hidden className="mt-0.5 size-5 shrink-0 text-accent" />}
        <div className="grid gap-0.5">
          <h2 className="font-semibold text-lg">{title}</h2>
          {description && <p className="text-muted text-sm">{description}</p>}
        </div>
      </header>
      {children}
    </section>
  );
}

interface RowProps {
  icon: LucideIcon;
  title: string;
  /**
   * Lands inside a `p`, so pass text or inline elements, not blocks.
   */
  detail: ReactNode;
  action: ReactNode;
}

/** One line of a list: what it is about, how it stands, and what can be done. */
export function ShortcutRow({ icon: Icon, title, detail, action }: RowProps) {
  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-2 py-3">
      <Icon aria-hidden className="size-5 shrink-0 text-muted" />
      <div className="min-w-0 flex-1 basis-64">
        <p className="font-medium">{title}</p>
        <p className="text-muted text-sm">{detail}</p>
      </div>
      {action}
    </li>
  );
}
