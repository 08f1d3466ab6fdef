/*
 * Compares a bank's quote for closing a loan early with what the loan would still cost if kept to
 * its end. loanReader is the common core: it loads plans, payments and interest for a set of
 * products and returns a function that sums up one of them. The product list, the basis of a saved
 * decision and the settlement itself all take their owed amount from it, so they agree on what a
 * loan still asks for. Both functions that take a request context check access to loans before
 * they read any record.
 */
import { productLabel } from '#shared/banka/kredi/product.ts';
import { isSeparatePaymentProduct } from '#shared/banka/kredi/product-types.ts';
import { toEngineInstallment, toEngineProduct } from '#shared/banka/kredi/records.ts';
import { remaining, remainingPayments } from '#shared/banka/kredi/remaining.ts';
import { interestDue, interestFigure } from '#shared/banka/maliyet/loan-service.ts';
import { ENGINE_VERSION } from '#shared/data/versions.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { earlySettlement } from '#shared/karar/deneme/early-settlement.ts';
import type { EarlySettlementInput } from '#shared/karar/deneme/inputs.ts';
import type { EarlySettlementResult, SettlementProduct } from '#shared/karar/deneme/results.ts';
import { moneyCell } from '#shared/karar/hesap/output.ts';
import { erkenKapamaYevmiyesi } from '#shared/karar/kayitlar/early-settlement.ts';
import { combineSum } from '#shared/money/combine.ts';
import type { Figure } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import type { Basis } from '#shared/money/settled.ts';
import { formatMoney } from '#shared/text/display.ts';
import { compareText } from '#shared/text/folding.ts';
import { figuresToDto, toCappedFigureDto } from '#shared/wire/figure-dto.ts';
import { earlierTermsOf } from '../../banka/products/earlier-terms.ts';
import { loadLabeler } from '../../banka/risk/risk-data.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { products } from '../../db/schema/index.ts';
import { listInstallments } from '../../db/stores/banka/installments.ts';
import { listProducts, type ProductRow } from '../../db/stores/banka/products.ts';
import { listPayments } from '../../db/stores/nakit/payments.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireOwned } from '../../router/guards.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { assertLoansReadable } from '../access.ts';

const UNTAXED_INTEREST =
  'Kalan ödemedeki faize BSMV ve KKDF dahil değildir; bankanın kapama tutarında vergi varsa fark gerçekte daha yüksektir.';

/** Kept to its end a loan costs its interest, too: without it the comparison would say nothing. */
const withInterest = (principal: Figure, interest: Figure): Figure =>
  interest.value ? { ...combineSum([principal, interest], 'para'), note: interest.note } : interest;

/** Reads the plans and valid payments of some products at once, and tells of each what it still asks for. */
function loanReader(db: Db, rows: readonly ProductRow[], asOf: string) {
  // The records of all the rows are fetched up front and grouped by product, so reading one loan
  // afterwards needs no query for its plan or payments.
  const productIds = rows.map(({ id }) => id);
  const labeler = loadLabeler(db);
  const plans = Map.groupBy(
    listInstallments(db, { productIds }).map(toEngineInstallment),
    (row) => row.productId,
  );
  // Only payments with the status gecerli are fetched; those of another status don't lower the
  // debt.
  const payments = Map.groupBy(
    listPayments(db, { productIds, statuses: ['gecerli'] }),
    (row) => row.productId,
  );
  // Inside this function the name hides the imported products table, so a query on that table
  // can't be written here without renaming one of them.
  const products = rows.map(toEngineProduct);
  const interestOf = interestDue({
    products,
    asOf,
    labeler,
    payments: [...payments.values()].flat(),
    earlierTerms: earlierTermsOf(db, rows),
  });
  // Expects a row from the list given to loanReader. Another row would find no plan and no
  // payments and look like a loan on which nothing was ever paid.
  return (row: ProductRow) => {
    const plan = plans.get(row.id) ?? [];
    const product = toEngineProduct(row);
    // A fixed tuple, so that remaining and remainingPayments get the very same arguments and the
    // total can't be built on other records than the items.
    const records = [product, plan, payments.get(row.id) ?? [], labeler] as const;
    const principal = remaining(...records);
    const interest = interestOf(row.id);
    // An unknown principal is handed on as it is. With a known principal but unknown interest,
    // withInterest returns the interest figure, so the owed amount has no value either and its
    // note tells why.
    return {
      label: `${productLabel(row, labeler)} · ${row.currency}`,
      bankName: labeler.bank(row.bankId),
      installmentCount: plan.length,
      hasInterest: interest.payments.length > 0,
      owed: principal.value ? withInterest(principal, interestFigure(product, interest, labeler)) : principal,
      // A function, because only the settlement shows the items and the product list needn't build
      // them. Interest payments aren't instalments of the plan, hence their 0 for both number and
      // count.
      items: () => [
        ...remainingPayments(...records),
        ...interest.payments.map(({ dueDate, amount }) => ({
          seqNo: 0,
          count: 0,
          dueDate,
          remaining: amount,
        })),
      ],
    };
  };
}

