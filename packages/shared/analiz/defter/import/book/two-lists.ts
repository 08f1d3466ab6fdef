// One sale or purchase that two lists tell, whichever of them comes first: as its document, and as the money that came or went
// for it, or its order.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { paysAnyTax } from '../../../../parametre/payment-title.ts';
import { taxesNamedIn } from '../../../../parametre/tax-deadline.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { isNameless, namesIn } from '../../ordinary-words.ts';
import { categoryOf } from '../again/typed-entries.ts';
import { monthPaidFor } from '../days/month-told.ts';
import { monthsAtOnce } from '../days/months-at-once.ts';
import { type Doubt, whetherToTake } from '../doubts.ts';
import { nameKey } from '../judged/unclear-entries.ts';
import { haveOnePayer } from '../owed/payer-of-dues.ts';
import { isBesideMonthsWage } from '../payroll/leaving-pay.ts';
import { wagesBySum } from '../payroll/net-paid.ts';
import { isPaidToLeaver } from '../payroll/severance.ts';
import { premiumBySum, premiumOf, supportsIn } from '../payroll/support-taken-off.ts';
import {
  areUntaxed,
  besideWages,
  type DutiesByMonth,
  namesBesideWages,
  type TaxPaid,
  taxesPaidOf,
} from '../payroll/taxes-paid.ts';
import { withoutEarlierPurchases } from '../rows/instalments.ts';
import { paidLessCommission } from './card-payouts.ts';
import {
  alsoToldBy,
  type Document,
  isOfElse,
  isRent,
  isSales,
  isWage,
  isWithin,
  type ListedEntry,
  listDays,
  listOf,
  papersOf,
  partedBy,
  RENT,
  sumOf,
  textOf,
} from './listed-entries.ts';
import { namesOfAll } from './named-entries.ts';
import { keptBefore, paidAtOnce, paidInParts, paidOf } from './one-payment.ts';
import { areOneTax, isNamedIn, namesOfPair } from './one-thing.ts';
import { staffCostIn } from './staff-cost.ts';

const GROSS_WAGE = /\bbrut (?:ucret|maas)/;

const EMPLOYERS = /\bisveren\b/;

const OF_GROSS = new RegExp(`${GROSS_WAGE.source}|${EMPLOYERS.source}`);

/**
 * What a payroll has in its costs: gross wages, and in one row a wage with the premiums that are paid for it, whatever it is called.
 * That of an owner's wife lowers no profit, but is paid like the others.
 */
export function payrollIn<Entry extends ListedEntry>(entries: readonly Entry[]): Set<Entry> {
  const isGross = ({ description }: Entry) => GROSS_WAGE.test(normalizeImportText(description));
  const costs = entries.filter(
    (entry) => entry.kind === 'gider' || (entry.kind === 'kkeg' && isGross(entry)),
  );
  const isPremium = (entry: Entry) =>
    categoryOf(entry) === 'sgk' || EMPLOYERS.test(normalizeImportText(entry.description));
  // Two sheets of a workbook have rows of one number: these have other days, or came later.
  const rows = Map.groupBy(
    costs.filter((entry) => entry.sourceRef || entry.rowNo),
    ({ sourceRef, rowNo, entryDate, createdAt = '' }) => `${sourceRef ?? rowNo} ${entryDate} ${createdAt}`,
  );
  const found = new Set([
    ...costs.filter((entry) => isGross(entry) || isBesideMonthsWage(entry)),
    ...[...rows.values()].flatMap((row) => {
      const [premiums, wages] = [
        row.filter(isPremium),
        row.filter((entry) => !isPremium(entry) && (isWage(entry) || isGross(entry))),
      ];
      return premiums.length && wages.length ? [...wages, ...premiums] : [];
    }),
  ]);
  // An apprentice has no premiums in his row of a payroll.
  const calledIn = (entry: Entry) =>
    [listOf(entry), entry.entryDate, entry.createdAt, entry.description.split(' · ').at(-1)].join(' ');
  const wages = new Set(Array.from(found).filter(isWage).map(calledIn));
  return new Set([...found, ...costs.filter((entry) => isWage(entry) && wages.has(calledIn(entry)))]);
}

