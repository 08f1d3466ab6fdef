// What fell due while a statement shows its account, and was noted only afterwards, has mostly moved on those days. Then the
// statement has a movement that no other record explains.
import { payDayOf } from '../../dates/due-day.ts';
import { daysBetween } from '../../dates/iso-date.ts';
import { foldText } from '../../text/folding.ts';
import {
  MANUAL_MATCH_WINDOW_DAYS,
  MOST_KEPT_BACK,
  MOST_LATE_INTEREST,
  MOST_SOLD_ON_ARRIVAL,
  STATEMENT_MATCH_TOLERANCE_DAYS,
  TRANSFER_FEE,
} from '../ekstre/limits.ts';
import { namesAnybody, namesIn, partiesNamed } from '../ekstre/matching/named-party.ts';
import { keywordsOf } from '../ekstre/matching/similarity.ts';
import { isBetweenAccounts, isExchange } from '../ekstre/own-transfers.ts';
import { isForAnother, namerOf, sharesPurpose } from './debt-names.ts';
import { isDayOfNote, type MovedMoney } from './moved-money.ts';
import type { UnexplainedMovement } from './paid-in-parts.ts';
import { isBatch } from './paid-together.ts';

export interface ShownMovement {
  movement: UnexplainedMovement;
  /** It may as well be other money: nothing but its day and size speaks for the record. */
  isDoubtful: boolean;
}

const SENT = /\b(?:eft|havale|hvl|fast|swift|transfer)\b/;

/** How a movement's words fit a record, the best first, and which share of the record's amount it may then be. */
interface Fit {
  fits(money: MovedMoney, movement: UnexplainedMovement): boolean;
  least: number;
  most: number;
  isDoubtful?: true;
  /** Only where no other movement fits as well. */
  isAlone?: true;
}

const [fee, kept] = [TRANSFER_FEE.value, MOST_KEPT_BACK.value];
const usual = { least: 1 - kept, most: 1 + MOST_LATE_INTEREST.value };
const same = { least: 1 - fee, most: 1 + fee };

const namesParty = ({ title: _, ...money }: MovedMoney, movement: UnexplainedMovement): boolean =>
  namerOf({ ...money, title: '' })(movement, true);
const isAbroad = ({ currency }: MovedMoney): boolean => currency !== 'TRY';
const isSent = ({ text }: UnexplainedMovement): boolean => SENT.test(foldText(text));

/** "Gümrük vergisi" and "GÜMRÜK TAHSİLATI" have more in common than how money is paid. */
const sharesName = ({ title = '' }: MovedMoney, { text }: UnexplainedMovement): boolean => {
  const said = new Set(namesIn(text));
  return namesIn(title).some((word) => said.has(word) && !word.startsWith('vergi'));
};

const FITS: readonly Fit[] = [
  // What paid several invoices is larger than the one that was recorded.
  { fits: namesParty, least: 1 - kept, most: Infinity },
  {
    fits: (money, movement) => isAbroad(money) && money.amountMinor > 0n && namesParty(money, movement),
    least: 1 - MOST_SOLD_ON_ARRIVAL.value,
    most: 1,
  },
  { fits: (money, movement) => namerOf({ ...money, title: money.title ?? '' })(movement, true), ...usual },
  // An order for many parties pays some of which no record tells.
  { fits: (money, movement) => !money.bankId && isBatch(movement), least: 1, most: Infinity },
  {
    fits: ({ title = '' }, { text }) => !namesAnybody(text) && sharesPurpose(text, title),
    ...usual,
    isAlone: true,
  },
  { fits: sharesName, ...usual, isDoubtful: true },
  // Foreign names are spelled in many ways.
  { fits: (money, movement) => isAbroad(money) && isSent(movement), ...same },
  {
    fits: ({ title = '' }, movement) =>
      isSent(movement) && !namesAnybody(movement.text) && !isForAnother(movement.text, title),
    ...usual,
    isAlone: true,
  },
  { fits: (_, movement) => isSent(movement), ...same, isDoubtful: true },
];

const sizeOf = (amount: bigint | number): number => Math.abs(Number(amount));

/** The movements that seem to be the money of what was noted late. */
export function dueWhileShown(
  noted: readonly MovedMoney[],
  movements: readonly UnexplainedMovement[],
  showsDay: (bankAccountId: string, day: string) => boolean,
): ReadonlyMap<MovedMoney, ShownMovement> {
  const left = new Map(
    movements
      .filter(({ standsAlone, text }) => !standsAlone && !isExchange(text) && !isBetweenAccounts(text))
      .map((movement) => [movement, sizeOf(movement.amountMinor)]),
  );
  const namesOther = partiesNamed(noted.flatMap(({ counterparty }) => counterparty ?? []));
  const asked = noted.flatMap((money) => {
    const payDay = isDayOfNote(money) && money.dueDate && payDayOf(money.dueDate);
    if (!payDay) return [];
    // What no statement of its month had settled may as well have been paid late, when it was noted.
    const isOld = (daysBetween(payDay, money.date) ?? 0) > MANUAL_MATCH_WINDOW_DAYS.value;
    const near = [...left.keys()].filter(
      (movement) =>
        movement.companyId === money.companyId &&
        movement.currency === money.currency &&
        movement.amountMinor > 0 === money.amountMinor > 0n &&
        Math.abs(daysBetween(payDay, movement.txDate) ?? Infinity) <= STATEMENT_MATCH_TOLERANCE_DAYS.value &&
        showsDay(movement.bankAccountId, payDay) &&
        !(isOld && isBatch(movement)) &&
        !namesOther(keywordsOf(movement.text), money.counterparty),
    );
    return near.length ? { money, near, isOld, size: sizeOf(money.amountMinor) } : [];
  });
  asked.sort((a, b) => b.size - a.size);
  const found = new Map<MovedMoney, ShownMovement>();
  for (const { fits, least, most, isDoubtful = false, isAlone = false } of FITS)
    for (const { money, near, isOld, size } of asked) {
      if (found.has(money)) continue;
      const shareOf = (movement: UnexplainedMovement) => (left.get(movement) ?? 0) / size;
      const [first, another] = near
        .filter(
          (movement) => shareOf(movement) >= least && shareOf(movement) <= most && fits(money, movement),
        )
        .sort((a, b) => Math.abs(shareOf(a) - 1) - Math.abs(shareOf(b) - 1));
      if (!first) continue;
      const isOther = (isAlone && another !== undefined) || (isOld && shareOf(first) > usual.most);
      found.set(money, { movement: first, isDoubtful: isDoubtful || isOther });
      left.set(first, most === Infinity ? (left.get(first) ?? 0) - size : 0);
    }
  return found;
}
