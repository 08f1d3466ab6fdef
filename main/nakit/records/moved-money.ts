// What moved on the accounts of companies since a day, as their payments, records and bank statements tell it.
import { bearsInterest, isInstallmentProduct } from '#shared/banka/kredi/product.ts';
import { isRevolvingProduct } from '#shared/banka/kredi/product-types.ts';
import { toEngineProduct } from '#shared/banka/kredi/records.ts';
import type { RateTableRow } from '#shared/kur/rate-lookup.ts';
import { sumMinor } from '#shared/money/minor.ts';
import {
  type BankMovement,
  type MovedMoney,
  type MovedRecords,
  movedMoney,
  settledSince,
  withPaidByHand,
} from '#shared/nakit/daily/moved-money.ts';
import { type LiraMovement, withOtherMoney } from '#shared/nakit/daily/paid-in-lira.ts';
import { inPartsOfBank, type UnexplainedMovement } from '#shared/nakit/daily/paid-in-parts.ts';
import { withRenewedLoans } from '#shared/nakit/daily/renewed-loans.ts';
import { withSisterMoves } from '#shared/nakit/daily/sister-moves.ts';
import { toldByStatements } from '#shared/nakit/daily/told-by-statements.ts';
import { paidWages } from '#shared/nakit/daily/wages/paid-wages.ts';
import { broughtByCard } from '#shared/nakit/ekstre/card-money.ts';
import { returnedDeposits } from '#shared/nakit/ekstre/deposit.ts';
import { discountedByBank } from '#shared/nakit/ekstre/discount.ts';
import { repaidWithInterest } from '#shared/nakit/ekstre/repayment.ts';
import type {
  EngineBalance,
  EngineCashflowItem,
  EngineCheque,
  EnginePayment,
} from '#shared/nakit/records/engine-records.ts';
import type { Db } from '../../db/connection.ts';
import type { listMerchants } from '../../db/stores/banka/merchants.ts';
import { listProducts, type ProductRow } from '../../db/stores/banka/products.ts';
import { movedByBank, unexplainedMovements } from '../../db/stores/nakit/bank-statement-lines.ts';
import type { BankStatementRow } from '../../db/stores/nakit/bank-statements.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { sisterLines } from './sister-lines.ts';

/** The payments since a day, and what statements show of it. */
interface Moves {
  from: string;
  payments: readonly EnginePayment[];
  /** By the records that they settled. */
  matched: ReadonlyMap<string, BankMovement>;
  /** What no record explains, read when it is asked for first; and of that what moved in lira. */
  unexplained: () => readonly UnexplainedMovement[];
  lira: () => readonly LiraMovement[];
}

/** What money may have settled. */
interface Records
  extends Omit<MovedRecords, 'payments' | 'productById' | 'from' | 'movedByBank' | 'unexplained'> {
  /**
   * Rows as the store gives them; toldMoney converts them to engine products for withRenewedLoans.
   */
  productById: ReadonlyMap<string, ProductRow>;
  /**
   * A function, so that the agreements needn't be read before they are needed.
   */
  cardAgreements: () => ReturnType<typeof listMerchants>;
}

/**
 * Gathers the moves once, so that moneyOf, toldMoney and endedLoans can work on the same payments
 * and statement lines. What the bank matched with records is read at once, the unexplained lines
 * only on demand.
 */
export function movesFrom(
  db: Db,
  companyIds: readonly string[] | undefined,
  from: string,
  payments: readonly EnginePayment[],
): Moves {
  let all: readonly UnexplainedMovement[] | undefined;
  let lira: readonly LiraMovement[] | undefined;
  // The first answer is kept, also when it is an empty list, so the database is asked at most once
  // for each Moves. Lines that are added afterwards stay unseen until movesFrom runs again.
  const unexplained = () => (all ??= unexplainedMovements(db, companyIds, from));
  return {
    from,
    payments,
    matched: withPaidByHand(movedByBank(db, { companyIds, from }), payments),
    unexplained,
    lira: () => (lira ??= unexplained().filter(({ currency }) => currency === 'TRY')),
  };
}

