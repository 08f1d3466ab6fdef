// The wages that a company plans, and the movements that may have paid them.
import { payDayOf } from '../../../dates/due-day.ts';
import { addDays } from '../../../dates/iso-date.ts';
import { defined } from '../../../money/defined.ts';
import { foldText } from '../../../text/folding.ts';
import { ROUND_MINOR, STATEMENT_MATCH_TOLERANCE_DAYS } from '../../ekstre/limits.ts';
import { namesIn } from '../../ekstre/matching/named-party.ts';
import { keywordRule } from '../../flow-class-keywords.ts';
import type { EngineCashflowItem } from '../../records/engine-records.ts';
import { isOpenCashflowItem } from '../../records/statuses.ts';
import type { LiraMovement } from '../paid-in-lira.ts';
import { namesWages } from './wage-names.ts';

export const LATEST_DAYS = defined(
  20,
  '4857 md. 34: ödeme gününden itibaren yirmi gün içinde ücreti ödenmeyen işçi çalışmaktan kaçınabilir.',
  '2003-06-10',
);
/** Of what was planned: half of the wages may come later, and overtime on top. */
export const PAID_SHARE = defined(
  { least: 0.4, most: 1.5 },
  'Ücretler iki parçada ödenebilir, planlanan tutar tahmindir; programın kendi ölçütüdür.',
  '2026-01-01',
);

export const TOLERANCE_DAYS = STATEMENT_MATCH_TOLERANCE_DAYS.value;
/** A first name alone is many people's. */
const LEAST_NAMES = 2;
/** Those of a branch or a plant bear its name, as its rent and its suppliers do. */
const FOR_MANY = /\b(?:personel|calisan|isci|bordro)|\b(?:maas|ucret|ikramiye|tazminat|prim)l[ae]r/;
/** How a bank's text is read that tells nothing but whom it pays. */
const OF_ANYBODY: readonly unknown[] = [undefined, 'TEDARIKCI_ODEME'];

export const isRound = (minor: number): boolean => minor % ROUND_MINOR.value === 0;

export const paidBy = (some: readonly LiraMovement[]): number =>
  some.reduce((sum, { amountMinor }) => sum - amountMinor, 0);

/** Which movements paid an item. */
export type Paid = readonly [EngineCashflowItem, readonly LiraMovement[]];

export class PlannedWages {
  /**
   * The largest first: a leaver's pay takes what the month's wages leave. Of weekly wages the last: a late one takes later
   * payments.
   */
  readonly planned: readonly EngineCashflowItem[];
  /** All payments that are planned, also later ones. */
  readonly known: readonly EngineCashflowItem[];
  /** Those that are no wages. */
  readonly others: readonly EngineCashflowItem[];
  readonly paidOut: readonly LiraMovement[];
  /** What may pay wages, and has paid none yet. */
  readonly left: Set<LiraMovement>;
  readonly paid = new Map<EngineCashflowItem, readonly LiraMovement[]>();
  readonly #ofPerson: ReadonlyMap<LiraMovement, readonly EngineCashflowItem[]>;

  constructor(
    planned: readonly EngineCashflowItem[],
    items: readonly EngineCashflowItem[],
    known: readonly EngineCashflowItem[],
    paidOut: readonly LiraMovement[],
  ) {
    this.planned = planned.toSorted(
      (a, b) =>
        Number(isOpenCashflowItem(a)) - Number(isOpenCashflowItem(b)) ||
        Number(b.amountMinor - a.amountMinor) ||
        b.dueDate.localeCompare(a.dueDate),
    );
    this.known = known.filter(({ kind }) => kind === 'odeme');
    this.others = items.filter((item) => item.kind === 'odeme' && !planned.includes(item));
    this.paidOut = paidOut;
    const named = new Set(paidOut.filter(({ text }) => namesWages(text)));
    this.#ofPerson = new Map(
      paidOut
        .filter((one) => !named.has(one) && OF_ANYBODY.includes(keywordRule(-1, one.text, null)?.flowClass))
        .map((one) => [one, planned.filter((item) => namesPersonOf(one, item))] as const)
        .filter(([, own]) => own.length),
    );
    this.left = new Set([...named, ...this.#ofPerson.keys()]);
  }

  mayPay(movement: LiraMovement, item: EngineCashflowItem): boolean {
    return movement.companyId === item.companyId && (this.#ofPerson.get(movement)?.includes(item) ?? true);
  }

  /** What left in the days in which the item is due, or was noted. */
  near(item: EngineCashflowItem, among: Iterable<LiraMovement> = this.left): LiraMovement[] {
    const due = payDayOf(item.dueDate);
    const [first = due, last = due] = [due, item.settledOn ?? due].sort();
    const from = addDays(first, -TOLERANCE_DAYS);
    const to = addDays(last, item.settledOn ? TOLERANCE_DAYS : LATEST_DAYS.value);
    return [...among].filter(
      (movement) => this.mayPay(movement, item) && movement.txDate >= from && movement.txDate <= to,
    );
  }

  /** Another payment was planned with just this amount. */
  isOfOther({ amountMinor }: LiraMovement): boolean {
    return this.others.some((item) => item.amountMinor === BigInt(-amountMinor));
  }

  /** Finds one after the other what paid those that are still open. */
  settleEach(find: (item: EngineCashflowItem) => readonly Paid[]): void {
    for (const item of this.planned) if (!this.paid.has(item)) this.settle(find(item));
  }

  settle(paid: readonly Paid[]): void {
    for (const [item, own] of paid) {
      this.paid.set(item, own);
      for (const { id } of own)
        for (const movement of this.left) if (movement.id === id) this.left.delete(movement);
    }
  }
}

/** A movement may name nothing but a person: a leaver's pay often does. */
function namesPersonOf(
  { companyId, text }: LiraMovement,
  { title, counterparty, ...item }: EngineCashflowItem,
): boolean {
  if (companyId !== item.companyId || FOR_MANY.test(foldText(title))) return false;
  const names = new Set(namesIn(`${title} ${counterparty ?? ''}`));
  if (names.size < LEAST_NAMES) return false;
  return [...new Set(namesIn(text))].filter((name) => names.has(name)).length >= LEAST_NAMES;
}
