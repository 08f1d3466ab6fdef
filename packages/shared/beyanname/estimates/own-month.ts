// What of a month's trial balance is the month's own. Every account opens, moves and closes: opening + movements = closing.
// However the print tells the opening, and whenever earlier months are netted, that leaves one answer.
import { postedCode } from '../../analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, isUnder, linesUnder, sumOf } from '../../analiz/tablolar/lines/sums.ts';
import { holdsTurnoversAlone } from '../../analiz/tablolar/lines/turnovers-alone.ts';
import { Decimal, ZERO } from '../../money/decimal.ts';
import { taxesNamedIn } from '../../parametre/tax-deadline.ts';
import { isVatInLira } from '../../sheets/vat-rates.ts';
import { foldChars } from '../../text/folding.ts';
import { isAskedBack, isVatRefund, isWithheldVat, vatCarriedBy } from '../../vergi/kdv/carried.ts';
import { creditLessDebit, TURET_HESAPLAR, turetYaprakSatirlari } from './accounts.ts';
import { type CountedVat, nettedBySales, wasNettedSince, YUVARLAMA } from './vat-netting.ts';

const {
  devredenKdv,
  indirilecekKdv,
  hesaplananKdv,
  digerHesaplananKdv,
  odenecekVergi,
  satisIndirimleri,
  sermaye,
} = TURET_HESAPLAR.value;

/** Debits are positive. */
type Balances = ReadonlyMap<string, Decimal>;

export const isNettedVat = (line: ParsedMizanLine) =>
  isUnder(line.accountCode, [indirilecekKdv, hesaplananKdv]) || isWithheldVat(line);
export const isVatOwed = ({ accountCode, accountName }: ParsedMizanLine) =>
  isUnder(accountCode, [odenecekVergi]) && taxesNamedIn(accountName).has('kdv');
const isOfVat = (line: ParsedMizanLine) =>
  isNettedVat(line) || isVatOwed(line) || isUnder(line.accountCode, [devredenKdv]);

/** VAT that is paid within a month is mostly that of the month before, which then carried nothing on. */
export const paidVat = (lines: readonly ParsedMizanLine[]): Decimal =>
  sumOf(turetYaprakSatirlari(lines).filter(isVatOwed), ({ debitTotal = ZERO }) => debitTotal);

/** Whoever always owes VAT never carries any on. */
export const carriesVatOn = (lines: readonly ParsedMizanLine[]): boolean =>
  linesUnder(lines, [devredenKdv]).some(
    (line) => !debitNetOf(line).isZero() || line.debitTotal?.gt(0) || line.creditTotal?.gt(0),
  );

const balancesOf = (leaves: readonly ParsedMizanLine[]): Balances =>
  new Map(leaves.filter(isOfVat).map((line) => [postedCode(line), debitNetOf(line)]));

export const movementOf = (line: ParsedMizanLine) => creditLessDebit(line)?.neg() ?? ZERO;

/** Whole balances beside the days' own turnovers, as the capital proves. */
export const hasOpeningApart = (leaves: readonly ParsedMizanLine[]) =>
  linesUnder(leaves, [sermaye]).some(
    (line) => !debitNetOf(line).isZero() && !debitNetOf(line).equals(movementOf(line)),
  );

const openingsApart = (leaves: readonly ParsedMizanLine[]): Balances =>
  new Map(leaves.filter(isOfVat).map((line) => [postedCode(line), debitNetOf(line).minus(movementOf(line))]));

const totalOf = (lines: readonly ParsedMizanLine[], side: 'debitTotal' | 'creditTotal') =>
  sumOf(lines, (line) => line[side] ?? ZERO);

/** Above zero what would be carried on once the balances are netted, below it what would be payable. */
const positionOf = (leaves: readonly ParsedMizanLine[]) =>
  sumOf(
    leaves.filter((line) => isNettedVat(line) || isUnder(line.accountCode, [devredenKdv])),
    debitNetOf,
  );

const isOpen = (leaves: readonly ParsedMizanLine[]) =>
  [indirilecekKdv, hesaplananKdv].some((code) => !sumOf(linesUnder(leaves, [code]), debitNetOf).isZero());

