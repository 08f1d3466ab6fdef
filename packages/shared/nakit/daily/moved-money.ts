// What came and went after an account's balance was taken: the balance doesn't know of it yet.
import type { Labeler } from '../../banka/kredi/labeler.ts';
import type { BankFinder } from '../../banka/liste/bank-names.ts';
import { compareKeys } from '../../dates/compare-keys.ts';
import { payDayOf } from '../../dates/due-day.ts';
import { daysBetween, localDateIso } from '../../dates/iso-date.ts';
import { defined } from '../../money/defined.ts';
import { fromMinor, sumMinor } from '../../money/minor.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { isTaxPayment } from '../../parametre/payment-title.ts';
import { formatDateTR } from '../../text/dates.ts';
import { foldText } from '../../text/folding.ts';
import { partyKey, sameParty } from '../../text/party-key.ts';
import { isDiscountOf } from '../ekstre/discount.ts';
import { isWithLateInterest } from '../ekstre/late-interest.ts';
import {
  CARD_COMMISSION_TAX,
  LEAST_DISCOUNTED_SHARE,
  MIN_TOKEN_LENGTH,
  MOST_CARD_COMMISSION,
  STATEMENT_MAX_TOLERANCE_DAYS,
} from '../ekstre/limits.ts';
import { partyOf } from '../ekstre/matching/paid-beside.ts';
import { chequeMoney, givenOn, NAMES_PAPER, namesOtherCheque, wasOpenCheque } from '../records/cheques.ts';
import type {
  EngineCashflowItem,
  EngineCheque,
  EnginePayment,
  EnginePromise,
} from '../records/engine-records.ts';
import { cashflowSource, chequeSource } from '../records/sources.ts';
import { type CashflowKind, cashflowMoney, isOpenCashflowItem } from '../records/statuses.ts';
import { BALANCE_MAX_AGE_DAYS } from '../thresholds.ts';
import { namerOf } from './debt-names.ts';
import { fewestThatAddUp, selectionsBySum } from './fewest-that-add-up.ts';
import type { LiraMovement } from './paid-in-lira.ts';
import type { UnexplainedMovement } from './paid-in-parts.ts';
import { namesWages } from './wages/wage-names.ts';

export interface MovedMoney {
  companyId: string;
  /** None while only the company is known. */
  bankId: string | null;
  /** Known from a bank statement alone. */
  bankAccountId: string | null;
  /** Accounts whose statements show nothing of it. */
  notOn?: readonly string[];
  currency: string;
  date: string;
  /** On which it was expected, where its record says so. */
  dueDate?: string;
  /** The day on which the instalment was due that it paid: banks take theirs on it. */
  instalmentDue?: string;
  /** The bank product that it paid. */
  productId?: string;
  /** The day on which it was noted, where it is only likely that a movement of another sum before was its money. */
  notedOn?: string;
  /** The day on which the bank took it back: it is missing only where a balance between the two holds it. */
  takenBackOn?: string;
  /** The account from which it did, where a statement shows it. */
  takenBackFrom?: string | undefined;
  /** When it was recorded. */
  writtenAt: string;
  /** Below zero when it went out. */
  amountMinor: bigint;
  /** What a bank that keeps its commission or interest may have left of it, where no movement tells. */
  leastMinor?: bigint;
  /** Settled with cheques or notes, or with a new loan: no account's money moved for it. */
  withPapers: boolean;
  /** The bank that was repaid lent it anew on that day. */
  byNewLoan?: true;
  /** Who paid it, or was paid, where the record says so. */
  counterparty?: string | null;
  /** Of a cheque or note: banks print its number, but only name this party where it pays in another currency. */
  drawer?: string;
  /** What it was for, where its record says so. */
  title?: string;
  /** Older movements that nothing explains: they may be it or a part of it, or other money. */
  perhapsParts?: readonly LiraMovement[];
  /** The currency of the account that moved it, where that isn't the one in which it was owed. */
  paidIn?: string;
  source: SourceRef;
}

