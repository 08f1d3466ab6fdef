import { createElement, type FunctionComponent, use } from 'react';

/** A screen with the step that brings its code; the router takes it before it draws the screen. */
export interface Screen extends FunctionComponent {
  preload?(): Promise<void>;
}

/** A screen whose code is loaded on its first use: `lazyScreen(() => import('./periods.tsx'), 'PeriodsScreen')`. */
export function lazyScreen<Name extends string>(
  load: () => Promise<Readonly<Record<Name, FunctionComponent>>>,
  exportName: Name,
): Screen {
  let loaded: FunctionComponent | undefined;
  let loading: Promise<void> | undefined;
  const fetchCode = async () => {
    loaded ??= (await load())[exportName];
  };
  const preload = () => {
    loading = fetchCode();
    return loading;
  };
  const screen = () => {
    if (!loaded) use(loading ?? preload());
    return loaded && createElement(loaded);
  };
  return Object.assign(screen, { preload });
}
