import { daysBetween } from '#shared/dates/iso-date.ts';
import { addMonths, monthOf } from '#shared/dates/months.ts';
import { returnsOf } from '#shared/nakit/daily/came-back.ts';
import { fewestThatAddUp, selectionsBySum } from '#shared/nakit/daily/fewest-that-add-up.ts';
import type { UnexplainedMovement } from '#shared/nakit/daily/paid-in-parts.ts';
import { ROUND_MINOR, STATEMENT_MATCH_TOLERANCE_DAYS } from '#shared/nakit/ekstre/limits.ts';
import { namesIn } from '#shared/nakit/ekstre/matching/named-party.ts';
import { monthsPaidBy } from '#shared/parametre/payment-months.ts';
import {
  isTaxWord,
  namesSurcharge,
  namesTaxOffice,
  taxesPaidBy,
  withNamedTax,
  withoutSurcharge,
} from '#shared/parametre/payment-title.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { isDeferredTax, ofisTaxKey, taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { type CompanyType, MERKEZ_KV_SIRKET_TURLERI } from '#shared/sirket/companies/company-types.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { readOnce } from '../known-until-written.ts';
import { movedByBank, unexplainedMovements } from '../nakit/bank-statement-lines.ts';
import type { CashflowItemRow } from '../nakit/cashflow-items.ts';
import { type CompanyRow, getCompany } from '../sirket/companies.ts';
import type { askedSums } from './asked-sums.ts';
import { paysOwnPremium } from './paid/payments/deadline-words.ts';

const PREMIUM = ofisTaxKey(TAKVIM_VERGI_TURLERI.sgk);
/** From so many days before its last one a premium is paid, and no longer that of the month before. */
export const PREMIUM_DUE_DAYS = 22;
/** What was paid on the last day may be booked after the holidays. */
export const DAYS_BOOKED_LATER = 7;
/** "SGK prim tahsilat masrafı", "Havale masrafı BSMV", what a bank withholds from the interest that it pays */
const OF_BANK =
  /\b(?:masraf|komisyon|bsmv|kkdf)|\b(?:ucret)\p{L}*(?! ?(?:gelir|vergi|stopaj|damga))|^(?!.*\b(?:gec|pismanl|tecil)).*\b(?:faiz|mevduat|vadeli|repo|fon|kupon|temettu)/u;

/** The authority's code for what is withheld of others' income, with its name. */
const WITHHELD_CODE = /(?<!\d)0003(?!\d).{0,5}\bg(?:elir|v)\b/;

/**
 * Banks cut the name of withheld tax off: "0003 GELİR VERGİSİ S." by its code, "GELİR VERGİSİ 10/2026" as nothing else of a
 * single month's or quarter's income is taxed, and any income tax that a company pays, which owes none of its own.
 */
function withWithheldTax(title: string, day: string, payer: CompanyType | undefined): string {
  if (WITHHELD_CODE.test(normalizeForSearch(title))) return `${title} (stopaj)`;
  const [tax, ...others] = taxesPaidBy(title) ?? [];
  if (tax !== 'gelirvergisi' || others.length) return title;
  const last = monthsPaidBy({ title, dueDate: day }).at(-1);
  const isOfMonth = last && last < monthOf(day) && monthOf(day) <= addMonths(last, 2);
  const owesNone = payer !== undefined && MERKEZ_KV_SIRKET_TURLERI.includes(payer);
  return isOfMonth || owesNone ? `${title} (stopaj)` : title;
}

/** "İnternet bankacılığı", "Mobil şube", "Toplu ödeme", "Kamu ödemeleri", "E-Devlet ödeme" */
const BY_WAY_OF =
  /^(?:kamu$|devlet$|internet|mobil|bankaci|cep$|online|elektronik|dijital|toplu|borcu?$|talep|emir)/;

/** Many a client sends his taxes to the office, which pays them. */
const TO_ACCOUNTANT = /\b(?:mali musavir|smmm|ymm|muhasebe)/;

const FEE = String.raw`\b(?:ucret|bedel)\p{L}*\b(?! ?(?:gelir|vergi|stopaj|damga))`;
const OTHER_WORD = String.raw`(?!kdv|vergi|muh(?:tasar|sgk)|stopaj|gecici|damga|s[gs]k|bag|prim|ve\b|ile\b)\p{L}+`;
/**
 * He takes his fee, with its own VAT, from the same transfer: "Vergi SGK muhasebe ücreti", "SMMM Ali Kaya Kasım ücreti + KDV";
 * "ücreti ve KDV ödemesi" pays the tax.
 */
