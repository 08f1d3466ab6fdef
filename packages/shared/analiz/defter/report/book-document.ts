/*
 * Turns the computed view of a single-entry book into a report made of plain data.
 * buildDefterDocument refuses a view without a summary, then lays out the scope, a notice, the
 * sections of the book's own kind, the shared ones and the footnotes. The summary's kind decides
 * both the title and what summarySections picks. No sums are made here: totals and profits arrive
 * ready in the summary, and figureCell turns each of them into a cell.
 */
import type { BookView } from '../../../contracts/analiz/defter.ts';
import type {
  BookSummaryDto,
  BusinessBookSummaryDto,
  FreelanceBookSummaryDto,
} from '../../../contracts/analiz/defter-ozeti.ts';
import { ZvError } from '../../../errors/zv-error.ts';
import { DEFTER_REPORT_CODE } from '../../../rapor/codes.ts';
import type {
  KeyValueSection,
  ReportDocument,
  ReportItem,
  ReportSection,
  TableSection,
} from '../../../rapor/document.ts';
import { figureCell } from '../../../rapor/figure-cell.ts';
import { REPORT_DISCLAIMER } from '../../../text/disclaimers.ts';
import type { FigureDto } from '../../../wire/figure-dto.ts';
import { commonSections } from './common-sections.ts';

/** The summary of a single-entry book as a report. */
export function buildDefterDocument(view: BookView): ReportDocument {
  const { summary, companyName, periodLabel, bookTypeLabel, sentence, statement, profitRule, basis } = view;
  // A company on the balance-sheet basis has no summary, so the error sends the user to the
  // financial statements report. The check also narrows the type: everything below reads summary
  // without testing it again.
  if (!summary)
    throw new ZvError(
      'DOGRULAMA',
      'Bu şirket bilanço esasına göre defter tutar; hesap özeti düzenlenmez. Mali tablolar raporunu kullanın.',
    );
  // The period comes first, then the part of it that is summed up. The subtitle and the scope
  // share this text, so they cannot differ.
  const span = `${periodLabel} · ${summary.spanLabel}`;
  return {
    code: DEFTER_REPORT_CODE,
    title: summary.kind === 'serbest_meslek' ? 'Serbest meslek kazanç özeti' : 'İşletme hesabı özeti',
    subtitle: `${companyName} · ${span}`,
    scope: [
      { label: 'Şirket', value: companyName },
      { label: 'Defter türü', value: bookTypeLabel },
      { label: 'Dönem', value: span },
      { label: 'Kayıt sayısı', value: String(summary.entryCount) },
    ],
    sections: [
      {
        type: 'warning',
        level: 'bilgi',
        title: 'Defter türü',
        messages: [sentence, statement, profitRule],
      },
      ...summarySections(summary),
      ...commonSections(summary),
    ],
    footnotes: [
      `Dayanak: ${basis}.`,
      'Defter kayıtları yevmiye kaydı değildir; bu raporda önerilen muhasebe kaydı bölümü yoktur.',
      'Geçici vergi ve stopaj tutarlılığı göstergeleri tahminidir; oranlar doğrulanmalıdır.',
    ],
    disclaimer: REPORT_DISCLAIMER,
    orientation: 'otomatik',
    dataDate: view.endDate,
  };
}

/** What only books of that kind have. */
export const summarySections = (summary: BookSummaryDto): ReportSection[] =>
  summary.kind === 'isletme' ? [bookSides(summary), profitAccount(summary)] : [freelanceAccount(summary)];

/**
 * The order is the one the map in bookSides takes apart, so the two have to change together. With
 * three lines on either side no row has an empty half.
 */
type SideRow = readonly [expense: string, FigureDto, income: string, FigureDto];

/**
 * Sets the expense side beside the income side. The last row takes the totals from the summary and
 * does not add up the rows above it.
 */
