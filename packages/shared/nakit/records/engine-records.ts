// The records on which the cash engines work: stored rows with their kuruş as big integers.

import type { CollateralType, RenewalStatus } from '../../banka/kayit/vocabulary.ts';
import type { Stored } from '../../banka/kredi/records.ts';
import type { Doubted } from '../../data/repeated.ts';
import { payDayOf } from '../../dates/due-day.ts';
import type { PaidWithItem, PromiseStage } from '../../musteri/promises.ts';
import type { SenetDurumu, SenetYonu } from '../../musteri/senet/notes.ts';
import type { ChequeDirection, ChequeStatus } from './cheques.ts';
import type {
  BalanceOrigin,
  CashflowKind,
  CashflowSource,
  CashflowStatus,
  PaymentStatus,
  Probability,
} from './statuses.ts';

interface Owned {
  id: string;
  companyId: string;
}

/** Of a day's balance and of what was paid on that day, the moments tell which was written first. */
interface Written {
  updatedAt: string;
}

export interface EnginePayment extends Owned, Written {
  bankId: string;
  productId: string;
  installmentId: string | null;
  /** The day on which the instalment was due. */
  dueDate?: string | undefined;
  paidDate: string;
  amountMinor: bigint;
  currency: string;
  reversedAt: string | null;
  status: PaymentStatus;
}

export const toEnginePayment = (row: Stored<EnginePayment>): EnginePayment => ({
  ...row,
  amountMinor: BigInt(row.amountMinor),
  status: row.status === 'iptal' ? 'iptal' : 'gecerli',
});

export interface EngineBalance extends Owned, Written {
  /** None for cash on hand. */
  bankId: string | null;
  bankAccountId: string | null;
  balanceDate: string;
  /** Of a statement's balance: the later day until which nothing else seems to have moved. */
  heldUntil?: string | undefined;
  /** Of a statement's balance: the first day that the statement shows. */
  shownFrom?: string | undefined;
  /** What was on the account before that day. */
  openedWithMinor?: bigint | undefined;
  currency: string;
  totalMinor: bigint;
  blockedMinor: bigint;
  source: BalanceOrigin;
  version: number;
  /** The first day on which the account was closed: nothing moves on it any more. Empty where the day isn't known. */
  closedFrom: string | null;
  accountType: string | null;
  accountLabel?: string | null;
}

export const toEngineBalance = (row: Stored<EngineBalance>): EngineBalance => ({
  ...row,
  totalMinor: BigInt(row.totalMinor),
  blockedMinor: BigInt(row.blockedMinor),
});

export interface EngineCashflowItem extends Owned, Written, Doubted {
  kind: CashflowKind;
  source: CashflowSource;
  title: string;
  counterparty: string | null;
  dueDate: string;
  amountMinor: bigint;
  currency: string;
  probability: Probability;
  status: CashflowStatus;
  settledOn: string | null;
  linkedTable: string | null;
  linkedId: string | null;
  /** Of an item that stands for a promise: the expected collection from which it takes its amount. */
  promiseLinkedItemId?: string | null;
  comparedAs?: string;
  /**
   * On which the money is counted: a collection comes on the working day after a weekend or holiday, or when a sister company
   * pays what it owes late. A payment that was planned for such a day may leave before it, as wages do.
   */
  payDay: string;
  /** Of a view of several companies: one of them pays it to another. */
  isWithinGroup?: true;
  /** As well, and the money of both is known: what both have stays the same. */
  staysInGroup?: true;
  /** That of the stored record. */
  version?: number;
  /** When it was first written: one that is older than its money was planned. */
  createdAt?: string;
}

export type StoredCashflowItem = Omit<Stored<EngineCashflowItem>, 'payDay'>;

export const toEngineCashflowItem = (row: StoredCashflowItem): EngineCashflowItem => ({
  ...row,
  payDay: row.kind === 'tahsilat' ? payDayOf(row.dueDate) : row.dueDate,
  amountMinor: BigInt(row.amountMinor),
});

