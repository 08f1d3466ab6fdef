// Which VAT the accounts of a trial balance allow at all. Each month leaves as much as was carried into it and deducted, less what
// it reckoned; what became payable, was asked back or is carried on is the same amount. Whatever way of keeping the books satisfies
// that is a reading of them: where two give different VAT, nothing but the return tells which one is right.
import { postedCode } from '../../analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, isUnder, linesUnder, sumOf } from '../../analiz/tablolar/lines/sums.ts';
import { holdsTurnoversAlone } from '../../analiz/tablolar/lines/turnovers-alone.ts';
import { monthOf, monthRange } from '../../dates/months.ts';
import { Decimal, HUNDRED, ZERO } from '../../money/decimal.ts';
import { partial } from '../../money/figure.ts';
import { taxesNamedIn } from '../../parametre/tax-deadline.ts';
import { isVatInLira, VAT_RATES } from '../../sheets/vat-rates.ts';
import { formatTRY } from '../../text/display.ts';
import { isAskedBack, isVatRefund } from '../../vergi/kdv/carried.ts';
import { creditLessDebit, creditMovement, TURET_HESAPLAR, topla, turetYaprakSatirlari } from './accounts.ts';
import type { ComputedEstimate, EstimatePeriod } from './estimate.ts';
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
  beginsWithBalances,
  type CountedVat,
  isDeferring,
  isNetted,
  isOfOneRate,
  isReckonedForBuyers,
  withheldOnAccounts,
  YUVARLAMA,
} from './vat-netting.ts';

const { indirilecekKdv, hesaplananKdv, odenecekVergi, satistanIadeler, brutSatislar } = TURET_HESAPLAR.value;

export interface VatReading {
  /** What the sales bore, before some came back. */
  borne: Decimal;
  calculated: Decimal;
  deductible: Decimal;
  payable: Decimal;
  carriedOn: Decimal;
}

const isNothing = (amount: Decimal) => amount.abs().lte(2 * YUVARLAMA.value);

/** A peak month isn't two. */
const SEVERAL = 1.7;

const returnedIn = (own: Lines) => atLeastNothing(topla(own, [satistanIadeler], creditLessDebit).tutar.neg());
/** The VAT of returned sales, were all of the highest rate. */
const mostReturned = (own: Lines) =>
  returnedIn(own)
    .times(Math.max(...VAT_RATES))
    .div(HUNDRED);

const isNameless = (taxes: Lines) =>
  taxes.length > 0 && taxes.every(({ accountName }) => !taxesNamedIn(accountName).size);

interface Readings {
  exact: VatReading[];
  /** They need goods that went or came back. */
  corrected: VatReading[];
}

interface Books {
  own: Lines;
  months: number;
  /** What could still be deducted when they began, or below zero what was to be paid. */
  began: Decimal;
  /** What of it the month before carried on, if that is known. */
  carried: Decimal | null;
  /** The VAT before wasn't netted when they began, but is now. */
  settles: boolean;
  isNetted: boolean;
  /** Where one account holds every tax, what it owed when they began. */
  owedTaxes: Decimal | null;
  /** What isn't netted yet of an account. */
  openOn: (code: string) => Decimal;
}

