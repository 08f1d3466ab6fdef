/*
 * Describes the form of the eligibility report and fills it from an investment already evaluated
 * on a screen. ELIGIBILITY_REPORT_PARAMS lists the fields with their choices, and
 * eligibilityReportParams returns values under the same keys, so a key renamed in one has to be
 * renamed in the other. Values take the shape a user would enter: texts for amounts and choices,
 * booleans for yes or no, and an empty text for what isn't known.
 */
import { D, HUNDRED } from '../../money/decimal.ts';
import type { ReportParamSpec, ReportParams } from '../../rapor/params.ts';
import { minorToMoneyText } from '../../text/money-input.ts';
import { formatNumberTR } from '../../text/numbers.ts';
import { labelOptions } from '../../text/options.ts';
import type { EligibilityInput } from '../yatirim/uygunluk/input.ts';
import { INVESTMENT_KIND_LABELS } from './investment-kinds.ts';
import { priorityTopics } from './priority-topics.ts';
import { provinceNamed, provinceRegion } from './provinces.ts';
import { TESVIK_TECHNOLOGY_LABELS } from './technology-classes.ts';

const REGIONS = [1, 2, 3, 4, 5, 6];

const yesOrNo = (key: string, label: string): ReportParamSpec => ({ key, label, type: 'evetHayir' });

/**
 * Choices for province and priority topic come from the data sets, so the form follows them when
 * they change. Only the investment amount is required. The defaults 'komple_yeni' and 'diger' are
 * repeated as fallbacks in eligibilityReportParams and should stay equal there.
 */
export const ELIGIBILITY_REPORT_PARAMS: readonly ReportParamSpec[] = [
  {
    key: 'il',
    label: 'İl',
    type: 'secim',
    options: provinceRegion.data.provinces.map(({ name, region }) => ({
      value: name,
      label: `${name} (${region}. bölge)`,
    })),
    hint: 'İl seçilirse bölge EK-2 tablosundan otomatik gelir.',
  },
  { key: 'ilce', label: 'İlçe', type: 'metin', hint: 'EK-5 alt bölge kontrolü için.' },
  {
    key: 'bolge',
    label: 'Bölge (il seçilmediyse)',
    type: 'secim',
    options: REGIONS.map((region) => ({ value: String(region), label: `${region}. bölge` })),
  },
  {
    key: 'tutar',
    label: 'Sabit yatırım tutarı (₺)',
    type: 'metin',
    required: true,
    hint: 'Örnek: 50.000.000,00',
  },
  {
    key: 'cins',
    label: 'Yatırım cinsi',
    type: 'secim',
    options: labelOptions(INVESTMENT_KIND_LABELS),
    defaultValue: 'komple_yeni',
  },
  { key: 'nace', label: 'NACE kodu', type: 'metin', hint: 'Örnek: 25.99' },
  {
    key: 'bent',
    label: 'Öncelikli yatırım konusu (md. 9/1)',
    type: 'secim',
    options: priorityTopics.data.topics.map(({ clause, title }) => ({
      value: clause,
      label: `(${clause}) ${title}`,
    })),
  },
  {
    key: 'teknoloji',
    label: 'Teknoloji sınıfı (beyan)',
    type: 'secim',
    options: labelOptions(TESVIK_TECHNOLOGY_LABELS),
    defaultValue: 'diger',
  },
  yesOrNo('istanbul', "Yatırım İstanbul'da (il seçilmediyse)"),
  yesOrNo('osb', 'OSB / endüstri bölgesi içinde'),
  yesOrNo('ek5', 'EK-5 alt bölge ilçesinde'),
  yesOrNo('deprem', 'Deprem bölgesi kapsamında'),
  yesOrNo('konuBeyani', 'Konu öncelikli / stratejik listede (beyan)'),
  yesOrNo('yerelKonu', 'İlin Yerel Yatırım Konuları Listesinde (beyan)'),
  yesOrNo('kullanilmis', 'Kullanılmış tesis veya makine içeriyor'),
  yesOrNo('elektrik', 'Elektrik üretim / dağıtım / depolama'),
  yesOrNo('finans', 'Finans veya sigortacılık kurumu'),
  yesOrNo('yapIsletDevret', 'Yap-İşlet / Yap-İşlet-Devret / rödovans modeli'),
  yesOrNo('oncekiHarcama', 'Müracaattan önce harcama yapıldı'),
  {
    key: 'matrah',
    label: 'Yıllık beklenen matrah (₺)',
    type: 'metin',
    hint: 'İsteğe bağlı: bugünkü değer karşılaştırması için.',
  },
  {
    key: 'iskonto',
    label: 'İskonto oranı (%)',
    type: 'metin',
    hint: 'İsteğe bağlı: bugünkü değer karşılaştırması için (örnek: 40).',
  },
];

/** As exact as the screen's own rate, of which up to four decimals can be typed. */
function percentText(fraction: string): string {
  const percent = D(fraction).times(HUNDRED);
  // Shows at least two decimals but never rounds away more: '0.4' becomes 40 with two decimals,
  // while '0.123456' becomes 12.3456 and keeps all four. Rounding here would make the report
  // calculate with another rate than the screen.
  return formatNumberTR(percent, Math.max(2, percent.decimalPlaces()));
}

/**
 * Only a missing amount becomes empty; zero is an amount and is written out.
 */
const moneyText = (minor: number | null | undefined) => (minor == null ? '' : minorToMoneyText(minor));

/** The report's parameters for an investment that a screen has evaluated. */
export function eligibilityReportParams(input: Partial<EligibilityInput>): ReportParams {
  // Of a province that the list doesn't know, only the region chosen by hand counts.
  const province = provinceNamed(input.province);
  // The Istanbul flag is passed on if the province is known or none was entered. With an
  // unrecognised name it is dropped, as only the region chosen by hand may count then. The other
  // flags must be exactly true, so an unanswered question turns into no.
  return {
    il: province?.name ?? '',
    ilce: input.district ?? '',
    bolge: input.region ? String(input.region) : '',
    tutar: moneyText(input.investmentMinor),
    cins: input.investmentKind ?? 'komple_yeni',
    nace: input.naceCode ?? '',
    bent: input.priorityClause ?? '',
    teknoloji: input.declaredTechnology ?? 'diger',
    istanbul: input.inIstanbul === true && (province !== undefined || !input.province),
    osb: input.industrialZone === true,
    ek5: input.ek5District === true,
    deprem: input.earthquakeZone === true,
    konuBeyani: input.priorityTopicDeclared === true,
    yerelKonu: input.localTopicDeclared === true,
    kullanilmis: input.usedAssets === true,
    elektrik: input.electricity === true,
    finans: input.financeInsurance === true,
    yapIsletDevret: input.buildOperateModel === true,
    oncekiHarcama: input.preApplicationSpending === true,
    matrah: moneyText(input.annualTaxableBaseMinor),
    iskonto: input.discountRate ? percentText(input.discountRate) : '',
  };
}
