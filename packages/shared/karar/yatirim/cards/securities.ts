/*
 * Builds the result cards for dividends and bonds from results that are already calculated. Each
 * card picks its headline by which figure has a value, then lists the remaining figures and adds
 * sentences. Checks and comments whose figures are missing come out empty, and cardOf removes
 * them.
 */
import type { Decimal } from '../../../money/decimal.ts';
import type { BondResult } from '../degerleme/bond.ts';
import type { DividendResult } from '../degerleme/dividend.ts';
import { moneyText, percentText } from '../figures.ts';
import { BOND_SETTINGS } from '../settings.ts';
import { about, cardOf, check, item } from './card.ts';

export function dividendCard(result: DividendResult) {
  const { yieldRatio, payoutRatio, coverageRatio, gordonValue, twoStage } = result;
  // The order is the priority: Gordon's value leads if it exists, then the two-stage value. If
  // neither has one, the dividend yield becomes the headline, even when it is missing itself.
  const models = [
    item('headline', 'Gordon modeli değeri', gordonValue),
    item('headline', 'İki aşamalı model değeri', twoStage),
  ];
  // Both checks include their limit, so a payout of exactly 100% and a coverage of exactly 1 pass.
  // A missing ratio gives undefined, for which check returns null.
  return cardOf({
    headline: models.find(({ figure }) => figure.value) ?? item('headline', 'Temettü verimi', yieldRatio),
    items: [
      item('yield', 'Temettü verimi', yieldRatio),
      item('payout', 'Dağıtım oranı', payoutRatio),
      item('growth', 'Temettü büyümesi', result.growthRate),
      item('coverage', 'Karşılama oranı', coverageRatio),
      item('cagr', 'Bileşik yıllık temettü büyümesi', result.historyCagr),
      item('gordonUpside', 'Gordon değeri / fiyat farkı', result.gordonUpside),
      item('twoStage', 'İki aşamalı model değeri', twoStage),
    ],
    checks: [
      check(
        'Dağıtım oranı %100 veya altında',
        payoutRatio.value?.lte(1),
        'Temettü dönem kârından karşılanıyor.',
        'Temettü dönem kârını aşıyor.',
      ),
      check(
        'Karşılama oranı en az 1',
        coverageRatio.value?.gte(1),
        'Hisse başına kâr temettüyü karşılıyor.',
        'Hisse başına kâr temettüyü karşılamıyor.',
      ),
    ],
    comments: [
      about(yieldRatio, (value) => `Temettü verimi ${percentText(value)}.`),
      about(gordonValue, (value) => `Gordon modeline göre hisse değeri ${moneyText(value)}.`),
      about(twoStage, (value) => `İki aşamalı modele göre hisse değeri ${moneyText(value)}.`),
    ],
  });
}

/**
 * The gap is the yield minus the coupon rate, and price moves against yield. With a coupon of 0.26
 * and a yield of 0.30 the gap is 0.04, so the bond stands below par; a yield of 0.22 puts it
 * above.
 */
function againstPar(gap: Decimal, atEnteredPrice: boolean): string {
  const subject = atEnteredPrice ? 'Girilen fiyattaki getiri' : 'Getiri';
  // Yields found by calculation rarely equal the coupon to the last digit, so a gap smaller than
  // this tolerance counts as par. This must be tested before the sign.
  if (gap.abs().lt(BOND_SETTINGS.value.basisPoint))
    return `${subject} kupon oranına eşit: tahvil nominal değerinde (par) işlem görüyor.`;
  return gap.lt(0)
    ? `${subject} kupon oranının altında: tahvil nominalin üstünde (primli) işlem görüyor.`
    : `${subject} kupon oranının üstünde: tahvil nominalin altında (iskontolu) işlem görüyor.`;
}

export function bondCard(result: BondResult) {
  const { ytm, cleanPrice, couponYield, modifiedDuration } = result;
  // The yield found from a price comes first, otherwise the one the calculation used. The same
  // test on ytm later decides whether the sentence speaks of the entered price.
  const compared = ytm.value ?? result.yieldUsed.value;
  // The clean price leads when there is one, otherwise the yield to maturity. In the duration
  // comment, dividing by 100 turns a one-point rise into a fraction: a modified duration of 2.5
  // gives 0.025, shown as a fall of about 2.5%. The par sentence needs both a yield and a coupon
  // yield, and drops out without them.
  return cardOf({
    headline: cleanPrice.value
      ? item('headline', 'Temiz fiyat', cleanPrice)
      : item('headline', 'Vadeye kadar getiri', ytm),
    items: [
      item('ytm', 'Vadeye kadar getiri (YTM)', ytm),
      item('currentYield', 'Cari getiri', result.currentYield),
      item('couponYield', 'Kupon getirisi', couponYield),
      item('accrued', 'Tahakkuk eden faiz', result.accruedInterest),
      item('macaulay', 'Macaulay durasyonu (yıl)', result.macaulayDuration),
      item('modified', 'Modifiye durasyon', modifiedDuration),
      item('convexity', 'Konveksite', result.convexity),
    ],
    comments: [
      about(
        modifiedDuration,
        (value) =>
          `Getiri 1 puan artarsa fiyatın yaklaşık ${percentText(value.dividedBy(100))} düşmesi beklenir (modifiye durasyon).`,
      ),
      about(ytm, (value) => `Fiyattan bulunan vadeye kadar getiri ${percentText(value)} (yıllık nominal).`),
      about(cleanPrice, (value) => `Getiriyle bulunan temiz fiyat ${moneyText(value)}.`),
      compared && couponYield.value && againstPar(compared.minus(couponYield.value), ytm.value !== null),
    ],
  });
}
