// Money that waits too long in customers, stock and suppliers, measured as the ratios measure it.

import { libraryBand } from '#shared/oran/library/library.ts';
import { periodDaysText } from '#shared/sirket/periods/period-length.ts';
import { EMPTY_VALUE, formatNumber, formatTRY } from '#shared/text/display.ts';
import { capitalized } from '#shared/text/folding.ts';
import {
  applied,
  balanceOf,
  codesOf,
  creditOf,
  debitOf,
  GENERAL_IN_TEXT,
  type HesapRiskRule,
  hasBalance,
  hit,
  hitsOf,
  LINKS,
  linesOf,
  notComputable,
  ratioOf,
  stands,
  step,
} from '../rule.ts';

/**
 * The caller passes the name of the period that could not be worked out, so the payment and stock
 * rules share one explanation.
 */
const NO_COST = (what: string) =>
  `Mizanda satışların maliyeti (620–623 ve yansıtılmamış 710–740) yok ya da eksik; ${what} hesaplanamadı. Kapanış öncesi (açık dönem) mizan yükleyin.`;
/**
 * Spread into the two rules that divide by cost of sales. The const assertion keeps flow as the
 * literal type that DayRule asks for.
 */
const COST_OF_SALES = {
  flow: 'costOfSales',
  flowName: 'satışların maliyeti',
  flowKey: 'maliyet',
  flowAccounts: ['620', '621', '622', '623'],
} as const;

/**
 * The picked fields go into the finished rule unchanged. The ones declared below are the
 * ingredients from which dayRule builds the threshold, the calculation and the messages.
 */
interface DayRule
  extends Pick<
    HesapRiskRule,
    'code' | 'name' | 'appliesTo' | 'description' | 'basis' | 'treatment' | 'documents' | 'scope'
  > {
  /**
   * Names the ratio in the band library and also appears in the threshold text, the messages and
   * the link.
   */
  ratio: string;
  /** The rule hits from the lower edge of this band of the ratio. */
  band: string;
  /**
   * Selects the numerator from the context's day basis. It is a total over several accounts and
   * may be wider than the rule's scope: the DPO base has 320 and 321, but hits fall on 320.
   */
  base: 'receivables' | 'inventory' | 'payables';
  baseName: string;
  accounts: string;
  /**
   * Selects the denominator from the same day basis.
   */
  flow: 'netSales' | 'costOfSales';
  flowName: string;
  /**
   * Becomes the property name of the turnover in the hit's figures, so it must not clash with
   * toplam, sure or the other fixed names.
   */
  flowKey: string;
  /**
   * Used to cite evidence lines; the turnover itself is not summed from these accounts.
   */
  flowAccounts: readonly string[];
  /** "ödeme süresi" */
  period: string;
  /**
   * Shown when the turnover is missing, zero or negative.
   */
  noFlow: string;
}

/**
 * Builds a whole rule from its ingredients, so the three day rules share one formula and one set
 * of outcomes. What is left after destructuring, including the scope, is passed through as it is.
 */
function dayRule({
  ratio,
  band,
  base,
  baseName,
  accounts,
  flow,
  flowName,
  flowKey,
  flowAccounts,
  period,
  noFlow,
  ...rule
}: DayRule): HesapRiskRule {
  // An unknown ratio or band leaves the edge null and uses the band's key as its label. The rule
  // can still be created then; evaluate reports the missing limit later.
  const { min: edge = null, label: bandLabel = band } = libraryBand(ratio, band) ?? {};
  return {
    ...rule,
    measures: 'sirket',
    severity: 'ORTA',
    thresholdText: `${capitalized(period)} ≥ ${edge ?? EMPTY_VALUE} gün (${ratio} "${bandLabel}" bandının alt sınırı).`,
    thresholdSource: `Oranlar ve Yorumlar ${ratio} bantları (${GENERAL_IN_TEXT}).`,
    generalThreshold: true,
    related: [LINKS.ratio(ratio)],
    // Computes one figure for the company and then attaches it to each scoped line that has a
    // balance. The lines themselves do not enter the calculation.
    evaluate(context, lines) {
      const { dayBasis, periodDays, months } = context;
      const turnover = dayBasis[flow];
      // Must come before the division. The optional call makes a missing turnover fail the test in
      // the same way as zero or a negative one.
      if (!turnover?.gt(0)) return notComputable(noFlow);
      if (edge === null) return notComputable(`${ratio} bant sınırı tanımlı değil.`);
      // Balance times days in the period, divided by turnover. With a base of 600.000, a half-year
      // of 182,5 days and a turnover of 1.000.000 the result is 109,5 days.
      const days = ratioOf(dayBasis[base].times(periodDays), turnover);
      // A value equal to the edge goes on to hit, in line with the ≥ in the threshold text. Below
      // it the rule counts as applied with no hits, which differs from not computable.
      if (days.lt(edge)) return applied();
      // Shared by all hits of the run. The total is the whole base, so each hit adds its own line
      // balance next to it.
      const shown = {
        toplam: formatTRY(dayBasis[base]),
        [flowKey]: formatTRY(turnover),
        sure: formatNumber(days, 1),
        donemGun: periodDaysText(months),
        esik: edge,
        kapsam: accounts,
      };
      const measured = `${baseName} ${shown.toplam}, ${flowName} ${formatTRY(turnover)}; ortalama ${period} ${shown.sure} gün (${shown.donemGun} günlük dönem, Oranlar ve Yorumlar’daki ${ratio} ile aynı) ve ${ratio} "${bandLabel}" bandının alt sınırı (${edge} gün) aşılmış.`;
      // Looked up in the full context, because the lines passed in are limited to the balance
      // accounts in scope and would not hold the sales or cost accounts.
      const evidenceCodes = codesOf(linesOf(context, flowAccounts));
      // When the base is over the limit but no scoped line has a balance, for example when the DPO
      // base comes from 321 alone, the result has no hits.
      return applied(
        hitsOf(
          lines,
          (line) =>
            hasBalance(line) &&
            hit(
              line,
              'ORTA',
              `${stands(line)}. ${measured}`,
              { bakiye: balanceOf(line), ...shown },
              { evidenceCodes },
            ),
        ),
      );
    },
  };
}

