// A bank's statement brings the same money each month that is no cost: a card that was paid, cash from a machine, what went
// home, or a relative lent. What its user has left out once is left out by itself, and told, as what he has kept isn't asked
// about again.
import { monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatInteger } from '../../../../text/display.ts';
import { firmWords, sameParty } from '../../../../text/party-key.ts';
import { type BookEntryKind, SALES_KINDS, SPENDING_KINDS } from '../../entries.ts';
import { hasLoansInterest, interestWithin } from '../../loan-instalments.ts';
import { HOW_PAID } from '../../ordinary-words.ts';
import { placeOf } from '../doubts.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { type BookedName, nameKey, sumsByName } from '../judged/unclear-entries.ts';
import { type PremiumPaid, premiumIn } from '../payroll/late-premiums.ts';
import { mayPayWithheld, type TaxPaid } from '../payroll/taxes-paid.ts';

export const isIncome = ({ kind }: Pick<BookedName, 'kind'>): boolean => SALES_KINDS.includes(kind);

const isTold = ({ description }: BookedName): boolean =>
  nameKey(description)
    .split(' ')
    .some((word) => !HOW_PAID.test(word));

/** What was left out of a list, for its words or as the payment of what another list has. */
export interface RefusedName extends BookedName {
  isPayment?: boolean;
  /** For another reason, which next month's file may not tell: it is asked about again. */
  isElse?: boolean;
  /** The staff's premium: the year's summary has to know when it was paid. */
  late?: PremiumPaid;
  /** This purchase alone, as what was bought for years or cancelled before: its seller's next bill may be a cost. */
  isSingle?: boolean;
  /** The month of a loan's payment, whose interest that year's summary asks for. It says nothing of the next one. */
  instalmentOf?: string;
}

/** Those that were left out for their words alone. */
export const forTheirWords = (refused: readonly RefusedName[]): RefusedName[] =>
  refused.filter(
    ({ isPayment, isElse, isSingle, instalmentOf }) => !isPayment && !isElse && !isSingle && !instalmentOf,
  );

type DatedName = BookedName & { entryDate: string };

interface Paper {
  counterparty: string | null;
  kind: BookedName['kind'];
}

/**
 * Of entries about whose words a list's user is asked, those that he may leave out for good, unless another list tells of
 * papers of whom it went to or came from. Then it depends on that list whether it counts.
 */
export function refusableIn<Entry extends BookedName>(
  asked: readonly Entry[],
  papers: readonly Paper[],
): Entry[] {
  const partiesOf = (kinds: readonly BookEntryKind[]) =>
    [...new Set(papers.flatMap(({ kind, counterparty }) => (kinds.includes(kind) && counterparty) || []))]
      .map(firmWords)
      .filter((words) => words.length > 0);
  const [sellers, customers] = [partiesOf(SPENDING_KINDS), partiesOf(SALES_KINDS)];
  return asked.filter((entry) => {
    const words = normalizeImportText(entry.description).split(' ');
    const parties = isIncome(entry) ? customers : sellers;
    return (
      (entry.kind === 'gider' || isIncome(entry)) &&
      isTold(entry) &&
      !parties.some((party) => party.every((word) => words.includes(word)))
    );
  });
}

/**
 * Of the rows that are to the kuruş what another list has, those whose name its user has left out as such before. Without that
 * list the same name is asked about anew.
 */
export function paidAgain<Entry extends BookedName>(
  payments: readonly Entry[],
  refused: readonly RefusedName[],
  provenAs: (entry: Entry) => Entry[] = () => [],
): Entry[] {
  const before = new Set(refused.filter(({ isPayment }) => isPayment).map(sideAndName));
  return payments.filter(
    (entry) =>
      (isTold(entry) && before.has(sideAndName(entry))) ||
      provenAs(entry).some((proven) => before.has(sideAndName(proven))),
  );
}

const SOLD_ELSEWHERE = 'Başka listenin satışı';

/**
 * What sums proved to be a payroll's taxes, its net wages or another list's sale is remembered by that: its bank may call any tax and
 * any payment so, and each month's customers have other names.
 */
export const provenReader =
  <Entry extends BookedName>({
    taxes,
    nets,
    sold,
  }: {
    taxes: ReadonlyMap<unknown, unknown>;
    nets: ReadonlySet<unknown>;
    sold: ReadonlySet<unknown>;
  }) =>
  (entry: Entry): Entry[] => [
    ...(sold.has(entry) ? [{ ...entry, description: SOLD_ELSEWHERE }] : []),
    ...(taxes.has(entry) ? [{ ...entry, description: 'Ücretlerden kesilen vergi' }] : []),
    ...(nets.has(entry) ? [{ ...entry, description: 'Ücretlerin neti' }] : []),
  ];