function readingsOf(
  { own, months, began, carried, settles, isNetted, openOn, owedTaxes }: Books,
  withheld: Decimal,
): Readings {
  if (own.some((line) => isOfVat(line) && (line.debitTotal?.lt(0) || line.creditTotal?.lt(0))))
    return { exact: [], corrected: [] };
  const moved = sumOf(own.filter(isOfPosition), movementOf);
  const ends = began.plus(moved);
  const taxes = linesUnder(own, [odenecekVergi]);
  const holdsAllTaxes = isNameless(taxes);
  const most = creditsOf(taxes);
  const refunded = debitsOf(own.filter(isVatRefund)).minus(creditsOf(own.filter(isAskedBack)));
  const given = creditsOf(own.filter(isHeld));
  const reckoned = creditsOf(linesUnder(own, [hesaplananKdv]));
  const deducted = debitsOf(linesUnder(own, [indirilecekKdv]));
  const back = returnedIn(own);
  const mostBack = mostReturned(own);
  // Some take the VAT of returned sales back on 391, others deduct it on 191.
  const sold = soldIn(own);
  const borne = reckoned.minus(withheld);
  const ofReturned = sold.gt(0) ? borne.times(back).div(sold) : ZERO;
  const before = carried ?? atLeastNothing(began);
  const owedBefore = settles ? atLeastNothing(before.minus(began)) : ZERO;
  const named = creditsOf(own.filter(isVatOwed));

  const isOpen = (code: string) => atLeastNothing(openOn(code));
  const [openReckoned, openDeducted] = [isOpen(hesaplananKdv), isOpen(indirilecekKdv)];
  const openMonths = reckoned.gt(0) ? openReckoned.times(months).div(reckoned) : ZERO;
  const openAtMost = Decimal.min(openReckoned, openDeducted);
  const carriesOn =
    began.gt(0) || ends.gt(0) || own.some((line) => isHeld(line) && !movementOf(line).isZero());
  // Nothing was owed of VAT where some was carried on: then that account tells what the other taxes of a month are.
  const missOf = (booked: Decimal) =>
    months === 1 && began.gt(0) && owedTaxes?.gt(0) ? most.minus(booked).minus(owedTaxes).abs() : ZERO;
  const exact: VatReading[] = [];
  const corrected: VatReading[] = [];
  const add = (
    readings: VatReading[],
    calculated: Decimal,
    deductible: Decimal,
    booked: Decimal,
    earlierRefund: Decimal,
  ) => {
    const carriedIn = before.minus(earlierRefund);
    if (carriedIn.lt(-1)) return;
    const own = calculated.minus(deductible).minus(carriedIn);
    const later = refunded.minus(earlierRefund);
    const due = booked.minus(owedBefore);
    if (months === 1) {
      const payable = atLeastNothing(own);
      const carriedOn = atLeastNothing(own.neg()).minus(later);
      if (carriedOn.lt(-2)) return;
      if (isNetted && !(isNothing(due.minus(payable)) && isNothing(ends.minus(carriedOn)))) return;
      if (!isNetted && !isNothing(due)) return;
      readings.push({ borne, calculated, deductible: deductible.plus(carriedIn), payable, carriedOn });
      return;
    }
    if (due.lt(-2)) return;
    const carriedOn = atLeastNothing(ends);
    const payable = own.plus(carriedOn).plus(later);
    if (payable.lt(-2)) return;
    const total = { borne, calculated, deductible: deductible.plus(carriedIn) };
    readings.push({ ...total, payable: atLeastNothing(payable), carriedOn });
    // Of several months that aren't netted yet one may pay what another can't deduct.
    if (openMonths.gte(SEVERAL) && carriesOn)
      readings.push({ ...total, payable: payable.plus(openAtMost), carriedOn: carriedOn.plus(openAtMost) });
  };
  for (const twice of isNothing(given) ? [ZERO] : [ZERO, given])
    for (const earlierRefund of settles && refunded.gt(0)
      ? [ZERO, refunded, Decimal.min(refunded, atLeastNothing(began))]
      : [ZERO]) {
      const deductible = deducted.minus(twice);
      if (deductible.lt(0)) continue;
      // What the accounts have moved by tells what became payable.
      const booked = moved.minus(deductible).plus(borne).plus(refunded);
      if (holdsAllTaxes && (isNetted || months > 1)) {
        const other = twice.isZero() ? booked.plus(given) : booked.minus(given);
        if (missOf(booked).minus(missOf(other)).gt(given.div(2))) continue;
        for (const less of new Set([ZERO, ofReturned])) {
          const due = booked.minus(less);
          if (due.gte(-2) && due.lte(most.plus(2)))
            add(exact, borne.minus(less), deductible, atLeastNothing(due), earlierRefund);
        }
      } else {
        const owed = holdsAllTaxes ? owedBefore : named;
        const rest = booked.minus(owed);
        // What came back of sales lowers what was reckoned, what went back of purchases what was deducted.
        if (isNothing(rest)) add(exact, borne, deductible, owed, earlierRefund);
        else if (rest.gt(0)) {
          if (isNothing(mostBack) || rest.lte(mostBack.plus(2)))
            add(
              isVatInLira(rest, back) ? exact : corrected,
              borne.minus(rest),
              deductible,
              owed,
              earlierRefund,
            );
        } else add(corrected, borne, deductible.plus(rest), owed, earlierRefund);
      }
    }
  return { exact, corrected };
}

