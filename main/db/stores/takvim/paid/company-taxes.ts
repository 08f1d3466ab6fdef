// A company's taxes: what its returns ask for, what was paid of each, and what is open.

import { NO_DATE } from '#shared/dates/compare-keys.ts';
import type { LateTax } from '#shared/takvim/vergi/late-tax.ts';
import type { UnseenPayment } from '#shared/takvim/vergi/missing-statement.ts';
import type { Db } from '../../../connection.ts';
import type { OwedTaxes } from '../../belge/owed-taxes.ts';
import { costsInLedgers, type LedgerSum, paidInLedgers } from '../../belge/taxes-paid.ts';
import { taxToPayBy } from '../../beyanname/declarations.ts';
import type { CashflowItemRow } from '../../nakit/cashflow-items.ts';
import type { Deadline, withDeadlinesBeside } from '../asked-deadlines.ts';
import { ledgerAccount } from '../loaded-statements.ts';
import { NOTHING_MOVED, type taxesMoved } from '../moved-taxes.ts';
import { premiumStates } from '../premium-months.ts';
import { isPremiumPaidOn } from '../premiums-in-ledger.ts';
import { AskedTaxes, type SlipLaw } from './asked/asked-taxes.ts';
import { CompanyReturns, type OfficeWork, type readReturns } from './asked/returns.ts';
import { explainPayments } from './open/explain.ts';
import { OpenTaxes } from './open/open-taxes.ts';
import type { taxPayments } from './payments/recorded-payments.ts';
import { TaxPayments } from './payments/tax-payments.ts';
import { namedByCode, onBanksDay, toldOnce } from './payments/told-once.ts';
import { isOfPremium } from './questions.ts';
import { annualDayOf, inAnnualTax } from './state/annual-tax.ts';
import { stillTooMuch } from './state/credits.ts';
import { premiumsInLedger, taxesInLedger } from './state/in-ledger.ts';
import { lateOf } from './state/late.ts';
import { unpaidNilDuty } from './state/nil-duty.ts';
import { leftByBooks } from './state/paid-by-books.ts';
import { isDutyAmong } from './state/paid-duties.ts';
import { isMade, PaidTaxes, type TaxPayment } from './state/paid-taxes.ts';
import { NOT_TOO_MUCH, stateAsPaid, type TaxState } from './state/tax-state.ts';
import { unseenInBank } from './state/unseen-in-bank.ts';
import { premiumsPaidWithTax } from './state/with-premium.ts';

/** What was read for all companies at once. */
export interface TaxSources {
  db: Db;
  law: SlipLaw;
  /**
   * Maps in this file are keyed by the Deadline objects themselves, so a lookup finds a deadline
   * by identity and not by its id.
   */
  beside: ReturnType<typeof withDeadlinesBeside>;
  returns: ReturnType<typeof readReturns>;
  /**
   * Plans, payments entered by hand, those of payers who cover several companies, and those that
   * the bank sent back.
   */
  recorded: ReturnType<typeof taxPayments>;
  /**
   * The movements found for taxes and premiums, with "told" keyed by the id of the recorded item
   * that they speak of.
   */
  moved: ReturnType<typeof taxesMoved>;
  sent: readonly OfficeWork[];
  /** The companies of which ledgers tell, too. */
  withLedger: ReadonlySet<string>;
  /** What trial balances show as owed. */
  owed: readonly OwedTaxes[];
  /** The payments are those of a ledger alone. */
  isByLedger?: boolean;
}

const ofCompany = (items: readonly CashflowItemRow[], companyId: string) =>
  items.filter((item) => item.companyId === companyId);

