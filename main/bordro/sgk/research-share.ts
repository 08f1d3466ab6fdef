import { setImmediate } from 'node:timers/promises';
import { type Steps, withPauses } from '#shared/data/steps.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import type { Db } from '../../db/connection.ts';
import type { HandlerContext } from '../../router/context.ts';
import { provided } from '../../runtime/provided.ts';
import { ownWorkplace } from './access.ts';

/** The part of each employee's earnings of a month that research has earned; nobody of whom no record tells. */
export type ResearchShares = ReadonlyMap<string, Decimal>;

export const researchShares = provided<{
  of(db: Db, companyId: string, period: string): Steps<ResearchShares>;
}>('Ar-Ge personelinin çalışma payları');

/** A centre's month is read in steps, before whatever evaluates it. */
export async function readResearchShares(
  { workplaceId, period }: { workplaceId: string; period?: string | undefined },
  ctx: HandlerContext,
): Promise<ResearchShares> {
  const { companyId } = ownWorkplace(ctx, workplaceId);
  return period
    ? withPauses(researchShares.get().of(ctx.db, companyId, period), setImmediate)
    : new Map<string, Decimal>();
}
