/*
 * Shows the expected collections and planned payments of the chosen company and runs each item
 * through its states. An item is waiting, realized or cancelled; a waiting one can be realized,
 * corrected or cancelled, and a closed one can be reopened. The filters feed the list query, and
 * the row menu opens one of three things: the item form, a dialog that asks for a reason, or a
 * drawer that asks for the settlement date. The last two send their result through the same status
 * mutation.
 */
import { Card } from '#kit/fields/card.tsx';
import { todayLocal } from '#kit/fields/today.ts';
import { labelOptions } from '#kit/form/label-options.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { useOpened } from '#kit/record/opened.ts';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { usePermission } from '#kit/session/permission.ts';
import { CashTable } from '#kit/table/cash-table.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DESTRUCTIVE, idOf, namedRecord, rowAction } from '#kit/table/row-actions.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { isPastDue } from '#shared/banka/kredi/product.ts';
import type { CashflowItem, ListedCashflowItem } from '#shared/contracts/nakit/cashflow-items.ts';
import { cashflowTitle } from '#shared/nakit/records/sources.ts';
import {
  CASHFLOW_KINDS,
  CASHFLOW_SOURCE_LABELS,
  CASHFLOW_STATUS_LABELS,
  CASHFLOW_STATUSES,
  type CashflowStatus,
  isCollected,
  isOpenCashflowItem,
  PROBABILITY_LABELS,
} from '#shared/nakit/records/statuses.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { AddButton } from '../common/add-button.tsx';
import { badgeColumn, dateColumn, minorColumn, textColumn } from '../common/columns.tsx';
import { defaultedFilter, selectFilter, useCashFilters } from '../common/filters.tsx';
import { SettleDrawer } from '../common/settle-drawer.tsx';
import { CashflowItemForm, ITEM_NOUNS, type ItemDraft } from './item-form.tsx';

/**
 * The Record type requires a tone for each status, so a status added to the shared type won't
 * compile until it has one here.
 */
const TONES: Readonly<Record<CashflowStatus, Tone>> = {
  bekliyor: 'info',
  gerceklesti: 'success',
  iptal: 'neutral',
};

/**
 * Shows what the form asks for each kind: the source of a payment, the probability of a
 * collection.
 */
const kindText = ({ kind, source, probability }: CashflowItem) =>
  kind === 'odeme' ? CASHFLOW_SOURCE_LABELS[source] : `${PROBABILITY_LABELS[probability]} tahsilat`;

/**
 * Holds no status column, so that the list can be used for plain items too. The card appends
 * STATUS_COLUMN, which is typed for listed items.
 */
export const ITEM_COLUMNS: readonly DataColumn<CashflowItem>[] = [
  dateColumn('vade', 'Vade', ({ dueDate }) => dueDate),
  textColumn<CashflowItem>('kalem', 'Kalem', cashflowTitle, { wrap: true }),
  textColumn('tur', 'Tür', kindText),
  minorColumn('tutar', 'Tutar', ({ amountMinor }) => amountMinor),
  textColumn('not', 'Not', ({ note }) => note),
];

const STATUS_COLUMN = badgeColumn<ListedCashflowItem>('Durum', (item) => {
  const { status, amountMinor, collectedMinor, currency } = item;
  // Comes first, so a collected item shows this label whatever its status or due date.
  if (isCollected(item)) return { label: 'Sözle tahsil edildi', tone: 'success' };
  // Today is read for each cell rather than once at load, so an item turns late when the day
  // changes and the table is drawn again. A closed item is never late.
  const isLate = isOpenCashflowItem(item) && isPastDue(item.dueDate, todayLocal());
  const tone = isLate ? 'warning' : TONES[status];
  // With 100000 minor units expected and 40000 collected, the label shows the remaining 60000. It
  // takes the place of the overdue label, so a late item with a part collected shows its lateness
  // by the warning tone alone. Null or 0 collected falls through to the ordinary label.
  if (isOpenCashflowItem(item) && collectedMinor)
    return { label: `Kalan ${formatMoneyMinor(amountMinor - collectedMinor, currency)}`, tone };
  return { label: isLate ? 'Vadesi geçti' : CASHFLOW_STATUS_LABELS[status], tone };
});

const FILTERS = [
  selectFilter('kalemTuru', 'Tür', 'Tahsilat ve ödeme', labelOptions(ITEM_NOUNS)),
  defaultedFilter(
    'kalemDurumu',
    'Durum',
    [...labelOptions(CASHFLOW_STATUS_LABELS), { value: 'tumu', label: 'Tüm durumlar' }],
    'bekliyor',
  ),
];

