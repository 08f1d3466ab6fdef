// A debt is often paid in several sums or from several accounts: no single movement has its amount, so none is matched with it.
import { addDays, daysBetween } from '../../dates/iso-date.ts';
import { sumMinor } from '../../money/minor.ts';
import { taxesNamedIn } from '../../parametre/tax-deadline.ts';
import { foldText } from '../../text/folding.ts';
import { isDiscountOf } from '../ekstre/discount.ts';
import { settlesEstimate } from '../ekstre/estimate.ts';
import {
  MANUAL_MATCH_WINDOW_DAYS,
  MOST_KEPT_BACK,
  MOST_LATE_INTEREST,
  MOST_SLIP_DUTIES_MINOR,
  MOST_WAGE_DUTIES,
  ROUND_MINOR,
  STATEMENT_MATCH_TOLERANCE_DAYS,
  STATEMENT_MAX_TOLERANCE_DAYS,
  TRANSFER_FEE,
} from '../ekstre/limits.ts';
import { namesAnybody, partiesNamed } from '../ekstre/matching/named-party.ts';
import { keywordsOf, numbersIn } from '../ekstre/matching/similarity.ts';
import { NAMES_PAPER, namesOtherCheque } from '../records/cheques.ts';
import { isDailySales } from './daily-sales.ts';
import { isForAnother, isNamedByBanks, namerOf, paysProduct } from './debt-names.ts';
import { dueWhileShown } from './due-while-shown.ts';
import { fewestThatAddUp } from './fewest-that-add-up.ts';
import { isDayOfNote, type MovedMoney } from './moved-money.ts';
import type { LiraMovement } from './paid-in-lira.ts';
import { paidTogether } from './paid-together.ts';
import type { StatementDays } from './told-by-statements.ts';
import type { PaidWages } from './wages/paid-wages.ts';

/** What moved on an account, and no record explains. */
export interface UnexplainedMovement extends LiraMovement {
  currency: string;
  /** A user has marked that nothing in the books stands for it. */
  standsAlone: boolean;
}

export interface PartlyPaid {
  companyId: string;
  currency: string;
  date: string;
  /** The day on which it was due, where `date` is the one on which it was noted. */
  dueDate?: string;
  /** Of a credit that is repaid on any day: what was paid until then is off it. */
  anyDayAfter?: string;
  /** The day on which it was planned: its whole amount may have been paid on any day since. */
  plannedOn?: string | undefined;
  /** A bank takes its interest with it, which nobody has planned as a part of it. */
  bearsInterest?: boolean;
  /** What the plan still counts; below zero when the company owes it. */
  amountMinor: bigint;
  /** The bank whose loan it is. */
  bankId: string | null;
  /** Of a loan without a plan, a part of which may be repaid on any day since it was used. */
  loanNo?: string | null;
  counterparty?: string | null;
  /** Whose cheque or note it is: his transfers are its money where they add up to it. */
  drawer?: string;
  title: string;
  /** The day that was entered when it was settled. */
  settledOn?: string | null;
  /** That day is the one on which it was noted, as the form offers it: the money may have moved before. */
  isDayOfNote?: boolean;
  /** It was settled by hand, or is a late collection on which nobody counts: it takes its movements, and none is told. */
  isUncounted: boolean;
  /**
   * It takes no parts alone: only what adds up to its amount, or what comes near it as a whole. Of a bank's loans another
   * one's instalment would look like a part, and of a cheque its charge.
   */
  takes?: 'sum' | 'whole';
  /** The only bank that can have paid it. */
  paidBy?: string | null;
}

const ofDebt = ({ takes }: PartlyPaid) =>
  takes === 'sum'
    ? [justPaying]
    : takes === 'whole'
      ? [justPaying, nearlyPaying]
      : [justPaying, repaying, nearlyPaying, partlyPaying];

/** Tells whether a movement names the number of another debt, and none of this one's. */
function othersNumbers(debts: readonly PartlyPaid[]) {
  const known = new Set(debts.flatMap(({ bankId, title }) => (bankId ? [] : numbersIn(title))));
  return ({ bankId, title }: PartlyPaid) => {
    const own = new Set(numbersIn(title));
    return ({ text }: UnexplainedMovement): boolean => {
      const named = bankId || !known.size ? [] : numbersIn(text).filter((number) => known.has(number));
      return named.length > 0 && !named.some((number) => own.has(number));
    };
  };
}

