import type { ModuleId } from '#shared/access/modules.ts';
import type { Permission } from '#shared/access/permissions.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import { isPlaceClosed, type MenuAvailability } from '../menu/availability.ts';
import { activeNavPath, buildNavGroups, listMenuPlaces, type NavGroup } from '../menu/nav-groups.ts';
import {
  navGroup,
  navSectionTitle,
  routePlacement,
  sameMenuName,
  TOP_LEVEL_GROUP_ID,
} from '../menu/places.ts';
import type { ModuleDefinition, RedirectTarget, RouteDefinition, WindowModuleId } from './definitions.ts';
import type { Screen } from './lazy-screen.ts';
import { MODULES } from './modules.ts';

/** A route with its module and its place in the menu. */
export interface RegisteredRoute extends RouteDefinition {
  moduleId: WindowModuleId;
  moduleTitle: string;
  navGroupId: string;
  navSectionId?: string;
}

const registered = (module: ModuleDefinition, route: RouteDefinition): RegisteredRoute => {
  const { group, section } = routePlacement(module, route);
  return {
    ...route,
    moduleId: module.id,
    moduleTitle: module.title,
    navGroupId: group,
    navSectionId: section,
  };
};

/** A flag of the build: only the preview for those who make the program sets it. */
declare const INCLUDE_DEV_ONLY: true | undefined;
const includeDevOnly = typeof INCLUDE_DEV_ONLY !== 'undefined';

const released = MODULES.flatMap((module) =>
  module.routes.filter(({ devOnly }) => includeDevOnly || !devOnly).map((route) => registered(module, route)),
);

/** Every screen that can be opened, in menu order. */
export const ROUTES = released.filter(
  (route): route is RegisteredRoute & { component: Screen } =>
    route.component !== undefined && !route.redirect,
);

/** Former addresses. */
export const REDIRECT_ROUTES = released.filter(
  (route): route is RegisteredRoute & { redirect: RedirectTarget } => route.redirect !== undefined,
);

export const findRoute = (path: string): RegisteredRoute | undefined =>
  ROUTES.find((route) => route.path === path);

export const ozetTanimi = (path: string): RegisteredRoute['ozet'] => findRoute(path)?.ozet;

/** What a user must have to open the screen; the home screen belongs to no module. */
export function screenRights(path: string): { module?: ModuleId; permission?: Permission } {
  const { moduleId, permission } = findRoute(path) ?? {};
  return {
    ...(moduleId && moduleId !== 'genel-bakis' && { module: moduleId }),
    ...(permission && { permission }),
  };
}

/** The address opens something: a screen, or the one that took its place. */
export const hasScreen = (path: string): boolean =>
  findRoute(path) !== undefined || REDIRECT_ROUTES.some((route) => route.path === path);

export const isRouteClosed = (
  { navGroupId, navSectionId, hidden }: RegisteredRoute,
  menu: MenuAvailability,
): boolean => isPlaceClosed({ group: navGroupId, section: navSectionId }, hidden, menu);

export function activeNavItemPath(groups: readonly NavGroup[], path: string): string | null {
  const route = findRoute(path);
  return activeNavPath(
    groups,
    path,
    route ? { groupId: route.navGroupId, section: route.navSectionId } : null,
  );
}

export const buildNav = (user: SessionUser | null, menu: MenuAvailability): NavGroup[] =>
  buildNavGroups(MODULES, { user, includeDevOnly: false, menu });

export const menuPlaces = (user: SessionUser | null) =>
  listMenuPlaces(MODULES, { user, includeDevOnly: false });

/** Where a screen stands, as the line above its title tells it. */
export interface ScreenTrail {
  groupId: string;
  groupTitle?: string;
  sectionTitle?: string;
  screenTitle: string;
}

export function routeTrail(path: string): ScreenTrail | undefined {
  const route = findRoute(path);
  if (!route) return undefined;
  const { id, title, topLevel } = navGroup(route.navGroupId);
  return {
    groupId: id,
    groupTitle: topLevel ? undefined : title,
    sectionTitle: navSectionTitle(route.navGroupId, route.navSectionId) ?? undefined,
    screenTitle: route.title,
  };
}

/** The names on the way through the menu to a screen. */
export function trailNames(trail: ScreenTrail | undefined): string[] {
  if (!trail) return [];
  const { groupTitle, sectionTitle, screenTitle } = trail;
  const section = sectionTitle && !sameMenuName(sectionTitle, screenTitle) ? sectionTitle : undefined;
  return [groupTitle, section, screenTitle].filter((name) => name !== undefined);
}

/** Where a text sends its reader for a screen: "Analiz > Oranlar > Stres Testleri". */
export const screenPlace = (path: string): string => trailNames(routeTrail(path)).join(' > ');

/** The menu group to which an address without a screen seems to belong. */
export function groupForUnknownPath(path: string): string | undefined {
  const module = MODULES.find(({ id }) => id === path.split('/')[1]);
  return module && routePlacement({ group: module.group ?? TOP_LEVEL_GROUP_ID }, {}).group;
}
