// A saved calculation as a report, with the legal values of the day on which it was saved.
import { z } from 'zod';
import { usedParametersSchema } from '#shared/bordro/calculation.ts';
import {
  BORDRO_DISCLAIMER,
  PATH_OF_KIND,
  PAYROLL_CENTER_PATH,
  PAYROLL_KIND_LABELS,
} from '#shared/bordro/kinds.ts';
import { PAYROLL_REPORTS, type PayrollReport, payrollPeriodText } from '#shared/bordro/reports.ts';
import { withJournal } from '#shared/contracts/bordro/hesap.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { usedParameterText } from '#shared/parametre/used-parameter.ts';
import type { ParameterUse } from '#shared/parametre/uses.ts';
import { hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { type ReportParams, textParam } from '#shared/rapor/params.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { REPORT_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { journalReportSections } from '#shared/vergi/yevmiye/report-sections.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { noteBooks } from '../../db/noted-books.ts';
import { payrollCalculations } from '../../db/schema/index.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { userNames } from '../../db/stores/users/users.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import { choicesOf } from '../../rapor/definitions/record-choices.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { judgeSettled, settledBook } from '../../rapor/definitions/settled-records.ts';
import { readJournalSelections } from '../../vergi/muhasebe/selections.ts';
import { bodyOf } from './report-bodies.ts';
import { outdatedCalculations, requireCalculation } from './saved.ts';

/**
 * Lists the values that were stored with the calculation, not those in force now. The status has
 * two texts: 'ONAYLI' prints as approved and whatever else it holds prints as "Doğrulanmalı", so
 * an unknown status doesn't look approved. A value that was saved without a name gets EMPTY_VALUE
 * in that cell.
 */
const parameterTable = (uses: readonly ParameterUse[]): ReportSection => ({
  type: 'table',
  heading: 'Kullanılan yasal parametreler',
  landscape: true,
  columns: [
    { key: 'code', label: 'Kod', weight: 2 },
    { key: 'name', label: 'Ad', weight: 3 },
    { key: 'value', label: 'Değer' },
    { key: 'from', label: 'Yürürlük', type: 'tarih' },
    { key: 'status', label: 'Durum' },
    { key: 'basis', label: 'Dayanak', weight: 4 },
  ],
  rows: uses.map(({ code, name, value, validFrom, status, basis }) => ({
    code,
    name: name ?? EMPTY_VALUE,
    value: usedParameterText({ code, value }),
    from: validFrom,
    status: status === 'ONAYLI' ? 'Onaylı' : 'Doğrulanmalı',
    basis,
  })),
  source: 'Mevzuat > Hesaplayıcılar > Parametreler (kayıt anındaki sürümler).',
});

/**
 * Puts the document together from the stored row, in this order: summary, the sections that bodyOf
 * makes for the kind, steps, warnings, journal entries and parameters. The figures are read from
 * resultJson and not computed anew. Today's legal values come in only through the message of
 * outdatedCalculations, so a reprint keeps the amounts that were saved.
 */
function buildPayrollDocument(
  params: ReportParams,
  ctx: ReportBuildContext,
  { code, title, kind }: PayrollReport,
): ReportDocument {
  // Comes before the row is used for anything, because it throws both for a record that isn't
  // found and for one whose company the user may not see.
  const row = requireCalculation(ctx, textParam(params, 'hesap'));
  const label = PAYROLL_KIND_LABELS[row.kind];
  // A report without a kind takes a record of whichever kind. With one, the two must agree: the
  // yearly report refuses a saved gross-to-net month with DOGRULAMA instead of printing it under a
  // title that doesn't fit.
  if (kind && kind !== row.kind)
    throw new ZvError(
      'DOGRULAMA',
      `Seçilen kayıt bir ${label} hesabıdır; bu rapor yalnız ${PAYROLL_KIND_LABELS[kind]} hesapları için üretilir.`,
    );
  const company = row.companyId ? getCompany(ctx.db, row.companyId) : undefined;
  noteBooks(settledBook(payrollCalculations, row.id));
  // Parsed once for two readers: bodyOf takes the sections from it, and withJournal, further down,
  // the proposed entries.
  const stored = parseJson(row.resultJson);
  const { sections, steps, warnings } = bodyOf(row.kind, stored);
  const summary: ReportSection = {
    type: 'keyValue',
    heading: 'Hesap özeti',
    items: [
      { label: 'Araç', value: label },
      { label: 'Başlık', value: row.title },
      { label: 'Şirket', value: company ? `${company.code} · ${company.name}` : 'Şirketten bağımsız hesap' },
      { label: 'Dönem / tarih', value: payrollPeriodText(row.period) },
      { label: 'Kayıt zamanı', value: formatDateTime(row.createdAt) },
      { label: 'Kaydeden', value: userNames(ctx.db).get(row.createdBy ?? '') ?? EMPTY_VALUE },
      {
        label: 'Parametre durumu',
        value: row.unverified
          ? 'Doğrulanmamış (onaylanmamış) parametreyle üretildi; sonuç "Doğrulanmalı"dır'
          : 'Onaylı parametrelerle üretildi',
      },
      ...(row.note ? [{ label: 'Not', value: row.note }] : []),
    ],
  };
  // Steps and warnings are gathered apart, so that a calculation without them gets no empty
  // section.
  const notes: ReportSection[] = [];
  if (steps.length) notes.push({ type: 'paragraph', heading: 'Hesap adımları', text: steps.join('\n') });
  // One row goes in, so at most one message is there for its id. It stands before the warnings of
  // the result itself, and the reader meets it first.
  const outdated = outdatedCalculations(ctx.db, [row]).get(row.id);
  const messages = outdated ? [outdated, ...warnings] : warnings;
  if (messages.length)
    notes.push({ type: 'warning', level: 'uyari', title: 'Uyarılar ve dayanak notları', messages });
  // Journal and parameters are read with safeParse, so stored JSON of another shape doesn't stop
  // the report here: without a journal that fits, journalReportSections gets undefined, and
  // parameters that don't fit leave an empty table.
  return {
    code,
    title,
    subtitle: `${label} · ${row.title}`,
    fileLabel: payrollPeriodText(row.period),
    scope: [
      { label: 'Şirket', value: company?.name ?? 'Şirketten bağımsız' },
      { label: 'Dönem', value: payrollPeriodText(row.period) },
    ],
    sections: [
      summary,
      ...sections,
      ...notes,
      ...journalReportSections(
        z.object(withJournal).safeParse(stored).data?.journal,
        readJournalSelections(ctx, row.companyId),
      ),
      parameterTable(usedParametersSchema.safeParse(parseJson(row.parametersJson)).data ?? []),
    ],
    footnotes: [BORDRO_DISCLAIMER],
    disclaimer: `${REPORT_DISCLAIMER} ${BORDRO_DISCLAIMER}`,
    orientation: 'otomatik',
  };
}

/**
 * One item shared by the payroll reports; ekBulgular adds it when the chosen record is marked
 * unverified.
 */
const UNVERIFIED_ITEM = maddeOlustur(
  'orta',
  'Bu hesap onaylanmamış (doğrulanmalı) yasal parametreyle üretildi; sonuç ön değerlendirmedir.',
  {
    hedef: hedef('/uyum/yasal-parametreler', { referans: 'Parametreler' }),
    zorunlu: true,
  },
);

/**
 * For each entry of PAYROLL_REPORTS, the report and its summary are registered under the same
 * code. An entry without a kind passes undefined to choicesOf and leads to the payroll centre
 * instead of the page of one calculator.
 */
export function offerPayrollReports(): void {
  // Registered once, before the loop, since it concerns the table that the reports share. null
  // means that there is nothing to tell about the record.
  judgeSettled(payrollCalculations, ({ db }, row) => outdatedCalculations(db, [row]).get(row.id) ?? null);
  for (const report of PAYROLL_REPORTS) {
    const { code, title, kind } = report;
    offerReports({
      code,
      title,
      moduleId: 'uyum',
      description:
        'Kayıtlı hesabın sonucu, adımları, önerilen muhasebe kaydı ve kullandığı yasal parametreler.',
      permission: 'read',
      params: [
        {
          key: 'hesap',
          label: 'Kayıtlı bordro hesabı',
          type: 'metin',
          required: true,
          hint: 'Bordro ve SGK Merkezi’nde kaydettiğiniz hesaplardan biri.',
        },
      ],
      choices: { hesap: choicesOf(payrollCalculations, payrollCalculations.title, kind) },
      // The entry is bound here, because the builder needs its kind to check the chosen record.
      build: (params, ctx) => buildPayrollDocument(params, ctx, report),
    });
    registerBelgeOzeti({
      kod: code,
      konu: title,
      rota: kind ? PATH_OF_KIND[kind] : PAYROLL_CENTER_PATH,
      dayanak: ['Bordro hesabı ve kullanılan yasal parametre sürümleri'],
      dar: true,
      uyari:
        'Bordro hesapları bilgilendirme amaçlıdır; bordro ve SGK bildirimi için son kontrol mali müşavirdedir.',
      // The callback gets only params and ctx, so it loads the record again and thereby repeats
      // the access check of the build.
      ekBulgular: ({ params, ctx }) =>
        requireCalculation(ctx, textParam(params, 'hesap')).unverified ? [UNVERIFIED_ITEM] : [],
    });
  }
}
