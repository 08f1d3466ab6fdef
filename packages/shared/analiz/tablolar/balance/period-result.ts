import { ZERO } from '../../../money/decimal.ts';
import type { Figure } from '../../../money/figure.ts';
import { findGroup } from '../chart/groups.ts';
import { BALANCE_NET_PROFIT_ITEM_CODE } from '../item-codes.ts';
import { type AccountCredit, isResultMoved } from './result-moved.ts';

interface ResultLine {
  itemCode: string;
  label: string;
  isSynthetic: boolean;
  figure: Pick<Figure, 'sources'>;
}

const PROVISIONS_ITEM_CODE = 'PASIF.KVYK.37';

export const PERIOD_RESULT_LABEL = findGroup('59')?.name ?? '';
const EARLIER_RESULT = {
  itemCode: `${BALANCE_NET_PROFIT_ITEM_CODE}.ONCEKI`,
  label: 'Önceki Dönemin Henüz Aktarılmamış Sonucu',
};

/** Of the accounts behind the derived result and of the provisions. */
const creditsBehind = (lines: readonly ResultLine[]): AccountCredit[] =>
  lines
    .filter(({ itemCode, isSynthetic }) => isSynthetic || itemCode === PROVISIONS_ITEM_CODE)
    .flatMap(({ figure }) => figure.sources)
    .map(({ id, amount }) => ({ accountCode: id, credit: amount ?? ZERO }));

/**
 * The lines of a whole balance sheet with one item for the period's own result, closed or still open. Beside an open
 * result, accounts 590 and 591 hold that of the year before, unless only the tax on this one is still open.
 */
export function withOneResult<Line extends ResultLine>(lines: readonly Line[]): Line[] {
  const isResult = ({ itemCode }: Line) => itemCode === BALANCE_NET_PROFIT_ITEM_CODE;
  const isEarlier =
    lines.some((line) => isResult(line) && line.isSynthetic) && !isResultMoved(creditsBehind(lines));
  return lines.map((line) => {
    if (!isResult(line)) return line;
    return { ...line, ...(isEarlier && !line.isSynthetic ? EARLIER_RESULT : { label: PERIOD_RESULT_LABEL }) };
  });
}
