import type { ReactNode } from 'react';

/** A part of a card under a heading of its own. */
export const Headed = ({ title, children }: { title: string; children: ReactNode }) => (
  <div className="grid min-w-0 gap-2">
    <h3 className="font-medium">{title}</h3>
    {children}
  </div>
);
