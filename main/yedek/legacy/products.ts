// A product of the former program carries its plan and its receipts; the three are taken over together.
import { z } from 'zod';
import { DBS_PRODUCT_TYPE, defaultCashNoncash, findProductType } from '#shared/banka/kredi/product-types.ts';
import { installmentStatusOf } from '#shared/banka/kredi/terms.ts';
import { currencySchema, isoDateSchema } from '#shared/contracts/fields.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { bigIntToMinor, sumMinor } from '#shared/money/minor.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { compareText } from '#shared/text/folding.ts';
import { type NewRecord, saveWithHistory } from '../../db/history/save.ts';
import { installments, payments, products } from '../../db/schema/index.ts';
import { listInstallments } from '../../db/stores/banka/installments.ts';
import { listPayments } from '../../db/stores/nakit/payments.ts';
import { assertMonthOpen } from '../../router/month-check.ts';
import { bankIdOf, dateOrNone, joined, lira, textOrNone, userIdOf } from './fields.ts';
import type { LegacyImporter, LegacyRun } from './importer.ts';
import { jsonText } from './json-text.ts';
import { idOfLegacyRecord, saveLegacyRecord } from './legacy-record.ts';

/**
 * Whole cents from zero upwards; a fraction or a negative amount fails the row.
 */
const cents = z.int().nonnegative();

/**
 * Amounts in the plan are already in cents, whereas those of the receipts go through lira first.
 * The split into principal, interest and commission may be missing, as may the paid flag.
 */
const plan = z.object({
  drawnAmountCents: cents.nullish(),
  drawnDate: dateOrNone,
  installments: z.array(
    z.object({
      id: z.string().min(1),
      due: isoDateSchema,
      amountCents: cents,
      principalCents: cents.nullish(),
      interestCents: cents.nullish(),
      commissionCents: cents.nullish(),
      paid: z.boolean().nullish(),
    }),
  ),
});

/**
 * What lira makes of the amount must then pass as whole cents, so a receipt with a negative amount
 * is refused.
 */
const receipt = z.object({
  id: z.string().min(1),
  installmentId: textOrNone,
  amount: lira.pipe(cents),
  paidAt: isoDateSchema,
  note: textOrNone,
  actor: textOrNone,
  voidedAt: textOrNone,
  voidedBy: textOrNone,
  voidReason: textOrNone,
});

/**
 * The plan may be null or missing, but the receipts may not: a product without payments has to
 * bring an empty list. A fault in the plan or in one receipt fails the whole product.
 */
const productRow = z.object({
  id: z.string().min(1),
  bank_id: z.string(),
  company: z.string(),
  title: z.string().trim().min(1),
  currency: currencySchema,
  amount_cents: cents,
  limit_cents: cents.default(0),
  due: dateOrNone,
  status: z.string(),
  payment_plan: jsonText.pipe(plan).nullish(),
  receipts: jsonText.pipe(z.array(receipt)),
});
type LegacyProduct = z.output<typeof productRow>;
type SavedProduct = NewRecord<typeof products> & { id: string };

/**
 * Loans and DBS products are imported in the same way and differ in how the product type is found.
 * A loan takes it from its title, or keeps the title where no type is known by it; a DBS product
 * has a fixed type.
 */
const productImporter = (kind: string, label: string, typeOf: (title: string) => string): LegacyImporter => ({
  table: 'records',
  kind,
  label,
  importRow(row, run) {
    const legacy = productRow.parse(row);
    const id = idOfLegacyRecord('products', legacy.id);
    const product = productValues(legacy, typeOf(legacy.title), run);
    const outcome = saveLegacyRecord(products, id, product, run, run.lastVersionOf(legacy.id));
    // When the product counts as existing, its plan and receipts stay untouched as well.
    if (outcome === 'existing') return outcome;
    const saved = { ...product, id };
    // The plan is saved first, being an argument of the call: the receipts need its map to find
    // their instalments.
    saveReceipts(legacy, saved, savePlan(legacy, saved, run), run);
    return outcome;
  },
});

export const legacyProducts: readonly LegacyImporter[] = [
  productImporter('loan', 'Kredi', (title) => findProductType(title)?.name ?? title),
  productImporter('dbs', 'DBS', () => DBS_PRODUCT_TYPE.value),
];

/**
 * The maturity is the latest due date of the plan, so instalments due in March and January give
 * the one in March; the product's own due date serves when there are no instalments. ISO dates
 * sort correctly as text, and map has made a new array, so sorting leaves the plan's order alone.
 */
