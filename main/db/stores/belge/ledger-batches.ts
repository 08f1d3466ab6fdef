/*
 * Reads ledger batches together with their file, creator and period, and archives those that came
 * from a journal import. The list and the lookup of a single batch share one joined select and one
 * mapping, so both give the same shape. Archiving works on the plain rows instead and saves each
 * of them through the history.
 */
import { and, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import {
  fiscalPeriods,
  type LedgerKind,
  type LedgerSource,
  ledgerBatches,
  uploadedFiles,
  users,
} from '../../schema/index.ts';
import { newestFirst, notOfArchivedPeriod, ofCompanies, same, unlessArchived } from '../conditions.ts';
import { periodLabel } from '../sirket/period-columns.ts';

export type LedgerBatchRow = typeof ledgerBatches.$inferSelect;

export interface LedgerBatchDetail {
  batch: LedgerBatchRow;
  /** Never empty: a batch without a file is named for where it came from. */
  fileName: string;
  /** Empty without a file. */
  fileSha256: string;
  createdByName: string | null;
  kaynak: LedgerSource;
  periodLabel: string | null;
}

/**
 * Left joins keep a batch that has no file, creator or period; the columns of the missing side are
 * then null.
 */
const batchSelect = (db: Db) =>
  db
    .select({
      batch: ledgerBatches,
      uploadName: uploadedFiles.originalName,
      sha256: uploadedFiles.sha256,
      createdByName: users.displayName,
      periodLabel,
    })
    .from(ledgerBatches)
    .leftJoin(uploadedFiles, eq(uploadedFiles.id, ledgerBatches.fileId))
    .leftJoin(users, eq(users.id, ledgerBatches.createdBy))
    .leftJoin(fiscalPeriods, eq(fiscalPeriods.id, ledgerBatches.periodId));

type SelectedBatch = ReturnType<ReturnType<typeof batchSelect>['all']>[number];

/**
 * The two file columns are taken out of the row, so that the detail holds them only under their
 * new names and without nulls. Whatever else the select gives passes through as it is.
 */
const toBatchDetail = ({ uploadName, sha256, ...row }: SelectedBatch): LedgerBatchDetail => ({
  ...row,
  fileName: uploadName ?? nameWithoutFile(row.batch.source, row.periodLabel),
  fileSha256: sha256 ?? '',
  kaynak: row.batch.source,
});

/**
 * Only a journal's ledger can be told apart by its period: with the label "2024" it becomes
 * "Programdan gelen yevmiye (2024)".
 */
function nameWithoutFile(source: LedgerSource, periodLabel: string | null): string {
  if (source !== 'yevmiye') return 'Dosyası bulunamayan muavin';
  return periodLabel ? `Programdan gelen yevmiye (${periodLabel})` : 'Programdan gelen yevmiye';
}

export interface LedgerBatchFilter {
  companyIds: readonly string[] | null;
  companyId?: string;
  kind?: LedgerKind;
  includeArchived?: boolean;
  /** Leaves out those of archived periods. */
  ofLivePeriods?: boolean;
}

/**
 * A condition that is undefined drops out of the where clause, so an omitted ofLivePeriods narrows
 * nothing.
 */
export const listLedgerBatches = (
  db: Db,
  { companyIds, companyId, kind, includeArchived, ofLivePeriods }: LedgerBatchFilter,
): LedgerBatchDetail[] =>
  batchSelect(db)
    .where(
      and(
        ofCompanies(ledgerBatches.companyId, companyIds),
        same(ledgerBatches.companyId, companyId),
        same(ledgerBatches.kind, kind),
        unlessArchived(ledgerBatches.status, includeArchived),
        ofLivePeriods ? notOfArchivedPeriod(ledgerBatches.periodId) : undefined,
      ),
    )
    .orderBy(...newestFirst(ledgerBatches))
    .all()
    .map(toBatchDetail);

/**
 * Looks by id alone, so an archived batch is found too; an unknown id gives undefined.
 */
export function getLedgerBatchDetail(db: Db, id: string): LedgerBatchDetail | undefined {
  const found = batchSelect(db).where(eq(ledgerBatches.id, id)).get();
  return found && toBatchDetail(found);
}

/** The active ledgers that were derived from a journal import. */
export const listYevmiyeMuavinPartileri = (db: Db, journalImportId: string): LedgerBatchRow[] =>
  db
    .select()
    .from(ledgerBatches)
    .where(and(eq(ledgerBatches.journalImportId, journalImportId), eq(ledgerBatches.status, 'aktif')))
    .all();

/** Gives how many were archived. */
export function arsivleYevmiyeMuavini(repo: RepoContext, journalImportId: string, reason: string): number {
  // The list is complete before the first save and holds active batches only, so those archived
  // earlier are neither saved again nor counted. Without any the result is 0.
  const batches = listYevmiyeMuavinPartileri(repo.db, journalImportId);
  for (const { id, version } of batches)
    saveWithHistory(ledgerBatches, { id, version, status: 'arsiv' }, repo, reason, { action: 'status' });
  return batches.length;
}
