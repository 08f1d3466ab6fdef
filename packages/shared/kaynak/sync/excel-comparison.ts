// A derived trial balance against the one that the accounting program printed, at the printed one's own level.
import { z } from 'zod';
import { canonicalCode, compareCodes } from '../../analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { decimalToMinor } from '../../money/minor.ts';
import { type DerivedLine, levelsAbove } from './derive.ts';

/**
 * Nets are debit less credit, null where that side lacks the account; `netDiffMinor` is derived
 * less printed, with a lacking side as 0.
 */
const rowSchema = z.object({
  accountCode: z.string(),
  accountName: z.string(),
  status: z.enum(['esit', 'farkli', 'yalniz_kaynak', 'yalniz_excel']),
  derivedNetMinor: z.int().nullable(),
  excelNetMinor: z.int().nullable(),
  netDiffMinor: z.int(),
  /** How far the debit and the credit totals lie apart, taken together. */
  totalsDiffMinor: z.int(),
});
export type ExcelComparisonRow = z.output<typeof rowSchema>;

export const excelComparisonSchema = z.object({
  rows: z.array(rowSchema),
  summary: z.object({
    compared: z.int(),
    equal: z.int(),
    different: z.int(),
    onlyDerived: z.int(),
    onlyExcel: z.int(),
    totalAbsDiffMinor: z.int(),
    totalsCompared: z.boolean(),
    zero: z.boolean(),
  }),
});
export type ExcelComparison = z.output<typeof excelComparisonSchema>;

interface Account {
  name: string;
  net: number;
  debit: number;
  credit: number;
}
type Accounts = Map<string, Account>;

/**
 * Shared by the comparisons as the side that lacks an account; `add` copies it instead of changing
 * it.
 */
const NOTHING: Account = { name: '', net: 0, debit: 0, credit: 0 };

/**
 * Stores a new object each time, so a copied map can be changed while the one it came from keeps
 * its amounts.
 */
function add(accounts: Accounts, code: string, { name, net, debit, credit }: Account, sign = 1): void {
  const sum = accounts.get(code) ?? { ...NOTHING, name };
  accounts.set(code, {
    name: sum.name,
    net: sum.net + sign * net,
    debit: sum.debit + sign * debit,
    credit: sum.credit + sign * credit,
  });
}

/** What each printed account holds beside its printed sub-accounts. */
function printedAccounts(lines: readonly ParsedMizanLine[]) {
  const codes = new Set(lines.map(({ accountCode }) => canonicalCode(accountCode)));
  // The nearest printed level above a code, which relies on `levelsAbove` giving the outermost
  // first. It also answers for codes that aren't printed themselves.
  const parentOf = (code: string) => levelsAbove(code, codes).findLast((level) => codes.has(level));
  const parents = new Set([...codes].map(parentOf));
  const printed: Accounts = new Map();
  for (const { accountCode, accountName, debitTotal, creditTotal, debitBalance, creditBalance } of lines) {
    const code = canonicalCode(accountCode);
    // A parent may stand twice, as a heading and as a subtotal.
    if (parents.has(code) && printed.has(code)) continue;
    // A repeated code that is no parent adds up instead.
    add(printed, code, {
      name: accountName,
      net: decimalToMinor(debitBalance.minus(creditBalance)),
      debit: debitTotal ? decimalToMinor(debitTotal) : 0,
      credit: creditTotal ? decimalToMinor(creditTotal) : 0,
    });
  }
  const own = new Map(printed);
  // Reads the whole subtotals from `printed` and takes each only from its nearest parent: with 120
  // at 10, 120.01 at 9 and 120.01.001 at 9, 120 keeps 1 and 120.01 keeps 0. Read from `own`, an
  // amount could already be reduced.
  for (const [code, account] of printed) {
    const parent = parentOf(code);
    if (parent) add(own, parent, account, -1);
  }
  return { own, parents, parentOf };
}

