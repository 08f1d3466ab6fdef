/*
 * Fills the place of a list or table that has nothing to show with an icon, a title and, if given,
 * a description and an action. It holds no state and decides nothing about emptiness; the caller
 * renders it when there is nothing to list.
 */
import { InboxIcon, type LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { classes } from '../classes.ts';

interface Props {
  title: string;
  description?: ReactNode;
  icon?: LucideIcon;
  /** The first step, as a button or a link that leads there. */
  action?: ReactNode;
  /** For small tables and cards. */
  compact?: boolean;
  className?: string;
}

export function EmptyState({
  title,
  description,
  icon: Icon = InboxIcon,
  action,
  compact,
  className,
}: Props) {
  // `compact` changes only the spacing and the size of the title, which stays a second-level
  // heading.
  return (
    <div
      data-slot="empty-state"
      className={classes(
        'grid justify-items-center rounded-lg border border-dashed text-center',
        compact ? 'gap-2 px-4 py-5' : 'gap-3 px-6 py-12',
        className,
      )}
    >
      <span className="grid size-10 place-content-center rounded-full bg-hover text-muted">
        <Icon aria-hidden className="size-5" />
      </span>
      <div className="grid max-w-lg gap-1">
        <h2 className={compact ? 'font-semibold' : 'font-semibold text-lg'}>{title}</h2>
        {description && <div className="text-balance text-muted">{description}</div>}
      </div>
      {action}
    </div>
  );
}
