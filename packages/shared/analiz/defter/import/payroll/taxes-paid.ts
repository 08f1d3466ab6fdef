// What a payment to the tax office holds of a payroll: its wages have in them the income tax and the stamp duty that were withheld.
// The duty on the return itself is paid with them, stands in no payroll and is a cost of its own (GVK md. 40/6 and 68/9).
import { payDayOf } from '../../../../dates/due-day.ts';
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { lateSpan } from '../../../../dates/span.ts';
import { hasTaxCode, paysAnyTax } from '../../../../parametre/payment-title.ts';
import { taxesNamedIn } from '../../../../parametre/tax-deadline.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import { categoryOf } from '../again/typed-entries.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { partWithin } from '../doubts.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { provenTogether } from './paid-in-parts.ts';
import { isOfStaffsColumn, isTakenOff } from './support-taken-off.ts';
import { sumWithheld, type TaxBeside, taxesBeside } from './taxes-beside.ts';
import { type ColumnsOfWages, columnsOf } from './wages-columns.ts';

/** What the law asks for the wages of a month and for the returns that tell of them. */
export interface DutyRules {
  /** Of a wage above the least one. */
  wageShare: number;
  leastWageMinor: number;
  /** What an employer pays of a gross wage beside it, the state's reliefs taken off or not. */
  employerShares: readonly number[];
  employeeShare: number;
  /** For each day of a worker the state pays so much of the premium; nothing where the year's own support isn't known. */
  dailySupportMinor: number;
  daysOfMonth: number;
  /** On the return of withheld taxes, and on that of VAT, which is handed in with it. */
  returnMinor: number;
  vatReturnMinor: number;
  /** While a year's own amounts aren't known these are those of the year before. */
  isWageRaised: boolean;
  areReturnsRaised: boolean;
  /** The month's rents, and costs with their withheld tax, that were typed by hand: no list tells them. */
  typed?: readonly ListedEntry[];
  /** What the payrolls of the book have told in their own columns, whichever months they are for. */
  columns?: readonly ColumnsOfWages[];
  /** What a month's delay adds to a tax, as a part of it. */
  monthlySurcharge?: number;
  /** The VAT that the book itself has to be paid for the month. */
  vatOwedMinor?: number;
  /** What its user has left out of earlier lists and may have paid the same payrolls. */
  leftOut?: readonly ListedEntry[];
}

/** By the month of the wages. */
export type DutiesByMonth = Readonly<Record<string, DutyRules>>;

export interface TaxPaid {
  /** Whether some of it was withheld from the payroll's wages. */
  isOfWages: boolean;
  /** What it has of duties on returns, and of the tax of rents that the book has net: costs that nothing else tells. */
  dutyMinor: number;
  rentTaxMinor: number;
  /** The duty isn't known yet: it is what the payment has left. */
  isRest?: boolean;
  /** What the state paid of the premiums that the payment has in it. */
  supportMinor?: number;
}

/** What the payments hold beside the wages' taxes. */
export const besideWages = (paid?: TaxPaid): number => (paid?.dutyMinor ?? 0) + (paid?.rentTaxMinor ?? 0);

const DUTY = 'Beyannamenin damga vergisi';
const RENTS_TAX = 'Kira stopajı';

/** "beyannamenin damga vergisi (939,70 ₺)" */
export function namesBesideWages(paid: readonly TaxPaid[]): string {
  const sumOf = (what: 'dutyMinor' | 'rentTaxMinor') => paid.reduce((sum, one) => sum + one[what], 0);
  const [duty, rents] = [sumOf('dutyMinor'), sumOf('rentTaxMinor')];
  return [
    ...(duty ? [`beyannamenin damga vergisi (${formatMoneyMinor(duty)})`] : []),
    ...(rents ? [`brütü yazılmamış kiranın vergisi (${formatMoneyMinor(rents)})`] : []),
  ].join(' ve ');
}

/** The costs that payments of a payroll's taxes have beside these: they count though their user leaves out the payments. */
export const costsBesideWages = <Entry extends ImportedEntry>(
  leftOut: readonly (readonly [Entry, TaxPaid])[],
): Entry[] =>
  leftOut.flatMap(([entry, { dutyMinor, rentTaxMinor }]) =>
    [
      { part: partWithin(entry, 1), description: DUTY, amountMinor: dutyMinor },
      { part: partWithin(entry, 2), description: RENTS_TAX, amountMinor: rentTaxMinor },
    ].flatMap((cost) =>
      cost.amountMinor ? { ...entry, ...cost, counterparty: null, expenseCategory: 'diger' as const } : [],
    ),
  );