/** Many enter the day on which they noted it, as the form offers it: the money may have moved before. */
export const isDayOfNote = ({ date, writtenAt }: Pick<MovedMoney, 'date' | 'writtenAt'>): boolean =>
  localDateIso(new Date(writtenAt)) === date;

/** What a bank statement says of a record's money: it may be another amount, or another day, than was entered. */
export interface BankMovement {
  amountMinor: bigint;
  date: string;
  bankId: string;
  bankAccountId: string;
  /** The record was settled from it, on its day: settled anew, the record has other money. */
  applied: boolean;
  /** Only its kind and size speak for the record. */
  isLikely?: true;
  /** Of a match that no user has chosen. */
  text?: string;
}

const LEAST_SHARE_BY_CARD = 1 - MOST_CARD_COMMISSION.value * (1 + CARD_COMMISSION_TAX.value);

export interface MovedRecords {
  payments: readonly EnginePayment[];
  /** What they paid. */
  productById: ReadonlyMap<string, { productType: string }>;
  /** With the promissory notes. */
  cheques: readonly EngineCheque[];
  cashflowItems: readonly EngineCashflowItem[];
  /** Asked only where a cheque may stand for one. */
  findCancelled: () => readonly EngineCashflowItem[];
  promises: readonly EnginePromise[];
  /** What collected promises took off the items: their money came with the promise. */
  collectedByItem: ReadonlyMap<string, bigint>;
  /** What moved earlier is in every balance. */
  from: string;
  /** By the ids of payments, cheques, notes and items. */
  movedByBank: ReadonlyMap<string, BankMovement>;
  /** What statements show, and no record explains. */
  unexplained: () => readonly UnexplainedMovement[];
  findBank: BankFinder;
  labeler: Labeler;
}

/** Money that a person noted, and the record that it settled. */
interface NotedMoney {
  id: string;
  settles: string;
  date: string | null;
  amountMinor: bigint;
  /** Its bank may have taken interest or costs with it. */
  isPaid?: true;
}

/**
 * The movements of money that was noted by hand: a statement that came before the note was matched with what it settled.
 */
function movementsOfNoted(
  movedByBank: ReadonlyMap<string, BankMovement>,
  noted: readonly NotedMoney[],
): Map<string, BankMovement> {
  const taken = new Set<string>();
  const isTheirs = (one: NotedMoney, { date, amountMinor, applied }: BankMovement) =>
    !applied &&
    (amountMinor === one.amountMinor ||
      (one.isPaid === true && isDiscountOf(Number(one.amountMinor), Number(amountMinor)))) &&
    Math.abs(daysBetween(date, one.date ?? '') ?? Infinity) <= STATEMENT_MAX_TOLERANCE_DAYS.value;
  return new Map(
    noted
      .filter(({ id }) => !movedByBank.has(id))
      .toSorted((a, b) => compareKeys(a.date, b.date))
      .flatMap((one) => {
        const movement = movedByBank.get(one.settles);
        if (!movement || taken.has(one.settles) || !isTheirs(one, movement)) return [];
        taken.add(one.settles);
        return [[one.id, movement] as const];
      }),
  );
}

/** Adds the movements of payments that were entered by hand. */
export const withPaidByHand = (
  movedByBank: ReadonlyMap<string, BankMovement>,
  payments: readonly EnginePayment[],
): Map<string, BankMovement> =>
  new Map([
    ...movedByBank,
    ...movementsOfNoted(
      movedByBank,
      payments.map(({ id, installmentId, productId, paidDate, amountMinor }) => ({
        id,
        settles: installmentId ?? productId,
        date: paidDate,
        amountMinor,
        isPaid: true as const,
      })),
    ),
  ]);

/** The movements of collected promises whose items they explain, where the item has no money of its own. */
function movementsOfPromises({
  movedByBank,
  cashflowItems,
  promises,
  collectedByItem,
}: Pick<MovedRecords, 'movedByBank' | 'cashflowItems' | 'promises' | 'collectedByItem'>) {
  const hasOwnMoney = new Set(
    cashflowItems
      .filter(
        (item) => cashflowMoney(item) === 'moved' && (collectedByItem.get(item.id) ?? 0n) < item.amountMinor,
      )
      .map(({ id }) => id),
  );
  return movementsOfNoted(
    movedByBank,
    promises.flatMap(
      ({ id, stage, paidWithItem, linkedCashflowItemId: settles, collectedDate: date, ...promise }) =>
        stage === 'tahsil_edildi' && !paidWithItem && settles && !hasOwnMoney.has(settles)
          ? { id, settles, date, amountMinor: promise.collectedMinor ?? promise.amountMinor }
          : [],
    ),
  );
}

