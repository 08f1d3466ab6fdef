import type { Db } from '../../db/connection.ts';
import { provided } from '../../runtime/provided.ts';

/** Whether decree 9903 with its regions 1 to 5 rules all investments that the company has completed by a month. */
export const isOfNewDecree = provided<(db: Db, companyId: string, period: string) => boolean>(
  'Tamamlanan yatırımların Kararı',
);
