import type { BalanceSheet } from '../../analiz/tablolar/balance/balance-sheet.ts';
import { buildBalanceSheet } from '../../analiz/tablolar/balance/build.ts';
import { netResultFromBalance } from '../../analiz/tablolar/balance/net-result.ts';
import { sectionOf, sectionTotal } from '../../analiz/tablolar/balance/read.ts';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { accountSum, creditNetOf, isUnder } from '../../analiz/tablolar/lines/sums.ts';
import { Decimal, ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatTRY } from '../../text/display.ts';

export interface EquityBasis {
  basis: 'donem_basi' | 'beyanname' | 'donem_sonu_tahmini';
  value: Decimal;
  sources: readonly SourceRef[];
  note: string;
  isEstimate: boolean;
}

interface Candidates {
  openingLines?: readonly ParsedMizanLine[] | null;
  /** Theirs, where it has been built already. */
  openingSheet?: BalanceSheet | null | undefined;
  declared?: { equity: Decimal | null } | null;
  /** Its company was founded on this day of the fiscal year. */
  foundedOn?: string | null | undefined;
  lines?: readonly ParsedMizanLine[];
  periodEndEquity: Decimal;
}

/** The share capital, what of it is unpaid, and the premium on it. */
const PAID_IN = ['500', '501', '520'];

/** A new company begins its first year with what its partners paid in, whatever it has earned since. */
export const foundingEquity = (lines: readonly ParsedMizanLine[], foundedOn: string) => ({
  value: accountSum(lines, PAID_IN, 'alacak'),
  note: `Şirket ${formatDateTR(foundedOn)} gününde kuruldu: dönem başı özkaynak olarak ödenmiş sermaye alındı. Kuruluştan sonra ödenen veya artırılan sermaye varsa sınır daha düşüktür.`,
});

const TAX_PROVISION = ['370', '691'];

/** What makes last year's equity unsure: in books from before the closing it still owes the tax on the year's profit. */
export function untaxedEquityNote(
  lines: readonly ParsedMizanLine[],
  { hasSyntheticPnl, openPnl }: BalanceSheet,
): string | null {
  if (!hasSyntheticPnl || !openPnl.greaterThan(0)) return null;
  const isTaxed = lines.some(
    (line) => isUnder(line.accountCode, TAX_PROVISION) && !creditNetOf(line).isZero(),
  );
  return isTaxed
    ? null
    : `Önceki yıl sonu mizanında ${formatTRY(openPnl)} kârın vergi karşılığı ayrılmamış; bu kârdan vergi doğduysa özkaynak o vergi kadar düşüktür, sınır da düşer.`;
}

/** The equity of a year's last day without what the year itself has earned, which it didn't begin with. */
export function equityWithoutProfit(
  equity: Decimal,
  lines: readonly ParsedMizanLine[],
  sheet: BalanceSheet = buildBalanceSheet(lines),
): Decimal {
  const profit = Decimal.max(netResultFromBalance(sheet, lines).value ?? ZERO, ZERO);
  return Decimal.max(equity.minus(profit), ZERO);
}

/** The thin-capitalisation limit rests on the equity at the period's start (KVK md. 12), or on the nearest thing to it. */
export function chooseEquity({
  openingLines,
  openingSheet,
  declared,
  foundedOn,
  lines,
  periodEndEquity,
}: Candidates): EquityBasis {
  if (openingLines?.length) {
    const sheet = openingSheet ?? buildBalanceSheet(openingLines);
    const untaxed = untaxedEquityNote(openingLines, sheet);
    return {
      basis: 'donem_basi',
      value: sectionTotal(sheet, 'OZKAYNAK'),
      sources: sectionOf(sheet, 'OZKAYNAK')?.figure.sources ?? [],
      note: ['Dönem başı özkaynak açılış bilançosundan (önceki yıl sonu) alındı.', untaxed]
        .filter(Boolean)
        .join(' '),
      isEstimate: untaxed !== null,
    };
  }
  if (declared?.equity)
    return {
      basis: 'beyanname',
      value: declared.equity,
      sources: [],
      note: 'Dönem başı özkaynak beyannamenin örtülü sermaye tablosundaki öz sermaye tutarından alındı.',
      isEstimate: false,
    };
  if (foundedOn && lines)
    return { basis: 'donem_basi', sources: [], isEstimate: true, ...foundingEquity(lines, foundedOn) };
  return {
    basis: 'donem_sonu_tahmini',
    value: periodEndEquity,
    sources: [],
    note: 'Açılış bilançosu ve beyanname tutarı olmadığı için eşik dönem sonu özkaynakla tahmini hesaplandı; kanun dönem başı özkaynağı esas alır.',
    isEstimate: true,
  };
}
