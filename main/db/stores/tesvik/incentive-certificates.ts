/*
 * Reads incentive certificates, either one by its id or those of a company that are active or
 * completed, so that a certificate in any other status is left out of the list.
 */
import { and, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { findById } from '../../history/save.ts';
import { incentiveCertificates } from '../../schema/index.ts';
import { inList, newestFirst } from '../conditions.ts';

export type IncentiveCertificateRow = typeof incentiveCertificates.$inferSelect;

/**
 * Passes on neither company nor status, so a caller that depends on them has to check the row
 * itself.
 */
export const getIncentiveCertificate = (db: Db, id: string): IncentiveCertificateRow | undefined =>
  findById({ db }, incentiveCertificates, id);

/** Those whose contribution may be used: a completed investment keeps its right. */
export const listUsableCertificates = (db: Db, companyId: string): IncentiveCertificateRow[] =>
  db
    .select()
    .from(incentiveCertificates)
    .where(
      and(
        eq(incentiveCertificates.companyId, companyId),
        inList(incentiveCertificates.status, ['aktif', 'tamamlandi']),
      ),
    )
    .orderBy(...newestFirst(incentiveCertificates))
    .all();
