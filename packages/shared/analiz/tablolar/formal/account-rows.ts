/*
 * Merges the stored lines of two periods into one row per account code, null where a period lacks
 * the code. The label and the deduction flag come from the current period first, then from the
 * previous one.
 */
import { compareText } from '../../../text/folding.ts';
import { type AccountSlice, accountSlices } from '../lines/account-slices.ts';
import { type FormalTableRow, row, type StoredLines } from './row.ts';

interface AccountsOfRow {
  parentKey: string;
  depth: number;
  current: StoredLines;
  previous: StoredLines;
}

const slicesOf = (lines: StoredLines): ReadonlyMap<string, AccountSlice> =>
  accountSlices(lines.map(({ figure }) => figure));

/** The accounts of either period behind a row, in the order of their codes. */
export function accountRows({ parentKey, depth, current, previous }: AccountsOfRow): FormalTableRow[] {
  const now = slicesOf(current);
  const before = slicesOf(previous);
  // The set keeps a code once when both periods have it; with 100 now and 102 before, two rows
  // follow, each with one empty side.
  const codes = [...new Set([...now.keys(), ...before.keys()])].sort(compareText);
  return codes.map((code) => {
    const described = now.get(code) ?? before.get(code);
    return row({
      key: `${parentKey}.${code}`,
      code,
      label: described?.label ?? code,
      kind: 'hesap',
      depth,
      deduction: described?.deduction ?? false,
      bridge: code,
      parentKey,
      current: now.get(code)?.figure ?? null,
      previous: before.get(code)?.figure ?? null,
    });
  });
}
