// What a company's returns, and the slips that its office has written, ask for.
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { instalmentNamedIn, namesBothInstalments } from '#shared/parametre/tax-deadline.ts';
import type { MadePayment, TaxSlip } from '#shared/takvim/vergi/paid-tax.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../../../connection.ts';
import type { taxToPayBy } from '../../../beyanname/declarations.ts';
import { correctedReturns } from '../../../beyanname/late-returns.ts';
import {
  dutiesOnSlips,
  expectedDuties,
  fixedDutiesOnSlips,
  surchargesOn,
} from '../../../beyanname/slip-duties.ts';
import type { CashflowItemRow } from '../../../nakit/cashflow-items.ts';
import type { Deadline } from '../../asked-deadlines.ts';
import { type AskedSlip, dutiesAmong } from '../../asked-sums.ts';
import { paymentsBefore } from '../../office.ts';
import { OFFSET } from '../../overpaid-returned.ts';
import { sumOf } from '../sums.ts';
import { type Instalment, paidAhead, partOf, partsOf } from './halves.ts';
import type { CompanyReturns } from './returns.ts';

/** What slips add to a tax. */
export const slipLaw = (db: Db) => ({
  mostDuties: dutiesOnSlips(db),
  fixedDuties: fixedDutiesOnSlips(db),
  surcharges: surchargesOn(db),
  areExpectedOn: expectedDuties(db),
});

export type SlipLaw = ReturnType<typeof slipLaw>;

/** What a deadline asks for. */
export interface Asks {
  minor: number;
  /** With the most that stamp duties add. */
  slipMinor: number;
  /** With what may be paid before its day: with the first instalment also the second. */
  atOnceMinor: number;
  /** As the return was filed and before each correction, the oldest first. */
  slips: readonly TaxSlip[];
}

interface DeclaredSlip extends Pick<TaxSlip, 'filedAt' | 'dutiesMinor'> {
  taxMinor: number;
}

interface Declared {
  taxMinor: number | null;
  dutiesMinor: number;
  slips: readonly DeclaredSlip[];
}

const NOT_DECLARED: Declared = { taxMinor: null, dutiesMinor: 0, slips: [] };

interface Sources {
  returns: CompanyReturns;
  law: SlipLaw;
  instalmentOf(deadline: Deadline): Instalment;
  /** What each return leaves to pay, by its id. */
  taxes(): ReturnType<typeof taxToPayBy>;
  /** The payments whose title covers a deadline. */
  coveringOf(deadline: Deadline): readonly { item: CashflowItemRow }[];
  /** The payments are a ledger's, which mostly has stamp duties among its costs and the tax alone as owed. */
  isByLedger: boolean;
}

export class AskedTaxes {
  readonly returns: CompanyReturns;
  readonly law: SlipLaw;
  readonly #sources: Sources;
  readonly #asks = new Map<Deadline, Asks | null>();

  constructor(sources: Sources) {
    this.returns = sources.returns;
    this.law = sources.law;
    this.#sources = sources;
  }

  /** The same as a ledger's payments meet it. */
  inLedger(): AskedTaxes {
    return new AskedTaxes({ ...this.#sources, isByLedger: true });
  }

  #firstOf(deadline: Deadline): Deadline | undefined {
    return this.returns.all.firstOf(deadline);
  }

  /** What the office has written of a slip, which holds the return's stamp duty. */
  #writtenTax(deadline: Deadline, slipMinor: number): number {
    const first = this.#firstOf(deadline) ?? deadline;
    const [dutyMinor = 0] = this.#sources.isByLedger ? this.fixedDutiesOn(first, first.dueDate) : [];
    return slipMinor > dutyMinor ? slipMinor - dutyMinor : slipMinor;
  }

  /** What stamp duties a return's slip may add on a day. */
  fixedDutiesOn(deadline: Deadline, day: string): number[] {
    const [name] = this.returns.all.namesOf(deadline);
    return name ? this.law.fixedDuties({ otherTax: null, ...name }, day) : [];
  }

