import { costsError } from '#shared/banka/kredi/cost-terms.ts';
import { isDrawnAnew, isExtendedWhenDue, isInstallmentProduct } from '#shared/banka/kredi/product.ts';
import {
  defaultCashNoncash,
  findProductType,
  GUARANTEE_PRODUCT_TYPE,
  INSTALLMENT_PRODUCT_TYPE,
  isLetterOfCredit,
  isRevolvingProduct,
} from '#shared/banka/kredi/product-types.ts';
import { toEngineProduct } from '#shared/banka/kredi/records.ts';
import { isAfterRisk, remainingOfProduct } from '#shared/banka/kredi/remaining.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import type { Db } from '../../db/connection.ts';
import type { NewRecord } from '../../db/history/save.ts';
import type { products } from '../../db/schema/index.ts';
import { listInstallments } from '../../db/stores/banka/installments.ts';
import type { ProductRow } from '../../db/stores/banka/products.ts';
import { listPayments } from '../../db/stores/nakit/payments.ts';
import type { HandlerContext } from '../../router/context.ts';
import { assertBank } from '../records/references.ts';

type ProductValues = NewRecord<typeof products>;

/** The field beside which a message about the charges stands, by the words that name it. */
const FIELDS_OF_COSTS: readonly (readonly [words: RegExp, field: string])[] = [
  [/^Faiz başlangıcı/, 'interestStartDate'],
  [/aylık mı yıllık mı/, 'ratePeriod'],
  [/gün esasını/, 'dayBasis'],
  [/^Komisyon dönemini/, 'commissionPeriod'],
  [/omisyon tarihi/, 'commissionDate'],
  [/^Dönemsel komisyon|^Komisyon başlangıcı/, 'commissionStartDate'],
  [/^Komisyon/, 'commissionRate'],
];

function assertCostTerms(values: ProductValues): void {
  if (Number(values.interestRate) > 0) {
    if (!values.interestStartDate)
      throw fieldError('interestStartDate', 'Faizin işlemeye başladığı tarihi girin.');
    if (!values.maturityDate && !isRevolvingProduct(values))
      throw fieldError('maturityDate', 'Faizin hesaplanması için vadeyi girin.');
  }
  const message = costsError(
    toEngineProduct({
      id: 'yeni',
      status: 'aktif',
      closedFrom: null,
      version: 1,
      note: null,
      contractNo: null,
      usedAmountMinor: null,
      currentRiskMinor: null,
      riskDate: null,
      riskPaymentId: null,
      listPaidMinor: null,
      followupDate: null,
      principalMethod: null,
      cashNoncash: values.cashNoncash ?? defaultCashNoncash(values.productType),
      companyId: values.companyId,
      bankId: values.bankId,
      productType: values.productType,
      currency: values.currency,
      installmentFrequency: values.installmentFrequency ?? 'yok',
      usedDate: values.usedDate ?? null,
      maturityDate: values.maturityDate ?? null,
      interestRate: values.interestRate ?? null,
      ratePeriod: values.ratePeriod ?? null,
      dayBasis: values.dayBasis ?? null,
      interestStartDate: values.interestStartDate ?? null,
      commissionRate: values.commissionRate ?? null,
      commissionAmountMinor: values.commissionAmountMinor ?? null,
      commissionPeriod: values.commissionPeriod ?? null,
      commissionDate: values.commissionDate ?? null,
      commissionStartDate: values.commissionStartDate ?? null,
    }),
  );
  const [, field = 'interestRate'] = FIELDS_OF_COSTS.find(([words]) => words.test(message)) ?? [];
  if (message) throw fieldError(field, message);
}

/** What was planned and paid must keep its meaning. */
function assertPlanKept(
  { db }: HandlerContext,
  values: ProductValues,
  stored: ProductRow,
  hasPlan: boolean,
): void {
  if (values.installmentFrequency === 'yok' && hasPlan)
    throw fieldError(
      'installmentFrequency',
      'Taksit planı olan ürünün taksit sıklığı "Taksitsiz" yapılamaz. Önce taksit planını yeniden oluşturun veya ürünü kapatın.',
    );
  if (
    values.currency !== stored.currency &&
    listPayments(db, { productIds: [stored.id], statuses: ['gecerli'] }).length
  )
    throw fieldError(
      'currency',
      'Ödeme kaydı olan ürünün para birimi değiştirilemez. Önce ödemeleri geri alın.',
    );
}

/**
 * What was booked before a risk is corrected is in the new amount. A date that was left as it was is that of the old one.
 * Whoever draws a loan anew or renews it for another amount often enters that as the amount used and leaves the old risk.
 */
