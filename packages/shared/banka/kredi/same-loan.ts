/*
 * Finds active loan records that may stand for one and the same debt, and gives each doubtful one
 * a Turkish warning. `loansEnteredTwice` hands over a key and amounts to narrow the candidates,
 * and `isSameLoan` then rejects a pair as soon as one detail contradicts. What is left is worded
 * by `loanDoubt`; no record is merged or dropped by this code itself.
 */
import {
  type Doubted,
  isNear,
  mayEqual,
  type Repeated,
  repeatedIn,
  withDoubts,
} from '../../data/repeated.ts';
import { serialKey } from '../../text/folding.ts';
import { mayBeSameParty } from '../../text/party-key.ts';
import { productTitle } from './product.ts';
import type { EngineProduct, Stored } from './records.ts';

type Loan = Pick<
  Stored<EngineProduct> | EngineProduct,
  | 'companyId'
  | 'bankId'
  | 'productType'
  | 'cashNoncash'
  | 'contractNo'
  | 'currency'
  | 'usedAmountMinor'
  | 'usedDate'
  | 'currentRiskMinor'
  | 'maturityDate'
  | 'counterparty'
  | 'importKey'
  | 'status'
>;

/** Of each day that both records name, whether it is the same. */
const sameDays = (a: Loan, b: Loan): boolean[] =>
  (['usedDate', 'maturityDate'] as const).flatMap((field) => {
    // A day that either record lacks adds no entry, so an empty list means that nothing could be
    // compared, not that the days agree.
    const [one, other] = [a[field], b[field]];
    return one && other ? isNear(one, other) : [];
  });

/**
 * One differing day is enough to part two loans: a near `usedDate` with a distant `maturityDate`
 * gives [true, false]. Only with no common day at all must the product types be equal.
 */
const isSameLoan = (a: Loan, b: Loan): boolean =>
  mayEqual(a.cashNoncash, b.cashNoncash) &&
  !sameDays(a, b).includes(false) &&
  (sameDays(a, b).length > 0 || a.productType === b.productType) &&
  mayEqual(a.contractNo && serialKey(a.contractNo), b.contractNo && serialKey(b.contractNo)) &&
  mayBeSameParty(a.counterparty ?? null, b.counterparty ?? null) &&
  // A bank's list holds each of its lines once.
  !(a.importKey && b.importKey);

export const loansEnteredTwice = <Row extends Loan>(products: readonly Row[]): Repeated<Row>[] =>
  repeatedIn<Row>(
    products.filter(({ status }) => status === 'aktif'),
    {
      keyOf: ({ companyId, bankId, currency }) => `${companyId}:${bankId}:${currency}`,
      // Null and 0n are both left out, as neither tells two loans to be alike.
      amountsOf: ({ usedAmountMinor, currentRiskMinor }) =>
        [usedAmountMinor, currentRiskMinor].flatMap((minor) => minor || []),
      isSame: isSameLoan,
    },
  );

/**
 * A non-empty list is enough to speak of a common date, since `isSameLoan` lets no pair through
 * whose days differ.
 */
export const loanDoubt = ({ first, row }: Repeated<Loan>): string =>
  `${productTitle(row)}: ${productTitle(first)} ile aynı ${sameDays(first, row).length ? 'banka, tutar ve tarihtedir' : 'banka ve tutardadır, ortak bir tarihleri girilmemiş'}. Aynı borç iki kez girildiyse ödemesi ve riski de iki kez sayılır; birini arşive alın. Ayrı borçlarsa ikisine de sözleşme numarasını yazın.`;

export const withDoubtfulLoans = <Row extends Loan>(products: readonly Row[]): (Row & Doubted)[] =>
  withDoubts(products, loansEnteredTwice(products), loanDoubt);
