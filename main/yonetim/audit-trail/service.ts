/*
 * Answers the list, single entry and filter choices of the audit trail, and offers its reports to
 * the report registry. Registration binds three handlers to their contracts. The list hands its
 * narrowing to the store as one query, while a single entry is loaded first and then passes one
 * access check after another, because its company and subject are known only from the row. Both
 * shape their rows through the same view function.
 */
import { getTableName } from 'drizzle-orm';
import type { InputOf } from '#shared/contracts/define.ts';
import { denetimFacets, denetimGet, denetimList } from '#shared/contracts/yonetim/audit-trail.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { AuditRow } from '../../db/audit/chain.ts';
import * as musteri from '../../db/schema/tables/musteri/index.ts';
import { auditFacets, getAuditEntry, isForeignReport, listAuditEntries } from '../../db/stores/audit-log.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { companyIdsEvenArchived, type HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { customerAccessOf } from '../../users/customer-access.ts';
import { auditActionLabel, auditRowLabel } from './action-label.ts';
import { AUDIT_TRAIL_REPORTS } from './reports.ts';
import { wholeDays } from './whole-days.ts';

/**
 * Reports and their summaries come from the same array, so a report added there gets both.
 */
export function registerDenetimService(router: Router): void {
  offerReports(...AUDIT_TRAIL_REPORTS);
  for (const { code, title } of AUDIT_TRAIL_REPORTS)
    registerBelgeOzeti({
      kod: code,
      konu: title,
      rota: '/yonetim/denetim-izi',
      dar: true,
      dayanak: ['Denetim izi kayıtları'],
    });
  router.handle(denetimList, list);
  router.handle(denetimGet, get);
  router.handle(denetimFacets, (_input, ctx) => facets(ctx));
}

/** What they hold is confidential. */
const customerTables: readonly string[] = Object.values(musteri).map((table) => getTableName(table));
/**
 * Either sign is enough: musteri.entrySave counts by its prefix even without a table, and a row of
 * a customer table counts whatever its action.
 */
const tellsOfCustomers = ({ action, entityTable }: AuditRow) =>
  action.startsWith('musteri.') || customerTables.includes(entityTable ?? '');

const toView = (row: AuditRow) => ({
  ...row,
  actionLabel: auditRowLabel(row),
  actionSentence: auditActionLabel(row.action),
  hasBefore: row.beforeJson !== null,
  hasAfter: row.afterJson !== null,
});

function list(
  { from, to, limit, offset, ...equal }: InputOf<typeof denetimList>,
  { db, scope, requireUser }: HandlerContext,
) {
  // Empty form fields arrive as falsy values and would otherwise be compared literally. limit and
  // offset are taken out beforehand, since an offset of 0 must survive.
  const given = Object.fromEntries(Object.entries(equal).filter(([, value]) => value));
  // The days, scope and viewer are spread after the caller's filters, so no filter field can
  // replace them.
  const { rows, total } = listAuditEntries(db, {
    ...given,
    ...wholeDays(from, to),
    companyScope: companyIdsEvenArchived({ scope }),
    viewerId: requireUser().id,
    limit,
    offset,
  });
  return { rows: rows.map(toView), total };
}

function get({ id }: InputOf<typeof denetimGet>, ctx: HandlerContext) {
  const row = getAuditEntry(ctx.db, id);
  if (!row) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Denetim izi kaydı'));
  // An entry without a company skips this check and stays readable across companies.
  if (row.companyId) ctx.assertCompanyAccess(row.companyId);
  // Readers whose scope covers all companies are exempt from this check.
  if (!ctx.scope.all && isForeignReport(row, ctx.requireUser().id))
    throw new ZvError('YETKI_YOK', 'Bu denetim izi kaydına erişim yetkiniz yok.');
  const { allowed, reason } = customerAccessOf({ db: ctx.db, user: ctx.requireUser() });
  // The customer check applies even to a reader of all companies, and it comes after loading
  // because it needs the row's action and table.
  if (!allowed && tellsOfCustomers(row)) throw new ZvError('YETKI_YOK', reason);
  const { beforeJson, afterJson } = row;
  return {
    ...toView(row),
    before: beforeJson === null ? null : parseJson(beforeJson),
    after: afterJson === null ? null : parseJson(afterJson),
  };
}

function facets({ db }: HandlerContext) {
  const found = auditFacets(db);
  const labels = found.actions.map((action) => [action, auditActionLabel(action)]);
  return { ...found, actionLabels: Object.fromEntries(labels) };
}
