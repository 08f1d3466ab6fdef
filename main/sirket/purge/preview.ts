/*
 * Builds what the user sees before a company is deleted for good: the counts, the reasons that
 * forbid it and the warnings that don't. One summary of the company's data feeds all of these, so
 * the numbers in a preview agree with each other. Blockers are computed apart from the rest
 * because the deletion asks for them again with a newer summary. The fingerprint and version given
 * out here are what the user's order must bring back.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  ALL_COMPANIES_REQUIRED,
  type companiesVeriliSilOnizleme,
  type PurgePreview,
} from '#shared/contracts/sirket/company-purge.ts';
import { groupPurgeCounts } from '#shared/sirket/companies/purge-groups.ts';
import { companyTableLabel } from '#shared/sirket/companies/table-labels.ts';
import { formatInteger } from '#shared/text/display.ts';
import { companyPurgePlan } from '../../db/purge/plan.ts';
import { type PurgeSummary, summarizeCompanyPurge } from '../../db/purge/summary.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { companyActivityBlockers } from '../../router/company-activity.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { requireCompany } from '../companies/company.ts';

/** Counts what goes with each company, once for each id. */
export function previewPurge(
  { ids }: InputOf<typeof companiesVeriliSilOnizleme>,
  ctx: HandlerContext,
  router: Router,
): PurgePreview[] {
  // The set keeps the order of first appearance, so ids [a, b, a] give two previews, a then b.
  // Access is checked before the company is read, and one id out of reach fails the whole call.
  return [...new Set(ids)].map((id) => {
    ctx.assertCompanyAccess(id);
    return previewOf(ctx, router, requireCompany(ctx.db, id));
  });
}

/**
 * Does not check access itself; callers that take an id from outside must do so or rely on the
 * blockers.
 */
export function previewOf(ctx: HandlerContext, router: Router, company: CompanyRow): PurgePreview {
  const summary = summarizeCompanyPurge(ctx.db, company.id);
  const { id, code, name, status, version } = company;
  const { totalRows, fingerprint, storedFiles, sourceCopies, reportFiles } = summary;
  const blockers = blockersOf(ctx, router, company, summary);
  // Copies are either 'yerel' or counted as lying on another instance: of three copies with one
  // 'yerel', localCopies is 1 and instanceCopies is 2.
  const localCopies = sourceCopies.filter(({ mode }) => mode === 'yerel').length;
  return {
    id,
    code,
    name,
    status,
    version,
    eligible: !blockers.length,
    blockers,
    warnings: warningsOf(summary),
    groups: groupPurgeCounts(summary.tables),
    totalRecords: totalRows,
    fingerprint,
    disk: {
      storedFiles: storedFiles.length,
      localCopies,
      instanceCopies: sourceCopies.length - localCopies,
      reportFiles: reportFiles.length,
    },
  };
}

/** Why the company can't be deleted now. */
export function blockersOf(
  { scope, nowDate }: HandlerContext,
  router: Router,
  { id, code, status }: CompanyRow,
  { activeRows }: PurgeSummary,
): string[] {
  // An empty list means that the company may be deleted. Reasons are collected rather than thrown
  // one by one, so the user learns of all of them at once.
  const blockers = scope.all ? [] : [ALL_COMPANIES_REQUIRED];
  if (status !== 'arsiv')
    blockers.push(
      `${code} arşivde değil. Verileriyle birlikte silmek için önce şirketi arşive alın; arşiv geri alınabilir, kalıcı silme alınamaz.`,
    );
  for (const { table, count } of activeRows)
    blockers.push(
      `${companyTableLabel(table)} tablosunda süren ${formatInteger(count)} iş var; bitmesini bekleyip yeniden deneyin.`,
    );
  // Running work that leaves no trace in activeRows is reported by the router's activity check,
  // which gets the current time in milliseconds.
  return [...blockers, ...companyActivityBlockers(router, id, nowDate.getTime())];
}

const TRAIL_STAYS =
  'Denetim izi bir zincirdir ve silinmez: bu şirkette yapılan işlemler, içlerinde geçen adlarla birlikte orada kalır. Kayıtların sürüm geçmişindeki içerik silinir.';

/** What names two companies, such as a debt within the group, belongs to both and goes with either. */
const isSharedTable = (name: string) =>
  companyPurgePlan().seeds.filter(({ table }) => table === name).length > 1;

/** What the user should know before he goes on. */
function warningsOf({
  tables,
  closedPeriods,
  closedMonths,
  sourceCopies,
  reportFiles,
}: PurgeSummary): string[] {
  // A table named by more than one seed of the purge plan counts as shared, with all its counted
  // rows. If such a table has 1 row and another table has 5, shared is 1.
  const shared = tables.reduce((total, { table, count }) => total + (isSharedTable(table) ? count : 0), 0);
  const foreignCopies = sourceCopies.filter(({ mode }) => mode !== 'yerel').length;
  const warnings: readonly (readonly [count: number, text: string])[] = [
    [
      shared,
      `Grubun başka şirketleriyle ortak ${formatInteger(shared)} kayıt (grup içi borç, alacak ve elemeler) o şirketlerin ekranlarından da silinecek.`,
    ],
    [
      closedPeriods,
      `Şirketin ${formatInteger(closedPeriods)} kapalı (kesinleşmiş) mali dönemi var; bu dönemlerin kayıtları da silinecek.`,
    ],
    [
      closedMonths,
      `Şirketin ${formatInteger(closedMonths)} kapatılmış ayı (ay kapanışı) var; kapanış kayıtları ve o ayların verileri de silinecek.`,
    ],
    [
      foreignCopies,
      `${formatInteger(foreignCopies)} kaynak program kopyası programın SQL Server örneğinde duruyor; yönetici kimliği gerektirdiği için program bunları silemez, silmeden sonra listelenir.`,
    ],
    [
      reportFiles.length,
      `Kaydettiğiniz ${formatInteger(reportFiles.length)} rapor dosyası bilgisayarınızdaki klasörlerde kalır; program bu dosyaları silmez.`,
    ],
  ];
  // A warning whose count is 0 is dropped, while the note on the audit trail is always added last.
  // With one shared record and zeros elsewhere the user gets two warnings.
  return [...warnings.filter(([count]) => count).map(([, text]) => text), TRAIL_STAYS];
}
