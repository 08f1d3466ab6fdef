/*
 * Turns the stored result of an import from the former program into a report document and
 * describes it as a report that can be offered. When the report is built, access to the companies
 * is checked first, then a stored result is chosen by the id in the parameter, or the newest one
 * without it, and documentOf lays it out in sections. Nothing is counted anew: the figures are
 * those kept when the import ran.
 */
import type { LegacyImportCounts, StoredLegacyReport } from '#shared/contracts/yedek/aktarim.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { LEGACY_IMPORT_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportColumn, ReportDocument } from '#shared/rapor/document.ts';
import { type ReportParamSpec, textParam } from '#shared/rapor/params.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { storedReports } from './reports.ts';

const IMPORT_PARAM: ReportParamSpec = {
  key: 'aktarim',
  label: 'Aktarım',
  type: 'metin',
  hint: 'Boş bırakılırsa son aktarım alınır.',
};

/**
 * The keys are tied to LegacyImportCounts, so a count renamed there no longer compiles here. The
 * same keys pick the values from both the rows and the totals of the table.
 */
const COUNT_COLUMNS: readonly (ReportColumn & { key: keyof LegacyImportCounts })[] = [
  { key: 'read', label: 'Okunan', type: 'tamsayi' },
  { key: 'created', label: 'Yeni', type: 'tamsayi' },
  { key: 'updated', label: 'Güncellenen', type: 'tamsayi' },
  { key: 'existing', label: 'Zaten var', type: 'tamsayi' },
  { key: 'failed', label: 'Alınamayan', type: 'tamsayi' },
];

const TITLE = 'Eski Veri Aktarımı raporu';

/**
 * The lines are split from the rest because they decide whether the warning section exists: with
 * none, an empty array is spread and no section appears. An import without a user name shows its
 * time alone, since filter drops the null before the separator is put in. A conflict value other
 * than 'atla' reads as updated.
 */
const documentOf = ({ lines, ...report }: StoredLegacyReport): ReportDocument => ({
  code: LEGACY_IMPORT_REPORT_CODE,
  title: TITLE,
  scope: [
    { label: 'Dosya', value: report.fileName },
    { label: 'Yedeğin tarihi', value: formatDateTime(report.sourceCreatedAt) },
    { label: 'Aktarım', value: [formatDateTime(report.at), report.by].filter(Boolean).join(' · ') },
  ],
  sections: [
    {
      type: 'keyValue',
      heading: 'Aktarımın koşulları',
      items: [
        {
          label: 'Daha önce aktarılmış kayıtlar',
          value: report.conflict === 'atla' ? 'Olduğu gibi kaldı' : 'Yedektekiyle güncellendi',
        },
        { label: 'Öncesinde alınan güvenlik kopyası', value: report.safetyCopy },
      ],
    },
    {
      type: 'table',
      heading: 'Kayıt türlerine göre sonuç',
      columns: [{ key: 'label', label: 'Kayıt türü', weight: 2 }, ...COUNT_COLUMNS],
      rows: report.tables,
      totals: { ...report.totals },
      totalsLabel: 'Toplam',
    },
    ...(lines.length
      ? [
          {
            type: 'warning' as const,
            level: 'uyari' as const,
            title: 'Aktarılmayan kayıtlar',
            messages: lines.map(
              ({ label, rows, message }) => `${label}, ${formatInteger(rows)} kayıt: ${message}`,
            ),
          },
        ]
      : []),
    {
      type: 'table',
      heading: 'Eşleştirmeler',
      columns: [
        { key: 'label', label: 'Tür', weight: 0.5 },
        { key: 'from', label: 'Eski programda', weight: 2 },
        { key: 'to', label: 'Bu programda', weight: 2 },
      ],
      rows: report.mappings,
    },
  ],
});

/**
 * Besides returning the definition, each call registers the document summary under the same code.
 * registerAktarimService calls it once, while the handlers are set up.
 */
export function legacyImportReportDefinition(): ReportDefinition {
  registerBelgeOzeti({
    kod: LEGACY_IMPORT_REPORT_CODE,
    konu: 'Eski veri aktarımı',
    rota: '/yonetim/eski-veri-aktarimi',
    dayanak: ['Eski programın yedeği ve aktarımın kayıtlı sonucu'],
  });
  return {
    code: LEGACY_IMPORT_REPORT_CODE,
    moduleId: 'yonetim',
    title: TITLE,
    description:
      'Eski programın yedeğinden ne kadar kaydın aktarıldığı, hangilerinin neden alınamadığı ve neyin nereye gittiği.',
    permission: 'export',
    requires: ['manageUsers'],
    params: [IMPORT_PARAM],
    // Access is checked company by company, archived ones included, before a report is even looked
    // for.
    build(params, ctx) {
      // An import may have touched any company.
      for (const { id } of listCompanies(ctx.db, { includeArchived: true })) ctx.assertCompanyAccess(id);
      const id = textParam(params, IMPORT_PARAM.key);
      // The reports come newest first, so without an id the first one matches at once. An id is
      // found only among those that storedReports returns, which are limited in number.
      const report = storedReports(ctx.db).find((stored) => !id || stored.id === id);
      // The message tells an unknown id from the case where no report is stored yet.
      if (!report)
        throw new ZvError(
          'BULUNAMADI',
          id ? bulunamadiIletisi('Aktarım') : 'Henüz eski programdan aktarım yapılmadı.',
        );
      return documentOf(report);
    },
  };
}