function likeliest(books: readonly Books[]): VatReading[] {
  const all = books.map((one) => readingsOf(one, withheldOnAccounts(one.own)));
  // Once netted, an account for sales of which buyers withhold VAT may hold what the seller reckons of them himself.
  const ownShare = books.flatMap((one) => (isReckonedForBuyers(one.own) ? readingsOf(one, ZERO).exact : []));
  const exact = all.flatMap((one) => one.exact);
  if (exact.length || ownShare.length) return exact.length ? exact : ownShare;
  return all.flatMap(({ corrected }) => corrected);
}

/** What is estimated or filed of the month before. */
export interface LastMonth {
  payable: Decimal;
  carriedOn: Decimal;
  isFiled?: true;
  counted: CountedVat | null;
}

const soldIn = (lines: Lines) => topla(lines, [brutSatislar], creditMovement).tutar;

/** Sales bear about as much VAT as they did before: that tells earlier months' from their own. */
function borneBySales(possible: VatReading[], sold: Decimal, then: CountedVat): VatReading[] {
  const ofOneRate = possible.filter(({ borne }) => isOfOneRate(borne, sold));
  const readings = ofOneRate.length ? ofOneRate : possible;
  if (!readings.length || then.sales.lte(0) || then.calculated.lte(0) || sold.lte(0)) return readings;
  const explained = then.calculated.times(sold).div(then.sales);
  const missOf = ({ borne }: VatReading) => borne.minus(explained).abs();
  const all = readings.map(({ borne }) => borne);
  const spread = Decimal.max(...all).minus(Decimal.min(...all));
  const least = Decimal.min(...readings.map(missOf));
  return least.gt(spread.div(4))
    ? readings
    : readings.filter((one) => missOf(one).minus(least).lte(spread.div(2)));
}

const openingsOf = (all: Lines, openingOf: (line: ParsedMizanLine) => Decimal): Openings =>
  new Map(
    all
      .filter((line) => isOfVat(line) || isUnder(line.accountCode, [odenecekVergi]))
      .map((line) => [postedCode(line), openingOf(line)]),
  );

/** Books that began with these balances; `all` names every account that had one or moved. */
function booksSince(
  openings: Openings,
  own: Lines,
  all: Lines,
  months: number,
  last: LastMonth | null,
): Books {
  const openingOf = (line: ParsedMizanLine) => openings.get(postedCode(line)) ?? ZERO;
  const stood = (code: string) => sumOf(linesUnder(all, [code]), openingOf);
  const stands = (code: string) => stood(code).plus(sumOf(linesUnder(own, [code]), movementOf));
  const codes = [indirilecekKdv, hesaplananKdv];
  const beganOpen = codes.some((code) => !isNothing(stood(code)));
  const isCleared = codes.every((code) => {
    const against = (stood(code).gt(0) ? creditsOf : debitsOf)(linesUnder(own, [code]));
    return against.gte(stood(code).abs().minus(1));
  });
  return {
    own,
    months,
    isNetted: codes.every((code) => isNothing(stands(code))),
    carried: months === 1 && last && (beganOpen || last.isFiled) ? last.carriedOn : null,
    began: sumOf(all.filter(isOfPosition), openingOf),
    settles: beganOpen && isCleared,
    openOn: (code) => stands(code).abs(),
    owedTaxes: stood(odenecekVergi).neg(),
  };
}

