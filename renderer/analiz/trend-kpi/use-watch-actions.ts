/*
 * Builds the row menu of a watched row, together with the dialog that asks for a reason before its
 * status changes. The chosen row and status pass from the menu to the dialog and, once a reason is
 * given, on to the caller's save. Apart from that it supplies the threshold fields of a form,
 * whose hint follows the unit of the chosen ratio.
 */
import type { RecordFormField } from '#kit/form/record-form-drawer.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import type { WatchStatus } from '#shared/denetim/kpi.ts';
import { unitHint } from '#shared/oran/advanced/metric-input.ts';
import { findRatioDefinition } from '#shared/oran/library/library.ts';
import { capitalized } from '#shared/text/folding.ts';

interface Watch {
  id: string;
  version: number;
  status: WatchStatus;
}

const VERBS = { aktif: 'Etkinleştir', pasif: 'Durdur', arsiv: 'Arşive al' } as const;
/**
 * The statuses a row can move to, in menu order. An archived row can't be paused directly: it has
 * to become active first.
 */
const NEXT: Readonly<Record<WatchStatus, readonly WatchStatus[]>> = {
  aktif: ['pasif', 'arsiv'],
  pasif: ['aktif', 'arsiv'],
  arsiv: ['aktif'],
};

interface Options<Row> {
  nameOf(row: Row): string;
  success: string;
  onEdit(row: Row): void;
  save(change: Watch & { reason: string }): Promise<unknown>;
}

/** The row actions of a KPI threshold or a risk rule: edit, pause, archive and start again. */
export function useWatchActions<Row extends Watch>({ nameOf, success, onEdit, save }: Options<Row>) {
  const { reasonFor } = usePermission();
  const change = useReasonAction<{ row: Row; status: WatchStatus }>({
    title: ({ row, status }) => `${VERBS[status]}: ${nameOf(row)}`,
    confirmLabel: ({ status }) => VERBS[status],
    success,
    // The version of the row as it was when chosen goes along with the change, not just its id.
    run: ({ row: { id, version }, status }, reason) => save({ id, version, status, reason }),
  });
  const locked = (reason: string | null) => ({ disabled: reason !== null, disabledReason: reason });
  // Archiving needs both the edit and the delete right; when both are missing, the reason for edit
  // is the one shown.
  const actionsOf = (row: Row): RowAction<Row>[] => [
    ...(row.status === 'arsiv' ? [] : [{ label: 'Düzenle', onSelect: onEdit, ...locked(reasonFor('edit')) }]),
    ...NEXT[row.status].map((status) => ({
      label: VERBS[status],
      onSelect: () => change.ask({ row, status }),
      ...locked(reasonFor('edit') ?? (status === 'arsiv' ? reasonFor('delete') : null)),
    })),
  ];
  return { actionsOf, dialog: change.dialog };
}

/** One field for each unit, so that the hint fits the chosen ratio. */
export const thresholdFields = (ratioKey: string): RecordFormField[] =>
  ['kat', '%', 'gün', 'TL'].map((unit) => ({
    key: 'threshold',
    label: 'Eşik',
    kind: 'text',
    hint: capitalized(unitHint(unit)),
    // The four fields share one key and differ in unit, so at most one of them is visible at a
    // time.
    visibleWhen: (values) => unitOfRatio(values[ratioKey]) === unit,
  }));

/**
 * A code without a definition counts as 'kat', so a threshold field still shows.
 */
export const unitOfRatio = (code: unknown): string => findRatioDefinition(String(code))?.unit ?? 'kat';
