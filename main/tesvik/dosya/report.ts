// One report for all support files of a company; each institution adds its part.
import { localDateIso } from '#shared/dates/iso-date.ts';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { COMPANY_PARAM, type ReportParams } from '#shared/rapor/params.ts';
import {
  INSTITUTION_PARAM,
  SUPPORT_INSTITUTION_LABELS,
  SUPPORT_INSTITUTIONS,
  type SupportInstitution,
  TUBITAK_KOSGEB_REPORT_CODE,
} from '#shared/tesvik/dosya/report-code.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { labelOptions } from '#shared/text/options.ts';
import type { Db } from '../../db/connection.ts';
import { belgedenOzet } from '../../rapor/assessment/document-summary.ts';
import { nextStepsSection, sonrakiAdimYolu } from '../../rapor/assessment/next-steps.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import { offerReports, type ReportDefinition } from '../../rapor/definitions/registry.ts';
import { reportSubject } from '../../rapor/definitions/report-parts.ts';
import { kosgebReport } from '../kosgeb/report.ts';
import { tubitakReport } from '../tubitak/report.ts';

/**
 * What an institution supplies to the common report. The sentences in attention and next should
 * begin with a file's name and a colon where they concern a file, since the report finds the link
 * by that beginning.
 */
export type SupportFileReport = (
  db: Db,
  companyId: string,
  today: string,
) => Promise<{
  /**
   * Shown together in one warning at the top, ahead of the sections.
   */
  attention: string[];
  next: string[];
  sections: ReportSection[];
  /** With the name by which their sentences begin. */
  files: readonly { name: string; id: string; companyId: string }[];
}>;

/**
 * Typed as a full record, so a new institution doesn't compile until it has a report of its own.
 */
const PARTS: Readonly<Record<SupportInstitution, SupportFileReport>> = {
  tubitak: tubitakReport,
  kosgeb: kosgebReport,
};

/** The institution of which the report is to speak; none for both. */
const institutionOf = (params: ReportParams): SupportInstitution | undefined =>
  SUPPORT_INSTITUTIONS.find((one) => one === params[INSTITUTION_PARAM]);

const TITLE = 'TÜBİTAK ve KOSGEB destek dosyaları';

/**
 * Collects the parts of the institutions asked for and joins them into one document: warnings
 * first, then the sections, then the next steps. If one part fails, the whole report fails, so a
 * half report is never taken for a full one.
 */
async function build(params: ReportParams, ctx: ReportBuildContext): Promise<ReportDocument> {
  const company = reportSubject(TITLE, params, ctx);
  const today = localDateIso(ctx.now);
  const asked = institutionOf(params);
  // Promise.all keeps the order of the institutions whichever part is ready first; the sections
  // and the pairing by index below rest on that.
  const parts = await Promise.all(
    SUPPORT_INSTITUTIONS.filter((one) => !asked || one === asked).map((one) =>
      PARTS[one](ctx.db, company.id, today),
    ),
  );
  const attention = parts.flatMap((part) => part.attention);
  const sections = parts.flatMap((part) => part.sections);
  const next = parts.flatMap((part) => part.next);
  // The filter must be the same as the one above, for index counts the asked institutions only.
  // With KOSGEB alone asked for, parts[0] is KOSGEB's; an unfiltered list would pair it with the
  // first institution and lead its links astray.
  const files = SUPPORT_INSTITUTIONS.filter((one) => !asked || one === asked).flatMap((institution, index) =>
    (parts[index]?.files ?? []).map((file) => ({ ...file, institution })),
  );
  // Without sections the next step is to open a file, whatever the parts returned as next.
  return {
    code: TUBITAK_KOSGEB_REPORT_CODE,
    title: TITLE,
    scope: [
      { label: 'Şirket', value: company.name },
      { label: 'Tarih', value: formatDateTR(today) },
    ],
    sections: [
      ...(attention.length
        ? [{ type: 'warning', level: 'uyari', title: 'Dikkat edilecekler', messages: attention } as const]
        : []),
      ...sections,
      nextStepsSection(
        sections.length ? next : ['Başvurduğunuz destek için TÜBİTAK ya da KOSGEB dosyası açın.'],
      ),
    ],
    places: Object.fromEntries(
      [...attention, ...next].flatMap((text) => {
        // The colon and space belong to the match: "Proje 1: " doesn't fit a sentence that begins
        // "Proje 12: ". Where two files have the same name, the first one gets the link.
        const file = files.find(({ name }) => text.startsWith(`${name}: `));
        // A sentence about no single file, such as the advice to open one, stays without a link.
        if (!file) return [];
        const parametreler = { dosya: file.id, dosyaSirket: file.companyId };
        // The sentence itself is the key, so it must stay letter for letter the same as in the
        // warning or the next steps.
        return [[text, { rota: `/tesvik/destek/${file.institution}`, parametreler }]];
      }),
    ),
    footnotes: [
      'Hak edilen tutarlar kurumun karar yazılarından girilmiştir. Beklenen destek ön hesaptır; uygulama kuruma başvuru ya da rapor göndermez.',
    ],
  };
}

/**
 * Both parameters reach build as they were chosen; an institution left empty or unknown gives the
 * report on both.
 */
const definition: ReportDefinition = {
  code: TUBITAK_KOSGEB_REPORT_CODE,
  moduleId: 'tesvik',
  restsOnRecords: true,
  title: TITLE,
  description:
    'Dosyaların aşaması, ön değerlendirmesi, destek oranı, tutarları, talepleri ve sonraki adımları.',
  permission: 'read',
  params: [
    COMPANY_PARAM,
    {
      key: INSTITUTION_PARAM,
      label: 'Kurum',
      type: 'secim',
      options: labelOptions(SUPPORT_INSTITUTION_LABELS),
      hint: 'Boş bırakılırsa iki kurumun dosyaları da alınır.',
    },
  ],
  build,
};

/**
 * Offers the report and registers its summary under the same code. The summary is drawn from the
 * report's document, so the two can't tell different things.
 */
export function registerSupportFileReport(): void {
  offerReports(definition);
  registerOzetSaglayici(TUBITAK_KOSGEB_REPORT_CODE, (input) => {
    const asked = institutionOf(input.params);
    // A page belongs to one institution, so a summary of both leads to TÜBİTAK's.
    const rota = `/tesvik/destek/${asked ?? 'tubitak'}`;
    return belgedenOzet(
      {
        kod: TUBITAK_KOSGEB_REPORT_CODE,
        konu: asked ? `${SUPPORT_INSTITUTION_LABELS[asked]} destek dosyaları` : TITLE,
        rota,
        dayanak: ['Destek projelerinin dosyaları', 'Kurumların karar yazıları ve destek kataloğu'],
        // The way to the next step is looked up in the finished document, with the general page
        // passed along.
        yol: ({ document }) => sonrakiAdimYolu(document, rota),
      },
      input,
    );
  });
}
