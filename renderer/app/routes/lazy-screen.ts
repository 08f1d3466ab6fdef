import { type FunctionComponent, lazy } from 'react';

/** A screen whose code is loaded on its first use: `lazyScreen(() => import('./periods.tsx'), 'PeriodsScreen')`. */
export function lazyScreen<Name extends string>(
  load: () => Promise<Readonly<Record<Name, FunctionComponent>>>,
  exportName: Name,
): FunctionComponent {
  return lazy<FunctionComponent>(async () => ({ default: (await load())[exportName] }));
}