/** Of what a worker costs, social security and tax leave him between two fifths and three fourths. */
const LEAST_NET = 0.4;

/** The premiums and the tax of all are less than half of it; the tax may have that of a rent in it. */
const MOST_WITHHELD = 0.5;

/** Of his gross wage a worker pays this for his own premiums, and with his employer as much, less what the state pays. */
const OWN_PREMIUMS = 0.15;

export const PREMIUMS_OF_BOTH = { least: 0.324, most: 0.39 };

/** "SGK işveren payı", but not "SGK işçi ve işveren payı" */
const EMPLOYERS_ALONE = /^(?!.*\bisci\b).*\bisveren\b/;

interface PaidOfPayroll<Entry> {
  wages: Entry[];
  /** The premiums of which nothing but the worker's part is in the payroll's costs, and how much more they seem to be. */
  shares: Map<Entry, number>;
  /** The employer's part by itself, which no list has yet. */
  ownShares: Entry[];
  taxes: Map<Entry, TaxPaid>;
  /** What their sums prove to be net wages. */
  nets: Set<Entry>;
  /** Whose sums prove them to be the payroll's premiums or taxes. */
  proven: Set<Entry>;
  /** For which months' wages they were paid, where their sums tell it. */
  monthsPaid: Map<Entry, readonly string[]>;
}

interface ToldBeside {
  /** What lists have beside the money. */
  others: readonly ListedEntry[];
  /** Of these what its own list told earlier. */
  earlier: ReadonlySet<ListedEntry>;
  /** Of the payroll what has the premiums in it without a word of them. */
  whole: ReadonlySet<ListedEntry>;
  duties: DutiesByMonth;
}

const isAdvance = (entry: ListedEntry): boolean => /\bavans/.test(textOf(entry));

/** "Toplu avans ödemesi", "Avans": what a supplier or a customer gets ahead names him. */
const isStaffsAdvance = (entry: ListedEntry): boolean =>
  isAdvance(entry) && (isWage(entry) || isNameless(textOf(entry)));

/** A month's wages are paid at its end or in the first half of the next one, but for what is paid ahead. */
const LAST_PAY_DAY = 15;

const monthOfWage = (entry: ListedEntry): string =>
  addMonths(
    monthOf(entry.entryDate),
    Number(entry.entryDate.slice(-2)) > LAST_PAY_DAY || isAdvance(entry) ? 0 : -1,
  );

/** Premiums and taxes are owed a month after the wages. */
const isOwedLater = (entry: ListedEntry): boolean =>
  categoryOf(entry) === 'sgk' || taxesNamedIn(textOf(entry)).size > 0 || paysAnyTax(textOf(entry));

/** For which month's wages money was paid. */
export const monthOfWages = (entry: ListedEntry): string =>
  // "Kasım" may be who is paid, "11/2026" isn't.
  (isOwedLater(entry) || /\b20\d\d/.test(entry.description) ? monthPaidFor(entry) : null) ??
  (isOwedLater(entry) ? addMonths(monthOf(entry.entryDate), -1) : monthOfWage(entry));

/** Whether money pays for a month without a payroll, though that of another month seems to have it. */
function isOfMissingPayroll(
  entry: ListedEntry,
  paidFor: readonly string[],
  payroll: readonly ListedEntry[],
): boolean {
  const months = payroll.map(({ entryDate }) => monthOf(entryDate));
  return paidFor.some(
    (month) =>
      !months.includes(month) &&
      // A payroll that is dated a month later has none for the taxes of the first one.
      (!isOwedLater(entry) || paidFor.length > 1 || months.some((one) => one < month)),
  );
}

