import type { Decimal } from '../../money/decimal.ts';
import { capitalized } from '../../text/folding.ts';
import {
  NET_PROFIT_ITEM_CODE,
  PROFIT_BEFORE_TAX_ITEM_CODE,
  TAX_PROVISION_ITEM_CODE,
} from '../tablolar/item-codes.ts';
import { profitObstacle } from './ratio-snapshot.ts';

type AmountOf = (itemCode: string) => Decimal | null;

const TAXED_ITEMS: readonly string[] = [TAX_PROVISION_ITEM_CODE, NET_PROFIT_ITEM_CODE];

/** Why a line of two income statements can't be set against each other: only one of them has its tax booked. */
export function taxObstacle(now: AmountOf, before: AmountOf): (itemCode: string) => string | null {
  const [current, previous] = [now, before].map((amountOf) => ({
    netProfit: amountOf(NET_PROFIT_ITEM_CODE),
    profitBeforeTax: amountOf(PROFIT_BEFORE_TAX_ITEM_CODE),
  }));
  const obstacle = current && previous && profitObstacle(current, previous);
  return (itemCode) => (obstacle && TAXED_ITEMS.includes(itemCode) ? `${capitalized(obstacle)}.` : null);
}
