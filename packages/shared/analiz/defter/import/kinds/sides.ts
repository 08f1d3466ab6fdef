// On which side a column is that doesn't say it itself: whoever is named in its rows, and what stands before it, tell.
import { ZERO } from '../../../../money/decimal.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText } from '../../../../sheets/sheet.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { ALL_EARNED } from '../headings/day-columns.ts';
import { SHARED } from '../orders/kept-back.ts';
import type { HeadedRows, ListOwner } from './headed-rows.ts';
import { isFlat, LET_BY_CLUB, LET_BY_OWNER, LET_BY_TRADER, RENT, USED_BY_TENANT } from './homes.ts';
import {
  ADVERTISED,
  isAdded,
  isAllSoldOrSpent,
  isIncome,
  isKnown,
  isOfTrade,
  isPlain,
  isReadAs,
  type KindColumn,
  numberIn,
  READ_AS_COST,
} from './kind-column.ts';
import {
  CLIENT,
  DUES,
  DUES_OF_PLACE,
  FEE,
  MEMBER,
  PAYER,
  PLAIN_COST,
  ROW_TOTAL,
  TAKEN_BY,
  TRADE,
  TURNOVER,
} from './words.ts';

/** Whose treatment an institution pays. */
const PATIENTS = /\b(?:muayene\w*|hasta\w*|klinik|poliklinik|tedavi|recete\w*|ameliyat)\b/;

/** What was done for a customer, and what he paid for it. */
const JOB = /^(?:yapilan )?(?:is|islem|hizmet)$/;
const OF_JOB = /^(?:(?:hizmet|islem|servis|iscilik) )?ucreti?$/;

/** The columns among which each finds its side. */
interface Candidates {
  list: HeadedRows;
  owner: ListOwner;
  all: readonly KindColumn[];
  /** What an owner pays of the homes that he lets. */
  ownersCosts: readonly KindColumn[];
  /** No column tells whether anything was received or spent: only its user knows. */
  isOneSided: boolean;
}

function candidatesOf(list: HeadedRows, owner: ListOwner, all: readonly KindColumn[]): Candidates {
  const textOf = ({ column }: KindColumn) => list.headings[column] ?? '';
  const earned = all.filter((one) => isIncome(one) && !isAdded(one) && textOf(one) !== 'aidat');
  const areRents = earned.length > 0 && earned.every((one) => RENT.test(textOf(one)));
  return {
    list,
    owner,
    all,
    ownersCosts: all.filter(
      (one) => areRents && !one.isProven && !isIncome(one) && !USED_BY_TENANT.test(textOf(one)),
    ),
    isOneSided: all.every(({ kind }) => !kind),
  };
}

/** Whether some of a column's money stands in rows that name who paid it. What the list's own bills come to names nobody. */
function isPaidBy(payer: RegExp, { column }: KindColumn, { list: { headings, below }, all }: Candidates) {
  // "Daire 1" isn't a column of names, nor "Öğrenci sayısı".
  const payers = headings.flatMap((heading, at) =>
    payer.test(heading) &&
    !/\d|\b(?:sayi|aded|mevcu)/.test(heading) &&
    !all.some((other) => other.column === at)
      ? [at]
      : [],
  );
  return (
    // Of a flat's rent an agent or a bank keeps it.
    !/\bkomisyon\w*(?: gideri)?$/.test(headings[column] ?? '') &&
    payers.length > 0 &&
    below.some(
      (row) =>
        !row.some(namesTotal) &&
        numberIn(row[column])?.isZero() === false &&
        payers.some((at) => cellText(row[at])),
    )
  );
}

/** "Kermes" behind "Aidat" was received, too, and "Hizmet" before "Ürün satışı"; "Yıkama" behind "Gelir" was not. */
function goesOn(text: string, beside: KindColumn | undefined, { list: { headings } }: Candidates): boolean {
  if (!beside || !isIncome(beside) || isPlain(beside)) return false;
  const before = headings[beside.column] ?? '';
  return (
    !PLAIN_COST.test(text) &&
    !/^(?:kasadan |odemeler$|tediye|cikis|cikan)/.test(text) &&
    // Beside what it sold in all stands what a shop bought: its flour, its wholesaler.
    !(isOrdinaryCost(text) && (isOfTrade(beside) || isReadAs(beside.heading))) &&
    // A turnover has all that was earned, and behind a day's takings stands what was spent.
    ![TURNOVER, ALL_EARNED, TAKEN_BY].some((all) => all.test(before))
  );
}

/** Who pays dues and "Demirbaş" in one row is an owner: a building buys nothing from him. */
function isOwedWithDues(one: KindColumn, candidates: Candidates): boolean {
  const { headings, below } = candidates.list;
  const dues = headings.findIndex((text) => /^(?:aylik )?aidat/.test(text));
  return (
    one.kind === 'demirbas' &&
    isPaidBy(PAYER, one, candidates) &&
    below.some(
      (row) => !row.some(namesTotal) && numberIn(row[dues])?.gt(ZERO) && numberIn(row[one.column])?.gt(ZERO),
    )
  );
}

/** A flat's late charge and its share of an expense are received as well, unless what is left of the row proves a cost. */
function isOwedByMembers(text: string, one: KindColumn, candidates: Candidates): boolean {
  const { headings } = candidates.list;
  return (
    (one.kind !== null &&
      !one.isProven &&
      !one.heading.endsWith(READ_AS_COST) &&
      !isPlain(one) &&
      !/\b(?:alis|alim|odeme)/.test(text) &&
      isPaidBy(MEMBER, one, candidates)) ||
    isOwedWithDues(one, candidates) ||
    // No asset is bought as a "Demirbaş payı".
    (one.kind === 'demirbas' && /\b(?:payi|katilim\w*|avansi)$/.test(text)) ||
    // Nor does a building pay an advance for fuel beside the dues that it collects.
    (one.category !== 'personel' && headings.some((other) => /^aidat/.test(other)) && /\bavansi$/.test(text))
  );
}

