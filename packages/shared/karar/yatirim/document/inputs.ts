// What was entered, as the document repeats it.
import type { ReportItem, ReportSection } from '../../../rapor/document.ts';
import { type Analysis, type InputOfKind, typedNumber } from '../analysis/inputs.ts';
import {
  BETA_TYPE_LABELS,
  BOND_KIND_LABELS,
  DCF_APPROACH_LABELS,
  DCF_MODE_LABELS,
  FLOW_BASIS_LABELS,
  FLOW_MODE_LABELS,
  LOSS_TREATMENT_LABELS,
  PERIOD_UNIT_LABELS,
  TERMINAL_METHOD_LABELS,
} from '../kinds.ts';

/**
 * Empty values are allowed here so that the item lists below can name optional fields without
 * checking them first; inputSections later drops the rows that stayed empty.
 */
type Entered = string | number | null | undefined;

const word = (label: string, value: Entered): ReportItem => ({ label, value });
/**
 * Whole counts get no `decimals`, unlike `rate`, which fixes two.
 */
const count = (label: string, value: Entered): ReportItem => ({ label, value, type: 'tamsayi' });
const money = (label: string, value: Entered): ReportItem => ({ label, value, type: 'para' });
const rate = (label: string, value: Entered): ReportItem => ({ label, value, type: 'yuzde', decimals: 2 });

/**
 * Parses the typed text into a decimal and shows it with as many places as it really has: a parsed
 * 12.5 gives the value "12.5" and `decimals` 1. toFixed without an argument keeps plain notation,
 * so a very large or small number doesn't turn into an exponent. Text that yields no number leaves
 * the value undefined, and the row disappears in inputSections.
 */
function number(label: string, text: string | null | undefined): ReportItem {
  const value = typedNumber(text ?? null);
  return { label, value: value?.toFixed(), type: 'sayi', decimals: value?.decimalPlaces() };
}

/**
 * Working capital and the scenario are taken out because either may be absent. Without working
 * capital the label would read "undefined. dönem", but its amount is undefined too, so
 * inputSections removes the row before anyone sees it. The loss treatment depends on the tax rate
 * in the same way: with a null rate the expression is null and the row goes, since the choice has
 * no effect without tax.
 */
const projectItems = ({ workingCapital: tied, scenario, ...input }: InputOfKind<'fizibilite'>) => [
  word('Dönem birimi', PERIOD_UNIT_LABELS[input.periodUnit]),
  count('Dönem sayısı', input.periodCount),
  rate('İskonto oranı (yıllık)', input.discountRate),
  word('Akış biçimi', FLOW_MODE_LABELS[input.mode]),
  word('Fiyat temeli', FLOW_BASIS_LABELS[input.flowBasis]),
  money('Hurda değeri', input.salvageMinor),
  money(
    `İşletme sermayesi (${tied?.period}. dönem, ${tied?.recover ? 'geri alınır' : 'geri alınmaz'})`,
    tied?.amountMinor,
  ),
  count('Amortisman süresi (yıl)', input.depreciationYears),
  rate('Vergi oranı', input.taxRate),
  word('Dönem zararı', input.taxRate && LOSS_TREATMENT_LABELS[input.lossTreatment]),
  rate('Enflasyon oranı', input.inflationRate),
  rate('Hedef getiri', input.targetReturn),
  rate('Finansman oranı', input.financeRate),
  rate('Yeniden yatırım oranı', input.reinvestRate),
  rate('Kötü senaryo olasılığı', scenario?.weights?.kotu),
  rate('Baz senaryo olasılığı', scenario?.weights?.baz),
  rate('İyi senaryo olasılığı', scenario?.weights?.iyi),
];

/**
 * Keys are the field names of the dcf input and of its yearly rows, so one key finds both the
 * label and the value. Renaming one here means renaming it there.
 */
export const DCF_RATIO_LABELS = {
  salesGrowth: 'Satış büyümesi',
  ebitdaMargin: 'FAVÖK marjı',
  depreciationRatio: 'Amortisman oranı',
  capexRatio: 'Yatırım harcaması oranı',
  workingCapitalRatio: 'İşletme sermayesi oranı',
} as const;
/**
 * The order here is the order of the ratio rows in dcfItems and of the ratio columns in
 * yearAssumptions. `as const` keeps the literal names, which lets `input[key]` type-check.
 */
export const DCF_RATIOS = [
  'salesGrowth',
  'ebitdaMargin',
  'depreciationRatio',
  'capexRatio',
  'workingCapitalRatio',
] as const;

/**
 * Fields of the different modes are listed together, and the ones left empty fall out later. The
 * terminal value is the exception: only the assumption of the chosen method is listed, so an exit
 * multiple still held in the input isn't repeated when the method is gordon.
 */
const dcfItems = (input: InputOfKind<'dcf'>) => [
  word('Yaklaşım', DCF_APPROACH_LABELS[input.approach]),
  word('Tahmin biçimi', DCF_MODE_LABELS[input.mode]),
  money('İlk yıl satışı', input.firstYearSalesMinor),
  count('Tahmin yılı', input.years),
  ...DCF_RATIOS.map((key) => rate(DCF_RATIO_LABELS[key], input[key])),
  money('Baz yıl satışı', input.baseSalesMinor),
  money('Baz işletme sermayesi', input.baseWorkingCapitalMinor),
  rate('Vergi oranı', input.taxRate),
  rate('İskonto oranı', input.discountRate),
  word('Terminal değer yöntemi', TERMINAL_METHOD_LABELS[input.terminalMethod]),
  input.terminalMethod === 'gordon'
    ? rate('Terminal büyüme', input.terminalGrowth)
    : number('Çıkış çarpanı', input.exitMultiple),
  money('Net borç', input.netDebtMinor),
  money('Azınlık payları', input.minorityInterestMinor),
  number('Pay sayısı', input.sharesOutstanding),
];

