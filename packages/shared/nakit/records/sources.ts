import type { Labeler } from '../../banka/kredi/labeler.ts';
import { fromMinor } from '../../money/minor.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { isPromiseItem } from '../promises/promise-pool.ts';
import { CHEQUE_DIRECTION_LABELS } from './cheques.ts';
import type { EngineBalance, EngineCashflowItem, EngineCheque } from './engine-records.ts';

export const balanceSource = (
  row: EngineBalance,
  labeler: Labeler,
  amount = fromMinor(row.totalMinor),
): SourceRef =>
  src(
    'bakiye',
    row.id,
    `${labeler.company(row.companyId)} · ${row.bankId ? labeler.bank(row.bankId) : 'Kasa'} · ${row.currency} bakiyesi`,
    {
      table: 'account_balances',
      date: row.balanceDate,
      amount,
    },
  );

export const cashflowTitle = ({
  title,
  counterparty,
}: Pick<EngineCashflowItem, 'title' | 'counterparty'>): string =>
  counterparty ? `${title} · ${counterparty}` : title;

/** An item that stands for a promise points at the promise. */
export function cashflowSource(item: EngineCashflowItem, labeler: Labeler): SourceRef {
  const company = labeler.company(item.companyId);
  const details = { date: item.dueDate, amount: fromMinor(item.amountMinor) };
  return isPromiseItem(item)
    ? src(
        'kayit',
        item.linkedId ?? item.id,
        `${company} · Tahsilat sözü · ${item.counterparty ?? item.title}`,
        { ...details, table: 'collection_promises' },
      )
    : src('kayit', item.id, `${company} · ${cashflowTitle(item)}`, { ...details, table: 'cashflow_items' });
}

export const chequeTitle = ({
  direction,
  chequeNo,
  counterparty,
}: Pick<EngineCheque, 'direction' | 'chequeNo' | 'counterparty'>): string =>
  `${CHEQUE_DIRECTION_LABELS[direction] ?? 'Çek'} ${chequeNo}${counterparty ? ` · ${counterparty}` : ''}`;

/** Its label begins with the direction, by which the source finds its screen. */
export const chequeSource = (cheque: EngineCheque): SourceRef =>
  src('kayit', cheque.id, chequeTitle(cheque), {
    table: 'cheques',
    date: cheque.dueDate,
    amount: fromMinor(cheque.amountMinor),
  });