/** The money that a list brings again though its user has left them out before, for a reason that no paper tells. */
export function takenAgain<Entry extends BookedName & { vatMinor: number }>(
  entries: readonly Entry[],
  refused: readonly RefusedName[],
): Entry[] {
  // A premium's payment goes with its payroll.
  const before = new Set(refused.filter(({ isElse, late }) => isElse && !late).map(sideAndName));
  return entries.filter(
    (entry) =>
      (entry.kind === 'gider' || isIncome(entry)) &&
      !entry.vatMinor &&
      isTold(entry) &&
      before.has(sideAndName(entry)),
  );
}

/** Those of them whose like was left out for whatever reason that may hold again. */
export function refusedBefore<Entry extends BookedName>(
  entries: readonly Entry[],
  refused: readonly RefusedName[],
): Entry[] {
  const before = new Set(
    refused.filter((name) => !name.isSingle && !name.instalmentOf && !name.late).map(sideAndName),
  );
  return entries.filter((entry) => before.has(sideAndName(entry)));
}

/** What to remember of all that was left out: beside what goes by itself from now on the names of the others. */
export function leftOutNames(
  leftOut: readonly DatedName[],
  refused: readonly RefusedName[],
  before: readonly RefusedName[],
  /** What belongs to another year's book: the next month's belongs to this one. */
  ofOtherYear: ReadonlySet<unknown> = new Set(),
): RefusedName[] {
  const known = new Set(refused.map(sideAndName));
  const asked = new Set(before.filter(({ isElse }) => isElse).map(sideAndName));
  return [
    ...refused,
    ...leftOut.flatMap((entry) => {
      const late = premiumIn(entry);
      return late ? [{ ...entry, isElse: true, late }] : [];
    }),
    ...leftOut
      .filter(hasLoansInterest)
      .map((entry) => ({ ...entry, instalmentOf: monthOf(entry.entryDate) })),
    ...leftOut
      .filter(
        (entry) =>
          !ofOtherYear.has(entry) &&
          (entry.kind === 'gider' || asked.has(sideAndName(entry))) &&
          !known.has(sideAndName(entry)),
      )
      .map((entry) => ({ ...entry, isElse: true })),
  ];
}

/** Money that came in is income, whichever kind its list gives it. */
const sideAndName = (entry: BookedName): string =>
  `${isIncome(entry) ? 'gelir' : entry.kind} ${nameKey(entry.description)}`;

/** Names of which one list had both money that counts and money that its user left out for its words, now or earlier. */
function bothReader(
  before: readonly RefusedName[],
  leftOut: readonly RefusedName[],
  counted: ReadonlySet<string>,
): (name: RefusedName) => boolean {
  const asked = new Set(before.filter(({ isElse }) => isElse).map(sideAndName));
  const both = new Set(
    [...forTheirWords(leftOut), ...leftOut.filter((name) => name.isElse && asked.has(sideAndName(name)))]
      .map(sideAndName)
      .filter((name) => counted.has(name)),
  );
  return (name) => !name.isPayment && !name.isSingle && both.has(sideAndName(name));
}

/** What its user leaves out of a list, with what he left out of earlier ones and hasn't taken since. */
export function withLeftOut(
  before: readonly RefusedName[],
  leftOut: readonly RefusedName[],
  taken: readonly BookedName[],
): RefusedName[] {
  const counted = new Set(taken.map(sideAndName));
  // Who lends money and buys as well is asked about each time.
  const isBoth = bothReader(before, leftOut, counted);
  const names = Map.groupBy(
    [...before, ...leftOut.map((name) => (isBoth(name) ? { ...name, isElse: true } : name))],
    (name) =>
      `${name.isPayment === true} ${name.isElse === true} ${name.isSingle ? name.amountMinor : ''} ${name.late?.month} ${name.late?.paidOn} ${name.instalmentOf} ${sideAndName(name)}`,
  );
  return [...names.values()].flatMap(([first, ...others]) =>
    first &&
    (first.late ||
      first.isSingle ||
      first.instalmentOf ||
      !counted.has(sideAndName(first)) ||
      (first.isElse && isBoth(first)))
      ? {
          kind: first.kind,
          description: first.description,
          amountMinor: Math.max(first.amountMinor, ...others.map(({ amountMinor }) => amountMinor)),
          ...(first.isPayment && { isPayment: true }),
          ...(first.isElse && { isElse: true }),
          ...(first.late && { late: first.late }),
          ...(first.isSingle && { isSingle: true }),
          ...(first.instalmentOf && { instalmentOf: first.instalmentOf }),
        }
      : [],
  );
}

