// What a company has paid and planned for its taxes, and for which of them by the words of each payment.
import { daysBetween } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { isDeferredTax, monthsOfLabel, taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import type { CashflowItemRow } from '../../../nakit/cashflow-items.ts';
import type { Deadline } from '../../asked-deadlines.ts';
import type { MovedPayment } from '../../moved-taxes.ts';
import type { TaxDeadlineRow } from '../../tax-calendar.ts';
import type { CompanyReturns } from '../asked/returns.ts';
import { type Covering, type OwnDeadlines, paymentsByHand } from './by-hand.ts';

interface Sources {
  returns: CompanyReturns;
  own: OwnDeadlines | undefined;
  /** The day of the calendar's row itself. */
  listedDayOf(id: string): string | undefined;
  plans: readonly CashflowItemRow[];
  entered: readonly CashflowItemRow[];
  /** The movements among them, which nobody has recorded. */
  moved: ReadonlyMap<string, MovedPayment>;
  /** What an accountant got without a word of what for: taxes may be in it. */
  toAccountant: readonly CashflowItemRow[];
}

export const dayOf = ({ settledOn, dueDate }: CashflowItemRow): string => settledOn ?? dueDate;

export class TaxPayments {
  readonly returns: CompanyReturns;
  readonly entered: readonly CashflowItemRow[];
  readonly byHand: Covering;
  readonly #sources: Sources;

  constructor(sources: Sources, together?: (id: string) => readonly TaxDeadlineRow[] | undefined) {
    this.returns = sources.returns;
    this.entered = sources.entered;
    this.#sources = sources;
    this.byHand = this.covering(sources.entered, together);
  }

  /** All deadlines that the company has around those that somebody asks about. */
  get deadlines(): readonly TaxDeadlineRow[] {
    return this.#sources.own?.deadlines ?? [];
  }

  /** What some payments cover by their words. */
  covering(
    items: readonly CashflowItemRow[],
    together?: (id: string) => readonly TaxDeadlineRow[] | undefined,
  ): Covering {
    const { own, returns } = this.#sources;
    return paymentsByHand(items, own, returns, (item, deadline) => this.hasSlip(item, deadline), together);
  }

  get toAccountant(): readonly CashflowItemRow[] {
    return this.#sources.toAccountant;
  }

  get plans(): readonly CashflowItemRow[] {
    return this.#sources.plans;
  }

  /** The same with other amounts, titles or days. */
  with(changed: Partial<Pick<Sources, 'entered' | 'plans'>>): TaxPayments {
    return new TaxPayments({ ...this.#sources, ...changed });
  }

  /** The same once it is known for which deadlines some of them are. */
  explainedBy(together: (id: string) => readonly TaxDeadlineRow[] | undefined): TaxPayments {
    return new TaxPayments(this.#sources, together);
  }

  /** Many a return is recorded after the day on which its tax was paid. */
  hasSlip({ dueDate: day }: CashflowItemRow, deadline: TaxDeadlineRow): boolean {
    const filing = this.returns.slipFilingOf(deadline);
    if (!filing) return false;
    const months = monthsOfLabel(deadline.periodLabel);
    const isOver = months !== null && monthOf(day) > months.last;
    return (filing.filedAt ?? deadline.dueDate) <= day || isOver;
  }

  movementOf({ id }: CashflowItemRow): MovedPayment | undefined {
    return this.#sources.moved.get(id);
  }

  isMoved(item: CashflowItemRow): boolean {
    return this.#sources.moved.has(item.id);
  }

  /** A movement that tells that it went to the tax office. */
  isToOffice(item: CashflowItemRow): boolean {
    return this.movementOf(item)?.isToOffice ?? false;
  }

  /** A movement that names no tax. */
  namesNoTax(item: CashflowItemRow): boolean {
    return this.isMoved(item) && !taxesNamedIn(item.title).size && !isDeferredTax(item.title);
  }

  /** Of two years with one name both returns have the calendar's row: a payment is for the one whose day is nearer. */
  #isPlannedFor({ dueDate }: CashflowItemRow, { id, ofShortYear }: Deadline): boolean {
    const gapTo = (day: string | undefined) => Math.abs(daysBetween(day ?? dueDate, dueDate) ?? 0);
    const short = this.deadlines.find((one) => one.ofShortYear && one.id === id);
    const listedDay = this.#sources.listedDayOf(id);
    return !short || gapTo(short.dueDate) < gapTo(listedDay) === Boolean(ofShortYear);
  }

  /** The payments that were planned for a deadline. */
  plannedFor(deadline: Deadline): readonly CashflowItemRow[] {
    const rowIds = this.returns.all.rowIdsOf(deadline.id);
    return rowIds.flatMap((id) =>
      this.#sources.plans.filter((item) => item.linkedId === id && this.#isPlannedFor(item, deadline)),
    );
  }

  coveringOf(deadline: Deadline) {
    return this.byHand.coveringOf(deadline);
  }

  madeFor(deadline: Deadline): readonly CashflowItemRow[] {
    return [...this.plannedFor(deadline), ...this.coveringOf(deadline).map(({ item }) => item)].filter(
      (item) => !isOpenCashflowItem(item),
    );
  }
}
