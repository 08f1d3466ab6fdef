import type { ProcedureContract } from '#shared/contracts/define.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { defined } from '#shared/money/defined.ts';
import type { Db } from '../../db/connection.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { targetCompanyIds } from '../../router/call-targets.ts';
import type { HandlerContext } from '../../router/context.ts';

const BASIS =
  'Kapalı şirketin kayıtları korunur: yeni kayıt girilmez, kayıtlar değiştirilmez; raporlar ve analizler okunur.';
const VALID_FROM = '2026-10-18';

/** The company service itself must stay able to open, archive or remove a closed company. */
export const CLOSED_COMPANY_EXEMPT_NAMESPACES = defined<readonly string[]>(['companies'], BASIS, VALID_FROM);

/** Its handler knows what may still be put away, and refuses the rest by `assertCompanyNotClosed`. */
const JUDGED_BY_HANDLER: readonly string[] = ['ofis.durumDegistir', 'tasks.setStatus'];

/** What a client owed and paid is the accounting office's own money: he may pay it after his company has closed. */
const OF_THE_OFFICE: readonly string[] = ['ofis.ucretKaydet', 'ofis.tahsilatKaydet'];

/** What a company dealt with its group until it closed is taken out of that year's sums months later. */
const OF_THE_GROUP: readonly string[] = ['konsolidasyon.eliminasyonKaydet', 'konsolidasyon.eliminasyonDurum'];

/** Entering and changing records; what reads or exports them stays open. */
export const CLOSED_COMPANY_BLOCKED_PERMISSIONS = defined<readonly ProcedureContract['permission'][]>(
  ['create', 'edit', 'delete', 'import', 'approvePayment'],
  BASIS,
  VALID_FROM,
);

/** Keeps the records of a closed company as they are, whichever service would change them. */
export function closedCompanyGuard(contract: ProcedureContract, input: unknown, ctx: HandlerContext): void {
  const [namespace = ''] = contract.name.split('.');
  if (CLOSED_COMPANY_EXEMPT_NAMESPACES.value.includes(namespace)) return;
  if ([...JUDGED_BY_HANDLER, ...OF_THE_OFFICE, ...OF_THE_GROUP].includes(contract.name)) return;
  if (!CLOSED_COMPANY_BLOCKED_PERMISSIONS.value.includes(contract.permission)) return;
  for (const companyId of targetCompanyIds(contract, input, ctx.db))
    assertCompanyNotClosed(ctx.db, companyId);
}

/** Also for a handler whose record's company the call doesn't name. */
export function assertCompanyNotClosed(db: Db, companyId: string): void {
  const company = getCompany(db, companyId);
  if (company?.status === 'kapali')
    throw new ZvError(
      'DOGRULAMA',
      `${company.name} kapalı olduğu için yeni kayıt girilemez ve kayıtlar değiştirilemez; raporlar ve analizler okunabilir. Kayıt girmek için şirketi Veri > Şirketler ekranından yeniden etkinleştirin.`,
      { companyId, companyStatus: company.status },
    );
}
