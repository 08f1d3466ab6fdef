import { useMemo } from 'react';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { EnflasyonView } from '#shared/contracts/kapanis/analiz-kapanis.ts';
import { CLASS_VERIFICATION_LABELS } from '#shared/kapanis/inflation-effect.ts';
import { EMPTY_VALUE, readDecimal } from '#shared/text/display.ts';
import { moneyExport } from '../frame/export-cells.ts';

/** Two lines of a trial balance may share a code. */
type Line = EnflasyonView['lines'][number] & { place: number };

const CAPTION = 'Hesapların parasal / parasal olmayan sınıfları';

const COLUMNS: readonly DataColumn<Line>[] = [
  { id: 'hesap', header: 'Hesap', accessorFn: ({ code }) => code },
  {
    id: 'ad',
    header: 'Hesap adı',
    accessorFn: ({ name }) => name,
    meta: { maxWidth: 'clamp(10rem, 14vw, 20rem)' },
  },
  {
    id: 'sinif',
    header: 'Sınıf',
    accessorFn: ({ classLabel }) => classLabel,
    cell: ({ classLabel, ruleLabel }) => <span title={ruleLabel}>{classLabel}</span>,
  },
  {
    id: 'bakiye',
    header: 'Bakiye',
    accessorFn: ({ balance }) => readDecimal(balance.value),
    cell: ({ balance }) => <MoneyCell figure={balance} />,
    meta: { align: 'right', exportType: 'para', exportValue: ({ balance }) => moneyExport(balance) },
  },
  {
    id: 'dogrulama',
    header: 'Doğrulama',
    accessorFn: ({ verification }) => CLASS_VERIFICATION_LABELS[verification],
    cell: ({ verification, note }) =>
      verification === 'DOGRULANMALI' ? (
        <StatusBadge
          tone="warning"
          label={CLASS_VERIFICATION_LABELS[verification]}
          description={note ?? undefined}
        />
      ) : (
        CLASS_VERIFICATION_LABELS[verification]
      ),
  },
  {
    id: 'not',
    header: 'Not',
    accessorFn: ({ note }) => note ?? EMPTY_VALUE,
    enableSorting: false,
    // It takes the room that the other columns leave.
    meta: { maxWidth: 'max(6rem, 100vw - 66rem)' },
  },
];

export function AccountTable({ view: { lines, run } }: { view: EnflasyonView }) {
  const rows = useMemo(() => lines.map((line, place) => ({ ...line, place })), [lines]);
  return (
    <DataTable
      caption={CAPTION}
      storageKey="analiz.enflasyon-hesaplar"
      data={rows}
      columns={COLUMNS}
      getRowId={({ place }) => String(place)}
      exportTitle={CAPTION}
      exportScope={`${run.periodLabel} · sürüm ${run.runNo}`}
      exportPeriod={run.periodLabel}
      exportRunId={run.id}
      exportCompanyIds={[run.companyId]}
    />
  );
}