/**
 * Scoped to credit balances of 320, so a supplier line with a debit balance gets no payment period
 * hit.
 */
export const SATICILAR_ODEME = dayRule({
  code: 'SATICILAR_ODEME',
  name: 'Satıcılara ödeme süresi uzun (DPO)',
  appliesTo: '320 Satıcılar (DPO tabanı 320 + 321; payda satışların maliyeti)',
  description:
    'Ticari borç tabanının (320 + 321) satışların maliyetine oranından ortalama ödeme süresini Oranlar ve Yorumlar’daki DPO ile aynı yardımcıyla hesaplar ve DPO oranının "Aşırı uzun" bant sınırıyla karşılaştırır. Çok uzun ödeme süresi tedarikçi ilişkisi ve itibar riski ya da kayıt dışı ödeme sorusu doğurur.',
  basis:
    'Finansal analiz genel kabulü: ortalama ödeme süresi = (320 + 321) / satışların maliyeti × dönem gün sayısı (365 × ay / 12); DPO oran tanımı ve bandıyla aynıdır.',
  treatment: [
    step('Satıcı yaşlandırmasını çıkarın ve vadesi geçmiş borçları tedarikçi bazında listeleyin.', 'finans'),
    step(
      'Satıcı mutabakat mektuplarıyla bakiyeyi doğrulayın; kapanmamış iade ve iskontoları kaydedin.',
      'muhasebe',
    ),
    step('Vadesi geçmiş borçlar için ödeme planı yapın.', 'finans'),
  ],
  documents: ['Satıcı yaşlandırma tablosu', 'Satıcı mutabakat mektupları'],
  scope: creditOf('320'),
  ratio: 'DPO',
  band: 'ASIRI',
  base: 'payables',
  baseName: 'Ticari borç tabanı (320 + 321)',
  accounts: '320, 321',
  ...COST_OF_SALES,
  period: 'ödeme süresi',
  noFlow: NO_COST('ödeme süresi'),
});

/**
 * The one day rule that divides by net sales, so it can still be worked out when the cost of sales
 * is missing.
 */
export const ALICILAR_TAHSIL = dayRule({
  code: 'ALICILAR_TAHSIL',
  name: 'Alacak tahsil süresi uzun (DSO)',
  appliesTo: '120 Alıcılar (DSO tabanı 120 + 121 − 122; payda net satışlar)',
  description:
    'Ortalama tahsil süresini DSO oranının kritik bandıyla karşılaştırır. Çok uzun süre, şüpheli hâle gelmiş alacaklara veya kayda geçmemiş tahsilata işaret edebilir.',
  basis:
    'Finansal analiz genel kabulü: ortalama tahsil süresi = ticari alacaklar / net satışlar × dönem gün sayısı.',
  treatment: [
    step('Alıcı yaşlandırmasını çıkarın ve vadesi geçen alacaklar için tahsilat planı yapın.', 'finans'),
    step('Bakiyeleri mutabakatla doğrulayın; takibe düşenleri şüpheli alacaklara aktarın.', 'muhasebe'),
  ],
  documents: ['Alıcı yaşlandırma tablosu', 'Alıcı mutabakat mektupları'],
  scope: debitOf('120'),
  ratio: 'DSO',
  band: 'KRITIK',
  base: 'receivables',
  baseName: 'Ticari alacak tabanı',
  accounts: '120, 121, 122',
  flow: 'netSales',
  flowName: 'net satışlar',
  flowKey: 'satis',
  flowAccounts: ['600', '601', '602'],
  period: 'tahsil süresi',
  noFlow: 'Mizanda net satış yok; tahsil süresi hesaplanamadı. Kapanış öncesi (açık dönem) mizan yükleyin.',
});

/**
 * Hits fall on the listed stock accounts with a debit balance. Advances in 159 stay out of both
 * the base and the scope, since they are not goods in stock.
 */
export const STOK_BEKLEME = dayRule({
  code: 'STOK_BEKLEME',
  name: 'Stokta kalma süresi uzun (DIO)',
  appliesTo: '150–157 stok hesapları (DIO tabanı 15 grubu, 159 hariç; payda satışların maliyeti)',
  description:
    'Ortalama stokta kalma süresini DIO oranının kritik bandıyla karşılaştırır. Çok uzun süre, fiilen bulunmayan veya değerini yitirmiş stoğa işaret edebilir.',
  basis:
    'Finansal analiz genel kabulü: stokta kalma süresi = stoklar / satışların maliyeti × dönem gün sayısı.',
  treatment: [
    step('Fiilî sayım yapın ve sonucu kayıtlı stokla karşılaştırın.', 'muhasebe'),
    step('Sayım farklarının ve değeri düşen malların vergi etkisini değerlendirin.', 'musavir'),
  ],
  documents: ['Stok sayım tutanağı', 'Stok yaşlandırma tablosu'],
  scope: debitOf('150', '151', '152', '153', '157'),
  ratio: 'DIO',
  band: 'KRITIK',
  base: 'inventory',
  baseName: 'Stok tabanı',
  accounts: '15 (159 hariç)',
  ...COST_OF_SALES,
  period: 'stokta kalma süresi',
  noFlow: NO_COST('stokta kalma süresi'),
});
