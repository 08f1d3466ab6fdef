/*
 * Tells from account codes which statements a document holds, the balance sheet named first.
 */
import { partOfCode } from './groups.ts';

/** The statements that a document holds. */
export type StatementDocType = 'BILANCO' | 'GELIR_TABLOSU';

/**
 * A code of no known part counts for the balance sheet; no codes give no types.
 */
export function docTypesOf(codes: readonly string[]): StatementDocType[] {
  const isIncome = codes.map((code) => partOfCode(code) === 'GELIR');
  const types: StatementDocType[] = [];
  if (isIncome.includes(false)) types.push('BILANCO');
  if (isIncome.includes(true)) types.push('GELIR_TABLOSU');
  return types;
}
