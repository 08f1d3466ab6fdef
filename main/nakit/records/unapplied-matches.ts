/*
 * Collects warnings about money that a bank balance already includes while its record still waits
 * in the forecasts, and about settled records whose money seems to have come back.
 * `unappliedMatchIssues` joins matches that were not applied with the findings of several searches
 * through movements that have no record. For these, open records are mostly brought to the shape
 * of `OpenDebt`, where money the company owes is below zero, like the movement that pays it.
 * `movesFor` sets how far back movements are read. The searches for payments of open records count
 * a movement only if its account has a balance of the same day or later. Settled records take part
 * as well, so that their movements aren't taken for payments of open ones.
 */
import { bearsInterest, productLabel, productSource } from '#shared/banka/kredi/product.ts';
import { isRevolvingProduct } from '#shared/banka/kredi/product-types.ts';
import type { EngineProduct } from '#shared/banka/kredi/records.ts';
import { countedFrom, remainingOfProduct } from '#shared/banka/kredi/remaining.ts';
import { payDayOf } from '#shared/dates/due-day.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { addMonthsClamped } from '#shared/dates/months.ts';
import { type Issue, issue } from '#shared/money/issue.ts';
import { bigIntToMinor, decimalToMinor, sumMinor } from '#shared/money/minor.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { returnsOf } from '#shared/nakit/daily/came-back.ts';
import { isDailySales, soldDayByDay } from '#shared/nakit/daily/daily-sales.ts';
import { namerOf } from '#shared/nakit/daily/debt-names.ts';
import { type DuePayment, duePayments } from '#shared/nakit/daily/due-payments.ts';
import type { MovedMoney } from '#shared/nakit/daily/moved-money.ts';
import { notedAfterBalance } from '#shared/nakit/daily/noted-after-balance.ts';
import { type LiraMovement, otherMoneyOf } from '#shared/nakit/daily/paid-in-lira.ts';
import { paidInParts, type UnexplainedMovement, withoutRecorded } from '#shared/nakit/daily/paid-in-parts.ts';
import { countedPapers, paidPapers, partsOfPapers } from '#shared/nakit/daily/paid-papers.ts';
import { paidTogether } from '#shared/nakit/daily/paid-together.ts';
import { repaidEarly } from '#shared/nakit/daily/repaid-early.ts';
import { firstAdvanceDay } from '#shared/nakit/daily/wages/in-parts.ts';
import { isPlannedWithoutAdvance, type PaidWages, paidWages } from '#shared/nakit/daily/wages/paid-wages.ts';
import { isAdvance, isWageAdvance, namesWages, plansAdvances } from '#shared/nakit/daily/wages/wage-names.ts';
import {
  LATE_PAYMENT_REACH_DAYS,
  MANUAL_MATCH_WINDOW_DAYS,
  MOST_KEPT_BACK,
  MOST_LATE_INTEREST,
  STATEMENT_MAX_TOLERANCE_DAYS,
} from '#shared/nakit/ekstre/limits.ts';
import { isExchange } from '#shared/nakit/ekstre/own-transfers.ts';
import { isPromiseItem } from '#shared/nakit/promises/promise-pool.ts';
import { isOpenCheque } from '#shared/nakit/records/cheques.ts';
import type { EngineCashflowItem } from '#shared/nakit/records/engine-records.ts';
import { cashflowSource, chequeSource, chequeTitle } from '#shared/nakit/records/sources.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { NakitData } from './cash-data.ts';
import { withoutBlockedCards } from './held-sales.ts';

/** A tax that the plan expects by its return alone: no record of its payment can be matched. */
export interface ExpectedTax {
  id: string;
  companyId: string;
  dueDate: string;
  title: string;
  amountMinor: number;
}

/** Money that a balance holds already, while the record for which it moved still counts as to come or to go. */
export function unappliedMatchIssues(data: NakitData, taxes: readonly ExpectedTax[] = []): Issue[] {
  // Records that the forecasts still wait for. A product whose remaining debt can't be told stays
  // in: only one known to have zero or less left is dropped.
  const open = [
    ...data.installments,
    ...data.products.filter(
      (product) =>
        product.status === 'aktif' && !remainingOfProduct(product, data.payments)?.lessThanOrEqualTo(0),
    ),
    ...data.cheques.filter(isOpenCheque),
    ...data.cashflowWithPromises.filter(isOpenCashflowItem),
  ];
  const ids = new Set(open.map(({ id }) => id));
  // Ids that open records point to. A match may stand on such a record instead of the open one
  // itself.
  const linked = new Set(
    open.flatMap((record) => ('linkedId' in record ? [record.linkedId, record.promiseLinkedItemId] : [])),
  );
  // A match with a linked record counts only if it wasn't applied, while one with an open record
  // counts either way: applied and open again means it was reopened. The account's balance must be
  // as recent as the movement. With a match of 10 January and a balance of 9 January, the money
  // isn't in the balance yet.
  const inBalance = data
    .unappliedMatches()
    .filter(
      ({ recordId, bankAccountId, date, wasApplied }) =>
        // What is left of a cheque that was paid in part is linked with it, and a promise with its item.
        (ids.has(recordId) || (linked.has(recordId) && !wasApplied)) &&
        data.balances.some((row) => row.bankAccountId === bankAccountId && row.balanceDate >= date),
    )
    .map((match) => ({ ...match, amountMinor: BigInt(match.amountMinor), wasReopened: match.wasApplied }));
  // The movements are needed only to look for returns, so they aren't read when there is no match
  // to check.
  const cameBack = returnsOf(inBalance, inBalance.length ? data.movements() : []);
  // What came back settles nothing.
  const settling = inBalance.filter((match) => !cameBack.has(match));
  // Each statement gives one issue, however many of its matches wait. Its first match lends the
  // company and the account's label, and the whole group gives the number.
  const matched = [...Map.groupBy(settling, ({ statementId }) => statementId)].flatMap(([id, matches]) =>
    matches.slice(0, 1).map(({ companyId, accountLabel }) =>
      issue(
        'ekstre_uygulanmadi',
        'uyari',
        `${accountLabel}: ekstredeki ${matches.length} hareket bir kayıtla eşleşti ama kayda işlenmedi. Bakiye bu parayı içeriyor, kayıt ise hâlâ bekliyor; tahminlerde iki kez sayılabilir. Ekstre ve Mutabakat ekranında önerileri uygulayın.`,
        {
          subjectId: id,
          companyId,
          sources: [src('kayit', id, `Ekstre · ${accountLabel}`, { table: 'bank_statements' })],
        },
      ),
    ),
  );
  return [
    ...matched,
    ...settledButReturned(data),
    ...openDebtsPaidInOther(data),
    ...openWagesPaid(data),
    ...openDebtsPaidInParts(data, taxes),
    ...perhapsCountedTwice(data),
    ...notedAfterBalance(data.movedMoney, data.balances, data),
  ];
}

