import { useQueryClient } from '@tanstack/react-query';
import { isConflict } from '#kit/messages/conflict.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { useMenuState } from '#renderer/app/menu/menu-state.ts';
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
  const cache = useQueryClient();
  const update = useApiMutation('menu.update', {
    onError(error) {
      if (!isConflict(error)) return notifyError(error);
      notifyError(new ZvError('SURUM_CAKISMASI', MENU_CAKISMA_MESAJI));
      void cache.invalidateQueries({ queryKey: ['menu.get'] });
    },
  });
  const expectedVersion = config?.version;
  return {
    busy: update.isPending,
    setGroup(groupId: MenuGroupId, title: string, enabled: boolean) {
      const message = enabled
        ? `${title} açıldı; başlık menüye geldi.`
        : `${title} kapatıldı; verileri silinmedi, istediğiniz zaman yeniden açabilirsiniz.`;
      update.mutate({ groupId, enabled, expectedVersion }, { onSuccess: () => notifySuccess(message) });
    },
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
