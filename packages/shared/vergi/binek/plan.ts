/*
 * Spreads a car's cost over its useful life by a fixed yearly rate and tracks how much of each
 * year's part is deductible. The loop carries two running totals, one for the cost and one for the
 * limited base, and each row is cut to what is left of them. The two text functions then describe
 * a row; they need the same `ilkYilAy` the plan was made with.
 */
import { Decimal, ZERO } from '../../money/decimal.ts';
import { YILIN_AYLARI } from '../degerleme/depreciation-plan.ts';
import { sifirAlti } from '../hesap/arithmetic.ts';
import { tlMetni } from '../hesap/texts.ts';
import type { Yuvarlama } from './input.ts';

export interface BinekPlanGirdisi {
  maliyet: Decimal;
  /** The cost, or the limit where the cost is above it. */
  esasBedel: Decimal;
  oran: Decimal;
  ilkYilAy: number;
  itfaSuresi: number;
  iktisapYili: number;
  /** `sonAy` is the last month of the sale year that is depreciated, 0 for none. */
  satis: { yil: number; sonAy: number } | null;
  yuvarlama: Yuvarlama;
}

export interface BinekPlanSatiri {
  sira: number;
  yil: number;
  ay: number;
  ayrilan: Decimal;
  /** The part of it that is deductible. */
  gider: Decimal;
  kkeg: Decimal;
  /** What the first year left out, in the last year. */
  kistArtigi: Decimal;
  birikmisAmortisman: Decimal;
  birikmisGider: Decimal;
  birikmisKkeg: Decimal;
  netDefterDegeri: Decimal;
  sonYil: boolean;
  satisYili: boolean;
}

export type BinekPlani = ReturnType<typeof binekAmortismanPlani>;

/** What is deducted rounds down, so that it never passes the limit. */
export function binekAmortismanPlani(girdi: BinekPlanGirdisi) {
  const { maliyet, esasBedel, oran, ilkYilAy, itfaSuresi, iktisapYili, satis } = girdi;
  const places = girdi.yuvarlama === 'tl' ? 0 : 2;
  const share = (base: Decimal, months: number) => base.times(oran).times(months).dividedBy(YILIN_AYLARI);
  const allocated = (months: number) => share(maliyet, months).toDecimalPlaces(places);
  const deductible = (months: number) => share(esasBedel, months).toDecimalPlaces(places, Decimal.ROUND_DOWN);

  const satirlar: BinekPlanSatiri[] = [];
  let [birikmisAmortisman, birikmisGider] = [ZERO, ZERO];
  // Ends with the useful life or the year of the sale, whichever comes first; without a sale the
  // second test always holds.
  for (let sira = 1, yil = iktisapYili; sira <= itfaSuresi && yil <= (satis?.yil ?? yil); sira++, yil++) {
    const [sonYil, satisYili] = [sira === itfaSuresi, yil === satis?.yil];
    // Months after the last one depreciated: a `sonAy` of 9 takes 3 away.
    const monthsLost = satis && satisYili ? YILIN_AYLARI - satis.sonAy : 0;
    // Bought with 5 months left and sold with a `sonAy` of 6, it would be −1.
    const ay = Math.max(0, (sira === 1 ? ilkYilAy : YILIN_AYLARI) - monthsLost);
    const [costLeft, baseLeft] = [maliyet.minus(birikmisAmortisman), esasBedel.minus(birikmisGider)];
    // The last year takes all that is left, which brings in the first year's missing months and
    // the rounding differences. A sale that cuts months off prevents this.
    const takesAll = sonYil && !monthsLost;
    const ayrilan = takesAll ? costLeft : Decimal.min(allocated(ay), costLeft);
    const withinLimit = takesAll ? baseLeft : Decimal.min(deductible(ay), baseLeft);
    // With no excess over the limit both are equal; rounding down apart would turn a kuruş into
    // KKEG, as 11,666.666… gives 11,666.67 allocated and 11,666.66 deductible. Otherwise the
    // minimum keeps `kkeg` from going below zero.
    const gider = esasBedel.equals(maliyet) ? ayrilan : Decimal.min(withinLimit, ayrilan);
    birikmisAmortisman = birikmisAmortisman.plus(ayrilan);
    birikmisGider = birikmisGider.plus(gider);
    satirlar.push({
      sira,
      yil,
      ay,
      ayrilan,
      gider,
      kkeg: ayrilan.minus(gider),
      kistArtigi: takesAll && ilkYilAy < YILIN_AYLARI ? sifirAlti(ayrilan.minus(allocated(ay))) : ZERO,
      birikmisAmortisman,
      birikmisGider,
      birikmisKkeg: birikmisAmortisman.minus(birikmisGider),
      netDefterDegeri: maliyet.minus(birikmisAmortisman),
      sonYil,
      satisYili,
    });
  }
  // The yearly figures are those of a full year; the totals cover the rows made, so an early sale
  // lowers them, while `sonYil` stays the planned end.
  return {
    satirlar,
    yillikAmortisman: allocated(YILIN_AYLARI),
    yillikGider: deductible(YILIN_AYLARI),
    kistArtigi: allocated(YILIN_AYLARI - ilkYilAy),
    sonYil: iktisapYili + itfaSuresi - 1,
    toplamAyrilan: birikmisAmortisman,
    toplamGider: birikmisGider,
    toplamKkeg: birikmisAmortisman.minus(birikmisGider),
  };
}

export function amortismanBasligi(
  { sira, yil, ay, kistArtigi, sonYil, satisYili }: BinekPlanSatiri,
  ilkYilAy: number,
): string {
  const parts = [
    sira === 1 && ilkYilAy < YILIN_AYLARI && `kıst, ${ay} ay`,
    kistArtigi.greaterThan(0) ? 'son yıl, kıst artığı dahil' : sonYil && !satisYili && 'son yıl',
    satisYili && `satış yılı, ${ay} ay`,
  ].filter(Boolean);
  return `${sira}. yıl amortismanı — ${yil}${parts.length ? ` (${parts.join('; ')})` : ''}`;
}

export function donemMetni(
  { sira, ay, kistArtigi, sonYil, satisYili }: BinekPlanSatiri,
  ilkYilAy: number,
): string {
  // A sale year comes first, so its text hides a remainder that the title would list.
  if (satisYili) return `${sira}. yıl · satış yılı, ${ay ? `${ay} ay` : 'amortisman ayrılmadı'}`;
  if (kistArtigi.greaterThan(0)) return `${sira}. yıl · 12 ay + kıst artığı ${tlMetni(kistArtigi)} (son yıl)`;
  if (sira === 1 && ilkYilAy < YILIN_AYLARI) return `${sira}. yıl · ${ay} ay (kıst)`;
  return `${sira}. yıl · ${ay} ay${sonYil ? ' (son yıl)' : ''}`;
}