/** A record whose money came back still counts as settled: its debt lacks in the forecasts. */
function settledButReturned(data: NakitData): Issue[] {
  // A record that is marked as taken back is known to have lost its money, and needs no warning.
  const settled = data.movedMoney.filter(({ takenBackOn }) => !takenBackOn);
  const returned = returnsOf(settled, data.movements(), ({ counterparty, title = '' }, movement) =>
    namerOf({ bankId: null, counterparty, title })(movement, true),
  );
  return [...returned].map(([{ companyId, currency, date, amountMinor, source }, back]) => {
    // The return runs against the payment. A rent of -500 comes back as +500, so what was paid is
    // described by an incoming movement, and what was collected by an outgoing one.
    const isPaid = amountMinor < 0n;
    return issue(
      'ekstre_uygulanmadi',
      'uyari',
      `${back.accountLabel}: ${formatDateTR(back.txDate)} günü ${isPaid ? 'gelen' : 'çıkan'} ${formatMoneyMinor(Math.abs(back.amountMinor), currency)}, ${formatDateTR(date)} günü ${isPaid ? 'ödenen' : 'tahsil edilen'} “${source.label}” parasının iadesi görünüyor. Kayıt kapalı olduğu için tahminlerde beklenmiyor. ${isPaid ? 'Borç' : 'Alacak'} sürüyorsa kaydın durumunu düzeltin; sürmüyorsa hareketi Ekstre ve Mutabakat ekranında “Karşılığı yok” işaretleyin.`,
      { subjectId: source.id, companyId, sources: [source] },
    );
  });
}

/** What was noted after the last statement, while that shows a movement that may have been its money or a part of it: nothing tells. */
const perhapsCountedTwice = (data: NakitData): Issue[] =>
  data.movedMoney.flatMap(({ perhapsParts = [], ...money }) => {
    const isIn = money.amountMinor > 0n;
    // Only a movement that a balance includes can be counted twice. The first one that qualifies
    // is named, and the others aren't mentioned.
    const [first] = perhapsParts.filter(({ bankAccountId, txDate }) =>
      data.balances.some((row) => row.bankAccountId === bankAccountId && row.balanceDate >= txDate),
    );
    if (!first) return [];
    // Outgoing amounts are negated, so that both print without a minus.
    const [part, whole] = [BigInt(first.amountMinor), money.amountMinor].map((minor) =>
      formatMoneyMinor(isIn ? minor : -minor, money.currency),
    );
    // A movement a little smaller than the noted amount still passes for the whole, since
    // something may have been kept back. At a share of 0.05, say, 960 of 1,000 would be the whole
    // and 900 only a part.
    const isWhole =
      Math.abs(first.amountMinor) >= Math.abs(Number(money.amountMinor)) * (1 - MOST_KEPT_BACK.value);
    // A promise and other records need different steps, so the advice depends on the table the
    // money came from.
    const isPromise = money.source.table === 'collection_promises';
    const advice = isWhole
      ? `o paraysa açılışta iki kez sayılıyor: ${isPromise ? 'sözün' : 'kaydın'} gününü bankadaki günüyle girin (o ay kapatıldıysa hesabın bugünkü bakiyesini girin)`
      : `onu da içeriyorsa açılışta iki kez sayılıyor: ${isPromise ? 'sözü arşive alıp iki ayrı söz olarak girin' : 'kaydı yeniden açıp hareketle eşleştirin ve uygulayın, kalanını ayrıca işleyin'}`;
    return issue(
      'ekstre_uygulanmadi',
      'uyari',
      `${first.accountLabel}: ${formatDateTR(first.txDate)} günü ${isIn ? 'gelen' : 'çıkan'} ${part} hiçbir kayda işlenmedi. ${formatDateTR(money.date)} günü ${isIn ? 'tahsil edildiği' : 'ödendiği'} girilen ${whole} (${money.source.label}) ${advice}. Başka bir paraysa hareketi “Karşılığı yok” işaretleyin.`,
      { subjectId: money.source.id, companyId: money.companyId, sources: [money.source] },
    );
  });

