/*
 * Renders two cards from figures that arrive ready made: debt service with its monthly schedule,
 * and the quality of cash flow. Nothing is calculated here; the code chooses order, labels and
 * formats, and which parts appear. In the schedule a figure takes two paths, one to the cell on
 * screen and one through the export helpers to the file.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { DebtAndCashView } from '#shared/contracts/oran/analiz-gelismis.ts';
import { DEBT_MONTH_AMOUNTS } from '#shared/oran/advanced/debt-schedule.ts';
import { formatDate, formatMonth } from '#shared/text/dates.ts';
import { useOpenSource } from '../../../app/links/use-links.ts';
import { moneyExport, numberExport } from '../../frame/export-cells.ts';
import { useExportScope } from '../../frame/export-scope.ts';
import { FigureRows } from '../../frame/figure-table.tsx';
import { RatioCardView } from '../../oranlar/ratio-card.tsx';

type DebtService = DebtAndCashView['debtService'];
type Month = DebtService['months'][number];

/**
 * The opener comes in as an argument because this function runs outside the component's own hook
 * calls. The columns in the middle are built from DEBT_MONTH_AMOUNTS, pairs of a key of Month and
 * a header, so a further pair there brings its column, its cell and its export along.
 */
const monthColumns = (onOpenSource: ReturnType<typeof useOpenSource>): DataColumn<Month>[] => [
  {
    id: 'ay',
    header: 'Ay',
    // Hands the table the raw month, which also serves as the row's id; only the cell formats it.
    accessorFn: ({ month }) => month,
    cell: ({ month }) => formatMonth(month),
    meta: { exportType: 'ay' },
  },
  {
    id: 'adet',
    header: 'Taksit',
    accessorFn: ({ count }) => count,
    meta: { align: 'right', givesWay: true },
  },
  ...DEBT_MONTH_AMOUNTS.map(
    ([key, header]): DataColumn<Month> => ({
      id: key,
      header,
      // The cell links to the figure's source, while the file gets the amount in kuruş: 1250.50 is
      // exported as 125050. A value that can't be read as a number leaves as null with the status
      // "eksik".
      cell: (row) => <Figure value={row[key]} onOpenSource={onOpenSource} />,
      meta: { align: 'right', exportType: 'para', exportValue: (row) => moneyExport(row[key]) },
    }),
  ),
  {
    id: 'karsilama',
    header: 'Birikimli karşılama',
    cell: ({ cumulativeCoverage }) => <Figure value={cumulativeCoverage} />,
    meta: {
      align: 'right',
      exportType: 'oran',
      // Coverage is a multiple and not an amount, so it goes out unscaled: 1.25 stays 1.25, where
      // moneyExport would make it 125.
      exportValue: ({ cumulativeCoverage }) => numberExport(cumulativeCoverage),
    },
  },
];

/**
 * The ratio card and the indicators are shown even if available is false; only the schedule and
 * its notes depend on that flag. Excluded installments are announced outside that condition,
 * because they are missing from the total whether or not the table is there.
 */
export function DebtServiceCard({ data, runId }: { data: DebtService; runId: string }) {
  const { available, reason, windowStart, windowEnd, months, excluded, notes } = data;
  const openSource = useOpenSource();
  // Spread into the table below, it gives the file the company, the period and the run's id. The
  // period is that of the run in the ShownRun context, if there is one, and otherwise that of the
  // top bar.
  const scope = useExportScope();
  return (
    <Card
      title="Borç servisi"
      description={`${formatDate(windowStart)} – ${formatDate(windowEnd)} arasında vadesi gelen kredi taksitleri, dönemin FAVÖK’üyle karşılaştırılır.`}
    >
      {reason && <Notice>{reason}</Notice>}
      <div className="grid items-start gap-4 lg:grid-cols-2">
        <RatioCardView card={data.dscr} runId={runId} />
        <FigureRows
          caption="Borç servisi göstergeleri"
          rows={[
            { label: `Borç servisi (${data.windowMonths} ay)`, value: data.windowTotal },
            { label: 'FAVÖK', value: data.ebitda },
            { label: 'Faiz karşılama', value: data.interestCoverage },
            { label: 'Net finansal borç / FAVÖK', value: data.netDebtToEbitda },
            { label: 'Finansman gideri / net satışlar', value: data.financeToSales },
          ]}
        />
      </div>
      {excluded.length > 0 && (
        <Notice
          tone="warning"
          collapsible
          summary={`${excluded.length} taksit, kuru bulunmadığı için toplama katılamadı.`}
        >
          <BulletList items={excluded} emptyText="" />
        </Notice>
      )}
      {available && (
        <>
          <DataTable
            caption="Borç servisi takvimi"
            storageKey="analiz.borc-servisi"
            data={months}
            columns={monthColumns(openSource)}
            getRowId={({ month }) => month}
            {...scope}
          />
          <p className="text-muted text-sm">{notes.join(' ')}</p>
        </>
      )}
    </Card>
  );
}

/**
 * Headline figures come first, then warnings, details and comments. Formats are fixed here for
 * each figure, as the labels are. An empty list of warnings leaves no trace, whereas an empty list
 * of comments is stated in words.
 */
export function CashQualityCard({ data }: { data: DebtAndCashView['cashQuality'] }) {
  return (
    <Card
      title="Nakit akışı kalitesi"
      description="Kârın nakde dönüşüp dönüşmediği; nakit değerleri dolaylı yöntemle türetildiği için tahminidir."
    >
      <KpiGrid className="grid-cols-2 2xl:grid-cols-4">
        <KpiCard title="Faaliyet nakit akışı" value={data.operatingCashflow} format="money" />
        <KpiCard
          title="Kâr kalitesi (nakit / kâr)"
          value={data.cashToProfit}
          format="ratio"
          subtitle="28 orandan"
        />
        <KpiCard
          title="Tahakkuk oranı"
          value={data.accrualRatio}
          format="percent"
          subtitle="(net kâr − faaliyet nakdi) / aktif"
        />
        <KpiCard
          title="Serbest nakit akışı"
          value={data.freeCashflow}
          format="money"
          subtitle="faaliyet + yatırım nakdi"
        />
      </KpiGrid>
      {data.warnings.map(
        eachText((text, key) => (
          <Notice key={key} tone="warning">
            {text}
          </Notice>
        )),
      )}
      <FigureRows
        caption="Nakit akışı kalitesi ayrıntısı"
        rows={[
          { label: 'Dönem net kârı', value: data.netProfit, format: 'money' },
          { label: 'Serbest nakit akışı / finansal borç', value: data.fcfToFinancialDebt, format: 'ratio' },
          { label: 'Faaliyet nakit akışı / toplam borç', value: data.ocfToDebt, format: 'ratio' },
        ]}
      />
      <BulletList items={data.comments} emptyText="Yorum yok." />
    </Card>
  );
}