export interface EngineCheque extends Owned, Written, Doubted {
  direction: ChequeDirection;
  chequeNo: string;
  bankName: string;
  counterparty: string | null;
  issueDate: string | null;
  dueDate: string;
  amountMinor: bigint;
  currency: string;
  status: ChequeStatus;
  settledOn: string | null;
  /** A promissory note, which is cashed on its day as a cheque is. */
  isNote?: true;
  /** Passed on and not honoured: the company owes it, and has planned no payment. */
  owedToHolder?: true;
  /** Passed on and not honoured at first: what came of it in the end isn't the company's. */
  collectedByHolder?: true;
  /** Discounted and not honoured: the bank takes back what it paid, or has done so. */
  owedToBank?: true;
  /** Its money came on one day, and the bank took it back on another, from the account that a statement shows: it wasn't honoured. */
  takenBack?: { cameOn: string; on: string; fromAccountId?: string };
  /** On which a sister company pays what it owes late. */
  payDay?: string;
  /** Of a view of several companies: one of them pays it to another. */
  isWithinGroup?: true;
  /** As well, and the money of both is known. */
  staysInGroup?: true;
}

export const toEngineCheque = (row: Stored<EngineCheque>): EngineCheque => ({
  ...row,
  amountMinor: BigInt(row.amountMinor),
});

const NOTE_AS_CHEQUE: Readonly<Record<SenetDurumu, ChequeStatus>> = {
  portfoyde: 'portfoy',
  protesto: 'karsiliksiz',
  tahsil_edildi: 'tahsil_edildi',
  ciro_edildi: 'ciro_edildi',
  iade_edildi: 'iade',
  odendi: 'odendi',
  arsiv: 'arsiv',
};

interface StoredNote extends Owned, Written, Doubted {
  direction: SenetYonu;
  noteNo: string;
  counterparty: string;
  issueDate: string;
  dueDate: string;
  amountMinor: number;
  currency: string;
  status: SenetDurumu;
  statusDate: string | null;
  version: number;
}

/** A protested note of the company's own still has to be paid. */
export function noteAsCheque({
  noteNo,
  statusDate,
  ...note
}: StoredNote): Stored<EngineCheque> & { version: number } {
  const isOwn = note.direction === 'borc';
  return {
    ...note,
    isNote: true,
    direction: isOwn ? 'yazilan' : 'alinan',
    chequeNo: noteNo,
    bankName: '',
    status: isOwn && note.status === 'protesto' ? 'portfoy' : NOTE_AS_CHEQUE[note.status],
    settledOn: statusDate,
  };
}

export interface EngineInsurance extends Owned {
  bankId: string | null;
  insurer: string;
  policyNo: string;
  insuredMinor: bigint;
  premiumMinor: bigint;
  currency: string;
  startDate: string;
  endDate: string;
  linkedCollateralId: string | null;
}

export const toEngineInsurance = (row: Stored<EngineInsurance>): EngineInsurance => ({
  ...row,
  insuredMinor: BigInt(row.insuredMinor),
  premiumMinor: BigInt(row.premiumMinor),
});

export interface EngineRenewal extends Owned {
  bankId: string | null;
  title: string;
  renewalDate: string;
  status: RenewalStatus;
}

export const toEngineRenewal = (row: Omit<EngineRenewal, 'status'> & { status: string }): EngineRenewal => ({
  ...row,
  status: row.status === 'tamamlandi' ? 'tamamlandi' : 'bekliyor',
});

export interface EngineCollateral extends Owned {
  bankId: string | null;
  bankNameText: string | null;
  collateralType: CollateralType;
  amountMinor: bigint;
  currency: string;
  documentNo: string | null;
  counterparty: string | null;
  startDate: string | null;
  maturityDate: string | null;
  status: string;
}

export const toEngineCollateral = (row: Stored<EngineCollateral>): EngineCollateral => ({
  ...row,
  amountMinor: BigInt(row.amountMinor),
});

export interface EnginePromise extends Owned, Written, PaidWithItem {
  counterparty: string;
  /** The name by which doubles are found, where `counterparty` keeps it from the reader. */
  comparedAs?: string;
  customerId: string | null;
  currency: string;
  amountMinor: bigint;
  promisedDate: string;
  stage: PromiseStage;
  collectedMinor: bigint | null;
  collectedDate: string | null;
  linkedCashflowItemId: string | null;
  receivableRef: string | null;
}

export const toEnginePromise = (
  row: Stored<Omit<EnginePromise, 'counterparty'>> & { counterpartyName: string },
): EnginePromise => ({
  ...row,
  counterparty: row.counterpartyName,
  amountMinor: BigInt(row.amountMinor),
  collectedMinor: row.collectedMinor === null ? null : BigInt(row.collectedMinor),
});
