// What came and went after an account's balance was taken: the balance doesn't know of it yet.
import type { Labeler } from '../../banka/kredi/labeler.ts';
import { fromMinor } from '../../money/minor.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { formatDateTR } from '../../text/dates.ts';
import { chequeMoney } from '../records/cheques.ts';
import type {
  EngineCashflowItem,
  EngineCheque,
  EnginePayment,
  EnginePromise,
} from '../records/engine-records.ts';
import { cashflowSource, chequeSource } from '../records/sources.ts';
import { cashflowMoney } from '../records/statuses.ts';

export interface MovedMoney {
  companyId: string;
  /** None while only the company is known. */
  bankId: string | null;
  currency: string;
  date: string;
  /** Below zero when it went out. */
  amountMinor: bigint;
  source: SourceRef;
}

interface MovedRecords {
  payments: readonly EnginePayment[];
  /** With the promissory notes. */
  cheques: readonly EngineCheque[];
  cashflowItems: readonly EngineCashflowItem[];
  promises: readonly EnginePromise[];
  /** What collected promises took off the items: their money came with the promise. */
  collectedByItem: ReadonlyMap<string, bigint>;
  /** By the ids of cheques and items: what a bank statement says, which may be another amount than was expected. */
  movedByBank: ReadonlyMap<string, bigint>;
  labeler: Labeler;
}

/** Each payment, cashed cheque, settled item and collected promise with the day on which its money moved. */
export function movedMoney({ labeler, ...records }: MovedRecords): MovedMoney[] {
  const ofCheques = new Set(
    records.cashflowItems.filter(({ linkedTable }) => linkedTable === 'cheques').map(({ id }) => id),
  );
  const moved = (
    { companyId, currency }: { companyId: string; currency: string },
    date: string | null,
    amountMinor: bigint,
    source: SourceRef,
    bankId: string | null = null,
  ): MovedMoney[] =>
    date && amountMinor
      ? [
          {
            companyId,
            currency,
            date,
            amountMinor,
            source: { ...source, amount: fromMinor(amountMinor).abs() },
            bankId,
          },
        ]
      : [];
  const byBank = (id: string) => records.movedByBank.get(id);
  const signed = (isIn: boolean, amount: bigint) => (isIn ? amount : -amount);
  return [
    ...records.payments
      .filter(({ status }) => status === 'gecerli')
      .flatMap((payment) =>
        moved(
          payment,
          payment.paidDate,
          -payment.amountMinor,
          src('kayit', payment.id, `Ödeme · ${formatDateTR(payment.paidDate)}`, {
            table: 'payments',
            date: payment.paidDate,
            amount: fromMinor(payment.amountMinor),
          }),
          payment.bankId,
        ),
      ),
    ...records.cheques
      .filter((cheque) => chequeMoney(cheque) === 'moved')
      .flatMap((cheque) =>
        moved(
          cheque,
          cheque.settledOn,
          signed(cheque.direction === 'alinan', byBank(cheque.id) ?? cheque.amountMinor),
          chequeSource(cheque),
        ),
      ),
    ...records.cashflowItems
      .filter((item) => cashflowMoney(item) === 'moved' && !ofCheques.has(item.id))
      .flatMap((item) => {
        const rest = item.amountMinor - (records.collectedByItem.get(item.id) ?? 0n);
        if (rest <= 0n) return [];
        return moved(
          item,
          item.settledOn,
          signed(item.kind === 'tahsilat', byBank(item.id) ?? rest),
          cashflowSource(item, labeler),
        );
      }),
    ...records.promises
      .filter(
        ({ stage, linkedCashflowItemId }) =>
          stage === 'tahsil_edildi' && !ofCheques.has(linkedCashflowItemId ?? ''),
      )
      .flatMap((promise) =>
        moved(
          promise,
          promise.collectedDate,
          promise.collectedMinor ?? promise.amountMinor,
          src('kayit', promise.id, `Tahsilat sözü · ${promise.counterparty}`, {
            table: 'collection_promises',
            date: promise.collectedDate ?? promise.promisedDate,
          }),
        ),
      ),
  ];
}