/** What landlords got is four fifths of their rents, and a return is for up to three months (GVK md. 94, 98). */
const TAX_OF_NET_RENT = 0.25;

const MONTHS_OF_RETURN = 3;

const isReturn = (entry: ListedEntry): boolean => taxesNamedIn(textOf(entry)).has('muhtasar');

/** What a month's payment of withheld taxes may have in it for rents of which no list tells a tax. */
function rentsTaxIn(paid: readonly ListedEntry[], month: string, inLists: readonly ListedEntry[]): number {
  const rents = inLists.filter(
    (entry) =>
      !isSales(entry) &&
      isRent(entry) &&
      !isReturn(entry) &&
      !entry.vatMinor &&
      !entry.withholdingMinor &&
      monthOf(entry.entryDate) <= month &&
      monthOf(entry.entryDate) >= addMonths(month, -MONTHS_OF_RETURN),
  );
  return Math.min(sumOf(paid.filter(isReturn)), sumOf(rents) * TAX_OF_NET_RENT);
}

const workerIn = ({ counterparty, description }: ListedEntry): string | null =>
  counterparty ?? description.split(' · ')[0] ?? null;

/** Whether a worker's cost is at least as much as all that was paid to him in a month. */
const hasRoomFor = (own: readonly ListedEntry[], money: readonly ListedEntry[], month: string): boolean =>
  own.length > 0 &&
  sumOf(own) >=
    sumOf(
      money.filter(
        (entry) =>
          monthOf(entry.entryDate) === month && own.some((cost) => isNamedIn(workerIn(cost), textOf(entry))),
      ),
    );

/** Whether an entry is called a wage or names a worker, and isn't what a leaver gets beside it. */
const isPaidToStaff = (entry: ListedEntry, payroll: readonly ListedEntry[]): boolean =>
  !isPaidToLeaver(textOf(entry)) &&
  (isWage(entry) || payroll.some((cost) => isNamedIn(workerIn(cost), textOf(entry))));

