import type { ReactNode } from 'react';
import { classes } from '#kit/classes.ts';
import { NOTICE_LOOK, type NoticeTone } from '#kit/page/notice-look.ts';

/** A note that assistive technology reads out as it appears. */
export function Note({ tone, children }: { tone: NoticeTone; children: ReactNode }) {
  return (
    <div
      role={tone === 'danger' ? 'alert' : 'status'}
      className={classes('rounded-md border px-3 py-2 text-sm', NOTICE_LOOK[tone].box)}
    >
      {children}
    </div>
  );
}
