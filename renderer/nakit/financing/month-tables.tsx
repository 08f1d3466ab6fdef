/*
 * Draws two month tables from the financing view: the estimate matrix, grouped by company, and the
 * series of manual commissions. Both show a dash where nothing contributed, and both keep their
 * cells in the order of the month headers. An estimate cell is a button that reports its company,
 * currency and month to the caller, which opens the entries behind it; totals and manual amounts
 * are plain text.
 */
import { Notice } from '#kit/form/notice.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import type { FinancingView } from '#shared/contracts/nakit/period-views.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { formatMoney } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { AmountRow, AmountTable, plainHeaders } from '../common/amount-table.tsx';
import { Dash, Money } from '../common/columns.tsx';

/** The estimates of one company, currency and month. */
export interface MatrixCell {
  companyId: string;
  currency: string;
  month: string;
}

/**
 * Empty means no cell at all, or a known value with no source behind it. A null value is not empty
 * even without sources, so an amount that could not be determined is not passed off as a dash. A
 * value of 0 that has sources also stays visible.
 */
const isEmpty = (cell: FigureDto | undefined) => !cell || (cell.value !== null && cell.sources.length === 0);

/**
 * For cells that cannot be opened. The extra `cell &&` narrows the type, since `isEmpty` returns a
 * plain boolean.
 */
const moneyOrDash = (cell: FigureDto | undefined, currency: string) =>
  cell && !isEmpty(cell) ? <Money value={cell} currency={currency} /> : <Dash />;

const monthHeaders = (months: readonly string[]) =>
  months.map((month) => ({ key: month, label: formatMonth(month) }));

interface GroupProps {
  group: FinancingView['matrix']['groups'][number];
  months: readonly string[];
  onOpen(cell: MatrixCell): void;
}

/**
 * One company's block: a heading, a row for each currency with content, and the total in TRY.
 */
function GroupRows({ group: { companyId, rows, totalTry }, months, onOpen }: GroupProps) {
  const { companyName } = useNakitScope();
  // An empty cell gets no button, as there would be no entries to open. The label for screen
  // readers names month and currency, because the amount alone would not tell the buttons apart.
  const cell = (currency: string, month: string, amount: FigureDto | undefined) =>
    isEmpty(amount) ? (
      <Dash />
    ) : (
      <button
        type="button"
        className="text-accent hover:underline"
        aria-label={`${formatMonth(month)} ${currency} tutarının kaynak kalemlerini aç`}
        onClick={() => onOpen({ companyId, currency, month })}
      >
        {formatMoney(amount?.value, currency)}
      </button>
    );
  // The heading spans the label column as well as the months: 3 months need a `colSpan` of 4. A
  // currency is dropped when all its months are empty. `values` and `totalTry` are matched to the
  // headers by position, so they must run in the same order as `months`.
  return (
    <>
      <tr>
        <th
          scope="rowgroup"
          colSpan={months.length + 1}
          className="bg-sunken px-3 py-1.5 text-left font-medium"
        >
          {companyName(companyId)}
        </th>
      </tr>
      {rows
        .filter(({ values }) => !values.every(isEmpty))
        .map(({ currency, values }) => (
          <AmountRow
            key={currency}
            label={currency}
            indent
            cells={months.map((month, column) => cell(currency, month, values[column]))}
          />
        ))}
      <AmountRow
        label="Toplam TL karşılığı"
        strong
        cells={totalTry.map((total) => moneyOrDash(total, 'TRY'))}
      />
    </>
  );
}

export function EstimateMatrix({
  view: { months, matrix },
  onOpen,
}: {
  view: FinancingView;
  onOpen(cell: MatrixCell): void;
}) {
  // The grand total appears from two companies on; with one it would repeat that company's own
  // total.
  return (
    <AmountTable caption="Aylık faiz ve komisyon tahmini" corner="Para birimi" headers={monthHeaders(months)}>
      {matrix.groups.map((group) => (
        <GroupRows key={group.companyId} {...{ group, months, onOpen }} />
      ))}
      {matrix.groups.length > 1 && (
        <AmountRow
          label="Genel toplam"
          strong
          divider
          cells={matrix.totalTry.map((total) => moneyOrDash(total, 'TRY'))}
        />
      )}
    </AmountTable>
  );
}

/**
 * Besides the chosen months it shows what lies before and after them, so the total at the end can
 * be traced across the row.
 */
export function ManualSeries({ view: { months, manual } }: { view: FinancingView }) {
  // Here the months are looked up by key, not by position, and a missing one becomes a dash. The
  // order must follow the headers: 3 months give 1 + 3 + 1 + 1 = 6 cells.
  const cells = (
    { before, months: within, after, total }: FinancingView['manual']['tryEquivalent'],
    currency: string,
  ) =>
    [before, ...months.map((month) => within[month]), after, total].map((amount) =>
      moneyOrDash(amount, currency),
    );
  // Without a currency series nothing is drawn, not even an empty table.
  if (!manual.byCurrency.length) return null;
  return (
    <>
      {manual.error && <Notice tone="warning">{manual.error}</Notice>}
      <AmountTable
        caption="Aylık manuel komisyonlar"
        corner="Para birimi"
        headers={[
          ...plainHeaders('Önceki aylar'),
          ...monthHeaders(months),
          ...plainHeaders('Sonraki aylar', 'Toplam'),
        ]}
      >
        {manual.byCurrency.map((series) => (
          <AmountRow
            key={series.currency}
            label={`${series.currency} · ${series.banks} banka`}
            cells={cells(series, series.currency)}
          />
        ))}
        <AmountRow label="TL karşılığı" strong divider cells={cells(manual.tryEquivalent, 'TRY')} />
      </AmountTable>
    </>
  );
}
