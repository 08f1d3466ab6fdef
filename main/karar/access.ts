// The decision tools draw on records of other modules, which not every user may read.
import { sectionAccess } from '#shared/access/section-access.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { HandlerContext } from '../router/context.ts';

type Asker = Pick<HandlerContext, 'user'>;

/** Why the user may not read them; loans and collaterals stand in the cash module as well as in that of the banks. */
export function closedRecords({ user }: Asker): Record<'cash' | 'loans', string | null> {
  const cash = sectionAccess(user, 'nakit').reason;
  return { cash, loans: cash && sectionAccess(user, 'banka').reason };
}

export function assertLoansReadable(ctx: Asker): void {
  const { loans } = closedRecords(ctx);
  if (loans) throw new ZvError('YETKI_YOK', loans);
}

/** Why the user may not take amounts from an analysis. */
export const closedAnalyses = ({ user }: Asker): string | null => sectionAccess(user, 'analiz').reason;
