/*
 * Works out what a bank product still counts for on a given day and adds the results up by
 * currency. `currentRiskValue` decides the amount and the reason for it; `currentRisk` turns them
 * into a figure with sources and a note, while `owedRisk` puts back the unpaid balance of an
 * expired loan. `productRiskTotals` hands each product its own payments and calls `currentRisk`
 * unless it is given another function. A null value means unknown all along the way and must not
 * be read as zero.
 */
import { holdsOn } from '../../dates/span.ts';
import { combineSum } from '../../money/combine.ts';
import { Decimal, ZERO } from '../../money/decimal.ts';
import { estimated, type Figure, figure, missing } from '../../money/figure.ts';
import { compareText } from '../../text/folding.ts';
import { type Labeler, PLAIN_LABELER } from '../kredi/labeler.ts';
import {
  isInstallmentProduct,
  isPastDue,
  productPrincipal,
  productSource,
  productSpan,
  riskTypeOf,
  USED_AMOUNT_NOTE,
} from '../kredi/product.ts';
import { isSeparatePaymentProduct } from '../kredi/product-types.ts';
import type { EngineProduct, ProductPayment } from '../kredi/records.ts';
import { remainingOfProduct } from '../kredi/remaining.ts';
import { type BankScope, productsHeldOn } from '../kredi/scope.ts';
import type { RiskType } from '../kredi/terms.ts';

export interface CurrentRiskValue {
  value: Decimal | null;
  /** It rests on the used amount, for no current risk was entered, or on a principal that no plan tells. */
  estimated: boolean;
  /** What is left unpaid of a product past its maturity. */
  expiredBalance: Decimal | null;
  /**
   * Tells which rule set the value; `currentRisk` picks its note by it.
   */
  reason: 'pasif' | 'kullanilmadi' | 'odendi' | 'bilinmiyor' | 'taksitli' | 'vadesi_gecmis' | 'taksitsiz';
}

/** A follow-up date puts off the reminder, not the maturity. */
export const expiredRisk = (product: EngineProduct, asOf: string): boolean =>
  !isInstallmentProduct(product) && isPastDue(product.maturityDate, asOf);

/** Of a paid instalment only the principal lowers the risk; the last of them ends it. */
export function currentRiskValue(
  product: EngineProduct,
  asOf: string,
  payments: readonly ProductPayment[] = [],
): CurrentRiskValue {
  const plain = { estimated: false, expiredBalance: null };
  // Comes before the amount is looked at, so a closed or not yet used product counts as zero even
  // when no amount was entered for it.
  if (!holdsOn(productSpan(product), asOf))
    return { ...plain, value: ZERO, reason: product.status === 'aktif' ? 'kullanilmadi' : 'pasif' };
  const byPlan = isInstallmentProduct(product);
  // Once the last instalment is paid the risk is zero outright, whatever the subtraction below
  // would leave over.
  if (byPlan && product.repaidOn && product.repaidOn <= asOf)
    return { ...plain, value: ZERO, reason: 'odendi' };
  const principal = productPrincipal(product);
  const value = remainingOfProduct(product, payments);
  // Must come before the maturity check: an expired product without an amount stays unknown
  // instead of becoming zero.
  if (!value) return { ...plain, value: null, reason: 'bilinmiyor' };
  if (byPlan) {
    // Repayments dated after `asOf` are left out, so that an earlier day can be calculated as
    // well.
    const repaid = (product.repaidPrincipal ?? []).filter(({ paidDate }) => paidDate <= asOf);
    // The zero seeds the sum for when nothing is repaid. A value of 1000 with repaid principals of
    // 100 and 150 leaves 750; parts that add up to more than the value give zero, not a negative
    // risk.
    const owed = value.minus(Decimal.sum(ZERO, ...repaid.map(({ amount }) => amount)));
    const estimated = principal.fromUsedAmount || repaid.some((part) => part.estimated);
    return { ...plain, value: Decimal.max(owed, ZERO), estimated, reason: 'taksitli' };
  }
  // The balance moves from `value` to `expiredBalance`, so callers that add up current risk leave
  // it out while `owedRisk` can still find it.
  if (expiredRisk(product, asOf))
    return { ...plain, value: ZERO, expiredBalance: value, reason: 'vadesi_gecmis' };
  return { ...plain, value, estimated: principal.fromUsedAmount, reason: 'taksitsiz' };
}

const NOTES: Partial<Record<CurrentRiskValue['reason'], string>> = {
  pasif: 'Kayıt aktif olmadığı için riske katılmaz.',
  kullanilmadi: 'Kullanım tarihi gelmediği için riske katılmaz.',
  odendi: 'Taksitlerinin tamamı ödendiği için riske katılmaz; ürünü kapatabilirsiniz.',
  vadesi_gecmis:
    'Vadesi geçmiş ürün güncel riskten çıkarıldı; ödenmemiş bakiye geçmiş vade olarak ayrıca raporlanır.',
};

