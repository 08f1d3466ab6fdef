// What one company of a view paid another moved on the accounts of both, also where only one of them noted it. Else the
// money would be gone from a group that still has it, or be there twice, while one balance is older than the other.
import { isPastDue } from '../../banka/kredi/product.ts';
import { daysBetween } from '../../dates/iso-date.ts';
import { sharesWord } from '../../text/party-key.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS } from '../ekstre/limits.ts';
import { leavesGroup, sisterFinder } from '../promises/sister-money.ts';
import { chequeMoney, isOpenCheque } from '../records/cheques.ts';
import type { EngineCashflowItem, EngineCheque } from '../records/engine-records.ts';
import { isOpenCashflowItem } from '../records/statuses.ts';
import { BALANCE_MAX_AGE_DAYS } from '../thresholds.ts';
import { fewestThatAddUp } from './fewest-that-add-up.ts';
import type { MovedMoney } from './moved-money.ts';

/** What the two records of a cheque or note have in common. */
export const paperMark = ({ chequeNo, isNote }: EngineCheque): string =>
  `${isNote ? 'senet' : 'cek'}${chequeNo.replace(/\D/g, '')}`;

/** Passed on, or sold to a bank before its day: its drawer pays somebody else. */
export const wasGivenAway = (cheque: EngineCheque): boolean =>
  chequeMoney(cheque) === 'ended' ||
  (chequeMoney(cheque) === 'moved' &&
    cheque.direction === 'alinan' &&
    (cheque.settledOn ?? cheque.dueDate) < cheque.dueDate);

/** What a company paid a sister, or got of her, on its own account. */
export interface SisterMovement {
  money: MovedMoney;
  sister: string;
}

interface Records {
  companies: readonly { id: string; name: string }[];
  papers: readonly EngineCheque[];
  items: readonly EngineCashflowItem[];
  /** What a statement shows of one company's account, and no balance of the other one can hold. */
  lines: readonly SisterMovement[];
  asOf: string;
}

interface Transfer extends SisterMovement, Pick<MovedMoney, 'amountMinor'> {}

const isOtherSide = ({ money, sister }: Transfer, other: Transfer): boolean =>
  sister === other.money.companyId &&
  other.sister === money.companyId &&
  money.currency === other.money.currency &&
  money.amountMinor > 0n !== other.money.amountMinor > 0n &&
  Math.abs(daysBetween(money.date, other.money.date) ?? Infinity) <= BALANCE_MAX_AGE_DAYS.value;

/** Those that only one of the two companies noted, be it that the other one did so in parts. */
function notedByOne(transfers: readonly Transfer[]): Transfer[] {
  const left = new Set(transfers);
  const exactly = (others: readonly Transfer[], minor: bigint) =>
    others.filter(({ amountMinor }) => amountMinor === minor).slice(0, 1);
  for (const find of [exactly, fewestThatAddUp<Transfer>])
    for (const one of transfers) {
      if (!left.has(one)) continue;
      const others = [...left].filter((other) => isOtherSide(one, other));
      const found = find(others, -one.amountMinor);
      for (const other of found.length ? [one, ...found] : []) left.delete(other);
    }
  return [...left];
}

export function withSisterMoves(
  moved: readonly MovedMoney[],
  { companies, papers, items, lines, asOf }: Records,
): MovedMoney[] {
  if (companies.length < 2) return [...moved];
  const sisterCalled = sisterFinder(companies);
  const paperById = new Map(papers.map((paper) => [paper.id, paper]));
  const keyOf = (paper: EngineCheque) => `${paper.currency}:${paper.amountMinor}:${paperMark(paper)}`;
  const givenAway = new Set(papers.filter(wasGivenAway).map(keyOf));
  const partyOf = ({ source, counterparty }: MovedMoney) => {
    const paper = paperById.get(source.id);
    if (!paper) return counterparty;
    return givenAway.has(keyOf(paper)) ? null : paper.counterparty;
  };
  const transfers = moved.flatMap((money) => {
    const sister = sisterCalled(money.companyId, partyOf(money));
    return sister ? [{ money, sister, amountMinor: money.amountMinor }] : [];
  });
  const nameOf = new Map(companies.map(({ id, name }) => [id, name]));
  /** The other company's own record still counts. */
  const isAwaited = ({ money, sister }: SisterMovement) => {
    const isIn = money.amountMinor < 0n;
    const isOf = (record: EngineCheque | EngineCashflowItem) =>
      record.companyId === sister &&
      leavesGroup(record) &&
      record.currency === money.currency &&
      record.amountMinor === (isIn ? -money.amountMinor : money.amountMinor) &&
      !(isIn && isPastDue(record.dueDate, asOf)) &&
      (!record.counterparty || sharesWord(record.counterparty, nameOf.get(money.companyId) ?? ''));
    return (
      items.some(
        (item) => isOpenCashflowItem(item) && item.kind === (isIn ? 'tahsilat' : 'odeme') && isOf(item),
      ) ||
      papers.some(
        (paper) => isOpenCheque(paper) && paper.direction === (isIn ? 'alinan' : 'yazilan') && isOf(paper),
      )
    );
  };
  const atSister = ({ money, sister }: SisterMovement): MovedMoney => ({
    ...money,
    companyId: sister,
    bankId: null,
    bankAccountId: null,
    amountMinor: -money.amountMinor,
  });
  const unnamed = new Set(
    moved.filter(({ source, counterparty }) => {
      const paper = paperById.get(source.id);
      if (paper) return !paper.counterparty && !givenAway.has(keyOf(paper));
      return !counterparty && source.table !== 'payments';
    }),
  );
  /** The other company noted it, too, but not from whom it came or to whom it went. */
  const isNotedWithoutName = ({ money, sister }: SisterMovement): boolean => {
    const same = [...unnamed].find(
      ({ companyId, currency, date, amountMinor }) =>
        companyId === sister &&
        currency === money.currency &&
        amountMinor === -money.amountMinor &&
        Math.abs(daysBetween(date, money.date) ?? Infinity) <= BALANCE_MAX_AGE_DAYS.value,
    );
    return same ? unnamed.delete(same) : false;
  };
  const lacking = notedByOne(transfers).filter((one) => !isAwaited(one) && !isNotedWithoutName(one));
  const told = [...moved, ...lacking.map(atSister)];
  const left = new Set(told);
  /** Some record of either company tells of it, or several do. */
  const isRecorded = ({ money, sister }: SisterMovement): boolean => {
    const near = [...left].filter(
      ({ companyId, currency, date, amountMinor }) =>
        companyId === sister &&
        currency === money.currency &&
        amountMinor > 0n !== money.amountMinor > 0n &&
        Math.abs(daysBetween(date, money.date) ?? Infinity) <= STATEMENT_MATCH_TOLERANCE_DAYS.value,
    );
    const found = fewestThatAddUp(near, -money.amountMinor);
    for (const one of found) left.delete(one);
    return found.length > 0;
  };
  return [...told, ...lines.filter((line) => !isRecorded(line) && !isAwaited(line)).map(atSister)];
}
