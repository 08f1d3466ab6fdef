/*
 * Guards the payroll records that handlers read or write: a row is looked up by its id, has to
 * exist, and has to belong to a company that the caller may reach. `own` makes both checks, and
 * the workplace and employee lookups pass their rows through it. `inUse` adds the stricter demand
 * for an active company, so a writer wraps an owned row in it, while a reader does with the owned
 * row alone.
 */
import { eligibilityDefinition } from '#shared/bordro/uygunluk/catalog.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { findById } from '../../db/history/save.ts';
import { sgkEmployees, sgkWorkplaces } from '../../db/schema/index.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';

/** A record of one of the caller's companies, in whatever status. */
export function own<Row extends { companyId: string }>(
  ctx: HandlerContext,
  row: Row | undefined,
  subject: string,
): Row {
  // The missing row is refused first, because the company to check is known only from the row
  // itself.
  if (!row) throw new ZvError('BULUNAMADI', bulunamadiIletisi(subject));
  ctx.assertCompanyAccess(row.companyId);
  return row;
}

export const ownWorkplace = (ctx: HandlerContext, id: string) =>
  own(ctx, findById(ctx, sgkWorkplaces, id), 'İşyeri kaydı');
export const ownEmployee = (ctx: HandlerContext, id: string) =>
  own(ctx, findById(ctx, sgkEmployees, id), 'Çalışan kaydı');

/** For what is written beneath a record: an archived company takes nothing. */
export function inUse<Row extends { companyId: string }>(ctx: HandlerContext, row: Row): Row {
  // The record's own status isn't looked at here: an archived workplace of an active company
  // passes.
  requireActiveCompany(ctx, row.companyId);
  return row;
}

export function requireIncentiveKey(key: string, field: string): void {
  if (!eligibilityDefinition(key))
    throw fieldError(field, 'Bu teşvik katalogda yok; listeden bir teşvik seçin.');
}