/** One order pays the month's wages with a leaver's severance. */
const payeeOf = (item: EngineCashflowItem): string | null =>
  namesWages(item.title, item.counterparty) ? 'Personel' : partyOf({ ...item, party: item.counterparty });

/** Items that were settled together with the one with which their movement is matched: it holds their money, too. */
function paidBesideOthers({
  cashflowItems,
  movedByBank,
}: Pick<MovedRecords, 'cashflowItems' | 'movedByBank'>): ReadonlySet<EngineCashflowItem> {
  const settled = cashflowItems.filter((item) => cashflowMoney(item) === 'moved');
  const found = new Set<EngineCashflowItem>();
  for (const item of settled) {
    const { applied, date = null, amountMinor = 0n } = movedByBank.get(item.id) ?? {};
    if (!applied || amountMinor <= item.amountMinor) continue;
    const party = payeeOf(item);
    const together = settled.filter(
      (one) =>
        isOfSameMoney(one, item) &&
        one.kind === item.kind &&
        party !== null &&
        payeeOf(one) === party &&
        !movedByBank.has(one.id) &&
        !found.has(one),
    );
    const own = together.filter(({ settledOn }) => settledOn === date);
    const noted = together.filter(
      (one) =>
        own.includes(one) || (isNotedAfter(one, { ...item, settledOn: date }) && isNear(one.settledOn, date)),
    );
    const exact = fewestThatAddUp(noted, amountMinor - item.amountMinor);
    const isLate =
      !exact.length &&
      date !== null &&
      isTaxPayment(item) &&
      isWithLateInterest([item, ...own], date, amountMinor);
    for (const one of isLate ? own : exact) found.add(one);
  }
  return found;
}