/** What 190 gave in a first month had been carried into it, and taxes that were paid had mostly been owed. */
function firstMonth(leaves: Lines): Books[] {
  const held = leaves.filter(isHeld);
  if (!beginsWithBalances(leaves) || !isNetted(leaves) || isNothing(creditsOf(held))) return [];
  return [creditsOf(held), debitsOf(held)].map((carried) => {
    const openings = new Map([
      ...held.slice(0, 1).map((line) => [postedCode(line), carried] as const),
      ...linesUnder(leaves, [odenecekVergi]).map(
        (line) => [postedCode(line), (line.debitTotal ?? ZERO).neg()] as const,
      ),
    ]);
    return booksSince(openings, withoutOpenings(leaves, openings), leaves, 1, null);
  });
}

/** Whoever has nothing on 190 always owed VAT; beside one account for all taxes nothing else tells what became payable. */
function firstWithoutCarried(leaves: Lines, months: number): Books[] {
  const taxes = linesUnder(leaves, [odenecekVergi]);
  return isNameless(taxes) && (months > 1 || isNetted(leaves))
    ? [booksSince(new Map(), leaves, leaves, months, null)]
    : [];
}

/** Of a month that is printed without its opening, what 391 was cleared of tells which months it nets. */
function monthAlone(leaves: Lines, before: Lines, last: LastMonth): Books[] {
  const [largest] = linesUnder(before, [hesaplananKdv]).toSorted((a, b) =>
    (b.creditTotal ?? ZERO).comparedTo(a.creditTotal ?? ZERO),
  );
  const same = leaves.filter((line) => largest && postedCode(line) === postedCode(largest));
  const [was, is, cleared] = [largest?.creditTotal ?? ZERO, creditsOf(same), debitsOf(same)];
  const left = last.carriedOn.minus(last.payable);
  return [
    { settles: false, isNetted: false, sum: ZERO },
    { settles: true, isNetted: false, sum: was },
    { settles: false, isNetted: true, sum: is },
    { settles: true, isNetted: true, sum: was.plus(is) },
  ]
    .filter(({ sum }) => cleared.minus(sum).gte(-2) && cleared.minus(sum).lte(mostReturned(leaves).plus(2)))
    .map(({ settles, isNetted }) => ({
      own: leaves,
      months: 1,
      settles,
      isNetted,
      carried: last.carriedOn,
      began: settles ? left : atLeastNothing(left),
      openOn: () => ZERO,
      owedTaxes: null,
    }));
}

/** Turnovers that begin with the balances before: as they were printed, or once their VAT was netted. */
function booksWithin(leaves: Lines, before: Lines, months: number, last: LastMonth | null): Books[] {
  const all = [...new Map([...before, ...leaves].map((line) => [postedCode(line), line])).values()];
  const held = all.find(isHeld);
  const owed = all.find(isVatOwed) ?? linesUnder(all, [odenecekVergi])[0];
  const stoodOwed = sumOf(
    before.filter((line) => owed && postedCode(line) === postedCode(owed)),
    debitNetOf,
  );
  const position = sumOf(before.filter(isOfPosition), debitNetOf);
  const netted: Openings = new Map([
    ...openingsOf(before.filter(isVatRefund), debitNetOf),
    ...(held ? [[postedCode(held), atLeastNothing(position)] as const] : []),
    ...(owed ? [[postedCode(owed), stoodOwed.plus(Decimal.min(position, ZERO))] as const] : []),
  ]);
  const printed = openingsOf(before, debitNetOf);
  return (isNetted(before) ? [printed] : [printed, netted]).map((openings) =>
    booksSince(openings, withoutOpenings(leaves, openings), all, months, last),
  );
}

