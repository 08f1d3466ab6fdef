import { and, eq, ne } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { ledgerBatches, trialBalances, uploadedFiles } from '../../schema/index.ts';

/** The companies whose books were read from a file of this content, but for what was rejected or archived there. */
export function companiesHolding(db: Db, sha256: string): Set<string> {
  const isSame = eq(uploadedFiles.sha256, sha256);
  const books = db
    .select({ companyId: trialBalances.companyId })
    .from(uploadedFiles)
    .innerJoin(trialBalances, eq(trialBalances.fileId, uploadedFiles.id))
    .where(and(isSame, ne(trialBalances.status, 'reddedildi')))
    .all();
  const ledgers = db
    .select({ companyId: ledgerBatches.companyId })
    .from(uploadedFiles)
    .innerJoin(ledgerBatches, eq(ledgerBatches.fileId, uploadedFiles.id))
    .where(and(isSame, eq(ledgerBatches.status, 'aktif')))
    .all();
  return new Set([...books, ...ledgers].map(({ companyId }) => companyId));
}
