/*
 * Gathers what a bank movement of one company and currency may be matched with. Open records are
 * read once and turned into candidates, while settled ones are looked up for the movements at
 * hand, by amount and day. The returned object shares those open records between its methods:
 * automatic matching uses `unheld`, a user's search uses `unheldBy`, and the others answer
 * questions about a pair of line and record. Holds by statement lines are queried anew for both
 * searches, but the loaded records are not, so the object should be loaded again after they
 * change.
 */
import { toEngineInstallment, toEngineProduct } from '#shared/banka/kredi/records.ts';
import { addDays, daysBetween, localDateIso } from '#shared/dates/iso-date.ts';
import { bigIntToMinor, sumMinor } from '#shared/money/minor.ts';
import { duePayments } from '#shared/nakit/daily/due-payments.ts';
import { firstAdvanceDay } from '#shared/nakit/daily/wages/in-parts.ts';
import { paidWages } from '#shared/nakit/daily/wages/paid-wages.ts';
import { isWageAdvance, namesWages } from '#shared/nakit/daily/wages/wage-names.ts';
import { cardMoney } from '#shared/nakit/ekstre/card-money.ts';
import { isDiscountOf } from '#shared/nakit/ekstre/discount.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS } from '#shared/nakit/ekstre/limits.ts';
import {
  buildReconcileCandidates,
  candidateKey,
  isCustomersPaper,
  owedPapers,
  paymentTitle,
  type ReconcileCandidate,
  recordedCandidates,
} from '#shared/nakit/ekstre/matching/candidates.ts';
import type { LineMatch, Movement } from '#shared/nakit/ekstre/matching/match.ts';
import { paidBeside } from '#shared/nakit/ekstre/matching/paid-beside.ts';
import { collectedByItem, isOpenPromise, promiseLinkState } from '#shared/nakit/promises/promise-pool.ts';
import { chequeMoney, OPEN_CHEQUE_STATUSES, SETTLED_CHEQUE_STATUSES } from '#shared/nakit/records/cheques.ts';
import {
  noteAsCheque,
  toEngineCashflowItem,
  toEnginePayment,
  toEnginePromise,
} from '#shared/nakit/records/engine-records.ts';
import { OPEN_CASHFLOW_STATUSES, SETTLED_CASHFLOW_STATUSES } from '#shared/nakit/records/statuses.ts';
import { listInstallments } from '../../db/stores/banka/installments.ts';
import { listMerchants } from '../../db/stores/banka/merchants.ts';
import { listProducts } from '../../db/stores/banka/products.ts';
import { fixedDutiesOnSlips } from '../../db/stores/beyanname/slip-duties.ts';
import { listPromissoryNotes } from '../../db/stores/musteri/promissory-notes.ts';
import {
  heldTargets,
  listMatchedTargets,
  unexplainedMovements,
} from '../../db/stores/nakit/bank-statement-lines.ts';
import { listCashflowItems } from '../../db/stores/nakit/cashflow-items.ts';
import { listCheques } from '../../db/stores/nakit/cheques.ts';
import { listPayments, type PaymentRow } from '../../db/stores/nakit/payments.ts';
import { instalmentOf, returnNameOf } from '../../db/stores/takvim/asked-deadlines.ts';
import { taxRecords } from '../../db/stores/takvim/filed-taxes.ts';
import { getTaxCalendarRow } from '../../db/stores/takvim/tax-calendar.ts';
import type { HandlerContext } from '../../router/context.ts';
import { type CashReader, promisesFor } from '../records/cash-data.ts';
import { joinLabels, makeNameLookups, type NameLookups } from '../records/name-lookups.ts';

/** The instalment or product that a payment paid, and when. */
export const titleOfPayment = (
  { productId, installmentId, paidDate }: PaymentRow,
  names: NameLookups,
): string =>
  paymentTitle(joinLabels(names.productLabel(productId), names.installmentLabel(installmentId)), paidDate);

