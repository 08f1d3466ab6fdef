/*
 * Measures which share of a table's account codes the chart of accounts knows by their first three
 * digits. That share decides whether the code column stays, loses a prefix or gives way to another
 * column, and whether the user is asked about codes that are mostly unknown. Corrections come back
 * as new rows or a new column map; the input is left as it was.
 */
import { tekduzenAccount } from '../../../analiz/tablolar/chart/accounts.ts';
import type { Row } from '../../../sheets/sheet.ts';
import type { ReadingQuestion } from '../kontroller/question.ts';
import { accountText } from './account-rows.ts';
import { HEADER_PATTERNS, headingText, type MizanColumns } from './header.ts';

const MAIN_ACCOUNT_LENGTH = 3;
const FEWEST_CODES = 5;
/** Hardly an account of sound books is missing in the chart of accounts. */
const SOUND_SHARE = 0.9;
const KNOWN_SHARE = 0.5;
const MOST_CODE_COLUMNS = 8;
/** "01.100.01", "TR01-100": the company stands before the account. */
const COMPANY_PREFIX = /^[\p{L}\d]{1,6}[.\-/_ ](?=[1-9]\d\d)/u;

/**
 * Leading zeros go first, so "0100.01" is looked up as "100".
 */
const isInChart = (code: string): boolean =>
  tekduzenAccount(code.replace(/^0+/, '').slice(0, MAIN_ACCOUNT_LENGTH)) !== undefined;

/**
 * Too few codes give 0, the same as none known, so callers check the count before they act on a
 * low share.
 */
const knownShare = (codes: readonly string[]): number =>
  codes.length < FEWEST_CODES ? 0 : codes.filter(isInChart).length / codes.length;

const codesOf = (body: readonly Row[], column: number): string[] =>
  body.map((row) => accountText(row[column])).filter((text) => /\d/.test(text));

export interface CodedTable {
  body: readonly Row[];
  columns: MizanColumns;
}

/**
 * The codes by which the accounts are known: a group's own codes may stand beside them, or the company's before them.
 */
export function withChartCodes(body: readonly Row[], headings: Row, columns: MizanColumns): CodedTable {
  const { code } = columns;
  const codes = code === undefined ? [] : codesOf(body, code);
  if (code === undefined || codes.length < FEWEST_CODES || knownShare(codes) >= SOUND_SHARE)
    return { body, columns };

  // The first code alone proposes the prefix: "01.100.01" gives "01.". Codes that don't start with
  // it stay whole and count as they are in the share below.
  const prefix = COMPANY_PREFIX.exec(codes[0] ?? '')?.[0];
  const withoutPrefix = (text: string) =>
    prefix && text.startsWith(prefix) ? text.slice(prefix.length) : text;
  if (prefix && knownShare(codes.map(withoutPrefix)) >= SOUND_SHARE)
    return {
      body: body.map((row) =>
        row.map((cell, column) => (column === code ? withoutPrefix(accountText(cell)) : cell)),
      ),
      columns,
    };

  const isNamed = (column: number, key: 'code' | 'name') =>
    HEADER_PATTERNS[key].some((pattern) => pattern.test(headingText(headings[column])));
  // The leftmost match wins, and a heading is not enough: the column's codes must reach the same
  // share.
  const local = Array.from({ length: MOST_CODE_COLUMNS }, (_, column) => column).find(
    (column) =>
      column !== code && isNamed(column, 'code') && knownShare(codesOf(body, column)) >= SOUND_SHARE,
  );
  if (local === undefined) return { body, columns };
  // The name column moves along only if the next column is headed as one; else the earlier choice
  // stays.
  return {
    body,
    columns: { ...columns, code: local, ...(isNamed(local + 1, 'name') && { name: local + 1 }) },
  };
}

/** Accounts of another chart would stand anywhere in the statements. */
export function chartQuestion(codes: readonly string[]): ReadingQuestion | null {
  if (codes.length < FEWEST_CODES || knownShare(codes) >= KNOWN_SHARE) return null;
  const unknown = codes.filter((code) => !isInChart(code));
  // With 25 of 40 codes unknown the value is "40 25", so it changes with either count.
  return {
    key: 'hesap-plani',
    text: `Hesap kodlarının çoğu Tekdüzen Hesap Planı’nda yok: ${unknown.slice(0, 3).join(', ')}… Tablolar bu kodlarla yanlış çıkar; mizanı Tekdüzen Hesap Planı’nın kodlarıyla alıp yeniden yükleyin.`,
    options: [{ value: `${codes.length} ${unknown.length}`, label: 'Kodlar doğru, böyle okunsun' }],
  };
}