/** What moved since the day, as its bank statement tells it, also where the bank kept or took more than was noted. */
export function moneyOf(
  { from, payments, matched, unexplained, lira }: Moves,
  { cardAgreements, ...records }: Records,
): MovedMoney[] {
  // Payments on loans without interest are dropped before repaidWithInterest sees them. A payment
  // whose product isn't found stays in, with an empty type. borrowedOn is set only for loans that
  // are neither paid in instalments nor revolving, and is null otherwise.
  const repayments = payments.flatMap((payment) => {
    const product = records.productById.get(payment.productId);
    return !product || bearsInterest(product)
      ? {
          ...payment,
          productType: product?.productType ?? '',
          borrowedOn:
            product && !isInstallmentProduct(product) && !isRevolvingProduct(product)
              ? product.usedDate
              : null,
        }
      : [];
  });
  const collected = settledSince(records, from).filter(({ kind }) => kind === 'tahsilat');
  // In a Map a later entry replaces an earlier one with the same id, so the order of the spreads
  // is a ranking: what a later helper finds wins over matched and over the helpers before it. Each
  // helper is given matched alone, not what the others added.
  return movedMoney({
    ...records,
    payments,
    from,
    unexplained,
    movedByBank: new Map([
      ...matched,
      ...broughtByCard(collected, matched, cardAgreements, lira),
      ...discountedByBank(records.cheques, matched, from, lira, records.cashflowItems),
      ...repaidWithInterest(repayments, matched, unexplained),
      ...returnedDeposits(
        records.cashflowItems.filter(({ settledOn }) => (settledOn ?? '') >= from),
        matched,
        unexplained,
      ),
    ]),
  });
}

/** The same money where only several records, sister companies or other currencies together tell how it moved. */
export function toldMoney(
  db: Db,
  moves: Moves,
  records: Records,
  beside: {
    statements: readonly BankStatementRow[];
    companies: readonly CompanyRow[];
    papers: readonly EngineCheque[];
    items: readonly EngineCashflowItem[];
    balances: readonly EngineBalance[];
    oldestBalance: string;
    rateTable: readonly RateTableRow[];
    asOf: string;
  },
): MovedMoney[] {
  const { statements, companies, papers, items, asOf } = beside;
  const { from, payments, matched, unexplained, lira } = moves;
  const productById = new Map([...records.productById].map(([id, row]) => [id, toEngineProduct(row)]));
  // Each step takes the list that the one before returned: renewed loans, sister moves, other
  // currencies, then parts and statements. Moving a step changes what the later ones have to work
  // with.
  const renewed = withRenewedLoans(moneyOf(moves, records), { payments, productById, asOf });
  const lines = sisterLines(db, companies, beside.balances, beside.oldestBalance);
  const sent = withSisterMoves(renewed, { companies, papers, items, lines, asOf });
  // An item without a settlement day compares as '' and drops out of the first list, while the
  // last argument still holds all items. The callback tells by id whether the bank's lines already
  // matched an item.
  const wages = paidWages(
    records.cashflowItems.filter(({ settledOn }) => (settledOn ?? '') >= from),
    lira,
    (id) => matched.has(id),
    records.cashflowItems,
  );
  const inLira = withOtherMoney(sent, unexplained, beside.rateTable, asOf);
  // The inner call runs first and is the one that gets the wages; toldByStatements has the last
  // word on its result.
  return toldByStatements(inPartsOfBank(inLira, unexplained, statements, wages), statements, unexplained);
}

/** The loans that were closed since the day, or entered as paid back, with what no payment tells of. */
export const endedLoans = (db: Db, companyIds: readonly string[], { from, payments }: Moves) =>
  listProducts(db, { companyIds, openOn: from })
    .map(toEngineProduct)
    .filter((product) => product.status === 'kapali' || product.currentRiskMinor === 0n)
    .flatMap((product) => {
      const own = payments.filter(({ productId }) => productId === product.id);
      // The payments in Moves are taken off the amount used: 100,000 used and payments of 60,000
      // and 15,000 leave 25,000 unpaid. A missing amount counts as 0n.
      const unpaidMinor =
        (product.usedAmountMinor ?? 0n) - sumMinor(own.map(({ amountMinor }) => amountMinor));
      // Where the payments reach or exceed the amount used, they tell of the whole loan already,
      // so it is left out.
      return unpaidMinor > 0n ? { ...product, unpaidMinor } : [];
    });
