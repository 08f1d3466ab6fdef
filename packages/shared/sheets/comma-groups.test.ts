/*
 * Runs small sheets through `sheetWithoutCommaGroups` and then `readNumber`, so the amounts
 * compared are those a list's reader ends up with.
 */
import { expect, test } from 'vitest';
import { sheetWithoutCommaGroups } from './comma-groups.ts';
import { readNumber } from './list-cells.ts';
import type { Row } from './sheet.ts';

// "1,045,500" or "-1,250.50" proves the grouping for the whole sheet without a heading; "50,000"
// beside "750" needs one that names money, here "Borç".
test.each<[string, Row[], number[]]>([
  ['a million beside it', [['50,000'], ['1,045,500']], [50_000, 1_045_500]],
  ['kuruş behind a point', [['50,000 TL', '-1,250.50']], [50_000, -1250.5]],
  ['a heading, where no amount has kuruş', [['Borç'], ['50,000'], ['750']], [50_000, 750]],
  ['not where a comma stands before kuruş', [['Tutar'], ['50,000'], ['12,50']], [50, 12.5]],
  ['nor where three decimals do', [['Tutar'], ['50,000'], ['1.250,000']], [50, 1250]],
  ['nor in a rate', [['Döviz Kuru'], ['34,125']], [34.125]],
])('digits that a comma groups are told by %s', (_, rows, amounts) => {
  const cells = sheetWithoutCommaGroups({ name: '', rows }).rows.flat();
  expect(cells.flatMap((cell) => readNumber(cell).value?.toNumber() ?? [])).toEqual(amounts);
});
