/*
 * Declares thirteen supplementary ratios as data: each entry pairs a definition (texts, unit,
 * direction, bands) with the amounts that go above and below the line. Helper spreads supply the
 * shared definition fields, and two sums are built once and reused. Nothing is calculated here;
 * `computeExtendedRatios` maps the list through `computeRatio`, and the library derives its
 * definitions and code sets from it. Three entries carry bands, the other ten have an empty list
 * and so give information without a threshold verdict of their own.
 */
import { bandScale } from '../../analiz/bands.ts';
import type { RatioDefinition } from '../definitions/definition.ts';
import { amount, type RatioFormula, sum } from '../evaluation/formula.ts';

/**
 * One shared start of validity, which `extGeneral` copies into every definition of the list, so a
 * change here moves them together.
 */
export const EXT_VALID_FROM = '2026-10-17';
/**
 * Goes with the three entries that have bands; it tells the reader that the bounds are general and
 * not taken from sector data.
 */
export const EXT_SOURCE = 'genel eşik — sektör verisi bulunmuyor';
/**
 * Goes with entries whose `bands` are empty: those of `fromFormulaLibrary` and the EBITDA margin.
 * An entry that gains bands needs another source text, since this one says there are none.
 */
export const EXT_INFO_SOURCE = 'sektör kıyası bekleniyor — bantsız bilgi';
/**
 * Used through `fromCashflow`; it names the indirect cash flow statement as an estimated origin,
 * which agrees with `operatingCashflow` being listed as an estimated key.
 */
export const EXT_CASHFLOW_SOURCE = 'dolaylı nakit akış tablosundan (tahmini) — bantsız bilgi';

/**
 * Returns the fields about origin and validity that a definition needs besides its texts.
 * `satisfies` checks them against `RatioDefinition` but keeps the exact type of the object; an
 * annotation as `Partial` would make each field optional and the spread would no longer prove that
 * they are present.
 */
const extGeneral = (thresholdSource: string, basis: string) =>
  ({
    thresholdSource,
    verificationStatus: 'DOGRULANMALI',
    basis,
    validFrom: EXT_VALID_FROM,
    requires: [],
  }) satisfies Partial<RatioDefinition>;

/**
 * The text given here becomes `libraryFormula`, and that field alone decides whether a ratio
 * appears in `DUVENKA_FORMULA_MAP`. Entries spread this first and then add code, group, unit and
 * direction, so a field written after the spread wins over the one from here.
 */
const fromFormulaLibrary = (formula: string) => ({
  bands: [],
  libraryFormula: formula,
  ...extGeneral(
    EXT_INFO_SOURCE,
    'Finansal analizde yaygın kullanılan formül; sektör eşiği bulunmadığı için bantsızdır (DOĞRULANMALI).',
  ),
});

/**
 * Shared by the four ratios that rest on the cash flow statement. Unit and direction stay with the
 * entries because they differ: free cash flow is in TL, the accrual ratio in percent and better
 * when low.
 */
const fromCashflow = {
  group: 'NAKIT',
  bands: [],
  ...extGeneral(EXT_CASHFLOW_SOURCE, 'Dolaylı nakit akış tablosundan türetilen gelişmiş analiz göstergesi.'),
} as const;

/**
 * Operating profit plus the depreciation that was deducted from it, each with weight 1: 465 + 35 =
 * 500. It serves as numerator of two ratios and denominator of a third, so a change of the weights
 * moves them together.
 */
const ebitda = sum('FAVÖK', { operatingProfit: 1, depreciation: 1 });
/**
 * The investing cash flow is added, not subtracted, because money spent on investments already has
 * a negative sign: 292 + (−92) = 200.
 */
const freeCashflow = sum('Serbest nakit akışı', { operatingCashflow: 1, investingCashflow: 1 });

/**
 * The order here is the order of the results. `annualize` names the side that covers a period
 * while the other is a balance on a date: net debt of 480 over a half-year EBITDA of 500 counts as
 * 480 / 1.000 = 0,48. Ratios of two flows need none, as the period's length cancels out. The free
 * cash flow entry uses `DIFF`, so its second side is subtracted; weight −1 turns an investing flow
 * of −92 into spending of 92, and 292 − 92 = 200. `debtService` comes from the caller, not from
 * the snapshot.
 */
