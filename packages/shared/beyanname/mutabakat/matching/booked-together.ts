// Shops book a day's or a month's many small invoices in one sum, without a number or a name.
import { forEachInSteps, type Steps } from '../../../data/steps.ts';
import type { Invoice, Movement } from './documents.ts';

interface Group {
  invoices: Invoice[];
  minor: number;
  lastDay: number;
}

/** The sum of some firms' round invoices may as well be another firm's one. */
const ROUND_MINOR = 100_00;
export const isRound = (minor: number): boolean => minor % ROUND_MINOR === 0;

interface Rules {
  mostDays: number;
  isOwn(invoice: Invoice, movement: Movement): boolean;
  /** Of an invoice that is held by a part of it. */
  isRoundOne?(invoice: Invoice): boolean;
}

const DAY_MS = 86_400_000;
const dayOf = ({ tarih }: Invoice | Movement) => Date.parse(tarih) / DAY_MS;

/** Exports have accounts of their own, and so may the invoices of each list. */
const partsOf = ({ isExport, isBeside }: Invoice) => [
  '',
  `${isExport}`,
  `|${isBeside}`,
  `${isExport}|${isBeside}`,
];

function* groupsBySum(invoices: readonly Invoice[], spanOf: (invoice: Invoice) => string) {
  const groups = new Map<string, Group>();
  yield* forEachInSteps(invoices, (invoice) => {
    for (const part of partsOf(invoice)) {
      const key = `${spanOf(invoice)} ${part}`;
      const group = groups.get(key) ?? { invoices: [], minor: 0, lastDay: 0 };
      group.invoices.push(invoice);
      group.minor += invoice.minor;
      group.lastDay = Math.max(group.lastDay, dayOf(invoice));
      groups.set(key, group);
    }
  });
  return Map.groupBy(
    [...groups.values()].filter((group) => group.invoices.length > 1),
    ({ minor }) => minor,
  );
}

/** The movements that are the exact sum of a day's invoices, else of a month's, booked within so many days. */
export function* bookedTogether(
  invoices: readonly Invoice[],
  movements: readonly Movement[],
  { mostDays, isOwn, isRoundOne = ({ minor }) => isRound(minor) }: Rules,
): Steps<{ movement: Movement; invoices: readonly Invoice[] }[]> {
  const found: { movement: Movement; invoices: readonly Invoice[] }[] = [];
  const told = new Set<Invoice | Movement>();
  for (const length of ['yyyy-mm-dd'.length, 'yyyy-mm'.length]) {
    const open = invoices.filter((invoice) => !told.has(invoice));
    const groups = yield* groupsBySum(open, ({ tarih }) => tarih.slice(0, length));
    if (!groups.size) break;
    yield* forEachInSteps(movements, (movement) => {
      if (told.has(movement)) return;
      const group = groups.get(movement.minor)?.find(({ lastDay, invoices: own }) => {
        const delay = dayOf(movement) - lastDay;
        if (delay < 0 || delay > mostDays || own.some((invoice) => told.has(invoice))) return false;
        return !own.every(isRoundOne) || own.every((invoice) => isOwn(invoice, movement));
      });
      if (!group) return;
      for (const one of [movement, ...group.invoices]) told.add(one);
      found.push({ movement, invoices: group.invoices });
    });
  }
  return found;
}
