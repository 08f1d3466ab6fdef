// A product's instalments. Its maturity follows the last of them.
import { PARTS_ABOVE_TOTAL, partsExceedTotal } from '#shared/banka/kayit/rules.ts';
import { isInstallmentProduct } from '#shared/banka/kredi/product.ts';
import { installmentStatusOf } from '#shared/banka/kredi/terms.ts';
import type { installmentsUpdate, PlanLine } from '#shared/contracts/banka/products.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { monthOf } from '#shared/dates/months.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, refusal, ZvError } from '#shared/errors/zv-error.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { capitalized, compareText } from '#shared/text/folding.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { installments, products } from '../../db/schema/index.ts';
import { type InstallmentRow, listInstallments } from '../../db/stores/banka/installments.ts';
import type { ProductRow } from '../../db/stores/banka/products.ts';
import { listPayments } from '../../db/stores/nakit/payments.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import { onlyPostpones } from '../../router/month-check.ts';
import { announce } from '../records/writer.ts';

/**
 * Asks for each touched month once, however many instalments fall into it.
 */
function assertPlanOpen(
  ctx: HandlerContext,
  product: ProductRow,
  touched: readonly { dueDate: string }[],
): void {
  for (const month of new Set(touched.map(({ dueDate }) => monthOf(dueDate))))
    ctx.assertMonthOpen(product.companyId, month);
}

/**
 * Shared by the new plan and the single correction: the company must be active and the product
 * neither closed nor archived.
 */
function assertActive(ctx: HandlerContext, { companyId, status }: ProductRow): void {
  requireActiveCompany(ctx, companyId);
  if (status !== 'aktif') throw refusal('Kapalı veya arşivdeki ürünün taksit planı değiştirilemez.');
}

/** Otherwise the product couldn't be edited any more, for its maturity is the plan's. */
function assertMaturesAfterUse({ usedDate }: ProductRow, maturityDate: string | undefined): void {
  // ISO days compare as text. Maturing on the very day of use is allowed, and if either day is
  // missing there is nothing to compare.
  if (usedDate && maturityDate && maturityDate < usedDate)
    throw refusal(
      `Son taksitin vadesi, ürünün kullanım tarihinden (${formatDateTR(usedDate)}) önce olamaz. Taksit vadelerini ya da kullanım tarihini düzeltin.`,
    );
}

/** Cancels the plan in force and writes the lines in its place. */
export function replaceInstallmentPlan(
  ctx: HandlerContext,
  product: ProductRow,
  productVersion: number,
  lines: readonly PlanLine[],
  reason: string,
): { product: ProductRow; installments: InstallmentRow[] } {
  // All checks stand before the first write, so a refused plan leaves the old one untouched.
  assertActive(ctx, product);
  if (!isInstallmentProduct(product))
    throw refusal(
      'Bu ürün taksitli değil. Önce ürünün taksit sıklığını (aylık, 3 ayda bir veya özel) seçin.',
    );
  const current = listInstallments(ctx.db, { productIds: [product.id] });
  // One paid or part-paid instalment, or one whose status isn't `bekliyor`, blocks the whole
  // replacement, because cancelling it would cut its payment off from the plan in force.
  if (current.some(({ paidMinor, status }) => paidMinor > 0 || status !== 'bekliyor'))
    throw refusal(
      'Bu planda ödeme kaydı olan taksitler var. Planı yeniden oluşturmak yerine taksitleri tek tek düzenleyin.',
    );
  // The index counts from 0 and the message from 1: a fault at index 2 is reported as instalment
  // 3.
  const overfull = lines.findIndex(partsExceedTotal);
  if (overfull >= 0) throw refusal(`${overfull + 1}. taksit: ${PARTS_ABOVE_TOTAL}`);
  assertMaturesAfterUse(
    product,
    lines
      .map(({ dueDate }) => dueDate)
      .sort()
      .at(-1),
  );
  // The months of the old lines count as well as those of the new ones, since cancelling changes
  // the old months too.
  assertPlanOpen(ctx, product, [...current, ...lines]);

  // The old instalments stay on record with the status `iptal`; they aren't deleted.
  for (const { id, version } of current)
    saveWithHistory(installments, { id, version, status: 'iptal' }, ctx.repo, reason, { action: 'status' });
  // Lines may come in any order. Sorting them by due date first gives the numbers their order, so
  // lines due on 15 March and 15 February become 2 and 1, and it puts the latest due date last for
  // the maturity below.
  const written = lines
    .toSorted((a, b) => compareText(a.dueDate, b.dueDate))
    .map(({ paid, ...line }, index) => {
      // The `paid` mark isn't stored itself. It becomes a paid amount equal to the total, from
      // which the status follows.
      const paidMinor = paid ? line.totalMinor : 0;
      const status = installmentStatusOf(paidMinor, line.totalMinor);
      return saveWithHistory(
        installments,
        { ...line, productId: product.id, seqNo: index + 1, paidMinor, status },
        ctx.repo,
        reason,
      );
    });
  // The version is the one the caller passed in, not that of the row at hand, so the save speaks
  // of the product as the user saw it. An empty plan clears the maturity.
  const matured = { id: product.id, version: productVersion, maturityDate: written.at(-1)?.dueDate ?? null };
  return { product: saveWithHistory(products, matured, ctx.repo, reason), installments: written };
}

