/*
 * Defines the export support report and registers it together with its document summary. `build`
 * reads the year and the scope from the parameters, has the service, support and profile views
 * calculated for that scope, and hands them to `tellViews` along with the tables made from them.
 * No amount is calculated here: the tables pick theirs from the views. The year narrows the
 * services only; supports, international projects and profiles come from the scope alone.
 */
import { ZvError } from '#shared/errors/zv-error.ts';
import { COMPANY_PARAM, textParam } from '#shared/rapor/params.ts';
import { IHRAC_PRECONDITION_LABELS } from '#shared/tesvik/ihracat/profile.ts';
import { IHRAC_SUPPORT_STATE_LABELS } from '#shared/tesvik/ihracat/supports.ts';
import {
  IHRAC_DECISION_LABELS,
  IHRAC_INTL_STATUS_LABELS,
  IHRAC_NATIONAL_STATUS_LABELS,
  IHRAC_PATH,
  IHRAC_PROFILE_KIND_LABELS,
  IHRAC_REPORT_CODE,
  IHRAC_SERVICE_KIND_LABELS,
} from '#shared/tesvik/ihracat/values.ts';
import type { Db } from '../../db/connection.ts';
import { companyYears } from '../../db/stores/tesvik/ihracat/records.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { sonrakiAdimYolu } from '../../rapor/assessment/next-steps.ts';
import { offerReports, type ReportDefinition } from '../../rapor/definitions/registry.ts';
import { cellOf, recordTable, reportScope, stepsTable, tellViews } from '../girisim/report-parts.ts';
import { companyNameMap, type ViewOptions } from '../girisim/summary.ts';
import { buildHizmetView } from './service-view.ts';
import { buildDesteklerView, buildProfillerView } from './views.ts';

const TITLE = 'İhracat destekleri raporu';
/**
 * The key under which the parameter is declared and under which `build` reads it back; the two
 * must stay the same.
 */
const YEAR = 'yil';

/** Each company's deduction of each year with exported services. */
function serviceYears(db: Db, { companyIds, today }: ViewOptions, year: number | null) {
  // Without a year every company and year pair with records stays in, so a company with services
  // in 2024 and 2025 gives two entries.
  const found = companyYears(db, companyIds).filter(({ taxYear }) => !year || taxYear === year);
  const names = companyNameMap(
    db,
    found.map(({ companyId }) => companyId),
  );
  // The corporate earnings are not known here, so the deductions in the report are shown without
  // that upper limit. The fallback name serves a company that the name map does not hold.
  return found.map(({ companyId, taxYear }) => ({
    name: `${names.get(companyId) ?? 'Şirket'} ${taxYear}`,
    ...buildHizmetView(db, { companyId, year: taxYear, corporateEarningsMinor: null, today }),
  }));
}

