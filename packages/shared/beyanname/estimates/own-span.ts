// What the trial balance of several months tells of their VAT. What one month carries on pays none of an earlier one's VAT, so
// netting them at once tells too little. But the accounts keep what each month did: what they were carried into, deducted and
// made payable, less what they reckoned and asked back, is what they carry on.
import { postedCode } from '../../analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, linesUnder, sumOf } from '../../analiz/tablolar/lines/sums.ts';
import { holdsTurnoversAlone } from '../../analiz/tablolar/lines/turnovers-alone.ts';
import { Decimal, HUNDRED, ZERO } from '../../money/decimal.ts';
import { taxesNamedIn } from '../../parametre/tax-deadline.ts';
import { isVatInLira, VAT_RATES } from '../../sheets/vat-rates.ts';
import { isAskedBack, isVatRefund } from '../../vergi/kdv/carried.ts';
import { creditLessDebit, TURET_HESAPLAR, topla, turetYaprakSatirlari } from './accounts.ts';
import { hasOpeningApart, isVatOwed, movementOf } from './own-month.ts';
import {
  atLeastNothing,
  creditsOf,
  debitsOf,
  isHeld,
  isOfPosition,
  isOfVat,
  type Lines,
  type Openings,
  withoutOpenings,
} from './vat-lines.ts';
import {
  isDeferring,
  type Netted,
  vatTurnovers,
  wasNettedSince,
  withheldOnAccounts,
  YUVARLAMA,
} from './vat-netting.ts';

const { devredenKdv, indirilecekKdv, hesaplananKdv, odenecekVergi, satisIndirimleri } = TURET_HESAPLAR.value;

export interface OwnSpan {
  /** Without the VAT with which they began, what was moved from 190 to 191 and what buyers withheld. */
  lines: Lines;
  /** What was carried into the first month; null where nothing tells. */
  carried: Decimal | null;
  /** VAT had to be paid that an excess from before would have covered: nothing was carried in, whatever the books opened with. */
  hadToPay: boolean;
  /** The month before wasn't netted yet: an exporter may have asked some of it back. */
  isMost: boolean;
  /** What is left out of 391: what buyers withheld, and what came back with sales. */
  withheld: Decimal;
  /** The sales that came back with their VAT. */
  returned: Decimal;
  /** VAT of several rates may have come back with sales: 391 holds it, and what was made payable may, too. */
  mayHoldReturned: 'hesaplanan' | 'odenecek' | null;
  /** Null where more months than the last aren't netted. */
  netted: Netted | null;
  /** The last month isn't netted yet. */
  isOpen: boolean;
}

const isNothing = (amount: Decimal) => amount.abs().lte(YUVARLAMA.value);

const openingsOf = (lines: Lines, openingOf: (line: ParsedMizanLine) => Decimal): Openings =>
  new Map(lines.filter(isOfVat).map((line) => [postedCode(line), openingOf(line)]));

/** The last month before is often netted after its trial balance was printed, and some of its VAT asked back. */
function onceNetted(leaves: Lines, before: Lines, isWithin: boolean): Openings {
  const all = [...before, ...leaves];
  const [held, owed] = [all.find(isHeld), all.find(isVatOwed)];
  const left = sumOf(before.filter(isOfPosition), debitNetOf);
  const most = debitsOf(leaves.filter(isHeld));
  const position = isWithin ? Decimal.min(left, most) : left;
  const stood = sumOf(before.filter(isVatOwed), debitNetOf);
  return new Map([
    ...openingsOf(before.filter(isVatRefund), debitNetOf),
    ...(held ? [[postedCode(held), atLeastNothing(position)] as const] : []),
    ...(owed ? [[postedCode(owed), stood.plus(Decimal.min(position, ZERO))] as const] : []),
  ]);
}

interface Turnovers {
  own: Lines;
  /** What 191 and 391 tell together with what was made payable and asked back, less what the accounts have changed by. */
  rest: Decimal;
  withheld: Decimal;
  payable: Decimal;
  /** What 190 gave. */
  given: Decimal;
}

function turnoversOf(own: Lines): Turnovers {
  const { calculated, deductible } = vatTurnovers(own);
  const payable = creditsOf(own.filter(isVatOwed));
  const moved = sumOf(own.filter(isOfPosition), movementOf);
  return {
    own,
    payable,
    withheld: withheldOnAccounts(own),
    given: creditsOf(own.filter(isHeld)),
    rest: deductible.tutar
      .minus(calculated.tutar)
      .plus(payable)
      .minus(debitsOf(own.filter(isVatRefund)))
      .minus(moved),
  };
}

const returnedSales = (own: Lines) => topla(own, [satisIndirimleri], creditLessDebit).tutar.neg();

/** Sales whose VAT is what 391 reckoned too much; none where that is something else. */
function returnedWith(vat: Decimal, own: Lines): Decimal {
  const returned = returnedSales(own);
  return !isNothing(vat) && isVatInLira(vat, returned) ? returned : ZERO;
}

/** More than this can't have come back with sales. */
const mostReturned = (own: Lines): Decimal =>
  returnedSales(own)
    .times(Math.max(...VAT_RATES))
    .div(HUNDRED)
    .plus(YUVARLAMA.value);

