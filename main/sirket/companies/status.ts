import type { Company } from '#shared/contracts/sirket/companies.ts';
import type { CompanyStatus } from '#shared/sirket/companies/company-types.ts';
import { companies } from '../../db/schema/index.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus, type StatusChange } from '../../router/guards.ts';
import { toCompany } from './company.ts';

export function saveStatus(
  ctx: HandlerContext,
  company: CompanyRow,
  change: StatusChange<CompanyStatus>,
): Company {
  const saved = changeStatus(ctx, companies, company, change, ['aktif', 'kapali']);
  auditRecord(ctx, {
    table: 'companies',
    id: company.id,
    companyId: company.id,
    before: { status: company.status },
    after: { status: saved.status },
    reason: change.reason,
  });
  return toCompany(saved);
}
