import { type Labeler, makeLabeler } from '#shared/banka/kredi/labeler.ts';
import { groupInstallments, isInstallmentProduct } from '#shared/banka/kredi/product.ts';
import {
  type EngineLimit,
  type EngineProduct,
  toEngineInstallment,
  toEngineLimit,
  toEngineProduct,
} from '#shared/banka/kredi/records.ts';
import { repaidPrincipal } from '#shared/banka/kredi/repaid-principal.ts';
import { owedRisk } from '#shared/banka/risk/current-risk.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { orderedCurrencies } from '#shared/money/currency-order.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { type BankLimitRow, listOpenLimits } from '../../db/stores/banka/bank-limits.ts';
import { listOpenRenewals } from '../../db/stores/banka/bank-processes.ts';
import { listBanks } from '../../db/stores/banka/banks.ts';
import { listInstallments, plansRepaidOn } from '../../db/stores/banka/installments.ts';
import { listProducts, type ProductRow } from '../../db/stores/banka/products.ts';
import { listHistoryOfTable } from '../../db/stores/history.ts';
import { listPayments } from '../../db/stores/nakit/payments.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';

/** Archived banks and companies keep their names. */
export const loadLabeler = (db: Db): Labeler =>
  makeLabeler({
    banks: listBanks(db, { includeArchived: true }),
    companies: listCompanies(db, { includeArchived: true }),
  });

/** Whose limits a view without a company shows. The program's only company is no group: its own limits are all there are. */
export function limitOwner(db: Db, companyId: string | null | undefined): string {
  const [first, second] = companyId ? [] : listCompanies(db);
  return companyId ?? (first && !second ? first.id : 'all');
}

/** What was paid on the products themselves, also before they got a plan; an instalment knows what was paid on it. */
export const paymentsWithoutPlan = (db: Db, products: readonly Pick<ProductRow, 'id'>[]) =>
  listPayments(db, { productIds: products.map(({ id }) => id), statuses: ['gecerli'] }).filter(
    ({ installmentId }) => !installmentId,
  );

/** Makes the rows into what the risk is told from: with what was repaid by their plans. */
export function riskProductOf(db: Db, rows: readonly ProductRow[]): (row: ProductRow) => EngineProduct {
  const productIds = rows.filter(isInstallmentProduct).map(({ id }) => id);
  const repaidOn = plansRepaidOn(db, productIds);
  const plans = groupInstallments(listInstallments(db, { productIds }).map(toEngineInstallment));
  const payments = Map.groupBy(
    listPayments(db, { productIds, statuses: ['gecerli'] }),
    ({ installmentId }) => installmentId,
  );
  return (row) => {
    const product = toEngineProduct(row);
    return {
      ...product,
      repaidOn: repaidOn.get(row.id) ?? null,
      repaidPrincipal: repaidPrincipal(product, plans.get(row.id) ?? [], payments),
    };
  };
}

/** The rows with the risk that was entered until the day: a later one says nothing of it. */
function withRiskOf(db: Db, rows: readonly ProductRow[], day: string): ProductRow[] {
  const isLater = ({ riskDate }: Pick<ProductRow, 'riskDate'>) => riskDate !== null && riskDate > day;
  const changed = rows.filter((row) => row.version > 1 && isLater(row)).map(({ id }) => id);
  const versions = Map.groupBy(listHistoryOfTable(db, 'products', changed), ({ recordId }) => recordId);
  return rows.map((row) => {
    const then = (versions.get(row.id) ?? [])
      .map(({ payloadJson }): ProductRow => ({ ...row, ...JSON.parse(payloadJson) }))
      .findLast((version) => !isLater(version));
    if (!then) return row;
    const { usedDate, usedAmountMinor, currentRiskMinor, riskDate, riskPaymentId } = then;
    return { ...row, usedDate, usedAmountMinor, currentRiskMinor, riskDate, riskPaymentId };
  });
}

type AtBank = Pick<BankLimitRow, 'companyId' | 'bankId' | 'currency'>;
const isAtBank = (one: AtBank, { companyId, bankId }: AtBank) =>
  one.companyId === companyId && one.bankId === bankId;

