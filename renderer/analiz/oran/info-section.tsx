/*
 * Frames one part of the ratio window as a section whose heading names it for assistive
 * technology.
 */
import { type ReactNode, useId } from 'react';

interface Props {
  title: string;
  /** Stands beside the heading. */
  aside?: ReactNode;
  children: ReactNode;
}

export function InfoSection({ title, aside, children }: Props) {
  // A generated id keeps the heading's link to its section unique when several sections stand on
  // one page.
  const id = useId();
  return (
    <section aria-labelledby={id} data-oran-bolum={title} className="grid min-w-0 gap-2">
      <div className="flex flex-wrap items-center gap-2">
        <h3 id={id} className="font-semibold">
          {title}
        </h3>
        {aside}
      </div>
      {children}
    </section>
  );
}
