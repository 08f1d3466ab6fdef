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
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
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

const owedAtBank = ({
  companyId,
  bankId,
  currency,
}: Pick<BankLimitRow, 'companyId' | 'bankId' | 'currency'>) => [companyId, bankId, currency].join(':');

/** Tells by how much more a company owes a bank on the day than on that of the bank's report. */
function drawnReader(db: Db, companyIds: readonly string[] | undefined, day: string) {
  const rows = listProducts(db, { companyIds, openOn: day });
  const owedOn = new Map<string, ReadonlyMap<string, Decimal>>();
  const owed = (limit: BankLimitRow, on: string): Decimal => {
    const known = owedOn.get(on) ?? owedByBank(productsOn(db, companyIds, on), on);
    owedOn.set(on, known);
    return known.get(owedAtBank(limit)) ?? ZERO;
  };
  return (limit: BankLimitRow): Decimal => {
    const isLater = (date: string | null) => date !== null && date > limit.reportDate && date <= day;
    const mayHaveGrown = rows.some(
      (row) => owedAtBank(row) === owedAtBank(limit) && (isLater(row.usedDate) || isLater(row.riskDate)),
    );
    return mayHaveGrown ? owed(limit, day).minus(owed(limit, limit.reportDate)) : ZERO;
  };
}

function owedByBank(
  { products, payments }: ReturnType<typeof productsOn>,
  day: string,
): Map<string, Decimal> {
  const paymentsOf = Map.groupBy(payments, ({ productId }) => productId);
  const owed = new Map<string, Decimal>();
  for (const product of products) {
    const key = owedAtBank(product);
    owed.set(
      key,
      (owed.get(key) ?? ZERO).plus(owedRisk(product, day, paymentsOf.get(product.id)).value ?? ZERO),
    );
  }
  return owed;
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
  const drawnSince = drawnReader(db, companyIds, day);
  return listOpenLimits(db, companyIds).map((row) => {
    const renewal = lapsed.find(
      ({ companyId, bankId, renewalDate }) =>
        companyId === row.companyId && bankId === row.bankId && renewalDate >= row.reportDate,
    );
    const drawn = drawnSince(row);
    return {
      ...toEngineLimit(row),
      ...(renewal && { lapsedOn: renewal.renewalDate }),
      ...(drawn.greaterThan(0) && { drawnSince: drawn }),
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