interface Solution {
  payable: Decimal;
  /** What 191 was debited with and is deducted elsewhere: carried VAT that was moved there, or goods sent back. */
  twice: Decimal;
  withheld: Decimal;
  mayHoldReturned?: boolean;
}

/** Where each tax has an account: what is left over was moved to 191, or withheld by buyers. */
function solveNamed({ rest, withheld, payable, given, own }: Turnovers): Solution | null {
  const ofAccounts = isNothing(rest) ? ZERO : withheld;
  const twice = rest.plus(ofAccounts);
  if (isNothing(twice)) return { payable, twice: ZERO, withheld: ofAccounts };
  if (twice.gt(0) && twice.lte(given.plus(YUVARLAMA.value))) return { payable, twice, withheld: ofAccounts };
  if (!own.some(isVatOwed) && returnedWith(twice.neg(), own).isZero()) return null;
  return twice.gt(0) ? null : { payable, twice: ZERO, withheld: rest.neg() };
}

/** Where one account holds every tax, the rest is what VAT was made payable, unless carried VAT may have been moved to 191. */
function solveNameless({ rest, withheld, given, own }: Turnovers): Solution | null {
  const most = creditsOf(linesUnder(own, [odenecekVergi])).plus(YUVARLAMA.value);
  const hasReturned = returnedSales(own).gt(0);
  const ways = (isNothing(given) ? [ZERO] : [ZERO, given]).flatMap((twice): (Solution | null)[] => {
    const payable = twice.minus(rest).minus(withheld);
    const isPossible = payable.gte(-YUVARLAMA.value) && payable.lte(most);
    if (!hasReturned || isNothing(payable))
      return isPossible ? [{ payable: atLeastNothing(payable), twice, withheld }] : [];
    // VAT that came back with sales would seem payable.
    if (!returnedWith(payable, own).isZero())
      return [{ payable: ZERO, twice, withheld: withheld.plus(payable) }];
    if (!isPossible) return [];
    return [payable.gt(mostReturned(own)) ? { payable, twice, withheld, mayHoldReturned: true } : null];
  });
  return ways.length === 1 ? (ways[0] ?? null) : null;
}

const isNameless = (lines: Lines): boolean => {
  const taxes = linesUnder(lines, [odenecekVergi]);
  return taxes.length > 0 && taxes.every(({ accountName }) => !taxesNamedIn(accountName).size);
};

function corrected(lines: Lines, { twice, withheld }: Solution): Lines {
  const less = (code: string, side: 'debitTotal' | 'creditTotal', amount: Decimal) =>
    linesUnder(lines, [code])
      .slice(0, isNothing(amount) ? 0 : 1)
      .map((line) => ({
        ...line,
        debitTotal: ZERO,
        creditTotal: ZERO,
        debitBalance: ZERO,
        creditBalance: ZERO,
        [side]: amount.neg(),
      }));
  return [
    ...lines,
    ...less(indirilecekKdv, 'debitTotal', twice),
    ...less(hesaplananKdv, 'creditTotal', withheld),
  ];
}

/** Whether the accounts tell all of it, so that nothing has to be laid to what was moved or withheld. */
interface Way {
  span: OwnSpan;
  isExplained: boolean;
}

/** Turnovers hold the balances with which they began, stand beside them or are printed without them. */
type Print = 'within' | 'apart' | 'alone';

/** With known openings. */
function spanSince(leaves: Lines, before: Lines, openings: Openings, print: Print): Way | null {
  const own = print === 'within' ? withoutOpenings(leaves, openings) : leaves;
  if (own.some((line) => isOfVat(line) && (line.debitTotal?.lt(0) || line.creditTotal?.lt(0)))) return null;
  const turnovers = turnoversOf(own);
  const solution = (isNameless(own) ? solveNameless : solveNamed)(turnovers);
  if (!solution) return null;
  const opened = [...new Map([...before, ...leaves].map((line) => [postedCode(line), line])).values()];
  const openingOf = (line: ParsedMizanLine) => openings.get(postedCode(line)) ?? ZERO;
  const position = sumOf(opened.filter(isOfPosition), openingOf);
  const isNetted = [indirilecekKdv, hesaplananKdv].every((code) =>
    sumOf(linesUnder(opened, [code]), openingOf)
      .plus(sumOf(linesUnder(own, [code]), movementOf))
      .isZero(),
  );
  const left = position.plus(sumOf(own.filter(isOfPosition), movementOf));
  const reckoned = linesUnder(own, [hesaplananKdv]);
  const isLastOpen = !isNetted && print !== 'alone' && debitsOf(reckoned).times(2).gte(creditsOf(reckoned));
  const made = atLeastNothing(solution.payable.plus(Decimal.min(position, ZERO)));
  // 190 can't give what it never held, whatever the books before told of it.
  const gaveMore = sumOf(linesUnder(own, [devredenKdv]), movementOf).lt(-YUVARLAMA.value);
  const span = {
    lines: corrected(own, solution),
    withheld: solution.withheld,
    carried: atLeastNothing(position),
    hadToPay:
      !gaveMore &&
      (sumOf(opened.filter(isVatOwed), openingOf).lt(0) ||
        (!isNothing(solution.payable) && isNothing(turnovers.given))),
    isMost: [indirilecekKdv, hesaplananKdv].some(
      (code) => !sumOf(linesUnder(before, [code]), debitNetOf).isZero(),
    ),
    returned: returnedWith(solution.withheld.minus(turnovers.withheld), own),
    mayHoldReturned: solution.mayHoldReturned ? ('odenecek' as const) : null,
    netted:
      isNetted || isLastOpen
        ? {
            odenecek: isLastOpen ? made.plus(atLeastNothing(left.neg())) : made,
            devreden: atLeastNothing(left),
          }
        : null,
    isOpen: isLastOpen,
  };
  return {
    span,
    isExplained: isNothing(solution.twice) && isNothing(solution.withheld.minus(turnovers.withheld)),
  };
}

