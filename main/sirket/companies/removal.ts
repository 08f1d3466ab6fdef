/*
 * Deletes a company that holds nothing any more and records what went with it. The single deletion
 * first asks for the company's deletability, then hands over to the removal proper, which can also
 * be called by itself and doesn't ask again. The user's scope is refreshed last, once the company
 * is gone.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { companiesSil } from '#shared/contracts/sirket/archiving.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { COMPANY_STATUS_LABELS } from '#shared/sirket/companies/company-types.ts';
import { deleteEmptyCompany, type RemovedCompany } from '../../db/stores/removal.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { refreshCompanyScope } from '../../security/session-user.ts';
import { requireCompany } from './company.ts';
import { deletabilitiesOf } from './deletability.ts';

export function deleteCompany(
  { id, version, reason }: InputOf<typeof companiesSil>,
  ctx: HandlerContext,
): { id: string; code: string; name: string } {
  const company = requireCompany(ctx.db, id);
  const deletability = deletabilitiesOf(ctx.db, [id]).get(id);
  // A missing judgement refuses too, with the general message.
  if (!deletability?.deletable)
    throw new ZvError('DOGRULAMA', deletability?.reason ?? 'Şirkette kayıt var; kalıcı silinemez.', {
      periodCount: deletability?.periodCount,
      recordCount: deletability?.recordCount,
    });
  // The caller's version replaces the one just read, so the deletion is held to the state that the
  // user saw.
  removeCompany(ctx, { ...company, version }, reason);
  refreshCompanyScope(ctx);
  return company;
}

/** Deletes the empty company under the row's version and leaves its trail. */
export function removeCompany(
  ctx: HandlerContext,
  company: CompanyRow,
  reason: string,
  trail: { toplu?: true } = {},
): RemovedCompany {
  const { id, version, status } = company;
  // Must precede the audit entry, which takes its counts from the result; `company` keeps the row
  // as it was before.
  const removed = deleteEmptyCompany(ctx.repo, id, version, reason);
  auditRecord(ctx, {
    action: 'companies.sil',
    table: 'companies',
    id,
    companyId: id,
    before: company,
    after: {
      silindi: true,
      durum: COMPANY_STATUS_LABELS[status],
      silinenDonem: removed.periodCount,
      silinenAyarlar: removed.settingsKeys,
      erisimdenCikarilanKullanici: removed.scopeUserIds.length,
      ...trail,
    },
    reason,
  });
  return removed;
}
