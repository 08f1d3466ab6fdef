/*
 * Builds complete records for tests, so that a test states only the fields it is about. Products
 * and instalments share the product id "p" and so belong together by default; a test with several
 * loans must set the ids itself.
 */
import type { RateTableRow } from '../../kur/rate-lookup.ts';
import type { EngineInstallment, EngineProduct } from './records.ts';
import { installmentStatusOf } from './terms.ts';

/** A spot loan of which nothing is known but what a test says. */
export const testProduct = (fields: Partial<EngineProduct> = {}): EngineProduct => ({
  id: 'p',
  companyId: 'c',
  bankId: 'b',
  productType: 'Spot kredi',
  cashNoncash: 'nakit',
  currency: 'TRY',
  contractNo: null,
  usedAmountMinor: null,
  usedDate: null,
  currentRiskMinor: null,
  riskDate: null,
  riskPaymentId: null,
  listPaidMinor: null,
  maturityDate: null,
  interestRate: null,
  ratePeriod: null,
  dayBasis: null,
  interestStartDate: null,
  followupDate: null,
  commissionRate: null,
  commissionAmountMinor: null,
  commissionPeriod: null,
  commissionDate: null,
  commissionStartDate: null,
  installmentFrequency: 'yok',
  principalMethod: null,
  status: 'aktif',
  closedFrom: null,
  version: 1,
  note: null,
  ...fields,
});

/**
 * The id comes from `seqNo`, so 2 gives "t2" and a repeated number repeats the id. The status
 * follows from the amounts: 40n paid of 100n gives "kismi". The parts of the total stay null, as
 * for an instalment entered by its total alone.
 */
export const testInstallment = (
  seqNo: number,
  dueDate: string,
  totalMinor: bigint,
  paidMinor = 0n,
): EngineInstallment => ({
  id: `t${seqNo}`,
  productId: 'p',
  seqNo,
  dueDate,
  totalMinor,
  paidMinor,
  followupDate: null,
  version: 1,
  principalMinor: null,
  interestMinor: null,
  commissionMinor: null,
  otherMinor: null,
  status: installmentStatusOf(paidMinor, totalMinor),
});

export const testRate = (currency: string, rateDate: string, forexSelling: string): RateTableRow => ({
  currency,
  rateDate,
  forexSelling,
  unit: 1,
  source: 'manuel',
  fetchedAt: rateDate,
  forexBuying: null,
  buying: null,
  selling: null,
});
