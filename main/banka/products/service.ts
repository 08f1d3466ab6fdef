/*
 * Serves the products and their instalments: listing with computed figures, creating and editing,
 * and proposing, replacing or correcting a plan. Requests for the list are answered here from
 * rows, plans and payments that are read together. Edits of products go through the shared record
 * writer, and changes of a plan go to the plan functions, which also keep the product's maturity
 * in step. Registering also hands the reader for loans without a plan to the part that works out
 * the rates.
 */
import { CLOSABLE_STATUSES } from '#shared/banka/kayit/vocabulary.ts';
import { groupInstallments, isPastDue } from '#shared/banka/kredi/product.ts';
import { toEngineInstallment } from '#shared/banka/kredi/records.ts';
import { remaining, remainingPayments } from '#shared/banka/kredi/remaining.ts';
import { generateFixedPlan } from '#shared/banka/plan/fixed-plan.ts';
import { currentRisk } from '#shared/banka/risk/current-risk.ts';
import {
  installmentsGenerate,
  installmentsList,
  installmentsReplacePlan,
  installmentsUpdate,
  productContracts,
} from '#shared/contracts/banka/products.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { figure } from '#shared/money/figure.ts';
import { decimalToMinor, fromMinor } from '#shared/money/minor.ts';
import { figuresToCappedDto } from '#shared/wire/figure-dto.ts';
import { products } from '../../db/schema/index.ts';
import { listInstallments } from '../../db/stores/banka/installments.ts';
import { listProducts } from '../../db/stores/banka/products.ts';
import { loansWithoutPlan } from '../../oran/advanced/loans.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireOwned } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { announce, listFilter, recordWriter } from '../records/writer.ts';
import { loadLabeler, paymentsWithoutPlan, riskProductOf } from '../risk/risk-data.ts';
import { planlessLoans } from './loans.ts';
import { correctInstallment, replaceInstallmentPlan } from './plan.ts';
import { validateProduct } from './validate.ts';

export function registerProductService(router: Router): void {
  // The rate code gets its reader through this slot instead of importing it from here, so
  // registration must come before anything there asks for these loans.
  loansWithoutPlan.provide({ reader: planlessLoans });
  router.handle(productContracts.list, listWithFigures, { aside: true });
  router.handle(productContracts.create, productWriter.create);
  router.handle(productContracts.update, productWriter.update);
  router.handle(productContracts.setStatus, productWriter.setStatus);
  router.handle(installmentsList, readPlan);
  router.handle(installmentsGenerate, proposePlan);
  router.handle(installmentsReplacePlan, replacePlan);
  router.handle(installmentsUpdate, correctInstallment);
}

/**
 * New and changed products both pass through `validateProduct`, and `aktif` is the one status
 * named as open.
 */
export const productWriter = recordWriter({
  table: products,
  subject: 'Ürün',
  open: ['aktif'],
  check: validateProduct,
});

/**
 * Looks a product up together with the company, so an id alone isn't enough to reach it.
 */
export const requireProduct = (
  ctx: HandlerContext,
  { productId, companyId }: Record<'productId' | 'companyId', string>,
) => requireOwned(ctx, products, { id: productId, companyId }, 'Ürün');

/**
 * Everything is read once for all rows and grouped by product; the loop then works from these
 * maps, so a long list costs no more queries than a short one.
 */
function listWithFigures(input: InputOf<typeof productContracts.list>, ctx: HandlerContext) {
  const { db } = ctx;
  const asOf = localDateIso(ctx.nowDate);
  const rows = listProducts(db, listFilter(ctx, input, CLOSABLE_STATUSES));
  const productIds = rows.map((row) => row.id);
  const plans = groupInstallments(listInstallments(db, { productIds }).map(toEngineInstallment));
  const paid = Map.groupBy(paymentsWithoutPlan(db, rows), (payment) => payment.productId);
  const labeler = loadLabeler(db);
  const toProduct = riskProductOf(db, rows);
  return rows.map((row) => {
    const product = toProduct(row);
    // A product without a plan or without payments has no entry in the maps and gets an empty
    // list.
    const [plan, payments] = [plans.get(row.id) ?? [], paid.get(row.id) ?? []];
    // A product that isn't active has no open payments, and so no next due date either.
    const open = row.status === 'aktif' ? remainingPayments(product, plan, payments, labeler) : [];
    // Takes the first open payment that has a day and skips those without one; this relies on
    // `remainingPayments` giving them in order of time.
    const nextDueDate = open.find(({ dueDate }) => dueDate)?.dueDate ?? null;
    const figures = {
      risk: currentRisk(product, asOf, payments, labeler),
      // Nothing is still to be paid on a loan that was settled early.
      remaining:
        row.status === 'aktif'
          ? remaining(product, plan, payments, labeler)
          : figure(ZERO, [], { unit: 'para' }),
    };
    return { ...row, ...figuresToCappedDto(figures), nextDueDate, overdue: isPastDue(nextDueDate, asOf) };
  });
}

/**
 * The product is checked against the company first, and the instalments are read by the id of the
 * row found.
 */
function readPlan(input: InputOf<typeof installmentsList>, ctx: HandlerContext) {
  const product = requireProduct(ctx, input);
  return { product, installments: listInstallments(ctx.db, { productIds: [product.id] }) };
}

/**
 * Only a proposal: nothing is stored until the lines come back through `replacePlan`. Amounts go
 * into the calculation as decimals and come out in minor units, and errors are returned beside the
 * lines instead of being thrown.
 */
function proposePlan({ installmentAmountMinor, ...request }: InputOf<typeof installmentsGenerate>) {
  const { errors, installments } = generateFixedPlan({
    ...request,
    installmentAmount: fromMinor(installmentAmountMinor),
  });
  return {
    errors,
    lines: installments.map(({ dueDate, total }) => ({ dueDate, totalMinor: decimalToMinor(total) })),
  };
}

function replacePlan(input: InputOf<typeof installmentsReplacePlan>, ctx: HandlerContext) {
  // `requireProduct` runs before the replacement, so a product of another company is turned away
  // before its plan is touched.
  const { companyId, productId: id, productVersion, lines } = input;
  const plan = replaceInstallmentPlan(
    ctx,
    requireProduct(ctx, input),
    productVersion,
    lines,
    'Taksit planı kaydedildi',
  );
  // The maturity is taken from the saved product, not from the request, because it follows from
  // the last line written.
  const after = { installmentCount: lines.length, maturityDate: plan.product.maturityDate };
  announce(ctx, { table: 'products', id, companyId, after });
  return plan;
}