/** The wages, premiums and taxes that a payroll has in its costs: of the month before, or late in a month of its own. */
function paidOfPayroll<Entry extends ListedEntry>(
  money: readonly Entry[],
  payroll: readonly ListedEntry[],
  { others, earlier, whole, duties }: ToldBeside,
): PaidOfPayroll<Entry> {
  const byMonth = (some: readonly ListedEntry[]) => Map.groupBy(some, ({ entryDate }) => monthOf(entryDate));
  const [months, ofOthers] = [payroll, payroll.filter((entry) => !earlier.has(entry))].map(byMonth);
  const calledSo = (entry: ListedEntry) => nameKey(textOf(entry));
  const workersBefore = new Set(Array.from(earlier, calledSo).filter((name) => namesIn(name).length > 0));
  const ownNames = new Set(money.map(calledSo));
  const inPayroll = new Set(payroll);
  const sharesIn = byMonth(
    others.filter(
      (entry) =>
        !isSales(entry) &&
        (EMPLOYERS.test(textOf(entry)) || (inPayroll.has(entry) && categoryOf(entry) === 'sgk')),
    ),
  );
  const shares = new Map<Entry, number>();
  const ownShares = new Set<Entry>();
  const monthsPaid = new Map<Entry, readonly string[]>();
  const taxes = taxesPaidOf(money, payroll, [...money, ...others], duties);
  for (const [month, costs] of ofOthers ?? [])
    for (const entry of wagesBySum(money, costs, (one) => isPaidToStaff(one, costs), duties[month]))
      monthsPaid.set(entry, [month]);
  const [nets, proven] = [new Set(monthsPaid.keys()), new Set<Entry>()];
  const wages = money.filter((entry) => {
    const tax = taxes.get(entry);
    if (tax && !tax.isRest) proven.add(entry);
    if (tax) return tax.isOfWages;
    if (nets.has(entry)) return true;
    const premium = premiumOf(entry, payroll, duties);
    if (premium) proven.add(entry);
    if (premium) monthsPaid.set(entry, premium.months);
    if (premium && categoryOf(entry) !== 'sgk') return true;
    const month = monthOf(entry.entryDate);
    const text = textOf(entry);
    // Whose wage a list brings each month isn't paid there for the last one.
    const isNextWage = categoryOf(entry) !== 'sgk' && workersBefore.has(calledSo(entry));
    const costsOf = (one: string) => (isNextWage ? ofOthers : months)?.get(one) ?? [];
    const ofWages = [addMonths(month, -1), month];
    const most = Math.max(...ofWages.map((one) => sumOf(costsOf(one))));
    const isPremium = categoryOf(entry) === 'sgk' && !/\bbag ?kur/.test(text);
    const atOnce = isOwedLater(entry) ? monthsAtOnce(ofWages, costsOf) : [];
    const found = [...ofWages.map((one) => ({ span: [one], costs: costsOf(one) })), ...atOnce].find(
      ({ span, costs }) => {
        const isAtMost = (share: number) => entry.amountMinor <= sumOf(costs) * share;
        if (!costs.length || isSales(entry) || !isAtMost(1)) return false;
        // A net wage hasn't its tax in it.
        const isWhole = costs.some((cost) => whole.has(cost));
        const isGross =
          isWhole || costs.some(({ description }) => OF_GROSS.test(normalizeImportText(description)));
        const isTax = isGross && taxesNamedIn(text).has('muhtasar') && !RENT.test(text);
        // "MUHSGK" may be how its premiums are paid.
        if (isTax && areUntaxed(costs, duties[span.at(-1) ?? month]))
          return premiumBySum(entry, payroll, duties) !== null;
        if (isTax) return isAtMost(MOST_WITHHELD);
        if (isPremium) {
          const hasShares =
            isWhole ||
            span.some((one) =>
              sharesIn.get(one)?.some((cost) => !ownNames.has(calledSo(cost)) || month === one),
            );
          if (!isGross || hasShares) return isAtMost(MOST_WITHHELD);
          const isOfBoth = entry.amountMinor >= sumOf(costs) * PREMIUMS_OF_BOTH.least;
          if (EMPLOYERS_ALONE.test(text) && entry.amountMinor < most * PREMIUMS_OF_BOTH.least)
            ownShares.add(entry);
          if (!isAtMost(MOST_WITHHELD) || ownShares.has(entry)) return false;
          const isOfAll = isOfBoth && isAtMost(PREMIUMS_OF_BOTH.most);
          if (!/\bisci\b(?!.*\bisveren)/.test(text))
            shares.set(entry, isOfAll ? entry.amountMinor - Math.round(sumOf(costs) * OWN_PREMIUMS) : 0);
          return true;
        }
        const own = costs.filter((cost) => isNamedIn(workerIn(cost), text));
        // What a leaver gets beside his wage is in no month's payroll, unless his last slip is there.
        if (isPaidToLeaver(text)) return own.some(isBesideMonthsWage) || hasRoomFor(own, money, month);
        return (
          own.length > 0 ||
          (isStaffsAdvance(entry) && span.includes(month)) ||
          (categoryOf(entry) === 'personel' &&
            costs.some((cost) => entry.amountMinor >= cost.amountMinor * LEAST_NET))
        );
      },
    );
    if (found && found.span.length > 1 && !premium) monthsPaid.set(entry, found.span);
    return found !== undefined;
  });
  return {
    wages,
    shares,
    ownShares: [...ownShares].filter((entry) => !wages.includes(entry)),
    taxes,
    nets,
    proven,
    monthsPaid,
  };
}

