import { findGroup } from '../chart/groups.ts';
import { BALANCE_NET_PROFIT_ITEM_CODE } from '../item-codes.ts';

interface ResultLine {
  itemCode: string;
  label: string;
  isSynthetic: boolean;
}

export const PERIOD_RESULT_LABEL = findGroup('59')?.name ?? '';
const EARLIER_RESULT = {
  itemCode: `${BALANCE_NET_PROFIT_ITEM_CODE}.ONCEKI`,
  label: 'Önceki Dönemin Henüz Aktarılmamış Sonucu',
};

/**
 * The lines of a balance sheet with one line for the period's own result, closed or still open. Beside an open result,
 * accounts 590 and 591 still hold that of the year before.
 */
export function withOneResult<Line extends ResultLine>(lines: readonly Line[]): Line[] {
  const isResult = ({ itemCode }: Line) => itemCode === BALANCE_NET_PROFIT_ITEM_CODE;
  const isOpen = lines.some((line) => isResult(line) && line.isSynthetic);
  return lines.map((line) => {
    if (!isResult(line)) return line;
    return { ...line, ...(isOpen && !line.isSynthetic ? EARLIER_RESULT : { label: PERIOD_RESULT_LABEL }) };
  });
}
