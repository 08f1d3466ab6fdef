/*
 * Turns finished DCF, WACC and multiples results into cards for display. Each of the three
 * functions picks figures from its result and hands cardOf a headline, a list of items,
 * pass-or-fail checks and sentences. The financial figures arrive already computed; the code here
 * only compares them with each other or with settings, and words the outcome. Entries that depend
 * on a missing figure become null or undefined instead of text, so a partly failed result still
 * gives a card.
 */
import type { Decimal } from '../../../money/decimal.ts';
import { mergeSources } from '../../../money/merge-sources.ts';
import { formatMoney } from '../../../text/display.ts';
import type { DcfResult } from '../degerleme/dcf.ts';
import type { MultiplesResult } from '../degerleme/multiples.ts';
import type { WaccResult } from '../degerleme/wacc.ts';
import { missingFigure, moneyFigure, moneyText, percentText } from '../figures.ts';
import { MIN_RECOMMENDED_PEERS, TERMINAL_SHARE_NOTE } from '../settings.ts';
import { about, cardOf, check, gt, item } from './card.ts';

/**
 * The item for the implied figure follows terminalMethod, because evaluateDcf can fill only one of
 * the two: an exit multiple under 'gordon', a growth rate otherwise. The terminal share check
 * passes at exactly the threshold and drops out when the share has no value. Currency changes only
 * the sentences, not the figures.
 */
export function dcfCard(result: DcfResult, currency = 'TRY') {
  const { equityValue, enterpriseValue, perShare, terminalShare } = result;
  // Shared by the check and its fallback, so the rule reads the same when check returns nothing.
  // The fallback has passed: null, which marks the rule as neither met nor broken.
  const positive = 'Özkaynak değeri pozitif';
  return cardOf({
    headline: item('equityValue', 'Özkaynak değeri', equityValue),
    items: [
      item('enterpriseValue', 'Firma değeri', enterpriseValue),
      item('perShare', 'Pay başına değer', perShare),
      item('pvExplicit', 'Açık dönem bugünkü değeri', result.pvExplicit),
      item('pvTerminal', 'Terminal değerin bugünkü değeri', result.pvTerminal),
      item('terminalShare', 'Terminal değer payı', terminalShare),
      result.terminalMethod === 'gordon'
        ? item('impliedExitMultiple', 'İma edilen FD/FAVÖK', result.impliedExitMultiple)
        : item('impliedGrowth', 'İma edilen terminal büyüme', result.impliedGrowth),
    ],
    checks: [
      check(
        positive,
        gt(equityValue, 0),
        'Net borç düşüldükten sonra özkaynağa değer kalıyor.',
        'Net borç işletmenin bugünkü değerini aşıyor.',
      ) ?? { rule: positive, passed: null, message: 'Özkaynak değeri hesaplanamadı.' },
      terminalShare.value && {
        rule: `Terminal değer payı ${percentText(TERMINAL_SHARE_NOTE.value, 0)} veya altında`,
        passed: terminalShare.value.lte(TERMINAL_SHARE_NOTE.value),
        message: `Terminal değerin toplam bugünkü değerdeki payı: ${percentText(terminalShare.value)}.`,
      },
    ],
    comments: [
      about(equityValue, (value) => `Bu varsayımlarla özkaynak değeri ${formatMoney(value, currency)}.`),
      about(perShare, (value) => `Pay başına değer ${moneyText(value)} ${currency}.`),
      about(
        enterpriseValue,
        (value) =>
          `Firma değeri ${formatMoney(value, currency)}; değerin bir kısmı terminal değere dayanır, hassasiyet matrisine bakın.`,
      ),
    ],
  });
}

/**
 * The single check needs both costs. A missing cost of debt is passed on as an empty condition
 * rather than as false, so it isn't worded as a failed comparison. A cost of zero is still a
 * Decimal object, hence truthy, and is compared.
 */
export function waccCard(result: WaccResult) {
  const { wacc, costOfEquity, afterTaxCostOfDebt } = result;
  return cardOf({
    headline: item('wacc', 'WACC', wacc),
    items: [
      item('costOfEquity', 'Özkaynak maliyeti (Re)', costOfEquity),
      item('costOfEquityCapm', 'CAPM özkaynak maliyeti', result.costOfEquityCapm),
      item('afterTaxCostOfDebt', 'Vergi sonrası borç maliyeti', afterTaxCostOfDebt),
      item('taxShield', 'Vergi kalkanı', result.taxShield),
      item('leveredBeta', 'Kaldıraçlı beta', result.leveredBeta),
      item('unleveredBeta', 'Kaldıraçsız beta', result.unleveredBeta),
      item('debtWeight', 'Borç ağırlığı', result.debtWeight),
    ],
    checks: [
      check(
        'Özkaynak maliyeti vergi sonrası borç maliyetinin üstünde',
        afterTaxCostOfDebt.value && gt(costOfEquity, afterTaxCostOfDebt.value),
        'Özkaynak sahibi borç verenden daha yüksek getiri bekliyor; tutarlı.',
        'Özkaynak maliyeti borç maliyetinin altında; girdileri gözden geçirin.',
      ),
    ],
    comments: [
      about(
        wacc,
        (value) =>
          `Ağırlıklı ortalama sermaye maliyeti ${percentText(value)}; yatırım fizibilitesinde iskonto veya hedef getiri olarak kullanılabilir.`,
      ),
      about(costOfEquity, (value) => `Özkaynak maliyeti ${percentText(value)}.`),
    ],
  });
}

