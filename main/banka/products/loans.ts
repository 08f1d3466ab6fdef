import { sinceFirstUse } from '#shared/banka/kredi/debt.ts';
import { makeLabeler } from '#shared/banka/kredi/labeler.ts';
import { productSpan } from '#shared/banka/kredi/product.ts';
import { toEngineProduct } from '#shared/banka/kredi/records.ts';
import { remainingOfProduct } from '#shared/banka/kredi/remaining.ts';
import { isLoanWithoutPlan, loanPayments } from '#shared/banka/maliyet/loan-service.ts';
import { holdsOn } from '#shared/dates/span.ts';
import type { Db } from '../../db/connection.ts';
import { listBanks } from '../../db/stores/banka/banks.ts';
import { countInstallments } from '../../db/stores/banka/installments.ts';
import { listProducts } from '../../db/stores/banka/products.ts';
import type { PlanlessLoans } from '../../oran/advanced/loans.ts';
import { paymentsWithoutPlan } from '../risk/risk-data.ts';
import { earlierTermsOf } from './earlier-terms.ts';

/** Reads the companies' loans without a plan once, and tells of each company what they pay within some days. */
export function planlessLoans(db: Db, companyIds: readonly string[], today: string): PlanlessLoans {
  const loans = listProducts(db, { companyIds, statuses: ['aktif', 'kapali'] }).filter((row) =>
    isLoanWithoutPlan(toEngineProduct(row)),
  );
  const plans = countInstallments(
    db,
    loans.map(({ id }) => id),
  );
  const rows = loans.filter(({ id }) => !plans.get(id));
  const knownSince = new Map(
    rows.map(({ id, usedDate, createdAt }) => [id, usedDate && usedDate < createdAt ? usedDate : createdAt]),
  );
  const terms = { earlierTerms: earlierTermsOf(db, rows), payments: paymentsWithoutPlan(db, rows) };
  const labeler = makeLabeler({ banks: listBanks(db, { includeArchived: true }) });
  const ofCompany = Map.groupBy(rows.map(toEngineProduct), ({ companyId }) => companyId);
  const overdue: PlanlessLoans['overdue'] = (companyId, asOf) =>
    (ofCompany.get(companyId) ?? []).flatMap((product) => {
      const owed = remainingOfProduct(product, terms.payments);
      const isDue = product.status === 'aktif' && product.maturityDate && product.maturityDate <= asOf;
      return isDue && owed?.greaterThan(0) ? { currency: product.currency, amount: owed } : [];
    });
  const payments: PlanlessLoans['payments'] = (companyId, { from, to, heldOn }) => {
    const products = (ofCompany.get(companyId) ?? []).filter((product) => {
      const held = sinceFirstUse(product, terms.earlierTerms);
      return heldOn ? holdsOn(productSpan(held), heldOn) : (held.usedDate ?? '') <= today;
    });
    return (
      loanPayments({ ...terms, products, asOf: heldOn ?? today, labeler }, { from, to })
        // Nobody asks for the terms of a loan that was entered later.
        .filter(({ product: { id }, unknown }) => !unknown || (knownSince.get(id) ?? '').slice(0, 10) <= to)
        .map(({ product: { id, currency, doubt }, ...payment }) => ({ id, currency, doubt, ...payment }))
    );
  };
  return { payments, overdue };
}
