/*
 * Assembles one report document from the project view, the zone report view and an exemption
 * calculation for each chosen file. build checks access first, then picks the files, and lets
 * every source add to two shared sets, one of warnings and one of next steps. Each calculation
 * becomes four sections, placed between the warnings and the tables of projects and zone reports.
 * The report is offered once registerTeknokentReport has been called, which registers the
 * definition and a document summary under the same report code.
 */
import { setImmediate } from 'node:timers/promises';
import { withPauses } from '#shared/data/steps.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { usedParameterText } from '#shared/parametre/used-parameter.ts';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import {
  TEKNOKENT_PATHS,
  TEKNOKENT_RAPOR_REPORT_CODE,
  TGB_COST_CLASS_LABELS,
  TGB_STAGE_LABELS,
} from '#shared/tesvik/teknokent/records.ts';
import { TGB_DUE_STATE_LABELS, TGB_REPORT_STATUS_LABELS } from '#shared/tesvik/teknokent/zone-report.ts';
import { formatDate, formatDateTR } from '#shared/text/dates.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { companyYears, namedFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import { listTgbCalculations, type TgbCalculationRow } from '../../db/stores/tesvik/teknokent/records.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { nextStepsSection, sonrakiAdimYolu } from '../../rapor/assessment/next-steps.ts';
import { everyCompanyText, type ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import { offerReports, type ReportDefinition } from '../../rapor/definitions/registry.ts';
import { textTable } from '../../rapor/definitions/report-parts.ts';
import { companiesOf } from '../kurulus/processes.ts';
import { buildIstisna, type Istisna } from './exemption/calculation.ts';
import { nextOf } from './exemption/view.ts';
import { buildProjelerView } from './projects-view.ts';
import { readZoneReports } from './reports-view.ts';

const TITLE = 'Teknokent istisnası ve bölge raporları';
const YEAR = 'yil';

/** Of a year, else of each company's latest period. */
function chosenFiles(params: ReportParams, ctx: ReportBuildContext, companyIds: readonly string[]) {
  // An absent or empty year skips both the check and the filter and falls through to one file for
  // each company.
  const year = textParam(params, YEAR);
  // The pattern takes 2000 to 2099: "2025" passes, "25" and "1999" are refused before Number(year)
  // is used below.
  if (year && !/^20\d{2}$/.test(year)) throw new ZvError('DOGRULAMA', 'Yılı dört haneli yazın (ör. 2025).');
  const files = listTgbCalculations(ctx.db, { companyIds, statuses: ['aktif'] });
  if (year)
    return files.filter(({ companyId, periodTo }) => {
      // A file belongs to the year in which its last day falls, by the fiscal year of its own
      // company. Where 2024 runs from 2024-07-01 to 2025-06-30, a file that ends on 2025-06-30 is
      // taken for "2024". Both ends count, and ISO dates compare correctly as strings.
      const { startDate, endDate } = namedFiscalYear(ctx.db, companyId, Number(year));
      return periodTo >= startDate && periodTo <= endDate;
    });
  // find takes the first row of a company, so which file counts as the latest rests on the order
  // in which listTgbCalculations hands the rows over. A company without a file adds an empty list
  // and drops out.
  return companyIds.flatMap((id) => files.find(({ companyId }) => companyId === id) ?? []);
}

async function build(params: ReportParams, ctx: ReportBuildContext): Promise<ReportDocument> {
  const companyId = textParam(params, COMPANY_PARAM.key);
  // The company that was asked for is checked before its scope is resolved; the loop below then
  // checks each company of that scope, before any name or file is read.
  if (companyId) ctx.assertCompanyAccess(companyId);
  const companyIds = companiesOf(ctx, companyId);
  for (const id of companyIds) ctx.assertCompanyAccess(id);
  const names = new Map(listCompanies(ctx.db, { companyIds }).map(({ id, name }) => [id, name]));
  const today = localDateIso(ctx.now);
  const files = chosenFiles(params, ctx, companyIds);
  // The first chosen file alone settles which fiscal year the project view shows, under the name
  // that the file's company gives that year. Without a file both last and the year stay undefined.
  const [last] = files;
  const view = { companyIds, includeArchived: false, today };
  const projects = buildProjelerView(ctx.db, {
    ...view,
    year: last && companyYears(ctx.db, last.companyId).nameAt(last.periodTo),
    onlyOpen: false,
    revenueOffset: 0,
    expenseOffset: 0,
  });
  // Drafts are compared and exemptions calculated in steps; pausing on the promise form of
  // setImmediate gives the other work of the process a turn in between.
  const reports = await withPauses(readZoneReports(ctx.db, view), setImmediate);
  // Sets drop a sentence that both views or several files tell, and keep the order in which the
  // sentences were first added. The loop below goes on filling them, so the document may be put
  // together only after it.
  const attention = new Set([...projects.attention, ...reports.attention]);
  const next = new Set([...projects.next, ...reports.next]);
  const calculations: ReportSection[] = [];
  for (const file of files) {
    const istisna = await withPauses(buildIstisna(ctx.db, file), setImmediate);
    calculations.push(...calculationSections(names.get(file.companyId) ?? 'Şirket', file, istisna));
    for (const text of [...istisna.notes, ...istisna.taxEffect.warnings]) attention.add(text);
    for (const step of nextOf(file, istisna)) next.add(step);
  }
  // For one company the scope bears its name; if no name is found, the scope line is left out
  // instead of being shown empty.
  const subject = companyId ? names.get(companyId) : everyCompanyText(ctx);
  // The warning section exists only if something was collected, as an empty one would still show
  // its title. In the tables a missing date is handed on as it is, because && stops before the
  // formatter is called.
  return {
    code: TEKNOKENT_RAPOR_REPORT_CODE,
    title: TITLE,
    scope: [
      ...(subject ? [{ label: 'Kapsam', value: subject }] : []),
      { label: 'Tarih', value: formatDate(today) },
    ],
    sections: [
      { type: 'paragraph', heading: 'Özet', text: `${projects.headline} ${reports.headline}` },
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
      ...calculations,
      textTable(
        'Projeler',
        { Şirket: 1.5, Proje: 2, Bölge: 1.5, Aşama: 1, Başlangıç: 0.8, Bitiş: 0.8, 'Onay no': 1 },
        projects.projects.map(({ companyName, code, title, registration, window }) => [
          companyName,
          `${code} · ${title}`,
          registration.zoneName,
          TGB_STAGE_LABELS[registration.stage],
          window.from && formatDateTR(window.from),
          window.to && formatDateTR(window.to),
          registration.acceptanceRef,
        ]),
      ),
      textTable(
        'Bölge raporları',
        { Şirket: 1.5, Rapor: 2, Dönem: 1.6, Durum: 1, 'Son teslim': 0.9, Süre: 1 },
        reports.reports.map((row) => [
          row.companyName,
          `${row.zoneName} · ${row.templateName}`,
          `${formatDateTR(row.periodFrom)} – ${formatDateTR(row.periodTo)}`,
          TGB_REPORT_STATUS_LABELS[row.reportStatus],
          row.dueDate && formatDateTR(row.dueDate),
          TGB_DUE_STATE_LABELS[row.dueState],
        ]),
      ),
      nextStepsSection([...next]),
    ],
    footnotes: [
      'İstisna, kayıtlı proje gelir ve giderlerinden ve Parametreler defterindeki yasal değerlerden hesaplanır; beyandan önce güncel mevzuatla karşılaştırın.',
      'Bölge raporları yönetici şirketin portalına program tarafından gönderilmez.',
    ],
  };
}

/**
 * Gives four sections for one file: the figures, the split of costs, the numbered steps and the
 * legal values used. The steps and values of the tax follow those of the exemption where
 * taxEffect.exempt exists. Numbering runs on over both lists, so after five exemption steps the
 * first tax step is 6.
 */
function calculationSections(
  company: string,
  { title, periodFrom, periodTo }: TgbCalculationRow,
  { exemption, taxEffect }: Istisna,
): ReportSection[] {
  // A report of several companies has each of these tables more than once.
  const of = (heading: string) => `${heading} · ${company}: ${title}`;
  // The literal types have to survive for the list of items to fit ReportSection, hence the const
  // assertion on the returned object.
  const money = (label: string, figure: typeof exemption.earnings) =>
    ({ label, type: 'para', value: figureCell(toFigureDto(figure)) }) as const;
  return [
    {
      type: 'keyValue',
      heading: `${company}: ${title} (${formatDateTR(periodFrom)} – ${formatDateTR(periodTo)})`,
      items: [
        money('Kapsamdaki gelir', exemption.revenue),
        money('Doğrudan giderler', exemption.directCosts),
        money('Ortak giderlerin istisna payı', exemption.sharedCosts),
        money('İstisnalı faaliyetin kazancı', exemption.earnings),
        money('Nitelikli harcama oranının dışında kalan', exemption.notQualified),
        money('İstisna kazanç', exemption.exemptIncome),
        money('İstisnasız kurumlar vergisi', taxEffect.normalTax),
        money('İstisnalı kurumlar vergisi', taxEffect.exemptTax),
        money('Vergi etkisi', taxEffect.effect),
      ],
    },
    {
      type: 'table',
      heading: of('Giderlerin dağılımı'),
      columns: [
        { key: 'name', label: 'Gider türü', weight: 2 },
        { key: 'lineCount', label: 'Satır', type: 'tamsayi' },
        { key: 'exemptMinor', label: 'İstisnalı faaliyet', type: 'para', weight: 1.5 },
        { key: 'taxableMinor', label: 'Vergiye tabi faaliyet', type: 'para', weight: 1.5 },
      ],
      rows: exemption.costs.map((row) => ({ ...row, name: TGB_COST_CLASS_LABELS[row.costClass] })),
    },
    textTable(
      of('Hesap adımları'),
      { Sıra: 0.3, Adım: 5 },
      [...exemption.steps, ...(taxEffect.exempt?.adimlar ?? [])].map((step, index) => [index + 1, step]),
    ),
    textTable(
      of('Kullanılan yasal değerler'),
      { Parametre: 2, Değer: 0.7, 'Yürürlük başlangıcı': 1, Dayanak: 3 },
      [...exemption.parameters.parameters, ...(taxEffect.exempt?.parametreler ?? [])].map((use) => [
        use.name ?? use.code,
        usedParameterText(use),
        formatDateTR(use.validFrom),
        use.basis,
      ]),
    ),
  ];
}

/**
 * Company and year may both be left out; the report then covers the companies in the caller's
 * scope, each with one file. chosenFiles reads the year under the same YEAR key, so the two can't
 * drift apart.
 */
const teknokentReport: ReportDefinition = {
  code: TEKNOKENT_RAPOR_REPORT_CODE,
  moduleId: 'tesvik',
  restsOnRecords: true,
  title: TITLE,
  description:
    'Bölgeye kayıtlı projeler, istisna kazanç ve vergi etkisi adımlarıyla, yönetici şirkete verilecek raporların durumu.',
  permission: 'read',
  params: [
    { ...COMPANY_PARAM, required: false },
    { key: YEAR, label: 'Yıl', type: 'metin', hint: 'Boş bırakılırsa son dönemin hesabı alınır.' },
  ],
  build,
};

export function registerTeknokentReport(): void {
  offerReports(teknokentReport);
  // The summary finds its report by the shared code, and its path is worked out from the finished
  // document, not from the parameters.
  registerBelgeOzeti({
    kod: TEKNOKENT_RAPOR_REPORT_CODE,
    konu: TITLE,
    rota: TEKNOKENT_PATHS.projeler,
    dayanak: [
      'Destek projelerinin gelir ve giderleri, bölge kayıtları ve hesap dosyaları',
      '4691 sayılı Kanun geçici md. 2',
    ],
    yol: ({ document }) => sonrakiAdimYolu(document, TEKNOKENT_PATHS.projeler),
  });
}
