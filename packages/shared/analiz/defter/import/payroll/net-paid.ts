// What a payroll leaves its workers of their wages proves which payments these are, whatever their bank calls them: "TOPLU ÖDEME".
import { addMonths, monthEnd, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { isNameless } from '../../ordinary-words.ts';
import { categoryOf } from '../again/typed-entries.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { MOST_MONTHS, spansUntil } from '../days/months-at-once.ts';
import { nameKey } from '../judged/unclear-entries.ts';
import { type DutiesByMonth, type DutyRules, dutyOfWages } from './taxes-paid.ts';
import { columnsOf } from './wages-columns.ts';

const sumOf = (entries: readonly ListedEntry[]): number =>
  entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0);

interface Net {
  least: number;
  most: number;
}

/**
 * What some wages are after premiums and taxes, for each relief that their costs may have; none where their tax isn't told. Of a year's
 * first wages, whose least one isn't known yet, the payroll's own column tells the stamp duty, or it may be any within some liras.
 */
function netsOf(wages: readonly ListedEntry[], rules: DutyRules, stampMinor: number | null): Net[] {
  const tax = wages.reduce((sum, { withholdingMinor }) => sum + withholdingMinor, 0);
  return rules.employerShares.flatMap((share) => {
    const duty = dutyOfWages(wages, rules, share);
    const gross = wages.reduce((sum, entry) => {
      const isWhole = /\bisveren\b/.test(normalizeImportText(entry.description));
      return sum + entry.amountMinor / (isWhole ? 1 + share : 1);
    }, 0);
    const left = gross * (1 - rules.employeeShare) - tax;
    const [rounded, middle] = [wages.length, stampMinor ?? (duty.least + duty.most) / 2];
    if (rules.isWageRaised && stampMinor === null)
      return { least: left - duty.most - rounded, most: left - duty.least + rounded };
    const isTold = stampMinor !== null || tax > 0 === duty.most > 0;
    return isTold ? { least: left - middle - rounded, most: left - middle + rounded } : [];
  });
}

/** What a payroll itself has as paid to its workers, whoever of them is a pensioner: smaller sums are paid for them to others. */
const netsPrinted = (paidOut: readonly number[] = []): Net[] =>
  paidOut.filter((minor) => minor * 2 > Math.max(...paidOut)).map((minor) => ({ least: minor, most: minor }));

const byName = <Entry extends ListedEntry>(entries: readonly Entry[]): Entry[][] => [
  ...Map.groupBy(entries, ({ description }) => nameKey(description)).values(),
];

/** Of more ways to add up payments one comes to any wages by chance. */
const MOST_WAYS = 1000;

const noneToTwoOf = <Entry>(groups: readonly Entry[][]): Entry[][] => [
  [],
  ...groups,
  ...groups.flatMap((one, at) => groups.slice(at + 1).map((other) => [...one, ...other])),
];

/**
 * The payments that come to a month's net wages: those that are called so, but for one or two names, and those that name nobody; or
 * any others of one name.
 */
export function paidTogether<Entry extends ListedEntry>(
  open: readonly Entry[],
  called: readonly Entry[],
  isNet: (minor: number) => boolean,
): Entry[] {
  const nameless = open.filter(({ description }) => isNameless(normalizeImportText(description)));
  const further = noneToTwoOf(byName(nameless));
  // "Hesap ücreti" may be a bank's fee, and overtime beside a payroll has its own payment.
  const others = noneToTwoOf(byName(called)).slice(0, Math.ceil(MOST_WAYS / further.length));
  const ways = others.flatMap((left) => {
    const wages = called.filter((entry) => !left.includes(entry));
    return further.map((some) => [...wages, ...some]);
  });
  return [...ways, ...byName(open)].find((some) => some.length > 0 && isNet(sumOf(some))) ?? [];
}

export const isOpenCost = (entry: ListedEntry): boolean =>
  entry.kind === 'gider' && !entry.vatMinor && categoryOf(entry) === 'diger';

/** From when to when a month's wages are paid: within it, or at its end and in the first half of the next one. */
export const spansOfPayment = (month: string): (readonly [from: string, to: string])[] => [
  [`${month}-01`, monthEnd(month)],
  [`${month}-16`, `${addMonths(month, 1)}-15`],
];

/** The payments that the payroll of a month, or of some in a row, proves to be its wages: of all its workers or of one. */
function wagesBySum<Entry extends ListedEntry>(
  money: readonly Entry[],
  payroll: readonly ListedEntry[],
  isCalledWage: (entry: Entry) => boolean,
  rules: DutyRules | undefined,
): Entry[] {
  const wages = payroll.filter(
    (entry) =>
      categoryOf(entry) !== 'sgk' &&
      !/^(?!.*\bbrut\b).*\bisveren\b/.test(normalizeImportText(entry.description)),
  );
  const month = wages
    .map(({ entryDate }) => monthOf(entryDate))
    .sort()
    .at(-1);
  if (!rules || !month) return [];
  const told = columnsOf(payroll, rules.columns);
  const isExact = ({ least, most }: Net) => most - least <= 2 * wages.length;
  const ofAll = [
    ...netsPrinted(told?.paidOutMinor),
    ...netsOf(wages, rules, rules.isWageRaised ? (told?.stampMinor ?? null) : null),
  ];
  const ofEach = wages.flatMap((wage) => netsOf([wage], rules, null)).filter(isExact);
  const isOneOf = (nets: readonly Net[]) => (minor: number) =>
    nets.some(({ least, most }) => minor >= least && minor <= most);
  return spansOfPayment(month).flatMap(([from, to]) => {
    const paid = money.filter(({ entryDate }) => entryDate >= from && entryDate <= to);
    const called = paid.filter(isCalledWage);
    const open = paid.filter((entry) => isOpenCost(entry) && !called.includes(entry));
    return [
      ...paidTogether(open, called, isOneOf(ofAll.filter(isExact))),
      // Other payments come to some liras by chance.
      ...paidTogether([], called, isOneOf(ofAll)),
      ...[...called, ...open].filter(({ amountMinor }) => isOneOf(ofEach)(amountMinor)),
    ];
  });
}

/** Those of all months with a payroll, and for which of them each was paid: one that may be a single month's is. */
export function netWagesPaid<Entry extends ListedEntry>(
  money: readonly Entry[],
  payrolls: ReadonlyMap<string, readonly ListedEntry[]>,
  isCalledWage: (entry: Entry, payroll: readonly ListedEntry[]) => boolean,
  duties: DutiesByMonth,
): Map<Entry, readonly string[]> {
  const found = new Map<Entry, readonly string[]>();
  const spans = [...payrolls.keys()].flatMap((month) =>
    spansUntil(month, (one) => payrolls.has(one)).slice(0, MOST_MONTHS),
  );
  for (const span of spans.toSorted((a, b) => a.length - b.length)) {
    const payroll = span.flatMap((month) => payrolls.get(month) ?? []);
    const isCalled = (entry: Entry) => isCalledWage(entry, payroll);
    for (const entry of wagesBySum(money, payroll, isCalled, duties[span.at(-1) ?? '']))
      if (!found.has(entry)) found.set(entry, span);
  }
  return found;
}
