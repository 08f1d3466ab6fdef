import { type Decimal, toMoney } from '../../../money/decimal.ts';
import { estimated, type Figure, missing } from '../../../money/figure.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';
import { creditNet, creditNetOf, isUnder } from '../lines/sums.ts';
import type { BalanceSheet } from './balance-sheet.ts';

/** The result accounts, the open income and expense accounts, or neither. */
export type NetResultSource = 'KESIN_MIZAN' | 'ACIK_HESAPLAR' | 'YOK';

export interface NetResult {
  value: Decimal | null;
  source: NetResultSource;
  figure: Figure;
}

const BALANCE_SHEET_RESULT = ['590', '591'];
const RESULT_ACCOUNTS = [...BALANCE_SHEET_RESULT, '692'];
const CLOSING_GROUP = ['69'];

/** What waits on 690 or 692 hasn't reached 590 or 591 yet. Only a provision for tax may be left on 692. */
function isResultWaiting(lines: readonly ParsedMizanLine[]): boolean {
  const on = (account: string) => creditNet(lines, [account]).value;
  const left = on('692');
  return !on('690').isZero() || left.greaterThan(0) || left.plus(on('370')).lessThan(0);
}

/** The tax provision is often still open on 691 when the result before tax already stands on 590. */
const isResultMoved = (lines: readonly ParsedMizanLine[]): boolean =>
  !isResultWaiting(lines) &&
  lines.every(
    (line) =>
      !isUnder(line.accountCode, ['6', '7']) ||
      isUnder(line.accountCode, CLOSING_GROUP) ||
      creditNetOf(line).isZero(),
  );

/**
 * The period's net result as the balance sheet shows it. While income and expense accounts are open, a balance
 * on 590 or 591 is the result of an earlier period that was not yet carried to 570 or 580.
 */
export function netResultFromBalance(sheet: BalanceSheet, lines: readonly ParsedMizanLine[]): NetResult {
  if (sheet.hasSyntheticPnl) {
    const synthetic = sheet.sections.flatMap(({ groups }) => groups).find(({ isSynthetic }) => isSynthetic);
    const note = 'Dönem sonucu açık 6/7 sınıfı hesaplardan türetildi.';
    const moved = isResultMoved(lines) ? creditNet(lines, BALANCE_SHEET_RESULT) : null;
    const value = toMoney(sheet.openPnl.plus(moved?.value ?? 0));
    const sources = [...(moved?.figure.sources ?? []), ...(synthetic?.figure.sources ?? [])];
    return { value, source: 'ACIK_HESAPLAR', figure: estimated(value, sources, note, 'para') };
  }
  const { found, value, figure } = creditNet(lines, RESULT_ACCOUNTS);
  if (found) return { value, source: 'KESIN_MIZAN', figure };
  return {
    value: null,
    source: 'YOK',
    figure: missing(
      'Dönem net sonucu bulunamadı: 590/591 hesapları ve açık gelir/gider hesapları yok.',
      [],
      ['590/591 Dönem Net Kârı (Zararı)'],
      'para',
    ),
  };
}
