/*
 * Shows a note in the look of its tone, either in full or, when collapsible, as a summary with the
 * rest handed to CollapsibleNote. The tone picks box, icon and icon style from NOTICE_LOOK.
 */
import type { ReactNode } from 'react';
import { classes } from '../classes.ts';
import { CollapsibleNote } from '../page/collapsible-note.tsx';
import { splitNoteText } from '../page/note-text.ts';
import { NOTICE_LOOK } from '../page/notice-look.ts';

interface Props {
  tone?: 'info' | 'warning';
  children: ReactNode;
  /**
   * Without this the summary is ignored and the children are shown whole.
   */
  collapsible?: boolean;
  /** The line that stays in sight; without it the first clause of a plain text. */
  summary?: ReactNode;
  className?: string;
}

/**
 * A given summary, even null, leaves the children whole as the detail. Otherwise a plain text is
 * split; other content isn't, so it becomes the summary with no detail.
 */
function partsOf(children: ReactNode, summary: ReactNode) {
  if (summary !== undefined) return { summary, detail: children };
  return typeof children === 'string' ? splitNoteText(children) : { summary: children, detail: null };
}

export function Notice({ tone = 'info', children, collapsible = false, summary, className }: Props) {
  const { box, icon: Icon, iconClassName } = NOTICE_LOOK[tone];
  if (collapsible) {
    const parts = partsOf(children, summary);
    return (
      <CollapsibleNote
        summary={parts.summary}
        title={typeof children === 'string' ? children : undefined}
        icon={Icon}
        iconClassName={iconClassName}
        className={classes(box, className)}
      >
        {parts.detail}
      </CollapsibleNote>
    );
  }
  return (
    <div role="note" className={classes('flex gap-2 rounded-md border px-3 py-2 text-sm', box, className)}>
      <Icon aria-hidden className={classes('mt-0.5 size-4 shrink-0', iconClassName)} />
      <div className="min-w-0">{children}</div>
    </div>
  );
}