const ihracReport: ReportDefinition = {
  code: IHRAC_REPORT_CODE,
  moduleId: 'tesvik',
  restsOnRecords: true,
  title: TITLE,
  description:
    'Hizmet ihracatı satırları ve kazanç indirimi, Ticaret Bakanlığı destekleri, uluslararası Ar-Ge katılımları ve özel profiller.',
  permission: 'read',
  params: [
    { ...COMPANY_PARAM, required: false },
    { key: YEAR, label: 'Yıl', type: 'metin', hint: 'Boş bırakılırsa kaydı olan bütün yıllar alınır.' },
  ],
  build(params, ctx) {
    const text = textParam(params, YEAR);
    // Accepts 2000 to 2099, so "25" and "1999" are refused before anything is loaded. An empty
    // text skips the check and becomes null below, which means all years.
    if (text && !/^20\d{2}$/.test(text))
      throw new ZvError('DOGRULAMA', 'Yılı dört haneli yazın (örn. 2025).');
    const scope = reportScope(params, ctx);
    const years = serviceYears(ctx.db, scope, text ? Number(text) : null);
    const supports = buildDesteklerView(ctx.db, scope);
    const profiles = buildProfillerView(ctx.db, scope);
    // Flattens the years into one line for each service and repeats the name on it, since a row by
    // itself does not say whose year it belongs to. Two years with three rows and one row give
    // four lines.
    const services = years.flatMap(({ name, rows }) => rows.map((row) => ({ name, ...row })));
    const { ownerOf } = scope;
    // The years name their company themselves.
    const noOwner = () => null;
    // Calculated figures pass through `cellOf`, while stored amounts go in as they are. The
    // eligible cost of an international project carries its own currency, because it need not be
    // in lira; its lira value has a separate column. The steps table at the end is made from the
    // service years alone, though `tellViews` gets all the views.
    return tellViews([...years, supports, profiles], { ...scope, code: IHRAC_REPORT_CODE, title: TITLE }, [
      ...recordTable('Hizmet ihracatı kazanç indirimi', years, noOwner, [
        ['Şirket ve yıl', ({ name }) => name],
        ['Uygun satırların kazancı', ({ earnings }) => cellOf(earnings), 'para'],
        ['İndirim', ({ deduction }) => cellOf(deduction), 'para'],
      ]),
      ...recordTable('Hizmet ihracatı satırları', services, noOwner, [
        ['Şirket ve yıl', ({ name }) => name],
        ['Satır', ({ row }) => row.label],
        ['Hizmet', ({ row }) => IHRAC_SERVICE_KIND_LABELS[row.serviceKind]],
        ['Kazanç', ({ row }) => row.earningMinor, 'para'],
        ['Transfer', ({ row }) => row.transferredMinor, 'para'],
        ['Karar', ({ decision }) => IHRAC_DECISION_LABELS[decision]],
        ['Gerekçe', ({ reasons }) => reasons.join(' '), undefined, 3],
      ]),
      ...recordTable('Ticaret Bakanlığı destekleri', supports.trade, ({ support }) => ownerOf(support), [
        ['Dosya', ({ support }) => support.label],
        ['Durum', ({ state }) => IHRAC_SUPPORT_STATE_LABELS[state]],
        ['Üst sınır', ({ support }) => support.limitMinor, 'para'],
        ['Kullanılan', ({ ownUsed }) => cellOf(ownUsed), 'para'],
        ['Önceki dosyalardan', ({ carriedUsed }) => cellOf(carriedUsed), 'para'],
        ['Kalan', ({ remaining }) => cellOf(remaining), 'para'],
      ]),
      ...recordTable('Uluslararası Ar-Ge katılımları', supports.intl, ({ project }) => ownerOf(project), [
        ['Proje', ({ project }) => project.label],
        ['Program', ({ programLabel }) => programLabel],
        ['Uluslararası', ({ project }) => IHRAC_INTL_STATUS_LABELS[project.internationalStatus]],
        ['Ulusal', ({ project }) => IHRAC_NATIONAL_STATUS_LABELS[project.nationalStatus]],
        [
          'Uygun maliyet',
          ({ project }) => ({ value: project.eligibleCostMinor, currency: project.currency }),
          'para',
        ],
        ['Uygun maliyet (TL)', ({ eligibleTl }) => cellOf(eligibleTl), 'para'],
        ['Eş finansman payı', ({ coFinancingShare }) => cellOf(coFinancingShare), 'yuzde'],
      ]),
      ...recordTable('Özel profiller', profiles.profiles, ({ profile }) => ownerOf(profile), [
        ['Profil', ({ profile }) => profile.label],
        ['Tür', ({ profile }) => IHRAC_PROFILE_KIND_LABELS[profile.kind]],
        ['Ön koşullar', ({ precondition }) => IHRAC_PRECONDITION_LABELS[precondition]],
        ['Eksikler', ({ issues }) => issues.map(({ message }) => message).join(' '), undefined, 3],
      ]),
      ...stepsTable(years),
    ]);
  },
};

/**
 * Nothing is offered until this has been called. The report and its summary are tied by the same
 * code, so a change to one `IHRAC_REPORT_CODE` here has to reach the other.
 */
export function registerIhracReport(): void {
  offerReports(ihracReport);
  registerBelgeOzeti({
    kod: IHRAC_REPORT_CODE,
    konu: 'İhracat destekleri',
    rota: IHRAC_PATH,
    dayanak: ['Hizmet ihracatı ve destek kayıtları', 'Parametreler defterindeki yasal değerler'],
    // Worked out for each document, unlike the fixed path in `rota`.
    yol: ({ document }) => sonrakiAdimYolu(document, IHRAC_PATH),
  });
}