/** Tells whether a movement repays a part of this very loan: by its number or kind, or as the only one that it may be for. */
function repaysPartOf(debts: readonly PartlyPaid[]) {
  const loans = debts.flatMap((debt) => (debt.bankId ? { debt, names: namerOf(debt) } : []));
  return (debt: PartlyPaid, movement: UnexplainedMovement): boolean => {
    const text = foldText(movement.text);
    if (debt.loanNo === undefined || /\btaksi[dt]/.test(text)) return false;
    const meant = loans
      .filter((loan) => loan.debt.currency === movement.currency && loan.names(movement, false))
      .map((loan) => loan.debt);
    const ofNumber = meant.filter(({ loanNo }) => loanNo && text.includes(foldText(loanNo)));
    const ofKind = meant.filter(({ title }) => text.split(' ').includes(foldText(title).split(' ')[0] ?? ''));
    const [own, another] = [ofNumber, ofKind, meant].find(({ length }) => length > 0) ?? [];
    return own === debt && !another;
  };
}

const isRound = ({ amountMinor }: UnexplainedMovement): boolean => amountMinor % ROUND_MINOR.value === 0;

/** A bank's commission and the tax on it, which it takes by itself on the same day. */
function withItsTax(
  amountMinor: bigint,
  near: readonly UnexplainedMovement[],
): readonly UnexplainedMovement[] {
  for (const tax of near) {
    if (!/\bbsmv\b/.test(foldText(tax.text))) continue;
    const charge = near.find(
      (one) =>
        one !== tax &&
        one.txDate === tax.txDate &&
        one.bankAccountId === tax.bankAccountId &&
        BigInt(one.amountMinor) + BigInt(tax.amountMinor) === amountMinor,
    );
    if (charge) return [charge, tax];
  }
  return [];
}

/** Those that are the amount to the kuruş: one, or the fewest that add up to it. */
function justTheAmount(
  amountMinor: bigint,
  near: readonly UnexplainedMovement[],
  isNamed: (movement: UnexplainedMovement, isWhole: boolean) => boolean,
): readonly UnexplainedMovement[] {
  const namesNobody = ({ text }: UnexplainedMovement) => !keywordsOf(text).size;
  const whole = near.filter((one) => BigInt(one.amountMinor) === amountMinor);
  const own = whole.find((one) => isNamed(one, true)) ?? whole.find(namesNobody);
  if (own) return [own];
  const addUp = (some: readonly UnexplainedMovement[]) => {
    const exact = some.map((movement) => ({ movement, amountMinor: BigInt(movement.amountMinor) }));
    return fewestThatAddUp(exact, amountMinor).map(({ movement }) => movement);
  };
  const named = addUp(near.filter((one) => isNamed(one, false)));
  if (named.length) return named;
  // As the whole is, so are two sums that make just the amount known by what the title says.
  const titled = addUp(near.filter((one) => isNamed(one, true)));
  if (titled.length === 2) return titled;
  const charged = withItsTax(amountMinor, near);
  if (charged.length) return charged;
  // Odd sums that just fit together are no chance while they are two.
  const unnamed = addUp(near.filter((one) => namesNobody(one) && !isRound(one)));
  return unnamed.length === 2 ? unnamed : [];
}

/**
 * The movements that seem to have paid each debt, or a part of it. First each takes those that are just its amount; what is
 * left pays the one whose number it names, else the one that was due first.
 */
