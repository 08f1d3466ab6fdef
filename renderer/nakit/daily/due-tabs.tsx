/*
 * Shows the bank payments that fall due and, in a second tab, the reminders for late and postponed
 * ones. Both tabs read the same daily finance request, whose bank and range come from the address,
 * and each takes its own list from the answer. The row actions are passed in from above, because
 * the drawers they open are rendered outside these tabs.
 */
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { DailyFinanceView } from '#shared/contracts/nakit/daily-views.ts';
import { cardTitle, DUE_RANGES, OTHER_PAYMENTS } from '#shared/nakit/texts.ts';
import { formatDate } from '#shared/text/dates.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useOpenSource } from '../../app/links/use-links.ts';
import { Money } from '../common/columns.tsx';
import { DueTable } from '../common/due-table.tsx';
import { defaultedFilter, useCashFilters } from '../common/filters.tsx';
import type { DueActions } from './due-actions.tsx';

/**
 * Shared by the request, the range filter and the screen's report, so that a range left out of the
 * address means the same in all three.
 */
export const DEFAULT_DUE_RANGE = '30';

/**
 * Returns the filters with the answer, so a tab draws its bar from the values the request was made
 * with.
 */
export function useDailyFinance() {
  const { companyId } = useNakitScope();
  const filters = useCashFilters();
  const day = useApiQuery('dailyFinance.get', {
    companyId,
    bankId: filters.bankId,
    range: filters.text('aralik') ?? DEFAULT_DUE_RANGE,
  });
  return { day, filters };
}

/**
 * Totals stay apart by currency and are never added together. The count covers the whole window,
 * and a window without any currency says that nothing is due.
 */
function WindowCard({ card: { days, to, count, byCurrency } }: { card: DailyFinanceView['cards'][number] }) {
  return (
    <Card title={cardTitle(days)} className="gap-1">
      <div className="text-muted text-sm">
        {byCurrency.length
          ? `${count} ödeme · bugünden ${formatDate(to)} tarihine kadar`
          : 'Bu aralıkta ödeme yok.'}
      </div>
      {byCurrency.map(({ currency, figure: total }) => (
        <div key={currency} className="flex items-baseline gap-3 font-semibold">
          <span className="w-8 font-normal text-muted text-xs">{currency}</span>
          <Money value={total} currency={currency} align="left" />
        </div>
      ))}
    </Card>
  );
}

/**
 * The empty state for when there is no payment data at all; the link names the table without an
 * id, as there is no record to open yet.
 */
function NoProducts() {
  const openSource = useOpenSource();
  return (
    <EmptyState
      title="Henüz kredi ya da banka ürünü girilmemiş"
      description="Banka ödemeleri, ürünlerin vadelerinden ve taksit planlarından gelir."
      action={<Button onClick={() => openSource({ table: 'products' })}>Ürün ekle</Button>}
    />
  );
}

/**
 * An empty table can mean two things: with payment data present the chosen range is merely empty,
 * otherwise the user is led to add a product. While there is no answer the notice and the cards
 * are absent.
 */
export function DueTab({ rowActions }: { rowActions: DueActions }) {
  const { day, filters } = useDailyFinance();
  const view = day.data;
  return (
    <div className="grid gap-4">
      <div className="grid grid-cols-3 gap-4">
        {view?.cards.map((card) => (
          <WindowCard key={card.days} card={card} />
        ))}
      </div>
      <p className="text-muted text-sm">{OTHER_PAYMENTS}</p>
      {view && view.undatedCount > 0 && (
        <Notice tone="warning">
          Vadesi girilmemiş {view.undatedCount} ödeme kartlara ve tahmine katılmıyor; aralıktan tümünü seçerek
          görebilirsiniz.
        </Notice>
      )}
      <DueTable
        {...tabloDurumu(day)}
        items={view?.due}
        rowActions={rowActions}
        storageKey="nakit.odenecekler"
        caption="Banka ödemeleri"
        toolbar={filters.bar(
          defaultedFilter('aralik', 'Aralık', DUE_RANGES, DEFAULT_DUE_RANGE),
          filters.bankFilter,
        )}
        emptyState={
          view?.hasPaymentData ? <EmptyState compact title="Bu aralıkta ödeme yok" /> : <NoProducts />
        }
      />
    </div>
  );
}

/**
 * Offers the bank filter alone, but a range chosen on the other tab stays in the address and is
 * sent with the request here too.
 */
export function RemindersTab({ rowActions }: { rowActions: DueActions }) {
  const { day, filters } = useDailyFinance();
  return (
    <DueTable
      {...tabloDurumu(day)}
      items={day.data?.reminders}
      rowActions={rowActions}
      storageKey="nakit.hatirlatmalar"
      caption="Geciken ve ertelenen ödemeler"
      toolbar={filters.bar(filters.bankFilter)}
      emptyState={<EmptyState compact title="Geciken ya da ertelenen ödeme yok" />}
    />
  );
}
