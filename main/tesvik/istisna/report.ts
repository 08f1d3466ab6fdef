/*
 * Builds the exemption report of one company out of the parts that the exemption families supply.
 * Each part brings its own sections, notes, record places and parameter uses; build checks access,
 * picks the families, and sets warnings first, then the families' sections, the merged parameters
 * and the next steps. A note is both shown as a sentence and used as the key under which the
 * document says where it leads. The family filter is read by one function that the report's
 * summary uses as well.
 */
import { missingParameterMessage } from '#shared/bordro/calculation.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { sirketBulunamadi } from '#shared/errors/zv-error.ts';
import { usedParameterText } from '#shared/parametre/used-parameter.ts';
import { mergeSummaries, type ParameterUseSummary } from '#shared/parametre/uses.ts';
import type { SummaryTarget } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import {
  EXEMPTION_FAMILIES,
  EXEMPTION_FAMILY_LABELS,
  EXEMPTION_FAMILY_PARAM,
  EXEMPTION_FAMILY_PATHS,
  type ExemptionFamily,
  ISTISNA_REPORT_CODE,
  ISTISNA_REPORT_TITLE,
} from '#shared/tesvik/istisna/catalogue.ts';
import type { ExemptionNotes } from '#shared/tesvik/istisna/notes.ts';
import { formatDate } from '#shared/text/dates.ts';
import { labelOptions } from '#shared/text/options.ts';
import type { Db } from '../../db/connection.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { nextStepsSection } from '../../rapor/assessment/next-steps.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { damgaReportPart } from './damga/report.ts';
import { gumrukReportPart } from './gumruk/report.ts';
import { kdvReportPart } from './kdv/report.ts';

/** What one family of exemption records adds to the report. */
export interface ExemptionReportPart {
  sections: readonly ReportSection[];
  notes: ExemptionNotes;
  /** With the name by which their sentences begin. */
  records: readonly { name: string; place: Omit<SummaryTarget, 'rota'> }[];
  parameters: ParameterUseSummary;
}

/**
 * The day is handed in, so that a part reckons for the day of the report and needn't read a clock
 * itself.
 */
type Family = (db: Db, companyId: string, today: string) => ExemptionReportPart;

/**
 * The type asks for an entry per family, so a family added to the catalogue doesn't compile until
 * it has a report part.
 */
const FAMILIES: Readonly<Record<ExemptionFamily, Family>> = {
  kdv: kdvReportPart,
  damga: damgaReportPart,
  gumruk: gumrukReportPart,
};

/** The family of which the report is to speak; none for all. */
export const familyOf = (params: ReportParams): ExemptionFamily | undefined =>
  EXEMPTION_FAMILIES.find((one) => one === params[EXEMPTION_FAMILY_PARAM]);

/**
 * An empty list gives no section at all, so callers can spread the result without leaving a bare
 * title in the report.
 */
function warnings(level: 'kritik' | 'uyari', messages: readonly string[]): ReportSection[] {
  const title = level === 'kritik' ? 'Hemen bakılacaklar' : 'Dikkat edilecekler';
  return messages.length ? [{ type: 'warning', level, title, messages }] : [];
}

/**
 * Missing parameters are told in a warning above the table. The table itself is added even when no
 * parameter was used, with no rows.
 */
function parameterSections({ parameters, missingParameters }: ParameterUseSummary): ReportSection[] {
  return [
    ...warnings('uyari', missingParameters.map(missingParameterMessage)),
    {
      type: 'table',
      heading: 'Kullanılan yasal parametreler',
      columns: [
        { key: 'name', label: 'Parametre', weight: 3 },
        { key: 'value', label: 'Değer', align: 'right' },
        { key: 'from', label: 'Yürürlük', type: 'tarih' },
        { key: 'basis', label: 'Dayanak', weight: 3 },
        { key: 'state', label: 'Durum' },
      ],
      rows: parameters.map(({ name, code, value, validFrom, basis, status }) => ({
        name: name ?? code,
        value: usedParameterText({ code, value }),
        from: validFrom,
        basis,
        state: status === 'ONAYLI' ? 'Onaylı' : 'Doğrulanmalı',
      })),
    },
  ];
}

/**
 * In places, a note takes the place of the record whose name and ": " begin its sentence: "Alım:
 * izleme..." finds the record named Alım. Without such a record only the family's route is left,
 * so a part must begin its sentences with exactly the names it lists in records.
 */
function build(params: ReportParams, ctx: ReportBuildContext): ReportDocument {
  const companyId = textParam(params, COMPANY_PARAM.key) ?? '';
  // Has to stand before the first read, because nothing further down asks again whether this user
  // may see the company.
  ctx.assertCompanyAccess(companyId);
  const company = getCompany(ctx.db, companyId);
  if (!company) throw sirketBulunamadi();
  // One reading of the clock serves the heading and all parts, so a report built around midnight
  // can't mix two days.
  const today = localDateIso(ctx.now);
  const asked = familyOf(params);
  // With no family asked for, all are taken. The order is that of the catalogue, and the sections
  // and notes below follow it.
  const parts = EXEMPTION_FAMILIES.filter((one) => !asked || one === asked).map((family) => ({
    family,
    ...FAMILIES[family](ctx.db, companyId, today),
  }));
  // Joins one kind of note across the chosen parts, so critical notes of all families stand
  // together before any attention note.
  const said = (list: keyof ExemptionNotes) => parts.flatMap(({ notes }) => notes[list]);
  return {
    code: ISTISNA_REPORT_CODE,
    title: ISTISNA_REPORT_TITLE,
    scope: [
      { label: 'Şirket', value: company.name },
      { label: 'Tarih', value: formatDate(today) },
    ],
    sections: [
      ...warnings('kritik', said('critical')),
      ...warnings('uyari', said('attention')),
      ...parts.flatMap(({ sections }) => sections),
      ...parameterSections(mergeSummaries(...parts.map(({ parameters }) => parameters))),
      nextStepsSection(said('next')),
    ],
    places: Object.fromEntries(
      parts.flatMap(({ family, notes, records }) =>
        [...notes.critical, ...notes.attention, ...notes.next].map((text) => [
          text,
          {
            ...records.find(({ name }) => text.startsWith(`${name}: `))?.place,
            rota: EXEMPTION_FAMILY_PATHS[family],
          },
        ]),
      ),
    ),
    footnotes: [
      'Kayıtlı sonuçlar kaydedildikleri günün hesabıdır; makine izlemesi ve gümrük dosyaları rapor tarihine göredir. Beyanname, tahakkuk ve iade kaydı oluşturmaz.',
    ],
  };
}

/**
 * The read permission doesn't tell which company may be read; build settles that from the company
 * parameter.
 */
export const exemptionReport: ReportDefinition = {
  code: ISTISNA_REPORT_CODE,
  moduleId: 'tesvik',
  restsOnRecords: true,
  title: ISTISNA_REPORT_TITLE,
  description:
    'Kayıtlı KDV, damga ve harç sonuçları, izlenen makineler, gümrük dosyaları, kullanılan yasal değerler ve sonraki adımlar.',
  permission: 'read',
  params: [
    COMPANY_PARAM,
    {
      key: EXEMPTION_FAMILY_PARAM,
      label: 'İstisna',
      type: 'secim',
      options: labelOptions(EXEMPTION_FAMILY_LABELS),
      hint: 'Boş bırakılırsa bütün istisnalar alınır.',
    },
  ],
  build,
};
