// What a bank record may refer to.
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi } from '#shared/errors/zv-error.ts';
import { findById } from '../../db/history/save.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveBank } from '../../router/guards.ts';
import { assigneeProblem } from '../../users/colleagues.ts';
import type { CompanyTable } from './writer.ts';

const CHOOSE_AGAIN = 'Listeden geçerli bir kayıt seçin.';

type Optional<Field extends string> = { [Key in Field]?: string | null | undefined };

/** A record whose bank was closed later can still be edited, as long as it keeps that bank. */
export function assertBank(
  ctx: HandlerContext,
  { bankId }: Optional<'bankId'>,
  stored?: Optional<'bankId'>,
): undefined {
  if (bankId && bankId !== stored?.bankId) requireActiveBank(ctx, bankId);
}

export function assertOwner(
  ctx: HandlerContext,
  { ownerUserId, companyId }: Optional<'ownerUserId'> & { companyId: string },
  stored?: Optional<'ownerUserId'>,
): void {
  const problem = assigneeProblem(ctx.db, ownerUserId, { companyId, kept: stored?.ownerUserId });
  if (problem) throw fieldError('ownerUserId', problem);
}

/** References stay within one company. */
export function assertLink<Field extends string>(
  ctx: HandlerContext,
  values: Optional<NoInfer<Field>> & { companyId: string },
  field: Field,
  table: CompanyTable,
  subject: string,
): void {
  const id = values[field];
  if (id && findById(ctx, table, id)?.companyId !== values.companyId)
    throw fieldError(field, bulunamadiIletisi(subject, CHOOSE_AGAIN));
}
