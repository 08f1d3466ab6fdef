/*
 * Values a coupon bond or a discount bill from a clean price, a market yield, or both.
 * evaluateBond gathers input errors in one list, has couponBond or discountBill build a Paper,
 * settles on a yield, prices at it and derives the cash flow rows, risk figures and sensitivity
 * table. The Paper's functions hide how the two kinds differ, so the later steps are the same for
 * both. Calculation runs on unrounded values that include accrued interest, and rounding comes
 * when the result is put together.
 */
import { D, type Decimal, ONE, roundTo, toMoney, ZERO } from '../../../money/decimal.ts';
import { estimated } from '../../../money/figure.ts';
import {
  calcSource,
  failedFigure,
  figureOr,
  moneyFigure,
  moneyText,
  percentText,
  rateFigure,
  type Sources,
  toFactor,
  toRate,
} from '../figures.ts';
import type { BOND_KINDS } from '../kinds.ts';
import { positiveOrNone, quotient, rateOrError, req, type Value } from '../readers.ts';
import { BOND_COUPON_FREQUENCIES, BOND_SETTINGS, YATIRIM_DECIMALS, YATIRIM_DISCLAIMER } from '../settings.ts';
import {
  bondPresentValue,
  convexityYears,
  macaulayDurationYears,
  solveYieldToMaturity,
} from './bond-math.ts';

/**
 * Which fields matter depends on kind: 'kuponlu' reads the coupon rate, coupon count, periods and
 * the two coupon day counts, while the other kind reads only daysToMaturity besides the face
 * value. Price and marketYield serve both, and at least one of them is required.
 */
export interface BondInput {
  kind: (typeof BOND_KINDS)[number];
  faceValue: Decimal;
  /** Yearly. */
  couponRate: Value;
  couponsPerYear: number | null;
  periods: number | null;
  daysSinceLastCoupon: number | null;
  daysInCouponPeriod: number | null;
  daysToMaturity: number | null;
  /** Clean. */
  price: Value;
  /**
   * Yearly and nominal. When given, it sets the yield used for pricing and risk, even if a price
   * was entered too.
   */
  marketYield: Value;
  sources: Sources;
}

/** What the two kinds have in common. Yields are yearly and nominal, prices hold the accrued interest. */
interface Paper {
  /**
   * Null for a bill; evaluateBond takes that as the sign that coupon figures don't apply.
   */
  couponRate: Decimal | null;
  /**
   * An amount of money for the whole face value. It is added to an entered clean price before
   * yieldAt and taken off what priceAt returns.
   */
  accrued: Decimal;
  convention: string;
  /** None for a yield at which there is no price. */
  priceAt(annual: Decimal): Decimal | null;
  /**
   * The reverse of priceAt; null when the search finds no yield.
   */
  yieldAt(price: Decimal): Decimal | null;
  effective(annual: Decimal): Decimal;
  /**
   * Modified duration and convexity are measured against the yearly nominal yield, not the period
   * yield, so sensitivityOf can multiply them directly by its yearly shifts.
   */
  risk(annual: Decimal): { macaulay: Decimal; modified: Decimal; convexity: Decimal };
  flows(annual: Decimal): { years: Decimal; coupon: Decimal; principal: Decimal; discountFactor: Decimal }[];
}

/**
 * The part of the running coupon period that has passed: 45 days of 180 give 0.25. Null or zero
 * days mean no accrual and need no period length. Days equal to the length are rejected, which
 * keeps the share below 1 and the first flow in the future. After an error the zero is only a
 * filler, as evaluateBond stops on the error.
 */
function elapsedShare(
  errors: string[],
  { daysSinceLastCoupon: since, daysInCouponPeriod: length }: BondInput,
) {
  if (!since) return ZERO;
  if (length && since < length) return D(since).dividedBy(length);
  errors.push(
    length
      ? 'Son kupondan bu yana geçen gün, kupon döneminin gün sayısından küçük olmalıdır.'
      : 'Tahakkuk için kupon döneminin gün sayısı girilmelidir.',
  );
  return ZERO;
}

