/*
 * Spreads the cost of a fixed asset over the years of its life. The rate is fixed once for the
 * plan; cost and accumulated depreciation are then carried from row to row in variables outside
 * the callback, so the rows have to be built in order.
 */
import { Decimal, ONE, toMoney, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { sifirAlti } from '../hesap/arithmetic.ts';
import type { AmortismanYontemi } from './inputs.ts';

export const YILIN_AYLARI = 12;

/** 1/12 has no end: what its last digits lack would turn half a kuruş down. */
const EXACT_PLACES = 20;

const AZALAN_BAKIYELER = defined(
  { kat: 2, azamiOran: '0.5' },
  'VUK mükerrer md. 315: azalan bakiyelerde oran, %50’yi geçmemek üzere normal oranın iki katıdır.',
  '2004-01-01',
);

/**
 * The doubled rate is capped: a life of 10 years gives 0.1 × 2 = 0.2, one of 3 years gives 0.666…,
 * cut to 0.5. The life must not be zero, for it divides.
 */
export function amortismanOrani(omur: number, yontem: AmortismanYontemi): Decimal {
  const { kat, azamiOran } = AZALAN_BAKIYELER.value;
  const straight = ONE.dividedBy(omur);
  return yontem === 'normal' ? straight : Decimal.min(straight.times(kat), azamiOran);
}

export interface AmortismanPlanGirdisi {
  maliyet: Decimal;
  omur: number;
  yontem: AmortismanYontemi;
  /** Fewer than twelve when the first year is pro rata. */
  ilkYilAy: number;
  iktisapYili: number;
  /** Inflation-adjusted values that hold from that year on. */
  duzeltme: { yil: number; maliyet: Decimal; birikmis: Decimal } | null;
}

export interface AmortismanSatiri {
  sira: number;
  yil: number;
  ay: number;
  donemBasiNet: Decimal;
  oran: Decimal;
  amortisman: Decimal;
  birikmis: Decimal;
  donemSonuNet: Decimal;
  esasMaliyet: Decimal;
  duzeltilmis: boolean;
}

/** One row for each year of the life; the last takes all that is left. */
export function amortismanPlani({
  maliyet,
  omur,
  yontem,
  ilkYilAy,
  iktisapYili,
  duzeltme,
}: AmortismanPlanGirdisi): AmortismanSatiri[] {
  const oran = amortismanOrani(omur, yontem);
  let [esasMaliyet, birikmis, duzeltilmis] = [maliyet, ZERO, false];
  return Array.from({ length: omur }, (_, index) => {
    const [sira, yil] = [index + 1, iktisapYili + index];
    // Replaces the carried values before the opening net is taken, so this row and the later ones
    // rest on them. A year outside the plan has no effect.
    if (duzeltme?.yil === yil)
      [esasMaliyet, birikmis, duzeltilmis] = [duzeltme.maliyet, duzeltme.birikmis, true];
    const donemBasiNet = esasMaliyet.minus(birikmis);
    const ay = sira === 1 ? ilkYilAy : YILIN_AYLARI;
    // Cost 1,000 over 5 years at 0.4 on the declining net: 400, 240, 144, 86.40, then the
    // remaining 129.60.
    const yearly = (yontem === 'normal' ? esasMaliyet : donemBasiNet).times(oran);
    const share = yearly.times(ay).dividedBy(YILIN_AYLARI).toDecimalPlaces(EXACT_PLACES);
    const regular = Decimal.min(toMoney(share), donemBasiNet);
    // What a short first year leaves out ends up in the last: cost 1,000, 5 years by the normal
    // method and 3 months at first give 50, three times 200, then 350.
    const amortisman = sifirAlti(sira === omur ? donemBasiNet : regular);
    birikmis = birikmis.plus(amortisman);
    return {
      sira,
      yil,
      ay,
      donemBasiNet,
      oran,
      amortisman,
      birikmis,
      donemSonuNet: esasMaliyet.minus(birikmis),
      esasMaliyet,
      duzeltilmis,
    };
  });
}
