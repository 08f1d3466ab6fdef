// The lines of an indirect cash flow, each from the changes between two balance sheets or from what was booked.
import { DEPRECIATION_OBSTACLE } from '#shared/analiz/snapshot/extended-snapshot.ts';
import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import { tekduzenAccount } from '#shared/analiz/tablolar/chart/accounts.ts';
import { isAssetSection, sectionForClass } from '#shared/analiz/tablolar/chart/sections.ts';
import { groupChangeItemCode } from '#shared/analiz/tablolar/item-codes.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { tabloRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { isUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { type Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { estimated, type Figure, missing, partial } from '#shared/money/figure.ts';
import { src } from '#shared/money/source-ref.ts';
import { foldChars } from '#shared/text/folding.ts';
import type { BookedAmount } from './cash-flow.ts';
import type { PeriodDepreciation } from './depreciation.ts';

const DERIVED_NOTE = 'Açılış ve dönem sonu bilançosu arasındaki değişimden türetildi.';
const DEPRECIATION_NOTE = `Dönem amortismanı bulunamadı: ${DEPRECIATION_OBSTACLE}.`;
const DEPRECIATION = 'dönem amortismanı';

/**
 * The codes serve as exact keys into the change map in derivedItem, so a group must be spelled as
 * the balance sheet spells it. One that is not found counts as unchanged.
 */
export interface ItemSpec {
  label: string;
  groups: readonly string[];
}

export interface AccountsSpec {
  label: string;
  accounts: readonly string[];
  /** Folded names of accounts that hold something else. */
  except?: RegExp;
  /** Folded names of the accounts that are meant. */
  only?: RegExp;
  /**
   * Gets the code and the name as booked, not folded. Only an outright false leaves the account
   * out.
   */
  holds?: (account: Pick<ParsedMizanLine, 'accountCode' | 'accountName'>) => boolean;
}

export interface Item {
  label: string;
  figure: Figure;
}

/**
 * Adds up the accounts behind the groups, not the group totals, so that single accounts can be
 * asked for. Each account is tested once against the whole list, so overlapping codes in one call
 * don't count it twice.
 */
export const balanceOf = (
  { sections }: BalanceSheet,
  accounts: readonly string[],
  { except, only, holds }: Omit<AccountsSpec, 'label' | 'accounts'> = {},
) =>
  sumOf(
    sections.flatMap(({ groups }) => groups.flatMap(({ sources }) => sources)),
    ({ lineRef: { accountCode, accountName }, amount }) => {
      if (!isUnder(accountCode, accounts) || holds?.({ accountCode, accountName }) === false) return ZERO;
      const name = foldChars(accountName);
      // An excluded name is left out even where it also fits the wanted ones. A pattern that was
      // not given excludes nothing.
      return except?.test(name) || only?.test(name) === false ? ZERO : amount;
    },
  );

/** By how much each group grew, those that only one of the two sheets has included. */
export function groupChanges(sheet: BalanceSheet, opening: BalanceSheet): Map<string, Decimal> {
  const changes = new Map<string, Decimal>();
  const add = ({ sections }: BalanceSheet, amountOf: (amount: Decimal) => Decimal) => {
    for (const { groupCode, amount } of sections.flatMap(({ groups }) => groups))
      changes.set(groupCode, (changes.get(groupCode) ?? ZERO).plus(amountOf(amount)));
  };
  add(sheet, (amount) => amount);
  // The opening goes in with its sign turned: a group at 120 now and 100 before ends at 20, and
  // one that stood only in the opening with 100 ends at -100.
  add(opening, (amount) => ZERO.minus(amount));
  return changes;
}

/** More assets cost cash, more debts and equity bring it. */
function cashEffect(groupCode: string, change: Decimal): Decimal {
  // The first digit of a group code is its class. Receivables in 12 that grew by 50 give -50,
  // supplier debts in 32 that grew by 50 give 50. A class without a section keeps its sign, as a
  // debt does.
  const section = sectionForClass(groupCode.charAt(0));
  return section && isAssetSection(section) ? ZERO.minus(change) : change;
}

export function derivedItem({ label, groups }: ItemSpec, changes: ReadonlyMap<string, Decimal>): Item {
  const known = groups.map((code) => ({ code, change: changes.get(code) ?? ZERO }));
  const value = toMoney(sumOf(known, ({ code, change }) => cashEffect(code, change)));
  // Sources show the plain change of the balance, not its effect on cash, so for asset groups
  // their sign is opposite to that in the value. Unchanged groups are listed too.
  const sources = known.map(({ code, change }) =>
    tabloRef(groupChangeItemCode(code), `${code} grubu (açılışa göre fark)`, change),
  );
  return { label, figure: estimated(value, sources, `${label}: ${DERIVED_NOTE}`, 'para') };
}