const ACCOUNTANTS_FEE = new RegExp(
  String.raw`\b(?:muhasebe|musavir|smmm|ymm|defter)\p{L}*(?: ${OTHER_WORD}){0,4} ${FEE}(?: ?(?:\+|ve|arti)? ?kdv\b(?! ?(?:ode|beyan))(?: (?:dahil|haric)\p{L}*)?)?`,
  'gu',
);
const ANY_FEE = new RegExp(FEE, 'gu');

/** Also where taxes stand between the accountant and his fee: "Muhasebe KDV ve ücret". */
function withoutAccountantsFee(folded: string): string {
  const rest = folded.replace(ACCOUNTANTS_FEE, ' ');
  return TO_ACCOUNTANT.test(folded) ? rest.replace(ANY_FEE, ' ') : rest;
}

export function namesAccountantsFee(title: string): boolean {
  const folded = normalizeForSearch(title);
  return withoutAccountantsFee(folded) !== folded;
}

/** A movement that no record explains, as the payment that somebody might have recorded of it. */
export interface MovedPayment {
  item: CashflowItemRow;
  /** The account from which it was paid. */
  from: string;
  /** It tells that it went to the tax office, whatever it was for. */
  isToOffice: boolean;
  /** As the payment of the tax whose code alone stands in its text: some banks write one for all that is paid at once. */
  byCode: CashflowItemRow | null;
  /** A ledger may note it on the last day of the month in which it was paid. */
  isNotedAtEnd?: () => boolean;
}

interface Moved extends MovedPayment {
  movement: UnexplainedMovement;
  /** It names a tax or the tax office. */
  isTold: boolean;
  isToAccountant: boolean;
  /** What its bank calls a premium for the staff. */
  isPremium: boolean;
}

/** A payment that nobody has recorded, as somebody might have done. */
export const shownPayment = (
  shown: Pick<CashflowItemRow, 'id' | 'companyId' | 'title' | 'amountMinor' | 'currency'> & { day: string },
  source: CashflowItemRow['source'] = 'manuel',
): CashflowItemRow => {
  const { day, ...item } = shown;
  return {
    ...item,
    kind: 'odeme',
    source,
    counterparty: null,
    dueDate: day,
    probability: 'kesin',
    linkedTable: null,
    linkedId: null,
    settledOn: day,
    version: 1,
    status: 'gerceklesti',
    createdAt: day,
    createdBy: null,
    updatedAt: day,
    updatedBy: null,
    note: null,
  };
};

/**
 * What names a tax pays it as a recorded payment does. What names the tax office alone, a tax beside somebody else, or nothing
 * at all pays only what is just as much (`manuel`).
 */
function asPayment(movement: UnexplainedMovement, payer: CompanyRow | undefined): Moved | null {
  const isSurcharge = namesSurcharge(movement.text) && !taxesPaidBy(movement.text);
  if (!isSurcharge) return paymentOf(movement, payer);
  // Only its sum tells whether the tax itself is in it.
  const whole = paymentOf({ ...movement, text: withoutSurcharge(movement.text) }, payer);
  return whole && !taxesNamedIn(movement.text).has(PREMIUM)
    ? { ...whole, movement, isTold: false, isToAccountant: false }
    : null;
}

function paymentOf(movement: UnexplainedMovement, payer: CompanyRow | undefined): Moved | null {
  const title = withWithheldTax(movement.text, movement.txDate, payer?.companyType);
  const folded = normalizeForSearch(title);
  const besideFee = withoutAccountantsFee(folded);
  const hasFee = besideFee !== folded;
  const taxes = OF_BANK.test(besideFee) ? null : taxesPaidBy(hasFee ? besideFee : title);
  if (!taxes || (hasFee && !taxes.size && !namesTaxOffice(besideFee))) return null;
  const coded = withNamedTax(title);
  const isToOffice = namesTaxOffice(title) || coded !== title;
  const own = namesIn(payer?.name ?? '');
  const namesOther = namesIn(title).some(
    (name) => !isTaxWord(name) && !BY_WAY_OF.test(name) && !own.includes(name),
  );
  const isToAccountant = hasFee || TO_ACCOUNTANT.test(folded);
  if (!isToOffice && !taxes.size && namesOther && !isToAccountant) return null;
  const isPremium = taxes.size === 1 && taxes.has(PREMIUM);
  const { id, companyId, txDate: day, amountMinor, currency } = movement;
  const item = shownPayment(
    { id, companyId, title, day, amountMinor: -amountMinor, currency },
    taxes.size > 0 && !isPremium && (isToOffice || !namesOther) ? 'vergi' : 'manuel',
  );
  return {
    movement,
    from: movement.bankAccountId,
    isToOffice,
    isTold: isToOffice || taxes.size > 0,
    isToAccountant,
    byCode: !taxes.size && coded !== title ? { ...item, title: coded, source: 'vergi' } : null,
    isPremium: isPremium && !paysOwnPremium(folded) && !isDeferredTax(title),
    item,
  };
}