/** What counted of a payment that was left out tells no tax of the payroll's. */
export const isCountedBeside = ({ description }: { description: string }): boolean =>
  [DUTY, RENTS_TAX].includes(description);

/** Such a cost is no other list's money. */
export const isBesideWages = (entry: { description: string }): boolean =>
  entry.description === RENTS_TAX || isTakenOff(entry) || taxesNamedIn(entry.description).has('damgavergisi');

/** Tells that they count. */
export const ofCostsBesideWages = (paid: readonly TaxPaid[]): string[] =>
  paid.some((tax) => besideWages(tax))
    ? [
        `Almadığınız vergi ödemesinin içindeki ${namesBesideWages(paid)} hiçbir bordroda yok; gider yazılır (GVK md. 40 ve 68).`,
      ]
    : [];

/**
 * A payment of VAT is no cost, but the duty on its return is, and no list tells it unless the tax office takes it by its own code. Said
 * with a list's first such payment: how much VAT was owed nothing proves. Some banks name no tax: then its user leaves out the payment of his own.
 */
export function vatsDutyNote(
  uncounted: readonly ImportedEntry[],
  others: readonly { description: string }[],
  duties: DutiesByMonth,
  leftOut: readonly ImportedEntry[] = [],
): string[] {
  const isAlone = ({ description }: ImportedEntry) => hasTaxCode(description);
  const isOfVat = (entry: ImportedEntry) => taxesNamedIn(entry.description).has('kdv');
  const hasDuty = ({ entryDate, amountMinor }: ImportedEntry) => {
    const rules = duties[addMonths(monthOf(entryDate), -1)];
    return rules !== undefined && Math.abs(amountMinor) > rules.vatReturnMinor;
  };
  const named = uncounted.find((entry) => isOfVat(entry) && !isAlone(entry));
  const paid =
    named ?? leftOut.find((entry) => paysAnyTax(entry.description) && !isAlone(entry) && hasDuty(entry));
  const rules = paid && duties[addMonths(monthOf(paid.entryDate), -1)];
  if (!rules || !hasDuty(paid) || [...uncounted, ...others].some(isBesideWages)) return [];
  const sum = rules.areReturnsRaised ? '' : ` (${formatMoneyMinor(rules.vatReturnMinor)})`;
  const of = named
    ? 'KDV ödemesi gider değildir, içindeki'
    : `Almadığınız “${paid.description}” KDV ödemesiyse içindeki`;
  return [
    `${of} beyanname damga vergisi${sum} giderdir (GVK md. 40 ve 68): beyannameleriniz için Kayıtlar sekmesinde ekleyin; yıl sonunda tek kayıt da olur.`,
  ];
}

/** By how much a new year raises such amounts at most. */
const MOST_RAISED = 1.5;
const ROUNDED = 1;
/** By tax codes, as the tax office's own site takes them: withheld income tax and stamp duties. */
const BY_CODE = /\b(?:0003|1047|1048)\b/;
const OF_WAGES: readonly string[] = ['muhtasar', 'gelirvergisi', 'damgavergisi'];

/** Such amounts are cut to ten kuruş. */
const TEN = 10;

interface Range {
  least: number;
  most: number;
}
const NOTHING: Range = { least: 0, most: 0 };
const isWithin = (minor: number, { least, most }: Range): boolean => minor >= least && minor <= most;

/** Whether a text may be that of a payment of withheld taxes or duties. */
export function mayPayWithheld({ kind, vatMinor, description, counterparty }: ListedEntry): boolean {
  const text = `${counterparty ?? ''} ${description}`;
  const taxes = taxesNamedIn(text);
  return (
    kind === 'gider' &&
    !vatMinor &&
    !/\bkira/.test(normalizeImportText(text)) &&
    (OF_WAGES.some((tax) => taxes.has(tax)) || BY_CODE.test(text) || paysAnyTax(text))
  );
}

/** The stamp duty of a payroll's wages; a cost that has the employer's share in it tells the wage for each relief. */
export function dutyOfWages(
  payroll: readonly ListedEntry[],
  { wageShare, leastWageMinor, isWageRaised }: DutyRules,
  employerShare: number,
): Range {
  const dutyOf = (wage: number, least: number) => Math.max(0, Math.round((wage - least) * wageShare));
  return payroll.reduce<Range>((sum, entry) => {
    const text = normalizeImportText(entry.description);
    const isWhole = /\bisveren\b/.test(text);
    if (!/\bbrut\b/.test(text) && (isWhole || categoryOf(entry) === 'sgk')) return sum;
    const wage = isWhole ? entry.amountMinor / (1 + employerShare) : entry.amountMinor;
    const [least, most] = [
      dutyOf(wage, isWageRaised ? leastWageMinor * MOST_RAISED : leastWageMinor),
      dutyOf(wage, leastWageMinor),
    ];
    return most ? { least: sum.least + least - ROUNDED, most: sum.most + most + ROUNDED } : sum;
  }, NOTHING);
}