  /** The return that tells how much a deadline asks for, as far as it is known. */
  taxOf(deadline: Deadline) {
    return this.#sources.taxes().get(this.returns.billOf(deadline)?.id ?? '');
  }

  /** What a return asks for, and before each correction, the oldest first; with what stamp duties may add to it. */
  #declared(deadline: Deadline): Declared {
    const declared = this.returns.billOf(deadline);
    if (!declared?.endsHere) return declared ? { ...NOT_DECLARED, taxMinor: 0 } : NOT_DECLARED;
    const tax = this.taxOf(deadline);
    if (!tax) return NOT_DECLARED;
    const { mostDuties } = this.law;
    const corrected = tax.replacesId ? correctedReturns(this.returns.all.db, declared.id) : [];
    const { dueDate } = this.#firstOf(deadline) ?? deadline;
    let dutiesMinor = mostDuties(tax, tax.filedAt ?? dueDate);
    const slips = corrected
      .map((row) => ({ filedAt: row.filedAt, taxMinor: storedTotals(row).odenecekMinor ?? 0 }))
      .reverse()
      .concat({ filedAt: tax.filedAt, taxMinor: tax.taxMinor ?? 0 })
      .map(({ filedAt, taxMinor }, index) => {
        // Only a correction after the last day bears the return's duty again (DVK table 1, IV/2-b).
        if (index && filedAt && filedAt > dueDate)
          dutiesMinor += mostDuties({ ...tax, paymentsMinor: 0 }, filedAt);
        return { filedAt: filedAt ?? '', taxMinor, dutiesMinor };
      });
    return { taxMinor: tax.taxMinor, dutiesMinor, slips };
  }

  /** What was paid by hand as the first instalment alone. */
  #paidAsFirst(first: Deadline | undefined): number {
    const covering = first ? this.#sources.coveringOf(first).map(({ item }) => item) : [];
    return sumOf(
      covering.filter(
        (item) =>
          !isOpenCashflowItem(item) &&
          instalmentNamedIn(item.title) === '1' &&
          !namesBothInstalments(item.title),
      ),
    );
  }

  /**
   * What the office has written as the return's whole tax. Of one that it paid as written, nobody can tell whether it is
   * the year's or only the first instalment, and of one that was paid as that it is: the second one stays open.
   */
  #accrued(deadline: Deadline, instalment: Instalment): number | null {
    const work = this.returns.billWorkOf(deadline);
    const accrued = work?.accrualMinor ?? null;
    const taxMinor = accrued && this.#writtenTax(deadline, accrued);
    if (instalment !== 2 || !accrued) return taxMinor;
    const inOffice = work?.state === 'odendi' ? (work.paidMinor ?? 0) : 0;
    const isPaidAsWritten = Math.max(inOffice, this.#paidAsFirst(this.#firstOf(deadline))) >= accrued;
    return isPaidAsWritten ? null : taxMinor;
  }

  /** The most that stamp duties add to the slip of a return that only the office has written. */
  #dutiesBeside(first: Deadline | undefined): number {
    const [name] = first ? this.returns.all.namesOf(first) : [];
    if (!first || !name) return 0;
    const { kind, otherTax = null } = name;
    return this.law.mostDuties({ kind, otherTax, taxMinor: null, paymentsMinor: 0 }, first.dueDate);
  }

  /** The slips that the office has written, each with the stamp duties. */
  #slipsInOffice(deadline: Deadline, isPart: boolean): TaxSlip[] {
    const work = isPart ? this.returns.workOf(deadline) : this.returns.billWorkOf(deadline);
    if (!work) return [];
    const instalment = isPart ? null : this.#sources.instalmentOf(deadline);
    const first = this.#firstOf(deadline) ?? deadline;
    const dutiesMinor = instalment === 2 ? 0 : this.#dutiesBeside(first);
    // The first of two halves is paid with the stamp duties on both.
    const fixed = instalment === 1 ? this.fixedDutiesOn(first, first.dueDate) : [];
    const written = this.returns.all
      .writtenFor(work)
      .map(({ minor, on }) => ({ minor: isPart ? minor : this.#writtenTax(first, minor), on }));
    return written.map(({ minor, on }) => ({
      filedAt: on,
      taxesMinor: minor
        ? [...partsOf(minor, instalment), ...fixed.map((dutyMinor) => partOf(minor + dutyMinor, 1))]
        : [],
      dutiesMinor,
    }));
  }

  /** What the return or the office writes as a deadline's tax; of a second instalment the office may write that part alone. */
  #totalOf(deadline: Deadline, declaredMinor: number | null) {
    const own = this.returns.workOf(deadline);
    const instalment = this.#sources.instalmentOf(deadline);
    const isPart = declaredMinor === null && own !== undefined && instalment === 2;
    const totalMinor = isPart ? own.accrualMinor : (declaredMinor ?? this.#accrued(deadline, instalment));
    return { isPart, totalMinor, minor: isPart ? totalMinor : partOf(totalMinor ?? 0, instalment) };
  }

  /** What a deadline asks for; none when nobody knows. */
  asksOf(deadline: Deadline): Asks | null {
    const known = this.#asks.get(deadline);
    if (known !== undefined) return known;
    const asks = this.#readAsks(deadline);
    this.#asks.set(deadline, asks);
    return asks;
  }

  #readAsks(deadline: Deadline): Asks | null {
    const { taxMinor, dutiesMinor, slips } = this.#declared(deadline);
    const { isPart, totalMinor, minor } = this.#totalOf(deadline, taxMinor);
    if (totalMinor === null || minor === null) return null;
    const instalment = this.#sources.instalmentOf(deadline);
    const writtenMinor =
      taxMinor === null && !isPart ? (this.returns.billWorkOf(deadline)?.accrualMinor ?? 0) : 0;
    const besideMinor = dutiesMinor + writtenMinor - this.#writtenTax(deadline, writtenMinor);
    return {
      minor,
      slipMinor: minor + (instalment === 2 ? 0 : besideMinor),
      atOnceMinor: instalment === 1 ? totalMinor : minor,
      slips:
        taxMinor === null
          ? this.#slipsInOffice(deadline, isPart)
          : slips.map((slip) => ({
              filedAt: slip.filedAt,
              taxesMinor: slip.taxMinor > 0 ? partsOf(slip.taxMinor, instalment) : [],
              dutiesMinor: instalment === 2 ? 0 : slip.dutiesMinor,
            })),
    };
  }

  toPayOf(deadline: Deadline): number | null {
    return this.asksOf(deadline)?.minor ?? null;
  }

  /** What was asked for before each correction: as the company's returns tell, else the accruals in the office's work. */
  askedBefore(deadline: Deadline): number[] {
    const { slips = [] } = this.asksOf(deadline) ?? {};
    return slips.slice(0, -1).flatMap(({ taxesMinor }) => taxesMinor);
  }

  /** What corrections after a day have added to a tax: no payment of that day was for it. */
  addedSince(deadline: Deadline, day: string): number {
    const slips = this.asksOf(deadline)?.slips ?? [];
    const then = slips.findLast(({ filedAt }) => filedAt <= day) ?? slips[0];
    return Math.max(0, (slips.at(-1)?.taxesMinor[0] ?? 0) - (then?.taxesMinor[0] ?? 0));
  }

  /** What a slip asked for on a day, without what stamp duties may add to it. */
  slipOn(deadline: Deadline, day: string) {
    const work = this.returns.workOf(deadline);
    const slips = work?.accrualMinor
      ? this.returns.all
          .writtenFor(work)
          .map(({ minor, on }) => ({ filedAt: on, minor, duties: this.#dutiesBeside(deadline) }))
      : (this.asksOf(deadline)?.slips ?? []).map(({ filedAt, taxesMinor, dutiesMinor }) => ({
          filedAt,
          minor: taxesMinor[0] ?? 0,
          duties: dutiesMinor,
        }));
    return slips.findLast(({ filedAt }) => filedAt <= day) ?? slips[0];
  }

  /** The stamp duties that a return's slips may add to its tax, each sum of them: a correction bears its own. */
  dutiesFor(deadline: Deadline): number[] {
    const days = [deadline.dueDate, ...(this.asksOf(deadline)?.slips ?? []).map(({ filedAt }) => filedAt)];
    return [...new Set(days.flatMap((day) => (day ? this.fixedDutiesOn(deadline, day) : [])))];
  }

  /** The most that the slip of withheld tax adds for the wages; none where the office has written that slip. */
  wagesDutyOf(deadline: Deadline): number {
    const asks = this.asksOf(deadline);
    const [name] = this.returns.all.namesOf(deadline);
    if (!asks || name?.kind !== 'muhtasar' || this.returns.workOf(deadline)?.accrualMinor) return 0;
    return Math.max(0, asks.slipMinor - asks.minor - Math.max(0, ...this.dutiesFor(deadline)));
  }

  /** What a return asked for on a day, alone and with each sum of its stamp duties, which the office's slip holds. */
  askedOn(deadline: Deadline, day: string): AskedSlip {
    const minor = this.slipOn(deadline, day)?.minor ?? 0;
    const duties = this.dutiesFor(deadline);
    const [dutyMinor = 0] = duties;
    const isWritten = Boolean(this.returns.workOf(deadline)?.accrualMinor) && minor > dutyMinor;
    const areExpected = this.law.areExpectedOn(day);
    return isWritten ? { minor: minor - dutyMinor, duties: [dutyMinor] } : { minor, duties, areExpected };
  }

  /** The same of what is paid late: its slip has the stamp duties of its own year. */
  askedLate(deadline: Deadline, day: string): AskedSlip {
    return { ...this.askedOn(deadline, day), areExpected: this.law.areExpectedOn(deadline.dueDate) };
  }

  isAskedOn(deadline: Deadline, day: string, amountMinor: number): boolean {
    const slip = this.askedOn(deadline, day);
    return dutiesAmong([slip], amountMinor - slip.minor) !== undefined;
  }

  /** What the office has noted as paid. */
  inOfficeOf(deadline: Deadline): MadePayment & { leftOn: string } {
    const work = this.returns.workOf(deadline);
    return {
      minor: (work?.state === 'odendi' && work.paidMinor) || 0,
      on: work?.paidOn ?? null,
      leftOn: OFFSET.test(foldText(work?.evidenceRef ?? '')) ? '' : (work?.paidOn ?? ''),
    };
  }

  /** The same before somebody changed it. */
  wasInOfficeOf(deadline: Deadline): MadePayment[] {
    const work = this.returns.workOf(deadline);
    return work ? paymentsBefore(this.returns.all.db, work) : [];
  }

  /** What was paid late may hold a surcharge as well as stamp duties: the most that it comes to. */
  surchargeIn({ dueDate }: Deadline, payments: readonly MadePayment[]): number {
    return payments.reduce((sum, { minor, on }) => sum + this.law.surcharges.most(dueDate, minor, on), 0);
  }

  /** What was paid with the first instalment beyond that one. */
  paidAheadOf(
    second: Deadline,
    paidFirst: (first: Deadline) => { minor: number; late: { mostMinor: number; withinMinor: number } },
  ): number {
    const first = this.#firstOf(second);
    const declared = first && this.#declared(second);
    const total = declared && this.#totalOf(second, declared.taxMinor);
    if (!first || !total || total.totalMinor === null || total.minor === null) return 0;
    const { minor, late } = paidFirst(first);
    const isDeclared = declared.taxMinor !== null;
    return paidAhead(
      {
        minor: total.minor,
        totalMinor: total.totalMinor,
        isPart: total.isPart,
        isDeclared,
        yearMinor: (total.isPart && this.returns.workOf(first)?.accrualMinor) || 0,
        dutiesMinor: isDeclared ? declared.dutiesMinor : this.#dutiesBeside(first),
        fixedDuties: this.fixedDutiesOn(first, first.dueDate),
      },
      { minor, isTaxAlone: this.askedBefore(first).includes(minor), late },
    );
  }
}