function bookSides({ expenseSide, incomeSide }: BusinessBookSummaryDto): TableSection {
  // Two lines in one row have nothing to do with each other but their place. Opening stock stands
  // among the expenses and closing stock among the income, so goods still unsold at the end do not
  // lower the profit.
  const rows: readonly SideRow[] = [
    [
      'Dönem başı emtia mevcudu',
      expenseSide.openingStock,
      'Satılan emtia bedeli (satışlar)',
      incomeSide.sales,
    ],
    ['Dönem içinde satın alınan emtia', expenseSide.purchases, 'Diğer hasılat', incomeSide.otherIncome],
    ['Giderler', expenseSide.expenses, 'Dönem sonu emtia mevcudu', incomeSide.closingStock],
  ];
  // A bare string cannot be bold, so the labels of the total row become cell objects; its figures
  // get the same flag spread over their cells.
  const bold = (value: string) => ({ value, bold: true });
  return {
    type: 'table',
    heading: 'İşletme hesabı özeti (VUK md. 196)',
    columns: [
      { key: 'gider', label: 'Gider tarafı', weight: 3 },
      { key: 'giderTutar', label: 'Tutar', type: 'para' },
      { key: 'gelir', label: 'Gelir tarafı', weight: 3 },
      { key: 'gelirTutar', label: 'Tutar', type: 'para' },
    ],
    rows: [
      ...rows.map(([gider, expense, gelir, income]) => ({
        gider,
        giderTutar: figureCell(expense),
        gelir,
        gelirTutar: figureCell(income),
      })),
      {
        gider: bold('Gider tarafı toplamı'),
        giderTutar: { ...figureCell(expenseSide.total), bold: true },
        gelir: bold('Gelir tarafı toplamı'),
        gelirTutar: { ...figureCell(incomeSide.total), bold: true },
      },
    ],
    source: 'Defter kayıtları ve dönem özeti (envanter listesi).',
  };
}

const money = (label: string, figure: FigureDto): ReportItem => ({
  label,
  value: figureCell(figure),
  type: 'para',
});

/**
 * Both are told for information and are in no subtraction. Purchases of fixed assets are listed
 * even at zero. The other line needs a value that is a number other than zero: "150.00" shows it,
 * while "0.00" and null both become 0 and drop it.
 */
const spentBeside = ({ fixedAssetPurchases, nonDeductible }: BookSummaryDto): ReportItem[] => [
  money('Demirbaş alımları (amortisman yoluyla gider olur; bilgi)', fixedAssetPurchases),
  ...(Number(nonDeductible.value)
    ? [money('Kanunen kabul edilmeyen giderler (kârı azaltmaz; bilgi)', nonDeductible)]
    : []),
];

/**
 * The labels spell out the sums. With opening stock 100, purchases 500, closing stock 150, sales
 * 900 and expenses 200, the goods sold cost 450, gross profit is 450 and profit 250. The two sides
 * of the table give the same: 1,050 − 800.
 */
const profitAccount = (summary: BusinessBookSummaryDto): KeyValueSection => ({
  type: 'keyValue',
  heading: 'Kâr hesabı',
  items: [
    money('Satılan emtia maliyeti (dönem başı + alışlar − dönem sonu)', summary.costOfGoodsSold),
    money('Brüt kâr (satışlar − satılan emtia maliyeti)', summary.grossProfit),
    money('Dönem kârı / zararı (gelir tarafı − gider tarafı)', summary.profit),
    ...spentBeside(summary),
  ],
});

/**
 * Income counts here when it is collected. With 1,000 collected, 300 still owed and 400 of
 * expenses the profit is 600, and the 300 is only told. Withheld tax comes after the profit
 * because it does not lower it.
 */
const freelanceAccount = (summary: FreelanceBookSummaryDto): KeyValueSection => ({
  type: 'keyValue',
  heading: 'Serbest meslek kazanç özeti (GVK md. 67–68, tahsil esası)',
  items: [
    money('Tahsil edilen hasılat', summary.collectedIncome),
    money('Tahsil edilmemiş hasılat (bilgi; kazanca girmez)', summary.uncollectedIncome),
    money('Giderler', summary.expenses),
    money('Serbest meslek kazancı (tahsil edilen hasılat − giderler)', summary.profit),
    money('Hasılattan kesilen stopaj (GVK md. 94/2)', summary.withholding.onIncome),
    money('Stopaj sonrası tahsilat (bilgi)', summary.netCollection),
    ...spentBeside(summary),
  ],
});
