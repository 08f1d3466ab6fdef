// The records on which the cash engines work: stored rows with their kuruş as big integers.

import type { CollateralType, RenewalStatus } from '../../banka/kayit/vocabulary.ts';
import type { Stored } from '../../banka/kredi/records.ts';
import type { PromiseStage } from '../../musteri/promises.ts';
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

export interface EnginePayment extends Owned {
  bankId: string;
  productId: string;
  installmentId: string | null;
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

export interface EngineBalance extends Owned {
  /** None for cash on hand. */
  bankId: string | null;
  bankAccountId: string | null;
  balanceDate: string;
  currency: string;
  totalMinor: bigint;
  blockedMinor: bigint;
  source: BalanceOrigin;
  version: number;
}

export const toEngineBalance = (row: Stored<EngineBalance>): EngineBalance => ({
  ...row,
  totalMinor: BigInt(row.totalMinor),
  blockedMinor: BigInt(row.blockedMinor),
});

export interface EngineCashflowItem extends Owned {
  kind: CashflowKind;
  source: CashflowSource;
  title: string;
  counterparty: string | null;
  dueDate: string;
  amountMinor: bigint;
  currency: string;
  probability: Probability;
  status: CashflowStatus;
  linkedTable: string | null;
  linkedId: string | null;
  /** Of an item that stands for a promise: the expected collection from which it takes its amount. */
  promiseLinkedItemId?: string | null;
}

export const toEngineCashflowItem = (row: Stored<EngineCashflowItem>): EngineCashflowItem => ({
  ...row,
  amountMinor: BigInt(row.amountMinor),
});

export interface EngineCheque extends Owned {
  direction: ChequeDirection;
  chequeNo: string;
  bankName: string;
  counterparty: string | null;
  issueDate: string | null;
  dueDate: string;
  amountMinor: bigint;
  currency: string;
  status: ChequeStatus;
}

export const toEngineCheque = (row: Stored<EngineCheque>): EngineCheque => ({
  ...row,
  amountMinor: BigInt(row.amountMinor),
});

export interface EngineInsurance extends Owned {
  bankId: string | null;
  insurer: string;
  policyNo: string;
  insuredMinor: bigint;
  premiumMinor: bigint;
  currency: string;
  endDate: string;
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

export interface EngineCollateral extends Owned {
  bankId: string | null;
  bankNameText: string | null;
  collateralType: CollateralType;
  amountMinor: bigint;
  currency: string;
  documentNo: string | null;
  counterparty: string | null;
  maturityDate: string | null;
  status: string;
}

export const toEngineCollateral = (row: Stored<EngineCollateral>): EngineCollateral => ({
  ...row,
  amountMinor: BigInt(row.amountMinor),
});

export interface EnginePromise extends Owned {
  counterparty: string;
  customerId: string | null;
  currency: string;
  amountMinor: bigint;
  promisedDate: string;
  stage: PromiseStage;
  collectedMinor: bigint | null;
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