/** What moved since the first of some debts may have been paid: forecasts' openings look at a few weeks alone. */
function movesFor(
  data: NakitData,
  debts: readonly { companyId: string; date: string; anyDayAfter?: string; plannedOn?: string | undefined }[],
) {
  // The furthest day back that is read, however old a debt is.
  const reach = addDays(data.asOf, -LATE_PAYMENT_REACH_DAYS.value);
  // A debt reaches back to its date less the tolerance, or to `plannedOn` if that is earlier.
  // `anyDayAfter` takes the place of both. The earliest day of all the debts wins, and without
  // debts it is `asOf`.
  const [first = data.asOf] = debts
    .flatMap(({ date, anyDayAfter, plannedOn = date }) =>
      anyDayAfter === undefined
        ? [addDays(date, -STATEMENT_MAX_TOLERANCE_DAYS.value), plannedOn]
        : anyDayAfter,
    )
    .sort();
  // The second of the sorted pair is the later day, so `reach` is a floor. If the first debt began
  // on 1 June and `reach` is 1 December, reading starts on 1 December. An empty string sorts first
  // and so means "as far back as allowed".
  const [, from = first] = [first, reach].sort();
  return data.movesSince(from, [...new Set(debts.map(({ companyId }) => companyId))]);
}

/**
 * Wages are handled apart from `openDebtsPaidInParts`, which leaves them out. Settled wages are
 * compared along with the open ones, but only open ones end in an issue.
 */
function openWagesPaid(data: NakitData): Issue[] {
  const wages = data.cashflowItems
    .filter((item) => namesWages(item.title, item.counterparty) || plansAdvances(item))
    .map((item) => ({ ...item, date: item.dueDate, plannedOn: firstAdvanceDay(item) }));
  const waiting = wages.filter(isOpenCashflowItem);
  // The earliest day on which an open wage or its advance may have been paid. Without an open wage
  // there is nothing to warn of, and no movement is read.
  const [first] = waiting.map(({ plannedOn }) => plannedOn).sort();
  if (!first) return [];
  // What was noted as paid only since then would take later wages if its own payment weren't seen.
  const notedSince = wages.filter(({ settledOn }) => settledOn && settledOn >= first);
  const { unexplained, isMatched } = movesFor(data, [...waiting, ...notedSince]);
  // Passed on as a function, so the filtering runs only when `paidWages` asks for it. Only lira
  // counts, and an advance that stands alone is left out.
  const inBalance = () =>
    unexplained
      .filter((movement) => movement.currency === 'TRY' && !(movement.standsAlone && isAdvance(movement)))
      .filter(({ bankAccountId, txDate }) =>
        data.balances.some((row) => row.bankAccountId === bankAccountId && row.balanceDate >= txDate),
      );
  // The whole list goes in, settled items included, so that these can claim their own payments.
  // Filtering for open items before the call would let an open wage take a settled one's movement.
  const paid = paidWages(data.cashflowItems, inBalance, isMatched).filter(({ item }) =>
    isOpenCashflowItem(item),
  );
  // Wages for which nothing but advances was found. They may be planned net of the advance, in
  // which case the movement paid no part of the planned amount.
  const advanced = paid.filter(({ movements }) => movements.every(isWageAdvance));
  // The earlier months are read only if there is such a doubtful wage. `isPlannedWithoutAdvance`
  // then judges by them, and the wages it confirms raise no issue.
  const before = advanced.length ? wagesSince(data, advanced) : [];
  return paid
    .filter((one) => !(advanced.includes(one) && isPlannedWithoutAdvance(one.item, before)))
    .map(({ item, movements }) => {
      const [{ accountLabel, txDate }] = movements;
      // The movements are below zero, so the sum is turned round for display: -300 and -200 show
      // as 500.
      const paidMinor = -sumMinor(movements.map(({ amountMinor }) => amountMinor));
      // The hint about a net plan is added only where the item itself plans no advance and yet has
      // only advances to show.
      const areAdvances = !plansAdvances(item) && movements.every(isWageAdvance);
      return issue(
        'ekstre_uygulanmadi',
        'uyari',
        `${accountLabel}: ${formatDateTR(txDate)} gününden başlayarak çıkan ${formatMoneyMinor(paidMinor)} (${movements.length} hareket), “${item.title}” ödemesi görünüyor. Bakiyeden düşen bu ödeme tahminlerde hâlâ bekliyor; ödenen kadarını kaydedin.${areAdvances ? ' Planlanan tutar avans düşülmüş tutarsa hareketi Ekstre ve Mutabakat ekranında “Karşılığı yok” işaretleyin.' : ''}`,
        {
          subjectId: item.id,
          companyId: item.companyId,
          sources: [cashflowSource(item, data.labeler)],
        },
      );
    });
}

