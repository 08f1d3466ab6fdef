import type { ReactNode } from 'react';

/** Cards one under the other, in two columns where there is room for both. */
export function CardColumns({ children }: { children: ReactNode }) {
  return (
    <div className="@container">
      <div className="max-w-3xl gap-4 *:mb-4 *:break-inside-avoid @5xl:max-w-6xl @5xl:columns-2">
        {children}
      </div>
    </div>
  );
}
