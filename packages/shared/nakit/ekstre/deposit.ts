// A term deposit comes back with its interest, less the tax that the bank withholds: in one movement or in several.
import { compareKeys } from '../../dates/compare-keys.ts';
import { daysBetween } from '../../dates/iso-date.ts';
import { sumMinor } from '../../money/minor.ts';
import { foldText } from '../../text/folding.ts';
import type { BankMovement } from '../daily/moved-money.ts';
import type { UnexplainedMovement } from '../daily/paid-in-parts.ts';
import { DEPOSIT_WORDS } from '../flow-class-keywords.ts';
import type { EngineCashflowItem } from '../records/engine-records.ts';
import { cashflowMoney } from '../records/statuses.ts';
import {
  MOST_LATE_INTEREST,
  STATEMENT_MATCH_TOLERANCE_DAYS,
  STATEMENT_MAX_TOLERANCE_DAYS,
} from './limits.ts';
import { mostInterestOf } from './repayment.ts';

/** "Kredili mevduat" is an overdraft. */
const DEPOSIT = new RegExp(`(?<!kredili )\\bmevduat|\\b(?:${DEPOSIT_WORDS.replaceAll(', ', '|')})`);
const ITS_INTEREST = /\b(faiz|kar payi|stopaj|gelir vergisi|gv kesinti)/;

/** Whether a movement opened a deposit or brought it back, and not its interest or tax alone. */
export function movesDeposit(text: string): boolean {
  const folded = foldText(text);
  return DEPOSIT.test(folded) && (!ITS_INTEREST.test(folded) || /\banapara|\bkapa(?!li)/.test(folded));
}

interface DepositMovement {
  txDate: string;
  amountMinor: number;
}

/**
 * Of a period's movements of deposits, those whose other side lies outside it: their money only changed its account. What was
 * put away and came back within it left its interest, also where several deposits came back in one sum or one in parts.
 */
export function standingDeposits<Movement extends DepositMovement>(
  movements: readonly Movement[],
): Set<Movement> {
  const standing = new Set(movements);
  const sumOf = (some: readonly Movement[]) => some.reduce((sum, { amountMinor }) => sum + amountMinor, 0);
  const returns = movements.filter(({ amountMinor }) => amountMinor > 0);
  // A bank may show the interest beside what was put away.
  returns.sort((a, b) => compareKeys(a.txDate, b.txDate) || a.amountMinor - b.amountMinor);
  for (const back of returns) {
    if (!standing.has(back)) continue;
    const puts = [...standing].filter((put) => put.amountMinor < 0 && put.txDate < back.txDate);
    const interestOn = (some: readonly Movement[], backs = [back]) => sumOf(backs) / -sumOf(some) - 1;
    const partsOf = (put: Movement) =>
      returns.filter((one) => standing.has(one) && one.txDate > put.txDate && one.txDate <= back.txDate);
    const [found] = [
      ...puts
        .map((put) => ({ own: [put], backs: [back] }))
        .sort((a, b) => interestOn(a.own) - interestOn(b.own)),
      { own: puts, backs: [back] },
      ...puts.map((put) => ({ own: [put], backs: partsOf(put) })),
    ].filter(({ own, backs }) => {
      const interest = interestOn(own, backs);
      return interest >= 0 && interest <= mostInterestOf(own[0]?.txDate, back.txDate);
    });
    for (const one of found ? [...found.own, ...found.backs] : []) standing.delete(one);
  }
  return standing;
}

/** Money market funds, repo and papers that a bank keeps for the company, as it names them when they are bought or sold. */
const FUND = /\b(?:fonu?|ppf|repo|tahvil\w*|hazine bonosu|eurobond)\b/;
/** The state's funds take levies and give guarantees, and "Fon Gayrimenkul A.Ş." is a firm. */
const OTHER_FUND =
  /\b(?:destekleme|kredi garanti) fonu?\b|\bfon(?: (?!alis|alim|satis|satim|donus|portfoy)\w{2,}){1,5} (?:a s|as|anonim|ltd|limited)\b/g;
const TRADES = /\b(?:alis(?!veris)|alim|satis|satim|donus)/;
/** A bank books a trade by itself: what was sent came from a firm, whatever that is called. */
const IS_SENT = /\b(?:eft|havale\w*|hvl|fast|swift)\b/;
const ITS_COSTS = /\b(?:masraf|komisyon|ucret|bsmv|kupon)/;

/** The kind of account on whose balance a movement of another account tells: money went there or came back. */
export function savingsMovedBy(text: string): 'vadeli' | 'yatirim' | undefined {
  if (movesDeposit(text)) return 'vadeli';
  const folded = foldText(text);
  const isTrade =
    FUND.test(folded.replace(OTHER_FUND, '')) &&
    TRADES.test(folded) &&
    !ITS_COSTS.test(folded) &&
    !IS_SENT.test(folded);
  return isTrade ? 'yatirim' : undefined;
}

/** What the bank moved when a deposit that was expected back came, where that was noted by hand. */
export function returnedDeposits(
  items: readonly EngineCashflowItem[],
  known: ReadonlyMap<string, BankMovement>,
  movements: () => readonly UnexplainedMovement[],
): Map<string, BankMovement> {
  const returned = items.filter(
    (item) =>
      item.kind === 'tahsilat' &&
      cashflowMoney(item) === 'moved' &&
      !known.has(item.id) &&
      DEPOSIT.test(foldText(item.title)),
  );
  if (!returned.length) return new Map();
  const ofDays = Map.groupBy(
    movements().filter(
      // What goes out as a deposit is a new one, often of the same day.
      ({ text, amountMinor }) =>
        ITS_INTEREST.test(foldText(text)) || (amountMinor > 0 && DEPOSIT.test(foldText(text))),
    ),
    ({ bankAccountId, txDate }) => `${bankAccountId} ${txDate}`,
  );
  const left = new Set(
    [...ofDays.values()].filter((own) =>
      own.some(({ amountMinor, text }) => amountMinor > 0 && DEPOSIT.test(foldText(text))),
    ),
  );
  return new Map(
    returned.flatMap(({ id, companyId, currency, dueDate, settledOn, amountMinor: expected }) => {
      const fits = (own: readonly UnexplainedMovement[]): boolean => {
        const [first] = own;
        const lateDays = daysBetween(first?.txDate ?? '', settledOn ?? '') ?? Infinity;
        const came = Number(sumMinor(own.map(({ amountMinor }) => amountMinor)));
        return (
          first?.companyId === companyId &&
          first.currency === currency &&
          // What came before its day was an earlier deposit's.
          (daysBetween(dueDate, first.txDate) ?? -Infinity) >= -STATEMENT_MATCH_TOLERANCE_DAYS.value &&
          lateDays >= -STATEMENT_MATCH_TOLERANCE_DAYS.value &&
          lateDays <= STATEMENT_MAX_TOLERANCE_DAYS.value &&
          Math.abs(came / Number(expected) - 1) <= MOST_LATE_INTEREST.value
        );
      };
      const own = [...left].find(fits);
      const [first] = own ?? [];
      if (!own || !first) return [];
      left.delete(own);
      const { txDate: date, bankId, bankAccountId } = first;
      const amountMinor = sumMinor(own.map((movement) => movement.amountMinor));
      return [[id, { date, bankId, bankAccountId, amountMinor, applied: false }] as const];
    }),
  );
}
