/*
 * Looks up a company's usable certificates with their lives, and tests the ones completed by the
 * end of the month.
 */
import { monthEnd } from '#shared/dates/months.ts';
import { USABLE_CERTIFICATE_STATUSES } from '#shared/vergi/tesvik/certificates.ts';
import type { Db } from '../../db/connection.ts';
import { listIncentiveCertificates } from '../../db/stores/tesvik/yatirim/certificates.ts';
import { livesOf } from './lives.ts';

const LAST_HALF_PAID_REGION = 5;

/** Whether the employer's premium is paid at the rate of decree 9903's regions 1 to 5. */
export function hasNewDecreeOnly(db: Db, companyId: string, period: string): boolean {
  const certificates = listIncentiveCertificates(db, {
    companyIds: [companyId],
    statuses: USABLE_CERTIFICATE_STATUSES,
  });
  const lives = livesOf(db, certificates);
  const completed = certificates.filter(({ id }) => {
    const life = lives.get(id);
    return life?.completed && (life.completedOn ?? '') <= monthEnd(period);
  });
  // The length is checked because every() is true for an empty list. One completed certificate of
  // another regime, of region 6 or without a region makes the answer false.
  return (
    completed.length > 0 &&
    completed.every(({ regime, region }) => regime === '9903' && region && region <= LAST_HALF_PAID_REGION)
  );
}