/** What left the accounts for taxes, and didn't come back. */
const sentForTaxes = readOnce((db: Db, { companyIds, from }: { companyIds: string[]; from: string }) => {
  const movements = unexplainedMovements(db, companyIds, from).filter(({ currency }) => currency === 'TRY');
  const sent = movements.flatMap((movement) => {
    const payer = getCompany(db, movement.companyId);
    const moved = movement.amountMinor < 0 ? asPayment(movement, payer) : null;
    return moved
      ? {
          moved,
          companyId: movement.companyId,
          bankAccountId: movement.bankAccountId,
          date: movement.txDate,
          title: moved.item.title,
          amountMinor: BigInt(movement.amountMinor),
          sender: payer?.name,
        }
      : [];
  });
  const keyOf = (account: string, minor: number | bigint) => `${account} ${minor}`;
  const came = new Set(movements.map((one) => keyOf(one.bankAccountId, -one.amountMinor)));
  // What was sent anew is a movement of its own here.
  const cameBack = returnsOf(
    sent.filter((money) => came.has(keyOf(money.bankAccountId, money.amountMinor))),
    movements.filter(({ amountMinor }) => amountMinor > 0),
  );
  return sent
    .flatMap((money) => (cameBack.has(money) ? [] : money.moved))
    .sort((a, b) => a.movement.txDate.localeCompare(b.movement.txDate));
});

/** The movements that went to taxes and premiums by their own words. */
export const movedForTaxes = (db: Db, companyId: string, from: string): UnexplainedMovement[] =>
  sentForTaxes(db, { companyIds: [companyId], from: from.slice(0, 'yyyy'.length) }).flatMap(
    ({ isTold, movement }) => (isTold ? movement : []),
  );

/** What accounts show as paid for the staff's premiums, alone or together with taxes. */
export const premiumsSent = (db: Db, companyIds: readonly string[], from: string): CashflowItemRow[] =>
  sentForTaxes(db, { companyIds: [...companyIds].sort(), from: from.slice(0, 'yyyy'.length) }).flatMap(
    ({ item }) =>
      taxesNamedIn(item.title).has(PREMIUM) &&
      !paysOwnPremium(normalizeForSearch(item.title)) &&
      !isDeferredTax(item.title)
        ? item
        : [],
  );

/** "SGK TAKSİT 1/4 10/2026", "SGK tecil" */
export const isInstalmentOfPremium = ({ title }: CashflowItemRow): boolean =>
  taxesNamedIn(title).has(PREMIUM) && (isDeferredTax(title) || /taksi[td]/.test(normalizeForSearch(title)));

/** What accounts show as instalments of deferred premiums. */
export const premiumInstalments = (db: Db, companyId: string, from: string): CashflowItemRow[] =>
  sentForTaxes(db, { companyIds: [companyId], from: from.slice(0, 'yyyy'.length) }).flatMap(({ item }) =>
    isInstalmentOfPremium(item) ? item : [],
  );

/** The tax office takes a tax, the stamp duty of the wages, that of the return and those of its statements as debts of their own. */
const MOST_DEBTS = 5;

/** Of movements that tell nothing those that are just what returns ask for, alone or together with others of their day. */
function askedFor(
  untold: readonly Moved[],
  { isAsked, isWithWages, isRounded }: ReturnType<typeof askedSums>,
): ReadonlySet<Moved> {
  const found = new Set<Moved>();
  for (const ofDay of Map.groupBy(untold, ({ item }) => `${item.companyId} ${item.dueDate}`).values()) {
    const amounts = ofDay.map((one) => ({ one, amountMinor: BigInt(one.item.amountMinor) }));
    for (const [sum, parts] of selectionsBySum(amounts)) {
      const [first] = parts;
      if (!first || parts.length > MOST_DEBTS) continue;
      const { companyId, dueDate } = first.one.item;
      const asked = [companyId, Number(sum), dueDate] as const;
      // Many a bill is round, but few are just what a slip asks for on its days.
      const isRound = sum % BigInt(ROUND_MINOR.value) === 0n;
      const isPaid =
        (isRound ? parts.length === 1 && isRounded(...asked) : isAsked(...asked)) ||
        (parts.length === 1 && isWithWages(...asked));
      if (isPaid) for (const { one } of parts) found.add(one);
    }
  }
  return found;
}

const daysApart = (one: string, other: string) => Math.abs(daysBetween(one, other) ?? Infinity);