function correctedRisk(
  { db, nowDate }: HandlerContext,
  values: ProductValues,
  stored: ProductRow,
): Partial<ProductValues> {
  const { usedAmountMinor = null, usedDate, maturityDate } = values;
  const product = toEngineProduct(stored);
  const hasPlan = isInstallmentProduct(product);
  // Taken from the amount used when that was drawn anew, the risk follows its correction, also when its field is emptied.
  const isTaken =
    !hasPlan && stored.riskPaymentId !== null && stored.currentRiskMinor === stored.usedAmountMinor;
  const { currentRiskMinor = null, riskDate = null } =
    isTaken && values.currentRiskMinor === null ? stored : values;
  const risk = { currentRiskMinor, riskDate };
  const payments = listPayments(db, { productIds: [stored.id], statuses: ['gecerli'] });
  const held = payments.filter((payment) => isAfterRisk(product, payment));
  // Without one it still tells that the program wrote the risk.
  const riskPaymentId = lastPaymentOf(db, stored) ?? '';
  const today = localDateIso(nowDate);
  // Paid back and drawn again, it may be the same amount of a later day.
  const isCorrected =
    currentRiskMinor !== null &&
    (currentRiskMinor !== stored.currentRiskMinor || (riskDate ?? '') > (stored.riskDate ?? ''));
  if (isCorrected)
    return {
      listPaidMinor: null,
      ...(held.length && { riskDate: riskDate === stored.riskDate ? today : riskDate, riskPaymentId }),
    };
  if (usedAmountMinor === null || hasPlan) return risk;
  const isOtherAmount = usedAmountMinor !== stored.usedAmountMinor;
  const after = { ...product, maturityDate: maturityDate ?? null, updatedAt: nowDate.toISOString() };
  const isExtendedNow = isExtendedWhenDue(product, after);
  if (isTaken && !held.length && usedDate === stored.usedDate && !isExtendedNow)
    return { ...risk, currentRiskMinor: usedAmountMinor };
  // Nothing is paid on a loan before it is used, and no risk or record holds what is used after its day.
  const wasInUse = [stored.createdAt, stored.updatedAt].some((updatedAt) =>
    isDrawnAnew({ ...product, updatedAt }, usedDate),
  );
  const isUsedAgain =
    !!usedDate &&
    usedDate > (stored.usedDate ?? '') &&
    (wasInUse ||
      held.some(({ paidDate }) => paidDate <= usedDate) ||
      (riskDate !== null && riskDate < usedDate));
  const isPaidBack = held.length > 0 && remainingOfProduct(product, payments)?.isZero();
  const isPartlyPaid =
    held.length > 0 || (currentRiskMinor !== null && currentRiskMinor !== stored.usedAmountMinor);
  if (isLetterOfCredit(values) && isPartlyPaid && !(isUsedAgain && isPaidBack))
    return {
      ...risk,
      currentRiskMinor: amendedRisk(currentRiskMinor, stored.usedAmountMinor, usedAmountMinor),
    };
  const isRenewed =
    isExtendedNow || (held.length > 0 && !!stored.maturityDate && (maturityDate ?? '') > stored.maturityDate);
  if (!(isUsedAgain && (isOtherAmount || isPaidBack)) && !(isRenewed && isOtherAmount))
    return isAmendedLetter(values, stored)
      ? { currentRiskMinor: usedAmountMinor, riskDate: today, riskPaymentId }
      : risk;
  const since = isUsedAgain && usedDate < today ? usedDate : today;
  return { currentRiskMinor: usedAmountMinor, riskDate: since, riskPaymentId, listPaidMinor: null };
}

/** Of a letter that nobody has drawn on yet all is open, also when only its amount is changed. */
const isAmendedLetter = (values: ProductValues, { currentRiskMinor, usedAmountMinor }: ProductRow): boolean =>
  (isLetterOfCredit(values) || findProductType(values.productType)?.name === GUARANTEE_PRODUCT_TYPE.value) &&
  currentRiskMinor !== null &&
  currentRiskMinor === usedAmountMinor &&
  values.usedAmountMinor !== usedAmountMinor;

/** An amendment names the whole letter, with what was paid of it: what is open changes by as much as the letter. */
function amendedRisk(open: number | null, before: number | null, now: number): number | null {
  // Whoever enters the open amount as the whole only makes them agree.
  if (open === null || before === null || open > before || open === now) return open;
  const amended = open + now - before;
  return amended < 0 ? open : amended;
}

/** The last that was booked: a risk that is corrected now holds it. */
export const lastPaymentOf = (db: Db, product: ProductRow): string | undefined =>
  listPayments(db, { productIds: [product.id], statuses: ['gecerli'] })
    .map(({ id }) => id)
    .sort()
    .at(-1);

export function validateProduct(
  ctx: HandlerContext,
  input: ProductValues,
  stored?: ProductRow,
): Partial<ProductValues> {
  const lastDueDate = stored && listInstallments(ctx.db, { productIds: [stored.id] }).at(-1)?.dueDate;
  // With a plan the maturity is the plan's, whatever the form still holds.
  const maturityDate = lastDueDate ?? input.maturityDate ?? null;
  const values = { ...input, maturityDate };
  const { productType, usedDate, installmentFrequency = 'yok' } = values;
  assertBank(ctx, values, stored);
  // Payments count from this day on, so one to come would make the product unpayable.
  if (values.riskDate && values.riskDate > localDateIso(ctx.nowDate))
    throw fieldError('riskDate', 'Risk tarihi bugünden sonra olamaz.');
  if (usedDate && maturityDate && maturityDate < usedDate)
    throw fieldError('maturityDate', 'Vade, kullanım tarihinden önce olamaz.');
  if (findProductType(productType)?.name === INSTALLMENT_PRODUCT_TYPE.value && installmentFrequency === 'yok')
    throw fieldError(
      'installmentFrequency',
      'Taksitli ticari kredi için taksit sıklığını (aylık, 3 ayda bir veya özel) seçin.',
    );
  assertCostTerms(values);
  if (stored) assertPlanKept(ctx, values, stored, lastDueDate !== undefined);
  // A day to which the old maturity was put off says nothing of the new one.
  const isOutdated = stored?.followupDate === values.followupDate && stored?.maturityDate !== maturityDate;
  return {
    ...(stored && correctedRisk(ctx, values, stored)),
    maturityDate,
    followupDate: stored && isOutdated ? null : values.followupDate,
    cashNoncash: values.cashNoncash ?? defaultCashNoncash(productType),
  };
}