/** What the months before paid, also where its movement stands for a record. */
function wagesSince(data: NakitData, planned: readonly PaidWages[]): LiraMovement[] {
  // The dates are moved two months back to make `movesFor` read further, so a wage due on 15 March
  // looks from mid-January on. Its floor still applies.
  const { unexplained, earlier, isMatched } = movesFor(
    data,
    planned.map(({ item }) => ({ ...item, date: addMonthsClamped(item.dueDate, -2) })),
  );
  // A movement matched with a record is no longer among the unexplained ones, so the record stands
  // in for it. Records without a match are left out, since their movement may be among the
  // unexplained ones and would count twice.
  const recorded = [...earlier, ...data.movedMoney].filter(({ source }) => isMatched(source.id));
  return [
    ...unexplained,
    ...recorded.map(({ source, date, amountMinor, title = '', ...money }) => ({
      ...money,
      id: source.id,
      bankId: money.bankId ?? '',
      bankAccountId: money.bankAccountId ?? '',
      accountLabel: '',
      txDate: date,
      amountMinor: Number(amountMinor),
      text: title,
    })),
  ].filter(({ currency }) => currency === 'TRY');
}

/**
 * The common shape of instalments, products, cash items and taxes, which lets one search compare
 * them with movements. The sign of `amountMinor` decides between paying and collecting.
 */
interface OpenDebt {
  id: string;
  companyId: string;
  bankId: string | null;
  currency: string;
  /**
   * A debt without a date can't be placed among the movements, and the searches that use this list
   * drop it.
   */
  date: string | null;
  bearsInterest?: boolean;
  loanNo?: string | null;
  /** Below zero when the company owes it. */
  amountMinor: bigint;
  counterparty?: string | null;
  title: string;
  what: string;
  /**
   * Set for revolving products: the payment may have come at any time from this day on, so
   * `movesFor` starts here and ignores the other dates.
   */
  anyDayAfter?: string;
  /**
   * The earliest day on which a payment may belong to this debt. It widens the reading when it
   * lies before the date less the tolerance.
   */
  plannedOn?: string | undefined;
  settledOn?: string | null;
  /** They are paid by person, and told apart from other debts. */
  isWages?: boolean;
  /** Of a tax that nobody has planned. */
  isUnrecorded?: boolean;
  sources: readonly SourceRef[];
}

/**
 * The kind of an item gives the sign: a `tahsilat` of 500 stays +500, and anything else becomes
 * -500. The date is the pay day that follows from the due date, and `comparedAs` goes before the
 * counterparty's name where it is set.
 */
const debtOfItem = (item: EngineCashflowItem, { labeler }: NakitData): OpenDebt => ({
  ...item,
  bankId: null,
  counterparty: item.comparedAs ?? item.counterparty,
  date: payDayOf(item.dueDate),
  amountMinor: item.kind === 'tahsilat' ? item.amountMinor : -item.amountMinor,
  what: isPromiseItem(item) ? 'tahsilat sözü' : item.kind === 'tahsilat' ? 'tahsilat' : 'ödeme',
  isWages: namesWages(item.title, item.counterparty),
  sources: [cashflowSource(item, labeler)],
});

/** A loan is often repaid whole weeks before it is due; on the day of a new one the bank may take an older one's money. */
function paidSince({ productId }: DuePayment, { products }: NakitData) {
  // Called only for dues that belong to no instalment. A product that isn't found adds no fields,
  // and the due keeps the ordinary window around its date.
  const product = products.find(({ id }) => id === productId);
  if (!product) return {};
  // What was paid until that day is off the risk that stands in the record.
  const riskDay = countedFrom(product) ?? product.usedDate ?? '';
  // If no risk day is known, `anyDayAfter` is the empty string, which lets `movesFor` go back to
  // its floor.
  if (isRevolvingProduct(product)) return { anyDayAfter: riskDay };
  // A payment on the risk day itself is already off the recorded risk, so the search begins one
  // day later: with a risk day of 10 January, on the 11th. Without a risk day the field is left
  // out, since there is no date to add to.
  return {
    bearsInterest: bearsInterest(product),
    loanNo: product.contractNo,
    ...(riskDay && { plannedOn: addDays(riskDay, 1) }),
  };
}

/**
 * Dues whose amount isn't known are skipped, as there would be nothing to compare. The others are
 * turned negative, because the company owes them.
 */
const openDebtsOf = (data: NakitData): OpenDebt[] => [
  ...duePayments(data)
    .filter(({ amountKnown }) => amountKnown)
    .map((due) => ({
      ...due,
      date: due.payDay,
      amountMinor: -BigInt(decimalToMinor(due.amount)),
      title: due.productType,
      ...(!due.installmentId && paidSince(due, data)),
      what: `${due.productType} ödemesi`,
    })),
  ...openItemsOf(data),
];

function openItemsOf(data: NakitData): OpenDebt[] {
  // The time of entry is looked up by id in the database rows. An item that has no row there gets
  // no `plannedOn`, and is searched for around its due date.
  const createdAt = new Map(data.dbCashflow.map((item) => [item.id, item.createdAt]));
  return data.cashflowWithPromises.filter(isOpenCashflowItem).map((item) => {
    // The stored time is turned into a local day. An item entered on 3 January and due on 20
    // February can thus be recognised in a payment made in January.
    const entered = createdAt.get(item.id);
    return { ...debtOfItem(item, data), plannedOn: entered && localDateIso(new Date(entered)) };
  });
}

