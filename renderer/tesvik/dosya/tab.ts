import type { ComponentProps } from 'react';
import type { ContractForm } from '#kit/form/use-contract-form.tsx';
import type { RecordSection } from '#kit/record/record-section.tsx';
import type { RecordActions } from '#kit/record/use-record-actions.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';

export const ARCHIVED_FILE = 'Arşivdeki dosya düzenlenemez.';

/** What a tab of a support file gets. */
export interface FileTab<View, Target extends string> {
  view: View;
  query: ComponentProps<typeof RecordSection>['query'];
  actions: RecordActions<Target>;
  /** Why nothing in the file can change now. */
  frozen: string | null;
  includeArchived: boolean;
}

type Status = { status: 'aktif' | 'arsiv' };

/** Archived records stay out of sight until they are asked for. */
export const shownOf = <Row extends Status>(rows: readonly Row[], includeArchived: boolean): Row[] =>
  rows.filter(({ status }) => includeArchived || status === 'aktif');

/** A form that needs the file itself to be open, besides the record. */
export const formAction = <Row>(
  { actions, frozen }: { actions: Pick<RecordActions<string>, 'formAction'>; frozen: string | null },
  label: string,
  row: Status,
  build: () => ContractForm,
): RowAction<Row> => {
  const action = actions.formAction<Row>(label, row, build);
  return { ...action, disabledReason: frozen ?? action.disabledReason ?? null };
};
