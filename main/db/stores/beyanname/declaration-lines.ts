/*
 * Reads the lines of declarations and replaces them as a set. Replacing deletes nothing: former
 * lines get the status 'iptal', which the default reads leave out.
 */
import { and, asc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import { declarationLines } from '../../schema/index.ts';
import { inList, onlyActive } from '../conditions.ts';

export type DeclarationLineRow = typeof declarationLines.$inferSelect;

/**
 * A cancelled line keeps its row number, so with includeCancelled several lines may share one; the
 * id then settles their order.
 */
export const listDeclarationLines = (
  db: Db,
  declarationId: string,
  includeCancelled = false,
): DeclarationLineRow[] =>
  db
    .select()
    .from(declarationLines)
    .where(
      and(
        eq(declarationLines.declarationId, declarationId),
        onlyActive(declarationLines.status, includeCancelled),
      ),
    )
    .orderBy(asc(declarationLines.rowNo), asc(declarationLines.id))
    .all();

/** The active lines of all the declarations, each one's in their order. */
export const linesOfDeclarations = (db: Db, declarationIds: readonly string[]): DeclarationLineRow[] =>
  db
    .select()
    .from(declarationLines)
    .where(and(inList(declarationLines.declarationId, declarationIds), onlyActive(declarationLines.status)))
    .orderBy(asc(declarationLines.rowNo))
    .all();

type NewLine = Pick<DeclarationLineRow, 'code' | 'description' | 'amountMinor'>;

/** Cancels the declaration's lines and numbers the new ones from 1. */
export function replaceDeclarationLines(
  repo: RepoContext,
  declarationId: string,
  lines: readonly NewLine[],
  reason: string,
): DeclarationLineRow[] {
  // This must come before the inserts, or the new lines would be read and cancelled too. Lines
  // cancelled earlier aren't in the list, so they are not saved again. With no new lines, the
  // declaration simply ends up without active ones.
  for (const { id, version } of listDeclarationLines(repo.db, declarationId))
    saveWithHistory(declarationLines, { id, version, status: 'iptal' }, repo, reason, { action: 'status' });
  return lines.map(({ code, description, amountMinor }, index) =>
    saveWithHistory(
      declarationLines,
      { declarationId, rowNo: index + 1, code, description, amountMinor },
      repo,
      reason,
    ),
  );
}
