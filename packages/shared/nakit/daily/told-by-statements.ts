// A statement shows all that moved on its account: money that isn't among it came to another one, or left that.
import { addDays, daysBetween, localDateIso } from '../../dates/iso-date.ts';
import { defined } from '../../money/defined.ts';
import { foldText } from '../../text/folding.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS } from '../ekstre/limits.ts';
import { namesAnybody } from '../ekstre/matching/named-party.ts';
import { isBetweenAccounts } from '../ekstre/own-transfers.ts';
import { NAMES_PAPER } from '../records/cheques.ts';
import type { EngineBalance } from '../records/engine-records.ts';
import { isPaidIn } from './daily-sales.ts';
import { namerOf } from './debt-names.ts';
import type { MovedMoney } from './moved-money.ts';
import type { UnexplainedMovement } from './paid-in-parts.ts';
import { isBatch } from './paid-together.ts';

interface Loaded extends StatementDays {
  balanceId: string | null;
  openingMinor: number | null;
  createdAt: string;
}

const FIRST_MOVEMENTS_APART = defined(
  2,
  'Aynı günlerin ekstreleri ilk hareketleriyle başlar; az işleyen hesapların ilk hareketi birkaç gün ayrılır.',
  '2026-01-01',
);

/**
 * Who brings the accounts' statements together has them all end on one day: one whose last movement is older, and that
 * names no day of its closing balance, shows that nothing moved since.
 */
export function withSharedEnds<Statement extends Loaded>(statements: readonly Statement[]): Statement[] {
  const loadedOn = ({ createdAt }: Statement) => localDateIso(new Date(createdAt));
  const endOf = ({ closingDate, periodEnd }: Statement) => closingDate ?? periodEnd ?? '';
  const together = Map.groupBy(statements, (statement) => `${statement.companyId}:${loadedOn(statement)}`);
  return [...together.values()].flatMap((loaded) => {
    return loaded.map((statement) => {
      const start = statement.periodStart ?? '';
      const isLast = !loaded.some(
        ({ bankAccountId, periodStart }) =>
          bankAccountId === statement.bankAccountId && (periodStart ?? '') > start,
      );
      // Their first movements are days apart; one that begins long before the others is of another time, as a past month's is.
      const latestStart = isLast && start ? addDays(start, FIRST_MOVEMENTS_APART.value) : start;
      const ofSameDays = loaded.filter(({ periodStart }) => (periodStart ?? '') <= latestStart);
      const last = ofSameDays.map(endOf).sort().at(-1) ?? '';
      // The day on which it was loaded wasn't over.
      const [shared = ''] = [last, addDays(loadedOn(statement), -1)].sort();
      return statement.closingDate || shared <= endOf(statement)
        ? statement
        : { ...statement, closingDate: shared };
    });
  });
}

/** The days of an account that a statement shows. */
export interface StatementDays {
  companyId: string;
  bankAccountId: string;
  periodStart: string | null;
  periodEnd: string | null;
  closingDate: string | null;
}

/** Adds to each balance that came from a statement from when and until when that one shows its account. */
export function heldByStatements(statements: readonly Loaded[]) {
  const byBalance = new Map(statements.map((statement) => [statement.balanceId, statement]));
  return (balance: EngineBalance): EngineBalance => {
    const { closingDate, periodStart, openingMinor = null } = byBalance.get(balance.id) ?? {};
    return {
      ...balance,
      heldUntil: closingDate ?? undefined,
      shownFrom: periodStart ?? undefined,
      openedWithMinor: openingMinor === null ? undefined : BigInt(openingMinor),
    };
  };
}

const magnitude = (minor: bigint) => (minor < 0n ? -minor : minor);

const isNear = ({ companyId, currency, txDate }: UnexplainedMovement, money: MovedMoney): boolean =>
  companyId === money.companyId &&
  currency === money.currency &&
  Math.abs(daysBetween(txDate, money.date) ?? Infinity) <= STATEMENT_MATCH_TOLERANCE_DAYS.value;

/** Whether a movement's words leave room for the money: no cheque comes with what is paid in, and nobody's transfer with another's. */
function mayName({ title = '', source, ...money }: MovedMoney, movement: UnexplainedMovement): boolean {
  const { text } = movement;
  if (isBatch(movement) || namerOf({ ...money, title })(movement, true)) return true;
  const isPaper = source.table === 'cheques' || source.table === 'promissory_notes';
  return isPaper ? NAMES_PAPER.test(foldText(text)) : !namesAnybody(text) && !isPaidIn(text);
}

/** Alone, or with what moved in the same sum. */
const mayHold = (movement: UnexplainedMovement, money: MovedMoney): boolean =>
  movement.amountMinor > 0 === money.amountMinor > 0n &&
  magnitude(BigInt(movement.amountMinor)) >= magnitude(money.leastMinor ?? money.amountMinor) &&
  isNear(movement, money) &&
  mayName(money, movement);

/** Names the accounts on which money without an account didn't move. */
export function toldByStatements(
  moved: readonly MovedMoney[],
  statements: readonly StatementDays[],
  movements: () => readonly UnexplainedMovement[],
): MovedMoney[] {
  const isAsked = ({ bankAccountId }: MovedMoney) => !bankAccountId;
  if (!statements.length || !moved.some(isAsked)) return [...moved];
  const asked = Map.groupBy(moved.filter(isAsked), ({ amountMinor }) => amountMinor);
  const byAccount = Map.groupBy(
    movements().filter(({ text }) => !isBetweenAccounts(text)),
    ({ bankAccountId }) => bankAccountId,
  );
  /** A movement of just the amount of some record is that one's money. */
  const isOf = (movement: UnexplainedMovement, money: MovedMoney) => {
    const owners = asked.get(BigInt(movement.amountMinor))?.filter((one) => isNear(movement, one)) ?? [];
    return owners.length ? owners.includes(money) : mayHold(movement, money);
  };
  return moved.map((money) => {
    if (!isAsked(money)) return money;
    const silent = statements.filter(
      ({ companyId, bankAccountId, periodStart, periodEnd, closingDate }) =>
        companyId === money.companyId &&
        periodStart !== null &&
        periodStart <= money.date &&
        (closingDate ?? periodEnd ?? '') >= money.date &&
        !byAccount.get(bankAccountId)?.some((movement) => isOf(movement, money)),
    );
    return { ...money, notOn: silent.map(({ bankAccountId }) => bankAccountId) };
  });
}
