/*
 * Builds the detailed income statement by walking the template and filling in the amounts of both
 * periods and the accounts behind them. Each period is first packed into a Side, which tells later
 * steps whether an income statement exists and why an amount is missing. With a statement, amounts
 * are looked up by item code; without one, the net profit comes from a given net figure or the
 * balance sheet, and the other items wait with a reason. The unreflected costs are inserted apart
 * from the template rows, at a place that depends on the current statement.
 */
import type { Figure } from '../../../money/figure.ts';
import { withOneResult } from '../balance/period-result.ts';
import { UNREFLECTED_LABEL } from '../income/lines.ts';
import {
  BALANCE_NET_PROFIT_ITEM_CODE,
  NET_PROFIT_ITEM_CODE,
  UNREFLECTED_COSTS_ITEM_CODE,
} from '../item-codes.ts';
import { type IncomeTemplateRow, TEKDUZEN_INCOME_TEMPLATE } from '../templates/income.ts';
import { accountRows } from './account-rows.ts';
import { TEKDUZEN_REASONS } from './reasons.ts';
import {
  type FormalTable,
  type FormalTableRow,
  indexLines,
  type LineIndex,
  lineFigure,
  presentMain,
  row,
  type StoredLines,
  waiting,
  withNote,
} from './row.ts';

export interface FormalIncomeInput {
  current: StoredLines | null;
  previous: StoredLines | null;
  /** There is a run to compare with, with or without an income statement. */
  hasPrevious: boolean;
  unavailableReason: string | null;
  balanceCurrent: StoredLines | null;
  balancePrevious: StoredLines | null;
  /** The net profits by which the runs go: the balance sheet's account may hold those of earlier years, too. */
  netCurrent?: Figure | null;
  netPrevious?: Figure | null;
}

/** The statements of one of the two periods. */
interface Side {
  income: LineIndex;
  balance: LineIndex;
  available: boolean;
  net: Figure | null;
  /** Why an amount is missing where there is no income statement. */
  reason: string;
}

/**
 * A net figure without a value is dropped, so that the balance sheet can stand in for it. An empty
 * income list counts as unavailable, just like null.
 */
const sideOf = (
  income: StoredLines | null,
  balance: StoredLines | null,
  net: Figure | null | undefined,
  reason: string,
): Side => ({
  net: net?.value ? net : null,
  income: indexLines(income),
  balance: indexLines(withOneResult(balance ?? [])),
  available: Boolean(income?.length),
  reason,
});

/** The detailed income statement with the accounts under its items. */
export function buildTekduzenIncomeStatement(input: FormalIncomeInput): FormalTable {
  const reason = input.unavailableReason ?? TEKDUZEN_REASONS.incomeUnavailable;
  const current = sideOf(input.current, input.balanceCurrent, input.netCurrent, reason);
  // Null means that there is no period to compare with, and the previous cells stay null. A period
  // that exists without an income statement gets a Side whose amounts wait with a reason.
  const previous = input.hasPrevious
    ? sideOf(
        input.previous,
        input.balancePrevious,
        input.netPrevious,
        TEKDUZEN_REASONS.previousIncomeUnavailable,
      )
    : null;
  const { value: template, basis } = TEKDUZEN_INCOME_TEMPLATE;
  const followingUnreflected = rowAfterUnreflected(input.current ?? []);
  return {
    code: 'gelir',
    title: 'Ayrıntılı Gelir Tablosu',
    basis,
    available: current.available,
    reason: current.available ? null : reason,
    rows: template.flatMap((item) => [
      ...(item.itemCode === followingUnreflected ? unreflectedRows(current, previous) : []),
      ...itemRows(item, current, previous),
    ]),
    notes: current.available ? [] : [reason],
  };
}

/** The unreflected costs stand where the statement counted them in. */
function rowAfterUnreflected(lines: StoredLines): string {
  const placeOf = (code: string) => lines.findIndex(({ itemCode }) => itemCode === code);
  // findIndex gives -1 for a missing line, which could pass the second test alone; the first one
  // sends that case to GT.DONEM_KARI. The places are positions in the stored lines, so these must
  // arrive in the statement's order.
  const unreflected = placeOf(UNREFLECTED_COSTS_ITEM_CODE);
  return unreflected >= 0 && unreflected < placeOf('GT.FAAL_KAR') ? 'GT.FAAL_KAR' : 'GT.DONEM_KARI';
}

function unreflectedRows(current: Side, previous: Side | null): FormalTableRow[] {
  const key = UNREFLECTED_COSTS_ITEM_CODE;
  // The current line gives the label, and the previous period's line is enough to show the block
  // when the current period has none.
  const line = current.income.get(key)?.[0] ?? previous?.income.get(key)?.[0];
  if (!line) return [];
  return [
    row({
      key,
      code: '',
      label: line.label || UNREFLECTED_LABEL,
      kind: 'grup',
      depth: 0,
      deduction: true,
      bridge: key,
      current: presentMain(lineFigure(current.income, key)),
      previous: previous && presentMain(lineFigure(previous.income, key)),
    }),
    ...itemAccounts(key, current, previous),
  ];
}

function itemRows(item: IncomeTemplateRow, current: Side, previous: Side | null): FormalTableRow[] {
  const { itemCode, code, label, kind, deduction } = item;
  // Judged by the current period alone, so a net profit taken from the balance sheet in the
  // previous period changes neither the bridge nor the note of the row. It is false, too, when
  // there is neither a net figure nor a balance sheet line.
  const fromBalance = netFromBalance(itemCode, current) !== undefined;
  return [
    row({
      key: itemCode,
      code,
      label,
      kind,
      depth: 0,
      deduction,
      bridge: fromBalance ? BALANCE_NET_PROFIT_ITEM_CODE : itemCode,
      current: mainValue(itemCode, current),
      previous: previous && mainValue(itemCode, previous),
      note: fromBalance ? TEKDUZEN_REASONS.incomeNetFromBalance : null,
    }),
    ...(kind === 'grup' ? itemAccounts(itemCode, current, previous) : []),
  ];
}

/** Without an income statement the balance sheet still tells the net profit. */
const netFromBalance = (itemCode: string, side: Side): Figure | undefined =>
  itemCode === NET_PROFIT_ITEM_CODE && !side.available
    ? (side.net ?? lineFigure(side.balance, BALANCE_NET_PROFIT_ITEM_CODE))
    : undefined;

function mainValue(itemCode: string, side: Side): Figure | null {
  if (side.available) return presentMain(lineFigure(side.income, itemCode));
  // Undefined for items other than the net profit, and for the net profit when the balance sheet
  // has no such line; both cases end up waiting with the side's reason.
  const net = netFromBalance(itemCode, side);
  return net ? withNote(net, TEKDUZEN_REASONS.incomeNetFromBalance) : waiting(side.reason);
}

const itemAccounts = (itemCode: string, current: Side, previous: Side | null): FormalTableRow[] =>
  accountRows({
    parentKey: itemCode,
    depth: 1,
    current: current.income.get(itemCode) ?? [],
    previous: previous?.income.get(itemCode) ?? [],
  });