/**
 * Without earlier books. Whoever owed VAT when the months began had none carried into them, so their turnovers tell which of
 * both it was and how much, unless carried VAT may have been moved to 191.
 */
function firstSpan(leaves: Lines, isAlone: boolean): OwnSpan | null {
  const isNetted = [indirilecekKdv, hesaplananKdv].every((code) =>
    sumOf(linesUnder(leaves, [code]), movementOf).isZero(),
  );
  const turnovers = turnoversOf(leaves);
  if (!isNetted || isNameless(leaves)) return null;
  const left = sumOf(leaves.filter(isOfPosition), movementOf);
  if (isAlone) {
    const solution = solveNamed(turnovers);
    return (
      solution && {
        lines: corrected(leaves, solution),
        withheld: solution.withheld,
        carried: null,
        hadToPay: false,
        isMost: false,
        returned: returnedWith(solution.withheld.minus(turnovers.withheld), leaves),
        mayHoldReturned: null,
        isOpen: false,
        netted: { odenecek: solution.payable, devreden: atLeastNothing(left) },
      }
    );
  }
  const { rest, withheld, payable, given } = turnovers;
  const unexplained = rest.plus(withheld).neg();
  // An earlier refund that is still due looks like VAT that was carried in.
  if (leaves.some(isVatRefund) && !isNothing(unexplained)) return null;
  const returned = returnedWith(unexplained, leaves);
  // What came back at several rates can't be told from what was carried in or owed, but it is less than most of that.
  const mayHoldReturned = returned.isZero() && !isNothing(unexplained) && returnedSales(leaves).gt(0);
  if (mayHoldReturned && unexplained.abs().lte(mostReturned(leaves))) return null;
  const back = returned.isZero() ? ZERO : unexplained;
  const carried = unexplained.minus(back);
  const held = debitsOf(linesUnder(leaves, [devredenKdv])).plus(YUVARLAMA.value);
  const wasOwed = carried.lt(-YUVARLAMA.value);
  if (carried.gt(held) || (wasOwed && !(isNothing(given) && leaves.some(isVatOwed)))) return null;
  return {
    lines: corrected(leaves, { payable, twice: ZERO, withheld: withheld.plus(back) }),
    withheld: withheld.plus(back),
    returned,
    mayHoldReturned: mayHoldReturned ? (wasOwed ? 'odenecek' : 'hesaplanan') : null,
    isOpen: false,
    carried: atLeastNothing(carried),
    hadToPay: wasOwed,
    isMost: false,
    netted: { odenecek: payable.plus(Decimal.min(carried, ZERO)), devreden: atLeastNothing(left) },
  };
}

/** Null where the accounts don't tell. */
export function ownSpan(lines: Lines, before: Lines | null): OwnSpan | null {
  const leaves = turetYaprakSatirlari(lines);
  const isUnknown = leaves.some((line) => isOfVat(line) && !(line.debitTotal && line.creditTotal));
  const hasTaxes = linesUnder(leaves, [odenecekVergi]).length > 0;
  if (isUnknown || !hasTaxes || isDeferring(leaves.filter((line) => !isAskedBack(line)))) return null;
  if (hasOpeningApart(leaves)) {
    const openings = openingsOf(leaves, (line) => debitNetOf(line).minus(movementOf(line)));
    return spanSince(leaves, [], openings, 'apart')?.span ?? null;
  }
  const isAlone = holdsTurnoversAlone(lines, before);
  if (!before) return firstSpan(leaves, isAlone);
  const closing = turetYaprakSatirlari(before);
  const [netted, printed] = [onceNetted(leaves, closing, !isAlone), openingsOf(closing, debitNetOf)];
  // Sales tell whether turnovers that hold the opening begin with the last month's VAT.
  const ways = (isAlone || wasNettedSince(lines, before) ? [netted, printed] : [printed, netted])
    .map((openings) => spanSince(leaves, closing, openings, isAlone ? 'alone' : 'within'))
    .filter((way) => way !== null);
  const explained = ways.filter(({ isExplained }) => isExplained);
  const likely = explained.length ? explained : ways;
  return ((isAlone && likely.find(({ span }) => span.netted)) || likely[0])?.span ?? null;
}