/** Null where nothing can be told; none where a month that is printed without its opening contradicts the one before. */
export function vatReadings(
  lines: Lines,
  before: Lines | null,
  { startDate, endDate }: EstimatePeriod,
  last: LastMonth | null = null,
): VatReading[] | null {
  const months = monthRange(monthOf(startDate), monthOf(endDate)).length;
  const leaves = turetYaprakSatirlari(lines);
  const isUnknown = leaves.some((line) => isOfVat(line) && !(line.debitTotal && line.creditTotal));
  if (isUnknown || isDeferring(leaves.filter((line) => !isAskedBack(line)))) return null;
  const orNull = (readings: VatReading[]) => (readings.length ? readings : null);
  if (hasOpeningApart(leaves)) {
    const openings = openingsOf(leaves, (line) => debitNetOf(line).minus(movementOf(line)));
    return orNull(likeliest([booksSince(openings, leaves, leaves, months, last)]));
  }
  if (!before && !leaves.some(isHeld)) return orNull(likeliest(firstWithoutCarried(leaves, months)));
  if (!before) return months === 1 ? orNull(likeliest(firstMonth(leaves))) : null;
  const closing = turetYaprakSatirlari(before);
  const then = last?.counted ?? {
    calculated: creditsOf(linesUnder(closing, [hesaplananKdv])).minus(withheldOnAccounts(closing)),
    sales: soldIn(closing),
  };
  const borne = (books: Books[]) => borneBySales(likeliest(books), soldIn(leaves), then);
  if (!holdsTurnoversAlone(lines, before)) return orNull(borne(booksWithin(leaves, closing, months, last)));
  return last && !last.isFiled && months === 1 ? borne(monthAlone(leaves, closing, last)) : null;
}

const FIELDS = [
  ['hesaplananMinor', 'calculated'],
  ['indirilecekMinor', 'deductible'],
  ['odenecekMinor', 'payable'],
  ['devredenMinor', 'carriedOn'],
] as const;

const OTHER_READING = ['KDV mahsup fişleri'];
const between = (least: Decimal, most: Decimal) =>
  `Mizan bu tutarı tek başına belirlemiyor: KDV’nin deftere nasıl yazıldığına göre ${formatTRY(least)} ile ${formatTRY(most)} arasında olabilir. Kesin tutar için beyannameyi kaydedin.`;

const UNPROVEN =
  'Mizan açılış (devir) bakiyeleri olmadan alınmış ve KDV hesaplarının hareketleri bu tutarı doğrulamıyor; gerçekte farklı olabilir. Kesin tutar için beyannameyi kaydedin.';

/** Marks what another reading of the same books gives otherwise, with its bounds. */
export function betweenReadings(
  estimate: ComputedEstimate,
  readings: readonly VatReading[],
): ComputedEstimate {
  const notes: string[] = [];
  const marked = FIELDS.flatMap(([key, name]) => {
    const told = estimate.tutarlar[key];
    if (!told?.value || told.status !== 'tahmini') return [];
    const all = [told.value, ...readings.map((reading) => reading[name])];
    const [least, most] = [Decimal.min(...all), Decimal.max(...all)];
    if (readings.length && isNothing(most.minus(least))) return [];
    const note = readings.length ? between(least, most) : UNPROVEN;
    if (!notes.includes(note)) notes.push(note);
    return [
      [
        key,
        partial(told.value, told.sources, OTHER_READING, 'para', [told.note, note].filter(Boolean).join(' ')),
      ] as const,
    ];
  });
  return marked.length
    ? {
        ...estimate,
        tutarlar: { ...estimate.tutarlar, ...Object.fromEntries(marked) },
        notlar: [...estimate.notlar, ...notes],
      }
    : estimate;
}