/** A loan that was closed without its payment took its movement, which repaid no part of another one. */
const endedLoan = (
  { unpaidMinor, ...product }: EngineProduct & { unpaidMinor: bigint },
  asOf: string,
): CountedDebt => ({
  ...product,
  date: product.closedFrom ?? product.riskDate ?? asOf,
  bearsInterest: bearsInterest(product),
  loanNo: product.contractNo,
  plannedOn: product.usedDate ?? undefined,
  amountMinor: -unpaidMinor,
  title: product.productType,
  what: 'ödeme',
  sources: [],
  isUncounted: true,
});

/**
 * A tax taken from its return has no record behind it, so it carries no sources, and
 * `isUnrecorded` changes the advice: a movement can't be applied to it.
 */
const debtOfTax = ({ dueDate, amountMinor, ...tax }: ExpectedTax): OpenDebt => ({
  ...tax,
  bankId: null,
  currency: 'TRY',
  date: dueDate,
  amountMinor: -BigInt(amountMinor),
  what: 'vergi',
  sources: [],
  isUnrecorded: true,
});
/**
 * There is no record to match the movement with, so the payment has to be added to the plan first.
 */
const RECORD_TAX =
  'Ödemesini Vergi Takvimi ekranından plana ekleyip bu tarihle gerçekleşti olarak işaretleyin';

/**
 * `isUncounted` marks debts that may take a movement without being awaited themselves: receipts
 * whose day has passed, settled items and ended loans. A shared payment of only such debts raises
 * no issue.
 */
type CountedDebt = OpenDebt & { date: string; isUncounted: boolean };

/** A movement that is matched with no record leaves the whole debt in the plan, though the balance knows what was paid of it. */
function openDebtsPaidInParts(data: NakitData, taxes: readonly ExpectedTax[]): Issue[] {
  // Kept apart from `openDebtsOf`, since the instalments also widen the reading below and are
  // needed to recognise a loan repaid early.
  const dues = duePayments(data);
  // Undated debts and wages drop out. A receipt due before `asOf` becomes uncounted, while a debt
  // the company owes stays counted when it is overdue.
  const waiting = [...openDebtsOf(data), ...taxes.map(debtOfTax)].flatMap(({ date, ...debt }) =>
    date && !debt.isWages ? [{ ...debt, date, isUncounted: debt.amountMinor > 0 && date < data.asOf }] : [],
  );
  const papers = countedPapers(data.cheques, data.asOf);
  // Without papers and with nothing awaited, no issue could come of it, so the movements aren't
  // read. An empty `waiting` passes this test too.
  if (!papers.length && waiting.every(({ isUncounted }) => isUncounted)) return [];
  // One reading has to reach back far enough for debts, papers and loans alike. For a received
  // paper without an issue date the empty string asks for the furthest day, while the company's
  // own falls back to its due date.
  const { unexplained, isMatched, earlier, endedLoans } = movesFor(data, [
    ...waiting,
    // A customer's may have been sold on any day since it was given.
    ...papers.map(({ companyId, dueDate: date, direction, issueDate }) => ({
      companyId,
      date,
      plannedOn: issueDate ?? (direction === 'alinan' ? '' : undefined),
    })),
    // A loan may have been repaid whole since its last instalment.
    ...dues.flatMap(({ companyId, installmentId, payDay }) =>
      installmentId && payDay ? { companyId, date: addDays(payDay, -MANUAL_MATCH_WINDOW_DAYS.value) } : [],
    ),
  ]);
  // An exchange between currencies pays no debt. Of the rest, only movements that a balance
  // already includes matter here.
  const inBalance = unexplained.filter(
    ({ bankAccountId, txDate, text }) =>
      !isExchange(text) &&
      data.balances.some((row) => row.bankAccountId === bankAccountId && row.balanceDate >= txDate),
  );
  // Money that was noted by hand, without a matched movement. `withoutRecorded` pairs it with
  // movements first, so that `left` holds those which no such note accounts for, and `found` the
  // records it could place.
  const byHand = [...earlier, ...data.movedMoney].filter(({ source }) => !isMatched(source.id));
  const { left, found } = withoutRecorded(inBalance, byHand);
  // Records settled together with papers, whose movement is to be sought by the paper and not by
  // the item.
  const byPaper = new Set(byHand.filter(({ withPapers }) => withPapers).map(({ source }) => source.id));
  // Settled items whose movement wasn't found by any of the ways above. They compete with the open
  // debts as uncounted ones; without them, an open debt of the same amount could be given their
  // payment.
  const settled = data.cashflowItems
    .filter(
      ({ status, id }) => status === 'gerceklesti' && !isMatched(id) && !found.has(id) && !byPaper.has(id),
    )
    .map((item) => {
      const debt = { ...debtOfItem(item, data), date: payDayOf(item.dueDate), isUncounted: true };
      // Daily sales keep the pay day of their due date, because they are compared day by day.
      // Other items go by the day on which they were settled, or by the due date if none was
      // noted.
      return isDailySales(debt) ? debt : { ...debt, date: item.settledOn ?? item.dueDate };
    });
  // Only debts from `paidSince` carry `loanNo`, and null counts as carrying it. Without such a
  // debt the ended loans have nothing to compete with and aren't loaded.
  const ended = waiting.some(({ loanNo }) => loanNo !== undefined)
    ? endedLoans().map((product) => endedLoan(product, data.asOf))
    : [];
  // Daily sales are searched by a method of their own, so the debts are split in two by the same
  // test.
  const [bySales = [], others = []] = [true, false].map((is) =>
    [...waiting, ...settled, ...ended].filter((debt) => isDailySales(debt) === is),
  );
  // The card agreements matter to daily sales alone, and are loaded only if there are some.
  const agreements = bySales.length ? data.cardAgreements() : [];
  const salesMoney = bySales.length
    ? soldDayByDay(bySales, withoutBlockedCards(left, data.balances, agreements), agreements)
    : [];
  // Debts paid by one shared movement are found before those paid in parts. In the other order, a
  // batch payment could be used up as a part of a single debt.
  const together = paidTogether(others, left);
  // Both sets compare objects by identity, so the debts and movements must be the same objects
  // that went into `paidTogether`, not copies of them.
  const paidWhole = new Set(together.flatMap(({ debts }) => debts));
  const paying = new Set(together.map(({ movement }) => movement));
  // Only debts and movements that the joint payments left over are tried, so neither is used
  // twice.
  const inParts = paidInParts(
    others.filter((debt) => !paidWhole.has(debt)),
    left.filter((movement) => !paying.has(movement)),
  );
  const partly = [...salesMoney, ...inParts].map(({ debt, movements }) => {
    // Amounts are signed, so for a debt this is true when more was paid than it asks for: -1,050
    // is less than -1,000. The surplus then decides the advice, as interest on a loan or a late
    // charge at a bank.
    const isLess = sumMinor(movements.map(({ amountMinor }) => amountMinor)) < debt.amountMinor;
    // A movement can't be applied to a record that asks for less.
    const advice = debt.isUnrecorded
      ? RECORD_TAX
      : debt.bearsInterest && isLess
        ? 'Faiziyle ödendiyse anaparasını Günlük Finans ekranında ödendi olarak kaydedin'
        : debt.bankId && isLess
          ? 'Fazlası gecikme faizi ya da masrafsa ödemeyi Günlük Finans ekranında kaydedin'
          : MATCH_AND_APPLY;
    return partlyPaidIssue(debt, movements, advice);
  });
  // What the steps above have used up is withheld from the papers and early repayments that
  // follow.
  const explained = new Set([
    ...paying,
    ...[...salesMoney, ...inParts].flatMap(({ movements }) => movements),
  ]);
  // Movements that nothing explains so far, neither a debt nor the sum of what was noted that day
  // nor a loan paid out.
  const unknown = left.filter((movement) => !explained.has(movement) && !isKnownSum(movement, byHand, data));
  const unmatched = papers.filter(({ id }) => !isMatched(id));
  // Papers paid by a movement of their own come first. Only the papers and movements that remain
  // are then tried as part payments.
  const ofPapers = paidPapers(unmatched, unknown);
  const partsOf = partsOfPapers(
    unmatched.filter((paper) => !ofPapers.some((paid) => paid.papers.includes(paper))),
    unknown.filter((movement) => !ofPapers.some((paid) => paid.movement === movement)),
  );
  // A paper paid in parts has its amount negated, so that `partlyPaidIssue` describes money going
  // out. Early repayments are dropped where instalments noted by hand account for the movement.
  return [
    ...partly,
    ...together.flatMap(paidTogetherIssue),
    ...ofPapers.map(paidPaperIssue),
    ...partsOf.map(({ paper, movements }) =>
      partlyPaidIssue(
        {
          ...paper,
          amountMinor: -paper.amountMinor,
          title: chequeTitle(paper),
          sources: [chequeSource(paper)],
        },
        movements,
        MATCH_AND_APPLY,
      ),
    ),
    ...repaidEarly(data.products, dues, unknown)
      .filter(({ movement }) => !isNotedAtBank(movement, byHand))
      .map((repaid) => repaidEarlyIssue(repaid, data)),
  ];
}