export function paidInParts<Debt extends PartlyPaid>(
  debts: readonly Debt[],
  movements: readonly UnexplainedMovement[],
): { debt: Debt; movements: readonly [UnexplainedMovement, ...UnexplainedMovement[]] }[] {
  const keyOf = (one: { companyId: string; currency: string; amountMinor: number | bigint }) =>
    `${one.companyId}:${one.currency}:${one.amountMinor < 0}`;
  const left = Map.groupBy(
    movements.filter(({ standsAlone }) => !standsAlone).toSorted((a, b) => a.txDate.localeCompare(b.txDate)),
    keyOf,
  );
  const namesOtherThan = othersNumbers(debts);
  const isPartOf = repaysPartOf(debts);
  const inOrder = debts
    .toSorted((a, b) => Number(b.isUncounted) - Number(a.isUncounted) || a.date.localeCompare(b.date))
    .map((debt) => {
      const { date, anyDayAfter, plannedOn, settledOn } = debt;
      const [names, isOfOther] = [namerOf(debt), namesOtherThan(debt)];
      const namesDrawer = debt.drawer
        ? namerOf({ bankId: null, counterparty: debt.drawer, title: '' })
        : () => false;
      const lastDay = settledOn
        ? addDays(settledOn, STATEMENT_MATCH_TOLERANCE_DAYS.value)
        : addDays(date, MANUAL_MATCH_WINDOW_DAYS.value);
      return {
        debt,
        isNamed: (movement: UnexplainedMovement, isWhole: boolean) =>
          names(movement, isWhole) && !isOfOther(movement),
        addsUp: (movement: UnexplainedMovement, isWhole: boolean) =>
          (names(movement, isWhole) || namesDrawer(movement, isWhole)) && !isOfOther(movement),
        isNear(movement: UnexplainedMovement, addsUp: boolean): boolean {
          const { txDate, amountMinor } = movement;
          // Who pays in parts begins when it is due, and it may be noted weeks later.
          const first =
            addsUp && debt.isDayOfNote && debt.dueDate && debt.dueDate < date ? debt.dueDate : date;
          if (debt.paidBy && movement.bankId !== debt.paidBy) return false;
          if (anyDayAfter !== undefined) return txDate > anyDayAfter;
          const isWhole = BigInt(amountMinor) === debt.amountMinor || isWithInterest(debt, amountMinor);
          const isAdvance = plannedOn && txDate >= plannedOn && (isWhole || isPartOf(debt, movement));
          return (
            (isAdvance || txDate >= addDays(first, -STATEMENT_MAX_TOLERANCE_DAYS.value)) && txDate <= lastDay
          );
        },
      };
    });
  const paidBy = new Map<Debt, readonly UnexplainedMovement[]>();
  for (const paying of [justPaying, repaying, nearlyPaying, partlyPaying])
    for (const claim of inOrder) {
      const { debt, isNear, isNamed } = claim;
      if (paidBy.has(debt) || !ofDebt(debt).includes(paying)) continue;
      // What was drawn again since is owed again.
      const cameIn = left.get(keyOf({ ...debt, amountMinor: -debt.amountMinor }));
      if (
        debt.anyDayAfter !== undefined &&
        cameIn?.some((movement) => isNear(movement, false) && isNamed(movement, false))
      )
        continue;
      const key = keyOf(debt);
      const own = left.get(key) ?? [];
      const taken = paying(
        claim,
        own.filter((movement) => isNear(movement, paying === justPaying)),
      );
      if (!taken.length) continue;
      paidBy.set(debt, taken);
      left.set(
        key,
        own.filter((movement) => !taken.includes(movement)),
      );
    }
  return inOrder.flatMap(({ debt }) => {
    const [first, ...others] = paidBy.get(debt) ?? [];
    return first && !debt.isUncounted ? [{ debt, movements: [first, ...others] }] : [];
  });
}

const isWithInterest = (
  { bearsInterest, amountMinor: owed }: Pick<PartlyPaid, 'bearsInterest' | 'amountMinor'>,
  amountMinor: number,
): boolean => bearsInterest === true && amountMinor < 0 && isDiscountOf(Number(-owed), -amountMinor);

interface Claim {
  debt: PartlyPaid;
  /** The whole is known by what only its title says, too. */
  isNamed(movement: UnexplainedMovement, isWhole: boolean): boolean;
  /** Named, as far as the sum is just its amount. */
  addsUp(movement: UnexplainedMovement, isWhole: boolean): boolean;
}

const justPaying = ({ debt, addsUp }: Claim, near: readonly UnexplainedMovement[]) =>
  justTheAmount(debt.amountMinor, near, addsUp);

/** A loan with the interest of its term belongs to that loan, not to a larger one as a part of it. */
const repaying = ({ debt, isNamed }: Claim, near: readonly UnexplainedMovement[]) => {
  const most = Number(-debt.amountMinor) * (1 + MOST_LATE_INTEREST.value);
  const whole = near.find(
    (one) => isWithInterest(debt, one.amountMinor) && -one.amountMinor <= most && isNamed(one, true),
  );
  return whole ? [whole] : [];
};

