/*
 * Lists a company's bank statements in a table with an account filter and an archive switch. The
 * filter values become inputs of the list query, so a changed filter asks the API again instead of
 * hiding rows here. Opening a statement is left to the caller through `onOpen`, and the caller
 * also supplies the import button for the empty table. Archiving runs through a shared hook whose
 * dialog has to be rendered beside the table.
 */
import type { ReactNode } from 'react';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { CashTable } from '#kit/table/cash-table.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { idOf, rowAction } from '#kit/table/row-actions.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { StatementSummary } from '#shared/contracts/nakit/statements.ts';
import { archiveColumn, useArchiving } from '../common/archiving.tsx';
import { ARCHIVE_FILTER, selectFilter, useCashFilters } from '../common/filters.tsx';
import { useAccountOptions } from './accounts.ts';
import { periodText } from './texts.ts';

/**
 * Money columns need a currency for each row; this builder takes it from the statement, so
 * statements in different currencies can share the table.
 */
const column = columnsOf<StatementSummary>((statement) => statement.currency);

/**
 * The period column holds `periodEnd` as its value, while the cell and the export both show the
 * whole period. The `cell` override must follow the spread, or the builder's own setting would
 * win.
 */
const COLUMNS: readonly DataColumn<StatementSummary>[] = [
  column.text('Hesap', ({ bankName, accountLabel }) => `${bankName} · ${accountLabel}`, { wrap: true }),
  { ...column.text('Dönem', ({ periodEnd }) => periodEnd, { exportValue: periodText }), cell: periodText },
  column.count('Satır', ({ lineCount }) => lineCount),
  column.money('Kapanış bakiyesi', ({ closingMinor }) => closingMinor),
  {
    id: 'eslesme',
    header: 'Eşleşme',
    // The column's value is the unmatched count, so it stands for the work left rather than for
    // the matches made.
    accessorFn: ({ counts }) => counts.unmatched,
    // Automatic and manual matches are added up: 7 and 2 give one badge with 9. That badge appears
    // even at 0, whereas the other three are left out when their count is 0.
    cell: ({ counts: { otomatik, manuel, unmatched, noMatch, elsewhere } }) => (
      <div className="flex flex-wrap gap-1">
        <StatusBadge tone="success" label={`${otomatik + manuel} eşleşti`} />
        {unmatched > 0 && <StatusBadge tone="warning" label={`${unmatched} eşleşmedi`} />}
        {noMatch > 0 && <StatusBadge label={`${noMatch} karşılığı yok`} />}
        {elsewhere > 0 && <StatusBadge label={`${elsewhere} başka ekstrede işlendi`} />}
      </div>
    ),
    meta: { wrap: true, exportValue: ({ counts }) => `${counts.unmatched} eşleşmedi` },
  },
  column.currency(),
  column.text('Dosya', ({ fileName }) => fileName),
  column.text('Yükleyen', ({ importedByName }) => importedByName),
];

interface Props {
  companyId: string;
  onOpen(id: string): void;
  importButton: ReactNode;
}

export function StatementList({ companyId, onOpen, importButton }: Props) {
  const { text, isOn, bar } = useCashFilters();
  // The keys must agree with the filters placed in the toolbar below; 'hesap' is the key given to
  // `selectFilter`.
  const [bankAccountId, includeArchived] = [text('hesap'), isOn('arsiv')];
  const query = useApiQuery('bankStatements.list', { companyId, bankAccountId, includeArchived });
  // Also receives the account now selected, not just the company.
  const accounts = useAccountOptions(companyId, bankAccountId);
  // The second argument is the Turkish wording of the consequences: the balance entered from the
  // statement is archived too, while payments already applied are not undone.
  const archiving = useArchiving(
    'bankStatements.setStatus',
    'nakit akışından çıkar, ondan girilen bakiye de arşivlenir. Uygulanmış ödemeler geri alınmaz',
  );
  // Shared by opening a row and by its menu action, so both lead to the same place.
  const open = ({ id }: StatementSummary) => onOpen(id);
  // The archive column joins only when archived statements are included. It is appended to a copy,
  // which leaves the shared `COLUMNS` unchanged.
  return (
    <>
      <CashTable
        {...tabloDurumu(query)}
        caption="Banka ekstreleri"
        storageKey="nakit.ekstreler"
        data={query.data}
        columns={includeArchived ? [...COLUMNS, archiveColumn()] : COLUMNS}
        getRowId={idOf}
        toolbar={bar(selectFilter('hesap', 'Hesap', 'Tüm hesaplar', accounts), ARCHIVE_FILTER)}
        onRowOpen={open}
        rowActions={(statement) => [rowAction('Satırları aç', open), archiving.action(statement)]}
        emptyState={
          <EmptyState
            title="Ekstre yüklenmemiş"
            description="Bankadan indirdiğiniz hesap hareketlerini yükleyin; taksitler, çekler ve beklenen kalemlerle eşleştirilir."
            action={importButton}
          />
        }
      />
      {archiving.dialog}
    </>
  );
}