/**
 * The ordinary advice, used where a record exists and the movements don't exceed what it asks for.
 */
const MATCH_AND_APPLY = 'Ekstre ve Mutabakat ekranında bu kayıtla eşleştirip uygulayın';

/**
 * Words one issue for a debt and the movements found for it. The type demands at least one
 * movement, since the first one gives the account and the starting day.
 */
function partlyPaidIssue(
  debt: Pick<OpenDebt, 'id' | 'companyId' | 'currency' | 'amountMinor' | 'title' | 'sources'>,
  movements: readonly [UnexplainedMovement, ...UnexplainedMovement[]],
  advice: string,
): Issue {
  const [{ accountLabel, txDate }] = movements;
  const isIn = debt.amountMinor > 0;
  const sum = sumMinor(movements.map(({ amountMinor }) => amountMinor));
  // Both amounts follow the debt's sign, so they print as positive: movements of -300 and -200 for
  // a debt of -1,000 read as 500 of 1,000.
  const [paid, whole] = [sum, debt.amountMinor].map((minor) =>
    formatMoneyMinor(isIn ? minor : -minor, debt.currency),
  );
  return issue(
    'ekstre_uygulanmadi',
    'uyari',
    `${accountLabel}: ${formatDateTR(txDate)} gününden başlayarak ${isIn ? 'gelen' : 'çıkan'} ${paid} (${movements.length} hareket), ${whole} tutarındaki “${debt.title}” ${isIn ? 'tahsilatından' : 'ödemesinden'} görünüyor. Bakiye bu parayı içeriyor, tahminler ise tutarın tamamını bekliyor. ${advice}; onun değilse “Karşılığı yok” işaretleyin.`,
    { subjectId: debt.id, companyId: debt.companyId, sources: [...debt.sources] },
  );
}

