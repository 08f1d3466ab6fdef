/*
 * Lays out a direct cash flow view as a report document: scope, warnings, flows, bank statement
 * coverage and comments. Nothing is calculated here; amounts come from the view and only become
 * cells. directCashflowDocument picks the sections, and the builders below it each turn one part
 * of the view into sections. Optional parts are arrays that are spread into the list, so an empty
 * one leaves no trace, and the order of the spreads is the order in the report.
 */
import type { DirectCashflowDto } from '../../../contracts/analiz/analiz-nakit.ts';
import { toMinor } from '../../../money/minor.ts';
import { DIRECT_CASHFLOW_REPORT_CODE } from '../../../rapor/codes.ts';
import type { ReportDocument, ReportItem, ReportSection, TableSection } from '../../../rapor/document.ts';
import { figureCell } from '../../../rapor/figure-cell.ts';
import { companyLabel } from '../../../sirket/companies/company-label.ts';
import { formatDate } from '../../../text/dates.ts';
import type { FigureDto } from '../../../wire/figure-dto.ts';
import type { CoverageState } from '../direct-cash-flow/coverage.ts';
import { CASH_LABELS } from '../direct-cash-flow/direct-cash-flow.ts';
import { BLANK, moneyCell } from './cells.ts';
import { commentBox, noteBox } from './notes.ts';

const TITLE = 'Nakit akış tablosu (doğrudan yöntem)';

/**
 * Keyed by every CoverageState, so a state added there doesn't compile until it has a label here.
 */
const COVERAGE_LABELS: Readonly<Record<CoverageState, string>> = {
  tam: 'Tam',
  kismi: 'Kısmi',
  yok: 'Ekstre yok',
  doviz: 'Döviz hesabı',
};

interface Input {
  company: { code: string; name: string };
  runNo: number;
  view: DirectCashflowDto;
}

/** What came into and left the bank accounts in a run's period, and how far the statements tell of it. */
export function directCashflowDocument({ company, runNo, view }: Input): ReportDocument {
  const { periodLabel, periodStart, periodEnd, statementCount, coverage } = view;
  // Without a flow table its reason takes the place, and the comparison with the indirect method
  // is dropped too. The cash balances are shown either way, as they don't depend on the flow
  // lines.
  const flows = view.available
    ? [flowTable(view), cashBalances(view), ...bridgeSections(view)]
    : [...noteBox('uyari', 'Tablo üretilemedi', [view.reason]), cashBalances(view)];
  return {
    code: DIRECT_CASHFLOW_REPORT_CODE,
    title: TITLE,
    subtitle: `${companyLabel(company)} · ${periodLabel}`,
    scope: [
      { label: 'Şirket', value: companyLabel(company) },
      { label: 'Dönem', value: `${periodLabel} (${formatDate(periodStart)} – ${formatDate(periodEnd)})` },
      { label: 'Analiz', value: `Sürüm ${runNo}` },
      { label: 'Ekstre sayısı', value: String(statementCount) },
    ],
    sections: [
      ...noteBox('uyari', 'Dikkat', view.warnings),
      ...flows,
      ...(coverage.accounts.length ? coverageSections(coverage) : []),
      ...commentBox('Nakit akışı üzerine', view.comments),
    ],
  };
}

/**
 * Null leaves the cell white, where a null value would print a dash. An amount of zero is still an
 * amount and is printed.
 */
const grossCell = (amount: string | null) => (amount === null ? BLANK : toMinor(amount));

const flowTable = ({ lines }: DirectCashflowDto): TableSection => ({
  type: 'table',
  heading: 'Nakit giriş ve çıkışları',
  sheetName: 'Nakit akış (doğrudan)',
  columns: [
    { key: 'kalem', label: 'Kalem', weight: 2 },
    { key: 'giris', label: 'Giriş', type: 'para' },
    { key: 'cikis', label: 'Çıkış', type: 'para' },
    { key: 'net', label: 'Net', type: 'para' },
    { key: 'hareket', label: 'Hareket', type: 'tamsayi' },
  ],
  rows: lines.map(({ label, kind, figure, inflow, outflow, lineCount }) => {
    // Whatever isn't a plain item counts as a heading or sum: bold and at the left edge, with the
    // items indented by one.
    const bold = kind !== 'KALEM';
    // The net goes through moneyCell, so it can carry a status and a note; the gross amounts are
    // bare numbers. A count of 0 is printed, since only a missing one falls back to blank.
    return {
      kalem: { value: label, bold, indent: bold ? 0 : 1 },
      giris: grossCell(inflow),
      cikis: grossCell(outflow),
      net: moneyCell(figure, { bold }),
      hareket: lineCount ?? BLANK,
    };
  }),
  source: 'Döneme düşen Türk lirası banka ekstresi hareketleri.',
});

