/*
 * Assembles the whole statements report from the formal view, the indirect cash flow and the
 * reader's options. Sections are pushed in reading order: warnings first, then balance sheet,
 * income statement, cash flows and the supplementary tables. The chosen table decides which of
 * them appear, and also the title, the footnotes and whether the compared run is named in the
 * scope. A statement that can't be filled gives way to a note or a sentence with its reason.
 */
import type { StatementsView } from '../../../contracts/analiz/analiz-gorunum.ts';
import type { FormalStatementsView, FormalTableDto } from '../../../contracts/analiz/analiz-resmi.ts';
import { FINANCIAL_STATEMENTS_REPORT_CODE } from '../../../rapor/codes.ts';
import { BILANCO_DENKLIK_UYARI_BASLIGI } from '../../../rapor/degerlendirme/consistency.ts';
import type { ReportDocument, ReportSection } from '../../../rapor/document.ts';
import type { FigureDto } from '../../../wire/figure-dto.ts';
import { BLANK, moneyCell } from './cells.ts';
import { columnLabels } from './column-labels.ts';
import { buildBalanceTable, formalTable } from './formal-sections.ts';
import { commentBox, noteBox } from './notes.ts';
import { STATEMENT_REPORT_TITLES, type StatementOptions, type StatementReportTable } from './options.ts';

const INDIRECT_TITLE = 'Nakit Akım Tablosu (dolaylı yöntem)';

interface Input {
  companyLabel: string;
  view: FormalStatementsView;
  indirect: StatementsView['cashflow'];
  options: StatementOptions;
}

/** Among all the others such a table only asks for data; chosen by itself it is printed. */
function mostlyWaits({ rows }: FormalTableDto): boolean {
  // Header rows carry no amounts to wait for, so they don't count. More than half must be missing:
  // 5 of 9 lines gives 10 > 9 and the table waits, 4 of 8 gives 8 > 8 and it is printed. A table
  // without lines is printed too.
  const lines = rows.filter(({ header }) => !header);
  return lines.filter(({ current }) => current?.status === 'eksik').length * 2 > lines.length;
}

/** The statements of a run in their published forms. */
export function financialStatementsDocument({
  companyLabel,
  view,
  indirect,
  options,
}: Input): ReportDocument {
  const { run, compare, bilanco } = view;
  const { currentLabel, previousLabel = null } = columnLabels(view);
  const wanted = (table: StatementReportTable) => options.tables === 'tumu' || options.tables === table;
  // Supplementary tables show the run's own period alone, hence the null previous label. The trim
  // removes the trailing space left when there is no reason.
  const supplement = (table: FormalTableDto, sheetName: string): ReportSection =>
    options.tables === 'tumu' && mostlyWaits(table)
      ? { type: 'paragraph', text: `${table.title} bu rapora alınmadı. ${table.reason ?? ''}`.trim() }
      : formalTable(table, options, run.periodLabel, null, sheetName);

  const sections: ReportSection[] = [];
  // Stands outside the choice of tables, so an unbalanced sheet is announced even in a report of
  // the cash flow alone.
  if (!bilanco.balanced)
    sections.push(...noteBox('kritik', BILANCO_DENKLIK_UYARI_BASLIGI, [bilanco.denklikAciklamasi]));
  // Before the balance sheet, whose reader would look for it.
  const noIncome = wanted('bilanco') || wanted('gelir') ? view.gelir.reason : null;
  // The reason takes the place of the income table, which is skipped below whenever this box is
  // shown.
  if (noIncome) sections.push(...noteBox('uyari', view.gelir.title, [noIncome]));
  if (wanted('bilanco')) sections.push(buildBalanceTable(view, options, compare !== null));
  if (wanted('gelir') && !noIncome)
    sections.push(formalTable(view.gelir, options, currentLabel, previousLabel, 'Gelir tablosu'));
  // The indirect statement comes first and isn't subject to mostlyWaits; it has its own check for
  // availability.
  if (wanted('nakit'))
    sections.push(
      ...indirectSections(indirect, run.periodLabel),
      supplement(view.nakitAkim, 'Nakit akım (MSUGT)'),
    );
  if (wanted('diger'))
    sections.push(
      supplement(view.satisMaliyeti, 'Satışların maliyeti'),
      supplement(view.karDagitim, 'Kâr dağıtım'),
      supplement(view.fonAkim, 'Fon akım'),
    );

  // The cash flow and supplementary tables have no previous column, so a report of those alone
  // doesn't name a compared run. As a const, this test also lets the compiler know that compare
  // isn't null where the scope reads it.
  const compares = compare && (wanted('bilanco') || wanted('gelir'));
  return {
    code: FINANCIAL_STATEMENTS_REPORT_CODE,
    title: STATEMENT_REPORT_TITLES[options.tables],
    subtitle: `${companyLabel} · ${run.periodLabel}`,
    scope: [
      { label: 'Şirket', value: companyLabel },
      { label: 'Dönem', value: run.periodLabel },
      { label: 'Analiz', value: `Sürüm ${run.runNo}` },
      ...(compares
        ? [{ label: 'Karşılaştırılan analiz', value: `${compare.periodLabel} · sürüm ${compare.runNo}` }]
        : []),
    ],
    sections,
    footnotes: wanted('bilanco') ? bilanco.notes : [],
  };
}

/** Beside its item a figure needn't name it; as footnotes, equal reasons then become one. */
const unnamed = (figure: FigureDto, label: string): FigureDto =>
  figure.note?.startsWith(`${label}: `) ? { ...figure, note: figure.note.slice(label.length + 2) } : figure;

function indirectSections(
  { available, reason, lines, comments, reconciliation }: Input['indirect'],
  periodLabel: string,
): ReportSection[] {
  // An unavailable statement leaves just its reason, or nothing at all when the reason is null.
  // The table, the reconciliation and the comments go together.
  if (!available) return noteBox('bilgi', INDIRECT_TITLE, [reason]);
  return [
    {
      type: 'table',
      heading: INDIRECT_TITLE,
      sheetName: 'Nakit akım (dolaylı)',
      columns: [
        { key: 'kalem', label: 'Kalem', weight: 4 },
        { key: 'tutar', label: periodLabel, type: 'para' },
      ],
      rows: lines.map(({ label, kind, current }) => ({
        kalem: kind === 'KALEM' ? { value: label, indent: 1 } : { value: label, bold: true },
        tutar: kind === 'BASLIK' ? BLANK : moneyCell(unnamed(current, label), { bold: kind === 'TOPLAM' }),
      })),
      source: 'Dönem başı ve dönem sonu bilançoları ile gelir tablosu.',
      landscape: false,
    },
    {
      type: 'keyValue',
      heading: 'Bilanço ile mutabakat',
      items: [
        { label: 'Bilançodaki nakit değişimi', type: 'para', value: moneyCell(reconciliation.balanceChange) },
        { label: 'Tablo ile farkı', type: 'para', value: moneyCell(reconciliation.difference) },
      ],
    },
    ...commentBox('Nakit akımı üzerine', comments),
  ];
}