/** Whoever cancels so many entries of one name means what they are, and no single mistake. */
const CANCELLED_TOGETHER = 3;

/**
 * Costs whose name the book had last in a month of which its user has cancelled them all: a marketplace's invoice had brought the
 * commissions of its orders, too.
 */
export function cancelledLately<Entry extends DatedName>(
  entries: readonly Entry[],
  inBook: readonly DatedName[],
  cancelled: readonly DatedName[],
): Entry[] {
  const kept = Map.groupBy(inBook, sideAndName);
  const lately = new Map<string, string>();
  for (const [name, own] of Map.groupBy(cancelled, sideAndName)) {
    const months = own.map(({ entryDate }) => monthOf(entryDate)).sort();
    const last = months.at(-1) ?? '';
    const areAll = kept.get(name)?.every(({ entryDate }) => monthOf(entryDate) < last) ?? true;
    if (areAll && months.filter((month) => month === last).length >= CANCELLED_TOGETHER)
      lately.set(name, last);
  }
  return entries.filter((entry) => {
    const last = lately.get(sideAndName(entry));
    return entry.kind === 'gider' && last !== undefined && last < monthOf(entry.entryDate);
  });
}

/** Of what only its party tells, those rows whose like its user has left out before. */
export function ofPartyAgain<Entry extends BookedName>(
  { single, household }: { single: readonly Entry[]; household: readonly Entry[] },
  refused: readonly RefusedName[],
): Entry[] {
  const before = refused.filter(
    ({ isPayment, isElse, instalmentOf }) => !isPayment && !isElse && !instalmentOf,
  );
  const isRefused = (entry: Entry, isSingle: boolean) =>
    before.some(
      (name) =>
        (isSingle ? name.isSingle && name.amountMinor === entry.amountMinor : !name.isSingle) &&
        sameParty(name.description, entry.description),
    );
  return [
    ...single.filter((entry) => isRefused(entry, true)),
    ...household.filter((entry) => isRefused(entry, false)),
  ];
}

const notTakenAgain = (entries: readonly ImportedEntry[], what: string): string =>
  `Bu listeden önceki aylarda almadığınız ${formatInteger(entries.length)} ${what} yine alınmadı: ${sumsByName(entries, ({ description }) => description)}.`;

export const receivedAgain = (entries: readonly ImportedEntry[]): string =>
  `${notTakenAgain(entries, 'para girişi')} Bu kez gelirse Kayıtlar sekmesinde ekleyin.`;

export const spentAgain = (entries: readonly ImportedEntry[], lowersProfit: boolean): string =>
  `${notTakenAgain(entries, 'gider')}${lowersProfit ? interestWithin(entries) : ''}`;

export const paymentsLeftOutAgain = (entries: readonly ImportedEntry[]): string =>
  `Önceki aylarda başka bir listede sayıldığı için almadığınız paradan ${formatInteger(entries.length)} kayıt yine alınmadı: ${sumsByName(entries, ({ description }) => description)}. Bu ayın satışı, faturası ya da bordrosu henüz defterde değilse onu da yükleyin.`;

/** What payments of withheld taxes may have beside those of wages, where their sums don't tell. */
export function ofTaxesBeside(
  paid: readonly ImportedEntry[],
  taxes: readonly (TaxPaid & { place: string })[],
): string {
  const isOpen = (entry: ImportedEntry) =>
    mayPayWithheld(entry) && !taxes.some(({ place }) => placeOf(entry) === place);
  return paid.some(isOpen)
    ? ' Muhtasarda beyannamenin damga vergisi ya da brütü yazılmamış bir kiranın vergisi de varsa onu Kayıtlar sekmesinde ayrıca ekleyin.'
    : '';
}

/** A payroll has them within the cost of its workers, not one by one. */
export const wagesLeftOutAgain = (
  entries: readonly ImportedEntry[],
  taxes: readonly (TaxPaid & { place: string })[],
): string =>
  `Defterdeki bordronun kapsadığı ${formatInteger(entries.length)} ödeme, önceki aylardaki gibi yine alınmadı: ${sumsByName(entries, ({ description }) => description)}.${ofTaxesBeside(entries, taxes)}`;
