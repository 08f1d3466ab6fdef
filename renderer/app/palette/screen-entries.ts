/*
 * Turns the module definitions into a flat list of screens and searches it by typed words.
 * buildScreenEntries lists the menu's items first and the hidden routes after them; searchScreens
 * then ranks each entry through rankOf. The order of the list matters, since it decides between
 * equal ranks and which screens an empty query offers.
 */
import type { SessionUser } from '#shared/access/session-user.ts';
import { foldChars } from '#shared/text/folding.ts';
import { isRouteMenuClosed, type MenuAvailability } from '../menu/availability.ts';
import { lockedReasonFor } from '../menu/locked-reason.ts';
import { isMenuManager, menuClosedHint } from '../menu/menu-state.ts';
import { buildNavGroups, hasModule, looseItems, type NavItem } from '../menu/nav-groups.ts';
import { navGroup, navSectionTitle, routePlacement, sameMenuName } from '../menu/places.ts';
import { ROUTE_ALIASES } from '../routes/aliases.ts';
import type { ModuleDefinition } from '../routes/definitions.ts';

/** A screen as the search knows it. */
export interface ScreenEntry {
  path: string;
  title: string;
  /** Its place in the menu. */
  groupPath: string;
  description: string | null;
  /** Not in the menu. */
  hidden: boolean;
  /** Only its closed place in the menu keeps it from opening. */
  closed: boolean;
  /**
   * Null when the screen can be opened. For a closed screen it holds the hint about the closed
   * menu place.
   */
  disabledReason: string | null;
  aliases: readonly string[];
}

/**
 * Applies to the empty query only, whatever limit the caller passes.
 */
export const SCREEN_DEFAULT_LIMIT = 8;
export const SCREEN_RESULT_LIMIT = 10;

/**
 * A section named like its group isn't repeated: the path is then just the group's title instead
 * of 'group › section'.
 */
function groupPathOf(groupId: string, sectionId?: string): string {
  const group = navGroup(groupId).title;
  const section = navSectionTitle(groupId, sectionId);
  return section && !sameMenuName(section, group) ? `${group} › ${section}` : group;
}

interface Options {
  user: SessionUser | null;
  includeDevOnly: boolean;
  menu: MenuAvailability;
}

/** Every screen that the user may look for: those of the menu in its order, then the ones outside it. */
export function buildScreenEntries(
  modules: readonly ModuleDefinition[],
  { user, includeDevOnly, menu }: Options,
): ScreenEntry[] {
  const closedHint = menuClosedHint(isMenuManager(user));
  const routes = modules.flatMap((module) => module.routes.map((route) => ({ module, route })));
  // Menu items are matched to their routes by path, so the closed paths and the descriptions are
  // collected beforehand.
  const closedPaths = new Set(
    routes
      .filter(({ module, route }) => isRouteMenuClosed(module, route, menu))
      .map(({ route }) => route.path),
  );
  const descriptions = new Map(routes.map(({ route }) => [route.path, route.description]));

  const entryOf = (
    { path, title }: Pick<NavItem, 'path' | 'title'>,
    groupPath: string,
    hidden: boolean,
    reason: string | null,
  ): ScreenEntry => {
    // Another reason, such as a missing right, keeps closed false, because opening the menu place
    // alone wouldn't open the screen.
    const closed = !reason && closedPaths.has(path);
    return {
      path,
      title,
      groupPath,
      description: descriptions.get(path) ?? null,
      hidden,
      closed,
      disabledReason: closed ? closedHint : reason,
      aliases: ROUTE_ALIASES[path] ?? [],
    };
  };
  // A coming screen says 'Yakında' even if it is locked as well.
  const ofMenu = (item: NavItem, groupPath: string) =>
    entryOf(item, groupPath, false, item.soon ? 'Yakında' : item.lockedReason);

  // The closed places are withheld here by passing null; their screens must stay findable and are
  // marked through closedPaths instead.
  const inMenu = buildNavGroups(modules, { user, includeDevOnly, menu: null }).flatMap((group) => [
    ...looseItems(group).map((item) => ofMenu(item, groupPathOf(group.id))),
    ...(group.sections ?? []).flatMap((section) =>
      section.items.map((item) => ofMenu(item, groupPathOf(group.id, section.id))),
    ),
  ]);
  // Adds hidden routes of the user's modules, but only those with a component and no redirect;
  // screens for development need includeDevOnly.
  const outside = routes
    .filter(({ module, route }) => hasModule(user, module.id) && route.hidden && route.component)
    .filter(({ route }) => !route.redirect && (includeDevOnly || !route.devOnly))
    .map(({ module, route }) => {
      // No menu group holds these routes, so their place is worked out from the definitions.
      const { group, section } = routePlacement(module, route);
      return entryOf(route, groupPathOf(group, section), true, lockedReasonFor(route, user));
    });
  return [...inMenu, ...outside];
}

const foldForSearch = (text: string) => foldChars(text.trim());

/** 0 is best; null when a word is found nowhere. */
export function rankOf(entry: ScreenEntry, tokens: readonly string[], whole: string): number | null {
  const title = foldForSearch(entry.title);
  const groupPath = foldForSearch(entry.groupPath);
  const aliases = entry.aliases.map(foldForSearch);
  const all = (text: string) => tokens.every((token) => text.includes(token));
  // The spaces between the fields keep a word from matching across the end of one and the start of
  // the next.
  if (!all([title, groupPath, foldForSearch(entry.description ?? ''), ...aliases].join(' '))) return null;
  if (title.startsWith(whole)) return 0;
  if (title.includes(whole) || aliases.some((alias) => alias.includes(whole))) return 1;
  if (all(title)) return 2;
  return all(`${title} ${groupPath}`) ? 3 : 4;
}

/** Nothing typed gives the first screens that can be opened. */
export function searchScreens(
  entries: readonly ScreenEntry[],
  query: string,
  limit = SCREEN_RESULT_LIMIT,
): ScreenEntry[] {
  const whole = foldForSearch(query);
  // Blank input counts as nothing typed, since the query is trimmed first.
  if (!whole)
    return entries.filter((entry) => !entry.hidden && !entry.disabledReason).slice(0, SCREEN_DEFAULT_LIMIT);
  const tokens = whole.split(/\s+/);
  // The sort is stable, so entries of equal rank keep their order in the list; the limit is
  // applied only after sorting, so the best ones survive.
  return entries
    .flatMap((entry) => {
      const rank = rankOf(entry, tokens, whole);
      // Compared with null because 0 is a real rank, and the best one.
      return rank === null ? [] : [{ entry, rank }];
    })
    .sort((a, b) => a.rank - b.rank)
    .slice(0, limit)
    .map(({ entry }) => entry);
}