/** Who leaves out the payment or cancels it loses what only it tells. */
export const ofSharesUntold = (shares: ReadonlyMap<unknown, number>): string => {
  const minor = [...shares.values()].reduce((sum, share) => sum + share, 0);
  return shares.size
    ? ` SGK ödemesinin yalnız işçi payı brüt ücretlerin içinde; işveren payı${minor ? ` (yaklaşık ${formatMoneyMinor(minor)})` : ''} başka hiçbir listede yok: ödemeyi çıkarırsanız bu payı Kayıtlar sekmesinde gider olarak ekleyin.`
    : '';
};

/** Who cancels a payment of taxes for its payroll loses the duty that was paid with them. */
function ofTaxesCancelled({ taxes }: PaidByLists<ListedEntry>, stored: ReadonlySet<ListedEntry>): string {
  const paid = Array.from(stored).flatMap((entry) => taxes.get(entry) ?? []);
  return paid.some((tax) => besideWages(tax))
    ? ` Vergi ödemesinin içinde ücretlerin vergisinden başka ${namesBesideWages(paid)} da var: ödemeyi iptal ederseniz onu Kayıtlar sekmesinde gider olarak ekleyin.`
    : '';
}

/** What earlier files of a list brought; where they tell the same days, the lists have no more than their headings in common. */
function goneOnFrom(
  rows: readonly ListedEntry[],
  earlier: ReadonlySet<ListedEntry>,
): ReadonlySet<ListedEntry> {
  const days = withoutEarlierPurchases(rows)
    .map(({ entryDate }) => entryDate)
    .sort();
  const told = { from: days[0] ?? '', to: days.at(-1) ?? '' };
  return Array.from(earlier).some(({ entryDate }) => isWithin(entryDate, told)) ? new Set() : earlier;
}

export interface PaidByLists<Entry> {
  rows: Set<Entry>;
  stored: Set<Entry>;
  /** What the book has with the sums of those rows that nothing else pairs. */
  alike: Map<Entry, Entry>;
  /** The rows that more than a sum makes one with an entry of the book in their month. */
  proven: Set<Entry>;
  /** What was paid of a payroll that costs at least as much as all such payments of the month. */
  ofPayroll: Set<Entry>;
  /** All that pays some payroll, whatever they come to. */
  ofWages: Set<Entry>;
  /** Wages of a month whose own payroll no list has. */
  ofNoPayroll: Set<Entry>;
  /** The premiums whose employer's part no list has, and how much that seems to be. */
  shares: Map<Entry, number>;
  /** The employer's part by itself beside gross wages: a cost of its own. */
  ownShares: Set<Entry>;
  /** The payments of taxes whose sums prove what they hold of a payroll's and beside them. */
  taxes: Map<Entry, TaxPaid>;
  /** What sums prove to be a payroll's net wages, whatever it is called. */
  nets: Set<Entry>;
  /** The state's support that was taken off the premiums among them. */
  supports: Map<Entry, number>;
  /** What its user has kept beside another list's of one sum in earlier months, by their names. */
  kept: Set<Entry>;
}

/**
 * The rows of a list that only pay what the book has from another one, and the book's entries that only pay what the list
 * has: each sum counts once where these are left out.
 */
