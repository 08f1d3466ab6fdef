// Bank records as the calculations take them: amounts in kuruş as big integers, rates as percent text.
import type { Doubted } from '../../data/repeated.ts';
import { type Decimal, HUNDRED } from '../../money/decimal.ts';
import { readDecimal } from '../../text/display.ts';
import type {
  CashNoncash,
  CommissionPeriod,
  InstallmentFrequency,
  InstallmentStatus,
  OfferFrequency,
  PrincipalMethod,
  RatePeriod,
} from './terms.ts';

/** A record as its table holds it. */
export type Stored<Engine> = {
  [Field in keyof Engine]: Engine[Field] extends bigint
    ? number
    : Engine[Field] extends bigint | null
      ? number | null
      : Engine[Field];
};

const optionalMinor = (minor: number | null) => (minor === null ? null : BigInt(minor));

/** What can't be read is passed on as it is, so that the checks of the terms can name it. */
const percentText = (fraction: string) => readDecimal(fraction)?.times(HUNDRED).toString() ?? fraction;

export interface RepaidPrincipal {
  paidDate: string;
  amount: Decimal;
  /** The plan doesn't tell it from the interest. */
  estimated: boolean;
}

export interface EngineProduct extends Doubted {
  id: string;
  companyId: string;
  bankId: string;
  productType: string;
  cashNoncash: CashNoncash | null;
  contractNo: string | null;
  currency: string;
  usedAmountMinor: bigint | null;
  usedDate: string | null;
  currentRiskMinor: bigint | null;
  riskDate: string | null;
  /** The last payment that was booked when the current risk was corrected. */
  riskPaymentId: string | null;
  /** What the bank's list from which the risk came had taken off of it. */
  listPaidMinor: bigint | null;
  maturityDate: string | null;
  interestRate: string | null;
  ratePeriod: RatePeriod | null;
  dayBasis: number | null;
  interestStartDate: string | null;
  commissionRate: string | null;
  commissionAmountMinor: bigint | null;
  commissionPeriod: CommissionPeriod | null;
  commissionDate: string | null;
  commissionStartDate: string | null;
  followupDate: string | null;
  installmentFrequency: InstallmentFrequency;
  principalMethod: PrincipalMethod | null;
  status: string;
  /** The first day on which it was closed. */
  closedFrom: string | null;
  /** The day on which the last instalment of its plan was paid. */
  repaidOn?: string | null;
  /** The principal in what was paid of its instalments since the amount owed was entered; none when it can't be told. */
  repaidPrincipal?: readonly RepaidPrincipal[] | null;
  version: number;
  updatedAt?: string;
  note: string | null;
  counterparty?: string | null;
  /** Of what a bank's list brought: the line's own. */
  importKey?: string | null;
}

export const toEngineProduct = (row: Stored<EngineProduct>): EngineProduct => ({
  ...row,
  usedAmountMinor: optionalMinor(row.usedAmountMinor),
  currentRiskMinor: optionalMinor(row.currentRiskMinor),
  listPaidMinor: optionalMinor(row.listPaidMinor),
  commissionAmountMinor: optionalMinor(row.commissionAmountMinor),
  interestRate: row.interestRate && percentText(row.interestRate),
  commissionRate: row.commissionRate && percentText(row.commissionRate),
});

export interface EngineInstallment {
  id: string;
  productId: string;
  seqNo: number;
  dueDate: string;
  totalMinor: bigint;
  principalMinor: bigint | null;
  interestMinor: bigint | null;
  commissionMinor: bigint | null;
  otherMinor: bigint | null;
  paidMinor: bigint;
  followupDate: string | null;
  status: InstallmentStatus;
  version: number;
}

export const toEngineInstallment = (row: Stored<EngineInstallment>): EngineInstallment => ({
  ...row,
  totalMinor: BigInt(row.totalMinor),
  principalMinor: optionalMinor(row.principalMinor),
  interestMinor: optionalMinor(row.interestMinor),
  commissionMinor: optionalMinor(row.commissionMinor),
  otherMinor: optionalMinor(row.otherMinor),
  paidMinor: BigInt(row.paidMinor),
});

/** What the credit calculations read of a payment. */
export interface ProductPayment {
  /** Ids sort in the order in which they were made. */
  id: string;
  productId: string;
  installmentId?: string | null;
  paidDate: string;
  amountMinor: bigint | number;
  status: 'gecerli' | 'iptal';
}

export interface EngineLimit {
  id: string;
  companyId: string;
  bankId: string;
  reportDate: string | null;
  currency: string;
  groupLimitMinor: bigint | null;
  groupRiskMinor: bigint | null;
  totalLimitMinor: bigint | null;
  totalRiskMinor: bigint | null;
  cashLimitMinor: bigint | null;
  cashRiskMinor: bigint | null;
  noncashLimitMinor: bigint | null;
  noncashRiskMinor: bigint | null;
  /** The day until which the bank granted it, once it is over and nothing tells that it was renewed. */
  lapsedOn?: string;
  /** By how much more the company owes the bank than on the day of the report, which doesn't hold it; by currency. */
  drawnSince?: ReadonlyMap<string, Decimal>;
  source: string;
  status: string;
  version: number;
}

export const toEngineLimit = (row: Stored<EngineLimit>): EngineLimit => ({
  ...row,
  groupLimitMinor: optionalMinor(row.groupLimitMinor),
  groupRiskMinor: optionalMinor(row.groupRiskMinor),
  totalLimitMinor: optionalMinor(row.totalLimitMinor),
  totalRiskMinor: optionalMinor(row.totalRiskMinor),
  cashLimitMinor: optionalMinor(row.cashLimitMinor),
  cashRiskMinor: optionalMinor(row.cashRiskMinor),
  noncashLimitMinor: optionalMinor(row.noncashLimitMinor),
  noncashRiskMinor: optionalMinor(row.noncashRiskMinor),
});

export interface EngineOffer {
  id: string;
  companyId: string;
  bankId: string;
  currency: string;
  amountMinor: bigint;
  termMonths: number;
  nominalRate: string;
  taxRate: string;
  frequency: OfferFrequency;
  principalMethod: PrincipalMethod;
  upfrontFeeMinor: bigint;
  collateralRequirement: string | null;
  version: number;
}

export const toEngineOffer = (row: Stored<EngineOffer>): EngineOffer => ({
  ...row,
  amountMinor: BigInt(row.amountMinor),
  upfrontFeeMinor: BigInt(row.upfrontFeeMinor),
  nominalRate: percentText(row.nominalRate),
  taxRate: percentText(row.taxRate),
});

export interface EngineBankCost extends Doubted {
  id: string;
  companyId: string;
  bankId: string;
  costDate: string;
  year: number;
  costType: string;
  agreedMinor: bigint;
  chargedMinor: bigint;
  currency: string;
  statementRef: string | null;
  linkedProductId: string | null;
  version: number;
}

export const toEngineBankCost = (row: Stored<EngineBankCost>): EngineBankCost => ({
  ...row,
  agreedMinor: BigInt(row.agreedMinor),
  chargedMinor: BigInt(row.chargedMinor),
});
