import { useState } from 'react';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { DraftLine } from '#shared/contracts/analiz-yukleme.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { CheckList } from './check-list.tsx';
import { inputOfLine, LineForm, type LineInput, NEW_LINE } from './line-form.tsx';

const ORIGIN_LABELS: Readonly<Partial<Record<DraftLine['origin'], string>>> = {
  elle: 'Elle',
  duzenlendi: 'Düzeltildi',
  dengeleme: 'Otomatik',
};

const COLUMNS: readonly DataColumn<DraftLine>[] = [
  {
    id: 'accountCode',
    header: 'Kod',
    accessorFn: ({ accountCode }) => accountCode,
    cell: ({ accountCode }) => <span className="font-mono">{accountCode}</span>,
  },
  {
    id: 'accountName',
    header: 'Hesap adı',
    accessorFn: ({ accountName }) => accountName,
    cell: ({ accountName, origin }) => {
      const label = ORIGIN_LABELS[origin];
      return (
        <span className="flex items-center gap-2">
          <span className="truncate">{accountName}</span>
          {label && <StatusBadge label={label} hideSymbol />}
        </span>
      );
    },
    meta: { maxWidth: '22rem' },
  },
  {
    id: 'debit',
    header: 'Borç bakiyesi',
    accessorFn: ({ debitBalanceMinor }) => debitBalanceMinor,
    cell: ({ debitBalanceMinor }) => <MoneyCell minor={debitBalanceMinor} />,
    meta: { align: 'right', exportType: 'para' },
  },
  {
    id: 'credit',
    header: 'Alacak bakiyesi',
    accessorFn: ({ creditBalanceMinor }) => creditBalanceMinor,
    cell: ({ creditBalanceMinor }) => <MoneyCell minor={creditBalanceMinor} />,
    meta: { align: 'right', exportType: 'para' },
  },
];

/** The lines of a draft trial balance, which the user corrects before the analysis. */
export function DraftPreview({ trialBalanceId }: { trialBalanceId: string }) {
  const view = useApiQuery('analizYukleme.taslak', { trialBalanceId });
  const [input, setInput] = useState<LineInput>(NEW_LINE);
  const save = useApiMutation('analizYukleme.satirKaydet', {
    invalidate: ['analizYukleme.taslak'],
    onSuccess(_line, { id }) {
      notifySuccess(id ? 'Satır güncellendi.' : 'Satır eklendi.');
      setInput(NEW_LINE);
    },
    onError: notifyError,
  });
  const remove = useApiMutation('analizYukleme.satirKaldir', { invalidate: ['analizYukleme.taslak'] });
  const removal = useReasonAction<DraftLine>({
    title: ({ accountCode }) => `${accountCode} satırını kaldır`,
    description: ({ accountName }) => accountName,
    confirmLabel: 'Kaldır',
    destructive: true,
    success: 'Satır kaldırıldı.',
    run: ({ id, version }, reason) => remove.mutateAsync({ trialBalanceId, id, version, reason }),
  });
  const { editable = false, balancing, totals, checks = [], editReason } = view.data ?? {};
  return (
    <div className="grid gap-4">
      {editable ? (
        <LineForm
          input={input}
          onChange={setInput}
          busy={save.isPending}
          onSave={() => {
            const { line, ...typed } = input;
            save.mutate({ trialBalanceId, id: line?.id, version: line?.version, ...typed });
          }}
        />
      ) : (
        editReason && <p className="text-muted">{editReason}</p>
      )}
      <DataTable
        caption="Mizan satırları"
        data={view.data?.lines}
        columns={COLUMNS.map((column) => ({ ...column, footer: footerOf(column.id, totals) }))}
        getRowId={({ id }) => id}
        {...tabloDurumu(view)}
        maxHeight="24rem"
        exportable={false}
        rowActions={
          editable
            ? (line) => [
                { label: 'Düzelt', onSelect: () => setInput(inputOfLine(line)) },
                {
                  label: 'Kaldır',
                  destructive: true,
                  disabledReason:
                    line.origin === 'dengeleme' ? '6’lı hesaplar değişince kendiliğinden yenilenir.' : null,
                  onSelect: removal.ask,
                },
              ]
            : undefined
        }
      />
      <CheckList checks={checks} />
      {balancing?.present && <p className="text-muted text-sm">{balancing.note}</p>}
      {removal.dialog}
    </div>
  );
}

function footerOf(columnId: string, totals: { debitMinor: number; creditMinor: number } | undefined) {
  if (!totals) return undefined;
  switch (columnId) {
    case 'accountCode':
      return 'Toplam';
    case 'debit':
      return <MoneyCell minor={totals.debitMinor} />;
    case 'credit':
      return <MoneyCell minor={totals.creditMinor} />;
    default:
      return null;
  }
}