export function paidByLists<Entry extends ListedEntry>(
  rows: readonly Entry[],
  inBook: readonly Entry[],
  livesOfDues = false,
  ofSameList: ReadonlySet<ListedEntry> = new Set(),
  duties: DutiesByMonth = {},
): PaidByLists<Entry> {
  const sides = [rows, inBook] as const;
  const payrolls = sides.map(payrollIn);
  // The employer's shares in a payroll are no payment of premiums.
  const besidePayrolls = sides.map((some, at) => some.filter((entry) => !payrolls[at]?.has(entry)));
  const whole = new Set(sides.flatMap((some, at) => staffCostIn(some, besidePayrolls[1 - at] ?? [])));
  const [list, book] = sides.map((some, at) => {
    const payroll = new Set([...(payrolls[at] ?? []), ...some.filter((entry) => whole.has(entry))]);
    const others = some.filter((entry) => !payroll.has(entry));
    return { ...partedBy(others, livesOfDues), payroll: [...payroll] };
  });
  const [alike, proven, kept] = [new Map<Entry, Entry>(), new Set<Entry>(), new Set<Entry>()];
  const [ofPayroll, ofNoPayroll] = [new Set<Entry>(), new Set<Entry>()];
  const ofWages = new Set<Entry>();
  const supports = new Map<Entry, number>();
  const [ownShares, shares, taxes] = [new Set<Entry>(), new Map<Entry, number>(), new Map<Entry, TaxPaid>()];
  const nets = new Set<Entry>();
  const ofStaff = { ofPayroll, ofWages, ofNoPayroll, ownShares, shares, taxes, nets, supports };
  const found = { alike, proven, kept, ...ofStaff };
  if (!list || !book) return { rows: new Set(), stored: new Set(), ...found };
  const [ofList, ofBook] = [papersOf(list.papers), papersOf(book.papers)];
  const daysOf = new Map([...listDays(rows), ...listDays(inBook)]);
  const earlier = goneOnFrom(rows, ofSameList);
  const isOfOther = (entry: Entry) => !earlier.has(entry);
  const keptNames = keptBefore(inBook, earlier, daysOf);
  const told = (
    money: readonly Entry[],
    own: readonly Document<Entry>[],
    documents: readonly Document<Entry>[],
    payroll: readonly Entry[],
    others: readonly Entry[],
  ) => {
    const paying = paidOfPayroll(money, payroll, { others, earlier, whole, duties });
    for (const [entry, tax] of paying.taxes) taxes.set(entry, tax);
    for (const [entry, minor] of paying.shares) shares.set(entry, minor);
    for (const entry of paying.ownShares) ownShares.add(entry);
    for (const entry of paying.nets) nets.add(entry);
    const wages = new Set(paying.wages);
    for (const entry of wages) ofWages.add(entry);
    for (const [entry, minor] of supportsIn([...wages], payroll, duties)) supports.set(entry, minor);
    // What was owed for several months is paid out of all of them.
    const monthsOf = (entry: Entry) => paying.monthsPaid.get(entry) ?? [monthOfWages(entry)];
    for (const [month, paid] of Map.groupBy(wages, ({ entryDate }) => monthOf(entryDate))) {
      const costs = [addMonths(month, -1), month].map((one) =>
        sumOf(payroll.filter(({ entryDate }) => monthOf(entryDate) === one)),
      );
      const beside = paid.reduce((sum, entry) => sum + besideWages(taxes.get(entry)), 0);
      const open = paid.filter((entry) => !taxes.has(entry));
      const paidMinor = paid.reduce((sum, entry) => sum + entry.amountMinor / monthsOf(entry).length, 0);
      const isWithin =
        paidMinor - beside - rentsTaxIn(open, month, [...money, ...others]) <= Math.max(...costs);
      // Of two equal premiums one may be another month's.
      const isProven = (entry: Entry) =>
        paying.nets.has(entry) ||
        (paying.proven.has(entry) &&
          paid.every((other) => other === entry || other.amountMinor !== entry.amountMinor));
      for (const entry of paid.filter((one) => isWithin || isProven(one)))
        if (!taxes.has(entry) && isOfMissingPayroll(entry, monthsOf(entry), payroll)) ofNoPayroll.add(entry);
        else if (!shares.has(entry)) ofPayroll.add(entry);
    }
    const noWages = money.filter((entry) => !wages.has(entry));
    const paid = paidOf(noWages, documents, own, daysOf, earlier).flatMap(({ entry, other, isBySum }) => {
      // A fee that its own list has once more was corrected, or is another treatment.
      if (isBySum && isSales(entry) && [entry, other].some((one) => ofSameList.has(one))) return [];
      const mayBeTwo = isBySum || (!isSales(entry) && !other.vatMinor && !other.withholdingMinor);
      const isKept = mayBeTwo && keptNames.has(namesOfPair(entry, other));
      if (isKept) kept.add(entry).add(other);
      else if (isBySum) alike.set(entry, other);
      else if (monthOf(entry.entryDate) === monthOf(other.entryDate) || areOneTax(entry, other))
        proven.add(entry);
      return isKept ? [] : entry;
    });
    const parts = paidInParts(
      noWages.filter((entry) => !paid.includes(entry)),
      documents.filter(({ span }) => span),
    );
    return new Set([...wages, ...paid, ...parts]);
  };
  const stored = new Set([
    ...told(book.money, ofBook, ofList, list.payroll, rows),
    ...paidLessCommission(book.money.filter(isOfOther), rows),
    ...paidAtOnce(book.money.filter(isOfOther), list.money, daysOf),
  ]);
  const further = book.money.filter((entry) => !stored.has(entry)).map(alsoToldBy);
  const paid = told(list.money, ofList, [...ofBook, ...further], book.payroll, inBook);
  const ofOthers = book.money.filter((entry) => isOfOther(entry) && !stored.has(entry));
  return {
    rows: new Set([
      ...paid,
      ...paidLessCommission(list.money, inBook.filter(isOfOther)),
      ...paidAtOnce(list.money, ofOthers, daysOf),
    ]),
    stored,
    ...found,
  };
}

