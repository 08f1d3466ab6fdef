import { and, eq } from 'drizzle-orm';
import type { Db } from '../connection.ts';
import { uploadedFiles } from '../schema/index.ts';
import { inList, sameOrEmpty } from './conditions.ts';

export type UploadedFileRow = typeof uploadedFiles.$inferSelect;

/** The file of that content that is kept for the purpose and company; null stands for files of no company. */
export const findUploadedFileBySha = (
  db: Db,
  purpose: string,
  sha256: string,
  companyId: string | null,
): UploadedFileRow | undefined =>
  db
    .select()
    .from(uploadedFiles)
    .where(
      and(
        eq(uploadedFiles.sha256, sha256),
        eq(uploadedFiles.purpose, purpose),
        sameOrEmpty(uploadedFiles.companyId, companyId),
      ),
    )
    .get();

export const getUploadedFile = (db: Db, id: string): UploadedFileRow | undefined =>
  db.select().from(uploadedFiles).where(eq(uploadedFiles.id, id)).get();

/** All rows that share these stored files. */
export const listUploadedFilesByKey = (db: Db, storageKeys: readonly string[]): UploadedFileRow[] =>
  db.select().from(uploadedFiles).where(inList(uploadedFiles.storageKey, storageKeys)).all();