/** Some programs print the opening in columns of its own, and beside it what the period alone moved. */
export function compareWithExcel(
  derivedLines: readonly DerivedLine[],
  excelLines: readonly ParsedMizanLine[],
  totalsCompared: boolean,
): ExcelComparison {
  const whole = compareSums(derivedLines, excelLines, totalsCompared);
  // Without totals the second try would compare the same nets again, as it changes turnovers only.
  if (whole.summary.zero || !totalsCompared) return whole;
  const movements = derivedLines.map((line) => ({
    ...line,
    debitTotalMinor: line.periodDebitMinor,
    creditTotalMinor: line.periodCreditMinor,
  }));
  const moved = compareSums(movements, excelLines, totalsCompared);
  // On a tie the totals that include the opening stay the choice.
  return moved.summary.equal > whole.summary.equal ? moved : whole;
}

function compareSums(
  derivedLines: readonly DerivedLine[],
  excelLines: readonly ParsedMizanLine[],
  totalsCompared: boolean,
): ExcelComparison {
  const { own: excel, parents, parentOf } = printedAccounts(excelLines);
  const derived: Accounts = new Map();
  for (const line of derivedLines.filter(({ isLeaf }) => isLeaf)) {
    // Direct postings go back under the parent's code, 120.00 to 120, where the printed side keeps
    // its own remainder.
    const code = line.isDirect ? line.accountCode.replace(/\.0+$/, '') : line.accountCode;
    const above = excel.has(code) ? undefined : parentOf(code);
    // A printed account without printed sub-accounts takes in all that lies below it. Where some
    // are printed, one that is lacking keeps its own code and shows up as `yalniz_kaynak`.
    add(derived, above && !parents.has(above) ? above : code, {
      name: line.accountName,
      net: line.debitBalanceMinor - line.creditBalanceMinor,
      debit: line.debitTotalMinor,
      credit: line.creditTotalMinor,
    });
  }

  const rows = [...new Set([...derived.keys(), ...excel.keys()])]
    .sort(compareCodes)
    .flatMap((accountCode) => {
      const [ours, theirs] = [derived.get(accountCode), excel.get(accountCode)];
      const [left, right] = [ours ?? NOTHING, theirs ?? NOTHING];
      const netDiffMinor = left.net - right.net;
      // Each side counts without its sign, so a debit 1 too low and a credit 1 too high give 2
      // instead of cancelling out.
      const totalsDiffMinor = totalsCompared
        ? Math.abs(left.debit - right.debit) + Math.abs(left.credit - right.credit)
        : 0;
      const differs = netDiffMinor !== 0 || totalsDiffMinor !== 0;
      // An account that only one side has and that holds nothing is no finding; when totals aren't
      // compared, this goes by the net alone.
      if (!differs && !(ours && theirs)) return [];
      const onBothSides = differs ? 'farkli' : 'esit';
      return {
        accountCode,
        accountName: right.name || left.name,
        status: ours ? (theirs ? onBothSides : 'yalniz_kaynak') : 'yalniz_excel',
        derivedNetMinor: ours?.net ?? null,
        excelNetMinor: theirs?.net ?? null,
        netDiffMinor,
        totalsDiffMinor,
      } satisfies ExcelComparisonRow;
    });
  const count = (status: ExcelComparisonRow['status']) => rows.filter((row) => row.status === status).length;
  return {
    rows,
    summary: {
      compared: rows.length,
      equal: count('esit'),
      different: count('farkli'),
      onlyDerived: count('yalniz_kaynak'),
      onlyExcel: count('yalniz_excel'),
      totalAbsDiffMinor: rows.reduce((sum, { netDiffMinor }) => sum + Math.abs(netDiffMinor), 0),
      totalsCompared,
      // Two empty lists prove nothing.
      zero: rows.length > 0 && count('esit') === rows.length,
    },
  };
}
