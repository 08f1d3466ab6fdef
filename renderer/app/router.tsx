import {
  createHashHistory,
  createRootRoute,
  createRoute,
  createRouter,
  Navigate,
  Outlet,
} from '@tanstack/react-router';
import { Suspense } from 'react';
import { ROUTES } from './routes/registry.ts';

/** The window's router: one route for each screen of the modules. */
export function createAppRouter() {
  const root = createRootRoute({
    component: () => (
      <Suspense>
        <Outlet />
      </Suspense>
    ),
    notFoundComponent: () => <Navigate to={ROUTES[0]?.path ?? '/'} />,
  });
  const screens = ROUTES.map(({ path, component: Screen }) =>
    createRoute({ getParentRoute: () => root, path, component: () => <Screen /> }),
  );
  return createRouter({ routeTree: root.addChildren(screens), history: createHashHistory() });
}
