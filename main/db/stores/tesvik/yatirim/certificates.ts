/*
 * Reads investment certificates, as a filtered list or by number. The search by number loads all
 * certificates of the company that are not archived and compares them in JavaScript, because
 * identityKey is no SQL function; both numbers must pass through it, or different spellings would
 * not meet.
 */
import { and, eq, ne } from 'drizzle-orm';
import { identityKey } from '#shared/text/folding.ts';
import type { Db } from '../../../connection.ts';
import { incentiveCertificates } from '../../../schema/index.ts';
import { newestFirst } from '../../conditions.ts';
import { filterOf, type IncentiveFilter } from './filter.ts';

export type IncentiveCertificateRow = typeof incentiveCertificates.$inferSelect;

/**
 * certificateIds is barred, since filterOf applies it to a certificateId column, which belongs to
 * records under a certificate. Without statuses, archived ones come too.
 */
export const listIncentiveCertificates = (
  db: Db,
  filter: Omit<IncentiveFilter<IncentiveCertificateRow['status']>, 'certificateIds'> = {},
): IncentiveCertificateRow[] =>
  db
    .select()
    .from(incentiveCertificates)
    .where(filterOf(filter, incentiveCertificates))
    .orderBy(...newestFirst(incentiveCertificates))
    .all();

/** Another certificate of the company with that number, however it is spelt; an archived one leaves its number free. */
export const findActiveCertificateByNo = (
  db: Db,
  companyId: string,
  certificateNo: string,
  exceptId?: string,
): IncentiveCertificateRow | undefined =>
  db
    .select()
    .from(incentiveCertificates)
    .where(
      and(
        eq(incentiveCertificates.companyId, companyId),
        ne(incentiveCertificates.status, 'arsiv'),
        exceptId === undefined ? undefined : ne(incentiveCertificates.id, exceptId),
      ),
    )
    .all()
    .find((other) => identityKey(other.certificateNo) === identityKey(certificateNo));