/** Each payment, cashed cheque, settled item and collected promise with the day on which its money moved. */
export function movedMoney({ labeler, findBank, ...records }: MovedRecords): MovedMoney[] {
  const ofCheques = new Set(
    records.cashflowItems.filter(({ linkedTable }) => linkedTable === 'cheques').map(({ id }) => id),
  );
  const withPapers = settledWithPapers(records);
  const beside = paidBesideOthers(records);
  const movedByBank = new Map([...records.movedByBank, ...movementsOfPromises(records)]);
  const moved = (
    {
      id,
      companyId,
      currency,
      updatedAt,
    }: Pick<EnginePayment, 'id' | 'companyId' | 'currency' | 'updatedAt'>,
    enteredDay: string | null,
    isIn: boolean,
    expectedMinor: bigint,
    source: SourceRef,
    {
      bankId = null,
      counterparty = null,
      title,
      dueDate,
      leastShare = 1,
    }: Partial<Pick<MovedMoney, 'bankId' | 'counterparty' | 'title' | 'dueDate'>> & {
      leastShare?: number;
    } = {},
  ): MovedMoney[] => {
    const matched = movedByBank.get(id);
    const byBank = matched?.applied && enteredDay && enteredDay !== matched.date ? undefined : matched;
    const { date, amountMinor: wholeMinor } = byBank ?? { date: enteredDay, amountMinor: expectedMinor };
    if (!date || !wholeMinor) return [];
    const ofPapers = withPapers.get(id) ?? 0n;
    const parts = ofPapers < wholeMinor ? [ofPapers, wholeMinor - ofPapers] : [wholeMinor, 0n];
    return parts.flatMap((amountMinor, index) => {
      if (!amountMinor) return [];
      return {
        companyId,
        currency,
        date,
        writtenAt: updatedAt,
        amountMinor: isIn ? amountMinor : -amountMinor,
        withPapers: ofPapers > 0n && !index,
        ...(!byBank &&
          leastShare < 1 && { leastMinor: BigInt(Math.floor(Number(amountMinor) * leastShare)) }),
        source: { ...source, amount: fromMinor(amountMinor) },
        counterparty,
        ...(title && { title }),
        ...(dueDate && { dueDate }),
        ...(byBank?.isLikely && enteredDay && { notedOn: enteredDay }),
        bankId: byBank?.bankId ?? bankId,
        bankAccountId: byBank?.bankAccountId ?? null,
      };
    });
  };
  return [
    ...records.payments
      .filter(({ status }) => status === 'gecerli')
      .flatMap((payment) =>
        moved(
          payment,
          payment.paidDate,
          false,
          payment.amountMinor,
          src('kayit', payment.id, `Ödeme · ${formatDateTR(payment.paidDate)}`, {
            table: 'payments',
            date: payment.paidDate,
            amount: fromMinor(payment.amountMinor),
          }),
          { bankId: payment.bankId, title: records.productById.get(payment.productId)?.productType },
        ).map((money) => ({
          ...money,
          productId: payment.productId,
          ...(payment.dueDate && { instalmentDue: payment.dueDate }),
        })),
      ),
    ...records.cheques
      .filter(
        (cheque) =>
          (chequeMoney(cheque) === 'moved' && !cheque.collectedByHolder) || wasSold(cheque, movedByBank),
      )
      .flatMap((cheque) =>
        moved(
          cheque,
          cheque.settledOn,
          cheque.direction === 'alinan',
          cheque.amountMinor,
          chequeSource(cheque),
          {
            // A received one names the bank of its drawer.
            bankId: cheque.direction === 'yazilan' ? findBank(cheque.bankName) : null,
            // Banks name a note's drawer; a cheque's number is enough.
            title: cheque.isNote ? `${cheque.chequeNo} ${cheque.counterparty ?? ''}` : cheque.chequeNo,
            dueDate: cheque.dueDate,
            leastShare: (cheque.settledOn ?? '') < cheque.dueDate ? LEAST_DISCOUNTED_SHARE.value : 1,
          },
        ).map((money) => {
          const { text = '', applied } = movedByBank.get(cheque.id) ?? {};
          const isGuess = !applied && namesOtherCheque(text, cheque.chequeNo);
          return {
            ...money,
            ...(cheque.counterparty && { drawer: cheque.counterparty }),
            ...(isGuess && cheque.settledOn && { notedOn: cheque.settledOn }),
          };
        }),
      ),
    ...records.cheques.flatMap(({ takenBack, ...cheque }) =>
      takenBack
        ? moved(cheque, takenBack.cameOn, true, cheque.amountMinor, chequeSource(cheque)).map((money) => ({
            ...money,
            takenBackOn: takenBack.on,
            takenBackFrom: takenBack.fromAccountId,
          }))
        : [],
    ),
    ...records.cashflowItems
      .filter((item) => cashflowMoney(item) === 'moved' && !ofCheques.has(item.id) && !beside.has(item))
      .flatMap((item) => {
        const rest = item.amountMinor - (records.collectedByItem.get(item.id) ?? 0n);
        if (rest <= 0n) return [];
        return moved(item, item.settledOn, item.kind === 'tahsilat', rest, cashflowSource(item, labeler), {
          ...item,
          leastShare: LEAST_SHARE_BY_CARD,
        });
      }),
    ...records.promises
      .filter(
        ({ stage, linkedCashflowItemId, paidWithItem }) =>
          stage === 'tahsil_edildi' && !paidWithItem && !ofCheques.has(linkedCashflowItemId ?? ''),
      )
      .flatMap((promise) =>
        moved(
          promise,
          promise.collectedDate,
          true,
          promise.collectedMinor ?? promise.amountMinor,
          src('kayit', promise.id, `Tahsilat sözü · ${promise.counterparty}`, {
            table: 'collection_promises',
            date: promise.collectedDate ?? promise.promisedDate,
          }),
          {
            counterparty: promise.comparedAs ?? promise.counterparty,
            dueDate: promise.promisedDate,
            leastShare: LEAST_SHARE_BY_CARD,
          },
        ),
      ),
  ];
}