/**
 * Many print a month before they net it, and date the netting back into it: the next month opens with what that left, not with
 * what had been printed. Null where neither 190 nor what is owed tells.
 */
function nettedSince(
  leaves: readonly ParsedMizanLine[],
  before: readonly ParsedMizanLine[],
  refunded: Decimal,
): boolean | null {
  const left = positionOf(before);
  const held = (all: readonly ParsedMizanLine[]) => linesUnder(all, [devredenKdv]);
  const stood = sumOf(held(before), debitNetOf);
  const settled = [indirilecekKdv, hesaplananKdv].every((code) => {
    const opening = sumOf(linesUnder(before, [code]), debitNetOf);
    const against = totalOf(linesUnder(leaves, [code]), opening.gt(0) ? 'creditTotal' : 'debitTotal');
    return against.gte(opening.abs());
  });
  // What was netted within the month was still open when that began.
  if (settled) return isOpen(leaves) ? false : null;
  if (!isOpen(leaves)) return null;
  if (!sumOf(held(leaves), debitNetOf).equals(stood)) return true;
  // An exporter may have asked all of it back.
  if (left.gte(0))
    return left.equals(stood) ? null : left.minus(stood).minus(refunded).abs().lte(YUVARLAMA.value);
  const taxes = linesUnder([...leaves, ...before], [odenecekVergi]);
  const isNamed = taxes.some(({ accountName }) => taxesNamedIn(accountName).size);
  // Where each tax has an account, VAT without one never became payable.
  if (!taxes.some(isVatOwed) && isNamed) return false;
  if (!taxes.length) return null;
  const bySales = isNamed ? null : nettedBySales(leaves, before);
  if (bySales !== null) return bySales;
  const owing = (all: readonly ParsedMizanLine[]) =>
    linesUnder(all, [odenecekVergi]).filter((line) => !isNamed || isVatOwed(line));
  const owed = sumOf(owing(before), debitNetOf).neg();
  // Taxes on one account are mostly paid together, which tells whether VAT was among them.
  if (!isNamed && totalOf(owing(leaves), 'debitTotal').equals(owed)) return false;
  // Of deliveries for export some became deferred in its place.
  const deferring = (all: readonly ParsedMizanLine[]) => [
    ...owing(all),
    ...linesUnder(all, [digerHesaplananKdv]).filter((line) => !isWithheldVat(line)),
  ];
  const stoodDeferred = sumOf(deferring(before), debitNetOf).neg().minus(left);
  if (totalOf(deferring(leaves), 'creditTotal').minus(stoodDeferred).abs().lte(YUVARLAMA.value)) return true;
  return totalOf(owing(leaves), 'creditTotal').gte(owed.minus(left).minus(1));
}

/** With what the accounts opened whose turnovers begin with that. */
function openingsWithin(
  leaves: readonly ParsedMizanLine[],
  before: readonly ParsedMizanLine[],
  refunded: Decimal,
  counted: CountedVat | null,
): Balances {
  const since =
    isOpen(before) && (nettedSince(leaves, before, refunded) ?? wasNettedSince(leaves, before, counted));
  if (!since) return balancesOf(before);
  const left = positionOf(before);
  const [held] = linesUnder(before, [devredenKdv]);
  const [owed] = before.filter(isVatOwed);
  // The rest was deferred.
  const most = totalOf(leaves.filter(isVatOwed), 'creditTotal').neg();
  const due = owed && Decimal.max(debitNetOf(owed).plus(Decimal.min(left, ZERO)), most);
  return new Map([
    ...(held ? [[postedCode(held), Decimal.max(left, ZERO)] as const] : []),
    ...(owed && due ? [[postedCode(owed), due] as const] : []),
  ]);
}

/**
 * Turnovers alone never tell what they began with. But what is netted is what was counted: an account of the month before that is
 * cleared by exactly what had moved there was open until then.
 */