/** What a bank paid for several papers that are recorded, or lent by a loan that is. */
function isKnownSum(
  { bankId, bankAccountId, txDate, amountMinor }: UnexplainedMovement,
  recorded: readonly MovedMoney[],
  { products }: NakitData,
): boolean {
  // Only notes of the same account and the same day are added up. Two papers noted with 300 and
  // 200 explain a movement of 500, but not one of 499. With no notes the sum is zero, which
  // explains no real movement.
  const ofDay = recorded.filter((money) => money.bankAccountId === bankAccountId && money.date === txDate);
  // The second way is a loan used at that bank on that day. The incoming amount may be smaller
  // than the loan, as 98,500 of 100,000, but not larger. A loan without a used amount counts as
  // zero and explains nothing.
  return (
    sumMinor(ofDay.map((money) => money.amountMinor)) === BigInt(amountMinor) ||
    products.some(
      (product) =>
        product.bankId === bankId &&
        product.usedDate === txDate &&
        amountMinor > 0 &&
        (product.usedAmountMinor ?? 0n) >= amountMinor,
    )
  );
}

/** Several instalments that were noted one by one, and which the bank took at once with their late interest. */
function isNotedAtBank(
  { companyId, bankId, currency, txDate, amountMinor }: UnexplainedMovement,
  recorded: readonly MovedMoney[],
): boolean {
  // The notes may follow the movement by some days, but none from before it is counted.
  const last = addDays(txDate, STATEMENT_MAX_TOLERANCE_DAYS.value);
  const own = recorded.filter(
    (money) =>
      money.companyId === companyId &&
      money.bankId === bankId &&
      money.currency === currency &&
      money.amountMinor < 0n &&
      money.date >= txDate &&
      money.date <= last,
  );
  const noted = Number(sumMinor(own.map((money) => money.amountMinor)));
  // Both sides are below zero. With instalments noted at -1,000 and a share of 0.05, say,
  // movements down to -1,050 are covered, and -1,060 isn't. Without notes, zero can't be below an
  // outgoing amount, so the movement stays unexplained.
  return noted * (1 + MOST_LATE_INTEREST.value) <= amountMinor;
}

function paidPaperIssue({
  papers,
  movement: { accountLabel, txDate, amountMinor, currency, companyId },
}: ReturnType<typeof paidPapers>[number]): Issue {
  // A second paper changes the message: the money then seems to come from cheques sold together,
  // and the user has to say which ones.
  const [paper, another] = papers;
  const isIn = amountMinor > 0;
  const money = (minor: number | bigint) => formatMoneyMinor(minor, currency);
  const moved = `${accountLabel}: ${formatDateTR(txDate)} günü ${isIn ? 'gelen' : 'çıkan'} ${money(Math.abs(amountMinor))}`;
  // With several papers neither an amount nor a title is given here, but the issue's sources list
  // them all. The first one is its subject.
  const whose = another
    ? 'kırdırılan çeklerin parası görünüyor. Bakiye bu parayı içeriyor, tahminler ise portföydeki çekleri vadelerinde yine bekliyor. Hangi çekler kırdırıldıysa onları'
    : `${money(paper.amountMinor)} tutarındaki “${chequeTitle(paper)}” için görünüyor. Bakiye bu parayı içeriyor, tahminler ise kaydı hâlâ bekliyor. Kaydı`;
  return issue(
    'ekstre_uygulanmadi',
    'uyari',
    `${moved}, ${whose} bu tarihle ${isIn ? 'tahsil edildi' : 'ödendi'} olarak işleyin; onun değilse hareketi Ekstre ve Mutabakat ekranında “Karşılığı yok” işaretleyin.`,
    { subjectId: paper.id, companyId, sources: papers.map(chequeSource) },
  );
}

/**
 * The movement alone doesn't tell whether the loan was closed, restructured or paid several
 * instalments at once, so the message offers a step for each case.
 */
const repaidEarlyIssue = (
  { loan, movement }: ReturnType<typeof repaidEarly>[number],
  { labeler }: NakitData,
): Issue =>
  issue(
    'ekstre_uygulanmadi',
    'uyari',
    `${movement.accountLabel}: ${formatDateTR(movement.txDate)} günü çıkan ${formatMoneyMinor(-movement.amountMinor, movement.currency)}, “${productLabel(loan, labeler)}” kredisinin bir taksidinden büyük. Bakiye bu parayı içeriyor, tahminler ise kredinin taksitlerini hâlâ bekliyor. Kredi erken kapandıysa ya da yapılandırıldıysa onu Ürün Bazlı Riskler ekranında kapatın, sürüyorsa ödenen taksitleri Günlük Finans ekranında kaydedin; onun değilse hareketi “Karşılığı yok” işaretleyin.`,
    {
      subjectId: loan.id,
      companyId: loan.companyId,
      bankId: loan.bankId,
      sources: [productSource(loan, labeler)],
    },
  );

/** A batch may pay dozens. */
const MOST_NAMED = 5;

