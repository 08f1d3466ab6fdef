/*
 * Sends menu changes to the server and reports the outcome as toasts. Headings and sections share
 * one mutation, so busy covers both and a failure of either goes through the same handler. Each
 * request carries the version of the menu configuration that was on screen.
 */
import { useQueryClient } from '@tanstack/react-query';
import { isConflict } from '#kit/messages/conflict.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { useMenuState } from '#renderer/app/menu/menu-state.ts';
import type { MenuPlace } from '#renderer/app/menu/nav-groups.ts';
import { useOwnModules } from '#renderer/app/menu/own-modules.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { MENU_CAKISMA_MESAJI, type MenuGroupId } from '#shared/yonetim/interface/menu.ts';

export interface SectionPlace {
  groupId: MenuGroupId;
  sectionId: string;
  title: string;
}

/** Opens and closes places of the menu for the whole installation. */
export function useMenuChange() {
  const { config } = useMenuState();
  const ownModules = useOwnModules();
  const cache = useQueryClient();
  const update = useApiMutation('menu.update', {
    onError(error) {
      // A conflict gets the menu's own message instead of the raw error, and menu.get is
      // invalidated so that the screen picks up the newer configuration and its version. Without
      // that refresh the next attempt would send the same outdated version again. Other errors are
      // shown as they came and leave the cache alone.
      if (!isConflict(error)) return notifyError(error);
      notifyError(new ZvError('SURUM_CAKISMASI', MENU_CAKISMA_MESAJI));
      void cache.invalidateQueries({ queryKey: ['menu.get'] });
    },
  });
  // Undefined while no configuration has been loaded.
  const expectedVersion = config?.version;
  return {
    busy: update.isPending,
    setGroup({ id: groupId, title, missingModules }: MenuPlace, enabled: boolean) {
      const closed = `${title} kapatıldı; verileri silinmedi, istediğiniz zaman yeniden açabilirsiniz.`;
      // A function, so that the toast is raised after the server has accepted the change and not
      // while the request is being prepared. When modules are missing, the toast adds a hint and
      // an offer for exactly those modules; otherwise it says that the heading has come to the
      // menu.
      const opened = () =>
        missingModules.length
          ? notifySuccess(
              `${title} bu kurulumda açıldı. ${ownModules.hintFor(missingModules)}`,
              ownModules.offer(missingModules),
            )
          : notifySuccess(`${title} açıldı; başlık menüye geldi.`);
      update.mutate(
        { groupId, enabled, expectedVersion },
        { onSuccess: () => (enabled ? opened() : notifySuccess(closed)) },
      );
    },
    // The sectionId is what sets this request apart from the one in setGroup, which sends the
    // groupId alone.
    setSection({ groupId, sectionId, title }: SectionPlace, enabled: boolean) {
      const message = enabled
        ? `${title} sekmesi açıldı.`
        : `${title} sekmesi kapatıldı; verileri silinmedi.`;
      update.mutate(
        { groupId, sectionId, enabled, expectedVersion },
        { onSuccess: () => notifySuccess(message) },
      );
    },
  };
}
