import { Figure } from '#kit/figures/figure.tsx';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import {
  FORECAST_LINE_LABELS,
  FORECAST_TOTAL_LINES,
  type ForecastLine,
  type ForecastYear,
} from '#shared/karar/tahmin/result.ts';
import { missing } from '#shared/money/figure.ts';
import { decimalTextToMinor } from '../form/convert.ts';
import { CardSection } from '../form/fields.tsx';

/** A year of one forecast; none when the forecast doesn't reach it. */
export interface YearColumn {
  id: string;
  header: string;
  year: ForecastYear | undefined;
  /** Why a line of the year may lack: there is no tax without a rate. */
  note: string | undefined;
}

const weightOf = (line: ForecastLine) => (FORECAST_TOTAL_LINES.includes(line) ? 'font-semibold' : undefined);

const ITEM: DataColumn<ForecastLine> = {
  id: 'kalem',
  header: 'Kalem',
  accessorFn: (line) => FORECAST_LINE_LABELS[line],
  enableSorting: false,
  cell: (line) => <span className={weightOf(line)}>{FORECAST_LINE_LABELS[line]}</span>,
};

function amounts({ id, header, year, note }: YearColumn): DataColumn<ForecastLine> {
  const lines = year && { ...year.income, ...year.balance };
  const absent = missing((year && note) ?? 'Bu senaryo seçilen yılı kapsamıyor.');
  return {
    id,
    header,
    cell: (line) =>
      lines?.[line] ? (
        <MoneyCell amount={lines[line]} status="tahmini" className={weightOf(line)} />
      ) : (
        <Figure value={absent} />
      ),
    meta: {
      align: 'right',
      exportType: 'para',
      exportValue: (line) => (lines?.[line] ? decimalTextToMinor(lines[line]) : null),
    },
  };
}

interface Props {
  title: string;
  lines: readonly ForecastLine[];
  columns: readonly YearColumn[];
  storageKey: string;
  companyId: string;
}

export const YearMatrix = ({ title, lines, columns, storageKey, companyId }: Props) => (
  <CardSection className="grid-cols-1">
    <DataTable
      data={lines}
      columns={[ITEM, ...columns.map(amounts)]}
      getRowId={(line) => line}
      caption={title}
      exportTitle={`Tahmin · ${title}`}
      exportCompanyIds={[companyId]}
      storageKey={storageKey}
      maxHeight={520}
    />
  </CardSection>
);
