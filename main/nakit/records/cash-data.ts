import type { SessionUser } from '#shared/access/session-user.ts';
import type { EarlierTerms } from '#shared/banka/kredi/debt.ts';
import { makeLabeler } from '#shared/banka/kredi/labeler.ts';
import { isInstallmentProduct } from '#shared/banka/kredi/product.ts';
import { toEngineInstallment, toEngineProduct } from '#shared/banka/kredi/records.ts';
import { bankFinder } from '#shared/banka/liste/bank-names.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { FX_LOOKBACK_DAYS } from '#shared/kur/fx-rate.ts';
import { type RateTableRow, toEngineFxRate } from '#shared/kur/rate-lookup.ts';
import { withCashDoubts } from '#shared/nakit/daily/cash-doubts.ts';
import type { DeclaredTaxes } from '#shared/nakit/daily/forecast.ts';
import { paperMark, wasGivenAway } from '#shared/nakit/daily/sister-moves.ts';
import { firstAdvanceDay } from '#shared/nakit/daily/wages/in-parts.ts';
import { namesWages } from '#shared/nakit/daily/wages/wage-names.ts';
import { LATE_PAYMENT_REACH_DAYS, STATEMENT_MAX_TOLERANCE_DAYS } from '#shared/nakit/ekstre/limits.ts';
import { isOpenPromise, isPromiseItem, mergePromises } from '#shared/nakit/promises/promise-pool.ts';
import { withSisterMoney } from '#shared/nakit/promises/sister-money.ts';
import { isOpenCheque } from '#shared/nakit/records/cheques.ts';
import {
  type EngineCashflowItem,
  type EnginePayment,
  noteAsCheque,
  toEngineCashflowItem,
  toEngineCheque,
  toEngineCollateral,
  toEngineInsurance,
  toEnginePayment,
  toEnginePromise,
  toEngineRenewal,
} from '#shared/nakit/records/engine-records.ts';
import { isOpenCashflowItem, OPEN_APPROVAL_STATUSES } from '#shared/nakit/records/statuses.ts';
import { earlierTermsOf } from '../../banka/products/earlier-terms.ts';
import type { Db } from '../../db/connection.ts';
import { listOpenRenewals } from '../../db/stores/banka/bank-processes.ts';
import { listBankAccounts, listBanks } from '../../db/stores/banka/banks.ts';
import { listCollaterals, listOpenInsurances } from '../../db/stores/banka/collaterals.ts';
import {
  countInstallments,
  findInstallments,
  listUnpaidInstallments,
} from '../../db/stores/banka/installments.ts';
import { listMerchants } from '../../db/stores/banka/merchants.ts';
import { listProducts } from '../../db/stores/banka/products.ts';
import { listFxRates } from '../../db/stores/kur/fx-rates.ts';
import {
  type CollectionPromiseRow,
  listCollectionPromises,
} from '../../db/stores/musteri/collection-promises.ts';
import { listPromissoryNotes } from '../../db/stores/musteri/promissory-notes.ts';
import { unappliedMatches } from '../../db/stores/nakit/bank-statement-lines.ts';
import { type CashflowItemRow, listCashflowItems } from '../../db/stores/nakit/cashflow-items.ts';
import { listCheques } from '../../db/stores/nakit/cheques.ts';
import { listManualCommissions } from '../../db/stores/nakit/manual-commissions.ts';
import { listPaymentApprovals, type PaidRecord } from '../../db/stores/nakit/payment-approvals.ts';
import { listPayments } from '../../db/stores/nakit/payments.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { loweredTaxPayments } from '../../db/stores/takvim/planned-taxes.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { customerAccessOf } from '../../users/customer-access.ts';
import { declaredTaxes } from './declared-taxes.ts';
import { balancesUntil } from './held-balances.ts';
import { settledSales } from './held-sales.ts';
import { endedLoans, moneyOf, movesFrom, toldMoney } from './moved-money.ts';
import { withHolders } from './owed-to-holders.ts';
import { uncountedAccounts } from './uncounted-accounts.ts';
import { unrecordedLoans } from './unrecorded-loans.ts';

/** A rate may be looked for from the last business day back: a weekend lies between at most. */
const RATE_REACH_DAYS = FX_LOOKBACK_DAYS.value + 3;

const ratesInReach = (db: Db, asOf: string): RateTableRow[] =>
  listFxRates(db, { from: addDays(asOf, -RATE_REACH_DAYS), to: asOf, limit: Number.MAX_SAFE_INTEGER }).map(
    toEngineFxRate,
  );

