// What of a company's records is counted by whom, over the tables of all incentives.
import { and, eq, notInArray, sql } from 'drizzle-orm';
import { EXCLUDED_DECISIONS } from '#shared/tesvik/destek/support-records.ts';
import type { Db } from '../../connection.ts';
import {
  destekAllocations,
  destekPrograms,
  destekProjects,
  destekSupports,
  tkdClaimLines,
  tkdClaims,
  tkdFiles,
} from '../../schema/index.ts';
import { inList, ofCompanies } from '../conditions.ts';

/** What is asked for some expenses at TÜBİTAK, line by line. */
export const listExpenseClaims = (db: Db, expenseIds: readonly string[]) =>
  db
    .select({
      expenseId: sql<string>`${tkdClaimLines.expenseId}`,
      fileId: tkdFiles.id,
      supportId: tkdFiles.supportId,
      stage: tkdFiles.stage,
      claimStatus: tkdClaims.claimStatus,
      amountMinor: tkdClaimLines.amountMinor,
      rejectedMinor: tkdClaimLines.rejectedMinor,
      reviewOutcome: tkdClaimLines.reviewOutcome,
      projectCode: destekProjects.code,
      programCode: destekPrograms.code,
    })
    .from(tkdClaimLines)
    .innerJoin(tkdClaims, and(eq(tkdClaims.id, tkdClaimLines.claimId), eq(tkdClaims.status, 'aktif')))
    .innerJoin(tkdFiles, and(eq(tkdFiles.id, tkdClaims.fileId), eq(tkdFiles.status, 'aktif')))
    .innerJoin(destekProjects, eq(destekProjects.id, tkdFiles.projectId))
    .leftJoin(destekPrograms, eq(destekPrograms.id, tkdFiles.programId))
    .where(and(inList(tkdClaimLines.expenseId, expenseIds), eq(tkdClaimLines.status, 'aktif')))
    .all();

/** What supports take of some expenses, but for those that were refused or taken back. */
export const listExpenseAllocations = (db: Db, expenseIds: readonly string[]) =>
  db
    .select({
      expenseId: destekAllocations.sourceId,
      supportId: destekSupports.id,
      title: destekSupports.title,
      programCode: destekPrograms.code,
      resolvedMinor: destekAllocations.resolvedMinor,
    })
    .from(destekAllocations)
    .innerJoin(destekSupports, eq(destekSupports.id, destekAllocations.supportId))
    .leftJoin(destekPrograms, eq(destekPrograms.id, destekSupports.programId))
    .where(
      and(
        inList(destekAllocations.sourceId, expenseIds),
        eq(destekAllocations.status, 'aktif'),
        eq(destekSupports.status, 'aktif'),
        notInArray(destekSupports.decision, [...EXCLUDED_DECISIONS]),
      ),
    )
    .all();

/** Expenses of which a support takes a share, while they are claimed at an institution, too. */
export const listClaimedSourceIds = (db: Db, companyIds?: readonly string[] | null): string[] =>
  db
    .selectDistinct({ id: destekAllocations.sourceId })
    .from(destekAllocations)
    .innerJoin(
      tkdClaimLines,
      and(eq(tkdClaimLines.expenseId, destekAllocations.sourceId), eq(tkdClaimLines.status, 'aktif')),
    )
    .where(and(ofCompanies(destekAllocations.companyId, companyIds), eq(destekAllocations.status, 'aktif')))
    .all()
    .map(({ id }) => id);