/** An item or a promise whose money is said to have moved. */
interface SettledRecord {
  id: string;
  companyId: string;
  currency: string;
  kind: CashflowKind;
  counterparty: string | null;
  title?: string;
  dueDate: string;
  settledOn: string | null;
  createdAt?: string;
  updatedAt: string;
  amountMinor: bigint;
}

const isNear = (a: string | null, b: string | null): boolean =>
  Math.abs(daysBetween(a ?? '', b ?? '') ?? Infinity) <= BALANCE_MAX_AGE_DAYS.value;

/** Passed on to whom the bank's movement shows as its buyer. */
const wasSold = ({ id, status }: EngineCheque, movedByBank: ReadonlyMap<string, BankMovement>): boolean =>
  status === 'ciro_edildi' && movedByBank.has(id);

/** The supplier took a customer's cheque. */
const isEndorsedFor = (cheque: EngineCheque, item: SettledRecord): boolean =>
  cheque.status === 'ciro_edildi' && item.kind === 'odeme' && isNear(cheque.settledOn, item.settledOn);

/** Whether a paper came from, or went to, whom an item is about. Many write him, or the paper's number, into its title alone. */
function isOfItsParty({ counterparty, chequeNo }: EngineCheque, item: SettledRecord): boolean {
  if (item.counterparty || !item.title) return sameParty(counterparty, item.counterparty);
  const [number, title] = [foldText(chequeNo), foldText(item.title)];
  // "Ocak 2026 kira geliri" has no paper's number.
  const isNumbered =
    number.length >= MIN_TOKEN_LENGTH.value &&
    NAMES_PAPER.test(title) &&
    ` ${title} `.includes(` ${number} `);
  return isNumbered || sameParty(counterparty, item.title);
}

/** The customer's cheque was taken for the collection, or the company's own given for the payment: it is cashed later. */
const isGivenFor = (cheque: EngineCheque, item: SettledRecord): boolean =>
  chequeMoney(cheque) !== 'none' &&
  item.kind === (cheque.direction === 'alinan' ? 'tahsilat' : 'odeme') &&
  isNear(givenOn(cheque), item.settledOn) &&
  isOfItsParty(cheque, item);

/** Days that were both entered as those of the money tell two movements apart. */
const mayBeOneDay = (one: PaidOn, other: PaidOn): boolean =>
  payDayOf(one.settledOn ?? '') === payDayOf(other.settledOn ?? '') ||
  [one, other].some(
    ({ settledOn, updatedAt }) => !settledOn || isDayOfNote({ date: settledOn, writtenAt: updatedAt }),
  );
type PaidOn = Pick<SettledRecord, 'settledOn' | 'updatedAt'>;

/** Whoever notes the second record of one sum weeks later enters the day on which he does. */
const isNotedAfter = ({ settledOn, updatedAt }: PaidOn, other: PaidOn): boolean =>
  settledOn !== null &&
  settledOn > (other.settledOn ?? settledOn) &&
  isDayOfNote({ date: settledOn, writtenAt: updatedAt });

/** The collection that was expected of a customer's note, or the payment planned for an own one: their money moved once. */
const isCashedFor = (cheque: EngineCheque, item: SettledRecord): boolean =>
  chequeMoney(cheque) === 'moved' &&
  item.kind === (cheque.direction === 'alinan' ? 'tahsilat' : 'odeme') &&
  ((isNear(cheque.settledOn, item.settledOn) &&
    mayBeOneDay(cheque, item) &&
    isNear(cheque.dueDate, item.dueDate)) ||
    (cheque.dueDate === item.dueDate && (isNotedAfter(cheque, item) || isNotedAfter(item, cheque)))) &&
  isOfItsParty(cheque, item);