/** Tells in which currencies a company owes a bank more on the day than on that of the bank's report. */
function drawnReader(db: Db, limits: readonly BankLimitRow[], day: string) {
  const companyIds = [...new Set(limits.map(({ companyId }) => companyId))];
  const rows = companyIds.length ? listProducts(db, { companyIds, openOn: day }) : [];
  const known = new Map<string, ReturnType<typeof productsOn>>();
  const recordedOn = ({ createdAt }: ProductRow) => localDateIso(new Date(createdAt));
  // Lists of letters of credit don't tell when each was opened: it is new where others of its kind were listed before.
  const newSince = (reportDate: string): ReadonlySet<string> => {
    const kindOf = ({ companyId, bankId, productType }: ProductRow) =>
      [companyId, bankId, productType].join(':');
    const listed = new Set(rows.filter((row) => recordedOn(row) <= reportDate).map(kindOf));
    const isNew = (row: ProductRow) =>
      row.usedDate === null && recordedOn(row) > reportDate && listed.has(kindOf(row));
    return new Set(rows.filter(isNew).map(({ id }) => id));
  };
  const owed = (at: AtBank, on: string, without?: ReadonlySet<string>): Decimal => {
    const { products, payments } = known.get(on) ?? productsOn(db, companyIds, on);
    known.set(on, { products, payments });
    const own = products.filter(
      (product) => isAtBank(product, at) && product.currency === at.currency && !without?.has(product.id),
    );
    return Decimal.sum(ZERO, ...own.map((product) => owedRisk(product, on, payments).value ?? ZERO));
  };
  return (limit: BankLimitRow): ReadonlyMap<string, Decimal> => {
    const isLater = (date: string | null) => date !== null && date > limit.reportDate && date <= day;
    // A report in lira holds the loans in every currency that has none of its own.
    const isReported = ({ currency }: AtBank) =>
      currency === limit.currency ||
      (limit.currency === 'TRY' &&
        !limits.some((other) => isAtBank(other, limit) && other.currency === currency));
    const changed = rows.filter(
      (row) => isAtBank(row, limit) && isReported(row) && (isLater(row.usedDate) || isLater(row.riskDate)),
    );
    const unlisted = newSince(limit.reportDate);
    const grown = orderedCurrencies(changed.map(({ currency }) => currency)).map((currency) => {
      const at = { ...limit, currency };
      return [currency, owed(at, day).minus(owed(at, limit.reportDate, unlisted))] as const;
    });
    return new Map(grown.filter(([, amount]) => amount.greaterThan(0)));
  };
}

/** The limits of open companies and banks. Whether one has lapsed tells the follow-up of its renewal, unless the bank has reported it since. */
export function loadOpenLimits(
  db: Db,
  companyIds: readonly string[] | undefined,
  day: string,
): EngineLimit[] {
  const lapsed = listOpenRenewals(db, companyIds).filter(
    ({ title, renewalDate }) => renewalDate < day && /\blimit/.test(foldText(title)),
  );
  const limits = listOpenLimits(db, companyIds);
  const drawnSince = drawnReader(db, limits, day);
  return limits.map((row) => {
    const renewal = lapsed.find(
      ({ companyId, bankId, renewalDate }) =>
        companyId === row.companyId && bankId === row.bankId && renewalDate >= row.reportDate,
    );
    return {
      ...toEngineLimit(row),
      ...(renewal && { lapsedOn: renewal.renewalDate }),
      drawnSince: drawnSince(row),
    };
  });
}

/** The products of the companies that were open on the day, and what had been paid on them. */
function productsOn(db: Db, companyIds: readonly string[] | undefined, day: string) {
  const rows = withRiskOf(db, listProducts(db, { companyIds, openOn: day }), day);
  return {
    products: rows.map(riskProductOf(db, rows)),
    payments: paymentsWithoutPlan(db, rows).filter(({ paidDate }) => paidDate <= day),
  };
}

/** The products of the companies that were open on the day, what had been paid on them, and the limits; without a list, of all. */
export function loadRiskData(db: Db, companyIds: readonly string[] | undefined, day: string) {
  const { products, payments } = productsOn(db, companyIds, day);
  const productIds = products.map((product) => product.id);
  return {
    products,
    installments: listInstallments(db, { productIds }).map(toEngineInstallment),
    payments,
    limits: loadOpenLimits(db, companyIds, day),
    labeler: loadLabeler(db),
  };
}
