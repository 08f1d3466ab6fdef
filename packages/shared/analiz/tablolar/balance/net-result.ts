import type { Decimal } from '../../../money/decimal.ts';
import { estimated, type Figure, missing } from '../../../money/figure.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';
import { creditNet } from '../lines/sums.ts';
import type { BalanceSheet } from './balance-sheet.ts';

/** The result accounts, the open income and expense accounts, or neither. */
export type NetResultSource = 'KESIN_MIZAN' | 'ACIK_HESAPLAR' | 'YOK';

export interface NetResult {
  value: Decimal | null;
  source: NetResultSource;
  figure: Figure;
}

const RESULT_ACCOUNTS = ['590', '591', '692'];

/**
 * The period's net result as the balance sheet shows it. While income and expense accounts are open, a balance
 * on 590 or 591 is the result of an earlier period that was not yet carried to 570 or 580.
 */
export function netResultFromBalance(sheet: BalanceSheet, lines: readonly ParsedMizanLine[]): NetResult {
  if (sheet.hasSyntheticPnl) {
    const synthetic = sheet.sections.flatMap(({ groups }) => groups).find(({ isSynthetic }) => isSynthetic);
    const note = 'Dönem sonucu açık 6/7 sınıfı hesaplardan türetildi.';
    return {
      value: sheet.openPnl,
      source: 'ACIK_HESAPLAR',
      figure: estimated(sheet.openPnl, synthetic?.figure.sources, note, 'para'),
    };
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
