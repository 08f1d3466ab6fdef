import type { VcRegime } from '#shared/tesvik/girisim/obligation-values.ts';
import type { Db } from '../../db/connection.ts';
import { listGirisVcObligations } from '../../db/stores/tesvik/girisim/records.ts';

/** Once somebody has recorded the duty, its own screen follows it. */
export const hasRecordedDuty = (db: Db, companyId: string, regime: VcRegime, incomeYear: number): boolean =>
  listGirisVcObligations(db, { companyIds: [companyId], statuses: ['aktif'] }).some(
    (duty) => duty.regime === regime && duty.incomeYear === incomeYear,
  );