function openingsAlone(leaves: readonly ParsedMizanLine[], before: readonly ParsedMizanLine[]): Balances {
  const now = new Map(leaves.map((line) => [postedCode(line), line]));
  // Some move what was carried on to 191 and clear it there with the rest.
  const given = totalOf(linesUnder(leaves, [devredenKdv]), 'creditTotal');
  return new Map(
    before.filter(isNettedVat).flatMap((line) => {
      const { debitTotal = ZERO, creditTotal = ZERO } = line;
      const own = now.get(postedCode(line));
      if (!own || debitTotal.equals(creditTotal)) return [];
      const [debit, credit] = [own.debitTotal ?? ZERO, own.creditTotal ?? ZERO];
      const isCleared = (counted: Decimal, against: Decimal, since: Decimal) =>
        !counted.isZero() && (against.equals(counted) || against.equals(counted.plus(since)));
      const opening = isCleared(creditTotal, debit, credit)
        ? creditTotal.neg()
        : isCleared(debitTotal, credit, debit) ||
            isCleared(debitTotal, credit.minus(given), debit.minus(given))
          ? debitTotal
          : ZERO;
      return [[postedCode(line), opening] as const];
    }),
  );
}

interface Month {
  vat: readonly Omit<Moved, 'opening'>[];
  isOpen: boolean;
  /** What 190 gave. */
  given: Decimal;
  refunded: Decimal;
  carried: Decimal;
  /** What was carried on or asked back, less what became payable. */
  left: Decimal;
  /** What became payable on an account that names no tax: VAT may be among it. */
  unnamedDue: Decimal;
  /** Sales that came back, perhaps with their VAT. */
  returned: Decimal;
}

/** Some move what was carried into a month to 191 and net it there: then 191 falls short of explaining what was left. */
function movedToDeductible(month: Month): Decimal {
  const { vat, isOpen: isMonthOpen, given, refunded, carried, left, unnamedDue, returned } = month;
  const under = (code: string) => vat.filter(({ line }) => isUnder(line.accountCode, [code]));
  if (given.lte(0)) return ZERO;
  if (isMonthOpen) return sumOf(under(indirilecekKdv), ({ credit }) => credit).equals(given) ? given : ZERO;
  const withheld = vat.filter(({ line }) => /tevkif/.test(foldChars(line.accountName)));
  const ofBuyers = sumOf(withheld, ({ line, debit, credit }) =>
    isUnder(line.accountCode, [hesaplananKdv]) ? debit.plus(credit) : debit,
  );
  const explained = carried
    .plus(sumOf(under(indirilecekKdv), ({ debit }) => debit))
    .minus(sumOf(under(hesaplananKdv), ({ credit }) => credit));
  const restsOf = (moved: Decimal) =>
    [ZERO, ofBuyers].map((own) => explained.plus(own).minus(moved).minus(left));
  const isNothing = (rest: Decimal) =>
    rest.abs().lte(YUVARLAMA.value) || (returned.gt(0) && isVatInLira(rest.neg(), returned));
  const mayBeDue = left.isZero() && unnamedDue.gt(0);
  // Where VAT is the month's only tax, it is all that became payable.
  const isAllDue = (moved: Decimal) =>
    mayBeDue && restsOf(moved).some((rest) => isNothing(rest.plus(unnamedDue)));
  const isExplainedBy = (moved: Decimal) =>
    restsOf(moved).some((rest) => isNothing(rest) || (mayBeDue && rest.lt(0) && rest.abs().lte(unnamedDue)));
  const isMoved = (moved: Decimal) =>
    isAllDue(moved) ? !isAllDue(ZERO) : !isExplainedBy(ZERO) && isExplainedBy(moved);
  // An exporter's refund may have been given by 190, too.
  return [given, given.minus(refunded)].find((moved) => moved.gt(0) && isMoved(moved)) ?? ZERO;
}

interface Moved {
  line: ParsedMizanLine;
  opening: Decimal;
  debit: Decimal;
  credit: Decimal;
}

export interface OwnMonth {
  lines: readonly ParsedMizanLine[];
  carried: Decimal;
  /** VAT of the month before was owed or paid, so nothing was carried on from it, whatever its books opened with. */
  hadToPay: boolean;
  /** The month before wasn't netted yet: an exporter may ask some of it back. */
  isMost: boolean;
}

