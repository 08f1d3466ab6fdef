import { and, asc, eq, not } from 'drizzle-orm';
import type { Db } from '../connection.ts';
import { type RepoContext, saveWithHistory } from '../history/save.ts';
import { uploadedFiles } from '../schema/index.ts';
import { findUploadedFileBySha, type UploadedFileRow } from '../stores/uploaded-files.ts';
import { FILE_REFERENCES } from './file-references.ts';
import { isCollected } from './keys.ts';

/** Hands the company's files that others still use over to them; gives the rows that nobody needed any more. */
export function distributeKeptFiles(repo: RepoContext, companyId: string, reason: string): UploadedFileRow[] {
  const kept = repo.db
    .select()
    .from(uploadedFiles)
    .where(and(eq(uploadedFiles.companyId, companyId), not(isCollected(uploadedFiles))))
    .orderBy(asc(uploadedFiles.id))
    .all();
  return kept.filter((file) => !handOver(repo, file, companyId, reason));
}

/** The first company that has no file of that content gets the row, every other one a row of its own. */
function handOver(repo: RepoContext, file: UploadedFileRow, companyId: string, reason: string): boolean {
  const { db } = repo;
  let handedOver = false;
  for (const owner of otherOwners(db, file.id, companyId)) {
    let target = findUploadedFileBySha(db, file.purpose, file.sha256, owner);
    if (!target && !handedOver) {
      const { id, version } = file;
      saveWithHistory(uploadedFiles, { id, version, companyId: owner, periodId: null }, repo, reason, {
        historyExtra: { devredildi: true, eskiSirket: companyId },
      });
      handedOver = true;
      continue;
    }
    target ??= copyFor(repo, file, owner, reason);
    pointTo(db, file.id, target.id, owner);
  }
  if (!handedOver) db.delete(uploadedFiles).where(eq(uploadedFiles.id, file.id)).run();
  return handedOver;
}

/** The stored file is the same: it stays as long as any row names it. */
function copyFor(repo: RepoContext, file: UploadedFileRow, owner: string, reason: string): UploadedFileRow {
  const { id, version: _, ...values } = file;
  return saveWithHistory(uploadedFiles, { ...values, companyId: owner, periodId: null }, repo, reason, {
    historyExtra: { ayrilanKayit: id, eskiSirket: file.companyId },
  });
}

function otherOwners(db: Db, fileId: string, companyId: string): string[] {
  const owners = FILE_REFERENCES.flatMap(({ table, column, company }) =>
    db.statements
      .prepare(`SELECT DISTINCT ${company} AS owner FROM "${table}" WHERE "${column}" = ?`)
      .all(fileId),
  );
  const ids = new Set(owners.flatMap(({ owner }) => (typeof owner === 'string' ? owner : [])));
  ids.delete(companyId);
  return [...ids].sort();
}

function pointTo(db: Db, fileId: string, targetId: string, owner: string): void {
  for (const { table, column, company } of FILE_REFERENCES)
    db.statements
      .prepare(`UPDATE "${table}" SET "${column}" = ? WHERE "${column}" = ? AND ${company} = ?`)
      .run(targetId, fileId, owner);
}
