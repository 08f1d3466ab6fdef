/*
 * Reads the menu config from the API and turns it into answers about which screens are open. Data
 * runs from the menu.get query through parsed overrides to an availability, which useRouteClosed
 * applies to single paths for the links. A settings.changed event marks the query stale, so that
 * the open menu follows a change.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useMemo } from 'react';
import { useAuth } from '#kit/session/auth.ts';
import { ADMIN_ROLES } from '#shared/access/roles.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import type { MenuConfig } from '#shared/contracts/yonetim/interface.ts';
import { SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { type MenuOverrides, parseMenuOverrides } from '#shared/yonetim/interface/menu.ts';
import { useApiQuery, useZvEvent } from '../api/hooks.ts';
import { useDrawnPath } from '../context/drawn-path.ts';
import { findRoute, isRouteClosed, routeTrail, type ScreenTrail } from '../routes/registry.ts';
import { type MenuAvailability, menuAvailability } from './availability.ts';

/** The screen on which closed places are opened again. */
export const MENU_ROUTE = '/yonetim/moduller-ve-menu';

/**
 * One minute in which a newly mounted reader takes the cached menu without asking again;
 * useMenuRefresh can end it early.
 */
const FRESH_MS = 60_000;

export interface MenuState {
  config: MenuConfig | undefined;
  overrides: MenuOverrides;
  availability: MenuAvailability;
  /** The signed-in user's menu is still being read. */
  pending: boolean;
}

/** What this installation shows in its menu. */
export function useMenuState(): MenuState {
  const { user } = useAuth();
  const signedIn = user !== null;
  const { data: config, isPending } = useApiQuery('menu.get', {}, { enabled: signedIn, staleTime: FRESH_MS });
  const overrides = useMemo(() => parseMenuOverrides(config), [config]);
  // Both memos keep their objects the same between renders while config is unchanged. The memo in
  // useRouteClosed, and the callbacks in other hooks that depend on its isClosed, rely on that.
  const availability = useMemo(() => menuAvailability(overrides), [overrides]);
  // A query that isn't enabled can stay pending without data, so signedIn keeps a signed-out
  // window from waiting forever.
  return { config, overrides, availability, pending: signedIn && isPending };
}

export const useMenuAvailability = (): MenuAvailability => useMenuState().availability;

/** Reads the menu anew when its setting has changed. */
export function useMenuRefresh(): void {
  const cache = useQueryClient();
  useZvEvent('settings.changed', (payload) => {
    // A payload without a key leaves it unknown what changed, so it refreshes the menu too; only a
    // key that names another setting is ignored.
    const key = typeof payload === 'object' && payload !== null && 'key' in payload ? payload.key : undefined;
    if (key === undefined || key === SETTING_KEYS.menuConfig)
      void cache.invalidateQueries({ queryKey: ['menu.get'] });
  });
}

export const isMenuManager = (user: SessionUser | null) => user !== null && ADMIN_ROLES.includes(user.role);

export const menuClosedHint = (canManage: boolean) =>
  canManage
    ? "Bu ekran menüde kapalı. Yönetim > Modüller ve menü'den açabilirsiniz."
    : 'Bu ekran menüde kapalı. Açılması için programın sahibine veya yöneticisine başvurun.';

/** Tells of a link whether it leads to a screen that the installation has closed. */
export function useRouteClosed(): { isClosed(path: string): boolean; hint: string } {
  const { user } = useAuth();
  const availability = useMenuAvailability();
  return useMemo(
    () => ({
      isClosed(path) {
        const route = findRoute(path);
        // A path that no route matches counts as not closed, so this says nothing about existence;
        // useCanOpen asks hasScreen as well.
        return route !== undefined && isRouteClosed(route, availability);
      },
      hint: menuClosedHint(isMenuManager(user)),
    }),
    [availability, user],
  );
}

export const useScreenTrail = (): ScreenTrail | undefined => routeTrail(useDrawnPath());
