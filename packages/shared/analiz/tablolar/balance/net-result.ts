/*
 * Works out the period's net result together with the figure that explains it, from the balance
 * sheet and the trial balance lines. With a derived result on the sheet, the open income and
 * expense balance is the base, and 590/591 is added only if it already holds this period's closed
 * result. Otherwise the net credit of the result accounts is taken. Both paths subtract what is
 * proven to belong to earlier periods.
 */
import { type Decimal, toMoney, ZERO } from '../../../money/decimal.ts';
import { estimated, type Figure, figure, missing } from '../../../money/figure.ts';
import { formatTRY } from '../../../text/display.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';
import { creditNet } from '../lines/sums.ts';
import type { BalanceSheet } from './balance-sheet.ts';
import { type PrintedResult, provenEarlierResult } from './earlier-result.ts';
import { holdsClosedResult } from './result-moved.ts';

/** The result accounts, the open income and expense accounts, or neither. */
export type NetResultSource = 'KESIN_MIZAN' | 'ACIK_HESAPLAR' | 'YOK';

/**
 * `value` is null only together with source 'YOK'; a result of zero is a Decimal.
 */
export interface NetResult {
  value: Decimal | null;
  source: NetResultSource;
  figure: Figure;
}

const BALANCE_SHEET_RESULT = ['590', '591'];
const RESULT_ACCOUNTS = [...BALANCE_SHEET_RESULT, '692'];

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
    // Null here means that 590/591 holds an earlier period's balance, which then enters neither
    // the value nor the sources.
    const moved = holdsClosedResult(sheet, lines) ? creditNet(lines, BALANCE_SHEET_RESULT) : null;
    // When just the tax is still open, both parts count: -200 in `openPnl` and 1000 on 590, with
    // nothing proven earlier, give 800.
    const own = moved?.value.minus(provenEarlierResult(lines, printed)) ?? ZERO;
    const value = toMoney(sheet.openPnl.plus(own));
    const sources = [...(moved?.figure.sources ?? []), ...(synthetic?.figure.sources ?? [])];
    return { value, source: 'ACIK_HESAPLAR', figure: estimated(value, sources, note, 'para') };
  }
  const result = creditNet(lines, RESULT_ACCOUNTS);
  const earlier = provenEarlierResult(lines, printed);
  // Tested against zero, not for a positive sign, since an earlier loss is negative and raises the
  // result: 700 less -300 is 1000.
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