/**
 * What movements that no record explains may have paid of taxes. Recorded payments have theirs among them, though nobody has
 * matched the two: of just as much, as their sum, or as the same slip with its stamp duties.
 */
export function taxesMoved(
  db: Db,
  companyIds: readonly string[],
  from: string,
  recorded: readonly CashflowItemRow[],
  readSums: () => ReturnType<typeof askedSums>,
) {
  let sums: ReturnType<typeof readSums> | undefined;
  const sumsAsked = () => (sums ??= readSums());
  let moved = sentForTaxes(db, {
    companyIds: [...companyIds].sort(),
    // Read once for all that ask since a day of the same year.
    from: from.slice(0, 'yyyy'.length),
  });
  const untold = moved.filter(({ isTold }) => !isTold);
  const proven = untold.length ? askedFor(untold, sumsAsked()) : null;
  const toAccountant = untold.filter((one) => one.isToAccountant && !proven?.has(one));
  moved = moved.filter((one) => one.isTold || proven?.has(one));
  const matched = movedByBank(db, { companyIds, from });
  const told = new Map(
    recorded.flatMap(({ id }) => {
      const movement = matched.get(id);
      return movement ? [[id, movement.date] as const] : [];
    }),
  );
  const tell = ({ id }: CashflowItemRow, movements: readonly MovedPayment[]) =>
    told.set(
      id,
      movements
        .map(({ item }) => item.dueDate)
        .sort()
        .at(-1) ?? '',
    );
  const take = (some: readonly MovedPayment[]) => {
    const ids = new Set(some.map(({ item }) => item.id));
    moved = moved.filter(({ item }) => !ids.has(item.id));
  };
  const near = (payment: CashflowItemRow) => {
    const gapOf = ({ item }: MovedPayment) =>
      Math.min(...[payment.settledOn, payment.dueDate].map((day) => daysApart(day ?? '', item.dueDate)));
    return moved
      .filter(
        (one) =>
          one.item.companyId === payment.companyId && gapOf(one) <= STATEMENT_MATCH_TOLERANCE_DAYS.value,
      )
      .sort((a, b) => gapOf(a) - gapOf(b));
  };
  for (const payment of recorded.filter(({ id }) => !told.has(id))) {
    const own = near(payment).find(({ item }) => item.amountMinor === payment.amountMinor);
    if (!own) continue;
    take([own]);
    tell(payment, [own]);
  }
  const withSum = <One extends { amountMinor: number }>(some: readonly One[], sumMinor: number) =>
    fewestThatAddUp(
      some.map((one) => ({ one, amountMinor: BigInt(one.amountMinor) })),
      BigInt(sumMinor),
    ).map(({ one }) => one);
  for (const payment of recorded.filter(({ id }) => !told.has(id))) {
    const parts = withSum(
      near(payment).map((one) => ({ ...one, amountMinor: one.item.amountMinor })),
      payment.amountMinor,
    );
    take(parts);
    if (parts.length) tell(payment, parts);
  }
  for (const one of moved) {
    const parts = withSum(
      recorded.filter((payment) => !told.has(payment.id) && near(payment).includes(one)),
      one.item.amountMinor,
    );
    if (!parts.length) continue;
    take([one]);
    for (const payment of parts) tell(payment, [one]);
  }
  for (const payment of recorded.filter(({ id }) => !told.has(id))) {
    const own = near(payment).find(({ item }) =>
      sumsAsked().areOneSlips(payment.companyId, [payment.amountMinor, item.amountMinor], item.dueDate),
    );
    if (!own) continue;
    take([own]);
    tell(payment, [own]);
  }
  const payments: readonly Moved[] = moved;
  return {
    payments: payments as readonly MovedPayment[],
    /** What an accountant got beside his fee, which is round or the same each month: taxes may be in it. */
    perhaps: toAccountant.flatMap(({ item }) => {
      const isFee = toAccountant.some(
        (other) => other.item.id !== item.id && other.item.amountMinor === item.amountMinor,
      );
      return isFee || item.amountMinor % ROUND_MINOR.value === 0 ? [] : item;
    }),
    /** All that he got without a word of what for. */
    toAccountant: toAccountant as readonly MovedPayment[],
    /** The recorded payments whose movement is known, each with its day. */
    told: told as ReadonlyMap<string, string>,
    /** What premiums come to, no return tells: whatever the bank has paid for them is theirs. */
    premiums: payments.filter((one) => one.isPremium),
  };
}

export const NOTHING_MOVED: ReturnType<typeof taxesMoved> = {
  payments: [],
  perhaps: [],
  toAccountant: [],
  told: new Map(),
  premiums: [],
};
