import { ChartCard } from '#kit/charts/chart-card.tsx';
import type { BookSummaryDto } from '#shared/contracts/analiz/defter-ozeti.ts';
import { formatMonth } from '#shared/text/dates.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';

const drawn = ({ value }: FigureDto) => (value === null ? null : Number(value));

/** "Mart 2025" gives "Mar": twelve months stand side by side. */
const shortMonth = (month: string) => formatMonth(month).slice(0, 3);

export function MonthlyChart({ monthly, kind }: Pick<BookSummaryDto, 'monthly' | 'kind'>) {
  const freelance = kind === 'serbest_meslek';
  return (
    <ChartCard
      title="Aylık hasılat ve gider"
      description={
        freelance
          ? 'Tahsil edilen hasılat ve giderler; kaydı olmayan ay boş kalır.'
          : 'Satışlar ve diğer hasılat ile alışlar ve giderler; kaydı olmayan ay boş kalır.'
      }
      emptyText="Aylık seri için defter kaydı gerekir; dönem özeti toplamları aylara bölünmez."
      type="bar"
      xKey="month"
      valueFormat="money"
      data={monthly.map(({ month, income, expense }) => ({
        month: shortMonth(month),
        income: drawn(income),
        expense: drawn(expense),
      }))}
      series={[
        { key: 'income', label: freelance ? 'Tahsil edilen hasılat' : 'Hasılat' },
        { key: 'expense', label: 'Gider ve alış', color: '--zv-warning' },
      ]}
    />
  );
}
