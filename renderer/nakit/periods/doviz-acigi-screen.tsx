/*
 * Compares payments with expected collections, month by month and separately for each currency.
 * One query, driven by the filters, supplies the totals for the cards, the rows for the table and
 * an optional note; nothing is added up here. The cells draw their amounts through a component
 * that can ask the same query again for a single row, when the user opens an amount whose sources
 * were not all sent.
 */
import { useState } from 'react';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { CashTable } from '#kit/table/cash-table.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { FxGapView } from '#shared/contracts/nakit/period-views.ts';
import { D } from '#shared/money/decimal.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { formatMoney } from '#shared/text/display.ts';
import { hasMoreSources } from '#shared/wire/capped-figures.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useOpenSource } from '../../app/links/use-links.ts';
import { currencyOfRow, Dash, figureColumn, Money, textColumn } from '../common/columns.tsx';
import { CURRENCY_FILTER, monthFilter, SPAN_FILTER, useCashFilters } from '../common/filters.tsx';

type GapRow = FxGapView['rows'][number];

/**
 * The sign gives the direction: '250' is a gap to be covered and '-250' a surplus of collections.
 * Zero is tested first and as a decimal, so '0.00' counts as no gap too.
 */
function gapMeaning(value: string): string {
  if (D(value).isZero()) return 'Fark yok';
  return D(value).isNegative() ? 'Tahsilat fazlası' : 'Karşılanacak fark';
}

/**
 * Names the row fields that can be drawn as an amount. The component below has the same name,
 * which works because types and values are separate namespaces.
 */
type Amount = 'payments' | 'collections' | 'gap';

/** Of a long list the amounts come with their first source; the others are asked for when one is opened. */
function Amount({ row, amount }: { row: GapRow; amount: Amount }) {
  const { companyId, currency, month } = row;
  const { bankId } = useCashFilters();
  const [opened, setOpened] = useState(false);
  // Asks for one month of one company and currency, so the first row of the answer is this same
  // row with more sources. The bank comes from the filter because the row doesn't carry it;
  // without it the answer could cover other banks than the table does. No request is made until
  // the amount is opened, nor when the row already has all its sources.
  const own = useApiQuery(
    'fxGap.get',
    { companyId, bankId, currency, fromMonth: month, months: 1 },
    { enabled: opened && hasMoreSources(row[amount]) },
  );
  // The row's own figure stays in place until the fuller one arrives, so the cell is never blank
  // in between.
  return (
    <Money
      value={(own.data?.rows[0] ?? row)[amount]}
      currency={currency}
      onSourcesOpened={() => setOpened(true)}
    />
  );
}

function GapCell({ row }: { row: GapRow }) {
  // A gap without a value has no sign to explain, so the line below the amount is left out.
  const { gap } = row;
  return (
    <>
      <Amount row={row} amount="gap" />
      {gap.value !== null && (
        <div data-ornament className="text-muted text-xs">
          {gapMeaning(gap.value)}
        </div>
      )}
    </>
  );
}

const COLUMNS: readonly DataColumn<GapRow>[] = [
  {
    id: 'ay',
    header: 'Ay',
    accessorFn: ({ month }) => month,
    // The cell shows the formatted month, while the accessor above keeps the raw value.
    cell: ({ month }) => formatMonth(month),
    meta: { exportType: 'ay' },
  },
  textColumn<GapRow>('para', 'Para birimi', currencyOfRow),
  {
    ...figureColumn<GapRow>('odeme', 'Ödemeler', ({ payments }) => payments, currencyOfRow),
    // Must follow the spread, or the cell from figureColumn would win. The same holds for the two
    // columns below.
    cell: (row) => <Amount row={row} amount="payments" />,
  },
  {
    ...figureColumn<GapRow>(
      'tahsilat',
      'Beklenen tahsilat',
      ({ collections, collectionEntered }) => (collectionEntered ? collections : null),
      currencyOfRow,
    ),
    // Collections that were never entered show a dash, not zero, and the accessor gives null to
    // match. A zero would claim that nothing is expected.
    cell: (row) => (row.collectionEntered ? <Amount row={row} amount="collections" /> : <Dash />),
  },
  {
    ...figureColumn<GapRow>('fark', 'Fark', ({ gap }) => gap, currencyOfRow),
    cell: (row) => <GapCell row={row} />,
  },
];

export function DovizAcigiPage() {
  const { companyId } = useNakitScope();
  const { bankId, currency, month, months, bar, bankFilter } = useCashFilters();
  const openSource = useOpenSource();
  const gaps = useApiQuery('fxGap.get', { companyId, bankId, currency, fromMonth: month, months });
  // A row id needs all three parts, since the same month can appear for several companies and
  // currencies. The cards are keyed by currency alone, as the totals have one entry for each.
  return (
    <div className="grid gap-5">
      <PageHeader
        title="Döviz Açığı"
        description="Her para biriminde banka ödemeleri ve planlı ödemeler ile beklenen tahsilatların aylık farkı. Kur kullanılmaz; çek ve senetler katılmaz."
      />
      {bar(monthFilter('Başlangıç ayı'), SPAN_FILTER, bankFilter, CURRENCY_FILTER)}
      <KpiGrid className="empty:hidden">
        {gaps.data?.totals.map(({ currency: code, payments, collections, gap }) => (
          <KpiCard
            key={code}
            title={`${code} · ${gap.value === null ? 'Fark' : gapMeaning(gap.value)}`}
            value={gap}
            currency={code}
            onOpenSource={openSource}
            subtitle={`Ödeme ${formatMoney(payments.value, code)} · tahsilat ${formatMoney(collections.value, code)}`}
          />
        ))}
      </KpiGrid>
      {gaps.data?.note && <p className="text-muted text-sm">{gaps.data.note}</p>}
      <CashTable
        {...tabloDurumu(gaps)}
        data={gaps.data?.rows}
        columns={COLUMNS}
        getRowId={(row) => `${row.month}:${row.companyId}:${row.currency}`}
        storageKey="nakit.doviz-acigi"
        caption="Aylık ödeme ve tahsilat farkı"
        emptyState={
          <EmptyState
            title="Bu aylarda ödeme ya da beklenen tahsilat yok"
            description="Ödemeler kredi ürünlerinden, tahsilatlar Günlük Finans ekranına girilen kalemlerden gelir."
            action={<Button onClick={() => openSource({ table: 'cashflow_items' })}>Tahsilatları aç</Button>}
          />
        }
      />
    </div>
  );
}
