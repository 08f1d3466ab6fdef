/*
 * Joins the stored assessment of one run with its debt service, cash flow quality, DuPont
 * narrative and ratio infos, and lays them out as a report. The read step gathers all of it into
 * one view. The section builders then turn parts of that view into paragraphs, tables and
 * warnings, and the summary works from the same view without reading again. The builders are pure
 * functions of their arguments, so a new figure has to enter through the read step before a
 * section can show it.
 */
import type { AssessmentView } from '#shared/contracts/analiz/analiz-gorunum.ts';
import type { DebtAndCashView } from '#shared/contracts/oran/analiz-gelismis.ts';
import { DEBT_MONTH_AMOUNTS } from '#shared/oran/advanced/debt-schedule.ts';
import { computeDupont } from '#shared/oran/advanced/dupont.ts';
import { GENEL_DEGERLENDIRME_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportColumn, ReportSection, WarningSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { readContext } from '../../rapor/screens/read-context.ts';
import { loadExtended } from '../advanced/debt-service.ts';
import { debtAndCashView } from '../advanced/views.ts';
import { assessmentView } from '../views/scores.ts';
import { ratioInfosOf } from './ratios-report.ts';
import { bulletTable, definition, rightColumn, valueCell } from './run-document.ts';
import { genelDegerlendirmeOzeti, plannedSteps, priorityOf } from './summaries.ts';

/**
 * Here gathers stands outside the call because the object that definition accepts has room for the
 * code, title, description and the three functions, but not for this key.
 */
export const evaluationReport = (): ReportDefinition => ({
  gathers: ['banka'],
  ...definition({
    code: GENEL_DEGERLENDIRME_REPORT_CODE,
    title: 'Genel Değerlendirme raporu',
    description:
      'Güçlü yönler, riskler, çelişkiler, 30/60/90 günlük plan, CFO kartları, borç servisi ve nakit akışı kalitesi.',
    // The extended data is loaded once and serves both the debt and cash view and the DuPont
    // narrative, so these rest on the same statements. weakBeside tells the assessment whether the
    // debt service band is itself a weak one: it's true as soon as priorityOf finds a priority for
    // that band.
    read(ctx, loaded) {
      const extended = loadExtended(readContext(ctx), loaded.run.id);
      const view = debtAndCashView(extended);
      return {
        ...view,
        assessment: assessmentView(ctx.db, loaded.run, {
          weakBeside: priorityOf(view.debtService.dscr.band) !== null,
        }),
        dupont: computeDupont(extended.context.current.base).narrative,
        ratios: ratioInfosOf(ctx.db, loaded),
      };
    },
    // The ratios of the view are left out here; they are read for the summary, which turns the
    // weak ones into findings.
    sections: ({ assessment, dupont, debtService, cashQuality }) => [
      ...assessmentSections(assessment, dupont),
      ...cfoSections(assessment),
      ...debtSections(debtService),
      ...cashSections(cashQuality),
    ],
    summary: (view, loaded) => genelDegerlendirmeOzeti(view, loaded),
  }),
});

/**
 * Empty or null parts are dropped before joining, so the general paragraph gets no stray spaces.
 * The plan rows come from plannedSteps, which the summary uses too, so both show the same steps in
 * the same order: two 30-day actions and one 90-day action give rows 1 to 3, starting "30", "30"
 * and "90 gün içinde".
 */
const assessmentSections = (view: AssessmentView, dupont: string): ReportSection[] => [
  {
    type: 'paragraph',
    tag: 'yorum',
    heading: 'Genel görünüm',
    text: [view.summaryParagraph, view.healthLine, dupont].filter(Boolean).join(' '),
  },
  bulletTable('Güçlü yönler', 'Güçlü yönler', view.strengths, 'Öne çıkan güçlü yön yok.'),
  bulletTable('Riskler', 'Riskler', view.risks, 'Öne çıkan risk yok.'),
  bulletTable(
    'Çelişkiler',
    'Çelişkiler',
    view.contradictions,
    'Gösterge blokları arasında çelişki tespit edilmedi.',
  ),
  bulletTable(
    '30/60/90 günlük plan',
    'Plan',
    plannedSteps(view).map(({ days, text }) => `${days} gün içinde: ${text}`),
    'Plana giren adım yok.',
  ),
];

/**
 * Each card gives one bold row and then one indented row for each extra figure, so a card with two
 * extras takes three rows. The second table has one row per card, in the same order, and carries
 * the words that belong to the figures above.
 */
const cfoSections = ({ cfoCards, cashCycleNote }: AssessmentView): ReportSection[] => [
  {
    type: 'table',
    heading: 'CFO kartları',
    columns: [{ key: 'label', label: 'Gösterge', weight: 3 }, rightColumn('value', 'Değer', 1.4)],
    rows: cfoCards.flatMap(({ title, figure: value, extras }) => [
      { label: { value: title, bold: true }, value: valueCell(value) },
      ...extras.map((extra) => ({
        label: { value: extra.label, indent: 1 },
        value: valueCell(extra.figure),
      })),
    ]),
    source: cashCycleNote,
  },
  {
    type: 'table',
    tag: 'yorum',
    heading: 'CFO kartlarının yorumları',
    columns: [
      { key: 'title', label: 'Kart', weight: 1.4 },
      { key: 'comment', label: 'Yorum', weight: 3 },
      { key: 'action', label: 'Aksiyon', weight: 3 },
      { key: 'basis', label: 'Dayanak', weight: 2 },
    ],
    rows: cfoCards.map(({ title, comment, action, basis }) => ({
      title,
      comment,
      action,
      basis: basis.join(' · '),
    })),
  },
];

/**
 * The labels are the keys of the record, and this sets two rules for callers: the rows appear in
 * the order in which the keys are written, and two equal labels would fall together into one row
 * holding the later figure.
 */
const figureList = (heading: string, figures: Readonly<Record<string, FigureDto>>): ReportSection => ({
  type: 'keyValue',
  heading,
  items: Object.entries(figures).map(([label, value]) => ({ label, value: valueCell(value) })),
});

/**
 * Gives a list rather than a section, so that callers can spread it: with no messages nothing is
 * added, and no empty warning box appears.
 */
const notice = (
  level: WarningSection['level'],
  title: string,
  messages: readonly string[],
): WarningSection[] => (messages.length ? [{ type: 'warning', level, title, messages }] : []);

/**
 * The figures come first in either case; the monthly schedule and the notice on excluded
 * instalments depend on debt.available.
 */
function debtSections(debt: DebtAndCashView['debtService']): ReportSection[] {
  // Two of the keys are computed: one carries the dates of the window that the total covers, the
  // other the name that the view gives to the coverage ratio.
  const figures = figureList('Borç servisi', {
    [`Borç servisi (${formatDate(debt.windowStart)} – ${formatDate(debt.windowEnd)})`]: debt.windowTotal,
    FAVÖK: debt.ebitda,
    [debt.dscr.name]: debt.dscr.value,
    'Faiz karşılama': debt.interestCoverage,
    'Net finansal borç / FAVÖK': debt.netDebtToEbitda,
    'Finansman gideri / net satışlar': debt.financeToSales,
  });
  // Without available debt data the figures still stand, each cell telling its own state, while
  // the schedule, its notes and the excluded instalments are left out.
  if (!debt.available) return [figures];
  // Columns and cells are both made from DEBT_MONTH_AMOUNTS, so an amount added to that list gets
  // its column and its value together. Naming the amounts by hand in one of the two places would
  // let them drift apart.
  const schedule: ReportSection = {
    type: 'table',
    heading: 'Borç servisi takvimi',
    landscape: true,
    columns: [
      { key: 'month', label: 'Ay', type: 'ay' },
      { key: 'count', label: 'Taksit', type: 'tamsayi' },
      ...DEBT_MONTH_AMOUNTS.map(([key, label]): ReportColumn => ({ key, label, type: 'para' })),
      { key: 'coverage', label: 'Birikimli karşılama', type: 'oran' },
    ],
    rows: debt.months.map((row) => ({
      month: row.month,
      count: row.count,
      ...Object.fromEntries(DEBT_MONTH_AMOUNTS.map(([key]) => [key, figureCell(row[key])])),
      coverage: figureCell(row.cumulativeCoverage),
    })),
    source: debt.notes.join(' '),
  };
  return [figures, schedule, ...notice('uyari', 'Toplama katılamayan taksitler', debt.excluded)];
}

/**
 * Warnings appear only when there are some, but the closing paragraph is added in every case; with
 * no comments its text is the empty string.
 */
const cashSections = (cash: DebtAndCashView['cashQuality']): ReportSection[] => [
  figureList('Nakit akışı kalitesi', {
    'Faaliyet nakit akışı': cash.operatingCashflow,
    'Dönem net kârı': cash.netProfit,
    'Kâr kalitesi (nakit / kâr)': cash.cashToProfit,
    'Tahakkuk oranı': cash.accrualRatio,
    'Serbest nakit akışı': cash.freeCashflow,
    'Serbest nakit akışı / finansal borç': cash.fcfToFinancialDebt,
    'Faaliyet nakit akışı / toplam borç': cash.ocfToDebt,
  }),
  ...notice('uyari', 'Nakit akışı uyarıları', cash.warnings),
  { type: 'paragraph', tag: 'yorum', text: cash.comments.join(' ') },
];
