/*
 * Defines the columns of the two archive tables. What companies and periods have in common lies in
 * one list that is spread into both, after the columns that identify the row, so a change there
 * reaches both tables. `accessorFn` gives the plain value of a column and `cell` what is drawn;
 * they differ where a badge, a sentence or a muted addition is shown.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import type { ArchivedCompanyRow, ArchivedPeriodRow } from '#shared/contracts/yonetim/arsiv.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { type ArchivedRow, deleteRefusal, linkedSummary } from './archived-rows.ts';
import { NO_INFORMATION } from './arsiv-ozeti.ts';

/**
 * Asks `deleteRefusal`, which also decides what the bulk deletion leaves out, so the badge and the
 * deletion agree. A row without a reason of its own gets the general text.
 */
export function DeletableBadge({ row }: { row: ArchivedRow }) {
  const refusal = deleteRefusal(row);
  return refusal === null ? (
    <StatusBadge
      tone="success"
      label="Boş · kalıcı silinebilir"
      description="Bağlı veri yok; istenirse kalıcı silinebilir (geri alınamaz)."
    />
  ) : (
    <StatusBadge
      tone="warning"
      label="Veri bağlı · yalnız arşiv"
      description={row.notDeletableReason ?? 'Bağlı kayıt var; kalıcı silinemez.'}
    />
  );
}

/** What both tables tell of a row after its name. */
const SHARED_COLUMNS: readonly DataColumn<ArchivedRow>[] = [
  {
    id: 'deletable',
    header: 'Durum',
    // A word instead of true or false, so that the plain value can be read by users too.
    accessorFn: ({ deletable }) => (deletable ? 'Boş' : 'Veri bağlı'),
    cell: (row) => <DeletableBadge row={row} />,
  },
  {
    id: 'linked',
    header: 'Bağlı kayıtlar',
    // The value is the number, since sentences compare badly: as text, "1.203 kayıt" comes before
    // "15 kayıt". The sentence is used for the cell and for the export.
    accessorFn: ({ recordCount }) => recordCount,
    cell: (row) => linkedSummary(row),
    meta: { maxWidth: '16rem', exportValue: linkedSummary },
  },
  {
    id: 'archivedAt',
    header: 'Arşive alınma',
    accessorFn: ({ archivedAt }) => archivedAt,
    // The name of who archived the row hangs on the time: without `archivedAt` the cell says only
    // that there is no information, even if a name is there.
    cell: ({ archivedAt, archivedBy }) =>
      archivedAt ? (
        <span className="tabular-nums">
          {formatDateTime(archivedAt)}
          {archivedBy && <span className="text-muted">{` · ${archivedBy}`}</span>}
        </span>
      ) : (
        <span className="text-muted">{NO_INFORMATION}</span>
      ),
    meta: { exportType: 'tarihsaat' },
  },
  {
    id: 'archiveReason',
    header: 'Gerekçe',
    accessorFn: ({ archiveReason }) => archiveReason,
    meta: { maxWidth: '14rem' },
  },
];

/**
 * Columns written for `ArchivedRow` fit here because a function that takes either kind of row also
 * takes a company. A shared column may therefore read only fields that both kinds have.
 */
export const ARCHIVED_COMPANY_COLUMNS: readonly DataColumn<ArchivedCompanyRow>[] = [
  {
    id: 'code',
    header: 'Kod',
    accessorFn: ({ code }) => code,
    cell: ({ code }) => <span className="font-mono">{code}</span>,
  },
  {
    id: 'name',
    header: 'Unvan',
    accessorFn: ({ name }) => name,
    cell: ({ name }) => <span className="font-medium">{name}</span>,
    meta: { maxWidth: '15rem' },
  },
  ...SHARED_COLUMNS,
  {
    id: 'periodCount',
    header: 'Dönem sayısı',
    accessorFn: ({ periodCount }) => periodCount,
    meta: { align: 'right', exportType: 'tamsayi' },
  },
];

export const ARCHIVED_PERIOD_COLUMNS: readonly DataColumn<ArchivedPeriodRow>[] = [
  {
    id: 'label',
    header: 'Dönem',
    accessorFn: ({ label }) => label,
    cell: ({ label }) => <span className="font-medium">{label}</span>,
  },
  {
    id: 'company',
    header: 'Şirket',
    // The plain value is the code alone. The company's name appears as the title of the cell, and
    // the mark for an archived company is only drawn.
    accessorFn: ({ companyCode }) => companyCode,
    cell: ({ companyCode, companyName, companyArchived }) => (
      <span title={companyName}>
        <span className="font-mono">{companyCode}</span>
        {companyArchived && <span className="text-muted"> · arşivde</span>}
      </span>
    ),
  },
  ...SHARED_COLUMNS,
];