/**
 * A figure that is missing or can't be calculated keeps its item and label; moneyCell puts the
 * reason in the value's place.
 */
const moneyItem = (label: string, figure: FigureDto): ReportItem => ({
  label,
  type: 'para',
  value: moneyCell(figure),
});

/**
 * All openings come before all closings, each time in the order ledger, statements, outside. The
 * keys are literals because each one indexes both CASH_LABELS and the view's cash.
 */
const CASH_ORDER = [
  'ledgerOpening',
  'statementOpening',
  'outsideOpening',
  'ledgerClosing',
  'statementClosing',
  'outsideClosing',
] as const;

const cashBalances = ({ cash }: DirectCashflowDto): ReportSection => ({
  type: 'keyValue',
  heading: 'Mizan ile mutabakat',
  items: CASH_ORDER.map((key) => moneyItem(CASH_LABELS[key], cash[key])),
});

/**
 * Where no comparison can be made, a note with the reason stands under the same heading, so the
 * reader finds an answer in the usual place.
 */
function bridgeSections({ bridge }: DirectCashflowDto): ReportSection[] {
  const heading = 'Dolaylı yöntemle karşılaştırma';
  if (!bridge.available) return noteBox('bilgi', heading, [bridge.reason]);
  const comparison: TableSection = {
    type: 'table',
    heading,
    sheetName: 'Karşılaştırma',
    columns: [
      { key: 'kalem', label: 'Kalem', weight: 2 },
      { key: 'dolayli', label: 'Dolaylı yöntem', type: 'para' },
      { key: 'dogrudan', label: 'Doğrudan yöntem', type: 'para' },
      { key: 'fark', label: 'Fark', type: 'para' },
    ],
    rows: bridge.rows.map(({ label, indirect, direct, difference }) => ({
      kalem: label,
      dolayli: moneyCell(indirect),
      dogrudan: moneyCell(direct),
      fark: moneyCell(difference),
    })),
  };
  // Built in any case, but added only when it has rows: a bridge without reasons ends with its
  // summary instead of an empty table.
  const reasons: TableSection = {
    type: 'table',
    heading: 'Farkın olası nedenleri',
    columns: [
      { key: 'neden', label: 'Neden' },
      { key: 'tutar', label: 'Tutar', type: 'para' },
      { key: 'aciklama', label: 'Açıklama', weight: 2 },
    ],
    rows: bridge.reasons.map(({ label, amount, text }) => ({
      neden: label,
      tutar: moneyCell(amount),
      aciklama: text,
    })),
  };
  // The summary stands between the two tables, after the differences and ahead of what may explain
  // them.
  return [comparison, { type: 'paragraph', text: bridge.summary }, ...(reasons.rows.length ? [reasons] : [])];
}

/**
 * Called only when there are accounts, so the table has at least one row. The covered days are a
 * text such as "20 / 31", not a number, hence the explicit alignment to the right in place of a
 * type. The currency follows each label, as accounts in foreign currency are listed too, though
 * the flow table counts movements in lira alone.
 */
const coverageSections = ({ ratio, accounts }: DirectCashflowDto['coverage']): ReportSection[] => [
  {
    type: 'keyValue',
    heading: 'Ekstre kapsamı',
    items: [{ label: 'Ekstresi bulunan hesap günlerinin oranı', type: 'yuzde', value: figureCell(ratio) }],
  },
  {
    type: 'table',
    sheetName: 'Ekstre kapsamı',
    columns: [
      { key: 'hesap', label: 'Banka hesabı' },
      { key: 'durum', label: 'Kapsam' },
      { key: 'gun', label: 'Kapsanan gün', align: 'right' },
      { key: 'hareket', label: 'Hareket', type: 'tamsayi' },
      { key: 'not', label: 'Not', weight: 2 },
    ],
    rows: accounts.map(({ label, currency, state, coveredDays, periodDays, lineCount, note }) => ({
      hesap: `${label} (${currency})`,
      durum: COVERAGE_LABELS[state],
      gun: `${coveredDays} / ${periodDays}`,
      hareket: lineCount,
      not: note,
    })),
  },
];
