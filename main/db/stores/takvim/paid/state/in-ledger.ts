// Taxes and premiums whose payment a company's ledger alone shows: many an office records it nowhere else.
import { NO_DATE } from '#shared/dates/compare-keys.ts';
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { returnKey, taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { LedgerDebit } from '../../../belge/taxes-paid.ts';
import { areRoundedUp, isPaidLate, sharesWithWages } from '../../asked-sums.ts';
import { ledgerAccount } from '../../loaded-statements.ts';
import { type MovedPayment, shownPayment } from '../../moved-taxes.ts';
import type { TaxDeadlineRow } from '../../tax-calendar.ts';
import type { AskedTaxes } from '../asked/asked-taxes.ts';
import { WITHHELD } from '../open/open-taxes.ts';
import { selectionsOf } from '../open/ways/together.ts';
import { paysOwnPremium } from '../payments/deadline-words.ts';
import { dutySums } from './paid-duties.ts';
import { withCosts } from './with-costs.ts';

/** The same as the movement of a bank that nobody has recorded. */
const asMovement = (companyId: string, debit: LedgerDebit, title = debit.text): MovedPayment => ({
  item: shownPayment(
    { id: debit.id, companyId, title, day: debit.on, amountMinor: debit.minor, currency: 'TRY' },
    debit.isPremium ? 'manuel' : 'vergi',
  ),
  from: ledgerAccount(companyId),
  isToOffice: !debit.isPremium,
  byCode: null,
  isNotedAtEnd: debit.isNotedAtEnd,
});

const onlyOne = (taxes: Iterable<string>): string | undefined => {
  const [tax, ...others] = new Set(taxes);
  return others.length ? undefined : tax;
};

const typesOf = (deadlines: readonly TaxDeadlineRow[]): string[] => deadlines.map(({ taxType }) => taxType);

/** Whether so much is what a return asks for on a day, also late or with the duty of the wages. */
function isOfReturn(asked: AskedTaxes, one: TaxDeadlineRow, day: string, minor: number): boolean {
  if (asked.isAskedOn(one, day, minor)) return true;
  const { dueDate } = one;
  const isNear = Math.abs(daysBetween(dueDate, day) ?? Infinity) <= UNPAID_TAX_TOLD_DAYS.value;
  const slip = { ...asked.askedLate(one, day), wagesMinor: asked.wagesDutyOf(one) };
  const on = { dueDate, day, surcharges: asked.law.surcharges };
  const isWithWages = (dueDay?: string) =>
    sharesWithWages([{ ...slip, dueDate: dueDay }], minor, on) !== undefined;
  return isNear && (isPaidLate(slip, minor, on) || isWithWages() || isWithWages(dueDate));
}

const TO_TAX_OFFICE = 'Vergi ödemesi';

/** Of more accounts any sum is sooner or later that of some return. */
const MOST_ACCOUNTS = 5;

/**
 * Wages and rents have accounts of their own, and yet one return: what a day's payments from several accounts make together is
 * one payment, where none of them is a tax by itself.
 */
function together(
  debits: readonly LedgerDebit[],
  deadlines: readonly TaxDeadlineRow[],
  asked: AskedTaxes,
): LedgerDebit[] {
  const withheld = deadlines.filter((one) => returnKey(one) === WITHHELD);
  return [...Map.groupBy(debits, ({ on }) => on)].flatMap(([day, ofDay]) => {
    const isKnown = ({ minor }: LedgerDebit) => deadlines.some((one) => asked.isAskedOn(one, day, minor));
    const parts = ofDay.filter((debit) => !isKnown(debit));
    const accounts = new Set(parts.map(({ accountCode }) => accountCode));
    if (parts.length < 2 || accounts.size < parts.length || parts.length > MOST_ACCOUNTS) return ofDay;
    const selections = selectionsOf(parts)
      .filter(({ length }) => length > 1)
      .toReversed();
    const sumOf = (some: readonly LedgerDebit[]) => some.reduce((sum, { minor }) => sum + minor, 0);
    const isJust = (some: LedgerDebit[]) => withheld.some((one) => asked.isAskedOn(one, day, sumOf(some)));
    const isNear = (some: LedgerDebit[]) => withheld.some((one) => isOfReturn(asked, one, day, sumOf(some)));
    const own = selections.find(isJust) ?? selections.find(isNear);
    const [largest] = own?.toSorted((a, b) => b.minor - a.minor) ?? [];
    if (!own || !largest) return ofDay;
    const text = `${largest.text} (${TAKVIM_VERGI_TURLERI.muhtasar})`;
    return [...ofDay.filter((debit) => !own.includes(debit)), { ...largest, text, minor: sumOf(own) }];
  });
}

/**
 * Whether a tax may have had all that an account has paid: what its returns ask for beside those that are known to be paid holds the
 * other payments as well. An account for all taxes pays more than that as soon as one of them is known.
 */
function hasRoomFor(
  debits: readonly LedgerDebit[],
  taxType: string,
  deadlines: readonly TaxDeadlineRow[],
  asked: AskedTaxes,
  isProven: (debit: LedgerDebit, deadline: TaxDeadlineRow) => boolean,
): boolean {
  const its = deadlines.filter((one) => one.taxType === taxType);
  const [first = NO_DATE] = deadlines.map(({ dueDate }) => dueDate).sort();
  // Before the first return that is recorded nobody knows what was asked for.
  const since = addDays(first, -UNPAID_TAX_TOLD_DAYS.value);
  const others = debits.filter((debit) => debit.on >= since && !its.some((one) => isProven(debit, one)));
  const isOpen = (one: TaxDeadlineRow) => !debits.some((debit) => isProven(debit, one));
  const isOfOther = ({ on }: LedgerDebit, one: TaxDeadlineRow) =>
    one.taxType !== taxType &&
    isOpen(one) &&
    Math.abs(daysBetween(one.dueDate, on) ?? Infinity) <= UNPAID_TAX_TOLD_DAYS.value;
  if (!others.some((debit) => deadlines.some((one) => isOfOther(debit, one)))) return true;
  const last =
    others
      .map(({ on }) => on)
      .sort()
      .at(-1) ?? NO_DATE;
  const open = its.filter(isOpen);
  const roomMinor = open.reduce((sum, one) => {
    const slipMinor = asked.asksOf(one)?.slipMinor ?? 0;
    return sum + slipMinor + asked.law.surcharges.most(one.dueDate, slipMinor, last);
  }, 0);
  return others.reduce((sum, { minor }) => sum + minor, 0) <= roomMinor;
}

/**
 * A tax that was paid in two parts: what no return asks for makes up the sum of one with another payment, whatever that may be
 * by itself.
 */
function paidInParts(
  debits: readonly LedgerDebit[],
  deadlines: readonly TaxDeadlineRow[],
  asked: AskedTaxes,
): ReadonlyMap<LedgerDebit, TaxDeadlineRow> {
  const parts = new Map<LedgerDebit, TaxDeadlineRow>();
  const isNear = ({ on }: LedgerDebit, { dueDate }: TaxDeadlineRow) =>
    Math.abs(daysBetween(dueDate, on) ?? Infinity) <= UNPAID_TAX_TOLD_DAYS.value;
  for (const part of debits) {
    const near = deadlines.filter((one) => isNear(part, one));
    if (near.some((one) => asked.isAskedOn(one, part.on, part.minor))) continue;
    for (const one of near) {
      if (parts.has(part)) break;
      const others = debits.filter(
        (other) =>
          other !== part &&
          other.accountCode === part.accountCode &&
          !parts.has(other) &&
          isNear(other, one) &&
          asked.isAskedOn(one, one.dueDate, part.minor + other.minor),
      );
      const rest =
        others.find(({ description }) => taxesNamedIn(description).has(returnKey(one))) ?? others.at(-1);
      if (rest) parts.set(part, one).set(rest, one);
    }
  }
  return parts;
}

/** What the sums of the ledgers' payments tell of their taxes. */
function provenTaxes(
  debits: readonly LedgerDebit[],
  deadlines: readonly TaxDeadlineRow[],
  asked: AskedTaxes,
) {
  const { surcharges } = asked.law;
  const isJust = (one: TaxDeadlineRow, { on, minor }: LedgerDebit) => asked.isAskedOn(one, on, minor);
  const parts = paidInParts(debits, deadlines, asked);
  const isWithWages = (one: TaxDeadlineRow, { on, minor, description }: LedgerDebit) => {
    const named = taxesNamedIn(description);
    if (named.size && !named.has(returnKey(one))) return false;
    const overMinor = minor - (asked.toPayOf(one) ?? 0);
    const isNear = Math.abs(daysBetween(one.dueDate, on) ?? Infinity) <= UNPAID_TAX_TOLD_DAYS.value;
    return isNear && overMinor > 0 && overMinor <= asked.wagesDutyOf(one);
  };
  const isLateOrRounded = (one: TaxDeadlineRow, { on: day, minor }: LedgerDebit) =>
    isPaidLate(asked.askedLate(one, day), minor, { dueDate: one.dueDate, day, surcharges }) ||
    areRoundedUp([asked.askedOn(one, day)], minor);
  const just = new Map(
    debits.map((debit) => {
      const whole = parts.get(debit);
      return [debit, whole ? [whole] : deadlines.filter((one) => isJust(one, debit))] as const;
    }),
  );
  const withWages = new Map(
    debits.map((debit) => {
      const isKnown = just.get(debit)?.length;
      return [debit, isKnown ? [] : deadlines.filter((one) => isWithWages(one, debit))] as const;
    }),
  );
  const near = (debit: LedgerDebit) => deadlines.filter((one) => isLateOrRounded(one, debit));
  const accounts = Map.groupBy(debits, ({ accountCode }) => accountCode);
  const proves = (some: ReadonlyMap<LedgerDebit, TaxDeadlineRow[]>, debit: LedgerDebit) =>
    some.get(debit) ?? [];
  const isProof = (debit: LedgerDebit, isOf: (deadline: TaxDeadlineRow) => boolean) =>
    [just, withWages].some((some) => proves(some, debit).some(isOf));
  /**
   * A part of another tax may be as much as the wages leave open: each month is paid once, and an account that has paid another
   * tax doesn't pay this one where a second account does.
   */
  const isOfOther = (debit: LedgerDebit, deadline: TaxDeadlineRow) =>
    debits.some(
      (other) =>
        other.minor !== debit.minor &&
        (proves(just, other).includes(deadline) ||
          (other.on < debit.on && proves(withWages, other).includes(deadline))),
    ) ||
    (debits.some(
      (other) =>
        other.accountCode !== debit.accountCode &&
        isProof(other, ({ taxType }) => taxType === deadline.taxType),
    ) &&
      (accounts.get(debit.accountCode) ?? []).some((other) =>
        [...proves(just, other), ...near(other)].some(({ taxType }) => taxType !== deadline.taxType),
      ));
  const taxesOf = new Map(
    debits.map((debit) => [
      debit,
      typesOf([
        ...proves(just, debit),
        ...proves(withWages, debit).filter((deadline) => !isOfOther(debit, deadline)),
      ]),
    ]),
  );
  return {
    /** The one that its sum proves. */
    ofSum: (debit: LedgerDebit) => onlyOne(taxesOf.get(debit) ?? []),
    /** An account for all taxes is named for none, whatever it is called. */
    paysSeveral: new Set(
      [...accounts].flatMap(([code, own]) =>
        new Set(own.flatMap((debit) => typesOf(proves(just, debit)))).size > 1 ? code : [],
      ),
    ),
    /** The one that all sums of its account prove. */
    ofAccount: new Map(
      [...accounts].map(([code, own]) => {
        const taxes = own.flatMap((debit) => taxesOf.get(debit) ?? []);
        const isOfOne = code.length > '360'.length;
        const tax = isOfOne
          ? onlyOne(taxes.length ? taxes : own.flatMap((debit) => typesOf(near(debit))))
          : undefined;
        const isProven = (debit: LedgerDebit, one: TaxDeadlineRow) =>
          [just, withWages].some((some) => proves(some, debit).includes(one));
        return [code, tax && hasRoomFor(own, tax, deadlines, asked, isProven) ? tax : undefined];
      }),
    ),
  };
}

/**
 * What ledgers show as paid for taxes: it left for the tax office, whatever its words. Each account mostly has one tax, and what
 * is owed there as income tax was withheld.
 */
export function taxesInLedger(
  companyId: string,
  debits: readonly LedgerDebit[],
  all: readonly TaxDeadlineRow[],
  asked: AskedTaxes,
): MovedPayment[] {
  // Stamp duties alone pay no tax.
  const single = debits.filter(
    ({ isPremium, on, minor }) => !isPremium && !dutySums(asked, all, on).has(minor),
  );
  const deadlines = single.length ? all.filter((one) => asked.toPayOf(one)) : [];
  const ofTaxes = withCosts(together(single, deadlines, asked), debits, deadlines, asked);
  const proven = provenTaxes(ofTaxes, deadlines, asked);
  return ofTaxes.map((debit) => {
    const { accountCode } = debit;
    const text = proven.paysSeveral.has(accountCode) ? debit.description || TO_TAX_OFFICE : debit.text;
    const ofSum = proven.ofSum(debit);
    const isIncomeTax = accountCode.startsWith('360') && onlyOne(taxesNamedIn(text)) === 'gelirvergisi';
    const tax =
      ofSum ?? proven.ofAccount.get(accountCode) ?? (isIncomeTax ? TAKVIM_VERGI_TURLERI.muhtasar : '');
    const title = `${text} (${tax})`;
    if (!tax) return asMovement(companyId, debit, text);
    return asMovement(companyId, debit, taxesNamedIn(title).size === 1 ? title : (ofSum ?? text));
  });
}

/** A month's premium may be owed on several accounts, as that of unemployment: what pays each of them on one day is one payment. */
export function premiumsInLedger(companyId: string, debits: readonly LedgerDebit[]): MovedPayment[] {
  const premiums = debits.filter(
    ({ isPremium, text }) => isPremium && !paysOwnPremium(normalizeForSearch(text)),
  );
  return [...Map.groupBy(premiums, ({ on }) => on).values()].flatMap((ofDay) => {
    const accounts = [...Map.groupBy(ofDay, ({ accountCode }) => accountCode).values()];
    const [most = []] = accounts.toSorted((a, b) => b.length - a.length);
    return most.flatMap((_, at) => {
      const parts = accounts.flatMap((own) => own[at] ?? []).sort((a, b) => b.minor - a.minor);
      const [largest] = parts;
      const minor = parts.reduce((sum, part) => sum + part.minor, 0);
      return largest ? asMovement(companyId, { ...largest, minor }) : [];
    });
  });
}