/**
 * What was noted for the movement's day, or afterwards, is the sum that its party's movement comes nearest to: one of them
 * has kept back a tax or a discount, or was charged more.
 */
function nearlyPaying(
  { debt: { settledOn, isDayOfNote, amountMinor }, isNamed }: Claim,
  near: readonly UnexplainedMovement[],
) {
  if (!settledOn) return [];
  const mostMore = amountMinor < 0n ? MOST_LATE_INTEREST.value : TRANSFER_FEE.value;
  return near
    .filter(({ txDate }) => isDayOfNote || txDate === settledOn)
    .map((movement) => ({ movement, more: movement.amountMinor / Number(amountMinor) - 1 }))
    .filter(
      ({ movement, more }) =>
        more >= -MOST_KEPT_BACK.value &&
        more <= mostMore &&
        isNamed(movement, Math.abs(more) <= TRANSFER_FEE.value),
    )
    .sort((a, b) => Math.abs(a.more) - Math.abs(b.more))
    .slice(0, 1)
    .map(({ movement }) => movement);
}

/** With a tax its accrual slip asks for stamp duties, which no return's tax holds. */
function mostOnSlip({ bankId, title, amountMinor }: PartlyPaid): number {
  const taxes = bankId ? new Set<string>() : taxesNamedIn(title);
  if (amountMinor > 0 || !taxes.size) return 0;
  const ofWages = taxes.has('muhtasar') ? MOST_WAGE_DUTIES.value : 0;
  return Number(-amountMinor) * (1 + ofWages) + MOST_SLIP_DUTIES_MINOR.value;
}

/** The first ones of its party that fit into it, as banks and late payers change the sums. */
function partlyPaying({ debt, isNamed }: Claim, near: readonly UnexplainedMovement[]) {
  const amount = debt.amountMinor < 0 ? -debt.amountMinor : debt.amountMinor;
  const fee = BigInt(Math.floor(Number(amount) * TRANSFER_FEE.value));
  let rest = amount;
  return near.filter((movement) => {
    const paid = BigInt(Math.abs(movement.amountMinor));
    const isWhole = rest === amount && paid >= amount - fee && paid <= amount + fee;
    const isLate =
      rest === amount &&
      movement.txDate > debt.date &&
      Number(paid) <= Number(amount) * (1 + MOST_LATE_INTEREST.value);
    const isRepaid = rest === amount && isWithInterest(debt, movement.amountMinor);
    const isOnSlip = rest === amount && Number(paid) <= mostOnSlip(debt);
    const isEstimated =
      rest === amount &&
      Math.abs(daysBetween(debt.date, movement.txDate) ?? Infinity) <= STATEMENT_MATCH_TOLERANCE_DAYS.value &&
      settlesEstimate({ ...debt, party: debt.counterparty, amountMinor: Number(amount) }, Number(paid));
    const isTooMuch =
      paid > rest &&
      !isEstimated &&
      !isRepaid &&
      !isOnSlip &&
      // A loan's instalment is taken to the kuruş; beside an invoice or a letter of credit the bank takes its commission.
      !(debt.amountMinor < 0 && (isLate || (isWhole && (!debt.bankId || isNamedByBanks(debt.title)))));
    if (isTooMuch || !isNamed(movement, isWhole || isEstimated)) return false;
    rest = paid < rest ? rest - paid : 0n;
    return true;
  });
}

