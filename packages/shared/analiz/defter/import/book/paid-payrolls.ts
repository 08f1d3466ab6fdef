// The wages, premiums and taxes among a list's payments that another list has as a payroll.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { paysAnyTax } from '../../../../parametre/payment-title.ts';
import { taxesNamedIn } from '../../../../parametre/tax-deadline.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import { isNameless, namesIn } from '../../ordinary-words.ts';
import { categoryOf } from '../again/typed-entries.ts';
import { monthPaidFor } from '../days/month-told.ts';
import { monthsAtOnce } from '../days/months-at-once.ts';
import { nameKey } from '../judged/unclear-entries.ts';
import { isBesideMonthsWage } from '../payroll/leaving-pay.ts';
import { moreThanOwed } from '../payroll/more-than-owed.ts';
import { netWagesPaid } from '../payroll/net-paid.ts';
import { type PaidBeyond, paidBeyond } from '../payroll/paid-beyond.ts';
import { paidOutOf } from '../payroll/paid-out.ts';
import { isPaidToLeaver } from '../payroll/severance.ts';
import {
  isOfStaffsColumn,
  monthDue,
  premiumBySum,
  premiumOf,
  supportsIn,
  type TakenOff,
} from '../payroll/support-taken-off.ts';
import {
  areUntaxed,
  besideWages,
  type DutiesByMonth,
  mayPayWithheld,
  type TaxPaid,
  taxesPaidOf,
} from '../payroll/taxes-paid.ts';
import { taxesToldOf } from '../payroll/taxes-told.ts';
import { isTypedShare } from '../payroll/wages-columns.ts';
import { contentOf } from './duplicates.ts';
import { isRent, isSales, isWage, type ListedEntry, listOf, RENT, sumOf, textOf } from './listed-entries.ts';
import { isNamedIn } from './one-thing.ts';

const GROSS_WAGE = /\bbrut (?:ucret|maas)/;

const EMPLOYERS = /\bisveren\b/;

const OF_GROSS = new RegExp(`${GROSS_WAGE.source}|${EMPLOYERS.source}`);

const isEmployersShare = ({ description }: ListedEntry): boolean =>
  /^(?!.*\b(?:isci|odeme\w*)\b).*\bisveren\b/.test(normalizeImportText(description));

const isGrossWage = ({ description }: ListedEntry): boolean =>
  GROSS_WAGE.test(normalizeImportText(description));

const isCostOfStaff = (entry: ListedEntry): boolean =>
  entry.kind === 'gider' || (entry.kind === 'kkeg' && isGrossWage(entry));

/**
 * What a payroll has in its costs: gross wages, and in one row a wage with the premiums that are paid for it, whatever it is called.
 * That of an owner's wife lowers no profit, but is paid like the others. A month's summary has its staff beside other costs: it is no
 * payroll where these entries or others have one of that month.
 */
export function payrollIn<Entry extends ListedEntry>(
  entries: readonly Entry[],
  others: readonly ListedEntry[] = [],
): Set<Entry> {
  const costs = entries.filter(isCostOfStaff);
  const ofRows = rowsOfStaff(entries);
  const summed = new Set(ofRows.flatMap(({ staff, isAlone }) => (isAlone ? [] : staff)));
  const proper = new Set([
    ...costs.filter((entry) => isGrossWage(entry) || isBesideMonthsWage(entry)),
    ...ofRows.flatMap(({ staff, isAlone }) => (isAlone ? staff : [])),
  ]);
  const monthsTold = new Set(
    [...proper, ...(summed.size ? payrollIn(others) : [])].map(({ entryDate }) => monthOf(entryDate)),
  );
  const found = new Set([
    ...proper,
    ...[...summed].filter(({ entryDate }) => !monthsTold.has(monthOf(entryDate))),
  ]);
  // An apprentice has no premiums in his row of a payroll.
  const monthIn = (entry: Entry) => [listOf(entry), entry.entryDate, entry.createdAt].join(' ');
  const calledIn = (entry: Entry) => `${monthIn(entry)} ${entry.description.split(' · ').at(-1)}`;
  // A summary has what an employer pays in a row of its own.
  const summaries = new Set(Array.from(found).filter(isGrossWage).map(monthIn));
  const wages = new Set(Array.from(found).filter(isWage).map(calledIn));
  const months = new Set(Array.from(found, ({ entryDate }) => monthOf(entryDate)));
  return new Set([
    ...found,
    ...costs.filter((entry) => isWage(entry) && wages.has(calledIn(entry))),
    ...costs.filter((entry) => isEmployersShare(entry) && summaries.has(monthIn(entry))),
    ...costs.filter((entry) => isTypedShare(entry) && months.has(monthOf(entry.entryDate))),
  ]);
}