/** A paper that is due is often renewed: on the day on which it counts as paid another one is written, or a customer's passed on for a note. */
function isInPlaceOf(cheque: EngineCheque, paper: EngineCheque): boolean {
  const item = { ...paper, kind: paper.direction === 'alinan' ? ('tahsilat' as const) : ('odeme' as const) };
  return (
    cheque.id !== paper.id &&
    isOfSameMoney(cheque, item) &&
    ((paper.isNote === true && isEndorsedFor(cheque, item) && mayBeOneDay(cheque, item)) ||
      (cheque.issueDate !== null &&
        wasOpenCheque(cheque, paper.settledOn ?? '') &&
        isGivenFor(cheque, item) &&
        mayBeOneDay({ ...cheque, settledOn: cheque.issueDate }, paper)))
  );
}

/** What is said to have been collected or paid since the day, but for taxes. */
export const settledSince = (
  {
    cashflowItems,
    promises,
    collectedByItem,
  }: Pick<MovedRecords, 'cashflowItems' | 'promises' | 'collectedByItem'>,
  from: string,
): SettledRecord[] =>
  [
    ...cashflowItems
      .filter((item) => item.source !== 'vergi' && cashflowMoney(item) === 'moved')
      .map((item) => ({ ...item, amountMinor: item.amountMinor - (collectedByItem.get(item.id) ?? 0n) })),
    ...promises
      .filter(({ stage, paidWithItem }) => stage === 'tahsil_edildi' && !paidWithItem)
      .map((promise) => ({
        ...promise,
        kind: 'tahsilat' as const,
        counterparty: promise.comparedAs ?? promise.counterparty,
        dueDate: promise.promisedDate,
        settledOn: promise.collectedDate,
        amountMinor: promise.collectedMinor ?? promise.amountMinor,
      })),
  ].filter(({ settledOn, amountMinor }) => amountMinor > 0n && (settledOn ?? '') >= from);

const LEAST_SHARE_OF_PAPERS = defined(
  0.5,
  'Verilen, alınan ya da ciro edilen çek borçtan büyük veya küçük olabilir: fazlası avans kalır, eksiği parayla tamamlanır. Yarısından azı başka bir borçtur.',
  '2026-01-01',
);

/** Amounts that differ prove nothing: wages of the week before weren't paid with a cheque that was endorsed since. */
const isEndorsedOnDay = (cheque: EngineCheque, item: SettledRecord): boolean =>
  isEndorsedFor(cheque, item) && payDayOf(cheque.settledOn ?? '') === payDayOf(item.settledOn ?? '');

/** Planned as a whole invoice. What was only written once its money had moved is that money alone. */
const wasPlanned = ({ createdAt, settledOn }: SettledRecord): boolean =>
  !createdAt || localDateIso(new Date(createdAt)) < (settledOn ?? '');

/** Here too only the very firm's cheque of the very day was given for the item, or one of the days before it was noted. */
const isGivenOnDay = (cheque: EngineCheque, item: SettledRecord): boolean =>
  wasPlanned(item) &&
  isGivenFor(cheque, item) &&
  (payDayOf(givenOn(cheque)) === payDayOf(item.settledOn ?? '') ||
    (givenOn(cheque) < (item.settledOn ?? '') &&
      givenOn(cheque) >= item.dueDate &&
      isDayOfNote({ date: item.settledOn ?? '', writtenAt: item.updatedAt }))) &&
  partyKey(cheque.counterparty) === partyKey(item.counterparty);

/**
 * The cheques and items that explain each other to the kuruş: one or several cheques an item, or one cheque several items.
 * Each of them explains only once.
 */
function thoseThatFit<Item extends { amountMinor: bigint }>(
  cheques: readonly EngineCheque[],
  items: readonly Item[],
  goTogether: (cheque: EngineCheque, item: Item) => boolean,
): { cheques: ReadonlySet<EngineCheque>; items: ReadonlySet<Item> } {
  const found = { cheques: new Set<EngineCheque>(), items: new Set<Item>() };
  for (const item of items) {
    const own = cheques.filter((cheque) => !found.cheques.has(cheque) && goTogether(cheque, item));
    for (const cheque of fewestThatAddUp(own, item.amountMinor)) {
      found.cheques.add(cheque);
      found.items.add(item);
    }
  }
  for (const cheque of cheques) {
    if (found.cheques.has(cheque)) continue;
    const open = items.filter((item) => !found.items.has(item) && goTogether(cheque, item));
    for (const item of fewestThatAddUp(open, cheque.amountMinor)) {
      found.cheques.add(cheque);
      found.items.add(item);
    }
  }
  return found;
}