/** The same as the payroll's own columns tell it, and as it would be for each relief. */
function dutiesOfWages(wages: readonly ListedEntry[], rules: DutyRules): (Range & { isTold?: boolean })[] {
  const told = columnsOf(wages, rules.columns)?.stampMinor ?? null;
  const computed = rules.employerShares.map((share) => dutyOfWages(wages, rules, share));
  return [...(told === null ? [] : [{ least: told, most: told, isTold: true }]), ...computed];
}

/** Of the least wage no tax is withheld: whoever pays some pays that of others. */
export const areUntaxed = (wages: readonly ListedEntry[], rules: DutyRules | undefined): boolean =>
  rules !== undefined && !sumWithheld(wages) && dutiesOfWages(wages, rules).some(({ most }) => !most);

/** The duties on the returns of a month or some: that of withheld taxes, both, and that of VAT, which is mostly paid with VAT. */
export const dutiesOf = (
  { returnMinor, vatReturnMinor, areReturnsRaised }: DutyRules,
  returns = 1,
): Range[] =>
  [returnMinor, returnMinor + vatReturnMinor, vatReturnMinor].map((duty) => ({
    least: duty * returns,
    most: duty * returns * (areReturnsRaised ? MOST_RAISED : 1),
  }));

/** What an amount holds of the taxes on a payroll's wages; null where the figures don't prove it. */
function heldIn(
  { amountMinor: minor, description }: ListedEntry,
  wages: readonly ListedEntry[],
  ofOthers: readonly TaxBeside[],
  rules: DutyRules,
  returns: number,
): TaxPaid | null {
  const isReturn = taxesNamedIn(description).has('muhtasar');
  // While they aren't known one may be as much as the other.
  const duties = dutiesOf(rules, returns).slice(0, rules.areReturnsRaised ? 2 : 3);
  const tax = sumWithheld(wages);
  let rest: TaxPaid | null = null;
  for (const duty of dutiesOfWages(wages, rules)) {
    const withOthers = (own: Range) =>
      ofOthers.map(({ minor: other, rentTaxMinor, feeTaxMinor = 0 }) => ({
        least: own.least + other,
        most: own.most + other,
        rentTaxMinor,
        feeTaxMinor,
      }));
    // Where stamp duty was withheld a payroll without income tax doesn't tell what else was; wages that may be the new year's
    // least have none.
    const parts =
      tax || duty.isTold
        ? [
            ...(tax ? withOthers({ least: tax, most: tax }) : []),
            ...withOthers({ least: tax + duty.least, most: tax + duty.most }),
          ]
        : withOthers(NOTHING).filter(
            ({ most, rentTaxMinor, feeTaxMinor }) => duty.least <= 0 && most === rentTaxMinor + feeTaxMinor,
          );
    const found = [...parts, ...(duty.most ? [{ ...duty, rentTaxMinor: 0 }] : [])].flatMap(
      ({ least, most, rentTaxMinor }): TaxPaid[] => {
        const isOfWages = most > rentTaxMinor;
        const left = minor - (least + most) / 2;
        const cut = Math.round(left / TEN) * TEN;
        const isCut = Math.abs(left - cut) <= (most - least) / 2;
        // A small duty beside one that isn't known yet comes to any sum, and so does one alone that nothing names.
        const mayHaveDuty = !rules.areReturnsRaised || (most ? most !== duty.most : isReturn);
        return [NOTHING, ...(mayHaveDuty ? duties : [])]
          .filter(
            (on) =>
              isWithin(minor, { least: least + on.least, most: most + on.most }) &&
              (on.most === on.least || isCut),
          )
          .map((on) => {
            const isRest = on.most > on.least;
            const isUnchanged = isWithin(minor - on.least, { least, most });
            return {
              isOfWages,
              dutyMinor: isRest && !isUnchanged ? cut : on.least,
              rentTaxMinor,
              ...(isRest && { isRest }),
            };
          });
      },
    );
    const [least] = found.toSorted((a, b) => besideWages(a) - besideWages(b));
    // Another relief may leave the last year's duty to the kuruş, but not where the payroll tells what was withheld.
    if (least && (!least.isRest || duty.isTold || duties.some((on) => on.least === least.dutyMinor)))
      return least;
    rest ??= least ?? null;
  }
  return rest;
}