/** Whether rent that tells no side was received: beside his own shop somebody may let a flat, and a club its hall. */
function rentTold(
  text: string,
  one: KindColumn,
  before: KindColumn | undefined,
  { all, list: { headings } }: Candidates,
): { isRent: boolean; mayBeLet: boolean } {
  // Whose own home he rents is asked apart.
  if (LET_BY_TRADER.test(text)) return { isRent: true, mayBeLet: false };
  if (!before || !isIncome(before)) return { isRent: false, mayBeLet: false };
  // A canteen's rent between gifts and a fair is received like them.
  const next = all.find((other) => other.column > one.column && !isAdded(other));
  const earlier = headings[before.column] ?? '';
  const isOfClub = LET_BY_CLUB.test(text) && DUES.test(earlier.replace(/ gelir(?:i|leri)$/, ''));
  const isRent =
    (next !== undefined && isIncome(next)) || (isOfClub && (DUES.test(earlier) || LET_BY_OWNER.test(text)));
  return { isRent, mayBeLet: isOfClub && !isRent };
}

/** A landlord's flat owes dues, a doctor his chamber, and a shop gives to its school. */
function isOwedBesides(text: string, one: KindColumn, { all, list: { headings } }: Candidates): boolean {
  return (
    !one.isProven &&
    isIncome(one) &&
    DUES.test(text) &&
    (all.some(({ column }) => isFlat(headings[column])) ||
      headings.some(
        (other, at) =>
          (at < one.column || TRADE.test(other)) &&
          !DUES.test(other.replace(/ geliri$/, '')) &&
          /\bkira(?:ci|si|lari)?$|\b(?:gelir(?:i|ler|leri)?|satis\w*|hasilat\w*|ciro)$/.test(other),
      ))
  );
}

/** What stands beside a patient's fee may be paid for him: "SGK ödemesi" is hardly a premium there. */
const mayBeEarned = (text: string, one: KindColumn, candidates: Candidates): boolean =>
  !one.category ||
  FEE.test(text) ||
  isPaidBy(CLIENT, one, candidates) ||
  (/^sgk\b.*\bodeme/.test(text) && candidates.list.headings.some((other) => PATIENTS.test(other)));

/** Named like a cost where no column tells its side. Rent is what a landlord earns, and nobody else. */
function isLikeCost(one: KindColumn, { all, owner, list: { headings } }: Candidates): boolean {
  const isOpenDues = ({ column }: KindColumn) =>
    owner.hasOpenDues && DUES_OF_PLACE.test(headings[column] ?? '');
  if (!one.category) return false;
  if (isOpenDues(one)) return !headings.some((text) => ROW_TOTAL.test(text));
  return one.category !== 'kira' || all.some((other) => other.category !== 'kira' && !isOpenDues(other));
}

/** A column with its side, and whether it is a hall that may be hired or let. */
export interface Sided {
  column: KindColumn;
  mayBeLet: boolean;
}

function sideOf(one: KindColumn, before: KindColumn | undefined, candidates: Candidates): Sided {
  const { all, ownersCosts, isOneSided, list } = candidates;
  const text = list.headings[one.column] ?? '';
  const beside = before ?? all.find(isKnown);
  const isOwners = ownersCosts.includes(one);
  const continues = !one.category && !isOwners && goesOn(text, beside, candidates);
  const isReceived =
    !isOwners &&
    !one.heading.endsWith(READ_AS_COST) &&
    !(SHARED.test(text) && PLAIN_COST.test(text)) &&
    (isPaidBy(PAYER, one, candidates) || (OF_JOB.test(text) && isPaidBy(JOB, one, candidates)));
  const told = isOwedByMembers(text, one, candidates) ? 'gelir' : one.kind;
  const { isRent, mayBeLet } =
    one.category === 'kira' && !told
      ? rentTold(text, one, before, candidates)
      : { isRent: false, mayBeLet: false };
  const isGuessed =
    isRent ||
    (!one.isProven && isFlat(text)) ||
    // Invoices that were issued, or goods that a customer owes.
    /^(?:verilen|giden)$/.test(text) ||
    (!isReceived && isOwedBesides(text, one, candidates)) ||
    (isReceived && ownersCosts.length > 0 && !RENT.test(text)) ||
    (continues && !told && !/^hizmet\b/.test(text));
  const isAssumed =
    !told &&
    !isOneSided &&
    !isReceived &&
    !continues &&
    !PLAIN_COST.test(text) &&
    !(ADVERTISED.test(text) && beside && isAllSoldOrSpent(beside)) &&
    mayBeEarned(text, one, candidates);
  const ownKind = isRent || isReceived || continues ? 'gelir' : 'gider';
  return {
    mayBeLet,
    column: {
      ...one,
      kind: told ?? (isOneSided ? null : ownKind),
      ...(isGuessed && { isGuessed: true as const }),
      ...(isAssumed && { isAssumed: true as const }),
      ...(isOneSided && !isReceived && isLikeCost(one, candidates) && { isLikeCost: true as const }),
    },
  };
}

/** Each is told after those before it. */
export function withSides(list: HeadedRows, owner: ListOwner, all: readonly KindColumn[]): Sided[] {
  const candidates = candidatesOf(list, owner, all);
  const found: Sided[] = [];
  for (const one of all) found.push(sideOf(one, found.at(-1)?.column, candidates));
  return found;
}
