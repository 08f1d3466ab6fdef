/*
 * Turns a saved investment case into a printable report document. caseDocument refuses a case
 * without a result, then lays out the disclaimer, the result card, the inputs and tables of the
 * case's kind, the suggestion sources, the notes and the journal sections. Tables from the tables
 * module pass through tableSection, which converts cells by column type, while the card is written
 * as ready text. Nothing is recalculated: figures come from the saved result, scenario and
 * sensitivity, and the result's currency applies throughout.
 */
import type { InvestmentCase } from '../../../contracts/karar/yatirim.ts';
import { ZvError } from '../../../errors/zv-error.ts';
import { toMinor } from '../../../money/minor.ts';
import { YATIRIM_CASE_REPORT_CODE } from '../../../rapor/codes.ts';
import type { ReportCell, ReportColumn, ReportDocument, ReportSection } from '../../../rapor/document.ts';
import { figureCell } from '../../../rapor/figure-cell.ts';
import { REPORT_DISCLAIMER } from '../../../text/disclaimers.ts';
import { BILGI_BEKLENIYOR, formatMoney, formatNumber, formatPercent } from '../../../text/display.ts';
import type { JournalSelections } from '../../../vergi/yevmiye/choices.ts';
import { journalReportSections } from '../../../vergi/yevmiye/report-sections.ts';
import type { FigureDto } from '../../../wire/figure-dto.ts';
import type { ResultCard, YatirimResult } from '../analysis/results.ts';
import { YATIRIM_KIND_LABELS } from '../kinds.ts';
import { inputSections } from './inputs.ts';
import {
  breakEvenTable,
  equityMatrix,
  npvMatrix,
  type ResultCell,
  type ResultColumn,
  type ResultMatrix,
  type ResultTable,
  resultTables,
  scenarioTable,
  tornadoTable,
} from './tables.ts';

/**
 * Null is tested before the unit, so a missing amount prints the waiting text rather than a
 * formatted number. Units other than money and percent share the plain format with 4 as its digits
 * argument.
 */
export function valueText({ value, unit }: FigureDto, currency: string): string {
  if (value === null) return BILGI_BEKLENIYOR;
  if (unit === 'para') return formatMoney(value, currency);
  return unit === 'yuzde' ? formatPercent(value, 2) : formatNumber(value, 4);
}

/**
 * Marks the status around the text: a tilde in front for an estimated figure, an asterisk behind
 * for a partial one.
 */
export const figureText = (figure: FigureDto, currency: string): string =>
  `${figure.status === 'tahmini' ? '~' : ''}${valueText(figure, currency)}${figure.status === 'kismi' ? '*' : ''}`;

/**
 * Null is a third outcome, a rule that could not be checked, and must not be read as failed.
 */
export function checkOutcome(passed: boolean | null): string {
  if (passed === null) return 'Denetlenemedi';
  return passed ? 'Sağlanıyor' : 'Sağlanmıyor';
}

/**
 * Gives a list of one or none, ready to spread. Zero and empty text count as absent, so a length
 * or a string can be passed directly. The section is built before the test, so its expression must
 * cope with absent data.
 */
const when = (present: unknown, section: ReportSection): ReportSection[] => (present ? [section] : []);

export function cardSections(card: ResultCard, currency: string): ReportSection[] {
  const { checks, risk, criticalAssumptions: critical } = card;
  // Comments, risk reason and critical assumptions run together into one paragraph. With none of
  // them the text is empty, and the section below is left out.
  const commentary = [
    ...card.comments,
    ...(risk ? [`Duyarlılık düzeyi: ${risk.reason}`] : []),
    ...(critical.length ? [`En kritik varsayımlar: ${critical.join(' ')}`] : []),
  ].join(' ');
  return [
    {
      type: 'table',
      heading: 'Sonuç kartı',
      source: 'Yatırım ve Değerleme Merkezi',
      columns: [
        { key: 'label', label: 'Gösterge', weight: 2.4 },
        { key: 'value', label: 'Değer', weight: 1.6, align: 'right' },
        { key: 'note', label: 'Açıklama', weight: 3.4 },
      ],
      rows: [card.headline, ...card.items].map(({ label, figure }) => ({
        label,
        value: figureText(figure, currency),
        note: figure.note ?? '',
      })),
    },
    ...when(checks.length, {
      type: 'table',
      heading: 'Eşik denetimleri',
      columns: [
        { key: 'rule', label: 'Kural', weight: 3 },
        { key: 'result', label: 'Sonuç', weight: 1.2 },
        { key: 'message', label: 'Açıklama', weight: 3.4 },
      ],
      rows: checks.map(({ rule, passed, message }) => ({ rule, result: checkOutcome(passed), message })),
    }),
    ...when(commentary, { type: 'paragraph', heading: 'Yorum (kural tabanlı)', text: commentary }),
  ];
}

/**
 * Tables carry raw values plus a column type, and this picks the cell form from both. Figures are
 * told apart by being objects, so that test must come before the type is used.
 */
function cellOf(cell: ResultCell | undefined, { type }: ResultColumn): ReportCell {
  // Compares with null and undefined rather than testing for truth, so a zero still prints.
  if (cell === null || cell === undefined) return null;
  // The card has told how each figure comes about; only a missing one needs its reason again.
  if (typeof cell === 'object') return figureCell(cell.value ? { ...cell, note: undefined } : cell);
  if (type === 'metin') return String(cell);
  // Money cells go out in minor units, while the remaining types keep their value as it is.
  return type === 'para' ? toMinor(cell) : cell;
}

