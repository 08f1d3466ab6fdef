import { type Decimal, ZERO } from '../../../money/decimal.ts';
import { debitSum, type GroupSum, isPositive } from '../lines/group-sum.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';
import { hasTurnovers, linesUnder, sumOf } from '../lines/sums.ts';

const STOCK = ['150', '151', '152', '153', '157'];
/** Costs of services, and of all kinds under option 7/B: what was used is sold. What is made may still lie in the warehouse. */
const USED_UP = ['74', '79'];
const MADE = ['71', '72', '73'];
/** Of what was bought hardly as much goes back to the sellers. */
const ISSUED_SHARE = 0.25;

interface IssuedGoods {
  /** What waits on class 7 for its reflection. */
  open: GroupSum;
  isMaker: boolean;
  /** None where balances alone are known. */
  issued: Decimal | null;
}

/** Goods that were taken out of stock as a cost of class 7: the result has them, and the reflection brings them to 62x. */
export function issuedToCosts(lines: readonly ParsedMizanLine[]): IssuedGoods | null {
  const open = debitSum(lines, [...USED_UP, ...MADE]);
  if (!isPositive(open)) return null;
  const isMaker = isPositive(debitSum(lines, MADE));
  const stock = linesUnder(lines, STOCK);
  if (!hasTurnovers(lines)) return { open, isMaker, issued: null };
  const issued = sumOf(stock, ({ creditTotal }) => creditTotal ?? ZERO);
  const received = sumOf(stock, ({ debitTotal }) => debitTotal ?? ZERO);
  const isWhollyBooked = linesUnder(lines, ['7']).some(({ debitTotal }) => debitTotal?.eq(issued));
  const isProven =
    issued.gt(0) && issued.lte(open.value) && (isWhollyBooked || issued.gte(received.times(ISSUED_SHARE)));
  return isProven ? { open, isMaker, issued } : null;
}
