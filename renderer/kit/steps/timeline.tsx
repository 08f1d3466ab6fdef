/*
 * Draws events along a vertical line, each with a coloured dot, its time, who did it and the
 * reason where there is one. The items keep the order they are given in, so sorting is up to the
 * caller. An empty list is replaced by a notice.
 */
import { formatDateTime, withReadableDays } from '#shared/text/dates.ts';
import { classes } from '../classes.ts';
import { EmptyState } from '../page/empty-state.tsx';

/**
 * Its keys are the tones that an item may have: a new entry here widens the type as well.
 */
const DOT_CLASS = {
  normal: 'bg-field-border',
  success: 'bg-success',
  warning: 'bg-warning',
  danger: 'bg-danger',
} as const;

export interface TimelineItem {
  id: string;
  at: string;
  /** Who did it. */
  user?: string | null;
  event: string;
  /**
   * Its line is drawn only when there is a text; null and undefined both leave it out.
   */
  reason?: string | null;
  tone?: keyof typeof DOT_CLASS;
}

interface Props {
  items: readonly TimelineItem[];
  emptyText?: string;
}

/** What happened to a record, one event below the other. */
export function Timeline({ items, emptyText = 'Henüz kayıt yok.' }: Props) {
  if (!items.length) return <EmptyState compact title={emptyText} />;
  return (
    <ol className="ml-1 grid gap-4 border-l pl-4">
      {items.map(({ id, at, user, event, reason, tone = 'normal' }) => (
        <li key={id} className="relative grid gap-0.5">
          <span
            aria-hidden
            className={classes(
              'absolute top-1 -left-[21px] size-2.5 rounded-full ring-2 ring-surface',
              DOT_CLASS[tone],
            )}
          />
          <span className="text-muted text-xs">
            {formatDateTime(at)}
            {user && ` · ${user}`}
          </span>
          <span>{event}</span>
          {reason && <span className="text-muted text-sm">Gerekçe: {withReadableDays(reason)}</span>}
        </li>
      ))}
    </ol>
  );
}