export const EXTENDED_RATIOS: readonly RatioFormula[] = [
  {
    def: {
      code: 'DSCR',
      name: 'Borç Servisi Karşılama Oranı (DSCR)',
      shortDescription:
        'Faaliyetin amortisman öncesi kârının kredi taksitlerini kaç kez karşıladığını gösterir.',
      formulaText: 'FAVÖK / Borç Servisi (anapara + faiz)',
      meaning: 'kredi taksitlerini faaliyet sonucuyla ödeme gücünü',
      group: 'BORCLULUK',
      unit: 'kat',
      direction: 'yuksek_iyi',
      bands: bandScale(
        ['KRITIK', 'FAVÖK taksitlere yetmiyor'],
        '1',
        ['ZAYIF', 'FAVÖK taksitleri dar bir payla karşılıyor'],
        '1.2',
        ['KABUL', 'FAVÖK taksitleri karşılıyor'],
        '1.5',
        ['IYI', 'FAVÖK taksitleri rahatça karşılıyor'],
      ),
      ...extGeneral(EXT_SOURCE, 'Bankaların kredi sözleşmelerinde yaygın aranan en az 1,2 kat karşılama.'),
    },
    num: ebitda,
    den: amount('debtService'),
  },
  {
    def: {
      code: 'NET_FIN_BORC_FAVOK',
      name: 'Net Finansal Borç / FAVÖK',
      shortDescription: 'Net finansal borcun kaç yıllık FAVÖK ile ödenebileceğini gösterir.',
      formulaText: '(Mali Borçlar − Hazır Değerler − Menkul Kıymetler) / FAVÖK',
      meaning: 'net finansal borcun faaliyet sonucuna göre büyüklüğünü',
      group: 'BORCLULUK',
      unit: 'kat',
      direction: 'dusuk_iyi',
      bands: bandScale(
        ['IYI', 'Net finansal borç iki yıllık FAVÖK’ten az'],
        '2',
        ['KABUL', 'Net finansal borç yönetilebilir düzeyde'],
        '3.5',
        ['ZAYIF', 'Net finansal borç yüksek'],
        '5',
        ['KRITIK', 'Net finansal borç beş yıllık FAVÖK’ten çok'],
      ),
      ...extGeneral(EXT_SOURCE, 'Bankaların kredi sözleşmelerinde yaygın aranan en çok 3–3,5 kat borçluluk.'),
    },
    num: sum('Net finansal borç', { finansalBorc: 1, hazirDegerler: -1, menkulKiymetler: -1 }),
    den: ebitda,
    annualize: 'den',
  },
  {
    def: {
      code: 'FIN_GIDER_SATIS',
      name: 'Finansman Gideri / Net Satışlar',
      shortDescription: 'Her 100 liralık satışın ne kadarının finansman giderine gittiğini gösterir.',
      formulaText: 'Finansman Giderleri / Net Satışlar',
      meaning: 'finansman giderinin satışlara yükünü',
      group: 'BORCLULUK',
      unit: '%',
      direction: 'dusuk_iyi',
      bands: bandScale(
        ['IYI', 'Finansman giderinin satışlara yükü düşük'],
        '0.03',
        ['KABUL', 'Finansman giderinin satışlara yükü yönetilebilir'],
        '0.07',
        ['ZAYIF', 'Finansman gideri satış kârını eritiyor'],
        '0.12',
        ['KRITIK', 'Satışların sekizde biri finansman giderine gidiyor'],
      ),
      ...extGeneral(
        EXT_SOURCE,
        'Finansal analizde kullanılan genel eşik; faiz düzeyine ve sektöre göre değişir.',
      ),
    },
    num: amount('financeExpense'),
    den: amount('netSales'),
  },
  {
    def: {
      code: 'FAVOK_MARJ',
      name: 'FAVÖK Marjı',
      shortDescription: 'Her 100 liralık satıştan faiz, amortisman ve vergi öncesinde kalan kârdır.',
      formulaText: 'FAVÖK / Net Satışlar',
      meaning: 'faaliyetin amortisman öncesinde satışlardan bıraktığı payı',
      group: 'KARLILIK',
      unit: '%',
      direction: 'yuksek_iyi',
      bands: [],
      ...extGeneral(
        EXT_INFO_SOURCE,
        'Gelişmiş analiz göstergesi: faaliyet kârı + dönem amortismanı (tahmini).',
      ),
    },
    num: ebitda,
    den: amount('netSales'),
  },
  {
    def: {
      ...fromCashflow,
      code: 'SERBEST_NAKIT_AKISI',
      name: 'Serbest Nakit Akışı',
      shortDescription: 'Faaliyetin ürettiği nakitten yatırımlar ödendikten sonra kalan tutardır.',
      formulaText: 'Faaliyetlerden Nakit Akışı − Net Yatırım Harcaması',
      meaning: 'yatırımlardan sonra borca ve ortaklara kalan nakdi',
      unit: 'TL',
      direction: 'yuksek_iyi',
    },
    num: amount('operatingCashflow'),
    den: sum('Net yatırım harcaması', { investingCashflow: -1 }),
    mode: 'DIFF',
  },
  {
    def: {
      ...fromCashflow,
      code: 'TAHAKKUK_ORANI',
      name: 'Tahakkuk Oranı',
      shortDescription: 'Kârın nakde dönüşmeyen bölümünün varlıklara göre büyüklüğüdür.',
      formulaText: '(Dönem Net Kârı − Faaliyetlerden Nakit Akışı) / Aktif Toplamı',
      meaning: 'kârın nakde dönüşmeyen bölümünü',
      unit: '%',
      direction: 'dusuk_iyi',
    },
    num: sum('Dönem net kârı − faaliyet nakdi', { netProfit: 1, operatingCashflow: -1 }),
    den: amount('aktif'),
    annualize: 'num',
  },
  {
    def: {
      ...fromCashflow,
      code: 'SNA_FIN_BORC',
      name: 'Serbest Nakit Akışı / Finansal Borç',
      shortDescription: 'Finansal borcun ne kadarının yıllık serbest nakitle ödenebileceğini gösterir.',
      formulaText: 'Serbest Nakit Akışı / Mali Borçlar',
      meaning: 'finansal borcu serbest nakitle ödeme gücünü',
      unit: 'kat',
      direction: 'yuksek_iyi',
    },
    num: freeCashflow,
    den: amount('finansalBorc'),
    annualize: 'num',
  },
  {
    def: {
      ...fromCashflow,
      code: 'FAAL_NAKIT_BORC',
      name: 'Faaliyet Nakdi / Toplam Borç',
      shortDescription: 'Toplam borcun ne kadarının yıllık faaliyet nakdiyle ödenebileceğini gösterir.',
      formulaText: 'Faaliyetlerden Nakit Akışı / (Kısa + Uzun Vadeli Yabancı Kaynaklar)',
      meaning: 'toplam borcu faaliyetin ürettiği nakitle ödeme gücünü',
      unit: 'kat',
      direction: 'yuksek_iyi',
    },
    num: amount('operatingCashflow'),
    den: sum('Toplam yabancı kaynaklar', { kvyk: 1, uvyk: 1 }),
    annualize: 'num',
  },
  {
    def: {
      ...fromFormulaLibrary('satış indirimleri / brüt satışlar'),
      code: 'SATIS_INDIRIM_ORANI',
      name: 'Satış İndirimleri / Brüt Satışlar',
      shortDescription: 'İade ve iskontoların brüt satışlar içindeki payıdır.',
      formulaText: 'Satış İndirimleri / Brüt Satışlar',
      meaning: 'iade ve iskontoların satışlardan aldığı payı',
      group: 'FAALIYET',
      unit: '%',
      direction: 'dusuk_iyi',
    },
    num: amount('salesDeductions'),
    den: amount('grossSales'),
  },
  {
    def: {
      ...fromFormulaLibrary('faaliyet giderleri / net satışlar'),
      code: 'FAAL_GIDER_SATIS',
      name: 'Faaliyet Giderleri / Net Satışlar',
      shortDescription: 'Pazarlama, yönetim ve AR-GE giderlerinin satışlar içindeki payıdır.',
      formulaText: 'Faaliyet Giderleri / Net Satışlar',
      meaning: 'faaliyet giderlerinin satışlara yükünü',
      group: 'FAALIYET',
      unit: '%',
      direction: 'dusuk_iyi',
    },
    num: amount('operatingExpenses'),
    den: amount('netSales'),
  },
  {
    def: {
      ...fromFormulaLibrary('vergi karşılığı / vergi öncesi kâr'),
      code: 'EFEKTIF_VERGI',
      name: 'Efektif Vergi Oranı',
      shortDescription: 'Vergi öncesi kârın ne kadarının vergi karşılığına ayrıldığını gösterir.',
      formulaText: 'Dönem Kârı Vergi Karşılığı / Vergi Öncesi Kâr',
      meaning: 'kârın üzerindeki vergi yükünü',
      group: 'KARLILIK',
      unit: '%',
      direction: 'bant_ici_iyi',
    },
    num: amount('taxProvision'),
    den: amount('profitBeforeTax'),
  },
  {
    def: {
      ...fromFormulaLibrary('net satışlar / maddi duran varlıklar'),
      code: 'MDV_DEVIR',
      name: 'Maddi Duran Varlık Devir Hızı',
      shortDescription: 'Maddi duran varlıkların yılda kaç katı satış getirdiğini gösterir.',
      formulaText: 'Net Satışlar / Maddi Duran Varlıklar',
      meaning: 'maddi duran varlıkların kullanım etkinliğini',
      group: 'FAALIYET',
      unit: 'kat',
      direction: 'yuksek_iyi',
    },
    num: amount('netSales'),
    den: amount('tangibleFixedAssets'),
    annualize: 'num',
  },
  {
    def: {
      ...fromFormulaLibrary('kısa vadeli mali borçlar / toplam mali borçlar'),
      code: 'KV_FIN_BORC_PAYI',
      name: 'Kısa Vadeli Mali Borç Payı',
      shortDescription: 'Faizli borçların ne kadarının bir yıl içinde ödeneceğini gösterir.',
      formulaText: 'Kısa Vadeli Mali Borçlar / (Kısa + Uzun Vadeli Mali Borçlar)',
      meaning: 'faizli borçların bir yıl içinde ödenecek payını',
      group: 'BORCLULUK',
      unit: '%',
      direction: 'dusuk_iyi',
    },
    num: amount('shortFinancialDebt'),
    den: amount('finansalBorc'),
  },
];
