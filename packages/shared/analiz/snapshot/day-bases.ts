/*
 * Adds up the trial balance lines that ratios counted in days rest on: trade receivables, stock
 * and trade payables. One helper picks the lines by account code and returns their sum together
 * with the sources and account codes behind it, so a figure can be traced back to its lines. The
 * work is a generator that pauses between the sums, which lets a caller spread it out; the plain
 * function runs the same steps in one go.
 */
import { atOnce } from '../../data/steps.ts';
import { type Decimal, toMoney } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import type { BalanceSide } from '../tablolar/chart/normal-side.ts';
import type { ParsedMizanLine } from '../tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '../tablolar/lines/source-refs.ts';
import { creditNetOf, debitNetOf, isUnder, sumOf } from '../tablolar/lines/sums.ts';

const CHART = '1 Sıra No.lu MSUGT, Tekdüzen Hesap Planı hesap açıklamaları';

/** Trade on credit: doubtful receivables and deposits are not waiting for a due date. */
export const DSO_RECEIVABLE_ACCOUNTS = defined<readonly string[]>(['120', '121', '122'], CHART, '2026-10-17');
/**
 * A code under 15 counts unless it is under 159 too: the excluded list is tested after this group.
 */
export const DIO_INVENTORY_GROUP = defined<string>('15', CHART, '2026-10-17');
/** Advances for orders are not stock yet. */
export const DIO_EXCLUDED_ACCOUNTS = defined<readonly string[]>(['159'], CHART, '2026-10-17');
export const DPO_PAYABLE_ACCOUNTS = defined<readonly string[]>(['320', '321'], CHART, '2026-10-17');

type BalanceLine = Pick<ParsedMizanLine, 'accountCode' | 'accountName' | 'debitBalance' | 'creditBalance'>;

export interface DayRatioBase {
  value: Decimal;
  sources: readonly SourceRef[];
  accounts: readonly string[];
}

export function baseOf(
  lines: readonly BalanceLine[],
  belongs: (accountCode: string) => boolean,
  side: BalanceSide,
): DayRatioBase {
  const netOf = side === 'borc' ? debitNetOf : creditNetOf;
  // Lines that net to zero drop out here, so they leave neither a source nor an account code
  // behind.
  const own = lines.filter((line) => belongs(line.accountCode.trim()) && !netOf(line).isZero());
  return {
    value: toMoney(sumOf(own, netOf)),
    sources: own.map((line) => mizanRef(line, toMoney(netOf(line)))),
    accounts: own.map(({ accountCode }) => accountCode.trim()),
  };
}

/** What the day ratios divide. The lines must hold each balance once, without parent accounts. */
export const dayRatioBases = (lines: readonly BalanceLine[]) => atOnce(dayRatioBasesInSteps(lines));

/**
 * The yields hand over no value and only mark places to pause; the three bases come with the
 * return.
 */
export function* dayRatioBasesInSteps(lines: readonly BalanceLine[]) {
  const receivables = baseOf(lines, (code) => isUnder(code, DSO_RECEIVABLE_ACCOUNTS.value), 'borc');
  yield;
  const inventory = baseOf(
    lines,
    (code) => isUnder(code, [DIO_INVENTORY_GROUP.value]) && !isUnder(code, DIO_EXCLUDED_ACCOUNTS.value),
    'borc',
  );
  yield;
  const payables = baseOf(lines, (code) => isUnder(code, DPO_PAYABLE_ACCOUNTS.value), 'alacak');
  return { receivables, inventory, payables };
}