/** Its payments by their words, each sum once. */
function paymentsOf(
  { db, law, beside, returns: all, recorded, moved, isByLedger = false }: TaxSources,
  companyId: string,
): { payments: TaxPayments; asked: AskedTaxes } {
  // This object goes to the payments and to the asked taxes alike, so both read filings through
  // one cache.
  const returns = new CompanyReturns(companyId, all);
  const own = recorded.own.find(({ companyIds }) => companyIds.includes(companyId));
  const toAccountant = moved.toAccountant.filter(({ item }) => item.companyId === companyId);
  // Keyed by item id; where an id stands in both lists, the transfer to the accountant wins, as it
  // comes later.
  const movements = new Map(
    [...moved.payments, ...toAccountant].flatMap((one) =>
      one.item.companyId === companyId ? [[one.item.id, one]] : [],
    ),
  );
  const [plans = [], entered = []] = [recorded.plans, recorded.byHand].map((items) =>
    ofCompany(items, companyId).map((item) => onBanksDay(item, moved.told.get(item.id))),
  );
  // Something recorded that isn't itself a movement. Without it no payment can stand twice, once
  // by hand and once from the bank, and toldOnce needn't run.
  const hasNoted = [...plans, ...entered].some(({ id }) => !movements.has(id));
  let payments = new TaxPayments({
    returns,
    own,
    listedDayOf: (id) => beside.calendar.get(id)?.dueDate,
    plans,
    entered,
    moved: movements,
    toAccountant: toAccountant.map(({ item }) => item),
  });
  let taxes: ReturnType<typeof taxToPayBy> | undefined;
  // Read at the first call and kept for each AskedTaxes built below. Several deadlines may share
  // one return, as the months of a quarter or two instalments do, so the ids go through a Set.
  const taxesToPay = () => {
    const bills = [...beside.deadlines, ...payments.deadlines].flatMap(
      (one) => returns.billOf(one)?.id ?? [],
    );
    taxes ??= taxToPayBy(db, [...new Set(bills)]);
    return taxes;
  };
  // Bound to the payments it is given: whenever these are replaced, the asked taxes must be built
  // again, or they would look for covering payments among the old ones.
  const askedBeside = (known: TaxPayments) =>
    new AskedTaxes({
      returns,
      law,
      instalmentOf: beside.instalmentIn,
      taxes: taxesToPay,
      coveringOf: (deadline) => known.coveringOf(deadline),
      isByLedger,
    });
  let asked = askedBeside(payments);
  // Each reads all words anew.
  const hasCodes = [...movements.values()].some(({ byCode }) => byCode);
  // The order counts. Codes name the entries first, and toldOnce then compares the entries so
  // named with the bank's, since each function reads "payments" and "asked" when it is called and
  // not when the list is made.
  for (const readAnew of [
    ...(hasCodes ? [() => ({ entered: namedByCode(payments, asked) })] : []),
    ...(movements.size && hasNoted ? [() => toldOnce(payments, asked, moved.told)] : []),
  ]) {
    payments = payments.with(readAnew());
    asked = askedBeside(payments);
  }
  return { payments, asked };
}

/**
 * One company's answers, worked out when first asked for and then kept, so the sources mustn't
 * change during its life. The state of a tax is built in layers: what the payments tell, then the
 * ledger, the duty of a nil return, the books, and last what is still too much. The private steps
 * start from an earlier layer than stateOf, since starting from stateOf would make them call
 * themselves.
 */
export class CompanyTaxes {
  /** What is open once each payment is explained as far as it can be. */
  readonly open: OpenTaxes;
  readonly paid: PaidTaxes;
  readonly #companyId: string;
  readonly #sources: TaxSources;
  #tooMuch: ReadonlyMap<Deadline, number> | undefined;
  #premiums: ReadonlyMap<string, TaxState> | undefined;
  #ledgers: ReturnType<typeof paidInLedgers> | undefined;
  readonly #paidOn = new Map<Deadline, string>();
  #owed: Parameters<typeof leftByBooks>[0] | undefined;
  #costs: ReturnType<typeof costsInLedgers> | undefined;
  /**
   * Undefined until it is looked for; null once the ledger has turned out to show no tax payments.
   */
  #ofLedger: CompanyTaxes | null | undefined;
  #unseen: ReturnType<typeof unseenInBank> | undefined;
  /**
   * Filled while the premium states are worked out, so it tells nothing before #ofPremiums has
   * been read.
   */
  readonly #unseenPremiums: UnseenPayment[] = [];

  constructor(sources: TaxSources, companyId: string) {
    const { beside } = sources;
    const { payments, asked } = paymentsOf(sources, companyId);
    const open = new OpenTaxes(asked, payments);
    // This must run before what follows: isExplained and explanationOf below ask for what it has
    // found.
    explainPayments(open, beside.instalmentIn);
    this.#sources = sources;
    this.#companyId = companyId;
    this.open = open;
    // A transfer to the accountant counts as a tax payment just where some tax explains it; the
    // others may be fees or anything else and stay out.
    const fromAccountant = payments.toAccountant.filter((item) => open.isExplained(item));
    const known = fromAccountant.length
      ? payments.with({ entered: [...payments.entered, ...fromAccountant] })
      : payments;
    this.paid = new PaidTaxes({
      asked,
      payments: known.explainedBy((id) => open.explanationOf(id)?.deadlines),
      // The payments' own deadlines are searched first, as they may hold one that the shared list
      // lacks.
      secondOf: (first) =>
        beside.secondOf(first, payments.deadlines) ?? beside.secondOf(first, beside.deadlines),
      titleOf: ({ id }) => beside.calendar.get(id)?.title ?? '',
      provenPart: ({ id }, deadline) => open.explanationOf(id)?.parts?.get(deadline.id),
    });
  }