function productValues(legacy: LegacyProduct, productType: string, run: LegacyRun) {
  const { title, currency, limit_cents: limit, payment_plan: plan } = legacy;
  const dues = plan?.installments.map(({ due }) => due).sort() ?? [];
  // The note keeps the title where the type does not already tell it. For a loan both sides of
  // that comparison are worked out alike, so this concerns DBS products. A limit of 0 is not
  // mentioned.
  return {
    companyId: run.companyIdOf(legacy.company),
    bankId: bankIdOf(run, legacy.bank_id),
    productType,
    cashNoncash: defaultCashNoncash(productType),
    currency,
    usedAmountMinor: plan?.drawnAmountCents ?? null,
    usedDate: plan?.drawnDate ?? null,
    currentRiskMinor: legacy.amount_cents,
    maturityDate: dues.at(-1) ?? legacy.due,
    installmentFrequency: dues.length ? 'ozel' : 'yok',
    status: legacy.status === 'Aktif' ? 'aktif' : 'kapali',
    note: joined([
      (findProductType(title)?.name ?? title) !== productType && title,
      limit > 0 && `Eski programdaki limit: ${formatMoneyMinor(limit, currency)}`,
    ]),
  } satisfies NewRecord<typeof products>;
}

/** Makes the backup's plan the one in force; gives the instalments' ids by those that they had there. */
function savePlan(
  legacy: LegacyProduct,
  { id: productId, companyId }: SavedProduct,
  run: LegacyRun,
): Map<string, string> {
  // Sorted by due date because seqNo is counted from this order, starting at 1.
  const lines = (legacy.payment_plan?.installments ?? []).toSorted((a, b) => compareText(a.due, b.due));
  // Voided receipts do not count as paid. Receipts that name no instalment end up in a group that
  // no line asks for.
  const received = Map.groupBy(
    legacy.receipts.filter(({ voidedAt }) => !voidedAt),
    ({ installmentId }) => installmentId,
  );
  const ids = new Map<string, string>();
  for (const [index, line] of lines.entries()) {
    const id = idOfLegacyRecord('installments', `${legacy.id}\n${line.id}`);
    const amounts = (received.get(line.id) ?? []).map(({ amount }) => amount);
    // The paid flag outweighs the receipts. A line of 10000 cents with receipts of 4000 and 2500
    // has 6500 paid; with the flag set it has 10000, whatever its receipts add up to.
    const paidMinor = line.paid ? line.amountCents : bigIntToMinor(sumMinor(amounts));
    const installment = {
      productId,
      seqNo: index + 1,
      dueDate: line.due,
      totalMinor: line.amountCents,
      principalMinor: line.principalCents ?? null,
      interestMinor: line.interestCents ?? null,
      commissionMinor: line.commissionCents ?? null,
      paidMinor,
      status: installmentStatusOf(paidMinor, line.amountCents),
    };
    saveLegacyRecord(installments, id, installment, run);
    // Entered whatever saveLegacyRecord answered: an instalment missing from this map would be
    // cancelled below and its receipts would lose their link.
    ids.set(line.id, id);
  }
  const inForce = new Set(ids.values());
  // Instalments that the product has here but the backup's plan lacks are cancelled, not deleted.
  // The month of their due date is checked before each change.
  for (const { id, version, dueDate } of listInstallments(run.repo.db, { productIds: [productId] })) {
    if (inForce.has(id)) continue;
    assertMonthOpen(run.repo.db, companyId, dueDate);
    saveWithHistory(installments, { id, version, status: 'iptal' }, run.repo, run.reason, {
      action: 'status',
    });
  }
  return ids;
}

/**
 * Saves the receipts, voided ones as 'iptal', and then refuses the product if it has valid
 * payments here that the backup does not know. The refusal comes after the writes, so taking them
 * back is up to the caller of the importer.
 */
function saveReceipts(
  legacy: LegacyProduct,
  { id: productId, companyId, bankId, currency }: SavedProduct,
  planIds: ReadonlyMap<string, string>,
  run: LegacyRun,
): void {
  const saved = new Set<string>();
  for (const receipt of legacy.receipts) {
    const id = idOfLegacyRecord('payments', `${legacy.id}\n${receipt.id}`);
    // A receipt that names no instalment, or one outside the plan, is still saved, as a payment of
    // the product alone.
    const payment = {
      companyId,
      bankId,
      currency,
      productId,
      installmentId: planIds.get(receipt.installmentId ?? '') ?? null,
      paidDate: receipt.paidAt,
      amountMinor: receipt.amount,
      description: receipt.note,
      paidBy: userIdOf(run, receipt.actor),
      status: receipt.voidedAt ? ('iptal' as const) : ('gecerli' as const),
      reversedAt: receipt.voidedAt,
      reversedBy: userIdOf(run, receipt.voidedBy),
      reverseReason: receipt.voidReason,
    };
    saveLegacyRecord(payments, id, payment, run);
    saved.add(id);
  }
  // The backup's plan knows nothing of what was paid here since.
  const valid = listPayments(run.repo.db, { productIds: [productId], statuses: ['gecerli'] });
  if (valid.some(({ id }) => !saved.has(id)))
    throw new ZvError(
      'DOGRULAMA',
      'Üründe yedekte bulunmayan ödeme kayıtları olduğu için ürün güncellenmedi.',
    );
}
