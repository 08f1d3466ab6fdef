/*
 * Lists the debit and credit totals of each main account for one company and period, and hands the
 * code of an opened row to the parent. It keeps no choice of its own: what follows from opening a
 * row is up to the callback.
 */
import { EmptyState } from '#kit/page/empty-state.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useExportScope } from '../frame/export-scope.ts';

type Account = OperationOutput<'yevmiye.hesaplar'>['hesaplar'][number];

const of = columnsOf<Account>();
/**
 * Built once outside the component, so the table gets the same column objects on every render.
 */
const COLUMNS: readonly DataColumn<Account>[] = [
  of.text('Ana hesap', ({ kod }) => kod, { givesWay: false }),
  of.text('Hesap adı', ({ ad }) => ad),
  of.count('Satır', ({ satir }) => satir),
  of.money('Borç', ({ borcMinor }) => borcMinor),
  of.money('Alacak', ({ alacakMinor }) => alacakMinor),
];

interface Props {
  companyId: string;
  periodId: string;
  /**
   * Receives the account code, which is also the row id, so a code may stand only once in the
   * list.
   */
  onChoose(account: string): void;
}

/** What the journal moved on each main account; opening one walks its balance. */
export function AnaHesaplar({ companyId, periodId, onChoose }: Props) {
  const totals = useApiQuery('yevmiye.hesaplar', { companyId, periodId });
  return (
    <DataTable
      caption="Ana hesap toplamları"
      storageKey="analiz.yevmiye-ana-hesaplar"
      {...useExportScope()}
      data={totals.data?.hesaplar}
      columns={COLUMNS}
      getRowId={({ kod }) => kod}
      onRowOpen={({ kod }) => onChoose(kod)}
      {...tabloDurumu(totals)}
      emptyState={<EmptyState compact title="Mizana giren yevmiye satırı yok" />}
    />
  );
}
