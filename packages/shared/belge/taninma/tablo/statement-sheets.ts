import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, sumOf } from '../../../analiz/tablolar/lines/sums.ts';
import { type Decimal, moneyEquals, ZERO } from '../../../money/decimal.ts';
import type { SheetData } from '../../../sheets/sheet.ts';
import { parseBilancoCiktisiMatris } from '../bilanco-ciktisi/from-cells.ts';
import { groupOfCode } from '../kalemler/groups.ts';
import type { ReadingQuestion } from '../kontroller/question.ts';
import { SUBTOTAL_TOLERANCE } from '../mizan/leaf-selection.ts';
import { chooseSheet, type ReadingChoices } from '../sheet-choice.ts';
import { FEWEST_LINES, statementLinesOf } from './direct-table.ts';
import { currentPeriodOf } from './periods.ts';
import { rowText } from './table-text.ts';
import { detectTableType, opensCashFlow, type TableType } from './table-type.ts';

interface Statement {
  sheet: SheetData;
  lines: readonly ParsedMizanLine[];
  groups: ReadonlySet<string>;
  /** Assets less liabilities and equity. */
  balance: Decimal;
  /** The income statement's result: a profit is positive. */
  income: Decimal;
  /** The period's result as the balance sheet has it. */
  result: Decimal;
}

const netOf = (lines: readonly ParsedMizanLine[], codes: RegExp): Decimal =>
  sumOf(
    lines.filter(({ accountCode }) => codes.test(accountCode)),
    debitNetOf,
  );

function statementOf(sheet: SheetData): Statement {
  const { rows } = currentPeriodOf(sheet.rows);
  const lines = parseBilancoCiktisiMatris(rows)?.lines ?? statementLinesOf(rows);
  return {
    sheet,
    lines,
    groups: new Set(lines.map(({ accountCode }) => groupOfCode(accountCode))),
    balance: netOf(lines, /^[1-5]/),
    income: netOf(lines, /^6(?!9[02])/).negated(),
    result: netOf(lines, /^59/).negated(),
  };
}

const holds = ({ groups }: Statement, codes: RegExp) => [...groups].some((group) => codes.test(group));
const isEqual = (one: Decimal, other: Decimal) => moneyEquals(one, other, SUBTOTAL_TOLERANCE.value);

/** Whole balance sheets, or the two sides of one; what else speaks of assets or equity explains them. */
function balanceSheets(all: readonly Statement[]): readonly Statement[] {
  const some = all.filter((own) => holds(own, /^[1-5]/));
  const isWhole = (own: Statement) =>
    SIDES.every((side) => holds(own, side)) &&
    // The result may not be carried to equity yet.
    [ZERO, ...all.map(({ income }) => income)].some((open) => isEqual(own.balance, open));
  const whole = some.filter(isWhole);
  if (whole.length) return whole;
  const sides = some.filter((own) =>
    some.some((other) => other !== own && isEqual(own.balance, other.balance.negated())),
  );
  if (sides.length) return sides;
  const hasBoth = (own: Statement) => SIDES.every((side) => holds(own, side));
  const likely = some.some(hasBoth) ? some.filter(hasBoth) : some;
  return likely.filter((own) => SIDES.some((side) => isMain(own, likely, side)));
}

const SIDES = [/^[12]/, /^[3-5]/];
const countOf = ({ groups }: Statement, side: RegExp) =>
  [...groups].filter((group) => side.test(group)).length;

/** Where the read items don't balance, the sheets with the most groups are the statement. */
const isMain = (own: Statement, all: readonly Statement[], side: RegExp): boolean =>
  countOf(own, side) * 2 > Math.max(...all.map((other) => countOf(other, side)));

/** Those whose result the balance sheet confirms, or else those that begin with sales; others explain an item. */
function incomeStatements(all: readonly Statement[], sheets: readonly Statement[]): readonly Statement[] {
  const some = all.filter((own) => holds(own, /^6/));
  const confirmed = some.filter(({ income }) =>
    sheets.some(
      ({ result, balance }) => !income.isZero() && (isEqual(income, result) || isEqual(income, balance)),
    ),
  );
  if (confirmed.length) return confirmed;
  const withSales = some.filter((own) => holds(own, /^60/));
  return withSales.length ? withSales : some;
}

const isOtherTable = ({ rows }: SheetData): boolean =>
  OTHER_TABLES.includes(detectTableType(currentPeriodOf(rows).rows).tur);

/** Beside the statements stand their notes, ratios, the distribution of profit, the cash flow. */
function neededStatements(all: readonly SheetData[]): readonly Statement[] {
  const statements = all
    .filter((sheet) => !isOtherTable(sheet))
    .map(statementOf)
    .filter(({ lines }) => lines.length);
  if (statements.flatMap(({ lines }) => lines).length < FEWEST_LINES) return [];
  const balances = balanceSheets(statements);
  const needed = new Set([...balances, ...incomeStatements(statements, balances)]);
  return statements.filter((own) => needed.has(own));
}
const OTHER_TABLES: readonly TableType[] = ['NAKIT', 'SMM'];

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

/** A report may print its cash flow below the statements on the same sheet. */
function withoutCashFlow(sheet: SheetData): SheetData {
  const end = sheet.rows.findIndex((row) => opensCashFlow(rowText(row)));
  if (end < FEWEST_LINES) return sheet;
  const rows = sheet.rows.slice(0, end);
  const lines = statementLinesOf(currentPeriodOf(rows).rows);
  // The changes of stocks and debts stand in a cash flow, too, but neither sales nor capital.
  const isStatement =
    lines.length >= FEWEST_LINES && lines.some(({ accountCode }) => /^[56]0/.test(accountCode));
  return isStatement ? { ...sheet, rows } : sheet;
}

/** The sheets that make up one set of statements: joined, those of several years would add up. */
export function statementSheets(given: readonly SheetData[], choices: ReadingChoices): StatementSheets {
  const all = given.map(withoutCashFlow);
  if (all.length < 2) return { sheets: all, questions: [] };
  const statements = neededStatements(all);
  if (!statements.length) {
    const other = all.find(isOtherTable);
    return { sheets: other ? [other] : all, questions: [] };
  }
  const chosen = new Set<SheetData>();
  const questions: ReadingQuestion[] = [];
  const seen = new Set<Statement>();
  let repeated = 0;
  for (const own of statements) {
    if (seen.has(own)) continue;
    const same = statements.filter((other) => !seen.has(other) && isSameTable(own, other));
    for (const other of same) seen.add(other);
    const distinct = same.filter((other, at) => !isRepetition(other, at, same));
    const [first, ...rest] = distinct.map(({ sheet }) => sheet);
    if (!first) continue;
    if (rest.length) repeated++;
    const { sheet, question } = rest.length
      ? chooseSheet([first, ...rest], choices, repeated > 1 ? `sayfa-${repeated}` : 'sayfa')
      : { sheet: first, question: null };
    if (question) questions.push(question);
    chosen.add(sheet);
  }
  return { sheets: all.filter((sheet) => chosen.has(sheet)), questions };
}
