/*
 * Gives the incentive lists one common table: the caller brings the columns, rows and row actions,
 * and the panel adds the loading state, export settings, empty text and add button. The labels and
 * tones of the warning levels stand here as well.
 */
import { PlusIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { IncentiveLevel } from '#shared/tesvik/yatirim/belge/evaluate.ts';

/**
 * Being a full record, it stops compiling when a level is added without a label; the tones below
 * keep the same rule.
 */
export const LEVEL_LABELS: Readonly<Record<IncentiveLevel, string>> = {
  iyi: 'Uyarı yok',
  dikkat: 'Dikkat',
  risk: 'Risk',
};
export const LEVEL_TONE: Readonly<Record<IncentiveLevel, Tone>> = {
  iyi: 'success',
  dikkat: 'warning',
  risk: 'danger',
};

interface Props<Row>
  extends Pick<
    ComponentProps<typeof DataTable<Row>>,
    'data' | 'columns' | 'rowActions' | 'storageKey' | 'onRowOpen'
  > {
  title: string;
  query: Parameters<typeof tabloDurumu>[0];
  add?: { label: string; run(): void; disabledReason?: string | null };
  empty: string;
}

/** The records of one kind, with the button that adds one. */
export function IncentivePanel<Row extends { id: string; companyId: string }>({
  title,
  query,
  add,
  empty,
  ...table
}: Props<Row>) {
  // The query's state is spread after the caller's props and wins where both set the same one.
  // Company ids are deduplicated, and before data arrives the list is simply empty.
  return (
    <DataTable
      {...table}
      {...tabloDurumu(query)}
      exportTitle={title}
      getRowId={({ id }) => id}
      exportCompanyIds={[...new Set(table.data?.map(({ companyId }) => companyId))]}
      emptyState={<EmptyState compact title="Henüz kayıt yok" description={empty} />}
      actions={
        add && (
          <ActionButton
            permission="create"
            module="tesvik"
            disabledReason={add.disabledReason}
            onClick={add.run}
          >
            <PlusIcon />
            {add.label}
          </ActionButton>
        )
      }
    />
  );
}