/** No movement can be matched with several records. */
function paidTogetherIssue({
  debts,
  movement: { accountLabel, txDate, amountMinor, currency },
}: ReturnType<typeof paidTogether<CountedDebt>>[number]): Issue[] {
  // The issue hangs on the first debt that is still awaited. If the movement paid only uncounted
  // ones, the forecasts miss nothing and no issue is raised.
  const [first] = debts.filter(({ isUncounted }) => !isUncounted);
  if (!first) return [];
  const isIn = amountMinor > 0;
  const money = (minor: number | bigint) => formatMoneyMinor(isIn ? minor : -minor, currency);
  // The list stops after `MOST_NAMED` titles, and `others` gives the number left out: of 7 debts,
  // 5 are named and 2 more are counted.
  const named = debts
    .slice(0, MOST_NAMED)
    .map((debt) => `“${debt.title}” ${money(debt.amountMinor)}`)
    .join(', ');
  // A movement that differs from the exact sum is worded as including a late charge. Debts of -600
  // and -400 with a movement of -1,020 are such a case.
  const isMore = sumMinor(debts.map((debt) => debt.amountMinor)) !== BigInt(amountMinor);
  const others = debts.length > MOST_NAMED ? ` ve ${debts.length - MOST_NAMED} kayıt daha` : '';
  // One tax without a record is enough for the extra step, because it can't be marked as paid
  // before it is in the plan.
  const toRecord = debts.some(({ isUnrecorded }) => isUnrecorded)
    ? ' Planda kaydı olmayan vergiyi önce Vergi Takvimi ekranından ekleyin.'
    : '';
  return [
    issue(
      'ekstre_uygulanmadi',
      'uyari',
      `${accountLabel}: ${formatDateTR(txDate)} günü ${isIn ? 'gelen' : 'çıkan'} ${money(amountMinor)}, ${debts.length} kaydın ${isMore ? 'gecikme zammıyla ' : ''}toplamı: ${named}${others}. Bakiye bu parayı içeriyor, tahminler ise bu kayıtları hâlâ bekliyor. Kayıtları bu tarihle ${isIn ? 'tahsil edildi' : 'ödendi'} olarak işleyin; onların değilse hareketi Ekstre ve Mutabakat ekranında “Karşılığı yok” işaretleyin.${toRecord}`,
      {
        subjectId: first.id,
        companyId: first.companyId,
        sources: debts.flatMap(({ sources }) => sources),
      },
    ),
  ];
}

/** No record can be matched with lira, or with a third currency, that paid it in place of its own. */
function openDebtsPaidInOther(data: NakitData): Issue[] {
  // Only papers that the company itself wrote are added, as debts below zero. Received ones aren't
  // looked for in another currency.
  const papers = data.cheques
    .filter((cheque) => isOpenCheque(cheque) && cheque.direction === 'yazilan')
    .map((cheque) => ({
      ...cheque,
      bankId: null,
      date: payDayOf(cheque.dueDate),
      amountMinor: -cheque.amountMinor,
      what: cheque.isNote ? 'borç senedi' : 'yazılan çek',
      sources: [chequeSource(cheque)],
    }));
  // Debts in lira are left out, so a debt here is always in a foreign currency. Those without a
  // date can't be compared with a rate or a movement.
  const owed = [...openDebtsOf(data), ...papers].flatMap(({ date, ...debt }) =>
    date && debt.currency !== 'TRY' ? [{ ...debt, date, isSettled: false }] : [],
  );
  if (!owed.length) return [];
  // Records already noted as paid in another currency. They join the comparison so that their
  // movement isn't given to an open debt.
  const settled = data.movedMoney.filter(({ paidIn }) => paidIn);
  // The result is looked up by the debt object itself, so the very objects of `owed` have to be
  // passed in, as the spread does, and not copies.
  const found = otherMoneyOf(
    [...settled.map((money) => ({ ...money, isSettled: true })), ...owed],
    // What the company sold for the currency paid nothing yet.
    movesFor(data, owed).unexplained.filter(({ text }) => !isExchange(text)),
    data.rateTable,
    data.asOf,
  );
  return owed.flatMap((debt) => {
    const { what, sources } = debt;
    const movement = found.get(debt);
    // The balance is checked after the movement was assigned. One that no balance includes yet
    // still belongs to its debt, but causes no double counting and is passed over.
    const isInBalance = data.balances.some(
      (row) => movement && row.bankAccountId === movement.bankAccountId && row.balanceDate >= movement.txDate,
    );
    if (!movement || !isInBalance) return [];
    const isIn = movement.amountMinor > 0;
    // The two amounts are in different currencies, so each is formatted with its own. Both take
    // the movement's direction and print as positive.
    const [moved, amount] = [BigInt(movement.amountMinor), debt.amountMinor].map((minor) =>
      bigIntToMinor(isIn ? minor : -minor),
    );
    // The subject is the movement and not the debt, unlike in the other issues worded here; the
    // debt appears through its sources.
    return issue(
      'ekstre_uygulanmadi',
      'uyari',
      `${movement.accountLabel}: ${formatDateTR(movement.txDate)} günü ${isIn ? 'gelen' : 'çıkan'} ${formatMoneyMinor(moved ?? 0, movement.currency)}, ${formatMoneyMinor(amount ?? 0, debt.currency)} tutarındaki ${what} görünüyor. ${isIn ? 'Bakiyenin içerdiği bu tahsilat tahminlerde hâlâ bekliyor; tahsil edildiğini' : 'Bakiyeden düşen bu ödeme tahminlerde hâlâ bekliyor; ödemesini'} kaydedin.`,
      { subjectId: movement.id, companyId: movement.companyId, sources: [...sources] },
    );
  });
}