/** The cheque may stand for an item that is still planned, or that was cancelled since. */
const mayStandFor = (cheque: EngineCheque, item: EngineCashflowItem): boolean =>
  isOfSameMoney(cheque, item) &&
  item.kind === (cheque.direction === 'alinan' ? 'tahsilat' : 'odeme') &&
  (isOpenCashflowItem(item) || localDateIso(new Date(item.updatedAt)) >= givenOn(cheque)) &&
  sameParty(cheque.counterparty, item.counterparty);

/** What a firm gives, or is given, on one day, as one paper: the rest of an invoice is paid in money. */
const givenTogether = (cheques: readonly EngineCheque[]): EngineCheque[] =>
  [
    ...Map.groupBy(
      cheques.filter((cheque) => chequeMoney(cheque) !== 'none'),
      ({ companyId, currency, direction, counterparty, ...cheque }) =>
        [companyId, currency, direction, givenOn(cheque), partyKey(counterparty)].join(':'),
    ).values(),
  ].flatMap(([first, ...others]) =>
    first
      ? { ...first, amountMinor: sumMinor([first, ...others].map(({ amountMinor }) => amountMinor)) }
      : [],
  );

/** What a cheque or note paid that no item's amount explains: most of it, or most of a larger item. */
function paidNearly(
  cheques: readonly EngineCheque[],
  items: readonly SettledRecord[],
  isFor: typeof isGivenFor,
): ReadonlyMap<string, bigint> {
  const paid = new Map<string, bigint>();
  const isMost = (part: bigint, whole: bigint) => Number(part) >= Number(whole) * LEAST_SHARE_OF_PAPERS.value;
  for (const cheque of cheques.toSorted((a, b) => Number(b.amountMinor - a.amountMinor))) {
    const open = items.filter(
      (item) => !paid.has(item.id) && isOfSameMoney(cheque, item) && isFor(cheque, item),
    );
    const ofParties = Map.groupBy(open, ({ id, counterparty }) => counterparty ?? id);
    const [most] = [...ofParties.values()]
      .flatMap((own) => [...selectionsBySum(own)])
      .filter(([sum]) => sum <= cheque.amountMinor && isMost(sum, cheque.amountMinor))
      .sort(([a], [b]) => Number(b - a));
    for (const item of most?.[1] ?? []) paid.set(item.id, item.amountMinor);
    const larger = open.find(
      ({ amountMinor }) => amountMinor > cheque.amountMinor && isMost(cheque.amountMinor, amountMinor),
    );
    if (!most && larger) paid.set(larger.id, cheque.amountMinor);
  }
  return paid;
}

/** The papers that make up an item to the kuruş with what its party sent, or was sent, in those days. */
function besideTransfer(
  papers: readonly EngineCheque[],
  item: SettledRecord,
  movements: readonly UnexplainedMovement[],
): readonly EngineCheque[] {
  const isNamed = namerOf({ bankId: null, counterparty: item.counterparty, title: '' });
  const sent = new Set(
    movements
      .filter(
        (movement) =>
          movement.companyId === item.companyId &&
          movement.currency === item.currency &&
          movement.amountMinor > 0 === (item.kind === 'tahsilat') &&
          isNear(movement.txDate, item.settledOn) &&
          isNamed(movement, true),
      )
      .map(({ amountMinor }) => BigInt(Math.abs(amountMinor))),
  );
  if (!sent.size) return [];
  return [...selectionsBySum(papers)].find(([sum]) => sent.has(item.amountMinor - sum))?.[1] ?? [];
}

type OfMoney = Pick<SettledRecord, 'companyId' | 'currency'>;
const isOfSameMoney = (one: OfMoney, other: OfMoney): boolean =>
  one.companyId === other.companyId && one.currency === other.currency;

