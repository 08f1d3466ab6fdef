/*
 * Turns the tables and charts of a calculation result into the kit's table and chart components.
 * Each column's type decides how a cell is drawn, aligned, sorted and exported, with columnOf
 * building all of these from one definition. Cells arrive as raw values, and display text is made
 * separately from what is exported, so that formatting does not leak into exported figures. Charts
 * get their series converted to numbers first.
 */
import { ChartCard } from '#kit/charts/chart-card.tsx';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import {
  COLUMN_DECIMALS,
  type HesapChart,
  type HesapColumn,
  type HesapRow,
  type HesapTable,
} from '#shared/karar/hesap/result.ts';
import { formatDate } from '#shared/text/dates.ts';
import {
  EMPTY_VALUE,
  formatDays,
  formatInteger,
  formatNumber,
  formatPercent,
  readDecimal,
} from '#shared/text/display.ts';
import { decimalTextToMinor } from '../../form/convert.ts';
import { CardSection } from '../../form/fields.tsx';

type Cell = HesapRow[string] | undefined;
/**
 * Rows carry no id of their own, so their position in the result is attached and serves as the row
 * id.
 */
type Numbered = { position: number; cells: HesapRow };

/**
 * Null, undefined and empty text show the empty mark, while the text "0" is a value and gets
 * formatted. Types without a case, such as metin, come out as plain text.
 */
export function cellText(type: HesapColumn['type'], value: Cell): string {
  if (value === null || value === undefined || value === '') return EMPTY_VALUE;
  switch (type) {
    case 'yuzde':
      return formatPercent(value, COLUMN_DECIMALS[type]);
    case 'sayi':
    case 'oran':
      return formatNumber(value, COLUMN_DECIMALS[type]);
    case 'tamsayi':
      return formatInteger(value);
    case 'tarih':
      return formatDate(String(value));
    case 'gun':
      return formatDays(value);
    default:
      return String(value);
  }
}

function columnOf(
  { key, label, type }: HesapColumn,
  { currency, totals }: Pick<HesapTable, 'currency' | 'totals'>,
): DataColumn<Numbered> {
  // Everything but text and dates counts as a number, which sets both the alignment and the sort
  // value.
  const numeric = type !== 'metin' && type !== 'tarih';
  const exportCurrency = currency ?? 'TRY';
  // The test is for a truthy value, so an empty money cell falls through to cellText and its empty
  // mark, while the text "0" still draws as money.
  const draw = (value: Cell) =>
    type === 'para' && value ? (
      <MoneyCell amount={value} currency={exportCurrency} />
    ) : (
      <span className={value ? 'tabular-nums' : undefined}>{cellText(type, value)}</span>
    );
  // Money is exported through decimalTextToMinor, other types as the raw cell. Undefined becomes
  // null.
  const exported = (value: Cell | undefined) =>
    type === 'para' && value !== null && value !== undefined
      ? decimalTextToMinor(String(value))
      : (value ?? null);
  // Tests for the key, not its value, so a total that is present but null still gets a footer
  // showing the empty mark.
  const hasTotal = totals && key in totals;
  return {
    id: key,
    header: label,
    // Numeric cells are parsed for the accessor, since as text "10" would sort before "9".
    accessorFn: ({ cells }) => (numeric ? readDecimal(cells[key]) : cells[key]),
    cell: ({ cells }) => draw(cells[key]),
    footer: hasTotal ? draw(totals[key]) : undefined,
    meta: {
      align: numeric ? 'right' : 'left',
      exportType: type,
      exportCurrency,
      exportDecimals: COLUMN_DECIMALS[type],
      exportValue: ({ cells }) => exported(cells[key]),
      ...(hasTotal && { exportTotal: exported(totals[key]) }),
    },
  };
}

export interface ExportFrame {
  pageTitle: string;
  scopeText: string;
  companyId?: string | null;
}

/**
 * The storage key is built from the table's key, so two tables with the same key would share their
 * stored settings.
 */
export function ResultTable({ table, pageTitle, scopeText, companyId }: ExportFrame & { table: HesapTable }) {
  const { key, title, note, columns, rows } = table;
  return (
    <CardSection title={title} description={note} className="min-w-0 grid-cols-1">
      <DataTable
        caption={title}
        storageKey={`karar.hesap.${key}`}
        maxHeight={420}
        data={rows.map((cells, position) => ({ position, cells }))}
        columns={columns.map((entry) => columnOf(entry, table))}
        getRowId={({ position }) => String(position)}
        exportTitle={`${pageTitle} · ${title}`}
        exportScope={scopeText}
        exportCompanyIds={companyId ? [companyId] : undefined}
      />
    </CardSection>
  );
}

/** The values arrive as decimal text, and a chart draws only numbers. */
export function ResultChart({ chart: { key: _, data, currency, ...chart } }: { chart: HesapChart }) {
  // Replaces only the fields named by a series; others, such as the axis label, pass through
  // unchanged. "12.5" becomes 12.5, and an unreadable or absent value becomes null instead of 0,
  // which would draw a false point. The chart's own key is taken out in the signature because
  // spreading it would set React's key.
  const points = data.map((point) => ({
    ...point,
    ...Object.fromEntries(chart.series.map(({ key }) => [key, readDecimal(point[key])?.toNumber() ?? null])),
  }));
  return (
    <ChartCard
      {...chart}
      description="Grafik yalnız görseldir; değerler aşağıdaki tabloda bulunur."
      data={points}
      currency={currency ?? 'TRY'}
      height={240}
    />
  );
}