/** A duty on a return that is paid by itself; while a year's own amounts aren't known, its name has to tell. */
function dutyAlone(
  { amountMinor, description }: ListedEntry,
  rules: DutyRules | undefined,
  isRaised: boolean,
): TaxPaid | null {
  if (rules?.areReturnsRaised !== isRaised || (isRaised && !taxesNamedIn(description).has('damgavergisi')))
    return null;
  const isDuty = dutiesOf(rules).some(({ least, most }) => isWithin(amountMinor, { least, most }));
  return isDuty ? { isOfWages: false, dutyMinor: amountMinor, rentTaxMinor: 0 } : null;
}

/** Both returns of a month may be paid in one sum: of VAT that is no cost, but the duty on its return is. */
function heldBesideVat<Entry extends ListedEntry>(
  entry: Entry,
  rules: DutyRules | undefined,
  heldBy: (entry: Entry) => TaxPaid | null,
): TaxPaid | null {
  const rest = entry.amountMinor - (rules?.vatOwedMinor ?? 0);
  if (!rules?.vatOwedMinor || rules.areReturnsRaised || rest <= rules.vatReturnMinor) return null;
  const held = heldBy({ ...entry, amountMinor: rest });
  return held && held.dutyMinor >= rules.vatReturnMinor ? { ...held, isOfWages: true } : null;
}

/** The premiums may be paid with the taxes; the state's support for the least wages is taken off them. */
function heldBesidePremium<Entry extends ListedEntry>(
  entry: Entry,
  wages: readonly ListedEntry[],
  rules: DutyRules | undefined,
  heldBy: (entry: Entry) => TaxPaid | null,
): TaxPaid | null {
  const premium = columnsOf(wages, rules?.columns)?.premiumMinor ?? 0;
  if (!rules || !premium || rules.areReturnsRaised) return null;
  // Single days would come to any sum.
  for (let workers = 0; workers <= wages.length; workers += 1) {
    const supportMinor = workers * rules.daysOfMonth * rules.dailySupportMinor;
    const amountMinor = entry.amountMinor - premium + supportMinor;
    const held = amountMinor > 0 ? heldBy({ ...entry, amountMinor }) : null;
    if (held?.dutyMinor) return { ...held, isOfWages: true, supportMinor };
  }
  return null;
}

const DUE_DAY = 26;
const MONTHS_LATE = 3;

/** For how many days a payment may bear a surcharge: since withheld taxes were due in its month or in some before it. */
export function daysLateOn(paidOn: string, daysOfMonth: number, months = 1): number[] {
  const due = Array.from({ length: months }, (_, back) => `${addMonths(monthOf(paidOn), -back)}-${DUE_DAY}`);
  const late = due
    .flatMap((day) => [day, payDayOf(day)])
    .map((day) => {
      const span = lateSpan(day, paidOn);
      return span.months * daysOfMonth + span.days;
    });
  return [...new Set(late)].filter((days) => days > 0);
}

/** Who pays late pays a surcharge for each day (6183 sayılı Kanun md. 51), which lowers no profit (GVK md. 90). */
function heldLate<Entry extends ListedEntry>(
  entry: Entry,
  rules: DutyRules | undefined,
  heldBy: (entry: Entry) => TaxPaid | null,
): TaxPaid | null {
  if (!rules?.monthlySurcharge || rules.areReturnsRaised) return null;
  for (const days of daysLateOn(entry.entryDate, rules.daysOfMonth, MONTHS_LATE)) {
    const owed = entry.amountMinor / (1 + (rules.monthlySurcharge * days) / rules.daysOfMonth);
    // Both sums are cut to the kuruş.
    for (const amountMinor of new Set([Math.round(owed), Math.floor(owed), Math.ceil(owed)])) {
      const held = heldBy({ ...entry, amountMinor });
      if (held?.isOfWages && held.dutyMinor) return held;
    }
  }
  return null;
}

/**
 * From when to when, in months before the payment: a return is for a month or a quarter (GVK md. 98), and may be paid a month late. Who
 * pays several at once has a duty for each.
 */
const SPANS: readonly (readonly [first: number, last: number, returns?: number])[] = [
  [1, 1],
  [3, 1],
  [2, 2],
  [2, 1, 2],
  [3, 1, 3],
];

/** So many returns, without what may come to any sum of several payments: a surcharge or VAT. */
const dutiesAlone = (duties: DutiesByMonth, returns: number): DutiesByMonth =>
  Object.fromEntries(
    Object.entries(duties).map(([month, rules]) => [
      month,
      {
        ...rules,
        returnMinor: rules.returnMinor * returns,
        vatReturnMinor: rules.vatReturnMinor * returns,
        monthlySurcharge: 0,
        vatOwedMinor: 0,
      },
    ]),
  );

