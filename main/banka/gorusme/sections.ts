// The negotiation file on paper.
import { stressText } from '#shared/banka/gorusme/texts.ts';
import { COVENANT_RESULT_LABELS } from '#shared/banka/kayit/vocabulary.ts';
import { RATE_PERIOD_LABELS, RISK_TYPE_LABELS } from '#shared/banka/kredi/terms.ts';
import type { BankFile } from '#shared/contracts/banka/gorusme.ts';
import type { ReportColumn, ReportSection, TableSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { BILGI_BEKLENIYOR } from '#shared/text/display.ts';
import { formatRatioValue } from '#shared/text/ratio-value.ts';
import { textCell } from '../../analiz/reports/text-cell.ts';
import { moneyCell } from '../reports/bank-report.ts';

/** Columns are texts unless they say otherwise; a table without rows is left out. */
function table(
  heading: string,
  columns: Record<string, string | Omit<ReportColumn, 'key'>>,
  rows: TableSection['rows'],
  rest: Partial<TableSection> = {},
): ReportSection[] {
  // Object.entries keeps the order in which the columns were written, so that order is the order
  // on paper. A plain text such as 'Kural' under the key rule becomes { key: 'rule', label:
  // 'Kural' }, while an object such as points('Puan') is spread beside its key.
  const named = Object.entries(columns).map(([key, column]) => ({
    key,
    ...(typeof column === 'string' ? { label: column } : column),
  }));
  // The result is a list of one section or none, so callers can spread it without a test. The
  // extras in rest come first and therefore can't replace the type, heading, columns or rows.
  return rows.length ? [{ ...rest, type: 'table', heading, columns: named, rows }] : [];
}

/**
 * The column carries no currency of its own: each cell gets its row's, so one table can mix
 * currencies.
 */
const money = (label: string) => ({ label, type: 'para' }) as const;
const date = (label: string) => ({ label, type: 'tarih' }) as const;
/**
 * One decimal is kept, so a score of 12.5 isn't rounded to a whole point.
 */
const points = (label: string) => ({ label, type: 'sayi', decimals: 1 }) as const;

/**
 * The zone line is left out when the model gives none, but a part without a text stays and shows
 * that information is awaited. A figure counted in 'adet' is printed as a whole number, any other
 * as a decimal one.
 */
const modelSection = ({ name, figure, zone, rule, parts }: BankFile['models'][number]): ReportSection => ({
  type: 'keyValue',
  heading: name,
  items: [
    { label: 'Skor', value: figureCell(figure), type: figure.unit === 'adet' ? 'tamsayi' : 'sayi' },
    ...(zone ? [{ label: 'Bölge', value: zone.label }] : []),
    ...parts.map(({ label, text }) => ({ label, value: text ?? BILGI_BEKLENIYOR })),
    { label: 'Kural', value: rule },
  ],
});

/**
 * A PREP component with unmeasured inputs is marked and lists them in a note: with something
 * lacking, a score of 12 is 'kismi', while 0 or null is 'eksik'. The bottom row takes the score
 * from the PREP figure itself but adds up the maxima, so 40, 35 and 25 give 100. Improvements pass
 * straight through as rows, so their field names must match the column keys; covenants do too,
 * except that the result code is replaced by its label.
 */
export const assessmentSections = ({
  prep,
  improvements,
  models,
  ratios,
  covenants,
  stress,
}: BankFile): ReportSection[] => [
  ...table(
    'Hazırlık (PREP) skoru',
    { label: 'Bileşen', score: points('Puan'), max: points('En yüksek'), rule: 'Kural' },
    prep.components.map(({ label, score, max, rule, lacking }) => ({
      label,
      max,
      rule,
      score: lacking.length
        ? { value: score, status: score ? 'kismi' : 'eksik', note: `Ölçülemeyen: ${lacking.join(', ')}.` }
        : score,
    })),
    {
      totals: { score: figureCell(prep.figure), max: prep.components.reduce((sum, { max }) => sum + max, 0) },
      source: prep.rule,
    },
  ),
  ...table(
    'İyileştirmeler',
    { title: 'Oran', component: 'Bileşen', current: 'Şu an', target: 'Hedef', gain: points('Kazanç (puan)') },
    improvements,
    { tag: 'yorum' },
  ),
  ...table(
    'Oranlar',
    { name: 'Oran', value: { label: 'Değer', align: 'right' }, bandLabel: 'Bant' },
    ratios.map(({ name, unit, figure, bandLabel }) => ({
      name,
      bandLabel,
      value: textCell(figure, (value) => formatRatioValue(unit, value)),
    })),
  ),
  ...models.map(modelSection),
  ...table(
    'Kovenantlar',
    {
      name: 'Kovenant',
      bankName: 'Banka',
      rule: 'Kural',
      valueText: { label: 'Değer', align: 'right' },
      result: 'Sonuç',
      note: 'Not',
    },
    covenants.map((covenant) => ({ ...covenant, result: COVENANT_RESULT_LABELS[covenant.result] })),
  ),
  ...table(
    'Stres testleri',
    { name: 'Senaryo', text: { label: 'Sonuç', weight: 3 } },
    stress.outcomes.map((outcome) => ({ name: outcome.name, text: stressText(outcome) })),
  ),
];

/**
 * Each row's keys must match the column keys above it, or a cell has no column. A product without
 * a risk kind is shown under the 'belirtilmedi' label, and an empty rate period is passed on as it
 * is instead of being looked up. A collateral's appraisal is printed in the same currency as its
 * amount. The totals have one row per currency.
 */
export const recordSections = ({
  products,
  productTotals,
  collaterals,
  collateralTotals,
}: BankFile): ReportSection[] => [
  ...table(
    'Banka ürünleri',
    {
      bank: 'Banka',
      type: 'Ürün',
      kind: 'Risk türü',
      risk: money('Güncel risk'),
      riskDate: date('Risk tarihi'),
      maturity: date('Vade'),
      rate: { label: 'Faiz', type: 'yuzde', decimals: 2 } as const,
      period: 'Faiz dönemi',
    },
    products.map((row) => ({
      bank: row.bankName,
      type: row.productType,
      riskDate: row.riskDate,
      maturity: row.maturityDate,
      rate: row.interestRate,
      kind: RISK_TYPE_LABELS[row.cashNoncash ?? 'belirtilmedi'],
      risk: figureCell(row.currentRisk, row.currency),
      period: row.ratePeriod && RATE_PERIOD_LABELS[row.ratePeriod],
    })),
  ),
  ...table(
    'Ürün toplamları',
    {
      currency: 'Para birimi',
      cash: money('Nakit risk'),
      noncash: money('Gayrinakdi risk'),
      total: money('Toplam ürün riski'),
    },
    productTotals.map(({ currency, cash, noncash, total }) => ({
      currency,
      cash: figureCell(cash, currency),
      noncash: figureCell(noncash, currency),
      total: figureCell(total, currency),
    })),
  ),
  ...table(
    'Teminatlar',
    {
      bank: 'Banka',
      type: 'Tür',
      amount: money('Teminat tutarı'),
      appraisal: money('Ekspertiz değeri'),
      maturity: date('Vade'),
    },
    collaterals.map((row) => ({
      bank: row.bankName,
      type: row.typeLabel,
      maturity: row.maturityDate,
      amount: moneyCell(row.amountMinor, row.currency),
      appraisal: moneyCell(row.appraisalMinor, row.currency),
    })),
  ),
  ...table(
    'Teminat toplamları',
    { currency: 'Para birimi', total: money('Teminat toplamı') },
    collateralTotals.map(({ currency, total }) => ({ currency, total: figureCell(total, currency) })),
  ),
];
