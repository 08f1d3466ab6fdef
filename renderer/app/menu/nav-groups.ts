import type { LucideIcon } from 'lucide-react';
import type { ModuleId } from '#shared/access/modules.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import { DEFAULT_MENU_PRESET, type MenuPreset, presetShowsSection } from '#shared/yonetim/interface/menu.ts';
import type { ModuleDefinition, WindowModuleId } from '../routes/definitions.ts';
import { isRouteMenuClosed, type MenuAvailability } from './availability.ts';
import { lockedReasonFor } from './locked-reason.ts';
import { placeAfterTargets } from './place-after.ts';
import { type MenuPosition, NAV_GROUPS, type NavGroupDefinition, routePlacement } from './places.ts';

export interface NavItem {
  path: string;
  title: string;
  moduleId: WindowModuleId;
  icon?: LucideIcon;
  /** The screen doesn't exist yet. */
  soon: boolean;
  lockedReason: string | null;
}

export interface NavSection {
  id: string;
  title: string;
  items: readonly NavItem[];
}

/** A heading of the sidebar with the screens that this user sees under it. */
export interface NavGroup extends Pick<NavGroupDefinition, 'id' | 'title' | 'icon' | 'topLevel'> {
  /** Those of no section first, then section by section. */
  items: readonly NavItem[];
  sections?: readonly NavSection[];
}

interface MenuViewer {
  /** Without a user every module counts as switched on and nothing is locked. */
  user: SessionUser | null;
  includeDevOnly: boolean;
}

export const hasModule = (user: SessionUser | null, id: WindowModuleId) =>
  id === 'genel-bakis' || !user || user.modules.includes(id);

interface Entry {
  item: NavItem;
  position: MenuPosition;
  after?: string;
}

function menuEntries(
  modules: readonly ModuleDefinition[],
  { user, includeDevOnly, menu }: MenuViewer & { menu: MenuAvailability | null },
): Entry[] {
  return modules
    .filter(({ id }) => hasModule(user, id))
    .flatMap((module) =>
      module.routes
        .filter((route) => !route.hidden && !route.redirect && (includeDevOnly || !route.devOnly))
        .filter((route) => !isRouteMenuClosed(module, route, menu))
        .map((route) => ({
          item: {
            path: route.path,
            title: route.title,
            moduleId: module.id,
            icon: route.icon,
            soon: !route.component,
            lockedReason: lockedReasonFor(route, user),
          },
          position: routePlacement(module, route),
          after: route.navAfter,
        })),
    );
}

function buildGroup({ id, title, icon, topLevel, sections }: NavGroupDefinition, entries: Entry[]): NavGroup {
  const ordered = placeAfterTargets(
    entries,
    ({ item }) => item.path,
    ({ after }) => after,
  );
  const itemsOf = (sectionId?: string) =>
    ordered.filter(({ position }) => position.section === sectionId).map(({ item }) => item);
  const filled = sections
    ?.map((section) => ({ ...section, items: itemsOf(section.id) }))
    .filter(({ items }) => items.length > 0);
  const items = [...itemsOf(), ...(filled ?? []).flatMap((section) => section.items)];
  return { id, title, icon, topLevel, items, ...(filled && { sections: filled }) };
}

/** The sidebar for a user: groups without a screen are left out. */
export function buildNavGroups(
  modules: readonly ModuleDefinition[],
  options: MenuViewer & { menu: MenuAvailability | null },
): NavGroup[] {
  const entries = Map.groupBy(menuEntries(modules, options), ({ position }) => position.group);
  return NAV_GROUPS.flatMap((group) => {
    const own = entries.get(group.id);
    return own ? [buildGroup(group, own)] : [];
  });
}

/** The items of a group that belong to no section. */
export function looseItems({ items, sections = [] }: NavGroup): readonly NavItem[] {
  const sectioned = new Set(sections.flatMap((section) => section.items));
  return items.filter((item) => !sectioned.has(item));
}

/**
 * Thins the sidebar to what the user wants to see; the section of the open screen always stays. A group of which nothing
 * is left is left out.
 */
export function applyMenuPreset(
  groups: readonly NavGroup[],
  preset: MenuPreset,
  activePath: string | null,
): NavGroup[] {
  if (preset === DEFAULT_MENU_PRESET) return [...groups];
  const thinned = groups.map((group) => {
    const kept = group.sections?.filter(
      ({ id, items }) =>
        presetShowsSection(preset, group.id, id) || items.some(({ path }) => path === activePath),
    );
    if (!kept || kept.length === group.sections?.length) return group;
    return {
      ...group,
      sections: kept,
      items: [...looseItems(group), ...kept.flatMap(({ items }) => items)],
    };
  });
  return thinned.filter(({ items }) => items.length > 0);
}

const folderOf = (path: string) => path.slice(0, path.lastIndexOf('/'));

const only = <T>(list: readonly T[]): T | undefined => (list.length === 1 ? list[0] : undefined);

/**
 * The sidebar item that stands for the open screen. A screen outside the menu (`hidden` is its place) is shown
 * by the one item of its place, or by the one that shares its folder.
 */
export function activeNavPath(
  groups: readonly NavGroup[],
  pathname: string,
  hidden: { groupId: string; section?: string } | null,
): string | null {
  if (groups.some(({ items }) => items.some(({ path }) => path === pathname))) return pathname;
  const group = groups.find(({ id }) => id === hidden?.groupId);
  if (!group) return null;
  const candidates = hidden?.section
    ? (group.sections?.find(({ id }) => id === hidden.section)?.items ?? [])
    : looseItems(group);
  const folder = folderOf(pathname);
  const siblings = candidates.filter(({ path }) => path === folder || folderOf(path) === folder);
  return (only(candidates) ?? only(siblings))?.path ?? null;
}

/** One heading as the screen that opens and closes headings shows it. */
export interface MenuPlace extends Pick<NavGroupDefinition, 'id' | 'title' | 'defaultClosed' | 'topLevel'> {
  screenCount: number;
  sections: readonly { id: string; title: string; screenCount: number; screens: readonly string[] }[];
  /** The screens of a group without sections. */
  screens: readonly string[];
  /** The modules that keep the heading from the user's menu, even while it is open: they are off for the user. */
  missingModules: readonly ModuleId[];
}

function missingModules(items: readonly NavItem[], user: SessionUser | null): ModuleId[] {
  const ids = [...new Set(items.map(({ moduleId }) => moduleId))];
  return ids.some((id) => hasModule(user, id)) ? [] : ids.filter((id) => id !== 'genel-bakis');
}

/** Every heading with its screens, counted as if all headings and all modules were open. */
export function listMenuPlaces(
  modules: readonly ModuleDefinition[],
  { user, includeDevOnly }: MenuViewer,
): MenuPlace[] {
  const built = buildNavGroups(modules, { user: null, includeDevOnly, menu: null });
  const titlesOf = (items: readonly NavItem[] = []) => items.map(({ title }) => title);
  return NAV_GROUPS.map(({ id, title, defaultClosed, topLevel, sections }) => {
    const group = built.find((candidate) => candidate.id === id);
    return {
      id,
      title,
      defaultClosed,
      topLevel,
      screenCount: group?.items.length ?? 0,
      sections: (sections ?? []).map((section) => {
        const screens = titlesOf(group?.sections?.find((candidate) => candidate.id === section.id)?.items);
        return { ...section, screenCount: screens.length, screens };
      }),
      screens: sections ? [] : titlesOf(group?.items),
      missingModules: missingModules(group?.items ?? [], user),
    };
  });
}
