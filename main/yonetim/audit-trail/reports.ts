/*
 * Defines two reports that count audit entries, one by action and record type, the other by user.
 * Both come from one factory, which checks the dates and company access, runs the summary query
 * and lays out a single table with a total. Each definition adds only its names, its leading
 * columns and a function that turns query rows into table rows.
 */
import { tableLabel } from '#shared/data/table-labels.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { AUDIT_ACTIONS_REPORT_CODE, AUDIT_USERS_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportColumn, TableSection } from '#shared/rapor/document.ts';
import { COMPANY_PARAM, type ReportParamSpec, textParam } from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { Db } from '../../db/connection.ts';
import { type AuditFilter, summarizeAuditByAction, summarizeAuditByUser } from '../../db/stores/audit-log.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { companyIdsEvenArchived } from '../../router/context.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { auditActionLabel } from './action-label.ts';
import { wholeDays } from './whole-days.ts';

/**
 * The order matters: build takes the values apart by position as start, end and company.
 */
const PARAMS: readonly ReportParamSpec[] = [
  { key: 'baslangic', label: 'Başlangıç günü', type: 'tarih' },
  { key: 'bitis', label: 'Bitiş günü', type: 'tarih' },
  { ...COMPANY_PARAM, required: false, hint: 'Seçilmezse erişebildiğiniz bütün şirketler alınır.' },
];

const COUNT_COLUMNS: readonly ReportColumn[] = [
  { key: 'total', label: 'Kayıt sayısı', type: 'tamsayi' },
  { key: 'firstAt', label: 'İlk kayıt', type: 'tarihsaat' },
  { key: 'lastAt', label: 'Son kayıt', type: 'tarihsaat' },
];

interface AuditSummary extends Pick<ReportDefinition, 'code' | 'title' | 'description'> {
  /** What the rows are counted by. */
  columns: readonly ReportColumn[];
  /**
   * Each row needs a numeric total, because build sums them; the other keys have to match those of
   * the columns.
   */
  rows(db: Db, filter: AuditFilter): readonly (TableSection['rows'][number] & { total: number })[];
}

const auditReport = ({ columns, rows: rowsOf, ...named }: AuditSummary): ReportDefinition => ({
  ...named,
  moduleId: 'yonetim',
  permission: 'export',
  requires: ['history'],
  params: PARAMS,
  build(params, ctx) {
    const { db, scope } = ctx;
    const [from, to, companyId] = PARAMS.map(({ key }) => textParam(params, key) ?? undefined);
    // The days are compared as text, and only when both are given. Equal days pass, so a report on
    // a single day is possible.
    if (from && to && from > to)
      throw new ZvError('DOGRULAMA', 'Başlangıç günü bitiş gününden sonra olamaz.');
    // Without a chosen company, a user who reaches all is checked against each listed company,
    // archived ones included, and others against the ids of their scope.
    const covered = companyId
      ? [companyId]
      : scope.all
        ? listCompanies(db, { includeArchived: true }).map(({ id }) => id)
        : scope.ids;
    // The saved report is then shown only to those who reach all that it counts.
    for (const id of covered) ctx.assertCompanyAccess(id);
    // The company filter and the scope are passed side by side, so the query knows the user's
    // reach even when no company was chosen.
    const rows = rowsOf(db, {
      ...wholeDays(from, to),
      companyId,
      companyScope: companyIdsEvenArchived({ scope }),
      viewerId: ctx.user.id,
    });
    // An open end of the period is put into words: with only a start day the text ends in "son
    // kayıt". Without rows the total is 0.
    return {
      code: named.code,
      title: named.title,
      scope: [
        {
          label: 'Şirket',
          value: companyId
            ? companyLabel(requireCompany(db, companyId))
            : 'Erişilen bütün şirketler ve şirketsiz kayıtlar',
        },
        {
          label: 'Dönem',
          value: `${from ? formatDate(from) : 'İlk kayıt'} – ${to ? formatDate(to) : 'son kayıt'}`,
        },
      ],
      sections: [
        {
          type: 'table',
          heading: named.title,
          columns: [...columns, ...COUNT_COLUMNS],
          rows,
          totals: { total: rows.reduce((sum, { total }) => sum + total, 0) },
          source: 'Denetim izi kayıtları.',
        },
      ],
    };
  },
});

export const AUDIT_TRAIL_REPORTS: readonly ReportDefinition[] = [
  auditReport({
    code: AUDIT_ACTIONS_REPORT_CODE,
    title: 'Denetim izi: işlem özeti',
    description: 'Hangi işlemin hangi kayıt türünde kaç kez, ilk ve son ne zaman yapıldığı.',
    columns: [
      { key: 'islem', label: 'İşlem' },
      { key: 'tur', label: 'Kayıt türü' },
    ],
    // Rows are grouped by action code before they get a label, so two codes with the same label
    // stay two rows. An entry that names no table keeps its empty value as the record type.
    rows: (db, filter) =>
      summarizeAuditByAction(db, filter).map(({ action, entityTable, ...counted }) => ({
        islem: auditActionLabel(action),
        tur: entityTable && tableLabel(entityTable),
        ...counted,
      })),
  }),
  auditReport({
    code: AUDIT_USERS_REPORT_CODE,
    title: 'Denetim izi: kullanıcı özeti',
    description: 'Hangi kullanıcının kaç kayıt bıraktığı, ilk ve son işleminin zamanı.',
    columns: [{ key: 'kullanici', label: 'Kullanıcı' }],
    // Entries without a username are shown under "sistem".
    rows: (db, filter) =>
      summarizeAuditByUser(db, filter).map(({ username, ...counted }) => ({
        kullanici: username ?? 'sistem',
        ...counted,
      })),
  }),
];
