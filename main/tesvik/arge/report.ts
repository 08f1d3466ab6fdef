/*
 * Builds the report on a company's research and design deduction for one year and offers it to the
 * report registry along with its summary. The centres and the active periods are read first,
 * because they settle which deductions and which year the report is about; then come the expense
 * base of each deduction and the result of each period in that year. All of these are worked out
 * for the same day and the same set of legal values. Warnings and next steps from every part are
 * gathered in sets, so a text that several parts give appears once. The remaining functions only
 * turn the finished views into tables and calculate no deduction themselves.
 */
import { setImmediate } from 'node:timers/promises';
import type { ArgeHarcamaView, ArgeMerkezlerView, ArgeSonucu } from '#shared/contracts/tesvik/arge/views.ts';
import { withPauses } from '#shared/data/steps.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { usedParameterText } from '#shared/parametre/used-parameter.ts';
import { usedValueText } from '#shared/parametre/uses.ts';
import type { SummaryTarget } from '#shared/rapor/degerlendirme/summary.ts';
import type { KeyValueSection, ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { INDICATOR_STATE_LABELS } from '#shared/tesvik/arge/indicators.ts';
import { PARAMETER_USE_LABELS } from '#shared/tesvik/arge/parameters.ts';
import {
  ARGE_IND_ACTIVITY_LABELS,
  ARGE_IND_CENTER_KIND_LABELS,
  ARGE_IND_DEDUCTION_KINDS,
  ARGE_IND_DEDUCTION_LABELS,
  ARGE_IND_FILE_PHASE_LABELS,
  ARGE_IND_PATH_LABELS,
  ARGE_IND_PERIOD_KIND_LABELS,
  ARGE_IND_REPORT_CODE,
  type ArgeDeductionKind,
  deductionKindOf,
} from '#shared/tesvik/arge/records.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { listArgeIndPeriods } from '../../db/stores/tesvik/arge/records.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { nextStepsSection, sonrakiAdimYolu } from '../../rapor/assessment/next-steps.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import { offerReports, type ReportDefinition } from '../../rapor/definitions/registry.ts';
import { reportSubject, textTable } from '../../rapor/definitions/report-parts.ts';
import { buildHarcamaView, type Moment } from './base-view.ts';
import { buildMerkezlerView } from './centers-view.ts';
import { buildHesapView } from './settled.ts';

const TITLE = 'Ar-Ge ve tasarım indirimi';
/**
 * Callers send the parameters under these exact keys, for example `{ yil: '2025' }`, so a changed
 * key would make their choice count as blank.
 */
const YEAR = 'yil';
const KIND = 'kol';

type Periods = ReturnType<typeof listArgeIndPeriods>;

/** The year that is asked for, else the latest with a period. */
function yearOf(params: ReportParams, periods: Periods, running: () => number): number {
  const text = textParam(params, YEAR);
  // `periods[0]` is the latest year only as long as the list comes with the latest first.
  // `running` is a function so that the fiscal years are read just when there is neither a typed
  // year nor a period.
  if (!text) return periods[0]?.fiscalYear ?? running();
  // Years from 2000 to 2099 pass; `25` and `1999` are refused, not quietly replaced by a default.
  if (!/^20\d{2}$/.test(text)) throw new ZvError('DOGRULAMA', 'Yılı dört haneli yazın (ör. 2025).');
  return Number(text);
}

/** The deduction that is asked for, else each that the company has records of. */
function kindsOf(
  params: ReportParams,
  periods: Periods,
  { projects }: ArgeMerkezlerView,
): readonly ArgeDeductionKind[] {
  // A blank or unknown value finds nothing here and falls through to the deductions that have
  // records.
  const asked = ARGE_IND_DEDUCTION_KINDS.find((kind) => kind === textParam(params, KIND));
  if (asked) return [asked];
  // Periods of whatever year count, so a deduction whose only period is in 2024 still gets its
  // base table in the report on 2025. A project without a link adds nothing.
  const found = new Set([
    ...periods.map(({ deductionKind }) => deductionKind),
    ...projects.flatMap(({ link }) => (link ? deductionKindOf(link.activityKind) : [])),
  ]);
  // Filtering the fixed list, not spreading the set, keeps the order of the deductions the same
  // whichever record was met first. A company without records gets `arge`, so the report has at
  // least one base table.
  return found.size ? ARGE_IND_DEDUCTION_KINDS.filter((kind) => found.has(kind)) : ['arge'];
}

const ARGE_CENTERS_PATH = '/tesvik/destek/arge-merkezi';
const ARGE_EXPENSES_PATH = '/tesvik/destek/arge-harcama';

/** Two deductions may stand in one report. */
const headed = (heading: string, kind: ArgeDeductionKind) =>
  kind === 'arge' ? heading : `${heading} · ${ARGE_IND_DEDUCTION_LABELS[kind]}`;

async function build(params: ReportParams, ctx: ReportBuildContext): Promise<ReportDocument> {
  const { db } = ctx;
  const company = reportSubject(TITLE, params, ctx);
  const today = localDateIso(ctx.now);
  const moment: Moment = { today, set: legalParameterSet(db).set };
  const companyId = company.id;
  const centers = buildMerkezlerView(db, { companyIds: [companyId], includeArchived: false, ...moment });
  const all = listArgeIndPeriods(db, { companyIds: [companyId], statuses: ['aktif'] });
  const kinds = kindsOf(params, all, centers);
  // The periods are narrowed before the year is chosen, so a blank year means the latest year of
  // the deduction asked for, not of the other one.
  const periods = all.filter(({ deductionKind }) => kinds.includes(deductionKind));
  const year = yearOf(params, periods, () => companyYears(db, companyId).nameAt(today));

  const bases: { kind: ArgeDeductionKind; expenses: ArgeHarcamaView }[] = [];
  for (const kind of kinds) {
    // The report takes the summary, the warnings and the next steps of this view and doesn't show
    // its rows, so the first page is enough.
    const view = buildHarcamaView(db, { companyId, year, kind, onlyOpen: false, offset: 0 }, moment);
    // The calculation is handed over in steps with `setImmediate` between them, so that a long
    // report doesn't hold up the event loop for its whole length.
    bases.push({ kind, expenses: await withPauses(view, setImmediate) });
  }
  const results: ArgeSonucu[] = [];
  // A set keeps the order of insertion, so the warnings of the centres come first, then those of
  // the bases, and those of the periods are added in the loop below.
  const attention = new Set([...centers.attention, ...bases.flatMap(({ expenses }) => expenses.attention)]);
  const next = new Set<string>();
  for (const period of periods.filter(({ fiscalYear }) => fiscalYear === year)) {
    // What was finalised is what was declared.
    const view = await withPauses(buildHesapView(db, period, moment), setImmediate);
    const result = view.saved ?? view;
    results.push(result);
    for (const text of result.attention) attention.add(text);
    // A finalised period contributes its warnings but no steps. The steps of open periods go in
    // before those of the bases and centres.
    for (const step of period.finalizedAt ? [] : result.next) next.add(step);
  }
  for (const step of [...bases.flatMap(({ expenses }) => expenses.next), ...centers.next]) next.add(step);
  // Pairs each warning and step with the page where it can be dealt with. The pairs end in
  // `Object.fromEntries`, where the last one wins: a text that both the expense view and a period
  // give leads to the tab of the periods.
  const at = (
    target: SummaryTarget,
    said: readonly { attention: readonly string[]; next: readonly string[] }[],
  ) => said.flatMap((part) => [...part.attention, ...part.next]).map((text) => [text, target] as const);

  return {
    code: ARGE_IND_REPORT_CODE,
    title: TITLE,
    scope: [
      { label: 'Şirket', value: company.name },
      { label: 'Yıl', value: String(year) },
      { label: 'İndirim kolu', value: kinds.map((kind) => ARGE_IND_DEDUCTION_LABELS[kind]).join(', ') },
      { label: 'Tarih', value: formatDateTR(today) },
    ],
    sections: [
      ...(attention.size
        ? [
            {
              type: 'warning',
              level: 'uyari',
              title: 'Dikkat edilecekler',
              messages: [...attention],
            } as const,
          ]
        : []),
      ...bases.map((base) => baseSection({ ...base, year })),
      ...results.flatMap(periodSections),
      ...centerSections(centers),
      nextStepsSection([...next]),
    ],
    places: Object.fromEntries([
      ...at({ rota: ARGE_CENTERS_PATH }, [centers]),
      ...at(
        { rota: ARGE_EXPENSES_PATH },
        bases.map(({ expenses }) => expenses),
      ),
      ...at({ rota: ARGE_EXPENSES_PATH, parametreler: { sekme: 'donemler' } }, results),
    ]),
    footnotes: [
      'Tutarlar kayıtlı proje giderlerinden ve Parametreler defterindeki yasal değerlerden hesaplanır; beyandan önce güncel mevzuatla karşılaştırın.',
    ],
  };
}

/** An expense without a project may belong to either deduction, so it counts as uncertain in both. */
function unlinkedRow({ byClass, unknownCount }: ArgeHarcamaView['summary']) {
  // The summary counts all uncertain expenses, the classes only their own, so the difference is
  // what has no project. With 3 uncertain in all and 1 in the classes, the row shows 2; with no
  // difference there is no row.
  const count = unknownCount - byClass.reduce((sum, known) => sum + known.unknownCount, 0);
  return count
    ? [
        {
          label: 'Projeye bağlanmamış',
          unknownCount: count,
          baseMinor: { value: null, status: 'eksik' } as const,
        },
      ]
    : [];
}

/** A class with an expense whose amount isn't known has no exact sum. */
function classRow({
  label,
  rowCount,
  unknownCount,
  baseMinor,
}: ArgeHarcamaView['summary']['byClass'][number]) {
  // With 3 expenses, none uncertain gives `kesin`, 1 uncertain gives `kismi` and all 3 give
  // `eksik`. The first test also covers a class without expenses, which is exactly zero.
  const status = !unknownCount ? 'kesin' : unknownCount < rowCount ? 'kismi' : 'eksik';
  return { label, rowCount, unknownCount, baseMinor: { value: baseMinor, status } as const };
}

/**
 * The totals come from the summary, not from adding up the rows, because the row of unlinked
 * expenses has no sum and the total carries a status of its own.
 */
const baseSection = ({
  kind,
  year,
  expenses: { summary },
}: {
  kind: ArgeDeductionKind;
  year: number;
  expenses: ArgeHarcamaView;
}): ReportSection => ({
  type: 'table',
  heading: headed(`İndirime esas harcama (${year})`, kind),
  columns: [
    { key: 'label', label: 'Harcama sınıfı', weight: 3 },
    { key: 'rowCount', label: 'Gider sayısı', type: 'tamsayi' },
    { key: 'unknownCount', label: 'Tutarı belirsiz', type: 'tamsayi' },
    { key: 'baseMinor', label: 'Tabana giren', type: 'para', weight: 1.5 },
  ],
  rows: [...summary.byClass.map(classRow), ...unlinkedRow(summary)],
  totals: {
    rowCount: summary.rowCount,
    unknownCount: summary.unknownCount,
    baseMinor: figureCell(summary.base),
  },
});

function periodSections(result: ArgeSonucu): ReportSection[] {
  const { period, deduction, totalUsed, taxEffect, indicators, steps, parameters } = result;
  // The name goes into the headings of the figures, steps and indicators, since a year may have
  // several periods and two deductions whose tables would otherwise look alike.
  const name = headed(
    `${ARGE_IND_PERIOD_KIND_LABELS[period.periodKind]} dönem ${formatDateTR(period.periodFrom)} – ${formatDateTR(period.periodTo)}`,
    period.deductionKind,
  );
  const money = (label: string, figure: typeof totalUsed) =>
    ({ label, type: 'para', value: figureCell(figure) }) as const;
  // Both the saved and the newly computed result have this shape, so the figures of a finalised
  // period are those frozen with it. The three tax rows are left out when there is no tax effect.
  const figures: KeyValueSection = {
    type: 'keyValue',
    heading: name,
    items: [
      { label: 'Durum', value: period.finalizedAt ? 'Kesinleşti' : 'Açık' },
      money('İndirime esas harcama', deduction.base),
      { label: 'İndirim oranı', type: 'yuzde', value: figureCell(deduction.rate) },
      money('Harcama üzerinden indirim', deduction.baseDeduction),
      money('Artış için ilave indirim', deduction.added),
      money('Dönemin indirim hakkı', deduction.entitlement),
      money('Önceki dönemden devreden (değerlenmiş)', deduction.carryInRevalued),
      money('İndirim öncesi kazanç', deduction.earnings),
      money('Kullanılan indirim', totalUsed),
      money('Sonraki döneme devreden', deduction.carryOut),
      ...(taxEffect
        ? [
            money('İndirimsiz kurumlar vergisi', taxEffect.indirimsizVergi),
            money('İndirimli kurumlar vergisi', taxEffect.indirimliVergi),
            money('Vergi etkisi', taxEffect.etki),
          ]
        : []),
    ],
  };
  // The indicators have a table only if there are some, while steps and legal values are shown for
  // every period. An indicator's or parameter's absent value is passed on as an empty cell instead
  // of being formatted.
  return [
    figures,
    textTable(
      `Hesap adımları · ${name}`,
      { Sıra: 0.3, Adım: 5 },
      steps.map((step, index) => [index + 1, step]),
    ),
    ...(indicators.length
      ? [
          textTable(
            `Göstergeler · ${name}`,
            { Gösterge: 2, 'Önceki yıl': 1, 'Cari yıl': 1, Durum: 1, Açıklama: 3 },
            indicators.map((row) => [
              row.label,
              row.previous && usedValueText(row.previous),
              row.current && usedValueText(row.current),
              INDICATOR_STATE_LABELS[row.state],
              row.note,
            ]),
          ),
        ]
      : []),
    textTable(
      'Kullanılan yasal değerler',
      { Parametre: 2, Değer: 0.7, 'Yürürlük başlangıcı': 1, Durum: 1, Dayanak: 3 },
      parameters.map((use) => [
        use.label,
        use.value && usedParameterText({ code: use.code, value: use.value }),
        use.validFrom && formatDateTR(use.validFrom),
        PARAMETER_USE_LABELS[use.status],
        use.basis,
      ]),
    ),
  ];
}

/**
 * Both tables are built even without rows. A project without a link still has its row, with path
 * and activity left empty, so that it shows up as one to be linked.
 */
const centerSections = ({ centers, projects }: ArgeMerkezlerView): ReportSection[] => [
  textTable(
    'Merkezler',
    { Merkez: 2, Tür: 1, Aşama: 1, 'Belge no': 1, 'Belgeye dayanılabilir': 1 },
    centers.map((center) => [
      center.name,
      ARGE_IND_CENTER_KIND_LABELS[center.centerKind],
      ARGE_IND_FILE_PHASE_LABELS[center.filePhase],
      center.certificateRef,
      center.assessment.usable ? 'Evet' : 'Hayır',
    ]),
  ),
  textTable(
    'Projeler',
    { Proje: 2, 'Yararlanıcı yolu': 1, Faaliyet: 1, Gider: 0.5, Sınıflandırılan: 0.7 },
    projects.map(({ code, title, link, expenseCount, classifiedCount }) => [
      `${code} · ${title}`,
      link && ARGE_IND_PATH_LABELS[link.beneficiaryPath],
      link && ARGE_IND_ACTIVITY_LABELS[link.activityKind],
      expenseCount,
      classifiedCount,
    ]),
  ),
];

/**
 * The year and the deduction may stay blank; `yearOf` and `kindsOf` then choose as the hints say,
 * so hints and fallbacks have to be changed together.
 */
const argeReport: ReportDefinition = {
  code: ARGE_IND_REPORT_CODE,
  moduleId: 'tesvik',
  restsOnRecords: true,
  title: TITLE,
  description:
    'Merkezler, projeler, indirime esas harcama, dönemlerin indirim hakkı, kullanılan ve devreden tutarları, adımları ve yasal değerleri.',
  permission: 'read',
  params: [
    COMPANY_PARAM,
    { key: YEAR, label: 'Yıl', type: 'metin', hint: 'Boş bırakılırsa dönemi olan son yıl alınır.' },
    {
      key: KIND,
      label: 'İndirim kolu',
      type: 'secim',
      options: ARGE_IND_DEDUCTION_KINDS.map((value) => ({ value, label: ARGE_IND_DEDUCTION_LABELS[value] })),
      hint: 'Boş bırakılırsa kaydı olan kollar alınır.',
    },
  ],
  build,
};

/**
 * The report and its summary are registered under the same code, which is what ties the two
 * together.
 */
export function registerArgeReport(): void {
  offerReports(argeReport);
  registerBelgeOzeti({
    kod: ARGE_IND_REPORT_CODE,
    konu: TITLE,
    rota: ARGE_CENTERS_PATH,
    dayanak: ['Destek projelerinin giderleri, hibe tahsisleri ve merkez dosyaları', '5746 sayılı Kanun'],
    yol: ({ document }) => sonrakiAdimYolu(document, ARGE_CENTERS_PATH),
  });
}
