import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, sumOf } from '../../../analiz/tablolar/lines/sums.ts';
import type { SheetData } from '../../../sheets/sheet.ts';
import { parseBilancoCiktisiMatris } from '../bilanco-ciktisi/from-cells.ts';
import { groupOfCode } from '../kalemler/groups.ts';
import type { ReadingQuestion } from '../kontroller/question.ts';
import { chooseSheet, type ReadingChoices } from '../sheet-choice.ts';
import { tryParseStatementMatrix } from './direct-table.ts';
import { currentPeriodOf } from './periods.ts';

interface Statement {
  sheet: SheetData;
  lines: readonly ParsedMizanLine[];
  groups: ReadonlySet<string>;
}

function statementOf(sheet: SheetData): Statement {
  const { rows } = currentPeriodOf(sheet.rows);
  const lines = (parseBilancoCiktisiMatris(rows) ?? tryParseStatementMatrix(rows))?.lines ?? [];
  return { sheet, lines, groups: new Set(lines.map(({ accountCode }) => groupOfCode(accountCode))) };
}

/** Assets and liabilities, or an income statement, may stand on sheets of their own; two balance sheets may not. */
function isSameTable(one: Statement, other: Statement): boolean {
  const common = [...one.groups].filter((group) => other.groups.has(group)).length;
  return common * 2 > Math.min(one.groups.size, other.groups.size);
}

const groupSums = ({ lines }: Statement): string =>
  [...Map.groupBy(lines, ({ accountCode }) => groupOfCode(accountCode))]
    .map(([group, own]) => `${group} ${sumOf(own, debitNetOf)}`)
    .sort()
    .join();

/** A summary beside its details says the same. */
const isRepetition = (own: Statement, at: number, all: readonly Statement[]): boolean =>
  all.some(
    (other, index) =>
      other !== own &&
      groupSums(other) === groupSums(own) &&
      (other.lines.length > own.lines.length || (other.lines.length === own.lines.length && index < at)),
  );

export interface StatementSheets {
  sheets: readonly SheetData[];
  questions: ReadingQuestion[];
}

/** The sheets that make up one set of statements: joined, those of several years would add up. */
export function statementSheets(all: readonly SheetData[], choices: ReadingChoices): StatementSheets {
  if (all.length < 2) return { sheets: all, questions: [] };
  const statements = all.map(statementOf);
  const left = new Set<SheetData>();
  const questions: ReadingQuestion[] = [];
  const seen = new Set<Statement>();
  let repeated = 0;
  for (const own of statements) {
    if (seen.has(own) || !own.lines.length) continue;
    const same = statements.filter(
      (other) => other.lines.length && !seen.has(other) && isSameTable(own, other),
    );
    for (const other of same) seen.add(other);
    const distinct = same.filter((other, at) => !isRepetition(other, at, same));
    const [first, ...rest] = distinct.map(({ sheet }) => sheet);
    if (!first) continue;
    if (rest.length) repeated++;
    const { sheet, question } = rest.length
      ? chooseSheet([first, ...rest], choices, repeated > 1 ? `sayfa-${repeated}` : 'sayfa')
      : { sheet: first, question: null };
    if (question) questions.push(question);
    for (const other of same) if (other.sheet !== sheet) left.add(other.sheet);
  }
  return { sheets: all.filter((sheet) => !left.has(sheet)), questions };
}
