import { atOnce, type Steps } from '../../../data/steps.ts';
import { type Decimal, toMoney, ZERO } from '../../../money/decimal.ts';
import { formatTRY } from '../../../text/display.ts';
import type { StatementWarning } from '../balance/balance-sheet.ts';
import { UNREFLECTED_COSTS_ITEM_CODE } from '../item-codes.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';
import { accountSum, debitNetOf, isUnder, linesUnder, sumOf } from '../lines/sums.ts';
import { maliyetZinciriKontrol } from './cost-chain.ts';
import type { IncomeLine, IncomeStatement } from './income-statement.ts';
import { GROUPS, type IncomeLineCode } from './items.ts';
import { incomeLines, isEstimate } from './lines.ts';
import type { UncostedSales } from './uncosted-sales.ts';
import { allocateUnreflected } from './unreflected-costs.ts';

/** Income accounts that no line of the statement takes. */
export const UNPLACED_INCOME_WARNING = 'GELIR_TABLOSU_DISI_HESAP';

const STATEMENT_ACCOUNTS = Object.values(GROUPS).flat();
const CLOSING_ACCOUNTS = ['690', '692'];

/** Lays the income and expense accounts out as a statement; open cost accounts count where they belong. */
export const buildIncomeStatement = (
  lines: readonly ParsedMizanLine[],
  uncosted: UncostedSales | null = null,
): IncomeStatement => atOnce(incomeStatementInSteps(lines, uncosted));

export function* incomeStatementInSteps(
  lines: readonly ParsedMizanLine[],
  uncosted: UncostedSales | null = null,
): Steps<IncomeStatement> {
  const classSix = linesUnder(lines, ['6']);
  const open = classSix.filter((line) => !debitNetOf(line).isZero());
  // The tax provision stays on 691 when the income has been moved to 690: alone it is no statement.
  const earning = STATEMENT_ACCOUNTS.filter((account) => !GROUPS['GT.VERGI'].includes(account));
  const earned = linesUnder(open, earning);
  if (!earned.length || isHalfClosed(open, earned)) return unavailable(reasonWithout(lines));

  // Each line of the statement looks through all accounts: of a long trial balance few belong to it.
  const chain = maliyetZinciriKontrol(linesUnder(lines, ['15', '17', '35', '6', '7']), uncosted);
  yield;
  const unreflectedAllocation = allocateUnreflected(lines);
  yield;
  const unplaced = unplacedIn(open);
  const unplacedNote = unplacedText(unplaced);
  const statement = yield* incomeLines(classSix, unreflectedAllocation, { ...chain, unplacedNote });
  const amountOf = (code: IncomeLineCode) =>
    statement.find(({ itemCode }) => itemCode === code)?.amount ?? ZERO;
  const costOf = (code: IncomeLineCode): Decimal => ZERO.minus(amountOf(code));
  return {
    available: true,
    lines: statement,
    netSales: amountOf('GT.NET_SATIS'),
    grossProfit: amountOf('GT.BRUT_KAR'),
    operatingProfit: amountOf('GT.FAAL_KAR'),
    financeExpense: costOf('GT.FIN_GIDER'),
    profitBeforeTax: amountOf('GT.DONEM_KARI'),
    taxProvision: costOf('GT.VERGI'),
    netProfit: amountOf('GT.NET_KAR'),
    unreflectedCosts: costOf(UNREFLECTED_COSTS_ITEM_CODE),
    unreflectedAllocation,
    estimated: statement.some(isEstimate),
    netProfitReliable: !chain.kopuk,
    maliyetZinciriKopuk: chain.kopuk,
    periodicInventory: chain.aralikliEnvanter,
    profitEstimateNote: chain.aralikliEnvanterAciklama ?? chain.aciklama ?? unplacedNote,
    warnings: unplacedWarning(unplaced),
  };
}

/** Between two closing entries one side is on 690 already, and the other alone would be a huge loss or profit. */
function isHalfClosed(open: readonly ParsedMizanLine[], earned: readonly ParsedMizanLine[]): boolean {
  const [first, ...others] = earned.map((line) => debitNetOf(line).isNegative());
  return (
    linesUnder(open, CLOSING_ACCOUNTS).length > 0 &&
    others.every((isIncome) => isIncome === first) &&
    // A balancing entry on 690 takes the accounts of the statement back to zero together.
    !sumOf(open, debitNetOf).isZero()
  );
}

