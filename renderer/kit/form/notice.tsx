import type { ReactNode } from 'react';
import { classes } from '../classes.ts';
import { CollapsibleNote } from '../page/collapsible-note.tsx';
import { NOTICE_LOOK, type NoticeTone } from '../page/notice-look.ts';

interface Props {
  tone?: NoticeTone;
  children: ReactNode;
  /** Folds the content under the summary. */
  collapsible?: boolean;
  summary?: ReactNode;
}

export function Notice({ tone = 'info', children, collapsible = false, summary }: Props) {
  const { box, icon, iconClassName } = NOTICE_LOOK[tone];
  if (collapsible && summary)
    return (
      <CollapsibleNote
        summary={summary}
        title={typeof summary === 'string' ? summary : undefined}
        icon={icon}
        iconClassName={iconClassName}
        className={box}
      >
        {children}
      </CollapsibleNote>
    );
  return (
    <div
      role={tone === 'danger' ? 'alert' : 'note'}
      className={classes('rounded-md border px-3 py-2 text-sm', box)}
    >
      {children}
    </div>
  );
}
