// What a company's balance sheets tell of its cash: how their accounts have changed, and what of that moved no money.
import { CURRENT_ACCOUNTS, type Lender } from '#shared/analiz/accounts/current-accounts.ts';
import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import { buildBalanceSheet } from '#shared/analiz/tablolar/balance/build.ts';
import { isUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import type { CashflowInput } from './build.ts';
import type { BookedAmount } from './cash-flow.ts';
import { cashlessMover } from './cashless.ts';
import { creditTrades } from './credit-trades.ts';
import { lenderFinder } from './current-accounts.ts';
import { REVALUATION_FUND, releasedFund, wasRestated } from './depreciation.ts';
import { dividendsOwed } from './dividends.ts';
import { earlierTaxOf } from './earlier-tax.ts';
import { grantFundOf } from './grant-fund.ts';
import {
  type AccountsSpec,
  accountsItem,
  balanceOf,
  derivedItem,
  groupChanges,
  type ItemSpec,
  plus,
  withBooked,
} from './items.ts';
import { leasedAssets } from './leases.ts';
import { lateDepreciation, openedHigher } from './opened-otherwise.ts';
import { exchangeOn, outsideBusiness } from './outside-business.ts';
import { renewalFundOf } from './renewal-fund.ts';

export const TAXES: ItemSpec = {
  label: 'Ödenecek vergi ve karşılıklardaki değişim',
  groups: ['36', '37', '47'],
};

const STOCKS: ItemSpec = { label: 'Stoklardaki ve inşaat maliyetlerindeki değişim', groups: ['15', '17'] };

export const OPERATING: readonly ItemSpec[] = [
  { label: 'Ticari alacaklardaki değişim', groups: ['12', '22'] },
  STOCKS,
  { label: 'Ticari borçlardaki değişim', groups: ['32', '42'] },
  { label: 'Alınan avanslardaki ve hakedişlerdeki değişim', groups: ['34', '35', '44'] },
];

export const SECURITIES: ItemSpec = {
  label: 'Menkul kıymet ve mali duran varlık hareketleri',
  groups: ['11', '24'],
};

export const FIXED_ASSETS: ItemSpec = { label: 'Duran varlık yatırımları (net)', groups: ['25', '26', '27'] };

export const DEBTS: ItemSpec = { label: 'Mali borçlardaki değişim', groups: ['30', '40'] };

/**
 * What partners lend their company and take out of it is financing, as in the direct method (TMS 7 md. 17). Money borrowed
 * within a group is financing, money lent there an investment (TMS 7 md. 16 and 17).
 */
const LENDERS: Readonly<Record<Lender, string>> = {
  partners: 'Ortaklara borçlar ve ortaklardan alacaklardaki değişim',
  borrowed: 'İştiraklere, bağlı ortaklıklara ve grup şirketlerine borçlardaki değişim',
  lent: 'İştiraklerden, bağlı ortaklıklardan ve grup şirketlerinden alacaklardaki değişim',
};

/** The shares that a company gets for another's revalued assets (MSUGT, 523). */
const FREE_SHARES_FUND = '523';

export const CASH_GROUP = '10';

const NAMED_GROUPS = [
  CASH_GROUP,
  ...[...OPERATING, TAXES, SECURITIES, FIXED_ASSETS, DEBTS].flatMap(({ groups }) => groups),
];

/** How the balance sheet's accounts have changed, without what moved no money. */
function changesOf({ lines, openingLines, sheet, cashlessMoves, groupAccounts }: CashflowInput) {
  const opening = buildBalanceSheet(openingLines);
  const changes = groupChanges(sheet, opening);
  const cashless = cashlessMover(lines, openingLines, cashlessMoves);
  const derive = (spec: ItemSpec, holds = (code: string) => isUnder(code, spec.groups)) =>
    withBooked(
      derivedItem(spec, changes),
      cashless(({ accountCode }) => holds(accountCode)),
    );
  const ofAccounts = (spec: AccountsSpec) => accountsItem(spec, sheet, opening);
  // Also of groups that stand empty on both days, as the VAT that came with a merged company and was netted since.
  const isEquity = (code: string) => code.startsWith('5');
  const isOther = (code: string) => !isUnder(code, NAMED_GROUPS) && !isEquity(code);
  const equityGroups = [...changes.keys()].filter(isEquity);
  const otherGroups = [...changes.keys()].filter(isOther);

  const lenderOf = lenderFinder([lines, openingLines], groupAccounts);
  const ofLender = (lender: Lender) =>
    withBooked(
      ofAccounts({
        label: LENDERS[lender],
        accounts: CURRENT_ACCOUNTS[lender],
        holds: (account) => lenderOf(account) === lender,
      }),
      cashless((account) => lenderOf(account) === lender),
    );
  return {
    opening,
    changes,
    cashless,
    lenderOf,
    derive,
    ofAccounts,
    ofLender,
    equity: derive(
      { label: 'Sermaye, kâr payı ve diğer özkaynak hareketleri', groups: equityGroups },
      isEquity,
    ),
    others: derive({ label: 'Diğer varlık ve borçlardaki değişim', groups: otherGroups }, isOther),
  };
}

/** With what stands in the result or among the changes, but belongs to another activity or brought no money. */
export function foundIn(input: CashflowInput, profit: Decimal) {
  const found = changesOf(input);
  const { lines, openingLines, sheet, vatRate, revaluedLoans, revaluedCash, cashlessMoves } = input;
  const { opening, changes, cashless, lenderOf, equity } = found;
  const outside = outsideBusiness(
    lines,
    vatRate,
    lenderOf,
    revaluedLoans,
    revaluedCash,
    openingLines,
    cashlessMoves,
    input.soldAssets,
  );
  const [exchangeInStocks, exchangeInAssets] = [STOCKS.groups, FIXED_ASSETS.groups].map((groups) =>
    exchangeOn(groups, lines, openingLines, revaluedLoans),
  ) as [BookedAmount, BookedAmount];
  // What came with a merged company, or as capital, was bought of nobody.
  const traded = lines.filter((line) => !cashless((moved) => moved === line).sources.length);
  const onCredit = creditTrades(
    { lines: traded, openingLines, gains: () => outside },
    {
      lines: openingLines,
      openingLines: [],
      gains: () => outsideBusiness(openingLines, vatRate, lenderOf),
    },
    vatRate,
    lenderOf,
    input.unpaidAssets,
  );
  const dividends = dividendsOwed(lines, openingLines, lenderOf, cashlessMoves);
  const earlierTax = earlierTaxOf(lines, openingLines);
  const renewalFund = renewalFundOf(lines, openingLines);
  const leased = leasedAssets(lines, openingLines);
  const raised = (fund: string) => raisedBy(fund, sheet, opening);
  const ofOwners = (equity.figure.value ?? ZERO).minus(profit).plus(earlierTax.value);
  const revaluation = raised(REVALUATION_FUND).minus(releasedFund(lines, openingLines, ofOwners));
  const freeShares = raised(FREE_SHARES_FUND);
  const raisedWithoutMoney = revaluation.plus(freeShares).plus(renewalFund.put.value);
  const granted = grantFundOf(lines, openingLines, ofOwners.minus(raisedWithoutMoney));
  const isRestated = restatedIn(sheet, opening);
  const ofEquity = [profit, raisedWithoutMoney, granted.value];
  // What the period earned and what only raised the books stand in equity too, but are no payments of the owners.
  const paidByOwners = plus(
    equity,
    earlierTax.value.plus(renewalFund.used.value).minus(sumOf(ofEquity, (amount) => amount)),
  );
  const carriedHigher = openedHigher(lines, changes, {
    netProfit: profit,
    ofOwners: isRestated ? ZERO : (paidByOwners.figure.value ?? ZERO),
  });
  const lateDepreciated = lateDepreciation(lines, openingLines, carriedHigher);
  return {
    ...found,
    outside,
    exchangeInStocks,
    exchangeInAssets,
    onCredit,
    dividends,
    earlierTax,
    renewalFund,
    leased,
    revaluation,
    freeShares,
    granted,
    isRestated,
    paidByOwners,
    carriedHigher,
    lateDepreciated,
  };
}

export type Found = ReturnType<typeof foundIn>;

/** What raised assets and equity without any payment. The fund shrinks when it is turned into capital. */
const raisedBy = (fund: string, sheet: BalanceSheet, opening: BalanceSheet): Decimal =>
  Decimal.max(ZERO, balanceOf(sheet, [fund]).minus(balanceOf(opening, [fund])));

const restatedIn = (sheet: BalanceSheet, opening: BalanceSheet): boolean =>
  wasRestated(
    (accounts) => balanceOf(sheet, accounts),
    (accounts) => balanceOf(opening, accounts),
  );