  get returns(): CompanyReturns {
    return this.paid.payments.returns;
  }

  /** The day on which the bank sent back a payment that was made for a deadline. */
  #sentBackOn(deadline: Deadline): string | null {
    // The order of the shared list is kept, and the last match below gives the day.
    const own = this.#sources.recorded.sentBack.filter(({ item }) => item.companyId === this.#companyId);
    if (!own.length) return null;
    // An item linked to a calendar row is matched by that row's id; the others have to be matched
    // by what they cover.
    const byHand = own.flatMap(({ item }) => (item.linkedTable === 'tax_calendar' ? [] : item));
    const covering = this.paid.payments.covering(byHand).coveringOf(deadline);
    const entered = covering.map(({ item }) => item.id);
    const rowIds = this.#sources.beside.rowIdsOf(deadline.id);
    const its = own.filter(({ item }) => entered.includes(item.id) || rowIds.includes(item.linkedId ?? ''));
    return its.at(-1)?.on ?? null;
  }

  /** Whether what is unpaid of a provisional tax stands in the annual tax. */
  #inAnnualTax(deadline: Deadline): ReturnType<typeof inAnnualTax> {
    // Null for a deadline without a quarter, and where nothing is known to be unpaid: there is
    // then nothing that the annual tax could hold.
    const { quartersOf, deadlines } = this.#sources.beside;
    const [own] = quartersOf(deadline);
    if (!own || !this.paid.unpaidOf(deadline)) return null;
    return inAnnualTax(this.paid, own, (quarter) =>
      deadlines.find((other) => quartersOf(other).includes(quarter)),
    );
  }

  /**
   * The first layer, from payments and returns without ledger or books. It takes no later layer,
   * so the others can call it for any deadline.
   */
  #stateAsPaid(deadline: Deadline): TaxState {
    return stateAsPaid(
      {
        paid: this.paid,
        inAnnualTax: (one) => this.#inAnnualTax(one),
        sentBackOn: (one) => this.#sentBackOn(one),
      },
      deadline,
    );
  }

  /** What was paid too much of each tax, and neither came back nor paid others. */
  get #stillTooMuch(): ReadonlyMap<Deadline, number> {
    const { db, beside, sent } = this.#sources;
    // All deadlines are weighed together, as what is too much of one may have paid another. The
    // states come from #withLedger and not from stateOf, which asks for this very map and would
    // never end.
    this.#tooMuch ??= stillTooMuch(
      db,
      this.#companyId,
      [...new Set([...beside.deadlines, ...this.open.payments.deadlines])].map((deadline) => ({
        deadline,
        title: beside.calendar.get(deadline.id)?.title ?? '',
        ...this.#withLedger(deadline, this.#stateAsPaid(deadline)),
      })),
      sent,
      () => this.#inLedgers.cameBack(),
    );
    return this.#tooMuch;
  }

  #withoutCredits(deadline: Deadline, state: TaxState): TaxState {
    const { overpaidMinor, paidTwiceMinor, paidBeyondMinor } = state;
    // Most work is spared here: without a sum paid too much there is no need for the states of all
    // the other deadlines.
    if (!overpaidMinor && !paidTwiceMinor && !paidBeyondMinor) return state;
    // Each sum is capped by itself: with 300 left, 500 overpaid becomes 300, while 200 paid beyond
    // stays 200. A deadline that the map doesn't hold keeps its sums whole.
    const left = this.#stillTooMuch.get(deadline) ?? Infinity;
    return {
      ...state,
      overpaidMinor: Math.min(overpaidMinor, left),
      paidTwiceMinor: Math.min(paidTwiceMinor, left),
      paidBeyondMinor: Math.min(paidBeyondMinor, left),
    };
  }

  /** What its ledgers show as paid. */
  get #inLedgers(): ReturnType<typeof paidInLedgers> {
    const { db, withLedger } = this.#sources;
    const [first] = this.paid.payments.deadlines.map(({ dueDate }) => dueDate).sort();
    // Read from the earliest due date on. Without a deadline or a ledger the result is empty, with
    // soundSince null, so callers need no case of their own.
    this.#ledgers ??=
      first && withLedger.has(this.#companyId)
        ? paidInLedgers(db, this.#companyId, first)
        : { paid: [], cameBack: () => [], owed: () => ({ days: [], soundSince: null }) };
    return this.#ledgers;
  }

  /** The same taxes as if nobody had recorded a payment, and no bank showed any but those of its ledgers. */
  get #byLedger(): CompanyTaxes | null {
    // Undefined and null differ here: null is a finding, and testing for a falsy value would build
    // the payments anew at each call.
    if (this.#ofLedger !== undefined) return this.#ofLedger;
    const { recorded } = this.#sources;
    const { asked, payments: own } = this.paid;
    const payments = taxesInLedger(this.#companyId, this.#inLedgers.paid, own.deadlines, asked.inLedger());
    // The ledger's payments stand both as entered and as moved, under the same ids, so they don't
    // count as noted beside a movement. As withLedger is empty, the inner object reads no ledger
    // itself, which keeps it from building another one inside it.
    const sources = {
      ...this.#sources,
      recorded: { ...recorded, plans: [], sentBack: [], byHand: payments.map(({ item }) => item) },
      moved: { ...NOTHING_MOVED, payments },
      withLedger: new Set<string>(),
      owed: [],
      isByLedger: true,
    };
    this.#ofLedger = payments.length ? new CompanyTaxes(sources, this.#companyId) : null;
    return this.#ofLedger;
  }

  /**
   * The first payment for which the lookup gives something decides; null means that it gave
   * nothing for any of them.
   */
  #unseenInBank(payments: readonly Pick<TaxPayment, 'item'>[]): UnseenPayment | null {
    this.#unseen ??= unseenInBank(this.#sources.db, this.#companyId, this.#inLedgers.paid);
    for (const { item } of payments) {
      const unseen = this.#unseen(item.id);
      if (unseen) return unseen;
    }
    return null;
  }

  /** Whether all that is left of a slip is its stamp duty, and the ledger shows that as paid. */
  #isDutyInLedger(deadline: Deadline, { unpaidMinor }: TaxState): boolean {
    const { db, withLedger } = this.#sources;
    const { asked, payments } = this.paid;
    const row = payments.deadlines.find(({ id }) => id === deadline.id);
    if (!row || !unpaidMinor || !withLedger.has(this.#companyId)) return false;
    // The rest must be exactly one of the fixed duties. Where these are 400 and 600, a rest of 400
    // goes on, but one of 401 stays unpaid.
    if (!asked.fixedDutiesOn(row, row.dueDate).includes(unpaidMinor)) return false;
    // The row is itself in the list, so its own due date is just a fallback for the type.
    const [first = row.dueDate] = payments.deadlines.map(({ dueDate }) => dueDate).sort();
    this.#costs ??= costsInLedgers(db, this.#companyId, first);
    const isPaid = (sums: readonly LedgerSum[]) => isDutyAmong(sums, asked, payments.deadlines, row);
    // The ledger's tax payments are searched together, but the costs one by one, since a cost must
    // both match the duty and be paid itself.
    return isPaid(this.#inLedgers.paid) || this.#costs.some((cost) => isPaid([cost]) && cost.isPaid());
  }

  /** What nobody has recorded, and no statement shows, the ledger may show as paid. */
  #withLedger(deadline: Deadline, state: TaxState): TaxState {
    // This comes first because a duty may be booked as a cost, which the ledger's tax payments
    // below wouldn't show.
    if (this.#isDutyInLedger(deadline, state))
      return { ...state, isSettled: true, unpaidMinor: 0, unplannedMinor: 0 };
    const isUntold = !state.paidMinor && !state.offsetMinor;
    const wasCorrected = this.paid.asked.askedBefore(deadline).length > 0;
    // The ledger is asked where something is unpaid, or where nothing was paid or offset on a
    // return that was asked for differently before. An unknown rest, null, counts here as nothing
    // unpaid.
    if (!state.unpaidMinor && !(isUntold && wasCorrected)) return state;
    const byLedger = this.#byLedger;
    const shown = byLedger ? byLedger.#stateAsPaid(deadline) : null;
    // The ledger must show more than the records do: with 400 recorded, 400 in the ledger changes
    // nothing, while 1000 goes on to the checks below.
    if (!shown || shown.paidMinor <= state.paidMinor) return state;
    // The bank has sent it back since.
    if (state.sentBackOn && state.sentBackOn >= (shown.movedOn ?? '')) return state;
    // A ledger payment that the bank should have shown isn't believed: the sums stay as recorded
    // and just the mark is added.
    const unseen = this.#unseenInBank(shown.payments);
    if (unseen) return { ...state, unseenInBank: unseen };
    const { soundSince } = this.#inLedgers.owed();
    // Each payment must be settled after that day, not on it, and one without a day fails. The
    // ledger's sums paid too much are then dropped, apart from what was paid twice.
    const isSound =
      soundSince !== null && shown.payments.every(({ item }) => (item.settledOn ?? '') > soundSince);
    // The ledger's figures replace the recorded ones, but plans not yet made stay in the list. The
    // account in movedFrom also tells lateOf to take its surcharge from the ledger.
    return {
      ...shown,
      ...(isSound ? { ...NOT_TOO_MUCH, paidTwiceMinor: shown.paidTwiceMinor } : {}),
      payments: [...state.payments.filter((payment) => !isMade(payment)), ...shown.payments],
      unplannedMinor: Math.min(state.unplannedMinor ?? 0, shown.unpaidMinor ?? 0),
      movedFrom: ledgerAccount(this.#companyId),
    };
  }

  /** What a return without a tax still owes. */
  #withNilDuty(deadline: Deadline, state: TaxState): TaxState {
    // Both sums must be a known zero: null means that the amount isn't known and passes through,
    // as does a state with any payment.
    if (state.toPayMinor !== 0 || state.unpaidMinor !== 0 || state.payments.length) return state;
    const minor = unpaidNilDuty(this.open, deadline);
    return minor ? { ...state, isSettled: false, unpaidMinor: minor, unplannedMinor: minor } : state;
  }

  /** The day of the first payment of a tax that nothing is left of. */
  #firstPaidOn(deadline: Deadline): string {
    const known = this.#paidOn.get(deadline);
    if (known !== undefined) return known;
    // Taken before the books are asked, because #withBooks itself calls this for other deadlines.
    // With anything left or unknown, or without a payment, the day is NO_DATE.
    const { unpaidMinor, payments } = this.#withLedger(deadline, this.#stateAsPaid(deadline));
    const days = unpaidMinor === 0 ? payments.map(({ item }) => item.settledOn ?? item.dueDate) : [];
    const [first = NO_DATE] = days.sort();
    this.#paidOn.set(deadline, first);
    return first;
  }

  /** What is left where no payment is on record, though the books owe it no more. */
  #withBooks(deadline: Deadline, state: TaxState): TaxState {
    const { asked, payments } = this.paid;
    const { unpaidMinor, unseenInBank, sentBackOn } = state;
    // The books aren't asked where nothing is left, where the bank contradicts a payment or sent
    // it back, or for a short year.
    const isKnown = !unpaidMinor || unseenInBank || sentBackOn || deadline.ofShortYear;
    const row = isKnown ? undefined : payments.deadlines.find(({ id }) => id === deadline.id);
    if (!row || !unpaidMinor) return state;
    // Trial balances and the ledger's own days are read as one list of what was owed.
    this.#owed ??= [
      ...this.#sources.owed.filter(({ companyId }) => companyId === this.#companyId),
      ...this.#inLedgers.owed().days,
    ];
    // A tax is closed from the day of its first payment on: paid on the 26th, it is open on the
    // 25th but not on the 26th.
    const isOpenOn = (other: Deadline, day: string) => day < this.#firstPaidOn(other);
    const known = { asked, deadlines: payments.deadlines, isOpenOn };
    const leftMinor = leftByBooks(this.#owed, known, row, unpaidMinor);
    if (leftMinor === unpaidMinor) return state;
    // What has no plan can't exceed what is left: of 1000 unpaid with 600 unplanned, 250 left by
    // the books makes both 250.
    const unplannedMinor = Math.min(state.unplannedMinor ?? 0, leftMinor);
    return { ...state, isSettled: leftMinor === 0, unpaidMinor: leftMinor, unplannedMinor };
  }

  /** Of the staff's premiums all months together tell for which each payment is. */
  get #ofPremiums(): ReadonlyMap<string, TaxState> {
    const { db, moved } = this.#sources;
    const companyId = this.#companyId;
    this.#premiums ??= premiumStates({
      db,
      companyId,
      deadlines: this.paid.payments.deadlines,
      // The plain state, without the ledger, which premiumStates gets by itself below.
      stateOf: (one) => this.#stateAsPaid(one),
      paidWithTax: premiumsPaidWithTax(this.paid),
      moved: [
        ...moved.premiums.filter(({ item }) => item.companyId === companyId),
        ...this.open.premiumsBeside.flatMap(({ item, minor }) => {
          // A tax payment may hold a premium, too. Its movement is passed on with just the
          // premium's part as the amount, so the tax isn't counted again; without a movement it is
          // left out.
          const movement = this.paid.payments.movementOf(item);
          return movement ? { ...movement, item: { ...item, amountMinor: minor } } : [];
        }),
      ],
      ledger: premiumsInLedger(companyId, this.#inLedgers.paid),
      // Besides answering, this keeps what it found, so that stateOf can tell why a month without
      // payments looks unpaid.
      isUnseen: (item) => {
        const unseen = this.#unseenInBank([{ item }]);
        if (unseen) this.#unseenPremiums.push(unseen);
        return unseen !== null;
      },
      isTold: (item) => this.paid.payments.isMoved(item) || moved.told.has(item.id),
    });
    return this.#premiums;
  }

  stateOf(deadline: Deadline): TaxState {
    const row = this.#sources.beside.calendar.get(deadline.id);
    // Reading #ofPremiums here also fills #unseenPremiums, so this line has to stay before the
    // search below.
    const premium = row && isOfPremium(row) ? this.#ofPremiums.get(deadline.id) : undefined;
    const unseenInBank =
      premium && !premium.payments.length
        ? this.#unseenPremiums.find(({ on }) => isPremiumPaidOn(on, deadline.dueDate))
        : undefined;
    if (premium && unseenInBank) return { ...premium, unseenInBank };
    if (premium) return premium;
    // A nil return's duty is looked for after the ledger, since it is asked just where no payment
    // is known, and before the books, which may show that it isn't owed any more. Premiums have
    // returned above and pass none of these layers.
    const state = this.#withNilDuty(deadline, this.#withLedger(deadline, this.#stateAsPaid(deadline)));
    return this.#withoutCredits(deadline, this.#withBooks(deadline, state));
  }

  lateOf(deadline: Deadline): LateTax | null {
    const own =
      this.#lateInAnnualTax(deadline) ?? lateOf(this.paid, deadline, (one) => this.#stateAsPaid(one));
    // The ledger's surcharge is taken just where the company's own records give none and the state
    // itself came from the ledger.
    const isByLedger = !own && this.stateOf(deadline).movedFrom === ledgerAccount(this.#companyId);
    return isByLedger ? (this.#byLedger?.lateOf(deadline) ?? null) : own;
  }

  /** The surcharge on what was unpaid of a provisional tax until the annual return asked for it. */
  #lateInAnnualTax(deadline: Deadline): LateTax | null {
    const { quartersOf, deadlines } = this.#sources.beside;
    const [quarter] = quartersOf(deadline);
    // Only a definite "evet" counts; any other answer leaves the surcharge to the usual reckoning
    // in lateOf.
    const minor = quarter && this.#inAnnualTax(deadline) === 'evet' ? this.paid.unpaidOf(deadline) : null;
    const until = quarter && minor ? annualDayOf(this.paid, quarter, deadlines) : undefined;
    if (!minor || !until) return null;
    const { dueDate } = deadline;
    // It runs from the provisional tax's due date to the annual day, on what was unpaid. The whole
    // surcharge is also given as what is lacking, with nothing taken off as paid.
    const surchargeMinor = this.paid.asked.law.surcharges.owed(dueDate, minor, until);
    return { dueDate, paidOn: until, surchargeMinor, missingMinor: surchargeMinor, isInAnnualTax: true };
  }

  /** Of a second instalment what wasn't paid together with the first; none of what the annual return asks for. */
  leftToPayOf(deadline: Deadline): number | null {
    const minor = this.paid.asked.toPayOf(deadline);
    const isProvisional = this.returns.all.namesOf(deadline)[0]?.kind === 'gecici';
    if (isProvisional && this.#inAnnualTax(deadline) === 'evet') return 0;
    // The sum stays uncut where it is unknown, where the deadline has no first instalment, and
    // where the office has work of its own on it.
    if (minor === null || !this.returns.all.firstOf(deadline) || this.returns.workOf(deadline)) return minor;
    // Of 5000 asked with 2000 paid ahead, 3000 is left; with 6000 paid ahead it is 0 and not a
    // negative sum.
    return Math.max(0, minor - this.paid.paidAheadOf(deadline));
  }
}