const withMovement = (line: ParsedMizanLine, debitTotal: Decimal, creditTotal: Decimal): ParsedMizanLine => {
  const balance = debitTotal.minus(creditTotal);
  return {
    ...line,
    debitTotal,
    creditTotal,
    debitBalance: Decimal.max(balance, ZERO),
    creditBalance: Decimal.max(balance.neg(), ZERO),
  };
};

/** What became payable within the month where one account holds every tax. */
function unnamedDueOf(
  leaves: readonly ParsedMizanLine[],
  before: readonly ParsedMizanLine[],
  isWithin: boolean,
): Decimal {
  const taxes = linesUnder(leaves, [odenecekVergi]);
  if (taxes.some(({ accountName }) => taxesNamedIn(accountName).size)) return ZERO;
  const stood = isWithin ? sumOf(linesUnder(before, [odenecekVergi]), debitNetOf).neg() : ZERO;
  return totalOf(taxes, 'creditTotal').minus(Decimal.max(stood, ZERO));
}

/** What the month's netting asked back, on the first account of refunds. */
function askedBack(
  lines: readonly ParsedMizanLine[],
  before: readonly ParsedMizanLine[] | null,
  isWithin: boolean,
): ParsedMizanLine[] {
  const refunds = (all: readonly ParsedMizanLine[]) => turetYaprakSatirlari(all).filter(isVatRefund);
  const own = refunds(lines);
  const stood = isWithin ? sumOf(refunds(before ?? []), debitNetOf) : ZERO;
  const debitTotal = Decimal.max(totalOf(own, 'debitTotal').minus(stood), ZERO);
  return own.slice(0, 1).map((line) => ({ ...line, debitTotal }));
}

/**
 * The month's lines without the VAT with which they began and without its netting, and what was carried into the month. Null
 * where nothing tells the opening; `lastCarried` is what the return of the month before carries on.
 */