/**
 * How much of the settled items and promises was paid with cheques and notes: with those of their days that they add up to, or
 * that add up to one of these; and the papers whose own money a bank's movement brought to the item that stood for them.
 */
function settledWithPapers({
  cheques: all,
  from,
  movedByBank,
  findCancelled,
  unexplained: movements,
  ...records
}: Omit<MovedRecords, 'payments' | 'productById' | 'findBank' | 'labeler'>): ReadonlyMap<string, bigint> {
  const settled = new Map<string, bigint>();
  const settle = ({ id, amountMinor }: { id: string; amountMinor: bigint }) => settled.set(id, amountMinor);
  const cheques = all.filter((cheque) => !wasSold(cheque, movedByBank));
  const [items = [], ofBank = []] = [false, true].map((isOfBank) =>
    settledSince(records, from).filter(({ id }) => movedByBank.has(id) === isOfBank),
  );
  const together = (isFor: typeof isGivenFor) => (cheque: EngineCheque, item: SettledRecord) =>
    isOfSameMoney(cheque, item) && isFor(cheque, item);
  /** Those that no amount explains: as endorsed, and as given. */
  const [endorsed, given] = [new Set(cheques), new Set(cheques)];
  for (const isFor of [isEndorsedFor, isGivenFor, isCashedFor]) {
    const unexplained = isFor === isEndorsedFor ? endorsed : given;
    const left = items.filter(({ id }) => !settled.has(id));
    const found = thoseThatFit(cheques, left, together(isFor));
    for (const cheque of found.cheques) unexplained.delete(cheque);
    for (const item of found.items) settle(item);
  }
  const renewed = thoseThatFit(
    cheques.filter((cheque) => endorsed.has(cheque) && given.has(cheque)),
    cheques.filter(
      ({ id, settledOn, ...paper }) =>
        chequeMoney(paper) === 'moved' && (settledOn ?? '') >= from && !movedByBank.has(id),
    ),
    isInPlaceOf,
  );
  for (const cheque of renewed.cheques) for (const left of [endorsed, given]) left.delete(cheque);
  for (const paper of renewed.items) settle(paper);
  for (const [isFor, left] of [
    [isEndorsedFor, endorsed],
    [isGivenFor, given],
  ] as const)
    for (const item of items) {
      const own = settled.has(item.id) ? [] : [...left].filter((cheque) => together(isFor)(cheque, item));
      const papers = own.length ? besideTransfer(own, item, movements()) : [];
      for (const cheque of papers) left.delete(cheque);
      if (papers.length)
        settle({ id: item.id, amountMinor: sumMinor(papers.map(({ amountMinor }) => amountMinor)) });
    }
  const open = items.filter(({ id }) => !settled.has(id));
  const doubtful = [...given].filter((cheque) => open.some((item) => together(isGivenOnDay)(cheque, item)));
  const others = doubtful.length
    ? [...records.cashflowItems.filter(isOpenCashflowItem), ...findCancelled()]
    : [];
  for (const cheque of thoseThatFit(doubtful, others, mayStandFor).cheques) given.delete(cheque);
  for (const paid of [
    paidNearly([...endorsed], open, isEndorsedOnDay),
    paidNearly(givenTogether([...given]), open, isGivenOnDay),
  ])
    for (const [id, amountMinor] of paid) settle({ id, amountMinor });
  const unseen = cheques.filter(({ id }) => !movedByBank.has(id));
  const isLate = (cheque: EngineCheque) =>
    (cheque.settledOn ?? '') >= from &&
    isDayOfNote({ date: cheque.settledOn ?? '', writtenAt: cheque.updatedAt });
  // What was collected or paid long ago is in every balance; its note may only be marked now.
  const longAgo = unseen.some(isLate)
    ? settledSince(records, '').filter(({ settledOn }) => (settledOn ?? '') < from)
    : [];
  for (const item of [...ofBank, ...longAgo]) {
    const own = unseen.filter((cheque) => !settled.has(cheque.id) && together(isCashedFor)(cheque, item));
    for (const cheque of fewestThatAddUp(own, item.amountMinor)) settle(cheque);
  }
  return settled;
}
