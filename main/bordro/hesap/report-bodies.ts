// What a report shows of each kind of stored result.
import type { z } from 'zod';
import { INTEREST_KIND_LABELS, type PayrollKind } from '#shared/bordro/kinds.ts';
import {
  type LaborClaimsDto,
  laborClaimsResultSchema,
  type SeveranceDto,
  severanceResultSchema,
} from '#shared/bordro/tazminat/results.ts';
import { serviceText } from '#shared/bordro/tazminat/service-length.ts';
import { type IncentiveDto, incentiveResultSchema } from '#shared/bordro/tesvik/results.ts';
import {
  type BulkDto,
  bulkNotes,
  bulkResultSchema,
  netToGrossSchema,
  PAYROLL_FIELD_LABELS,
  type PayrollDto,
  type PayrollField,
  payrollResultSchema,
  YEARLY_TOTAL_LABELS,
  yearlyResultSchema,
} from '#shared/bordro/ucret/results.ts';
import { D } from '#shared/money/decimal.ts';
import { toMinor } from '#shared/money/minor.ts';
import type { ReportColumn, ReportItem, ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { formatMonth, MONTH_NAMES } from '#shared/text/dates.ts';
import { BILGI_BEKLENIYOR, formatInteger } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';

/**
 * The shape that each kind's builder fills and bodyOf returns. Builders may pass the arrays of the
 * parsed result straight on, as netToGrossBody does with payroll.steps, hence the readonly on both
 * text lists; sections are assembled anew for each readable result.
 */
export interface Body {
  sections: ReportSection[];
  steps: readonly string[];
  warnings: readonly string[];
}

const money = (label: string, figure: FigureDto): ReportItem => ({
  label,
  value: figureCell(figure),
  type: 'para',
});
/**
 * The key has to be the one under which the table's rows and totals hold their cells, so callers
 * use the field name for both.
 */
const moneyColumn = (key: string, label: string): ReportColumn => ({ key, label, type: 'para' });
/**
 * Keys stay as they are, so a record of stored totals lines up with the columns of the same names.
 */
const cellsOf = (figures: Readonly<Record<string, FigureDto>>) =>
  Object.fromEntries(Object.entries(figures).map(([key, figure]) => [key, figureCell(figure)]));

/**
 * The order here is the order of the rows in a single month's table and of the columns in the
 * yearly one. A field added here shows up in the first at once, in the second only if it also has
 * a yearly total label.
 */
const PRINTED_FIELDS: readonly PayrollField[] = [
  'grossTotal',
  'pek',
  'sgkEmployee',
  'unemploymentEmployee',
  'disabilityDeduction',
  'taxBase',
  'cumulativeAfter',
  'computedTax',
  'minimumWageExemption',
  'payableTax',
  'stampDuty',
  'stampExemption',
  'payableStamp',
  'totalDeductions',
  'exemptExtras',
  'net',
  'sgkEmployer',
  'unemploymentEmployer',
  'treasuryDiscount',
  'employerCost',
];

/**
 * One month turned on its side: each field becomes a row with its label and amount. Both the
 * gross-to-net and the net-to-gross report use it.
 */
const payrollItems = (result: PayrollDto): ReportSection => ({
  type: 'table',
  heading: `Bordro kalemleri (${formatMonth(result.period)})`,
  columns: [{ key: 'item', label: 'Kalem', weight: 3 }, moneyColumn('amount', 'Tutar')],
  rows: PRINTED_FIELDS.map((field) => ({
    item: PAYROLL_FIELD_LABELS[field],
    amount: figureCell(result[field]),
  })),
});

/**
 * Serves the severance report and, as one section among others, the labor claims. Only null counts
 * as not known: a notice of 0 weeks prints "0 hafta", while null prints the waiting text, and
 * leave days of null say that no age was entered.
 */
const severanceItems = ({
  service,
  severance,
  notice,
  totals,
  annualLeaveDays,
}: SeveranceDto): ReportSection => ({
  type: 'keyValue',
  heading: 'Kıdem ve ihbar tazminatı',
  items: [
    { label: 'Hizmet süresi', value: serviceText(service) },
    money('Hesaba esas 30 günlük ücret', severance.baseUsed),
    money('Kıdem tavanı', severance.ceiling),
    money('Brüt kıdem tazminatı', severance.gross),
    money('Kıdem damga vergisi', severance.stamp),
    money('Net kıdem tazminatı', severance.net),
    { label: 'İhbar süresi', value: notice.weeks === null ? BILGI_BEKLENIYOR : `${notice.weeks} hafta` },
    money('Brüt ihbar tazminatı', notice.gross),
    money('İhbar gelir vergisi', notice.incomeTax),
    money('İhbar damga vergisi', notice.stamp),
    money('Net ihbar tazminatı', notice.net),
    money('Toplam (brüt)', totals.gross),
    money('Toplam (net)', totals.net),
    {
      label: 'Yıllık izin hakkı',
      value: annualLeaveDays === null ? 'Hesaplanmadı (yaş girilmedi)' : `${annualLeaveDays} gün`,
    },
  ],
});

function netToGrossBody({
  targetNet,
  gross,
  achievedNet,
  difference,
  payroll,
  notes,
}: z.output<typeof netToGrossSchema>): Body {
  // The target is a bare amount and not a figure with a status, so it is converted directly
  // instead of through figureCell. Its "as const" keeps the type at the literal 'para'; widened to
  // string, the list would no longer fit the section's items.
  const items = [
    { label: 'Hedef net ücret', value: toMinor(targetNet), type: 'para' } as const,
    money('Bulunan brüt ücret', gross),
    money('Bu brütün neti', achievedNet),
    money('Hedeften fark', difference),
  ];
  // Notes on the search for the gross come before the warnings of the payroll that was found.
  return {
    sections: [{ type: 'keyValue', heading: 'Netten brüte', items }, payrollItems(payroll)],
    steps: payroll.steps,
    warnings: [...notes, ...payroll.warnings],
  };
}

function yearlyBody({ months, totals, bracketChangeMonths }: z.output<typeof yearlyResultSchema>): Body {
  // The cumulative base is let in by name, whether or not it has a yearly total, because it is a
  // running sum: with tax bases of 100 and 150 it reads 100 and then 250, and adding those up to
  // 350 would mean nothing.
  const fields = PRINTED_FIELDS.filter(
    (field) => field in YEARLY_TOTAL_LABELS || field === 'cumulativeAfter',
  );
  const table: ReportSection = {
    type: 'table',
    heading: 'Aylara göre bordro',
    landscape: true,
    columns: [
      { key: 'month', label: 'Ay' },
      ...fields.map((field) => moneyColumn(field, PAYROLL_FIELD_LABELS[field])),
    ],
    rows: months.map((month) => ({
      month: formatMonth(month.period),
      ...Object.fromEntries(fields.map((field) => [field, figureCell(month[field])])),
    })),
    totals: cellsOf(totals),
    totalsLabel: 'Toplam',
  };
  // Months count from 1 but the names from index 0, so month 7 reads MONTH_NAMES[6]. The Set keeps
  // the first of equal warnings: one that recurs in all twelve months is printed once.
  return {
    sections: [table],
    steps: bracketChangeMonths.map(
      (month) => `${MONTH_NAMES[month - 1]} ayında bir üst gelir vergisi dilimine geçildi.`,
    ),
    warnings: [...new Set(months.flatMap(({ warnings }) => warnings))],
  };
}

function bulkBody(result: BulkDto): Body {
  // Rows and columns are both built from this list, which keeps them in step; gross and the
  // employee's share stand before it because the share is a sum of two fields.
  const fields = ['payableTax', 'payableStamp', 'net', 'employerCost'] as const;
  // The two employee shares are added as decimals and converted once, 1400 and 100 giving 1500,
  // with a null value counting as 0. For a month that isn't ok no sum is formed: the cell of the
  // SGK share stands in its place, so that a partial sum doesn't pass for a result.
  const rowOf = (name: string, month: PayrollDto) => ({
    name,
    grossTotal: figureCell(month.grossTotal),
    employeeDeductions: month.ok
      ? toMinor(D(month.sgkEmployee.value ?? 0).plus(month.unemploymentEmployee.value ?? 0))
      : figureCell(month.sgkEmployee),
    ...Object.fromEntries(fields.map((field) => [field, figureCell(month[field])])),
  });
  // People without a result get no row. The totals are the stored ones; nothing is summed up here.
  const table: ReportSection = {
    type: 'table',
    heading: `Personel bordrosu (${formatMonth(result.period)})`,
    landscape: true,
    columns: [
      { key: 'name', label: 'Personel', weight: 2 },
      moneyColumn('grossTotal', PAYROLL_FIELD_LABELS.grossTotal),
      moneyColumn('employeeDeductions', 'SGK ve işsizlik işçi payı'),
      ...fields.map((field) => moneyColumn(field, PAYROLL_FIELD_LABELS[field])),
    ],
    rows: result.rows.flatMap(({ name, result: month }) => (month ? [rowOf(name, month)] : [])),
    totals: cellsOf(result.totals),
    totalsLabel: 'Toplam',
  };
  // Counted by the flag and not by the missing result; with none skipped, the report has no step
  // at all.
  const skipped = result.rows.filter((row) => row.skipped).length;
  return {
    sections: [table],
    steps: skipped ? [`Brütü girilmeyen ${formatInteger(skipped)} satır hesaba katılmadı.`] : [],
    warnings: bulkNotes(result, 'warnings'),
  };
}

const incentiveSections = ({ pointReduction, items }: IncentiveDto): ReportSection[] => [
  { type: 'keyValue', heading: 'Puan indirimi', items: [money('Hazine puan indirimi', pointReduction)] },
  {
    type: 'table',
    heading: 'SGK teşvikleri',
    landscape: true,
    columns: [
      { key: 'name', label: 'Teşvik', weight: 3 },
      { key: 'legalBasis', label: 'Dayanak', weight: 1.5 },
      moneyColumn('support', 'Tek başına'),
      moneyColumn('withPoints', 'Toplam destek'),
      { key: 'explanation', label: 'Hesap', weight: 4 },
    ],
    rows: items.map(({ sgkCode, name, legalBasis, support, withPoints, explanation }) => ({
      name: sgkCode ? `${sgkCode} ${name}` : name,
      legalBasis,
      explanation,
      ...cellsOf({ support, withPoints }),
    })),
  },
];

function claimSections({
  claims,
  claimsTotal,
  severance,
  interest,
  grandTotal,
}: LaborClaimsDto): ReportSection[] {
  // The spread has to come first: the claim's own amount is a figure, and the cell after it
  // replaces it under the same key.
  const sections: ReportSection[] = [
    {
      type: 'table',
      heading: 'İşçilik alacakları (brüt)',
      columns: [
        { key: 'label', label: 'Alacak', weight: 3 },
        { key: 'quantity', label: 'Süre' },
        moneyColumn('amount', 'Tutar'),
      ],
      rows: claims.map((claim) => ({ ...claim, amount: figureCell(claim.amount) })),
      totals: { amount: figureCell(claimsTotal) },
      totalsLabel: 'Toplam',
    },
  ];
  if (severance) sections.push(severanceItems(severance));
  // Only statutory interest gets a column for the kind of each period. The rows carry that label
  // in either case, null where a period names no kind.
  if (interest)
    sections.push(
      {
        type: 'keyValue',
        heading: INTEREST_KIND_LABELS[interest.kind],
        items: [
          money('Anapara', interest.principal),
          { label: 'Faiz başlangıcı', value: interest.startDate, type: 'tarih' },
          { label: 'Faiz bitişi', value: interest.endDate, type: 'tarih' },
        ],
      },
      {
        type: 'table',
        heading: 'Faiz dönemleri',
        columns: [
          ...(interest.kind === 'kanuni' ? [{ key: 'kind', label: 'Faiz türü', weight: 2 }] : []),
          { key: 'from', label: 'Başlangıç', type: 'tarih' },
          { key: 'to', label: 'Bitiş', type: 'tarih' },
          { key: 'days', label: 'Gün', type: 'tamsayi' },
          { key: 'rate', label: 'Yıllık oran', type: 'yuzde', decimals: 2 },
          moneyColumn('amount', 'Faiz'),
        ],
        rows: interest.periods.map(({ kind, ...period }) => ({
          ...period,
          kind: kind ? INTEREST_KIND_LABELS[kind] : null,
          amount: figureCell(period.amount),
        })),
        totals: { amount: figureCell(interest.total) },
        totalsLabel: 'Toplam',
      },
    );
  // The grand total closes the report even when there is neither severance nor interest.
  return [...sections, { type: 'keyValue', items: [money('Genel toplam (brüt)', grandTotal)] }];
}

/**
 * Stands in for a stored result that its schema rejects. One object serves every such call, so its
 * arrays must not be changed.
 */
const NO_BODY: Body = {
  sections: [],
  steps: [],
  warnings: ['Kayıtlı sonuç okunamadı; hesabı ekranında yeniden yapıp kaydedin.'],
};

/**
 * The kind alone chooses schema and builder. There is no default case, so under strict checks a
 * new PayrollKind without a case fails to compile instead of returning undefined.
 */
export function bodyOf(kind: PayrollKind, stored: unknown): Body {
  // Result ties the two arguments together: a builder gets just what its schema yields. safeParse
  // doesn't throw, so an unreadable record still gives a report, with a warning in it.
  const read = <Result>(schema: z.ZodType<Result>, build: (result: Result) => Body) => {
    const { success, data } = schema.safeParse(stored);
    return success ? build(data) : NO_BODY;
  };
  switch (kind) {
    case 'brut_net':
      // Steps and warnings come from the result through the spread; sections is set after it. The
      // severance, incentive and claims cases below work alike.
      return read(payrollResultSchema, (result) => ({ ...result, sections: [payrollItems(result)] }));
    case 'net_brut':
      return read(netToGrossSchema, netToGrossBody);
    case 'yillik':
      return read(yearlyResultSchema, yearlyBody);
    case 'toplu':
      return read(bulkResultSchema, bulkBody);
    case 'kidem_ihbar':
      return read(severanceResultSchema, (result) => ({ ...result, sections: [severanceItems(result)] }));
    case 'tesvik':
      return read(incentiveResultSchema, (result) => ({ ...result, sections: incentiveSections(result) }));
    case 'iscilik':
      return read(laborClaimsResultSchema, (result) => ({ ...result, sections: claimSections(result) }));
  }
}