/**
 * Cells are looked up by column key, so row entries without a column are dropped and a column
 * without an entry becomes null.
 */
const tableSection = ({ title, columns, rows }: ResultTable, currency: string): ReportSection => ({
  type: 'table',
  heading: title,
  columns: columns.map((column): ReportColumn => ({ ...column, currency })),
  rows: rows.map((row) =>
    Object.fromEntries(columns.map((column) => [column.key, cellOf(row[column.key], column)])),
  ),
});

/**
 * Reshapes a grid into an ordinary table so that tableSection can print it. Value columns are
 * keyed by position, "0", "1" and so on, and entries() pairs each cell with the same index, which
 * becomes the same string key. A row label without cells yields a row with just its label. The
 * arrows are stripped from the corner text.
 */
const matrixTable = ({ caption, corner, rowLabels, columnLabels, cells }: ResultMatrix): ResultTable => ({
  key: 'matris',
  title: caption,
  columns: [
    { key: 'label', label: corner.replace(' ↓', '').replace(' →', ''), type: 'metin' },
    ...columnLabels.map((label, index): ResultColumn => ({ key: String(index), label, type: 'para' })),
  ],
  rows: rowLabels.map((label, index) => ({ label, ...Object.fromEntries(cells[index]?.entries() ?? []) })),
});

function kindSections(
  result: YatirimResult,
  { analysis, scenario, sensitivity }: InvestmentCase,
): ReportSection[] {
  // A saved sensitivity analysis comes first; without one, a feasibility result supplies its own
  // tornado and break-even, and other kinds have neither.
  const { tornado, breakEven } = sensitivity ?? (result.kind === 'fizibilite' ? result : {});
  // Accepts the falsy outcomes of the && expressions below and skips them, so callers need no
  // branches.
  const tables = (...present: (ResultTable | null | undefined | false)[]) =>
    present.flatMap((table) => (table ? tableSection(table, result.currency) : []));
  // Stays null or undefined without a scenario. The expected value gets a line only when it was
  // computed.
  const scenarioNotes = scenario && [
    ...scenario.scenarios.map(({ label, description }) => `${label}: ${description}`),
    ...(scenario.expectedNpv.value
      ? [`Beklenen NBD: ${figureText(scenario.expectedNpv, result.currency)}.`]
      : []),
    ...scenario.notes,
  ];
  // Inputs come before the results they led to, and the scenario notes directly follow the
  // scenario table.
  return [
    ...(analysis ? inputSections(analysis) : []),
    ...tables(...resultTables(result), scenario && scenarioTable(scenario)),
    ...when(scenarioNotes, { type: 'paragraph', text: scenarioNotes?.join('\n') ?? '' }),
    ...tables(
      tornado && tornadoTable(tornado),
      sensitivity?.matrix && matrixTable(npvMatrix(sensitivity.matrix)),
      breakEven?.items.length ? breakEvenTable(breakEven) : null,
      result.kind === 'dcf' && result.matrix && matrixTable(equityMatrix(result.matrix)),
    ),
  ];
}

/** A case prints as it was saved. */
export function caseDocument(saved: InvestmentCase, selections?: JournalSelections): ReportDocument {
  const { result, analysis } = saved;
  // A case can be loaded without a readable result. Throwing here, before anything is built, asks
  // the user to recalculate and save instead of printing an empty report.
  if (!result)
    throw new ZvError('DOGRULAMA', 'Dosyanın sonucu okunamadı; dosyayı açıp yeniden hesaplayın ve kaydedin.');
  const tool = YATIRIM_KIND_LABELS[saved.kind];
  // Cases without an analysis or without suggestions give an empty list, which leaves out the
  // sources table.
  const suggestions = analysis?.input.suggestions ?? [];
  // Optional parts are spread in as lists of one or none, so the order written here is the printed
  // order. The journal is looked up with an in test because some result kinds have no such field;
  // undefined is passed for them.
  return {
    code: YATIRIM_CASE_REPORT_CODE,
    title: `${tool}: ${saved.title}`,
    scope: [
      { label: 'Şirket', value: saved.companyName ?? 'Şirketten bağımsız' },
      { label: 'Araç', value: tool },
      { label: 'Para birimi', value: result.currency },
      {
        label: 'Kayıt',
        value: saved.source === 'eski' ? 'Eski Yatırım Değerlendirme kaydı' : `Sürüm ${saved.version}`,
      },
    ],
    sections: [
      { type: 'warning', level: 'bilgi', title: 'Yatırım tavsiyesi değildir', messages: [result.disclaimer] },
      ...cardSections(result.card, result.currency),
      ...kindSections(result, saved),
      ...when(suggestions.length, {
        type: 'table',
        heading: 'Girdi önerilerinin kaynakları',
        columns: [
          { key: 'field', label: 'Alan', weight: 1.6 },
          { key: 'source', label: 'Kaynak', weight: 3.4 },
        ],
        rows: suggestions.map(({ label, source }) => ({ field: label, source: source.label })),
      }),
      ...when(result.notes.length, {
        type: 'warning',
        level: 'bilgi',
        title: 'Notlar',
        messages: result.notes,
      }),
      ...journalReportSections('journal' in result ? result.journal : undefined, selections),
    ],
    disclaimer: `${result.disclaimer} ${REPORT_DISCLAIMER}`,
    orientation: 'otomatik',
  };
}