const REPAID_NOTE =
  'Ödenen taksitlerin anaparası, kredinin tutarı ile taksitlerinden tahmin edilip düşüldü. Bankanın bildirdiği kalan anaparayı güncel risk olarak girebilirsiniz.';

export function currentRisk(
  product: EngineProduct,
  asOf: string,
  payments: readonly ProductPayment[] = [],
  labeler: Labeler = PLAIN_LABELER,
): Figure {
  const risk = currentRiskValue(product, asOf, payments);
  const sources = [productSource(product, labeler, risk.value)];
  // A zero is a `Decimal` object and passes this test; null alone is reported as missing.
  if (!risk.value)
    return missing(
      'Güncel risk ve kullanılan tutar girilmediği için ürün riski hesaplanamadı.',
      sources,
      ['Güncel risk'],
      'para',
    );
  if (risk.estimated) {
    const entered = productPrincipal(product);
    // The note on repaid principal fits only when something was in fact deducted, that is, when
    // the entered amount is above the remaining risk.
    const isRepaidInPart = isInstallmentProduct(product) && entered.value?.greaterThan(risk.value);
    // An estimate can have both causes at once, and then both notes are joined.
    const notes = [entered.fromUsedAmount && USED_AMOUNT_NOTE, isRepaidInPart && REPAID_NOTE];
    return estimated(risk.value, sources, notes.filter(Boolean).join(' '), 'para');
  }
  const isExpiredGuarantee = risk.reason === 'vadesi_gecmis' && isSeparatePaymentProduct(product);
  // An expired guarantee gets a shorter note, as the usual one speaks of an unpaid balance.
  // Reasons without an entry in `NOTES` give a figure without a note.
  const note = isExpiredGuarantee ? 'Süresi dolan ürün güncel riskten çıkarıldı.' : NOTES[risk.reason];
  return figure(risk.value, sources, { unit: 'para', note });
}

/** As a bank states it: a loan that is still unpaid after its maturity is owed, an expired guarantee is none. */
export function owedRisk(
  ...[product, asOf, payments, labeler = PLAIN_LABELER]: Parameters<typeof currentRisk>
): Figure {
  const { expiredBalance } = currentRiskValue(product, asOf, payments);
  // Steps in only for an expired product that isn't a guarantee; the rest keep the figure of
  // `currentRisk`.
  if (!expiredBalance || isSeparatePaymentProduct(product))
    return currentRisk(product, asOf, payments, labeler);
  // The balance comes from the same principal, so it is an estimate too when that rests on the
  // used amount.
  return figure(expiredBalance, [productSource(product, labeler, expiredBalance)], {
    unit: 'para',
    status: productPrincipal(product).fromUsedAmount ? 'tahmini' : 'kesin',
    note: 'Vadesi geçtiği hâlde ödenmemiş bakiyedir.',
  });
}

export type RiskTotals = Record<RiskType | 'total', Figure> & { currency: string; count: number };

/**
 * Gives one entry for each currency that has a product held on the day, and an empty list when
 * there is none. `riskOf` takes a function of the same shape, such as `owedRisk`.
 */
export function productRiskTotals(
  products: readonly EngineProduct[],
  asOf: string,
  {
    labeler,
    payments = [],
    companyId,
    bankId,
    riskOf = currentRisk,
  }: BankScope & {
    labeler?: Labeler;
    payments?: readonly ProductPayment[];
    riskOf?: typeof currentRisk;
  } = {},
): RiskTotals[] {
  const paymentsOf = Map.groupBy(payments, (payment) => payment.productId);
  // Sorted by currency code, so the order doesn't depend on the order of the products.
  return [
    ...Map.groupBy(productsHeldOn({ products, companyId, bankId }, asOf), (product) => product.currency),
  ]
    .sort(([a], [b]) => compareText(a, b))
    .map(([currency, own]) => {
      const risks = own.map((product) => ({
        type: riskTypeOf(product),
        risk: riskOf(product, asOf, paymentsOf.get(product.id), labeler),
      }));
      // Without a type it adds up all the products. The total is therefore summed from the
      // products themselves and not from the three subtotals, and it includes those of unspecified
      // type.
      const sum = (label: string, type?: RiskType) =>
        combineSum(
          risks.filter((one) => !type || one.type === type).map((one) => one.risk),
          'para',
          label,
        );
      return {
        currency,
        nakit: sum('Nakit ürün riski', 'nakit'),
        gayrinakdi: sum('Gayrinakdi ürün riski', 'gayrinakdi'),
        belirtilmedi: sum('Risk türü belirtilmemiş ürün riski', 'belirtilmedi'),
        total: sum('Ürün riski'),
        count: own.length,
      };
    });
}