const hasSpent = ({ debitTotal, debitBalance, creditBalance }: ParsedMizanLine): boolean =>
  Boolean(debitTotal?.gt(0)) || !debitBalance.equals(creditBalance);

/**
 * A new company, an investment or unfinished works that sell nothing yet: their books aren't closed, though no income account is
 * open. Costs that were carried to the works are even by then, and have moved.
 */
export const spendsBeforeIncome = (lines: readonly ParsedMizanLine[]): boolean =>
  linesUnder(lines, ['7']).some(hasSpent) &&
  linesUnder(lines, ['6']).every(
    ({ debitTotal, creditTotal }) => debitTotal?.isZero() && creditTotal?.isZero(),
  );

function reasonWithout(lines: readonly ParsedMizanLine[]): string {
  if (spendsBeforeIncome(lines))
    return accountSum(lines, ['7'], 'borc').isZero()
      ? 'Gelir tablosu üretilemedi: dönemde gelir yok, giderler de süren işlere ya da yatırımlara aktarılmış.'
      : 'Gelir tablosu üretilemedi: dönemde gelir yok. 7. sınıf hesaplardaki giderler bilançoda dönem zararıdır.';
  return linesUnder(lines, ['6']).length
    ? 'Gelir tablosu üretilemedi: mizandaki gelir ve gider hesapları (6. sınıf) kapatılmış. Kapanış kayıtlarından önceki mizanı yükleyin.'
    : 'Gelir tablosu üretilemedi: mizanda gelir ve gider hesabı (6. sınıf) yok.';
}

export const unavailable = (reason: string): IncomeStatement => ({
  available: false,
  reason,
  lines: [],
  netSales: ZERO,
  grossProfit: ZERO,
  operatingProfit: ZERO,
  financeExpense: ZERO,
  profitBeforeTax: ZERO,
  taxProvision: ZERO,
  netProfit: ZERO,
  unreflectedCosts: ZERO,
  unreflectedAllocation: [],
  estimated: false,
  netProfitReliable: true,
  maliyetZinciriKopuk: false,
  periodicInventory: false,
  profitEstimateNote: null,
  warnings: [],
});

export const incomeLine = (statement: IncomeStatement, itemCode: string): IncomeLine | undefined =>
  statement.lines.find((line) => line.itemCode === itemCode);

/** Net sales and cost of sales straight from the accounts, open production costs included. */
export function salesAndCostOfSales(lines: readonly ParsedMizanLine[]): {
  netSales: Decimal;
  costOfSales: Decimal;
} {
  const unreflected = allocateUnreflected(lines).find(({ target }) => target === 'SMM')?.amount ?? ZERO;
  return {
    netSales: accountSum(lines, [...GROUPS['GT.BRUT_SATIS'], ...GROUPS['GT.SATIS_IND']], 'alacak'),
    costOfSales: toMoney(accountSum(lines, GROUPS['GT.SMM'], 'borc').plus(unreflected)),
  };
}

const unplacedIn = (open: readonly ParsedMizanLine[]) =>
  open.filter(
    ({ accountCode }) => !isUnder(accountCode.trim(), [...STATEMENT_ACCOUNTS, ...CLOSING_ACCOUNTS]),
  );

/**
 * An adjustment for inflation that still waits on 698, as a rule. The profit changes once it is booked, but for that of 2023,
 * which belongs to the profit of earlier years (VUK geç. md. 33): no line of the statement can hold it before.
 */
function unplacedText(lines: readonly ParsedMizanLine[]): string | null {
  const balances = lines.map((line) => {
    const net = debitNetOf(line);
    return `${line.accountCode.trim()} ${formatTRY(net.abs())} ${net.isNegative() ? 'alacak' : 'borç'}`;
  });
  return balances.length
    ? `Kâr, gelir tablosunun hiçbir kalemine girmeyen hesapların bakiyesini içermez (${balances.join(', ')}); bu hesaplar kapatılınca değişebilir.`
    : null;
}

function unplacedWarning(lines: readonly ParsedMizanLine[]): StatementWarning[] {
  const codes = lines.map(({ accountCode }) => accountCode.trim());
  if (!codes.length) return [];
  return [
    {
      code: UNPLACED_INCOME_WARNING,
      message: `Gelir tablosunun hiçbir kalemine girmeyen hesaplar bakiye veriyor: ${codes.join(', ')}. Tutarları gelir tablosunda yer almaz.`,
      detail: { codes },
    },
  ];
}
