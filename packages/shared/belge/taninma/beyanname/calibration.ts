import { buildBalanceSheet } from '../../../analiz/tablolar/balance/build.ts';
import { buildIncomeStatement } from '../../../analiz/tablolar/income/build.ts';
import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { type Decimal, toMoney, ZERO } from '../../../money/decimal.ts';
import { formatTRY } from '../../../text/display.ts';
import { withBalancingEntry } from './balancing-entry.ts';
import { beyannameTicariSonuc } from './meta.ts';
import type { BeyannameReading } from './parse-text.ts';

/** How well a column agrees with itself and with the declared result. */
export interface ColumnScore {
  /** False for a column without amounts. */
  usable: boolean;
  /** A result is declared but the column yields no income statement. */
  incomeMissing: boolean;
  deviation: Decimal;
}

export interface ColumnCalibration {
  currentColumn: 1 | 2;
  current: ParsedMizanLine[];
  previous: ParsedMizanLine[];
  scoreCurrent: ColumnScore;
  scoreOther: ColumnScore;
  /** The declared commercial result. */
  target: Decimal | null;
  note: string;
}

export function scoreBeyannameColumn(lines: readonly ParsedMizanLine[], target: Decimal | null): ColumnScore {
  const hasAmounts = lines.some(({ debitBalance, creditBalance }) => !debitBalance.equals(creditBalance));
  if (!hasAmounts) return { usable: false, incomeMissing: true, deviation: ZERO };
  const income = target && buildIncomeStatement(lines);
  const incomeDeviation = target && income?.available ? income.profitBeforeTax.minus(target).abs() : ZERO;
  const sheet = buildBalanceSheet(withBalancingEntry(lines, 'Dönem sonucu (dengeleme)'));
  const imbalance = sheet.totalAssets.minus(sheet.totalLiabilitiesEquity).abs();
  return {
    usable: true,
    // Whoever declares neither profit nor loss may have sold nothing.
    incomeMissing: income?.available === false && !target?.isZero(),
    deviation: toMoney(incomeDeviation.plus(imbalance)),
  };
}

/** Returns print the current period last, so the second column wins a tie. */
function isFirstBetter(first: ColumnScore, second: ColumnScore): boolean {
  if (first.usable !== second.usable) return first.usable;
  if (first.incomeMissing !== second.incomeMissing) return second.incomeMissing;
  return first.deviation.lessThan(second.deviation);
}

/**
 * Tells the current period from the amounts: the order of the printed columns varies. Only the declared result belongs to
 * one period, though. Without it the headings tell, for the previous year may well add up better.
 */
export function calibrateBeyannameColumns(
  reading: BeyannameReading,
  answered: 1 | 2 | null = null,
): ColumnCalibration {
  const { linesCol1, linesCol2, singleColumn, meta, printedCurrent } = reading;
  const target = beyannameTicariSonuc(meta);
  const first = scoreBeyannameColumn(linesCol1, target);
  if (singleColumn)
    return {
      currentColumn: 1,
      current: linesCol1,
      previous: [],
      scoreCurrent: first,
      scoreOther: first,
      target,
      note: `tek kolonlu tablo (geçici vergi biçimi); sapma ${formatTRY(first.deviation)}`,
    };
  const second = scoreBeyannameColumn(linesCol2, target);
  const isComparable = target !== null && !(first.incomeMissing && second.incomeMissing);
  const isPrinted = printedCurrent !== null && !isComparable && first.usable && second.usable;
  const isFirst = answered ? answered === 1 : isPrinted ? printedCurrent === 1 : isFirstBetter(first, second);
  const [scoreCurrent, scoreOther] = isFirst ? [first, second] : [second, first];
  return {
    currentColumn: isFirst ? 1 : 2,
    current: isFirst ? linesCol1 : linesCol2,
    previous: isFirst ? linesCol2 : linesCol1,
    scoreCurrent,
    scoreOther,
    target,
    note: `cari kolon ${answered ? 'kullanıcı tarafından seçildi' : isPrinted ? 'başlığından seçildi' : 'veriyle kalibre edildi'} (sapma ${formatTRY(scoreCurrent.deviation)}; diğer kolon ${formatTRY(scoreOther.deviation)})`,
  };
}