/**
 * Limits the sources attached to the multiples headline. The cut comes after mergeSources, so it
 * counts merged entries and keeps the first ones in that order.
 */
const MOST_HEADLINE_SOURCES = 12;

/**
 * Has the same three keys as DCF_PLACES, since placed takes either table and picks a sentence by
 * key. A new position has to be added to both.
 */
const MARKET_PLACES = {
  below: 'Mevcut piyasa değeri çarpan aralığının altında.',
  above: 'Mevcut piyasa değeri çarpan aralığının üstünde.',
  inside: 'Mevcut piyasa değeri çarpan aralığının içinde.',
};
const DCF_PLACES = {
  below: 'DCF sonucu çarpan aralığının altında kalıyor.',
  above: 'DCF sonucu çarpan aralığının üstünde kalıyor.',
  inside: 'DCF sonucu çarpan aralığıyla uyumlu.',
};

/**
 * The 'genel' row of the summary supplies the range and the 'dcf' row supplies the value compared
 * with it. Without a full range the headline becomes a missing figure and all three comments are
 * null or undefined, while the items and the peer check stay.
 */
export function multiplesCard(
  { multiples, marketCap, peers, implied, summary }: MultiplesResult,
  currency = 'TRY',
) {
  // Gives undefined for a kind that has no row; the callers cover this with an empty object or
  // optional chaining.
  const rowOf = (kind: string) => summary.find((row) => row.kind === kind);
  const { low, mid, high } = rowOf('genel') ?? {};
  // All three values are required, so later code can use range without checking its parts. A bound
  // of zero still counts, as a Decimal object is truthy.
  const range = low && mid && high && { low, mid, high };
  // Both bounds belong to the range. With a range of 80 to 120, a value of 79 is below, 80 and 120
  // are inside, and 121 is above.
  const placed = (value: Decimal | null | undefined, places: typeof DCF_PLACES) => {
    if (!range || !value) return null;
    if (value.lt(range.low)) return places.below;
    return value.gt(range.high) ? places.above : places.inside;
  };
  const money = (value: Decimal) => formatMoney(value, currency);
  // Only the sources behind the median-based values are gathered, because the headline shows the
  // median.
  const sources = mergeSources(implied.flatMap(({ byMedian }) => byMedian.sources)).slice(
    0,
    MOST_HEADLINE_SOURCES,
  );
  // Used in the rule, the comparison and the message, so the wording follows the setting. Exactly
  // this many peers is enough.
  const wanted = MIN_RECOMMENDED_PEERS.value;
  return cardOf({
    headline: item(
      'valuation',
      'Değerleme (medyan)',
      range
        ? moneyFigure(range.mid, sources, 'Çarpanlara göre ima edilen özkaynak değerlerinin medyanı.')
        : missingFigure('Değerleme aralığı için emsal ve hedef büyüklükleri gerekir.', [], 'para'),
    ),
    items: [
      item('pe', 'F/K', multiples.priceToEarnings),
      item('evEbitda', 'FD/FAVÖK', multiples.evToEbitda),
      item('pb', 'PD/DD', multiples.priceToBook),
      item('evSales', 'FD/Satış', multiples.evToSales),
      item('ps', 'Fiyat/Satış', multiples.priceToSales),
      item('dividendYield', 'Temettü verimi', multiples.dividendYield),
      item('peg', 'PEG', multiples.peg),
      item('netDebtEbitda', 'Net borç/FAVÖK', multiples.netDebtToEbitda),
      item('marketCap', 'Piyasa değeri', marketCap),
    ],
    checks: [
      check(
        `En az ${wanted} emsal şirket`,
        peers.length >= wanted,
        `${peers.length} emsal girildi.`,
        `${peers.length} emsal girildi; medyanın temsil gücü için en az ${wanted} emsal önerilir.`,
      ),
    ],
    comments: [
      range &&
        `Emsal çarpanlarına göre özkaynak değeri ${money(range.low)} ile ${money(range.high)} arasında; medyan ${money(range.mid)}.`,
      placed(marketCap.value, MARKET_PLACES),
      placed(rowOf('dcf')?.mid, DCF_PLACES),
    ],
  });
}