/**
 * Goes on after an error so that the user sees all messages at once. It returns null only without
 * a usable coupon count or period count; a bad coupon rate or day count still gives a Paper, which
 * must not be used until errors has been checked.
 */
function couponBond(errors: string[], input: BondInput): Paper | null {
  const { faceValue, periods } = input;
  const couponRate = req(errors, input.couponRate, 'Kupon oranı');
  // Accepts only the listed frequencies; null or another number becomes undefined and is reported.
  const perYear = BOND_COUPON_FREQUENCIES.find((count) => count === input.couponsPerYear);
  if (!perYear) errors.push('Yıllık kupon sayısı seçilmelidir.');
  if (!periods) errors.push('Kalan kupon dönemi girilmelidir.');
  // Runs before the early return so that day count errors are collected as well.
  const elapsed = elapsedShare(errors, input);
  if (!perYear || !periods) return null;

  // Periods until the next coupon. With 0.25 elapsed the flows fall at 0.75, 1.75, 2.75 and so on.
  const w = ONE.minus(elapsed);
  // A face value of 1000 at 12% with two coupons a year pays 60 each time; with 0.25 of the period
  // gone, the accrued interest is 15.
  const coupon = faceValue.times(couponRate).dividedBy(perYear);
  // The face value is repaid with the last coupon. Principal is kept apart from the coupon because
  // the rows show both; flows joins them for pricing.
  const principals = Array.from({ length: periods }, (_, index) =>
    index === periods - 1 ? faceValue : ZERO,
  );
  const flows = principals.map((principal) => principal.plus(coupon));
  const ofPeriod = (annual: Decimal) => annual.dividedBy(perYear);
  return {
    couponRate,
    accrued: coupon.times(elapsed),
    convention: `Getiri yılda ${perYear} kez bileşiklenir; girilen fiyat temiz fiyattır.`,
    // A period yield of −100% or less would make the discount base zero or negative, which can't
    // be raised to a fractional power, so there is no price.
    priceAt: (annual) => (ofPeriod(annual).gt(-1) ? bondPresentValue(flows, ofPeriod(annual), w) : null),
    // The solver works per period, so its root is multiplied by the coupon count: 10% per
    // half-year becomes 20% nominal.
    yieldAt: (price) => solveYieldToMaturity(flows, price, w)?.times(perYear) ?? null,
    // Compounds the period yield over the year: 20% nominal with two coupons gives 1.1² − 1 = 21%.
    effective: (annual) => ofPeriod(annual).plus(1).pow(perYear).minus(1),
    risk(annual) {
      const rate = ofPeriod(annual);
      const macaulay = macaulayDurationYears(flows, rate, perYear, w);
      return {
        macaulay,
        modified: macaulay.dividedBy(rate.plus(1)),
        convexity: convexityYears(flows, rate, perYear, w),
      };
    },
    flows(annual) {
      const growth = ofPeriod(annual).plus(1);
      // Covers the broken first period; each later row then divides by one more full period of
      // growth.
      const first = ONE.dividedBy(growth.pow(w));
      return principals.map((principal, index) => ({
        years: w.plus(index).dividedBy(perYear),
        coupon,
        principal,
        discountFactor: first.dividedBy(growth.pow(index)),
      }));
    },
  };
}

/**
 * Prices a single repayment with simple interest, so the yield has a closed form and needs no
 * solver. A face value of 1000 due in half a year at 20% is worth 1000 ÷ 1.1 ≈ 909.09, and yieldAt
 * turns that back into 20%.
 */