/** Under it the open requests of an instalment, or of a product that has none, are counted. */
export const approvalKey = ({ installmentId, productId }: PaidRecord): string =>
  installmentId ?? `p:${productId}`;

const byId = <Row extends { id: string }>(rows: readonly Row[]): ReadonlyMap<string, Row> =>
  new Map(rows.map((row) => [row.id, row]));

const HIDDEN_CUSTOMER = 'Müşteri';

type PromiseRow = CollectionPromiseRow & { comparedAs?: string };

/** A promise as the screens list it among the expected collections. */
export const promiseAsCashflowRow = (
  { comparedAs: _, ...promise }: PromiseRow,
  { title, probability }: EngineCashflowItem,
): CashflowItemRow => ({
  ...promise,
  kind: 'tahsilat',
  source: 'manuel',
  title,
  probability,
  counterparty: promise.counterpartyName,
  dueDate: promise.promisedDate,
  linkedTable: 'collection_promises',
  linkedId: promise.id,
  status: 'bekliyor',
  settledOn: null,
  note: 'Tahsilat sözü: durumunu Müşteri > Tahsilat planı ekranında işleyin.',
});

function withDueDays(
  db: Db,
  payments: readonly EnginePayment[],
  productById: ReadonlyMap<string, { maturityDate: string | null }>,
): EnginePayment[] {
  const paid = byId(
    findInstallments(
      db,
      payments.flatMap(({ installmentId }) => installmentId ?? []),
    ),
  );
  return payments.map((payment) => ({
    ...payment,
    dueDate: payment.installmentId
      ? paid.get(payment.installmentId)?.dueDate
      : (productById.get(payment.productId)?.maturityDate ?? undefined),
  }));
}

/** The names of banks, accounts and companies. */
export function loadCashNames(db: Db, companyIds?: readonly string[]) {
  const banks = listBanks(db, { includeArchived: true });
  const companies = listCompanies(db, { companyIds, includeArchived: true });
  const bankAccounts = listBankAccounts(db, { companyIds });
  const labeler = makeLabeler({ banks, companies });
  return { banks, companies, bankAccounts, accountById: byId(bankAccounts), labeler, bankName: labeler.bank };
}
export type CashNames = ReturnType<typeof loadCashNames>;

/** For whom cash data are read. */
export interface CashReader {
  db: Db;
  /** None for what others read later: it names no customer. */
  user: Pick<SessionUser, 'id' | 'role' | 'modules'> | null;
}

const namesCustomersTo = ({ db, user }: CashReader): boolean =>
  Boolean(user?.modules.includes('musteri')) && customerAccessOf({ db, user }).allowed;

/** A promise counts for everybody, but only who may read customers' files learns whose it is. */
export function promisesFor(
  { db, user }: CashReader,
  companyIds: readonly string[] | undefined,
): PromiseRow[] {
  const rows = listCollectionPromises(db, { companyIds });
  if (namesCustomersTo({ db, user })) return rows;
  return rows.map((row) => ({
    ...row,
    counterpartyName: HIDDEN_CUSTOMER,
    contactName: null,
    customerId: null,
    comparedAs: row.counterpartyName,
  }));
}

function loadExpectations(
  reader: CashReader,
  companyIds: readonly string[] | undefined,
  asOf: string,
  lastBalanceOf: (companyId: string) => string,
) {
  const { db } = reader;
  // What a closed company had planned no longer comes or goes, but for its last taxes. Loans and cheques are still owed.
  const closed = new Set(
    listCompanies(db, { companyIds }).flatMap(({ id, status }) => (status === 'kapali' ? id : [])),
  );
  const dbCashflow = listCashflowItems(db, { companyIds, statuses: ['bekliyor', 'gerceklesti'] }).filter(
    (item) => !closed.has(item.companyId) || !isOpenCashflowItem(item) || item.source === 'vergi',
  );
  const lowered = loweredTaxPayments(db, dbCashflow, lastBalanceOf);
  // A tax that was planned with nothing to pay only stands in the plan until its last day.
  const isOver = ({ amountMinor, dueDate }: CashflowItemRow) => !amountMinor && dueDate < asOf;
  const cashflowItems = dbCashflow
    .filter((item) => lowered.get(item.id) !== 0 && !isOver(item))
    .map((item) => toEngineCashflowItem({ ...item, amountMinor: lowered.get(item.id) ?? item.amountMinor }));
  const promises = byId(promisesFor(reader, companyIds));
  const enginePromises = [...promises.values()]
    .map(toEnginePromise)
    .filter((promise) => !closed.has(promise.companyId) || !isOpenPromise(promise));
  const promiseMerge = mergePromises(cashflowItems, enginePromises, asOf);
  const promiseRows = new Map(
    promiseMerge.items.filter(isPromiseItem).flatMap((item) => {
      const promise = promises.get(item.linkedId ?? '');
      return promise ? [[item.id, promiseAsCashflowRow(promise, item)] as const] : [];
    }),
  );
  return {
    dbCashflow,
    cashflowItems,
    enginePromises,
    cashflowWithPromises: promiseMerge.items,
    promiseMerge,
    promiseRows,
  };
}

