/*
 * Gives a list of saved items a row action that flips an item between active and archived. The
 * action opens the reason dialog, whose `run` passes the change to the caller's `send`; the caller
 * has to render `dialog` as well.
 */
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';

type Status = 'aktif' | 'arsiv';

export const SAVED_STATUS_LABELS: Readonly<Record<Status, string>> = { aktif: 'Aktif', arsiv: 'Arşivde' };

/** Archives a saved result, or makes it active again, with a reason. `noun` opens the messages: "Dosya". */
export function useArchiving<Item extends { id: string; version: number; status: Status }>(
  noun: string,
  nameOf: (item: Item) => string,
  send: (
    item: Item,
    change: { id: string; version: number; status: Status; reason: string },
  ) => Promise<unknown>,
) {
  const { reasonFor } = usePermission();
  const active = (item: Item) => item.status === 'aktif';
  const label = (item: Item) => (active(item) ? 'Arşive al' : 'Yeniden etkinleştir');
  const { ask, dialog } = useReasonAction<Item>({
    title: (item) => `${label(item)}: ${nameOf(item)}`,
    confirmLabel: label,
    destructive: active,
    // `item` still has its old status here, so an active one is reported as archived: "Dosya
    // arşive alındı."
    success: (item) => `${noun} ${active(item) ? 'arşive alındı' : 'yeniden etkinleştirildi'}.`,
    // The version goes along as the item carried it, and the new status is the opposite of the
    // old.
    run: (item, reason) =>
      send(item, { id: item.id, version: item.version, status: active(item) ? 'arsiv' : 'aktif', reason }),
  });
  // Archiving asks for the 'delete' right, reactivating for 'edit'.
  const action = (item: Item): RowAction<Item> => ({
    label: label(item),
    onSelect: ask,
    disabledReason: reasonFor(active(item) ? 'delete' : 'edit', 'karar'),
  });
  return { action, dialog };
}