/** The expected collections and planned payments, with all that can be done to them. */
export function CashflowItemsCard() {
  const { companyId } = useNakitScope();
  const { text, bar } = useCashFilters();
  const { reasonFor } = usePermission();
  // The choice 'tumu' is not a status, so find returns undefined and the query gets no status
  // limit. With no choice at all the fallback is 'bekliyor', which must match the default in
  // FILTERS. An unset kind likewise becomes undefined.
  const items = useApiQuery('cashflowItems.list', {
    companyId,
    kind: CASHFLOW_KINDS.find((kind) => kind === text('kalemTuru')),
    status: CASHFLOW_STATUSES.find((status) => status === (text('kalemDurumu') ?? 'bekliyor')),
  });
  // Serves adding and correcting. The add buttons pass just a company and a kind, while the row
  // menu passes the whole item, whose id makes the form update it.
  const form = useOpened<ItemDraft>();
  const setStatus = useApiMutation('cashflowItems.setStatus');
  // True for realized and cancelled items alike, so both offer reopening as their one action. The
  // dialog's texts and the status sent use this same test.
  const reopens = (item: CashflowItem) => !isOpenCashflowItem(item);
  const change = useReasonAction<CashflowItem>({
    title: (item) => (reopens(item) ? 'Kalemi yeniden aç' : 'Kalemi iptal et'),
    description: (item) =>
      `${item.title} ${reopens(item) ? 'yeniden tahmine ve plana girer' : 'tahminden ve plandan çıkar'}.`,
    confirmLabel: (item) => (reopens(item) ? 'Yeniden aç' : 'İptal et'),
    destructive: (item) => !reopens(item),
    success: 'Kalemin durumu güncellendi.',
    // The settlement date is cleared in both directions, so a realized item that is reopened
    // doesn't keep its old date while waiting.
    run: (item, reason) =>
      setStatus.mutateAsync({
        ...namedRecord(item),
        status: reopens(item) ? 'bekliyor' : 'iptal',
        settledOn: null,
        reason,
      }),
  });
  // Realizing has its own drawer because it needs a settlement date, not a reason. It sends
  // 'gerceklesti' with the date chosen there.
  const realizing = useOpened<CashflowItem>();
  // Guards every row action. Cancelling needs more: when edit raises no objection, the delete
  // permission is checked too, and its result is used instead.
  const edit = reasonFor('edit', 'nakit');
  return (
    <Card
      title="Beklenen tahsilatlar ve planlı ödemeler"
      description="Kredi ve çek dışındaki nakit hareketleri: müşteri tahsilatları, maaş, vergi, tedarikçi ödemeleri."
      actions={CASHFLOW_KINDS.map((kind) => (
        <AddButton
          key={kind}
          size="sm"
          label={`${ITEM_NOUNS[kind]} ekle`}
          onAdd={(id) => form.show({ companyId: id, kind })}
        />
      ))}
    >
      <CashTable
        {...tabloDurumu(items)}
        data={items.data}
        columns={[...ITEM_COLUMNS, STATUS_COLUMN]}
        getRowId={idOf}
        storageKey="nakit.kalemler"
        caption="Tahsilat ve ödeme kalemleri"
        toolbar={bar(...FILTERS)}
        rowActions={(item) =>
          reopens(item)
            ? [rowAction('Yeniden aç', change.ask, edit)]
            : [
                rowAction('Gerçekleşti', realizing.show, edit),
                rowAction<CashflowItem>('Düzelt', form.show, edit),
                rowAction('İptal et', change.ask, edit ?? reasonFor('delete'), DESTRUCTIVE),
              ]
        }
        emptyState={
          <EmptyState
            compact
            title="Bu süzgeçlerle kalem yok"
            description="Yukarıdaki düğmelerle tahsilat ya da ödeme ekleyin."
          />
        }
      />
      {form.draw((draft, frame) => (
        <CashflowItemForm draft={draft} {...frame} />
      ))}
      {change.dialog}
      {realizing.draw((item, frame) => (
        <SettleDrawer
          {...frame}
          title="Gerçekleşti"
          record={cashflowTitle(item)}
          settle={(settledOn) =>
            setStatus.mutateAsync({ ...namedRecord(item), status: 'gerceklesti', settledOn })
          }
        />
      ))}
    </Card>
  );
}
