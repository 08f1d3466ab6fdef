/*
 * Builds the labelled references by which figures and issues point at the stored balance, cashflow
 * item, cheque or note behind them. Each passes the record's id, table and date to src, with the
 * amount converted from minor units. The titles are functions of their own, so that an issue's
 * text can name a record as its reference does.
 */
import type { Labeler } from '../../banka/kredi/labeler.ts';
import { fromMinor } from '../../money/minor.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { isPromiseItem } from '../promises/promise-pool.ts';
import { CHEQUE_DIRECTION_LABELS, type ChequeDirection } from './cheques.ts';
import type { EngineBalance, EngineCashflowItem, EngineCheque } from './engine-records.ts';

/**
 * The amount defaults to the row's whole total; a caller may pass another one for the same row. A
 * row without a bank is labelled as cash, "Kasa".
 */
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

/**
 * The search for items entered twice splits this text into words and tests it for loan terms, so a
 * change of its wording changes what is matched there. A null or empty counterparty leaves the
 * title alone.
 */
export const cashflowTitle = ({
  title,
  counterparty,
}: Pick<EngineCashflowItem, 'title' | 'counterparty'>): string =>
  counterparty ? `${title} · ${counterparty}` : title;

/** An item that stands for a promise points at the promise. */
export function cashflowSource(item: EngineCashflowItem, labeler: Labeler): SourceRef {
  const company = labeler.company(item.companyId);
  // Both branches use these: a promise's reference carries the item's date and amount, though its
  // table is that of the promises.
  const details = { date: item.dueDate, amount: fromMinor(item.amountMinor), doubt: item.doubt };
  return isPromiseItem(item)
    ? src(
        'kayit',
        item.linkedId ?? item.id,
        `${company} · Tahsilat sözü · ${item.counterparty ?? item.title}`,
        { ...details, table: 'collection_promises' },
      )
    : src('kayit', item.id, `${company} · ${cashflowTitle(item)}`, { ...details, table: 'cashflow_items' });
}

const NOTE_LABELS: Readonly<Record<ChequeDirection, string>> = {
  alinan: 'Alacak senedi',
  yazilan: 'Borç senedi',
};

/**
 * A received note numbered 12 without a counterparty reads "Alacak senedi 12".
 */
export const chequeTitle = ({
  direction,
  chequeNo,
  counterparty,
  isNote,
}: Pick<EngineCheque, 'direction' | 'chequeNo' | 'counterparty' | 'isNote'>): string =>
  `${isNote ? NOTE_LABELS[direction] : CHEQUE_DIRECTION_LABELS[direction]} ${chequeNo}${counterparty ? ` · ${counterparty}` : ''}`;

/** The table in which the cheque or note is stored. */
export const paperTable = ({ isNote }: Pick<EngineCheque, 'isNote'>) =>
  isNote ? 'promissory_notes' : 'cheques';

/** Its label begins with the direction, by which the source finds its screen. */
export const chequeSource = (cheque: EngineCheque): SourceRef =>
  src('kayit', cheque.id, chequeTitle(cheque), {
    table: paperTable(cheque),
    date: cheque.dueDate,
    amount: fromMinor(cheque.amountMinor),
    doubt: cheque.doubt,
  });