/**
 * Shared by the multiples and dividend tools, whose inputs have these three fields under the same
 * names.
 */
const shareItems = (input: InputOfKind<'carpan' | 'temettu'>) => [
  number('Hisse fiyatı', input.price),
  number('Hisse başına kâr', input.earningsPerShare),
  number('Hisse başına temettü', input.dividendPerShare),
];

/**
 * Destructuring both fields in the parameter keeps them linked, so each case narrows `input` to
 * its own kind. There is no default: with strict checks, a new kind without a case fails to
 * compile because the function could end without a list.
 */
function itemsOf({ kind, input }: Analysis): ReportItem[] {
  switch (kind) {
    case 'fizibilite':
      return projectItems(input);
    case 'dcf':
      return dcfItems(input);
    case 'wacc':
      return [
        rate('Risksiz faiz oranı', input.riskFreeRate),
        rate('Piyasa risk primi', input.equityRiskPremium),
        rate('Ülke risk primi', input.countryRiskPremium),
        number(`${BETA_TYPE_LABELS[input.betaType]} beta`, input.beta),
        rate('Elle girilen özkaynak maliyeti', input.costOfEquityOverride),
        rate('Borç maliyeti (vergi öncesi)', input.costOfDebt),
        rate('Vergi oranı', input.taxRate),
        money('Özkaynak değeri', input.equityMinor),
        money('Borç değeri', input.debtMinor),
        rate('Hedef borç ağırlığı', input.debtWeight),
      ];
    case 'carpan':
      return [
        word('Hedef şirket', input.targetName),
        ...shareItems(input),
        number('Hisse başına defter değeri', input.bookValuePerShare),
        number('Hisse başına satış', input.salesPerShare),
        rate('Kâr büyümesi', input.epsGrowth),
        number('Pay sayısı', input.shares),
        money('Firma değeri', input.enterpriseValueMinor),
        money('FAVÖK', input.ebitdaMinor),
        money('Satış', input.salesMinor),
        money('Net kâr', input.netIncomeMinor),
        money('Defter değeri', input.bookValueMinor),
        money('Net borç', input.netDebtMinor),
      ];
    // The gordon and two-stage groups are optional. When one is absent its values are undefined,
    // and its rows vanish together.
    case 'temettu':
      return [
        ...shareItems(input),
        number('Önceki temettü', input.priorDividendPerShare),
        number('Gordon: gelecek temettü', input.gordon?.nextDividend),
        rate('Gordon: büyüme oranı', input.gordon?.growth),
        rate('Gordon: beklenen getiri', input.gordon?.requiredReturn),
        number('İki aşama: güncel temettü', input.twoStage?.currentDividend),
        rate('İki aşama: yüksek büyüme', input.twoStage?.highGrowth),
        count('İki aşama: yüksek büyüme dönemi (yıl)', input.twoStage?.highYears),
        rate('İki aşama: kalıcı büyüme', input.twoStage?.stableGrowth),
        rate('İki aşama: beklenen getiri', input.twoStage?.requiredReturn),
      ];
    case 'tahvil':
      return [
        word('Tür', BOND_KIND_LABELS[input.kind]),
        money('Nominal değer', input.faceValueMinor),
        rate('Kupon oranı', input.couponRate),
        count('Yıllık kupon sayısı', input.couponsPerYear),
        count('Kalan kupon dönemi', input.periods),
        count('Son kupondan bu yana gün', input.daysSinceLastCoupon),
        count('Kupon dönemi gün', input.daysInCouponPeriod),
        count('Vadeye kalan gün', input.daysToMaturity),
        money('Temiz fiyat', input.priceMinor),
        rate('Piyasa getirisi', input.marketYield),
      ];
  }
}

/**
 * Each row spreads the year's own fields, which the columns pick by key, and adds a year number
 * counted from 1, so index 0 becomes year 1. That number comes after the spread and therefore wins
 * over a field of the same name. Currency is set on the money columns here, while the key-value
 * items carry it one by one.
 */
const yearAssumptions = ({ advancedYears, currency }: InputOfKind<'dcf'>): ReportSection => ({
  type: 'table',
  heading: 'Yıllık varsayımlar',
  columns: [
    { key: 'year', label: 'Yıl', type: 'tamsayi', weight: 0.5 },
    ...DCF_RATIOS.map((key) => ({ key, label: DCF_RATIO_LABELS[key], type: 'yuzde', decimals: 2 }) as const),
    { key: 'interestMinor', label: 'Faiz', type: 'para', currency },
    { key: 'netBorrowingMinor', label: 'Net borçlanma', type: 'para', currency },
  ],
  rows: advancedYears.map((year, index) => ({ ...year, year: index + 1 })),
});

export function inputSections(analysis: Analysis): ReportSection[] {
  const { currency } = analysis.input;
  // Null and undefined both count as not entered, but 0 is kept, because a typed zero is an
  // assumption too. Returning an empty array from flatMap drops the item; the kept ones get the
  // currency whatever their type.
  const items = itemsOf(analysis).flatMap((item) =>
    (item.value ?? null) === null ? [] : { ...item, currency },
  );
  // Only a dcf analysis can have yearly assumptions, and an empty list gives no section rather
  // than a table with bare headings.
  const yearly =
    analysis.kind === 'dcf' && analysis.input.advancedYears.length ? [yearAssumptions(analysis.input)] : [];
  return [{ type: 'keyValue', heading: 'Girdiler', items }, ...yearly];
}