export function ownMonth(
  lines: readonly ParsedMizanLine[],
  before: readonly ParsedMizanLine[] | null,
  lastCarried: Decimal | null,
  counted: CountedVat | null = null,
): OwnMonth | null {
  const leaves = turetYaprakSatirlari(lines).filter((line) => !isAskedBack(line));
  const ofVat = leaves.filter(isOfVat);
  if (ofVat.some(({ debitTotal, creditTotal }) => !debitTotal || !creditTotal)) return null;
  const earlier = before && turetYaprakSatirlari(before).filter((line) => !isAskedBack(line));
  const isApart = hasOpeningApart(leaves);
  const isWithin = !isApart && !holdsTurnoversAlone(lines, before);
  const isAlone = !isApart && !isWithin;
  if (!isApart && !earlier) return null;
  const refunds = askedBack(lines, before, isWithin);
  const openings = isApart
    ? openingsApart(leaves)
    : isWithin
      ? openingsWithin(leaves, earlier ?? [], totalOf(refunds, 'debitTotal'), counted)
      : openingsAlone(leaves, earlier ?? []);
  const codes = new Set(ofVat.map(postedCode));
  const missed = (earlier ?? []).filter(
    (line) => !codes.has(postedCode(line)) && !(openings.get(postedCode(line)) ?? ZERO).isZero(),
  );
  if (isWithin && missed.some((line) => !isVatOwed(line))) return null;

  const moved: Moved[] = [
    ...ofVat.map((line) => {
      const opening = openings.get(postedCode(line)) ?? ZERO;
      const [debit, credit] = [line.debitTotal ?? ZERO, line.creditTotal ?? ZERO];
      if (!isWithin) return { line, opening, debit, credit };
      return {
        line,
        opening,
        // What was asked back since was no part of the opening.
        debit: isUnder(line.accountCode, [devredenKdv])
          ? Decimal.max(debit.minus(opening), ZERO)
          : debit.minus(Decimal.max(opening, ZERO)),
        credit: credit.plus(Decimal.min(opening, ZERO)),
      };
    }),
    ...(isApart
      ? []
      : missed.map((line) => ({
          line,
          opening: openings.get(postedCode(line)) ?? ZERO,
          debit: ZERO,
          credit: ZERO,
        }))),
  ];
  if (moved.some(({ debit, credit }) => debit.lt(0) || credit.lt(0))) return null;

  const vat = moved.filter(({ line }) => isNettedVat(line));
  const held = moved.filter(({ line }) => isUnder(line.accountCode, [devredenKdv]));
  const stood = sumOf(held, ({ opening }) => opening);
  const stands = isAlone
    ? stood.plus(sumOf(held, ({ debit, credit }) => debit.minus(credit)))
    : sumOf(held, ({ line }) => debitNetOf(line));
  const opened = sumOf(vat, ({ opening }) => opening);
  const stoodBefore = isAlone ? sumOf(linesUnder(earlier ?? [], [devredenKdv]), debitNetOf) : stood;
  const position = stoodBefore.plus(opened);
  const beganOpen = vat.some(({ opening }) => !opening.isZero());
  const isSettled = vat.every(({ opening, debit, credit }) =>
    (opening.gt(0) ? credit : debit).gte(opening.abs()),
  );
  const own = vat.map(({ line, opening, debit, credit }) =>
    isSettled
      ? {
          line,
          debit: debit.plus(Decimal.min(opening, ZERO)),
          credit: credit.minus(Decimal.max(opening, ZERO)),
        }
      : { line, debit, credit },
  );
  const stillOpen = sumOf(own, ({ debit, credit }) => debit.minus(credit).abs());
  const isMonthOpen = stillOpen.times(2).gt(sumOf(own, ({ debit, credit }) => Decimal.max(debit, credit)));
  const told = !isAlone && (isMonthOpen ? isSettled && stands : !beganOpen && stood);
  const left = isAlone ? vatCarriedBy(earlier ?? []) : position;
  const carried = Decimal.max(told || (lastCarried ?? left), ZERO);
  const change = isMonthOpen ? ZERO : isAlone ? stands.minus(opened) : stands.minus(carried);
  const earlierDue = !isMonthOpen && beganOpen ? Decimal.max(position.neg(), ZERO) : ZERO;
  const due = sumOf(
    moved.filter(({ line }) => isVatOwed(line)),
    ({ credit }) => credit,
  ).minus(earlierDue);
  const again = movedToDeductible({
    unnamedDue: unnamedDueOf(leaves, earlier ?? [], isWithin),
    vat: own,
    isOpen: isMonthOpen,
    given: sumOf(held, ({ credit }) => credit),
    refunded: totalOf(refunds, 'debitTotal'),
    returned: sumOf(linesUnder(leaves, [satisIndirimleri]), movementOf),
    carried,
    left: (isAlone ? carried.plus(change) : stands).plus(totalOf(refunds, 'debitTotal')).minus(due),
  });
  const through = own.find(
    ({ line, debit, credit }) =>
      isUnder(line.accountCode, [indirilecekKdv]) && Decimal.min(debit, credit).gte(again),
  );
  return {
    carried,
    isMost: carried.gt(0) && !(isMonthOpen && told) && (beganOpen || (!isApart && isOpen(earlier ?? []))),
    hadToPay: moved.some(
      ({ line, debit, credit }) => isVatOwed(line) && (debit.gt(0) || (isMonthOpen && credit.gt(0))),
    ),
    lines: [
      ...leaves.filter((line) => !isOfVat(line) && !isVatRefund(line)),
      ...refunds,
      ...own.map((one) => {
        const twice = one === through ? again : ZERO;
        return withMovement(one.line, one.debit.minus(twice), one.credit.minus(twice));
      }),
      ...held.slice(0, 1).map(({ line }) => ({
        ...withMovement(line, Decimal.max(change, ZERO), Decimal.max(change.neg(), ZERO)),
        debitBalance: Decimal.max(isAlone ? carried.plus(change) : stands, ZERO),
        creditBalance: ZERO,
      })),
      ...moved
        .filter(({ line }) => isVatOwed(line))
        .map(({ line, credit }, index) =>
          withMovement(line, ZERO, index ? credit : Decimal.max(credit.minus(earlierDue), ZERO)),
        ),
    ],
  };
}