/**
 * The payments whose sums prove what they hold of the taxes on a payroll's wages, whatever their bank calls them, and the duties on
 * returns that are paid by themselves.
 */
export function taxesPaidOf<Entry extends ListedEntry>(
  money: readonly Entry[],
  payroll: readonly ListedEntry[],
  others: readonly ListedEntry[],
  duties: DutiesByMonth,
  /** What lists tell of whole months: they have a month's taxes in it, and not when these were paid. */
  ofMonths?: ReadonlySet<ListedEntry>,
): Map<Entry, TaxPaid> {
  const inPayroll = new Set(payroll);
  const beside = others.filter((entry) => !inPayroll.has(entry));
  const typed = Object.values(duties).flatMap((rules) => rules.typed ?? []);
  const within = (some: readonly ListedEntry[], from: string, to: string) =>
    some.filter(({ entryDate }) => monthOf(entryDate) >= from && monthOf(entryDate) <= to);
  const paidBy = (entry: Entry): TaxPaid | null => {
    const paidIn = addMonths(monthOf(entry.entryDate), ofMonths?.has(entry) ? 1 : 0);
    const ofMonthBefore = duties[addMonths(paidIn, -1)];
    const returnsPaid = SPANS.flatMap(([first, last, returns = 1]) => {
      const [from, to] = [addMonths(paidIn, -first), addMonths(paidIn, -last)];
      const [rules, wages] = [duties[to], within(payroll, from, to)];
      const months = new Set(wages.map(({ entryDate }) => monthOf(entryDate)));
      // Equal wages have equal taxes: without its payroll the month before may be what was paid.
      const isOpen = last > 1 && !within(payroll, addMonths(paidIn, -1), addMonths(paidIn, -1)).length;
      if (!rules || isOpen || months.size <= first - last) return [];
      return { wages, ofOthers: taxesBeside(beside, typed, { from, to, paidIn }), rules, returns };
    });
    const heldBy = (some: Entry) => {
      for (const { wages, ofOthers, rules, returns } of returnsPaid) {
        const held = heldIn(some, wages, ofOthers, rules, returns);
        if (held) return held;
      }
      return null;
    };
    return (
      dutyAlone(entry, ofMonthBefore, false) ??
      heldBy(entry) ??
      dutyAlone(entry, ofMonthBefore, true) ??
      heldBesideVat(entry, ofMonthBefore, heldBy) ??
      heldLate(entry, ofMonthBefore, heldBy) ??
      heldBesidePremium(
        entry,
        within(payroll, addMonths(paidIn, -1), addMonths(paidIn, -1)),
        ofMonthBefore,
        heldBy,
      )
    );
  };
  const paying = payroll.length
    ? money.filter((entry) => mayPayWithheld(entry) || isOfStaffsColumn(entry))
    : [];
  const found = paying.flatMap((entry) => {
    const paid = paidBy(entry);
    return paid ? [[entry, paid] as const] : [];
  });
  const ofMonth = (some: readonly (readonly [Entry, TaxPaid])[], { entryDate }: Entry) =>
    some.filter(([other, { isOfWages }]) => isOfWages && monthOf(other.entryDate) === monthOf(entryDate));
  const isReturn = ({ description }: Entry) => taxesNamedIn(description).has('muhtasar');
  // A month's taxes are paid once: beside another payment of them a rest proves nothing, unless only one of them is called so.
  const proven = found.filter(
    ([entry, { isRest }]) =>
      !isRest ||
      ofMonth(found, entry).every(
        ([other, paid]) => other === entry || (paid.isRest && isReturn(entry) && !isReturn(other)),
      ),
  );
  const known = new Map(proven);
  const isOpen = (entry: Entry) => !known.has(entry);
  const open = paying.filter((entry) => isReturn(entry) || !ofMonth(proven, entry).length);
  const together = provenTogether(open, (whole, parts) =>
    // Each place of work may have a return of its own.
    parts.some(isOpen)
      ? [1, parts.length]
          .map((returns) => taxesPaidOf([whole], payroll, others, dutiesAlone(duties, returns)).get(whole))
          .find((paid) => paid?.isOfWages && (!paid.isRest || parts.every(isReturn)))
      : null,
  );
  for (const { parts, found: paid } of together)
    for (const [at, entry] of parts.entries())
      known.set(entry, at ? { isOfWages: true, dutyMinor: 0, rentTaxMinor: 0 } : paid);
  return known;
}