/**
 * Of the rows that may pay what other lists have, those of which these tell the day, the sum and the payer as well: nobody pays
 * his dues twice a day. Each entry of the book answers for one of them.
 */
export function toldAlike<Entry extends ListedEntry>(
  rows: Iterable<Entry>,
  inBook: readonly ListedEntry[],
): Set<Entry> {
  const placeOf = (entry: ListedEntry) => `${isSales(entry)} ${entry.entryDate} ${entry.amountMinor}`;
  const left = Map.groupBy(inBook, placeOf);
  return new Set(
    Array.from(rows).filter((row) => {
      const alike = left.get(placeOf(row)) ?? [];
      const at = alike.findIndex((own) =>
        isSales(row) ? haveOnePayer(row, own) : isNamedIn(own.counterparty, textOf(row)),
      );
      return at >= 0 && alike.splice(at, 1).length > 0;
    }),
  );
}

/**
 * The sales of the book's lists that have nothing but money or orders, where later sales with VAT come to as much: those of
 * the same days or months.
 */
function soldBefore<Entry extends ListedEntry>(
  inBook: readonly Entry[],
  added: readonly ListedEntry[],
): Set<Entry> {
  const sold = added.filter((entry) => isSales(entry) && entry.vatMinor > 0);
  const days = sold.map(({ entryDate }) => entryDate).sort();
  const [first = '', last = ''] = [days[0], days.at(-1)];
  const months = new Set(days.map(monthOf));
  const soldMinor = sumOf(sold);
  const ofMonths = inBook.filter((entry) => isSales(entry) && months.has(monthOf(entry.entryDate)));
  return new Set(
    [...Map.groupBy(ofMonths, listOf).values()].flatMap((list) => {
      const { papers, money } = partedBy(list, false);
      const own = papers.length ? [] : money.filter((entry) => !isOfElse(entry));
      const ofDays = own.filter(({ entryDate }) => entryDate >= first && entryDate <= last);
      return [own, ofDays].find((some) => some.length && sumOf(some) <= soldMinor) ?? [];
    }),
  );
}

export const sharesOf = <Entry>(
  { shares }: PaidByLists<Entry>,
  asked: ReadonlySet<Entry>,
): Map<Entry, number> => new Map([...shares].filter(([entry]) => asked.has(entry)));

interface ListedBook {
  livesOfDues?: boolean;
  /** What other files of the same list brought. */
  ofSameList?: ReadonlySet<ListedEntry>;
  /** What the books of later years have: a list may come after the money that was paid for it. */
  later?: readonly ListedEntry[];
  /** What the year before has: what was paid on its last days may have its document in the new year. */
  before?: readonly ListedEntry[];
  livesOfFees?: boolean;
  /** Documents of the list and the money that is known to have paid them. */
  paid?: ReadonlySet<unknown>;
  duties?: DutiesByMonth;
  /** What else to do about money that came later than its document. */
  ofPayments?: string;
}