/** The company's open records in a currency, as of today, with what their views need. */
export function loadCandidates(
  { db, nowDate, user = null }: Pick<HandlerContext, 'db' | 'nowDate'> & Partial<CashReader>,
  { companyId, currency }: { companyId: string; currency: string },
) {
  const [today, names] = [localDateIso(nowDate), makeNameLookups(db)];
  // One filter for the whole load, so products, items, cheques and notes agree on company and
  // currency. Instalments and payments follow from the products found with it.
  const scope = { companyIds: [companyId], currency };
  const products = listProducts(db, { ...scope, statuses: ['aktif'] });
  const productIds = products.map(({ id }) => id);
  const installments = listInstallments(db, { productIds });
  const paid = listPayments(db, { productIds, statuses: ['gecerli'] });
  const engineProducts = products.map(toEngineProduct);
  // The version is added back after the conversion, for those who take the promise from the
  // returned map.
  const promises = promisesFor({ db, user }, [companyId]).map((row) => ({
    ...toEnginePromise(row),
    version: row.version,
  }));
  // Counts the promises of all currencies, before they are narrowed to the statement's own on the
  // next line.
  const collected = collectedByItem(promises);
  const ofCurrency = promises.filter((promise) => promise.currency === currency);
  const openItems = listCashflowItems(db, { ...scope, statuses: OPEN_CASHFLOW_STATUSES });
  // Holds only open items. The duties, the link state of promises and the wage advances all look
  // items up here, so a settled item is treated as not found.
  const itemsById = new Map(openItems.map((item) => [item.id, toEngineCashflowItem(item)]));
  const notes = listPromissoryNotes(db, scope).map(noteAsCheque);
  const ownNotes = notes.filter(({ direction }) => direction === 'yazilan');
  // A customer's note is expected as a collection, mostly: only a user tells which of the two a movement brought.
  const received = notes.filter(({ direction }) => direction === 'alinan');
  // Customers' notes and bounced cheques are kept out of `open`. They are reachable through
  // `byKey` and a user's search, but automatic matching does not propose them.
  const owedByHand = owedPapers([...received, ...listCheques(db, { ...scope, statuses: ['karsiliksiz'] })]);
  const dutiesOf = fixedDutiesOnSlips(db);
  /** What a planned tax is paid with: by now its return or slip may ask for another amount, and the bank takes its duties. */
  const withDuties = (candidate: ReconcileCandidate): ReconcileCandidate => {
    // Only a cash flow item linked to a tax calendar row goes on from here; other candidates come
    // back unchanged.
    const item = candidate.table === 'cashflow_items' ? itemsById.get(candidate.id) : undefined;
    const row =
      item?.linkedTable === 'tax_calendar' && item.linkedId
        ? getTaxCalendarRow(db, item.linkedId)
        : undefined;
    if (!row) return candidate;
    // Premiums have no return, and the second instalment's slip has no duty.
    const name = instalmentOf(row) === 2 ? null : returnNameOf(row);
    // Without a name there are no duties at all, so the list is empty and an asked amount below is
    // just the unpaid sum.
    const fixed = name ? dutiesOf({ otherTax: null, ...name }, row.dueDate) : [];
    const { toPayMinor, unpaidMinor } = taxRecords(db, [row], [companyId], {
      areMatchesPaid: false,
    }).onRecordOf(companyId, row);
    // The plan agrees with neither the return nor what is still unpaid, so the amounts the bank
    // may take are listed: the unpaid sum alone and with each duty. An unpaid 1_000_00 and a duty
    // of 939_70 give 1_000_00 and 1_939_70. Nothing unpaid, or an unknown sum, skips this.
    if (unpaidMinor && ![toPayMinor, unpaidMinor].includes(candidate.amountMinor)) {
      const askedMinor = [0, ...fixed].map((dutyMinor) => unpaidMinor + dutyMinor);
      return { ...candidate, dutiesMinor: fixed, askedMinor };
    }
    // The duty on wages is known where the office has written the slip.
    const onSlip =
      name?.kind === 'muhtasar' && toPayMinor === candidate.amountMinor ? (unpaidMinor ?? 0) - toPayMinor : 0;
    // A planned 18_000_00 that equals the return, with 19_963_20 unpaid, leaves 1_963_20 as the
    // duty on the slip. A difference of zero or less says nothing about duties, so the fixed ones
    // are used.
    return { ...candidate, dutiesMinor: onSlip > 0 ? [onSlip] : fixed };
  };
  // Built once for each load. The risk of a product is taken by index, which holds because
  // `engineProducts` was mapped from the same list without filtering. Products and instalments
  // share one version map, so their ids must not collide. A promise takes part only if it is open
  // and either unlinked or validly linked to an open item.
  const open = buildReconcileCandidates({
    duePayments: duePayments({
      products: engineProducts,
      installments: installments.map(toEngineInstallment),
      payments: paid.map(toEnginePayment),
      asOf: today,
    }),
    cheques: [...listCheques(db, { ...scope, statuses: OPEN_CHEQUE_STATUSES }), ...ownNotes],
    collectedByItem: collected,
    items: openItems,
    promises: ofCurrency.filter(
      (promise) =>
        isOpenPromise(promise) && ['bagsiz', 'gecerli'].includes(promiseLinkState(promise, itemsById)),
    ),
    products: new Map(
      products.map((product, index) => [
        product.id,
        {
          counterparty: product.counterparty,
          usedDate: product.usedDate,
          label: names.productLabel(product.id),
          risk: engineProducts[index] ?? null,
        },
      ]),
    ),
    versions: new Map([...products, ...installments].map(({ id, version }) => [id, version])),
  }).map(withDuties);

  /** What was settled for the amount of one of the movements: near its day, or on any when a user looks for it. */
  function recordedFor(movements: readonly Movement[], onAnyDay: boolean): ReconcileCandidate[] {
    // Grouped by size without the sign, since records hold positive amounts and a movement may go
    // either way.
    const days = Map.groupBy(movements, ({ amountMinor }) => Math.abs(amountMinor));
    // ISO dates sort as text in the order of time, so the ends of the list are the first and last
    // day.
    const dates = movements.map(({ txDate }) => txDate).sort();
    const [first, last, tolerance] = [dates[0], dates.at(-1), STATEMENT_MATCH_TOLERANCE_DAYS.value];
    // With no movements there is no span to search, and nothing is returned.
    if (!first || !last) return [];
    // One span covers all movements, widened by the tolerance at both ends. It may take in too
    // much: for movements on the 1st and the 20th, a record of the 10th is read as well. The
    // filter at the end checks each record against the days of its own amount.
    const span = onAnyDay
      ? scope
      : { ...scope, from: addDays(first, -tolerance), to: addDays(last, tolerance) };
    // A customer's paper may have brought less than its face value. This is considered only in a
    // user's search, and even there the paper must fall due within the tolerance of the movement.
    // An unknown distance counts as infinite and so fails.
    const isDiscounted = ({ txDate, amountMinor }: Movement, paper: ReconcileCandidate) =>
      onAnyDay &&
      isCustomersPaper(paper) &&
      isDiscountOf(amountMinor, paper.amountMinor) &&
      Math.abs(daysBetween(paper.dueDate, txDate) ?? Number.POSITIVE_INFINITY) <= tolerance;
    // Payments are cut down by amount before their titles are made. The other records are checked
    // for amount only in the filter below, because a discounted paper must still get through.
    // Notes are not limited by the span, so that filter also checks their days.
    const settled = recordedCandidates(
      listPayments(db, { ...span, statuses: ['gecerli'] })
        .filter(({ amountMinor }) => days.has(amountMinor))
        .map((payment) => ({ ...payment, title: titleOfPayment(payment, names) })),
      {
        cheques: [
          ...listCheques(db, { ...span, statuses: SETTLED_CHEQUE_STATUSES }),
          ...(onAnyDay ? notes : ownNotes).filter((note) => chequeMoney(note) === 'moved'),
        ],
        items: listCashflowItems(db, { ...span, statuses: SETTLED_CASHFLOW_STATUSES }),
        collectedByItem: collected,
        // What came with its item is that item's money.
        promises: ofCurrency.filter(({ stage, paidWithItem }) => stage === 'tahsil_edildi' && !paidWithItem),
      },
    );
    // A record stays if a movement of the same amount is near its day, or on whatever day in a
    // user's search, or if it passes as a discounted paper.
    return settled.filter(
      (record) =>
        days
          .get(record.amountMinor)
          ?.some(
            ({ txDate }) =>
              onAnyDay ||
              (record.dueDate >= addDays(txDate, -tolerance) && record.dueDate <= addDays(txDate, tolerance)),
          ) || movements.some((movement) => isDiscounted(movement, record)),
    );
  }

  const isByCard = cardMoney(listMerchants(db, { companyIds: [companyId], statuses: ['aktif'] }));
  const textOf = ({ description, counterparty }: Movement) => `${description} ${counterparty ?? ''}`;

  /** Those that no other line of an active statement holds, or that were opened again after it settled them. */
  function withoutHeld(
    open: readonly ReconcileCandidate[],
    recorded: readonly ReconcileCandidate[],
    lineId?: string,
  ): ReconcileCandidate[] {
    // The order of the flags decides which set is which. Open records are checked against the
    // unapplied matches and settled ones against the applied, so a record that was opened again is
    // not kept away by the match that once settled it. Given a line's id, that line's own hold
    // does not count.
    const [held, awaited] = [false, true].map((unapplied) => listMatchedTargets(db, lineId, unapplied));
    return [
      ...open.filter(({ key }) => !awaited?.has(key)),
      ...recorded.filter(({ key }) => !held?.has(key)),
    ];
  }

  // Filled by the first `bookingOf` call that finds a payment, and kept for the life of this
  // object. Holds made after that are not seen by later calls.
  let heldByAny: ReadonlyMap<string, string> | undefined;
  return {
    db,
    today,
    names,
    promises: new Map(promises.map((promise) => [promise.id, promise])),
    byKey: new Map([...open, ...owedByHand].map((candidate) => [candidate.key, candidate])),
    /** Whether the movement is what the bank left of a customer's card payment. */
    isPaidByCard: (movement: Movement, { table, direction, amountMinor }: ReconcileCandidate): boolean =>
      (table === 'cashflow_items' || table === 'collection_promises') &&
      direction === 'giris' &&
      isByCard({ companyId, text: textOf(movement), amountMinor: movement.amountMinor }, amountMinor),
    /** What was advanced on the wages that the line's movement pays, where no record of its own stands for it. */
    advancedOn(
      { id, txDate, amountMinor }: Movement & { id: string },
      { id: itemId }: ReconcileCandidate,
    ): number {
      // Gives 0 for an item that is not open or does not name wages, without asking for movements.
      const item = itemsById.get(itemId);
      if (!item || !namesWages(item.title, item.counterparty)) return 0;
      // Wages may be paid before they are due. The earlier of the two days counts, both for how
      // far back advances are sought and as the due day given to `paidWages`.
      const dueDate = txDate < item.dueDate ? txDate : item.dueDate;
      // Leaves out other currencies and movements that stand alone, and keeps those that read as
      // wage advances.
      const advances = unexplainedMovements(db, [companyId], firstAdvanceDay({ dueDate })).filter(
        (movement) => movement.currency === currency && !movement.standsAlone && isWageAdvance(movement),
      );
      // Without an advance the rest is cut short: no items are read, and the result is 0.
      const [first] = advances;
      const known = first
        ? listCashflowItems(db, { ...scope, statuses: ['bekliyor', 'gerceklesti'] }).map((row) =>
            toEngineCashflowItem(row),
          )
        : [];
      // The first part of them has taken what was advanced.
      const isRest = known.some(
        ({ status, title, counterparty, dueDate: due }) =>
          status === 'gerceklesti' &&
          title === item.title &&
          counterparty === item.counterparty &&
          due === item.dueDate,
      );
      // Other wage items are left out, so they do not compete for the advances. Items of other
      // kinds stay in, so that the allocation can take them into account.
      const others = known.filter((one) => !namesWages(one.title, one.counterparty));
      // The line's own movement is added to the advances as a copy of the first one, with its own
      // id, day and amount, and the item's title as its text so that it reads as this wage. The
      // item is put first in the list, and the first result is read as its own.
      const [paid] =
        first && !isRest
          ? paidWages(
              [{ ...item, dueDate }, ...others],
              () => [...advances, { ...first, id, txDate, amountMinor, text: item.title }],
              () => false,
            )
          : [];
      // The advances count only if the allocation also gave this line's movement to the wage;
      // otherwise nothing was advanced on it.
      const own = paid?.movements.some((movement) => movement.id === id) ? paid.movements : [];
      // Outgoing movements are negative, so the sum is turned round: advances of -5_000_00 and
      // -3_000_00 give 8_000_00. The line itself is left out.
      return bigIntToMinor(
        -sumMinor(own.filter((movement) => movement.id !== id).map((movement) => movement.amountMinor)),
      );
    },
    /** What the movements may be matched with. */
    unheld: (movements: readonly Movement[]): ReconcileCandidate[] =>
      withoutHeld(open, recordedFor(movements, false)),
    /** What a user may match the line with. */
    unheldBy: (line: Movement & { id: string }): ReconcileCandidate[] =>
      withoutHeld([...open, ...owedByHand], recordedFor([line], true), line.id),
    /** The open items that the line's movement settles together with the record. */
    besideOf: (line: Movement & { id: string }, record: ReconcileCandidate): readonly ReconcileCandidate[] =>
      Math.abs(line.amountMinor) > record.amountMinor
        ? paidBeside(line, record, withoutHeld(open, [], line.id))
        : [],
    /**
     * The payment of the record that is this very movement: entered by hand, maybe for a day nearby, or booked from another
     * statement. Two lines of one statement are two movements.
     */
    bookingOf(
      { txDate, amountMinor, statementId }: Movement & { statementId: string },
      { table, id }: ReconcileCandidate,
    ): PaymentRow | undefined {
      // Only instalments and products have payments that are booked apart from the record itself.
      if (table !== 'installments' && table !== 'products') return undefined;
      // A payment with an instalment belongs to that instalment and not to its product as a whole.
      // The amount must be exact, while the day may differ by the tolerance.
      const same = paid.filter(
        (payment) =>
          (payment.installmentId ?? payment.productId) === id &&
          payment.amountMinor === Math.abs(amountMinor) &&
          Math.abs(daysBetween(payment.paidDate, txDate) ?? Number.POSITIVE_INFINITY) <=
            STATEMENT_MATCH_TOLERANCE_DAYS.value,
      );
      if (!same.length) return undefined;
      // Read only now, so lines without a matching payment cost no query.
      heldByAny ??= heldTargets(db);
      const held = heldByAny;
      // A payment of the same day is this movement unless a line of the same statement already
      // holds it, as that line is a second movement. A payment of a nearby day is accepted only if
      // no statement holds it at all.
      return same.find((payment) => {
        const holder = held.get(candidateKey('payments', payment.id));
        return payment.paidDate === txDate ? holder !== statementId : !holder;
      });
    },
  };
}
/**
 * Derived from the loader's result, so its callers' type follows when a method there is added or
 * changed.
 */
export type Candidates = ReturnType<typeof loadCandidates>;

/** What a line stores of the matcher's answer. */
export const matchFields = ({ status, note }: LineMatch, record: ReconcileCandidate | null | undefined) => ({
  matchStatus: status,
  matchedTable: record?.table ?? null,
  matchedId: record?.id ?? null,
  matchNote: record?.recorded ? `${note} Hareket zaten kayıtlı.` : note,
});