function discountBill(errors: string[], { faceValue, daysToMaturity }: BondInput): Paper | null {
  // Zero days are refused along with null, since yieldAt and effective divide by the time left.
  if (!daysToMaturity) {
    errors.push('Vadeye kalan gün girilmelidir.');
    return null;
  }
  const { yearDays } = BOND_SETTINGS.value;
  const years = D(daysToMaturity).dividedBy(yearDays);
  const growth = (annual: Decimal) => annual.times(years).plus(1);
  return {
    couponRate: null,
    accrued: ZERO,
    convention: `Bono ${yearDays} gün üzerinden basit faizle fiyatlandı.`,
    priceAt: (annual) => quotient(faceValue, growth(annual)),
    yieldAt: (price) => faceValue.dividedBy(price).minus(1).dividedBy(years),
    // Restates simple interest as a compound yearly rate: 20% simple over half a year gives 1.1² −
    // 1 = 21%.
    effective: (annual) => growth(annual).pow(ONE.dividedBy(years)).minus(1),
    risk(annual) {
      // These are the exact first and second derivatives of face ÷ (1 + yield × years), relative
      // to the price. Half a year at 20% gives 0.5 ÷ 1.1 ≈ 0.4545 and a convexity of 2 × 0.4545² ≈
      // 0.413.
      const modified = years.dividedBy(growth(annual));
      return { macaulay: years, modified, convexity: modified.pow(2).times(2) };
    },
    flows: (annual) => [
      { years, coupon: ZERO, principal: faceValue, discountFactor: ONE.dividedBy(growth(annual)) },
    ],
  };
}

/**
 * Has the same keys as a successful result, so a reader can take any figure without first asking
 * whether the valuation worked. Figures of the same unit share one object.
 */
function failedBond(errors: string[], kind: BondInput['kind']) {
  const [rate, money, plain] = [
    failedFigure(errors, 'yuzde'),
    failedFigure(errors, 'para'),
    failedFigure(errors),
  ];
  return {
    errors,
    kind,
    rows: [],
    sensitivity: [],
    notes: [],
    disclaimer: YATIRIM_DISCLAIMER,
    couponYield: rate,
    currentYield: rate,
    ytm: rate,
    ytmEffective: rate,
    yieldUsed: rate,
    accruedInterest: money,
    cleanPrice: money,
    dirtyPrice: money,
    macaulayDuration: plain,
    modifiedDuration: plain,
    convexity: plain,
  };
}

/** The price at yields around the one used, beside what duration and convexity foretell. */
function sensitivityOf(paper: Paper, annual: Decimal, dirty: Decimal) {
  // The estimate is convexity × shift² ÷ 2 − modified × shift. With a duration of 4, a convexity
  // of 20 and a shift of 0.01 it is 0.001 − 0.04 = −3.9%.
  const { modified, convexity } = paper.risk(annual);
  return BOND_SETTINGS.value.yieldShifts.map(D).flatMap((shift) => {
    const price = paper.priceAt(annual.plus(shift));
    // A shift that leads to a yield without a price loses its row, so there can be fewer rows than
    // shifts.
    if (!price) return [];
    // The price shown is clean, but the change is measured on the dirty price, because duration
    // and convexity describe the full present value.
    return {
      shift,
      yield: toRate(annual.plus(shift)),
      price: toMoney(price.minus(paper.accrued)),
      change: toRate(price.dividedBy(dirty).minus(1)),
      estimate: toRate(convexity.times(shift.pow(2)).dividedBy(2).minus(modified.times(shift))),
    };
  });
}