/** A fee is earned when it is paid, its VAT owed with its receipt: where a year lies between, both entries stay, each with its part. */
export const FEE_PAID_BEFORE =
  'Serbest meslek kazancı paranın alındığı yılın geliridir (GVK md. 67), KDV’si makbuzun ayında kalır. İkisi aynı paraysa Kayıtlar sekmesinde önceki yılın kaydını iptal edip makbuzun ücreti ve stopajıyla, KDV’siz yeniden ekleyin; sonraki yılın makbuzunda tahsil gününü boş kaydedin.';

/** What to ask before a list's entries are added to a book that has their payments or orders. */
export function twoListsDoubts(
  inBook: readonly ListedEntry[],
  added: readonly ListedEntry[],
  {
    livesOfDues = false,
    ofSameList,
    later = [],
    before = [],
    livesOfFees = false,
    paid = new Set(),
    duties,
    ofPayments = '',
  }: ListedBook = {},
): string[] {
  const isOpen = (entry: ListedEntry) => !paid.has(entry);
  const written = [...before, ...inBook, ...later];
  const ofLists = paidByLists(added.filter(isOpen), written.filter(isOpen), livesOfDues, ofSameList, duties);
  const found = new Set([
    ...written.filter((entry) => !isOpen(entry)),
    ...ofLists.stored,
    ...soldBefore(inBook, added),
  ]);
  const earned = new Set(livesOfFees ? before.filter((entry) => found.has(entry) && isSales(entry)) : []);
  const stored = new Set([...found].filter((entry) => !earned.has(entry)));
  const ofYears = [
    ...(before.some((entry) => stored.has(entry)) ? ['önceki'] : []),
    ...(later.some((entry) => stored.has(entry)) ? ['sonraki'] : []),
  ];
  const ofOthers = ofYears.length ? ` (${ofYears.join(' ve ')} yılınkiler için o yılın dönemini seçin)` : '';
  return [
    ...(stored.size
      ? [
          `Bu listedeki satışlar ya da alışlar defterde KDV’siz ve belgesiz ${formatInteger(stored.size)} kayıtla zaten duruyor olabilir (toplam ${formatMoneyMinor(sumOf(stored))}): ${namesOfAll(stored)}. Onlar bu belgelerin siparişi, tahsilatı ya da ödemesiyse iki kez sayılır: öyleyse defterdekileri Kayıtlar sekmesinde iptal edin${ofOthers}.${ofSharesUntold(sharesOf(ofLists, stored))}${ofTaxesCancelled(ofLists, stored)}${ofPayments}`,
        ]
      : []),
    ...(earned.size
      ? [
          `Bu listedeki makbuzların parası önceki yılın defterinde ${formatInteger(earned.size)} kayıtla gelir sayılmış olabilir (toplam ${formatMoneyMinor(sumOf(earned))}): ${namesOfAll(earned)}. ${FEE_PAID_BEFORE}`,
        ]
      : []),
  ];
}

/** A list of rents by month has December's, which came in January: it is earned in the year that brings it (GVK md. 72). */
export const rentsPaidLaterDoubt = (added: readonly ListedEntry[], later: readonly ListedEntry[]): Doubt[] =>
  whetherToTake(
    [...paidByLists(added, later).rows].filter((entry) => isSales(entry) && isRent(entry)),
    (rents) =>
      `${formatInteger(rents.length)} kira sonraki yılın defterinde de duruyor, parası o yıl gelmiş görünüyor (toplam ${formatMoneyMinor(sumOf(rents))}): ${namesOfAll(rents)}. Aynı kira iki yılda da sayılır; kira alındığı yılın geliridir (GVK md. 72).`,
  );
