// What a product costs besides its principal, and which of those terms don't go together.
import { isIsoDate } from '../../dates/iso-date.ts';
import { type Decimal, HUNDRED } from '../../money/decimal.ts';
import { fromMinor } from '../../money/minor.ts';
import { readDecimal } from '../../text/display.ts';
import { isRevolvingProduct } from './product-types.ts';
import type { EngineProduct } from './records.ts';
import {
  type CommissionPeriod,
  DAY_BASES,
  type DayBasis,
  MAX_RATE_PERCENT,
  type RatePeriod,
} from './terms.ts';

/**
 * Terms as numbers, for the checks below and for commissionTerms. A null rate may stand for an
 * empty field or for text that can't be read; invalidText tells the two apart.
 */
export interface CostTerms {
  /** In percent. */
  rate: Decimal | null;
  ratePeriod: RatePeriod | null;
  dayBasis: DayBasis | null;
  interestStart: string | null;
  commissionKind: 'tutar' | 'oran' | null;
  /** An amount, or a rate in percent. */
  commissionValue: Decimal | null;
  commissionPeriod: CommissionPeriod | null;
  commissionDate: string | null;
  commissionStart: string | null;
  invalidText: boolean;
}

/**
 * Takes a decimal comma as well as a point: '2,5' is read as '2.5'.
 */
const readRate = (text: string | null) => readDecimal(text?.trim().replace(',', '.'));

function commissionOf(product: EngineProduct): Pick<CostTerms, 'commissionKind' | 'commissionValue'> {
  // An amount wins over a rate, and one of zero counts as entered. The rate that is passed over
  // here is looked at again in valuesError.
  if (product.commissionAmountMinor !== null)
    return { commissionKind: 'tutar', commissionValue: fromMinor(product.commissionAmountMinor) };
  const rate = readRate(product.commissionRate);
  // Without a readable rate the kind is null too. A rate of zero still gets 'oran', as a Decimal
  // is an object and so truthy.
  return { commissionKind: rate && 'oran', commissionValue: rate };
}

/**
 * The commission starts on its own date, else on that of use, else with the interest. A day basis
 * that isn't among DAY_BASES becomes null, so that periodsError asks for one where it is needed.
 */
export const parseCosts = (product: EngineProduct): CostTerms => ({
  rate: readRate(product.interestRate),
  ratePeriod: product.ratePeriod,
  dayBasis: DAY_BASES.value.find((basis) => basis === product.dayBasis) ?? null,
  interestStart: product.interestStartDate,
  ...commissionOf(product),
  commissionPeriod: product.commissionPeriod,
  commissionDate: product.commissionDate,
  commissionStart: product.commissionStartDate || product.usedDate || product.interestStartDate,
  invalidText: [product.interestRate, product.commissionRate].some((text) => text?.trim() && !readRate(text)),
});

function valuesError(product: EngineProduct, terms: CostTerms): string {
  const { rate, commissionKind, commissionValue } = terms;
  // Has to come first: unreadable text leaves a null rate, which the checks below would pass as if
  // nothing had been entered.
  if (terms.invalidText) return 'Faiz veya komisyon oranı geçerli bir sayı olmalıdır.';
  if (rate?.lessThan(0) || rate?.greaterThan(MAX_RATE_PERCENT.value))
    return `Faiz oranını 0–${MAX_RATE_PERCENT.value} arasında girin.`;
  // Reads the product's own field, because parseCosts has dropped the rate in favour of the
  // amount. Even a rate of 0 beside an amount of 0 is refused.
  if (commissionKind === 'tutar' && readRate(product.commissionRate))
    return 'Komisyon oranı ile sabit komisyon tutarı birlikte girilemez.';
  if (commissionValue?.lessThan(0)) return 'Komisyon oranı veya tutarı negatif olamaz.';
  if (commissionKind === 'oran' && commissionValue?.greaterThan(HUNDRED))
    return 'Komisyon oranı en fazla %100 olabilir.';
  return '';
}

function periodsError({ rate, ratePeriod, commissionValue, commissionPeriod, dayBasis }: CostTerms): string {
  const interest = rate?.greaterThan(0);
  const commission = commissionValue?.greaterThan(0);
  if (interest && !ratePeriod) return 'Faiz oranının aylık mı yıllık mı olduğunu seçin.';
  // Only yearly terms need a day basis: 40 percent a month passes without one, 40 percent a year
  // doesn't.
  if (!dayBasis && ((interest && ratePeriod === 'yillik') || (commission && commissionPeriod === 'yillik')))
    return `Yıllık hesap için gün esasını (${DAY_BASES.value.join(' veya ')}) seçin.`;
  return commission && !commissionPeriod ? 'Komisyon dönemini (tek sefer, aylık, yıllık) seçin.' : '';
}

function interestDatesError({ rate, interestStart }: CostTerms, product: EngineProduct): string {
  const { maturityDate: maturity } = product;
  // No rate and a rate of zero both end here, so their dates aren't looked at.
  if (!rate?.greaterThan(0)) return '';
  // An overdraft has no end: its interest runs until it is closed.
  if (!maturity && isRevolvingProduct(product))
    return isIsoDate(interestStart) ? '' : 'Faizin işlemeye başladığı tarihi girin.';
  if (!isIsoDate(interestStart) || !isIsoDate(maturity))
    return 'Faiz için gerçek kullanım başlangıcı ve vade tarihlerini girin.';
  // ISO dates sort as text, which is why both were checked before. Equal dates are refused, as
  // they leave no day for interest.
  return interestStart < maturity ? '' : 'Faiz başlangıcı vade tarihinden önce olmalıdır.';
}

const NO_COMMISSION_DATES = 'Dönemsel komisyon için başlangıç ve vade tarihlerini girin.';
const NO_COMMISSION_START = 'Dönemsel komisyon için başlangıç tarihini girin.';

function commissionDatesError(terms: CostTerms, product: EngineProduct): string {
  const { maturityDate: maturity, cashNoncash } = product;
  const { commissionDate: date, commissionStart: start } = terms;
  if (!terms.commissionValue?.greaterThan(0)) return '';
  if (terms.commissionPeriod === 'tek_sefer') {
    // A single charge needs its own date but neither a start nor a maturity. With a maturity of 1
    // July, a charge on that day passes and one on 2 July doesn't.
    if (!isIsoDate(date)) return 'Tek seferlik komisyon tarihini girin.';
    return isIsoDate(maturity) && date > maturity ? 'Komisyon tarihi ürün vadesinden sonra olamaz.' : '';
  }
  // A letter of guarantee often has no end: the bank charges for it until it comes back.
  const isOpenEnded = !maturity && (cashNoncash === 'gayrinakdi' || isRevolvingProduct(product));
  // The start may have come from the date of use or of interest, so this speaks only when none of
  // the three gives a valid date.
  if (!isIsoDate(start)) return isOpenEnded ? NO_COMMISSION_START : NO_COMMISSION_DATES;
  if (isOpenEnded) return '';
  if (!isIsoDate(maturity)) return NO_COMMISSION_DATES;
  return start < maturity ? '' : 'Komisyon başlangıcı vade tarihinden önce olmalıdır.';
}

/** The first thing that is wrong with the terms; empty when they are acceptable. */
export function costsError(product: EngineProduct): string {
  // The order matters: each check takes for granted what the ones before it have settled, such as
  // readable numbers and a chosen period. An empty string lets the next one run.
  const terms = parseCosts(product);
  return (
    valuesError(product, terms) ||
    periodsError(terms) ||
    interestDatesError(terms, product) ||
    commissionDatesError(terms, product)
  );
}
