/*
 * Frames content as a section named by its title, and hands that title through HeadingContext to
 * what stands inside.
 */
import type { ReactNode } from 'react';
import { classes } from '../classes.ts';
import { HeadingContext } from '../page/screen-trail.ts';

interface Props {
  /**
   * Without a title the section gets no accessible name from here, and the context value for the
   * children is undefined.
   */
  title?: string;
  /**
   * Shown only together with a title or actions, since the header is left out without them.
   */
  description?: ReactNode;
  actions?: ReactNode;
  children: ReactNode;
  className?: string;
}

/** A part of a screen with its own heading. */
export function Card({ title, description, actions, children, className }: Props) {
  return (
    <section
      aria-label={title}
      className={classes(
        'grid content-start gap-4 rounded-lg border bg-surface p-4 shadow-raised',
        className,
      )}
    >
      {(title || actions) && (
        <header className="flex flex-wrap items-start justify-between gap-x-4 gap-y-2">
          <div className="min-w-0">
            {title && <h2 className="font-semibold">{title}</h2>}
            {description && <div className="text-muted text-sm">{description}</div>}
          </div>
          {actions && <div className="ml-auto flex flex-wrap items-center gap-2">{actions}</div>}
        </header>
      )}
      <HeadingContext value={title}>{children}</HeadingContext>
    </section>
  );
}
