/*
 * Builds the sections that the reports of both kinds of books share, in the order in which
 * commonSections lists them. Money and shares go through figureCell into typed columns or items.
 * Indicators differ in unit, so writtenFigure turns each of them into text first. All of it is
 * worked out from the summary alone, and no state is kept between calls.
 */
import type { BookSummaryDto } from '../../../contracts/analiz/defter-ozeti.ts';
import type { KeyValueSection, ReportCell, ReportSection, TableSection } from '../../../rapor/document.ts';
import { figureCell, figureNote, notCalculableCell } from '../../../rapor/figure-cell.ts';
import { formatMoney, formatPercent, formatRatio } from '../../../text/display.ts';
import type { FigureDto } from '../../../wire/figure-dto.ts';

/**
 * The heading is exported, so code elsewhere may rely on the same text; changing it here changes
 * it for both.
 */
export const INDICATORS_HEADING = 'Göstergeler';

/** What the reports of both kinds of books have; a part without anything to tell is left out. */
export const commonSections = (summary: BookSummaryDto): ReportSection[] => [
  ...(summary.expenseBreakdown.length ? [expenses(summary)] : []),
  ...(summary.monthly.length ? [months(summary)] : []),
  vat(summary),
  incomeTax(summary),
  indicators(summary),
  ...(summary.warnings.length
    ? [{ type: 'warning', level: 'uyari', title: 'Dikkat', messages: summary.warnings } as const]
    : []),
];

/**
 * Rows keep the order of the breakdown; nothing is sorted or summed here. The share is a figure of
 * its own and is not worked out from the amounts.
 */
const expenses = ({ expenseBreakdown }: BookSummaryDto): TableSection => ({
  type: 'table',
  heading: 'Gider dağılımı',
  columns: [
    { key: 'label', label: 'Gider türü', weight: 3 },
    { key: 'amount', label: 'Tutar', type: 'para' },
    { key: 'share', label: 'Pay', type: 'yuzde' },
  ],
  rows: expenseBreakdown.map(({ label, amount, share }) => ({
    label,
    amount: figureCell(amount),
    share: figureCell(share),
  })),
});

/**
 * The kind changes only the heading of the income column, as a professional's income counts when
 * collected. Months are not filtered: one without entries keeps its row, and the source line
 * explains why it shows no zero.
 */
const months = ({ kind, monthly }: BookSummaryDto): TableSection => ({
  type: 'table',
  heading: 'Aylık hasılat ve gider',
  columns: [
    { key: 'month', label: 'Ay', type: 'ay' },
    {
      key: 'income',
      label: kind === 'serbest_meslek' ? 'Tahsil edilen hasılat' : 'Hasılat',
      type: 'para',
    },
    { key: 'expense', label: 'Gider ve alış', type: 'para' },
  ],
  rows: monthly.map(({ month, income, expense }) => ({
    month,
    income: figureCell(income),
    expense: figureCell(expense),
  })),
  source: 'Kaydı olmayan ay "Bilgi bekleniyor" yazar; sıfır anlamına gelmez.',
});

/**
 * Pairs keep the lines in the order they are written and let a caller spread optional ones among
 * them. Each line is marked as money, so a percentage or a ratio does not belong here.
 */
const amounts = (heading: string, figures: readonly (readonly [string, FigureDto])[]): KeyValueSection => ({
  type: 'keyValue',
  heading,
  items: figures.map(([label, figure]) => ({ label, value: figureCell(figure), type: 'para' })),
});

/**
 * Inside, the parameter hides the function of the same name. All six lines are listed even when a
 * figure is zero. VAT withheld on purchases stands apart at the end because it is paid with a
 * return of its own.
 */
const vat = ({ vat }: BookSummaryDto): KeyValueSection =>
  amounts('KDV özeti', [
    ['Hesaplanan KDV', vat.calculated],
    ['Satışlarda tevkif edilen KDV (alıcı 2 No.lu KDV ile öder)', vat.withheldOnSales],
    ['İndirilecek KDV', vat.deductible],
    ['Ödenecek KDV', vat.payable],
    ['Sonraki döneme devreden KDV', vat.carriedForward],
    ['Alışlarda sizin tevkif ettiğiniz KDV (2 No.lu KDV beyannamesiyle ödenir)', vat.withheldOnPurchases],
  ]);

/**
 * Without provisional tax only the two lines on withholding remain. The "as const" keeps each
 * added pair a tuple of label and figure, which is the shape amounts takes.
 */
const incomeTax = ({ withholding, provisionalTax }: BookSummaryDto): KeyValueSection =>
  amounts('Stopaj ve geçici vergi', [
    ['Hasılattan kesilen stopaj', withholding.onIncome],
    ['Giderlerde kesilen stopaj (muhtasar ile ödenir)', withholding.onExpenses],
    ...(provisionalTax
      ? ([
          ['Geçici vergi matrahı (kümülatif kazanç)', provisionalTax.base],
          ['Hesaplanan geçici vergi (tahmini)', provisionalTax.computed],
          ['Mahsup sonrası tahmini geçici vergi', provisionalTax.estimate],
        ] as const)
      : []),
  ]);

/**
 * The value column has no type because its rows mix money, percentages and ratios; the unit is
 * already in the text that writtenFigure returns.
 */
const indicators = ({ indicators }: BookSummaryDto): TableSection => ({
  type: 'table',
  heading: INDICATORS_HEADING,
  columns: [
    { key: 'name', label: 'Gösterge', weight: 2 },
    { key: 'value', label: 'Değer', weight: 2 },
    { key: 'formula', label: 'Formül', weight: 3 },
    { key: 'basis', label: 'Dayanak', weight: 3 },
  ],
  rows: indicators.map(({ name, value, formula, basis }) => ({
    name,
    value: writtenFigure(value),
    formula,
    basis,
  })),
  source: 'Sektör ortalaması bağlanmadığı için göstergelerde bant yoktur; yalnız değer gösterilir.',
});

/** Indicators of different units share a column of texts. */
function writtenFigure(figure: FigureDto): ReportCell {
  // What cannot be calculated is answered first, before its value is looked at. After that a null
  // value stays null and is marked 'eksik' whatever status the figure had, while a present one
  // becomes text and keeps its status.
  const { value, status, unit, note, notCalculable } = figure;
  if (notCalculable) return notCalculableCell(note);
  return {
    value: value === null ? null : writtenValue(value, unit),
    status: value === null ? 'eksik' : status,
    ...figureNote(figure),
  };
}

/**
 * The caller has dealt with null, so a string always arrives. Any unit other than 'para' and
 * 'yuzde' is written as a ratio; a new unit needs its own branch here.
 */
function writtenValue(value: string, unit: FigureDto['unit']): string {
  if (unit === 'para') return formatMoney(value);
  return unit === 'yuzde' ? formatPercent(value) : formatRatio(value);
}
