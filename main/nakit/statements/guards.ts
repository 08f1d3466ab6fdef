/*
 * Finds statements and their lines for the handlers, and throws when they may not be reached or
 * changed. The checks build on each other: requireEditable takes the pair that requireLine finds,
 * has assertActive look at the statement, and compares versions last.
 */
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { findById } from '../../db/history/save.ts';
import { bankStatementLines, bankStatements } from '../../db/schema/index.ts';
import type { StatementLineRow } from '../../db/stores/nakit/bank-statement-lines.ts';
import type { BankStatementRow } from '../../db/stores/nakit/bank-statements.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';

export interface LineOfStatement {
  line: StatementLineRow;
  statement: BankStatementRow;
}

export const lineNotFound = () => new ZvError('BULUNAMADI', bulunamadiIletisi('Ekstre satırı'));

/**
 * The caller gives no company here, so access is checked against the company on the row.
 */
export function requireStatementOf(ctx: HandlerContext, id: string): BankStatementRow {
  const statement = findById(ctx, bankStatements, id);
  if (!statement) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Ekstre'));
  ctx.assertCompanyAccess(statement.companyId);
  return statement;
}

export function requireLine(
  ctx: HandlerContext,
  { companyId, lineId }: { companyId: string; lineId: string },
): LineOfStatement {
  const line = findById(ctx, bankStatementLines, lineId);
  const statement = line && findById(ctx, bankStatements, line.statementId);
  // A line of another company gets the same error as one that doesn't exist, so the answer doesn't
  // reveal that it is there.
  if (!line || statement?.companyId !== companyId) throw lineNotFound();
  return { line, statement };
}

export function assertActive(ctx: HandlerContext, { status, companyId }: BankStatementRow): void {
  requireActiveCompany(ctx, companyId, 'eşleşme');
  if (status !== 'aktif')
    throw new ZvError(
      'DOGRULAMA',
      'Arşivdeki ekstrede değişiklik yapılamaz. Önce ekstreyi yeniden etkinleştirin.',
    );
}

/** A line of an active statement, as its user saw it. */
export function requireEditable(
  ctx: HandlerContext,
  input: { companyId: string; lineId: string; version: number },
): LineOfStatement {
  const { line, statement } = requireLine(ctx, input);
  assertActive(ctx, statement);
  // If the user saw version 3 and the line is now at 4, the change is refused with both numbers,
  // rather than written over what someone else did.
  if (line.version !== input.version)
    throw new ZvError('SURUM_CAKISMASI', null, {
      table: 'bank_statement_lines',
      id: line.id,
      expectedVersion: input.version,
      currentVersion: line.version,
    });
  return { line, statement };
}