export const depreciationItem = (depreciation: PeriodDepreciation | null): Item => {
  const label = 'Dönem amortismanı';
  // Without a known depreciation the figure is missing, not zero: a zero would claim that nothing
  // was written off.
  const figure = depreciation
    ? estimated(depreciation.value, depreciation.sources, `${label}: ${DERIVED_NOTE}`, 'para')
    : missing(DEPRECIATION_NOTE, [], [DEPRECIATION], 'para');
  return { label, figure };
};

/** An amount of the result or the equity that moved no cash where it stands. */
export function bookedItem(label: string, why: string, ...amounts: readonly BookedAmount[]): Item[] {
  const value = toMoney(sumOf(amounts, (amount) => amount.value));
  const sources = amounts.flatMap((amount) => amount.sources);
  // A gain of 100 in the result becomes -100 here, a cost of -100 becomes 100. Amounts that cancel
  // each other out give no line at all, and their sources go with them.
  return value.isZero()
    ? []
    : [{ label, figure: estimated(value.negated(), sources, `${label}: ${why}`, 'para') }];
}

/**
 * The amount is added with the sign it comes with, and its sources follow those of the item.
 */
export const withBooked = ({ label, figure }: Item, { value, sources }: BookedAmount): Item =>
  plus({ label, figure: { ...figure, sources: [...figure.sources, ...sources] } }, value);

/** Fixed assets stand net of depreciation: what was bought is their growth and what was written off. */
export function investmentItem(
  { label, figure }: Item,
  depreciation: PeriodDepreciation | null,
  mayBeUnpaid: boolean,
): Item {
  const { value, sources } = figure;
  // A value of zero is still a Decimal object and passes; only an absent one stops here. Without
  // depreciation the net change is shown as it is, marked as partial.
  if (!value || !depreciation) {
    const note = `${label}: ${DEPRECIATION_NOTE} ${DERIVED_NOTE}`;
    return { label, figure: partial(value ?? ZERO, sources, [DEPRECIATION], 'para', note) };
  }
  // The value is already an effect on cash: assets that grew by 70 net stand at -70, and with 30
  // written off, 100 was bought: -70 - 30 = -100.
  const bought = toMoney(value.minus(depreciation.value));
  const unpaid =
    ' Satıcılara henüz ödenmeyen bedeli de içerir; o tutar işletme faaliyetlerinde borç artışıdır.';
  const note = `${figure.note}${mayBeUnpaid ? unpaid : ''}`;
  return {
    label,
    figure: { ...figure, note, value: bought, sources: [...sources, ...depreciation.sources] },
  };
}

export function accountsItem(
  { label, accounts, ...names }: AccountsSpec,
  sheet: BalanceSheet,
  opening: BalanceSheet,
): Item {
  // Each code is summed on its own, so the codes of one item must not contain each other, or an
  // account would count twice. The same name filters apply to both sheets, and unchanged codes are
  // dropped, which may leave no sources.
  const changes = accounts
    .map((code) => ({
      code,
      change: toMoney(balanceOf(sheet, [code], names).minus(balanceOf(opening, [code], names))),
    }))
    .filter(({ change }) => !change.isZero());
  const value = toMoney(sumOf(changes, ({ code, change }) => cashEffect(code, change)));
  const sources = changes.map(({ code, change }) =>
    src('mizan', code, `${code} ${tekduzenAccount(code)?.name ?? ''} (açılışa göre fark)`, {
      amount: change,
    }),
  );
  return { label, figure: estimated(value, sources, `${label}: ${DERIVED_NOTE}`, 'para') };
}

/** An item whose groups also hold the accounts of another one. */
export function without({ label, figure }: Item, other: Item): Item {
  // What is taken out appears again with its sign turned, so that the sources explain the lower
  // value.
  const taken = other.figure.sources.map(({ amount = ZERO, ...source }) => ({
    ...source,
    amount: amount.negated(),
  }));
  // A missing value stays missing, while a missing one of the other item takes nothing away.
  const value = figure.value && toMoney(figure.value.minus(other.figure.value ?? ZERO));
  return { label, figure: { ...figure, value, sources: [...figure.sources, ...taken] } };
}

/**
 * Sources decide, not the value: changes of -50 and 50 that add up to zero are still shown.
 */
export const ifAny = (item: Item): Item[] => (item.figure.sources.length ? [item] : []);

/**
 * Adds no source for the amount; use withBooked where it has some. A missing value stays missing.
 */
export const plus = ({ label, figure }: Item, amount: Decimal): Item => ({
  label,
  figure: { ...figure, value: figure.value && toMoney(figure.value.plus(amount)) },
});