/**
 * Stands in for a missing maturity in the sort only. As text it comes after a date such as
 * 2026-03-20, which puts open-ended loans last.
 */
const NO_MATURITY = '9999';

export function listSettlementProducts(ctx: HandlerContext, companyId: string): SettlementProduct[] {
  const { db, nowDate } = ctx;
  assertLoansReadable(ctx);
  requireCompany(db, companyId);
  // These are the same two conditions that computeEarlySettlement enforces, so the list offers no
  // loan that the tool would then refuse. A change to one needs a change to the other.
  const rows = listProducts(db, { companyIds: [companyId], statuses: ['aktif'] }).filter(
    (row) => !isSeparatePaymentProduct(row),
  );
  const read = loanReader(db, rows, localDateIso(nowDate));
  // Ordered by bank, then product type, then maturity: compareText gives 0 on a tie, and the ||
  // moves on to the next criterion.
  return rows
    .map((row) => {
      const { label, bankName, installmentCount, owed } = read(row);
      return { ...row, label, bankName, installmentCount, remaining: toCappedFigureDto(owed) };
    })
    .sort(
      (a, b) =>
        compareText(a.bankName, b.bankName) ||
        compareText(a.productType, b.productType) ||
        compareText(a.maturityDate ?? NO_MATURITY, b.maturityDate ?? NO_MATURITY),
    );
}

/**
 * What a loan asks for until its end as its records stand now, seen from a day; none once it is closed: what was decided
 * of it then stays as it is.
 */
export function owedBasis(db: Db, productId: string, asOf: string): Basis | null {
  const product = findById({ db }, products, productId);
  // Null and the empty basis are different answers: null is for a closed loan, empty for one that
  // is missing, in another inactive state, or active with an amount that can't be computed.
  if (product?.status === 'kapali') return null;
  if (product?.status !== 'aktif') return {};
  const { owed } = loanReader(db, [product], asOf)(product);
  return owed.value ? { 'kredinin kalan ödemesi': formatMoney(owed.value, product.currency) } : {};
}

export function computeEarlySettlement(
  ctx: HandlerContext,
  companyId: string,
  input: EarlySettlementInput,
): EarlySettlementResult {
  assertLoansReadable(ctx);
  requireCompany(ctx.db, companyId);
  const { productId, validUntil } = input;
  // The product is looked up together with the company, so an id that belongs to another company
  // doesn't get through.
  const product = requireOwned(ctx, products, { id: productId, companyId }, 'Ürün');
  if (product.status !== 'aktif')
    throw new ZvError('DOGRULAMA', 'Yalnız aktif bir kredi için erken kapama denenebilir.');
  if (isSeparatePaymentProduct(product))
    throw new ZvError(
      'DOGRULAMA',
      'Çek kredisi ve teminat mektupları için erken kapama denemesi yapılamaz; kesin nakit çıkışı değildir.',
    );

  const { currency } = product;
  const asOf = localDateIso(ctx.nowDate);
  const loan = loanReader(ctx.db, [product], asOf)(product);
  // The day is fixed once above and serves the owed amount, the comparison and the journal alike;
  // a call that runs over midnight can't mix two days.
  const result = earlySettlement(loan.owed, input, asOf);
  // Has to happen before the result is converted below, or the note wouldn't be certain to reach
  // the reply.
  if (loan.hasInterest) result.notes.push(UNTAXED_INTEREST);
  const journal = erkenKapamaYevmiyesi(result, {
    currency,
    quote: fromMinor(input.quoteMinor),
    fee: fromMinor(input.feeMinor),
    asOf,
  });
  // The journal key is left out altogether when there are no entries, rather than sent as an empty
  // list.
  return {
    ...figuresToDto(result),
    ...(journal.length > 0 && { journal }),
    companyId,
    productId,
    currency,
    productLabel: loan.label,
    asOf,
    validUntil,
    remainingItems: loan.items().map(({ seqNo, count, dueDate, remaining: rest }) => ({
      seqNo,
      count,
      dueDate,
      remaining: moneyCell(rest),
    })),
    engineVersion: ENGINE_VERSION,
  };
}
