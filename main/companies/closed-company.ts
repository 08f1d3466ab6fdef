import type { Permission } from '#shared/access/permissions.ts';
import type { ProcedureContract } from '#shared/contracts/define.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { getCompany } from '../db/stores/companies.ts';
import { targetCompanyIds } from '../router/call-targets.ts';
import type { HandlerContext } from '../router/context.ts';

/** The company service itself must stay able to open, archive or remove a closed company. */
const CLOSED_COMPANY_EXEMPT_NAMESPACES: readonly string[] = ['companies'];

/** Entering and changing records; what reads or exports them stays open. */
const CLOSED_COMPANY_BLOCKED_PERMISSIONS: readonly (Permission | 'public')[] = [
  'create',
  'edit',
  'delete',
  'import',
  'approvePayment',
];

/** Keeps the records of a closed company as they are, whichever service would change them. */
export function closedCompanyGuard(contract: ProcedureContract, input: unknown, ctx: HandlerContext): void {
  const [namespace = ''] = contract.name.split('.');
  if (CLOSED_COMPANY_EXEMPT_NAMESPACES.includes(namespace)) return;
  if (!CLOSED_COMPANY_BLOCKED_PERMISSIONS.includes(contract.permission)) return;
  for (const companyId of targetCompanyIds(contract, input, ctx.db)) {
    const company = getCompany(ctx.db, companyId);
    if (company?.status === 'kapali')
      throw new ZvError(
        'DOGRULAMA',
        `${company.name} kapalı olduğu için yeni kayıt girilemez ve kayıtlar değiştirilemez; raporlar ve analizler okunabilir. Kayıt girmek için şirketi Veri > Şirketler ekranından yeniden etkinleştirin.`,
        { companyId, companyStatus: company.status },
      );
  }
}
