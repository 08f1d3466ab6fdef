/*
 * Works out what loans without a repayment plan pay within a span of days, and what of them is
 * overdue. The products, payments, plan counts and histories are read once, and the two returned
 * functions answer for one company at a time from that shared data without another query.
 * `payments` gathers the loans that count, adds those that replaced them and the interest due
 * before a plan began, and then takes out principal that a newer loan refinanced.
 */
import { type EarlierTerms, sinceFirstUse } from '#shared/banka/kredi/debt.ts';
import { makeLabeler } from '#shared/banka/kredi/labeler.ts';
import { isInstallmentProduct, productSpan } from '#shared/banka/kredi/product.ts';
import { type EngineProduct, toEngineProduct } from '#shared/banka/kredi/records.ts';
import { refinancedBy, takesPlaceOf } from '#shared/banka/kredi/refinanced.ts';
import { remainingOfProduct } from '#shared/banka/kredi/remaining.ts';
import { untilTheirPlans } from '#shared/banka/maliyet/financing-cost.ts';
import { isLoanWithoutPlan, loanPayments } from '#shared/banka/maliyet/loan-service.ts';
import { compareKeys } from '#shared/dates/compare-keys.ts';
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
  // Closed loans are read as well, because a span may reach back to days on which they were still
  // paid. `overdue` leaves them out itself.
  const products = listProducts(db, { companyIds, statuses: ['aktif', 'kapali'] });
  const loans = products.filter((row) => isLoanWithoutPlan(toEngineProduct(row)));
  const plans = countInstallments(
    db,
    loans.map(({ id }) => id),
  );
  // A loan with even one instalment on record is dropped here, so its payments aren't counted
  // beside its plan.
  const rows = loans.filter(({ id }) => !plans.get(id));
  // The earlier of first use and entry: used on 2024-03-01 and entered on 2024-03-05 gives
  // 2024-03-01. Both begin with the ISO day and so compare as text; the last filter of `payments`
  // cuts them to ten characters.
  const knownSince = new Map(
    rows.map(({ id, usedDate, createdAt }) => [id, usedDate && usedDate < createdAt ? usedDate : createdAt]),
  );
  const terms = { earlierTerms: earlierTermsOf(db, rows), payments: paymentsWithoutPlan(db, rows) };
  const withPlan = products.filter(isInstallmentProduct);
  // Loans that have a plan now but may have had none earlier; they come with a history of their
  // own.
  const turned = untilTheirPlans(withPlan.map(toEngineProduct), earlierTermsOf(db, withPlan));
  const labeler = makeLabeler({ banks: listBanks(db, { includeArchived: true }) });
  const ofCompany = Map.groupBy(rows.map(toEngineProduct), ({ companyId }) => companyId);
  const overdue: PlanlessLoans['overdue'] = (companyId, asOf) =>
    (ofCompany.get(companyId) ?? []).flatMap((product) => {
      const owed = remainingOfProduct(product, terms.payments);
      const isDue = product.status === 'aktif' && product.maturityDate && product.maturityDate <= asOf;
      return isDue && owed?.greaterThan(0) ? { currency: product.currency, amount: owed } : [];
    });
  // Products with a plan are in here too, since they can also take a loan's place. The sort comes
  // before the grouping, so each company's loans stay in order of use, which the loop over the
  // successors needs.
  const lentBy = Map.groupBy(
    products
      .map((row) => sinceFirstUse(toEngineProduct(row), terms.earlierTerms))
      .filter(({ usedDate }) => usedDate && usedDate <= today)
      .sort((a, b) => compareKeys(a.usedDate, b.usedDate)),
    ({ companyId }) => companyId,
  );
  // With `heldOn`, a loan counts if its span covers that day. Without it, any loan used by today
  // counts, and one without a use date is taken as used.
  const payments: PlanlessLoans['payments'] = (companyId, { from, to, heldOn }) => {
    const own = ofCompany.get(companyId) ?? [];
    const paidBy = (some: readonly EngineProduct[], asOf: string) =>
      loanPayments({ ...terms, products: some, asOf, labeler }, { from, to });
    const isHeld = (earlierTerms: EarlierTerms) => (product: EngineProduct) => {
      const first = sinceFirstUse(product, earlierTerms);
      return heldOn ? holdsOn(productSpan(first), heldOn) : (first.usedDate ?? '') <= today;
    };
    // `filter` keeps the same objects as in `own`, so the `includes` test further down can compare
    // by identity.
    const held = own.filter(isHeld(terms.earlierTerms));
    const paid = paidBy(held, heldOn ?? today);
    const untilPlan = turned.products.filter(
      (loan) => loan.companyId === companyId && isHeld(turned.earlierTerms)(loan),
    );
    // Their principal is in their plans.
    const firstInterest = loanPayments(
      { ...turned, products: untilPlan, asOf: heldOn ?? today, labeler },
      { from, to },
    ).filter(({ interest }) => !interest.isZero());
    const lent = lentBy.get(companyId) ?? [];
    if (heldOn) {
      const plansOfDay = lent.filter((one) => isInstallmentProduct(one) && holdsOn(productSpan(one), heldOn));
      // What took the place of a loan that stood on the day is still the debt of that day.
      for (const next of lent.filter(({ usedDate }) => (usedDate ?? '') > heldOn)) {
        // A successor with a plan isn't in `own` and is passed over here. The payments found are
        // pushed onto `paid` while the loop runs, so chains are followed: if B replaced A and C
        // replaced B, B's repayment is already there when C is looked at. This works because the
        // successors come in order of use.
        const loan = own.find(({ id }) => id === next.id);
        const isOfDay =
          paid.some(({ product, dueDate, isRepaid }) => isRepaid && takesPlaceOf(next, product, dueDate)) ||
          plansOfDay.some((plan) => takesPlaceOf(next, plan, null));
        if (loan && !held.includes(loan) && isOfDay) paid.push(...paidBy([loan], next.usedDate ?? today));
      }
    }
    // Principal that a newer loan paid off is no money out: of 100 repaid with 70 refinanced, 30
    // stay. A payment left with neither principal nor interest is dropped, unless its amount is
    // unknown.
    const refinanced = refinancedBy(lent);
    return (
      [...paid, ...firstInterest]
        .map((payment) => {
          const { product, dueDate, principal, isRepaid } = payment;
          if (!isRepaid) return payment;
          return { ...payment, principal: principal.minus(refinanced(product, dueDate, principal)) };
        })
        .filter(({ principal, interest, unknown }) => unknown || !principal.plus(interest).isZero())
        // Nobody asks for the terms of a loan that was entered later.
        .filter(({ product: { id }, unknown }) => !unknown || (knownSince.get(id) ?? '').slice(0, 10) <= to)
        .map(({ product: { id, currency, doubt }, ...payment }) => ({ id, currency, doubt, ...payment }))
    );
  };
  return { payments, overdue };
}
