import { type Decimal, toMoney, ZERO } from '../../../money/decimal.ts';
import { estimated, type Figure, figure, missing } from '../../../money/figure.ts';
import { formatTRY } from '../../../text/display.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';
import { creditNet, creditNetOf, isUnder, linesUnder, sumOf } from '../lines/sums.ts';
import type { BalanceSheet } from './balance-sheet.ts';
import { type PrintedResult, provenEarlierResult } from './earlier-result.ts';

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
const TAX_PROVISION = '370';

/** What stands on the credit side of an account; a debit is negative. */
export interface AccountCredit {
  accountCode: string;
  credit: Decimal;
}

/** What waits on 690 or 692 hasn't reached 590 or 591 yet. Only a provision for tax may be left on 692. */
function isResultWaiting(credits: readonly AccountCredit[]): boolean {
  const on = (account: string) =>
    sumOf(credits, ({ accountCode, credit }) => (isUnder(accountCode, [account]) ? credit : ZERO));
  const left = on('692');
  return !on('690').isZero() || left.greaterThan(0) || left.plus(on(TAX_PROVISION)).lessThan(0);
}

/**
 * The tax provision is often still open on 691 when the result before tax already stands on 590. Of the accounts only
 * those of classes 6 and 7 and the provision are looked at.
 */
export const isResultMoved = (credits: readonly AccountCredit[]): boolean =>
  !isResultWaiting(credits) &&
  credits.every(
    ({ accountCode, credit }) =>
      !isUnder(accountCode, ['6', '7']) || isUnder(accountCode, CLOSING_GROUP) || credit.isZero(),
  );

const creditsOf = (lines: readonly ParsedMizanLine[]): AccountCredit[] =>
  linesUnder(lines, [TAX_PROVISION, '6', '7']).map((line) => ({
    accountCode: line.accountCode,
    credit: creditNetOf(line),
  }));

/**
 * The period's net result as the balance sheet shows it. While income and expense accounts are open, a balance
 * on 590 or 591 is the result of an earlier period that was not yet carried to 570 or 580.
 */
export function netResultFromBalance(
  sheet: BalanceSheet,
  lines: readonly ParsedMizanLine[],
  printed?: PrintedResult,
): NetResult {
  if (sheet.hasSyntheticPnl) {
    const synthetic = sheet.sections.flatMap(({ groups }) => groups).find(({ isSynthetic }) => isSynthetic);
    const note = 'Dönem sonucu açık 6/7 sınıfı hesaplardan türetildi.';
    const moved = isResultMoved(creditsOf(lines)) ? creditNet(lines, BALANCE_SHEET_RESULT) : null;
    const value = toMoney(sheet.openPnl.plus(moved?.value ?? 0));
    const sources = [...(moved?.figure.sources ?? []), ...(synthetic?.figure.sources ?? [])];
    return { value, source: 'ACIK_HESAPLAR', figure: estimated(value, sources, note, 'para') };
  }
  const result = creditNet(lines, RESULT_ACCOUNTS);
  const earlier = provenEarlierResult(lines, printed);
  if (!earlier.isZero()) {
    const value = result.value.minus(earlier);
    const note = `590/591 hesabındaki ${formatTRY(earlier)} önceki yılların aktarılmamış sonucudur; katılmadı.`;
    return {
      value,
      source: 'KESIN_MIZAN',
      figure: figure(value, result.figure.sources, { unit: 'para', note }),
    };
  }
  if (result.found) return { value: result.value, source: 'KESIN_MIZAN', figure: result.figure };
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
