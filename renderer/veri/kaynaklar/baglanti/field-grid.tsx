/*
 * Lays out form fields in as many equal columns of at least 12rem as fit.
 */
import type { ReactNode } from 'react';

export const FieldGrid = ({ children }: { children: ReactNode }) => (
  <div className="grid grid-cols-[repeat(auto-fill,minmax(12rem,1fr))] items-start gap-3 *:min-w-0">
    {children}
  </div>
);
