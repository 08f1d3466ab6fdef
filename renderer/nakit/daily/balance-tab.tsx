/*
 * Shows the forecast to the end of the horizon, the latest account balances with their data
 * issues, and the collections that enter the forecast. These come from one daily finance answer,
 * so they describe the same state; the card of cashflow items below gets no data from here. Until
 * the answer is there, the forecast card is left out, while the tables are drawn with the state of
 * the request.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { Button } from '#kit/primitives/button.tsx';
import { CashTable } from '#kit/table/cash-table.tsx';
import { idOf } from '#kit/table/row-actions.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { ForecastView } from '#shared/contracts/nakit/daily-views.ts';
import { forecastSentence } from '#shared/nakit/texts.ts';
import { formatDate } from '#shared/text/dates.ts';
import { BILGI_BEKLENIYOR } from '#shared/text/display.ts';
import { ACCOUNT_COLUMNS } from '../balances/columns.tsx';
import { AmountRow, AmountTable, plainHeaders } from '../common/amount-table.tsx';
import { Money } from '../common/columns.tsx';
import { IssueList } from '../common/issue-list.tsx';
import { CashflowItemsCard, ITEM_COLUMNS } from '../items/items-card.tsx';
import { useDailyFinance } from './due-tabs.tsx';

/**
 * The order must match FIELDS: the headers are plain texts and nothing else ties a header to its
 * column.
 */
const HEADERS = plainHeaders('Serbest bakiye', 'Beklenen tahsilat', 'Ödemeler', '30 gün sonu');
/**
 * These keys pick the cells from a projection, one under each header.
 */
const FIELDS = ['balance', 'collections', 'payments', 'projected'] as const;

/**
 * Draws one row per currency. Without any currency there is nothing to project, so a request to
 * enter balances takes the table's place. The row in lira appears only if some currency is not
 * TRY: TRY alone gives one row, TRY and USD give three.
 */
function ForecastCard({
  forecast: { byCurrency, tryEquivalent, horizonEnd, notes },
}: {
  forecast: ForecastView;
}) {
  // Serves the currency rows and the lira row alike, since both hold the fields named in FIELDS;
  // the currency is passed separately because the equivalent is shown in TRY.
  const cells = (projection: ForecastView['tryEquivalent'], currency: string) =>
    FIELDS.map((field) => <Money key={field} value={projection[field]} currency={currency} />);
  return (
    <Card
      title="30 gün sonu tahmini"
      description={`Bugünden ${formatDate(horizonEnd)} tarihine kadar; bütün bankalar birlikte.`}
    >
      {byCurrency.length === 0 ? (
        <EmptyState
          compact
          title={BILGI_BEKLENIYOR}
          description="Tahmin için önce hesaplarınızın bakiyesini girin."
        />
      ) : (
        <>
          <AmountTable caption="30 gün sonu tahmini" corner="Para birimi" headers={HEADERS}>
            {byCurrency.map((entry) => (
              <AmountRow key={entry.currency} label={entry.currency} cells={cells(entry, entry.currency)} />
            ))}
            {byCurrency.some(({ currency }) => currency !== 'TRY') && (
              <AmountRow label="TL karşılığı" cells={cells(tryEquivalent, 'TRY')} strong divider />
            )}
          </AmountTable>
          <BulletList items={byCurrency.map(forecastSentence)} emptyText="" />
          <Ayrinti baslik="Tahminin varsayımları">
            <BulletList items={notes} emptyText="" />
          </Ayrinti>
        </>
      )}
    </Card>
  );
}

export function BalanceTab() {
  // Only the answer is taken, not the filters: this tab draws no filter bar, though the request is
  // built from the same address values as on the due tabs.
  const { day } = useDailyFinance();
  // Undefined until there is an answer, hence the optional reads below and the empty list for the
  // issues.
  const view = day.data;
  return (
    <div className="grid gap-4">
      {view && <ForecastCard forecast={view.forecast} />}
      <Card
        title="Bakiyeler"
        description="Her hesabın son bakiyesi."
        actions={
          <Button variant="outline" size="sm" onClick={() => openScreen('/nakit/bakiye-ve-bloke')}>
            Bakiye ve Bloke
          </Button>
        }
      >
        <CashTable
          {...tabloDurumu(day)}
          data={view?.balances}
          columns={ACCOUNT_COLUMNS}
          getRowId={idOf}
          storageKey="nakit.gunluk-bakiyeler"
          caption="Son bakiyeler"
          emptyState={<EmptyState compact title="Bakiye girilmemiş" />}
        />
        <IssueList issues={view?.balanceIssues ?? []} />
      </Card>
      <Card
        title="Tahmine giren tahsilatlar"
        description="Önümüzdeki 30 günün beklenen tahsilatları ve tahsilat sözleri. Söze bağlanan tutar kalemden düşülür."
      >
        <CashTable
          {...tabloDurumu(day)}
          data={view?.collections}
          columns={ITEM_COLUMNS}
          getRowId={idOf}
          storageKey="nakit.gunluk-tahsilatlar"
          caption="30 günün tahsilatları"
          emptyState={<EmptyState compact title="Önümüzdeki 30 günde beklenen tahsilat yok" />}
        />
      </Card>
      <CashflowItemsCard />
    </div>
  );
}
