import { createElement, type FunctionComponent } from 'react';

/** A screen with the step that brings its code; the router waits for it before it draws the screen. */
export interface Screen extends FunctionComponent {
  preload?(): Promise<void>;
}

/** A screen whose code is loaded on its first use: `lazyScreen(() => import('./periods.tsx'), 'PeriodsScreen')`. */
export function lazyScreen<Name extends string>(
  load: () => Promise<Readonly<Record<Name, FunctionComponent>>>,
  exportName: Name,
): Screen {
  let loaded: FunctionComponent | undefined;
  const screen = () => loaded && createElement(loaded);
  const preload = async () => {
    loaded ??= (await load())[exportName];
  };
  return Object.assign(screen, { preload });
}
