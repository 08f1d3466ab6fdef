import {
  isMenuGroupEnabled,
  isMenuSectionEnabled,
  type MenuOverrides,
} from '#shared/yonetim/interface/menu.ts';
import type { ModuleDefinition, RouteDefinition } from '../routes/definitions.ts';
import { type MenuPosition, routePlacement } from './places.ts';

/** Which places of the menu are open in this installation. */
export interface MenuAvailability {
  groupEnabled(groupId: string): boolean;
  /** A place without a section answers as its group. */
  sectionEnabled(groupId: string, sectionId?: string): boolean;
}

export const menuAvailability = (overrides: MenuOverrides): MenuAvailability => ({
  groupEnabled: (groupId) => isMenuGroupEnabled(overrides, groupId),
  sectionEnabled: (groupId, sectionId) =>
    sectionId === undefined
      ? isMenuGroupEnabled(overrides, groupId)
      : isMenuSectionEnabled(overrides, groupId, sectionId),
});

/** A screen outside the menu belongs to no section: only its group closes it. */
export const isPlaceClosed = (
  { group, section }: MenuPosition,
  hidden: boolean | undefined,
  menu: MenuAvailability,
) => !(hidden ? menu.groupEnabled(group) : menu.sectionEnabled(group, section));

/** Without an availability every place counts as open. */
export const isRouteMenuClosed = (
  module: Pick<ModuleDefinition, 'group'>,
  route: Pick<RouteDefinition, 'group' | 'section' | 'hidden'>,
  menu: MenuAvailability | null,
) => menu !== null && isPlaceClosed(routePlacement(module, route), route.hidden, menu);