/** What statements show of settled money whose account isn't known: its own movement or several, and what none of them holds. */
export function inPartsOfBank(
  moved: readonly MovedMoney[],
  movements: () => readonly UnexplainedMovement[],
  statements: readonly StatementDays[],
  wages: readonly PaidWages[],
): MovedMoney[] {
  const isAsked = ({ bankAccountId, withPapers, paidIn }: MovedMoney) =>
    !bankAccountId && !withPapers && !paidIn;
  const asked = moved.filter(isAsked);
  if (!asked.length) return [...moved];
  const { left, found: alone } = withoutRecorded(
    movements(),
    moved.filter(({ bankAccountId }) => !bankAccountId),
  );
  const named = asked
    .filter(({ source }) => !alone.has(source.id))
    .map((money) => ({
      ...money,
      money,
      title: money.title ?? '',
      settledOn: money.date,
      isDayOfNote: isDayOfNote(money),
      isUncounted: false,
    }))
    .filter((debt) => !isDailySales(debt));
  const together = paidTogether(named, left);
  const found = new Map([
    ...alone,
    ...together.flatMap(({ debts: own, movement }) =>
      own.map(({ source }) => [source.id, movement] as const),
    ),
  ]);
  const paying = new Set(together.map(({ movement }) => movement));
  const debts = named
    .filter(({ source }) => !found.has(source.id))
    .map((debt) => {
      const { source, bankId, title, amountMinor } = debt;
      if (amountMinor < 0n && PAPERS.includes(source.table ?? ''))
        return { ...debt, bankId: null, paidBy: bankId, counterparty: title, takes: 'whole' as const };
      return !bankId || isNamedByBanks(title) ? debt : { ...debt, paidBy: bankId, takes: 'sum' as const };
    });
  const showsDay = (accountId: string, day: string) =>
    statements.some(
      ({ bankAccountId, periodEnd, closingDate }) =>
        bankAccountId === accountId && (closingDate ?? periodEnd ?? '') >= day,
    );
  const restOf = (money: MovedMoney, own: readonly LiraMovement[]) => {
    const { amountMinor } = money;
    const rest = amountMinor - sumMinor(own.map((movement) => movement.amountMinor));
    const isOfDay = isDayOfNote(money) || own.every(({ txDate }) => txDate === money.date);
    const mostKept = isOfDay ? MOST_KEPT_BACK.value : TRANSFER_FEE.value;
    const isKept = Math.abs(Number(rest)) <= Math.abs(Number(amountMinor)) * mostKept;
    return isKept || rest > 0n !== amountMinor > 0n ? 0n : rest;
  };
  // The same party often pays twice within days, and a statement that ends before this money can't show it.
  const mayBeParts = (money: MovedMoney, own: readonly LiraMovement[]) =>
    !restOf(money, own) || own.some(({ bankAccountId }) => showsDay(bankAccountId, money.date));
  const parts = new Map<MovedMoney, readonly LiraMovement[]>(
    paidInParts(
      debts,
      left.filter((movement) => !paying.has(movement)),
    ).map(({ debt, movements }) => [debt.money, movements]),
  );
  const ofWages = new Map(wages.map(({ item, movements }) => [item.id, movements]));
  const isPaidInParts = (money: MovedMoney) => mayBeParts(money, parts.get(money) ?? []);
  const ofParts = new Set([...parts].flatMap(([money, own]) => (isPaidInParts(money) ? own : [])));
  const shown = dueWhileShown(
    named.flatMap(({ money }) =>
      found.has(money.source.id) || ofWages.has(money.source.id) || (parts.has(money) && isPaidInParts(money))
        ? []
        : money,
    ),
    left.filter((movement) => !paying.has(movement) && !ofParts.has(movement)),
    showsDay,
  );
  return moved.flatMap((money) => {
    const whole = isAsked(money) ? found.get(money.source.id) : undefined;
    // Many enter the day on which they noted it.
    if (whole && (!money.bankId || money.bankId === whole.bankId)) {
      const { txDate: date, bankId, bankAccountId } = whole;
      // Of a round sum that names nobody only its amount tells.
      const isGuess =
        (money.source.table === 'cheques' && namesOtherCheque(whole.text, money.title ?? '')) ||
        (isRound(whole) &&
          money.date > addDays(date, STATEMENT_MATCH_TOLERANCE_DAYS.value) &&
          !namerOf({ ...money, title: money.title ?? '' })(whole, true));
      return { ...money, ...(isGuess && { notedOn: money.date }), date, bankId, bankAccountId };
    }
    const due = shown.get(money);
    if (due && !due.isDoubtful) {
      const { txDate: date, bankId, bankAccountId } = due.movement;
      return { ...money, notedOn: money.date, date, bankId, bankAccountId };
    }
    const paidWages = isAsked(money) && ofWages.get(money.source.id);
    const own = paidWages || parts.get(money);
    if (!own) return due ? { ...money, perhapsParts: [due.movement] } : money;
    if (!paidWages && !mayBeParts(money, own)) return { ...money, perhapsParts: own };
    const rest = restOf(money, own);
    const isGuess =
      !paidWages && !rest && money.amountMinor !== sumMinor(own.map(({ amountMinor }) => amountMinor));
    return [
      ...own.map(({ amountMinor, txDate: date, bankId, bankAccountId }) => ({
        ...money,
        ...(isGuess && { notedOn: money.date }),
        date,
        bankId,
        bankAccountId,
        amountMinor: BigInt(amountMinor),
        leastMinor: undefined,
      })),
      ...(rest ? [{ ...money, amountMinor: rest, leastMinor: undefined }] : []),
    ];
  });
}