/** The wages and premiums that stand in one row, and whether nothing else does: a month's income makes it a summary. */
function rowsOfStaff<Entry extends ListedEntry>(entries: readonly Entry[]) {
  const isPremium = (entry: Entry) =>
    categoryOf(entry) === 'sgk' || EMPLOYERS.test(normalizeImportText(entry.description));
  // Two sheets of a workbook have rows of one number: these have other days, or came later.
  const rows = Map.groupBy(
    entries.filter((entry) => entry.sourceRef || entry.rowNo),
    ({ sourceRef, rowNo, entryDate, createdAt = '' }) => `${sourceRef ?? rowNo} ${entryDate} ${createdAt}`,
  );
  return [...rows.values()].flatMap((row) => {
    const costs = row.filter(isCostOfStaff);
    const premiums = costs.filter(isPremium);
    const wages = costs.filter((entry) => !isPremium(entry) && (isWage(entry) || isGrossWage(entry)));
    const staff = [...wages, ...premiums];
    return premiums.length && wages.length ? [{ staff, isAlone: staff.length === row.length }] : [];
  });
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
  /** What others have of the same wages, whose list came in parts. */
  begun: ListedEntry[];
}

interface ToldBeside {
  /** What lists have beside the money. */
  others: readonly ListedEntry[];
  /** Of these what its own list told earlier. */
  earlier: ReadonlySet<ListedEntry>;
  /** Of the payroll what has the premiums in it without a word of them. */
  whole: ReadonlySet<ListedEntry>;
  /** What only the premiums prove to be gross wages. */
  gross: ReadonlySet<ListedEntry>;
  /** The payments of wages that their owner has written himself. */
  ofOwnLists: ReadonlySet<ListedEntry>;
  /** What lists tell of whole months: their premiums are those of the month itself. */
  ofMonths: ReadonlySet<ListedEntry>;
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

/** A payment that its user has left out. */
export interface PaidForStaff {
  entryDate: string;
  description: string;
  amountMinor: number;
}

/** Premiums and taxes are owed a month after the wages. */
export const isOwedLater = (entry: ListedEntry): boolean =>
  categoryOf(entry) === 'sgk' || taxesNamedIn(textOf(entry)).size > 0 || paysAnyTax(textOf(entry));

/** For which month's wages money was paid. */
export const monthOfWages = (entry: ListedEntry): string =>
  // "Kasım" may be who is paid, "11/2026" isn't.
  (isOwedLater(entry) || /\b20\d\d/.test(entry.description) ? monthPaidFor(entry) : null) ??
  (isOwedLater(entry) ? addMonths(monthDue(entry), -1) : monthOfWage(entry));

/** Whether money pays for a month without a payroll, though that of another month seems to have it. */
export function isOfMissingPayroll(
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
export function rentsTaxIn(
  paid: readonly ListedEntry[],
  month: string,
  inLists: readonly ListedEntry[],
): number {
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

/** "Ali avans", "Ali'ye haftalık": whoever writes for himself calls his workers by their first names, and says nothing else of a payment. */
const OF_WAGE =
  /^(?:(?:maas|ucret|haftali[kg]|yevmiye|mesai|harcli[kg]|elden|hanim|bey|usta|kalfa|abi|abla)\w*|y?[ea])$/;

/** Whether money went to the worker of whom a payroll's cost is. */
function isPaidTo(cost: ListedEntry, entry: ListedEntry): boolean {
  const [worker, text] = [workerIn(cost), textOf(entry)];
  if (isNamedIn(worker, text)) return true;
  const [first = '', ...names] = namesIn(normalizeImportText(worker));
  const words = text.split(' ');
  return (
    words.includes(first) &&
    words.every((word) => [first, ...names].includes(word) || isNameless(word) || OF_WAGE.test(word))
  );
}

/** Whether a worker's cost is at least as much as all that was paid to him in a month. */
const hasRoomFor = (own: readonly ListedEntry[], money: readonly ListedEntry[], month: string): boolean =>
  own.length > 0 &&
  sumOf(own) >=
    sumOf(
      money.filter(
        (entry) => monthOf(entry.entryDate) === month && own.some((cost) => isPaidTo(cost, entry)),
      ),
    );

/** Whether an entry is called a wage or names a worker, and isn't what a leaver gets beside it. */
export const isPaidToStaff = (entry: ListedEntry, payroll: readonly ListedEntry[]): boolean =>
  !isPaidToLeaver(textOf(entry)) && (isWage(entry) || payroll.some((cost) => isPaidTo(cost, entry)));

/** The wages, premiums and taxes that a payroll has in its costs: of the month before, or late in a month of its own. */
function paidOfPayroll<Entry extends ListedEntry>(
  money: readonly Entry[],
  payroll: readonly ListedEntry[],
  { others, earlier, whole, gross, ofMonths, duties }: ToldBeside,
): PaidOfPayroll<Entry> {
  const byMonth = (some: readonly ListedEntry[]) => Map.groupBy(some, ({ entryDate }) => monthOf(entryDate));
  const [months, ofOthers] = [payroll, payroll.filter((entry) => !earlier.has(entry))].map(byMonth);
  const calledSo = (entry: ListedEntry) => nameKey(textOf(entry));
  const workersBefore = new Set(Array.from(earlier, calledSo).filter((name) => namesIn(name).length > 0));
  const ownNames = new Set(money.map(calledSo));
  const inPayroll = new Set(payroll);
  const calledIn = (entry: ListedEntry) => `${monthOf(entry.entryDate)} ${calledSo(entry)}`;
  const [wagesCalled, wagesBegun] = [
    Map.groupBy(money.filter(isWage), calledIn),
    Map.groupBy(
      others.filter((entry) => isWage(entry) && !inPayroll.has(entry)),
      calledIn,
    ),
  ];
  const begun = new Set<ListedEntry>();
  const sharesIn = byMonth(
    others.filter(
      (entry) =>
        !isSales(entry) &&
        (EMPLOYERS.test(textOf(entry)) || (inPayroll.has(entry) && categoryOf(entry) === 'sgk')),
    ),
  );
  const shares = new Map<Entry, number>();
  const ownShares = new Set<Entry>();
  const monthsPaid = netWagesPaid(money, ofOthers ?? new Map(), isPaidToStaff, duties);
  for (const entry of money) {
    const month = monthsPaid.has(entry) ? undefined : paidOutOf(entry, ofOthers ?? new Map(), duties);
    if (month) monthsPaid.set(entry, [month]);
  }
  const premiums = new Map(
    money.flatMap((entry) => {
      const premium = premiumOf(entry, payroll, duties, ofMonths);
      return premium ? [[entry, premium] as const] : [];
    }),
  );
  const toldBefore = taxesToldOf(
    // What the payroll proves to be its premium has no tax in it.
    money.filter((entry) => !premiums.has(entry)),
    others.filter((entry) => !earlier.has(entry) && !inPayroll.has(entry)),
    duties,
    others.filter((entry) => !inPayroll.has(entry)),
  );
  const taxes = new Map([
    ...toldBefore,
    ...taxesPaidOf(money, payroll, [...money, ...others], duties, ofMonths),
  ]);
  const [nets, proven] = [new Set(monthsPaid.keys()), new Set<Entry>()];
  const wages = money.filter((entry) => {
    const tax = taxes.get(entry);
    if (tax && !tax.isRest) proven.add(entry);
    if (tax) return tax.isOfWages;
    if (nets.has(entry)) return true;
    const premium = premiums.get(entry);
    if (premium) proven.add(entry);
    if (premium) monthsPaid.set(entry, premium.months);
    if (premium && categoryOf(entry) !== 'sgk') return true;
    const month = categoryOf(entry) === 'sgk' ? monthDue(entry) : monthOf(entry.entryDate);
    const text = textOf(entry);
    // Whose wage a list brings each month isn't paid there for the last one.
    const isNextWage = categoryOf(entry) !== 'sgk' && workersBefore.has(calledSo(entry));
    const costsOf = (one: string) => (isNextWage ? ofOthers : months)?.get(one) ?? [];
    // Who pays late names the month.
    const named = isOwedLater(entry) ? monthPaidFor(entry) : null;
    const ofWages = [...new Set([...(named ? [named] : []), addMonths(month, -1), month])];
    const most = Math.max(...ofWages.map((one) => sumOf(costsOf(one))));
    const isPremium = categoryOf(entry) === 'sgk' && !/\bbag ?kur/.test(text);
    // Wages may be paid each week, and the book may have those of some weeks.
    const begunAlike = wagesBegun.get(calledIn(entry)) ?? [];
    const calledAlike = sumOf(wagesCalled.get(calledIn(entry)) ?? []);
    const last = isOwedLater(entry) ? addMonths(month, -1) : monthOfWage(entry);
    const areKnown = ({ span }: { span: readonly string[] }) => span.every((one) => costsOf(one).length);
    const atOnce = monthsAtOnce([last, month], costsOf).filter(
      (one) => isOwedLater(entry) || (isWage(entry) && areKnown(one)),
    );
    const found = [...ofWages.map((one) => ({ span: [one], costs: costsOf(one) })), ...atOnce].find(
      ({ span, costs }) => {
        const isAtMost = (share: number, minor = entry.amountMinor) => minor <= sumOf(costs) * share;
        const isMuch = (minor: number) => costs.some((cost) => minor >= cost.amountMinor * LEAST_NET);
        if (!costs.length || isSales(entry) || !isAtMost(1)) return false;
        // A net wage hasn't its tax in it.
        const isWhole = costs.some((cost) => whole.has(cost));
        const isGross =
          isWhole ||
          costs.some((cost) => gross.has(cost) || OF_GROSS.test(normalizeImportText(cost.description)));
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
          const isOfAll =
            (isOfBoth && isAtMost(PREMIUMS_OF_BOTH.most)) || costs.some((cost) => gross.has(cost));
          if (!/\bisci\b(?!.*\bisveren)/.test(text))
            shares.set(entry, isOfAll ? entry.amountMinor - Math.round(sumOf(costs) * OWN_PREMIUMS) : 0);
          return true;
        }
        const own = costs.filter((cost) => isPaidTo(cost, entry));
        const areWages = (minor: number) => isAtMost(1, minor) && isMuch(minor);
        const isBegun = isWage(entry) && !areWages(calledAlike) && areWages(calledAlike + sumOf(begunAlike));
        for (const one of isBegun ? begunAlike : []) begun.add(one);
        // What a leaver gets beside his wage is in no month's payroll, unless his last slip is there.
        if (isPaidToLeaver(text)) return own.some(isBesideMonthsWage) || hasRoomFor(own, money, month);
        return (
          own.length > 0 ||
          (isStaffsAdvance(entry) && span.includes(month)) ||
          isBegun ||
          (isWage(entry) && (isMuch(entry.amountMinor) || areWages(calledAlike))) ||
          (isOfStaffsColumn(entry) && /^\w+$/.test(text))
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
    begun: [...begun],
  };
}

/** Who leaves out the payment or cancels it loses what only it tells. */
export const ofSharesUntold = (shares: ReadonlyMap<unknown, number>): string => {
  const minor = [...shares.values()].reduce((sum, share) => sum + share, 0);
  return shares.size
    ? ` SGK ödemesinin yalnız işçi payı brüt ücretlerin içinde; işveren payı${minor ? ` (yaklaşık ${formatMoneyMinor(minor)})` : ''} başka hiçbir listede yok: ödemeyi çıkarırsanız bu payı Kayıtlar sekmesinde gider olarak ekleyin.`
    : '';
};

/** What is known of the payments to a staff and for it. */
export interface PaidToStaff<Entry> {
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
  /** What the state paid of the premiums among them. */
  supports: Map<Entry, TakenOff>;
  /** What has more in it than the payroll owes, and how much. */
  more: Map<Entry, number>;
  /** What the book has counted of the same wages before. */
  begun: Set<ListedEntry>;
}

export const nothingPaid = <Entry>(): PaidToStaff<Entry> => ({
  ofPayroll: new Set(),
  ofWages: new Set(),
  ofNoPayroll: new Set(),
  ownShares: new Set(),
  shares: new Map(),
  taxes: new Map(),
  nets: new Set(),
  supports: new Map(),
  more: new Map(),
  begun: new Set(),
});

/**
 * What the payments of withheld taxes have beside them where only all payments of a payroll together tell it: those of this list, or with
 * them what its user has left out of others.
 */
function provenByCost<Entry extends ListedEntry>(
  money: readonly Entry[],
  payroll: readonly Entry[],
  beside: ToldBeside,
  { taxes, supports }: PaidToStaff<Entry>,
): [Entry, PaidBeyond][] {
  const isKnown = ({ entryDate }: Entry) =>
    money.some((entry) => {
      const { isOfWages = false, isRest = false } = taxes.get(entry) ?? {};
      return isOfWages && !isRest && mayPayWithheld(entry) && monthOf(entry.entryDate) === monthOf(entryDate);
    });
  const open = payroll.length ? money.filter((entry) => mayPayWithheld(entry) && !isKnown(entry)) : [];
  if (!open.length) return [];
  const own = new Set(money.map(contentOf));
  const inPayroll = new Set<ListedEntry>(payroll);
  const leftOut = (Object.values(beside.duties)[0]?.leftOut ?? []).filter(
    (entry) => !own.has(contentOf(entry)),
  );
  const ways = [[], ...(leftOut.length ? [leftOut] : [])].map((others) => {
    const { wages, monthsPaid } = paidOfPayroll<ListedEntry>([...money, ...others], payroll, beside);
    return {
      paid: wages.map((entry) => ({ entry, months: monthsPaid.get(entry) ?? [monthOfWages(entry)] })),
      payroll,
      gross: beside.gross,
      listed: [...money, ...beside.others].filter((entry) => !inPayroll.has(entry)),
      supports,
    };
  });
  return open.flatMap((entry) => {
    for (const staff of ways) {
      const found = paidBeyond<ListedEntry>(entry, staff, beside.duties);
      if (found) return [[entry, found]];
    }
    return [];
  });
}

/** A list of months has a payroll's taxes and premiums in its own month. */
const supportBesideTax = (entry: ListedEntry, supportMinor: number, { ofMonths }: ToldBeside): TakenOff => ({
  supportMinor,
  reliefMinor: 0,
  isBesideTax: true,
  ...(ofMonths.has(entry) && { months: [monthOf(entry.entryDate)] }),
});

/** Gives the payments that a payroll has in its costs, and adds what they tell to what is known. */
export function paidToStaff<Entry extends ListedEntry>(
  money: readonly Entry[],
  payroll: readonly Entry[],
  beside: ToldBeside,
  known: PaidToStaff<Entry>,
): ReadonlySet<Entry> {
  const paying = paidOfPayroll(money, payroll, beside);
  for (const [entry, tax] of paying.taxes) {
    known.taxes.set(entry, tax);
    if (tax.supportMinor) known.supports.set(entry, supportBesideTax(entry, tax.supportMinor, beside));
  }
  for (const [entry, minor] of paying.shares) known.shares.set(entry, minor);
  for (const entry of paying.ownShares) known.ownShares.add(entry);
  for (const entry of paying.nets) known.nets.add(entry);
  for (const entry of paying.begun) known.begun.add(entry);
  const wages = new Set(paying.wages);
  for (const entry of wages) known.ofWages.add(entry);
  for (const [entry, less] of supportsIn([...wages], payroll, beside.duties, beside.ofMonths))
    known.supports.set(entry, less);
  // What was owed for several months is paid out of all of them.
  const monthsOf = (entry: Entry) =>
    paying.monthsPaid.get(entry) ?? [
      beside.ofMonths.has(entry) ? monthOf(entry.entryDate) : monthOfWages(entry),
    ];
  for (const [entry, { tax, supportMinor }] of provenByCost(money, payroll, beside, known)) {
    wages.add(entry);
    known.ofWages.add(entry);
    known.taxes.set(entry, tax);
    if (supportMinor) known.supports.set(entry, supportBesideTax(entry, supportMinor, beside));
  }
  for (const entry of wages) {
    const isProven = known.taxes.has(entry) || paying.nets.has(entry) || paying.proven.has(entry);
    const minor = isProven ? 0 : moreThanOwed(entry, payroll, beside.duties);
    if (minor) known.more.set(entry, minor);
  }
  const isMissed = (entry: Entry) =>
    !known.taxes.has(entry) && isOfMissingPayroll(entry, monthsOf(entry), payroll);
  const [missed, others] = [true, false].map((is) =>
    Array.from(wages).filter((entry) => isMissed(entry) === is),
  ) as [Entry[], Entry[]];
  for (const entry of missed) known.ofNoPayroll.add(entry);
  for (const [month, paid] of Map.groupBy(others, ({ entryDate }) => monthOf(entryDate))) {
    const costs = [addMonths(month, -1), month].map((one) =>
      sumOf(payroll.filter(({ entryDate }) => monthOf(entryDate) === one)),
    );
    const besideMinor = paid.reduce((sum, entry) => sum + besideWages(known.taxes.get(entry)), 0);
    const open = paid.filter((entry) => !known.taxes.has(entry));
    const paidMinor = paid.reduce((sum, entry) => sum + entry.amountMinor / monthsOf(entry).length, 0);
    const isWithin =
      paidMinor - besideMinor - rentsTaxIn(open, month, [...money, ...beside.others]) <= Math.max(...costs);
    // Of two equal premiums one may be another month's.
    const isProven = (entry: Entry) =>
      paying.nets.has(entry) ||
      (paying.proven.has(entry) &&
        paid.every((other) => other === entry || other.amountMinor !== entry.amountMinor));
    for (const entry of paid.filter((one) => isWithin || isProven(one)))
      if (!known.shares.has(entry)) known.ofPayroll.add(entry);
  }
  for (const entry of money.filter((one) => beside.ofOwnLists.has(one) && !wages.has(one)))
    for (const some of [wages, known.ofWages, known.nets, known.ofPayroll]) some.add(entry);
  return wages;
}