export function evaluateBond(input: BondInput) {
  const errors: string[] = [];
  const { kind } = input;
  // Called only for its error message; the builders read the face value from input themselves.
  positiveOrNone(errors, input.faceValue, 'Nominal değer');
  const paper = kind === 'kuponlu' ? couponBond(errors, input) : discountBill(errors, input);
  const price = positiveOrNone(errors, input.price, 'Fiyat');
  const marketYield = rateOrError(errors, input.marketYield, 'Piyasa getirisi');
  // Tests the raw input, so an entry rejected above is not also reported as missing.
  if (!input.price && !input.marketYield)
    errors.push('Fiyat veya piyasa getirisinden en az biri girilmelidir.');
  // Must come before the first call to a Paper function, as a Paper can exist beside errors and
  // then rests on filler values.
  if (errors.length || !paper) return failedBond(errors, kind);

  const ytm = price && paper.yieldAt(price.plus(paper.accrued));
  // The market yield wins. The yield from the price is still reported as ytm, so the two can
  // differ in one result.
  const used = marketYield ?? ytm;
  const dirty = used && paper.priceAt(used);
  if (!dirty)
    return failedBond(['Bu fiyatı veren bir getiri bulunamadı; fiyatı ve nominal değeri denetleyin.'], kind);

  const sources = [...input.sources, calcSource('tahvil', 'Girilen menkul kıymet koşulları')];
  const { couponRate, accrued } = paper;
  // A yield that was searched for gives the price back only nearly.
  const clean = (!marketYield && price) || toMoney(dirty).minus(toMoney(accrued));
  const { macaulay, modified, convexity } = paper.risk(used);
  const plain = (value: Decimal, note: string) =>
    estimated(roundTo(value, YATIRIM_DECIMALS.value.ratio), sources, note);
  // With a market yield, a failed search empties only the ytm figures; without one, the whole
  // valuation has already failed above.
  const noYield = price
    ? 'Bu fiyatı veren bir getiri bulunamadı.'
    : 'Vadeye kadar getiri için fiyat gerekir.';
  const noCoupon = 'İskontolu bononun kuponu yoktur.';
  // The dirty price is the clean price plus the rounded accrued interest, so the displayed parts
  // add up. Each row is rounded on its own from unrounded values, so the present values in the
  // rows may not sum exactly to that price.
  return {
    errors,
    kind,
    rows: paper.flows(used).map(({ years, coupon, principal, discountFactor }, index) => ({
      period: index + 1,
      years: toRate(years),
      coupon: toMoney(coupon),
      principal,
      cashFlow: toMoney(coupon.plus(principal)),
      discountFactor: toFactor(discountFactor),
      presentValue: toMoney(coupon.plus(principal).times(discountFactor)),
    })),
    couponYield: figureOr('yuzde', couponRate, sources, 'Yıllık kupon ÷ nominal değer.', noCoupon),
    accruedInterest: moneyFigure(
      accrued,
      sources,
      couponRate ? 'Kupon × geçen gün ÷ kupon döneminin günü.' : noCoupon,
    ),
    cleanPrice: moneyFigure(clean, sources, `Kirli fiyat − tahakkuk eden faiz (${moneyText(accrued)}).`),
    dirtyPrice: moneyFigure(
      clean.plus(toMoney(accrued)),
      sources,
      `Akışların ${percentText(used)} ile bugünkü değeri.`,
    ),
    currentYield: figureOr(
      'yuzde',
      couponRate && quotient(couponRate.times(input.faceValue), price ?? clean),
      sources,
      'Yıllık kupon ÷ temiz fiyat.',
      noCoupon,
    ),
    ytm: figureOr('yuzde', ytm, sources, 'Girilen fiyatı veren yıllık nominal getiri.', noYield),
    ytmEffective: figureOr(
      'yuzde',
      ytm && paper.effective(ytm),
      sources,
      'Getirinin yıllık bileşik karşılığı.',
      noYield,
    ),
    yieldUsed: rateFigure(
      used,
      sources,
      marketYield ? 'Girilen piyasa getirisi.' : 'Fiyattan bulunan getiri.',
    ),
    macaulayDuration: plain(macaulay, 'Akışların bugünkü değerle ağırlıklı ortalama vadesi.'),
    modifiedDuration: plain(modified, 'Macaulay durasyonu ÷ (1 + dönem getirisi).'),
    convexity: plain(convexity, 'Fiyatın getiriye göre eğriliği (yıl²).'),
    sensitivity: sensitivityOf(paper, used, dirty),
    notes: [
      paper.convention,
      'Stopaj ve işlem masrafları hesaba katılmadı.',
      ...(price && marketYield
        ? ['Fiyat ve durasyon piyasa getirisinden, vadeye kadar getiri girilen fiyattan bulundu.']
        : []),
    ],
    disclaimer: YATIRIM_DISCLAIMER,
  };
}
export type BondResult = ReturnType<typeof evaluateBond>;