const PAPERS = ['cheques', 'promissory_notes'];

/** Whether what was noted so many days after the movement is its money: many enter the day on which they noted it. */
function isNotedLate(movement: UnexplainedMovement, money: MovedMoney): boolean {
  const { text, bankId } = movement;
  if (money.bankId && money.bankId !== bankId) return false;
  const isPaper = NAMES_PAPER.test(foldText(text));
  return (
    !isRound(movement) ||
    (!namesAnybody(text) && !isForAnother(text, money.title ?? '')) ||
    (isPaper && (money.bankId !== null || PAPERS.includes(money.source.table ?? ''))) ||
    (money.bankId !== null && paysProduct(text, ''))
  );
}

/** Takes out the movements whose money was entered by hand; `found` are theirs by the records' ids. */
export function withoutRecorded(
  movements: readonly UnexplainedMovement[],
  recorded: readonly MovedMoney[],
): { left: UnexplainedMovement[]; found: ReadonlyMap<string, UnexplainedMovement> } {
  const left = new Set(movements);
  const found = new Map<string, UnexplainedMovement>();
  // What was paid in parts is several sums of one record.
  const explained = new Set<MovedMoney>();
  const keyOf = (one: { companyId: string; currency: string; amountMinor: number | bigint }) =>
    `${one.companyId}:${one.currency}:${one.amountMinor}`;
  const ofAmount = Map.groupBy(movements, keyOf);
  const namesOtherThan = partiesNamed(recorded.flatMap(({ counterparty }) => counterparty ?? []));
  const all = recorded
    // What a cheque settled brought no money that day: the movement is another's.
    .filter(({ withPapers }) => !withPapers)
    .flatMap((money) =>
      (ofAmount.get(keyOf(money)) ?? []).map((movement) => {
        const lateDays = daysBetween(movement.txDate, money.date) ?? Infinity;
        const isNear = Math.abs(lateDays) <= STATEMENT_MATCH_TOLERANCE_DAYS.value;
        const isOfOtherBank = money.bankId !== null && money.bankId !== movement.bankId;
        const isNamed =
          namerOf({ ...money, title: money.title ?? '' })(movement, true) &&
          !namesOtherThan(keywordsOf(movement.text), money.counterparty);
        const isLate = lateDays > 0 && lateDays <= STATEMENT_MAX_TOLERANCE_DAYS.value;
        return { money, movement, lateDays, isLate, isNear, isOfOtherBank, isNamed };
      }),
    );
  // Whoever is named has paid it, though his money was noted days later than another's of the same amount.
  const ofNamed = new Set(
    all.flatMap(({ movement, isNamed, isNear, isLate }) => (isNamed && (isNear || isLate) ? movement : [])),
  );
  // Nor is what a party paid for several of its records the money of another's record of the same amount.
  const ofParties = recorded.filter(
    ({ bankId, counterparty, withPapers }) => !bankId && counterparty && !withPapers,
  );
  const together = paidTogether(
    ofParties.map((money) => ({ ...money, title: '', settledOn: money.date, isUncounted: false })),
    movements,
  );
  for (const { movement } of together) ofNamed.add(movement);
  const pairs = all
    .filter(({ money, movement, isLate, isNear, isNamed }) =>
      isNear ? isNamed || !ofNamed.has(movement) : isLate && isNotedLate(movement, money),
    )
    .sort(
      (a, b) =>
        Number(b.isNear) - Number(a.isNear) ||
        Number(a.isOfOtherBank) - Number(b.isOfOtherBank) ||
        Number(b.isNamed) - Number(a.isNamed) ||
        Math.abs(a.lateDays) - Math.abs(b.lateDays),
    );
  for (const { money, movement } of pairs) {
    if (explained.has(money) || !left.has(movement)) continue;
    explained.add(money);
    left.delete(movement);
    found.set(money.source.id, movement);
  }
  return { left: [...left], found };
}
