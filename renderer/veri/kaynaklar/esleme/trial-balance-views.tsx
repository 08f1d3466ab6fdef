/*
 * Shows trial balance figures in two views that share the warning list and the table component.
 * One lists the lines derived from a source under four totals; the other sets the source's
 * balances against those of an Excel file, account by account. Neither view loads or computes
 * figures: they receive a finished result, and the column definitions pick the fields from its
 * rows. The only state is the comparison's switch for showing equal accounts.
 */
import { useState } from 'react';
import { CheckField } from '#kit/fields/controlled-fields.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { ExcelVerification, TrialBalancePreview } from '#shared/contracts/kaynak/kesif.ts';
import type { DerivedLine } from '#shared/kaynak/sync/derive.ts';
import type { ExcelComparisonRow } from '#shared/kaynak/sync/excel-comparison.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';

const line = columnsOf<DerivedLine>();
/**
 * Defined once at module level, so the table gets the same array on every render.
 */
const LINE_COLUMNS = [
  {
    ...line.text('Hesap', ({ accountCode }) => accountCode),
    // Stands after the spread, so it replaces the cell while the rest of the text column stays.
    // Accounts that are not leaves are set in bold, which tells group totals from the accounts
    // below them.
    cell: ({ accountCode, isLeaf }: DerivedLine) => (
      <span className={isLeaf ? undefined : 'font-semibold'}>{accountCode}</span>
    ),
  },
  line.text('Hesap adı', ({ accountName }) => accountName),
  line.money('Borç', ({ debitTotalMinor }) => debitTotalMinor),
  line.money('Alacak', ({ creditTotalMinor }) => creditTotalMinor),
  line.money('Borç bakiye', ({ debitBalanceMinor }) => debitBalanceMinor),
  line.money('Alacak bakiye', ({ creditBalanceMinor }) => creditBalanceMinor),
];

const account = columnsOf<ExcelComparisonRow>();
/**
 * The status keys appear twice, once for the label and once for the tone, so a new status needs an
 * entry in both. An account found on one side only is a warning, while differing figures are a
 * danger.
 */
const COMPARISON_COLUMNS = [
  account.text('Hesap', ({ accountCode }) => accountCode),
  account.text('Hesap adı', ({ accountName }) => accountName, { givesWay: true }),
  account.status(
    { esit: 'Eşit', farkli: 'Farklı', yalniz_kaynak: 'Yalnız kaynakta', yalniz_excel: 'Yalnız Excel’de' },
    ({ status }) => status,
    'Durum',
    { esit: 'success', farkli: 'danger', yalniz_kaynak: 'warning', yalniz_excel: 'warning' },
  ),
  account.money('Kaynak bakiyesi', ({ derivedNetMinor }) => derivedNetMinor),
  account.money('Excel bakiyesi', ({ excelNetMinor }) => excelNetMinor),
  account.money('Bakiye farkı', ({ netDiffMinor }) => netDiffMinor),
  account.money('Toplam farkı', ({ totalsDiffMinor }) => totalsDiffMinor),
];

const Warnings = ({ texts }: { texts: readonly string[] }) =>
  texts.map(
    eachText((text, key) => (
      <Notice key={key} tone="warning">
        {text}
      </Notice>
    )),
  );

/**
 * Warnings stand outside the check on the lines, so a preview with no lines still shows them,
 * without cards or table. The account code serves as row id and therefore has to be unique within
 * the lines.
 */
export function PreviewView({ preview, companyId }: { preview: TrialBalancePreview; companyId: string }) {
  const { totals, stats, lines, sourceLabel, warnings } = preview;
  return (
    <>
      <Warnings texts={warnings} />
      {lines.length > 0 && (
        <>
          <KpiGrid>
            <KpiCard title="Borç toplamı" value={totals.debitTotal} />
            <KpiCard title="Alacak toplamı" value={totals.creditTotal} />
            <KpiCard title="Borç bakiyesi" value={totals.debitBalance} />
            <KpiCard title="Alacak bakiyesi" value={totals.creditBalance} />
          </KpiGrid>
          <DataTable
            caption="Mizan önizlemesi"
            data={lines}
            columns={LINE_COLUMNS}
            getRowId={({ accountCode }) => accountCode}
            exportScope={sourceLabel}
            exportCompanyIds={[companyId]}
            toolbar={
              <span className="text-muted text-xs">
                {sourceLabel} · {formatInteger(stats.countedLines)} fiş satırı ·{' '}
                {formatInteger(stats.accounts)} hesap
              </span>
            }
          />
        </>
      )}
    </>
  );
}

export function ComparisonView({
  comparison,
  companyId,
}: {
  comparison: ExcelVerification;
  companyId: string;
}) {
  // Starts off, so at first only accounts that differ or exist on one side are listed. If all are
  // equal, the table shows its empty state until this is ticked.
  const [withEqual, setWithEqual] = useState(false);
  const { fileName, rows, summary, warnings } = comparison;
  const compared = `${fileName}: ${formatInteger(summary.compared)} hesap karşılaştırıldı`;
  // The notice takes its numbers from the summary, not from the filtered rows, so the checkbox
  // never changes them. With 120 accounts compared and 117 equal it reports 3 with differences.
  // The sentence about missing totals can follow either outcome and brings its own leading space.
  return (
    <>
      <Notice tone={summary.zero ? 'info' : 'danger'}>
        {summary.zero
          ? `${compared}; fark yok.`
          : `${compared}; ${formatInteger(summary.compared - summary.equal)} hesapta fark var, bakiye farklarının toplamı ${formatMoneyMinor(summary.totalAbsDiffMinor)}.`}
        {!summary.totalsCompared &&
          ' Dosyada borç ve alacak toplamları olmadığı için yalnız bakiyeler karşılaştırıldı.'}
      </Notice>
      <Warnings texts={warnings} />
      <DataTable
        caption="Excel mizanıyla farklar"
        data={rows.filter(({ status }) => withEqual || status !== 'esit')}
        columns={COMPARISON_COLUMNS}
        getRowId={({ accountCode }) => accountCode}
        exportScope={fileName}
        exportCompanyIds={[companyId]}
        toolbar={<CheckField label="Eşit hesapları da göster" checked={withEqual} onChange={setWithEqual} />}
        emptyState={<EmptyState compact title="Farklı hesap yok" />}
      />
    </>
  );
}
