/*
 * Shows how a month's payments spread over its days, as a heat calendar above a table of due
 * items. One query supplies both. Clicking a day narrows the table to it, and a button in the
 * table's toolbar brings the whole month back. The row actions and their drawers come from a
 * shared hook and have to be used together: the actions go to the table, the drawers are drawn at
 * the end of the page.
 */
import { useState } from 'react';
import { type CalendarDay, CalendarHeat } from '#kit/figures/calendar-heat.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { PaymentDensityView } from '#shared/contracts/nakit/period-views.ts';
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { ODEME_YOGUNLUGU_REPORT_CODE } from '#shared/nakit/report-codes.ts';
import { formatDate } from '#shared/text/dates.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { DueTable } from '../common/due-table.tsx';
import { CURRENCY_FILTER, monthFilter, useCashFilters } from '../common/filters.tsx';
import { useDueActions } from '../daily/due-actions.tsx';

/**
 * A day with 3 payments and the status 'kismi' keeps its date and count but gets no amount. The
 * same goes for a day without payments or without a value.
 */
function heatDay({
  date,
  count,
  tryEquivalent: { value, status },
}: PaymentDensityView['days'][number]): CalendarDay {
  // A partial sum would pass for the day's whole amount.
  return {
    date,
    count,
    amountMinor: count && value && status !== 'kismi' ? decimalToMinor(D(value)) : undefined,
  };
}

export function OdemeYogunluguPage() {
  const { companyId, reportParams } = useNakitScope();
  const { bankId, currency, month, bar, bankFilter } = useCashFilters();
  const density = useApiQuery('paymentDensity.get', { companyId, bankId, currency, month });
  // Holds the date, not the day itself, so the table follows the latest data after a reload.
  const [picked, setPicked] = useState<string | null>(null);
  const { rowActions, drawers } = useDueActions();
  const view = density.data;
  // A date that isn't among the loaded days, for example after a change of month, finds nothing,
  // and the table goes back to the whole month.
  const day = view?.days.find(({ date }) => date === picked);
  // The calendar takes its month from the answer, not from the filter, so it fits the days it
  // draws. The table falls back to all days just when no day is found: a picked day with an empty
  // list stays empty and shows the empty state. Filters that aren't set go to the report as null.
  return (
    <div className="grid gap-5">
      <PageHeader
        title="Ödeme Yoğunluğu"
        description="Bir ayın taksit ve ürün vadeleri günlere göre; tutarlar bugünün kuruyla TL karşılığıdır."
        actions={
          <RaporAlDugmesi
            code={ODEME_YOGUNLUGU_REPORT_CODE}
            params={{ ...reportParams, banka: bankId ?? null, para: currency ?? null, ay: month ?? null }}
          />
        }
      />
      {bar(monthFilter('Ay'), bankFilter, CURRENCY_FILTER)}
      {view && <CalendarHeat month={view.month} days={view.days.map(heatDay)} onDayClick={setPicked} />}
      <DueTable
        {...tabloDurumu(density)}
        items={day?.items ?? view?.days.flatMap(({ items }) => items)}
        rowActions={rowActions}
        storageKey="nakit.odeme-yogunlugu"
        caption={day ? `${formatDate(day.date)} ödemeleri` : 'Ayın ödemeleri'}
        toolbar={
          day && (
            <Button variant="outline" size="sm" onClick={() => setPicked(null)}>
              Bütün ayı göster
            </Button>
          )
        }
        emptyState={
          <EmptyState
            compact
            title="Vadesi gelen ödeme yok"
            description="Başka bir gün, ay ya da süzgeç seçin."
          />
        }
      />
      {drawers}
    </div>
  );
}
