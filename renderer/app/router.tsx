/*
 * Builds the hash-history router from the registry: one child of the root for each screen, and one
 * for each former address, which only redirects. Screens are wrapped in a gate that is told their
 * module and their place in the menu. The root's beforeLoad runs ahead of its children's, so it
 * can send the user to another address before a screen is drawn.
 */
import {
  createHashHistory,
  createRootRoute,
  createRoute,
  createRouter,
  redirect,
} from '@tanstack/react-router';
import { useAppContext } from './context/app-context.ts';
import { withoutForeignRecords } from './context/record-address.ts';
import { RootLayout } from './frame/root-layout.tsx';
import { NotFoundPage, RouteErrorPage, ScreenLoading } from './frame/screen-states.tsx';
import { ModuleGate } from './gates/module-gate.tsx';
import type { Screen } from './routes/lazy-screen.ts';
import { redirectSearch } from './routes/redirect-search.ts';
import { REDIRECT_ROUTES, type RegisteredRoute, ROUTES } from './routes/registry.ts';

/** A wait shorter than this shows the last screen, so that nothing flickers. */
const LOADING_AFTER_MS = 300;

export function gatedComponent({
  component: ScreenOfRoute,
  navGroupId,
  navSectionId,
  hidden,
  moduleId,
  title,
  perCompany,
}: RegisteredRoute): Screen {
  const place = { groupId: navGroupId, sectionId: navSectionId, hidden };
  const gated = () => {
    // With perCompany the key is the company id, so a change of company makes React drop the
    // screen's state and mount it anew. Otherwise the key stays undefined and the state survives
    // the change.
    const { companyId } = useAppContext();
    return (
      <ModuleGate place={place} moduleId={moduleId} title={title}>
        {ScreenOfRoute && <ScreenOfRoute key={perCompany ? companyId : undefined} />}
      </ModuleGate>
    );
  };
  // The wrapper is a new function, so the screen's preload has to be copied onto it. Without it
  // the router would find nothing to wait for, and the code would load only once the screen is
  // rendered.
  return Object.assign(gated, { preload: ScreenOfRoute?.preload });
}

/** The window's router: a route for every screen of the modules and for their former addresses. */
export function createAppRouter() {
  // Made once per router and handed to each check below, so it lasts from one navigation to the
  // next.
  const openedIn = new Map<string, string>();
  const root = createRootRoute({
    component: RootLayout,
    beforeLoad({ location, preload }) {
      // A preload is not yet a visit, so it neither reaches the map nor redirects.
      const address = preload ? undefined : withoutForeignRecords(location, openedIn);
      if (address) throw redirect(address);
    },
  });
  const screens = ROUTES.map((route) =>
    createRoute({ getParentRoute: () => root, path: route.path, component: gatedComponent(route) }),
  );
  const redirects = REDIRECT_ROUTES.map(({ path, redirect: target }) =>
    createRoute({
      getParentRoute: () => root,
      path,
      beforeLoad({ search }) {
        // With replace the former address leaves no history entry, so going back doesn't land on
        // it and redirect again.
        throw redirect({ to: target.to, search: redirectSearch(target, search), replace: true });
      },
    }),
  );
  return createRouter({
    routeTree: root.addChildren([...screens, ...redirects]),
    history: createHashHistory(),
    defaultNotFoundComponent: NotFoundPage,
    defaultErrorComponent: RouteErrorPage,
    defaultPendingComponent: ScreenLoading,
    defaultPendingMs: LOADING_AFTER_MS,
    scrollRestoration: true,
    scrollToTopSelectors: ['#icerik'],
  });
}
