import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import type { BookView } from '#shared/contracts/analiz/defter.ts';
import type { BookSummaryDto } from '#shared/contracts/analiz/defter-ozeti.ts';
import { formatInteger } from '#shared/text/display.ts';
import { FreelanceTables, IsletmeTables } from './book-tables.tsx';
import { ExpenseBreakdown } from './expense-breakdown.tsx';
import { MonthlyChart } from './monthly-chart.tsx';
import { TaxBoxes } from './tax-boxes.tsx';

interface Props {
  view: BookView;
  summary: BookSummaryDto;
}

export function OzetGorunumu({ view, summary }: Props) {
  const { warnings, kind, monthly, expenseBreakdown, indicators } = summary;
  return (
    <div data-defter-ozeti={kind} className="grid gap-4">
      <Notice>
        <strong>{view.sentence}</strong> {view.statement} {view.profitRule}
      </Notice>
      {warnings.length > 0 && (
        <Notice tone="warning">
          <BulletList items={warnings} emptyText="" />
        </Notice>
      )}
      <KeyFigures summary={summary} />
      {summary.kind === 'isletme' ? (
        <IsletmeTables summary={summary} />
      ) : (
        <FreelanceTables summary={summary} />
      )}
      <div className="grid gap-4 xl:grid-cols-2">
        <MonthlyChart monthly={monthly} kind={kind} />
        <ExpenseBreakdown slices={expenseBreakdown} />
      </div>
      <TaxBoxes summary={summary} />
      <Indicators indicators={indicators} />
      <p className="text-muted text-xs">
        Defter kayıtları yevmiye kaydı değildir; bu ekranda önerilen muhasebe kaydı bulunmaz. Dayanak:{' '}
        {view.basis}.
      </p>
    </div>
  );
}

function KeyFigures({ summary }: { summary: BookSummaryDto }) {
  const { spanLabel, entryCount, profit, vat, withholding } = summary;
  const subtitle = `${spanLabel} · ${formatInteger(entryCount)} kayıt`;
  return (
    <div className="grid gap-3 sm:grid-cols-2 xl:grid-cols-4">
      {summary.kind === 'isletme' ? (
        <>
          <KpiCard title="Hasılat" value={summary.revenue} subtitle={subtitle} />
          <KpiCard title="Dönem kârı / zararı" value={profit} subtitle="Gelir tarafı − gider tarafı" />
        </>
      ) : (
        <>
          <KpiCard title="Tahsil edilen hasılat" value={summary.collectedIncome} subtitle={subtitle} />
          <KpiCard
            title="Serbest meslek kazancı"
            value={profit}
            subtitle="Tahsil edilen hasılat − giderler"
          />
        </>
      )}
      <KpiCard title="Ödenecek KDV" value={vat.payable} subtitle="Hesaplanan − tevkifat − indirilecek" />
      <KpiCard title="Kesilen stopaj" value={withholding.onIncome} subtitle="Vergiden mahsup edilir" />
    </div>
  );
}

function Indicators({ indicators }: Pick<BookSummaryDto, 'indicators'>) {
  return (
    <Card
      title="Göstergeler"
      description="Sektör ortalaması bağlanmadığı için bant yoktur; yalnız değer ve formül gösterilir."
    >
      <div className="grid gap-3 sm:grid-cols-2 xl:grid-cols-3">
        {indicators.map(({ code, name, value, formula }) => (
          <KpiCard key={code} title={name} value={value} subtitle={formula} />
        ))}
      </div>
    </Card>
  );
}
