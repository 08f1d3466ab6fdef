// The balance sheet as a bank or an inspector reads it: a balance on the wrong side is no deduction from its own
// group, but an item of the other side.
import { atOnce, forEachInSteps, type Steps } from '../../../data/steps.ts';
import { type Decimal, ZERO } from '../../../money/decimal.ts';
import { type Figure, figure } from '../../../money/figure.ts';
import { extractMainAccountCode } from '../../accounts/account-code.ts';
import { groupItemCode } from '../chart/groups.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';
import { mizanRef } from '../lines/source-refs.ts';
import { creditNetOf, debitNetOf } from '../lines/sums.ts';
import type { BalanceSheet } from './balance-sheet.ts';
import { balanceSheetInSteps } from './build.ts';

/**
 * A target account that begins with 1 is an asset, so its rule needs a debit net. The other
 * targets are short-term debts and need a credit net.
 */
export interface ReclassificationRule {
  targetAccount: string;
  description: string;
}

/** By the main account whose sub-accounts may stand reversed. */
const RULES: Readonly<Record<string, ReclassificationRule>> = {
  102: { targetAccount: '300', description: 'Alacak bakiyeli banka hesabı, banka kredisidir.' },
  120: { targetAccount: '340', description: 'Alacak bakiyeli alıcı, alınan sipariş avansıdır.' },
  131: { targetAccount: '331', description: 'Alacak bakiyeli ortak hesabı, ortağa borçtur.' },
  159: { targetAccount: '320', description: 'Alacak bakiyeli verilen avans, satıcıya borçtur.' },
  320: { targetAccount: '159', description: 'Borç bakiyeli satıcı, verilen sipariş avansıdır.' },
  331: { targetAccount: '131', description: 'Borç bakiyeli ortak hesabı, ortaktan alacaktır.' },
  340: { targetAccount: '120', description: 'Borç bakiyeli alınan avans, alıcıdan alacaktır.' },
};

export interface Reclassification {
  sourceCode: string;
  sourceName: string;
  rule: ReclassificationRule;
  toItemCode: string;
  /**
   * Greater than zero whichever side it came from, since `reclassificationOf` drops zero and
   * negative nets.
   */
  amount: Decimal;
  figure: Figure;
}

export interface AdjustedBalance {
  /**
   * When false, `adjusted` is the same object as `reported`, and `lines` holds the input lines
   * themselves.
   */
  changed: boolean;
  reclassifications: Reclassification[];
  /** The lines, the reversed ones under their new accounts. */
  lines: ParsedMizanLine[];
  reported: BalanceSheet;
  adjusted: BalanceSheet;
  note: string;
}

export function reclassificationOf(line: ParsedMizanLine): Reclassification | null {
  const rule = RULES[extractMainAccountCode(line.accountCode) ?? ''];
  if (!rule) return null;
  const becomesAsset = rule.targetAccount.startsWith('1');
  const amount = becomesAsset ? debitNetOf(line) : creditNetOf(line);
  if (!amount.greaterThan(ZERO)) return null;
  return {
    sourceCode: line.accountCode,
    sourceName: line.accountName,
    rule,
    toItemCode: groupItemCode(becomesAsset ? 'DONEN' : 'KVYK', rule.targetAccount.slice(0, 2)),
    amount,
    figure: figure(amount, [mizanRef(line, amount)], { unit: 'para' }),
  };
}

export const duzeltilmisBilanco = (reportedLines: readonly ParsedMizanLine[]): AdjustedBalance =>
  atOnce(adjustedBalanceInSteps(reportedLines));

export function* adjustedBalanceInSteps(reportedLines: readonly ParsedMizanLine[]): Steps<AdjustedBalance> {
  const reclassifications: Reclassification[] = [];
  const lines: ParsedMizanLine[] = [];
  // The new code puts the target before the old one, as in 340.120.05. `placeOf` reads the first
  // two digits, so the line lands in group 34 while its origin stays readable. The line is copied
  // because the reported sheet is still built from the input afterwards.
  yield* forEachInSteps(reportedLines, (line) => {
    const move = reclassificationOf(line);
    if (move) reclassifications.push(move);
    lines.push(
      move ? { ...line, accountCode: `${move.rule.targetAccount}.${line.accountCode.trim()}` } : line,
    );
  });
  const reported = yield* balanceSheetInSteps(reportedLines);
  const changed = reclassifications.length > 0;
  // A move changes both totals by the same amount. A credit balance of 500 on 120 counts as -500
  // in the assets; moved to 340 it counts as 500 in the debts. Assets and sources both rise by
  // 500, so their difference, and with it the derived result, stays.
  return {
    changed,
    reclassifications,
    lines,
    reported,
    adjusted: changed ? yield* balanceSheetInSteps(lines) : reported,
    note: changed
      ? 'Ters bakiyeli alt hesaplar bilançonun karşı tarafına alındı; özkaynak ve dönem sonucu değişmez, muhasebe kayıtlarına dokunulmaz.'
      : 'Yeniden sınıflandırılacak ters bakiye yok; düzeltilmiş bilanço raporlananla aynıdır.',
  };
}