interface Noted {
  title?: string;
  counterparty: string | null;
  dueDate: string;
  settledOn: string | null;
}

/**
 * What was noted since some day may have moved when it was due: who has a statement by the month notes at its end what left at
 * its beginning, and wages with an advance of the month before.
 */
function firstMoveDay(records: readonly Noted[], since: string, asOf: string): string {
  const reach = addDays(asOf, -LATE_PAYMENT_REACH_DAYS.value);
  const days = records
    .filter(({ settledOn }) => (settledOn ?? '') >= since)
    .map(({ title = '', counterparty, dueDate }) =>
      namesWages(title, counterparty)
        ? firstAdvanceDay({ dueDate })
        : addDays(dueDate, -STATEMENT_MAX_TOLERANCE_DAYS.value),
    )
    .filter((day) => day >= reach);
  const [first = since] = [since, ...days].sort();
  return first;
}

/**
 * What all cash views share, for some companies or, without a list, for all. It holds only what is open: unpaid
 * instalments (those due until `dueUntil`, when a view looks no further), the payments that lower a product without
 * a plan, each account's latest balances, and the rates that the day can use.
 */
export function loadNakitData(
  reader: CashReader,
  asOf: string,
  companyIds?: readonly string[],
  dueUntil?: string,
) {
  const { db } = reader;
  const active = { companyIds, statuses: ['aktif'] } as const;
  const dbProducts = listProducts(db, { companyIds });
  const live = dbProducts.filter(({ status }) => status === 'aktif');
  const productIds = live.map(({ id }) => id);
  // What a product cost before it was closed depends on what was paid back.
  const atMaturity = dbProducts
    .filter(
      ({ status, interestRate, commissionRate }) =>
        status === 'aktif' || (status === 'kapali' && (interestRate || commissionRate)),
    )
    .filter((product) => !isInstallmentProduct(product))
    .map(({ id }) => id);
  let earlierTerms: EarlierTerms | undefined;
  const installments = listUnpaidInstallments(db, productIds, dueUntil).map(toEngineInstallment);
  const notes = listPromissoryNotes(db, { companyIds }).map(noteAsCheque).map(toEngineCheque);
  const cheques = listCheques(db, { companyIds }).map(toEngineCheque);
  const names = loadCashNames(db, companyIds);
  const held = balancesUntil(db, companyIds, asOf);
  const { balances, balanceDayOf, lastBalanceOf } = held;
  const expectations = loadExpectations(reader, companyIds, asOf, lastBalanceOf);
  let taxes: DeclaredTaxes | undefined;
  const promised = expectations.enginePromises.map(({ counterparty, promisedDate, collectedDate }) => ({
    counterparty,
    dueDate: promisedDate,
    settledOn: collectedDate,
  }));
  const oldestMove = firstMoveDay(
    [...expectations.cashflowItems, ...cheques, ...notes, ...promised],
    held.weeksBefore,
    asOf,
  );
  const statements = held.statementsFrom(oldestMove);
  const rateTable = ratesInReach(db, asOf);
  const cardAgreements = () => listMerchants(db, active);
  const productById = byId(dbProducts);
  const payments = listPayments(db, { companyIds, statuses: ['gecerli'], from: oldestMove });
  const moves = movesFrom(
    db,
    companyIds,
    oldestMove,
    withDueDays(db, payments.map(toEnginePayment), productById),
  );
  const cameBySales = settledSales(
    expectations.dbCashflow,
    oldestMove,
    balances,
    moves.unexplained,
    cardAgreements,
  );
  const ownPapers = withHolders(
    db,
    [...cheques, ...notes],
    expectations.dbCashflow,
    (day) => ratesInReach(db, day),
    { from: oldestMove, movedByBank: moves.matched },
  );
  const recordsOfMoves = {
    ...expectations,
    productById,
    cheques: ownPapers,
    promises: expectations.enginePromises,
    collectedByItem: new Map([...expectations.promiseMerge.collectedByItem, ...cameBySales]),
    findCancelled: () =>
      listCashflowItems(db, { companyIds, statuses: ['iptal'] }).map((item) => toEngineCashflowItem(item)),
    findBank: bankFinder(names.banks),
    labeler: names.labeler,
    cardAgreements,
  };
  const requests = Map.groupBy(
    listPaymentApprovals(db, { companyIds, statuses: OPEN_APPROVAL_STATUSES }),
    approvalKey,
  );
  /** With the notes that the company has to pay, as it does its cheques, and those that a sister company pays it. */
  const papers = withSisterMoney(ownPapers, names.companies, asOf, {
    isPayment: (cheque) => cheque.direction === 'yazilan' && isOpenCheque(cheque),
    isCollection: (cheque) => cheque.direction === 'alinan' && isOpenCheque(cheque),
    balanceDayOf,
    isPassedOn: wasGivenAway,
    isUncounted: ({ direction, isNote, owedToHolder, owedToBank }) =>
      Boolean(isNote && direction === 'alinan' && !owedToHolder && !owedToBank),
    markOf: paperMark,
  });
  const cashflowWithPromises = withSisterMoney(expectations.cashflowWithPromises, names.companies, asOf, {
    isPayment: (item) => item.kind === 'odeme' && isOpenCashflowItem(item),
    isCollection: (item) => item.kind === 'tahsilat' && isOpenCashflowItem(item),
    balanceDayOf,
  });
  return withCashDoubts({
    asOf,
    companyIds,
    ...names,
    ...expectations,
    cashflowWithPromises,
    namesCustomers: namesCustomersTo(reader),
    dbProducts,
    productById,
    products: dbProducts.map(toEngineProduct),
    /** Read only for what needs it: the interest and commissions. */
    earlierTerms: () => (earlierTerms ??= earlierTermsOf(db, dbProducts)),
    unrecordedLoans: unrecordedLoans(db, {
      balances,
      cashflowItems: cashflowWithPromises,
      products: dbProducts,
    }),
    /** Read only for what looks ahead. */
    declaredTaxes: () =>
      (taxes ??= declaredTaxes
        .get()
        .of(db, { asOf, lastBalanceOf, ...names, cashflowItems: expectations.cashflowItems })),
    installments,
    planSizes: countInstallments(db, productIds),
    installmentById: byId(installments),
    payments: listPayments(db, { productIds: atMaturity, statuses: ['gecerli'] }).map(toEnginePayment),
    balances,
    uncountedAccounts: () => uncountedAccounts(db, { ...names, balances, asOf }),
    lastBalanceOf,
    cheques: papers,
    movedMoney: toldMoney(db, moves, recordsOfMoves, {
      statements,
      companies: names.companies,
      papers,
      items: cashflowWithPromises,
      balances,
      oldestBalance: held.oldestBalance,
      rateTable,
      asOf,
    }),
    unappliedMatches: () => unappliedMatches(db, companyIds),
    movements: moves.unexplained,
    liraMovements: moves.lira,
    cardAgreements,
    /** What moved on the accounts of some companies, also on earlier days than a forecast's opening needs. */
    movesSince(from: string, companyIds: readonly string[]) {
      const payments = listPayments(db, { companyIds, statuses: ['gecerli'], from }).map(toEnginePayment);
      const earlier = movesFrom(db, companyIds, from, payments);
      return {
        unexplained: earlier.unexplained(),
        isMatched: (recordId: string) => earlier.matched.has(recordId),
        earlier: moneyOf(earlier, recordsOfMoves).filter(({ date }) => date < oldestMove),
        endedLoans: () => endedLoans(db, companyIds, earlier),
      };
    },
    insurances: listOpenInsurances(db, companyIds).map(toEngineInsurance),
    renewals: listOpenRenewals(db, companyIds).map(toEngineRenewal),
    collaterals: listCollaterals(db, active).map(toEngineCollateral),
    manualCommissions: listManualCommissions(db, active),
    rateTable,
    openApprovals: new Map([...requests].map(([key, open]) => [key, open.length])),
  });
}
export type NakitData = ReturnType<typeof loadNakitData>;

/** The data of a request's company, or of all that its user may see; `horizon` gives the last day that it looks at. */
export function requestData(
  ctx: HandlerContext,
  companyId?: string,
  horizon?: (asOf: string) => string | undefined,
): NakitData {
  const asOf = localDateIso(ctx.nowDate);
  return loadNakitData(ctx, asOf, companyIdsInReach(ctx, companyId), horizon?.(asOf));
}
