import type { FunctionComponent } from 'react';
import type { RouteDefinition, WindowModuleId } from './definitions.ts';
import { MODULES } from './modules.ts';

/** A screen of the window with the module that it belongs to. */
export interface RegisteredRoute extends RouteDefinition {
  component: FunctionComponent;
  moduleId: WindowModuleId;
  moduleTitle: string;
}

/** Every screen that can be opened, in menu order. */
export const ROUTES: readonly RegisteredRoute[] = MODULES.flatMap((module) =>
  module.routes.flatMap((route) =>
    route.component && !route.redirect && !route.devOnly
      ? [{ ...route, component: route.component, moduleId: module.id, moduleTitle: module.title }]
      : [],
  ),
);