/**
 * Brings the maturity in line after an instalment was changed, so it must run after that change is
 * saved. It takes the last row in the order that `listInstallments` gives. Without instalments, or
 * if the day is the same, nothing is written and the product gets no needless new version.
 */
export function syncProductMaturity(ctx: HandlerContext, productId: string, reason: string): void {
  const product = findById(ctx, products, productId);
  const maturityDate = listInstallments(ctx.db, { productIds: [productId] }).at(-1)?.dueDate;
  if (!product || !maturityDate || maturityDate === product.maturityDate) return;
  assertMaturesAfterUse(product, maturityDate);
  saveWithHistory(products, { id: productId, version: product.version, maturityDate }, ctx.repo, reason);
}

export function correctInstallment(
  { companyId, paidMark, ...input }: InputOf<typeof installmentsUpdate>,
  ctx: HandlerContext,
) {
  // A missing instalment, a cancelled one and one of another company end in the same error, so the
  // answer doesn't tell which it was.
  const before = findById(ctx, installments, input.id);
  const product = before && findById(ctx, products, before.productId);
  if (!before || before.status === 'iptal' || product?.companyId !== companyId)
    throw new ZvError('BULUNAMADI', bulunamadiIletisi('Taksit'));
  assertActive(ctx, product);
  // What was never paid is still owed, whichever month was closed meanwhile.
  const isOwed = (paidMark || before.status !== 'odendi') && onlyPostpones(before, input);
  // Taking back a paid mark without moving the day asks for no open month. If an owed instalment
  // is put off from a closed March to May, May alone must be open. Any other correction needs both
  // the old and the new month open.
  const takesBack = isOwed && paidMark && input.dueDate === before.dueDate;
  if (!takesBack) assertPlanOpen(ctx, product, isOwed ? [input] : [before, input]);
  // A mark can be taken back here only if no valid payment record stands behind it; otherwise the
  // instalment would be unpaid while its payment still counted.
  if (paidMark && listPayments(ctx.db, { installmentId: before.id, statuses: ['gecerli'] }).length)
    throw fieldError('paidMark', 'Bu taksitin ödeme kaydı var. Önce ödemeyi geri alın.');
  // Taking back the mark sets the paid amount to 0, so the test below then allows a lower total.
  // Otherwise an instalment with 500.00 paid can't be lowered to 400.00.
  const paidMinor = paidMark ? 0 : before.paidMinor;
  if (input.totalMinor < paidMinor)
    throw fieldError(
      'totalMinor',
      `Taksit tutarı, ödenen ${formatMoneyMinor(paidMinor, product.currency)} tutarından az olamaz. Önce ödemeyi geri alın.`,
    );
  if (partsExceedTotal(input)) throw fieldError('totalMinor', capitalized(PARTS_ABOVE_TOTAL));

  // The status is worked out anew from both amounts: raising the total of a fully paid instalment
  // may leave part of it open.
  const status = installmentStatusOf(paidMinor, input.totalMinor);
  // A day to which the old due date was put off says nothing of the new one.
  const followupDate = input.dueDate === before.dueDate ? before.followupDate : null;
  // Saved before the maturity is synced, because `syncProductMaturity` reads the instalments back
  // from the database.
  const after = saveWithHistory(installments, { ...input, paidMinor, status, followupDate }, ctx.repo);
  syncProductMaturity(ctx, product.id, 'Taksit vadesi düzeltildi');
  announce(ctx, { table: 'installments', id: after.id, companyId, before, after });
  return after;
}
