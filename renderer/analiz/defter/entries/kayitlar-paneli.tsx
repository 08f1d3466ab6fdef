import { EmptyState } from '#kit/page/empty-state.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { BookEntryKind } from '#shared/analiz/defter/entries.ts';
import type { BookEntryDto } from '#shared/contracts/analiz/defter.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { useExportScope } from '../../frame/export-scope.ts';
import { ENTRY_COLUMNS } from './entry-columns.tsx';
import { QuickEntry } from './quick-entry.tsx';

interface Props {
  period: FiscalPeriod;
  defaultKind: BookEntryKind;
}

/** The entries of the book: typed in, listed and cancelled. */
export function KayitlarPaneli({ period, defaultKind }: Props) {
  const scope = useExportScope();
  const entries = useApiQuery('defter.kayitlar', { companyId: period.companyId, periodId: period.id });
  const cancel = useApiMutation('defter.kayitIptal');
  const { reasonFor } = usePermission();
  const { ask, dialog } = useReasonAction<BookEntryDto>({
    title: ({ description }) => `“${description}” kaydını iptal et`,
    description: () => 'Kayıt silinmez; hesap özetine artık katılmaz.',
    confirmLabel: 'Kaydı iptal et',
    destructive: true,
    success: 'Defter kaydı iptal edildi.',
    run: ({ id, version }, reason) => cancel.mutateAsync({ id, version, reason }),
  });
  return (
    <div className="grid gap-4">
      <QuickEntry period={period} defaultKind={defaultKind} />
      <DataTable
        caption="Defter kayıtları"
        storageKey="analiz.defter-kayitlari"
        {...scope}
        data={entries.data}
        columns={ENTRY_COLUMNS}
        getRowId={({ id }) => id}
        {...tabloDurumu(entries)}
        rowActions={({ status }) =>
          status === 'iptal'
            ? []
            : [
                {
                  label: 'İptal et',
                  destructive: true,
                  disabledReason: reasonFor('delete', 'analiz'),
                  onSelect: ask,
                },
              ]
        }
        emptyState={
          <EmptyState
            compact
            title="Bu dönemde defter kaydı yok"
            description="İlk kaydı yukarıdaki hızlı kayıt satırından girin."
          />
        }
      />
      {dialog}
    </div>
  );
}
