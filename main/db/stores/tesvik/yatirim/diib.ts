/*
 * Reads the certificates of the diib table, as a filtered list or by number. As with investment
 * certificates, the number is compared in JavaScript through identityKey, after a query has
 * narrowed the rows to the company's certificates that are not archived.
 */
import { and, eq, ne } from 'drizzle-orm';
import { identityKey } from '#shared/text/folding.ts';
import type { Db } from '../../../connection.ts';
import { diibCertificates } from '../../../schema/index.ts';
import { newestFirst } from '../../conditions.ts';
import { filterOf, type IncentiveFilter } from './filter.ts';

export type DiibRow = typeof diibCertificates.$inferSelect;

/**
 * Takes no certificateIds, as these rows are certificates themselves. An empty filter returns
 * every company's rows in every status, archived ones included.
 */
export const listDiibCertificates = (
  db: Db,
  filter: Omit<IncentiveFilter<DiibRow['status']>, 'certificateIds'> = {},
): DiibRow[] =>
  db
    .select()
    .from(diibCertificates)
    .where(filterOf(filter, diibCertificates))
    .orderBy(...newestFirst(diibCertificates))
    .all();

/** Another permit of the company with that number, however it is spelt; an archived one leaves its number free. */
export const findActiveDiibByNo = (
  db: Db,
  companyId: string,
  certificateNo: string,
  exceptId?: string,
): DiibRow | undefined =>
  db
    .select()
    .from(diibCertificates)
    .where(
      and(
        eq(diibCertificates.companyId, companyId),
        ne(diibCertificates.status, 'arsiv'),
        exceptId === undefined ? undefined : ne(diibCertificates.id, exceptId),
      ),
    )
    .all()
    .find((other) => identityKey(other.certificateNo) === identityKey(certificateNo));
