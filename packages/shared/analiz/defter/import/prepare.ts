/*
 * Turns the sheets of an imported list into sheets whose columns can be told, by sending them
 * through long chains of steps that each take a sheet and give one back. The way in leads through
 * a reading by sums to one by names, and from there to where sheets are dated, read and joined.
 * What comes out is also evidence: it settles what is said of the columns of the earlier sheets,
 * which then go the same way again. Nothing is kept between calls. A sheet that comes back as the
 * very same object counts as unchanged, and whole passes are spared on that sign. Order matters in
 * the chains, for each step works on what the ones before it left.
 */
import { HUNDRED, ZERO } from '../../../money/decimal.ts';
import { bestSheetLayout, isOfMonth, type SheetPart, withJoinedSheet } from '../../../sheets/best-sheet.ts';
import { withJoinedNumbers } from '../../../sheets/joined-numbers.ts';
import { readDate, readNumber } from '../../../sheets/list-cells.ts';
import { isTotalLabel, TOLERATED_MINOR } from '../../../sheets/list-total.ts';
import { withRateSums } from '../../../sheets/rate-columns.ts';
import { cellText, type Row, type SheetData, widthOf } from '../../../sheets/sheet.ts';
import { withStatementSides } from './accounts/bank-statement.ts';
import { withPurchasesOfCard } from './accounts/card-words.ts';
import {
  withAccountSides,
  withAccountsSummed,
  withCashSides,
  withPaidFromTill,
} from './accounts/cash-account.ts';
import { withDutyTold } from './accounts/duty-told.ts';
import { withFirmsAccount } from './accounts/firms-account.ts';
import { withInvoicesInLira, withLiraAmounts, withRatesApplied } from './accounts/foreign-amounts.ts';
import { withPlacesPassed } from './accounts/places-passed.ts';
import { withCashProven } from './accounts/proven-cash.ts';
import { withDaysNamed } from './days/days-over-rows.ts';
import { withMonthEnds, withMonthsStacked } from './days/month-columns.ts';
import { withDaysOfMonth } from './days/month-of-sheet.ts';
import { withMonthsSpelt } from './days/months-spelt.ts';
import { withSalesOnTheirDay } from './days/own-days.ts';
import { withPaymentDaysNamed } from './days/payment-days.ts';
import { withPeriodsEnded, withPlainDaysNamed } from './days/period-ends.ts';
import { withDaysPlain, withDaysSlashed } from './days/plain-days.ts';
import { withRegistrationsUnnamed } from './days/registration-days.ts';
import { areOneList, type ListPeriod, withYearsNamed, yearsOfSheets } from './days/turn-of-year.ts';
import { withMonthsAsRows } from './days/year-page.ts';
import { withAgreedTotals } from './headings/agreed-totals.ts';
import { withAmountsInWords } from './headings/amounts-in-words.ts';
import { numberIn } from './headings/cells.ts';
import { comesAgain } from './headings/chosen-columns.ts';
import {
  withCashDirection,
  withDirectionSpelt,
  withInvoiceTypesNamed,
  withMovesNamed,
} from './headings/direction.ts';
import {
  withAmountProven,
  withEquationNamed,
  withOnlyReceiptNamed,
  withOwnShareNamed,
  withProductNamed,
  withRentsParted,
} from './headings/equations.ts';
import { withFullNames } from './headings/full-names.ts';
import {
  withAmountsSpelt,
  withBillsNamed,
  withDaysWritten,
  withDuesSpelt,
  withFeesSpelt,
  withHeadingsJoined,
  withHeadingsOnce,
  withLoneVatNamed,
  withOnlyVatNamed,
  withOpenedNamed,
  withoutLiraNamed,
  withoutOtherYears,
  withPapersNumbered,
  withPricesNamed,
  withProvenBase,
  withProvenVat,
  withReceivedNamed,
  withSideVatsSummed,
  withSumNamed,
  withTakenNamed,
  withTotalsSpelt,
  withVatBetween,
  withWaysSold,
  withWholeNamed,
} from './headings/headings.ts';
import { withEnglishTranslated } from './headings/in-english.ts';
import { withInsurersPart } from './headings/insurers-part.ts';
import { datedHeadingsOf, detectBookImportLayout, isDocumentNumber } from './headings/layout.ts';
import { withClosedDaysEmptied, withGapsFilled, withWordsEmptied } from './headings/missing-amounts.ts';
import { withPapersMoneyNamed } from './headings/money-of-papers.ts';
import { withPurposesNamed } from './headings/purposes.ts';
import { readAsProven } from './headings/read-as-proven.ts';
import { saidBySums } from './headings/said-by-sums.ts';
import { isSaidOf, withColumnsSaid, withoutNamesSaid, withoutUncounted } from './headings/said-columns.ts';
import { withThingsCounted } from './headings/things-counted.ts';
import { withTypesUntold } from './headings/types-told.ts';
import { withBoughtAtMarket, withWholeOfParts } from './headings/whole-of-parts.ts';
import {
  withFeesNamed,
  withKindSums,
  withPaymentsSummed,
  withRestOfWhole,
  withSizesNamed,
  withToursNamed,
  withWeightsNamed,
} from './kinds/kind-sums.ts';
import { withoutCommissionBases } from './orders/commission-bases.ts';
import { withGiftsTaken, withoutDiscounts, withPricesDiscounted } from './orders/discounts.ts';
import { withPayoutsEven, withPayoutsTold } from './orders/even-payouts.ts';
import { withFullPricesUnnamed } from './orders/full-prices.ts';
import { withDiscountsGivenBack } from './orders/given-back.ts';
import { withOrderMoneyNamed } from './orders/order-money.ts';
import { withOrdersNet } from './orders/order-prices.ts';
import { withSellersAccount } from './orders/sellers-account.ts';
import { withShareRatesUnnamed } from './orders/share-rates.ts';
import {
  withChargesSpelt,
  withChargesWhole,
  withFailuresUndone,
  withOrdersSold,
  withOrdersUndone,
  withPricesSold,
} from './orders/sold-orders.ts';
import {
  withChargesNamed,
  withChargesPlain,
  withGrossNamed,
  withPayoutsNamed,
  withWagesNamed,
} from './orders/taken-off.ts';
import {
  withPaidNamed,
  withPaidOfCosts,
  withPaidOfSides,
  withPaidSums,
  withPaymentsSpelt,
  withRestsSpelt,
  withStatesApart,
} from './owed/collection.ts';
import { withCreditBook } from './owed/credit-book.ts';
import { withDuesOwed } from './owed/dues-owed.ts';
import { withDuesCollected, withDuesPaid } from './owed/dues-paid.ts';
import { withLaterPayments } from './owed/later-payments.ts';
import { withInstalmentsSaid } from './owed/monthly-instalments.ts';
import { withMonthsBelow } from './payroll/months-below.ts';
import { readInMonthOfWages } from './payroll/paid-later.ts';
import { withPayrollNamed } from './payroll/payroll.ts';
import { isPayroll } from './payroll/payroll-list.ts';
import { withAllWagesNamed } from './payroll/payroll-summary.ts';
import { withMonthsAlike } from './payroll/plain-payroll.ts';
import { withShortListNamed } from './payroll/short-list.ts';
import { withSlipsTurned } from './payroll/slips.ts';
import { withCodesNumbered } from './sheets/code-columns.ts';
import { withoutIdleColumns } from './sheets/idle-columns.ts';
import { withTablesAligned } from './sheets/own-tables.ts';
import { withCostsNamed, withPairedSides, withPairsStacked } from './sheets/paired-sides.ts';
import { withSectionKinds } from './sheets/sections.ts';
import { withSidesJoined } from './sheets/side-sheets.ts';
import { withTablesBelow } from './sheets/tables-below.ts';
import { withTablesStacked } from './sheets/tables-beside.ts';
import { monthOfWorkbook } from './sheets/unread-sheets.ts';
import { goesOn, sheetsOfWeeks } from './sheets/week-sheets.ts';
import { withWholeOfSides } from './sheets/whole-of-sides.ts';
import { withAgencysShareSaid } from './trades/agencys-share.ts';
import { withAgentsFees, withFarmersSales } from './trades/agents-fees.ts';
import { withBilledPartsSummed } from './trades/billed-parts.ts';
import { withBrokersFees } from './trades/brokers-fees.ts';
import { withAdvancesNamed, withAdvancesReturned, withClientsCosts } from './trades/clients-costs.ts';
import { withCommissionOfPrice } from './trades/commission-of-price.ts';
import { withFeesBesideCosts, withPaidOfFee } from './trades/fees-beside-costs.ts';
import { withTradeSpelt } from './trades/goods-prices.ts';
import { withJobMoneyNamed } from './trades/job-money.ts';
import { withJobsSummed } from './trades/job-parts.ts';
import { withReadingsNamed } from './trades/meter-readings.ts';
import { withOnlyPaymentsSaid } from './trades/only-payments.ts';
import { withOtherParty, withWorkNamed } from './trades/other-party.ts';
import { withOwnWagesSaid } from './trades/own-wages.ts';
import { withOwnWorkNamed } from './trades/own-work.ts';
import { withPriceOfParts } from './trades/price-of-parts.ts';
import { withPricePaidNamed } from './trades/price-paid.ts';
import { withBillOfMonthNamed } from './trades/progress-bills.ts';
import { withSessionsSummed } from './trades/session-days.ts';
import { withSharesNamed } from './trades/shared-fees.ts';
import { withTakingsBesideCosts } from './trades/takings-beside-costs.ts';
import { withBareRatesSpelt, withHeadingsFound } from './vat/bare-rates.ts';
import { withBilledTogether } from './vat/billed-together.ts';
import { withChargesSummed } from './vat/charges-in-total.ts';
import { withExciseInBase } from './vat/excise-base.ts';
import { withNetAmounts, withNetSides, withPricesNet } from './vat/net-amounts.ts';
import {
  withCostBasesNamed,
  withOwnVatsNamed,
  withPaidWholeNamed,
  withSalesBesideChargesNet,
  withTakingsSummed,
} from './vat/own-vats.ts';
import { withPaidTaxed } from './vat/paid-totals.ts';
import { withTaxesProven } from './vat/proven-taxes.ts';
import {
  withRateSalesNamed,
  withRateSalesTaxed,
  withRateSidesTaxed,
  withVatOfBases,
} from './vat/rate-sales.ts';
import { withRatesTold, withTakingsRated } from './vat/rates-told.ts';
import { withRateSidesStacked } from './vat/sided-rates.ts';
import { withTaxedTakingsSummed } from './vat/taxed-takings.ts';
import {
  withDaysTotalNamed,
  withExemptBase,
  withExemptSum,
  withTillBases,
  withTillTotalNamed,
} from './vat/till-bases.ts';
import { withDepartmentsTaxed, withWaysProven } from './vat/till-departments.ts';
import {
  withRatesAlone,
  withRatesSpelt,
  withVatHeadings,
  withVatRatesNamed,
  withVatsOfRates,
  withVatToldInRows,
} from './vat/vat-headings.ts';
import { withFeesTaxNamed, withKeptTaxNamed } from './withheld/kept-tax.ts';
import { withGrossRentNamed, withRentsNamed } from './withheld/net-rents.ts';
import { withOwnTax } from './withheld/own-tax.ts';
import { withFeesProven } from './withheld/proven-fees.ts';
import { withTaxOfRest } from './withheld/tax-of-rest.ts';
import { withWithheldTax } from './withheld/withheld-tax.ts';
import { withWithheldVat } from './withheld/withheld-vat.ts';

/**
 * Where a step has nothing to do it should give back the sheet it got and no copy: withNetRows,
 * areSame and the test of withRatesSpelt compare by identity, and a needless copy makes them take
 * a sheet for changed.
 */
type Step = (sheet: SheetData) => SheetData;

/**
 * Stands in for detectBookImportLayout where sheets are joined before their columns are told: a
 * row of headings with a day is enough here, amounts needn't be known yet. A header in row 0
 * counts, only a negative index means none.
 */
function datedLayout(rows: readonly Row[]): { headerRow: number } | null {
  const headerRow = datedHeadingsOf(rows);
  return headerRow < 0 ? null : { headerRow };
}

/** What tells sales from purchases is known by the amounts beside it, which there are only now. */
function withNetRows(sheet: SheetData): SheetData {
  // The direction is looked for again only if net amounts were really put in; otherwise the sheet
  // goes on as the same object.
  const net = withNetAmounts(sheet);
  return net === sheet ? sheet : withCashDirection(net);
}

/** Without a day, but with amounts. */
const isTotal = (row: Row): boolean =>
  row.some(isTotalLabel) &&
  row.some((cell) => readNumber(cell).value) &&
  !row.some((cell) => typeof cell !== 'number' && readDate(cell));

/** Whether a total has in a column what the rows above it come to. */
const isSumOf = (rows: readonly Row[], total: Row, column: number): boolean => {
  // Starts from ZERO, so above a total without any rows the sum is zero, and an amount there is no
  // sum of them.
  const sum = rows.reduce((all, row) => all.plus(numberIn(row, column)), ZERO);
  // The difference is turned into hundredths before it is held against the tolerance, in either
  // direction: 100.00 against 99.99 differs by 1, not by 0.01.
  return sum.minus(numberIn(total, column)).abs().times(HUNDRED).lte(TOLERATED_MINOR);
};

/**
 * Looser than identity: a step may hand back a new sheet with equal cells, and that still counts
 * as nothing done. Cells are compared with ===, so a number that became a text of the same digits
 * is a change, and so is a row that only grew by an empty cell.
 */
const isAsBefore = (before: SheetData, after: SheetData): boolean =>
  after === before ||
  (after.rows.length === before.rows.length &&
    after.rows.every((row, at) => {
      // A row that is still the same object needs no look at its cells.
      const old = before.rows[at] ?? [];
      return row === old || (row.length === old.length && row.every((cell, column) => cell === old[column]));
    }));

/**
 * What a list's columns are is told by its rows alone: a total of several VAT rates or jobs, or one that leaves out a column, has no
 * say in it. So only the steps that its rows need are taken with the total, too.
 */
function asWithoutTotal(sheet: SheetData, steps: readonly Step[]): SheetData {
  // The last row with any text that is no total. Totals between the rows of a list have such a row
  // below them and stay among the rows; only what stands behind the last one is set apart. With
  // nothing but totals and blank rows this is -1, and the list proper is empty.
  const last = sheet.rows.findLastIndex((row) => row.some(cellText) && !isTotal(row));
  const totals = sheet.rows.slice(last + 1);
  // Without a total at the end there is nothing to keep out, so the steps simply run one after the
  // other over the whole sheet.
  if (!totals.some(isTotal)) return steps.reduce((given, step) => step(given), sheet);
  // Two copies go through the steps side by side: "own" without the totals decides which steps are
  // needed, "whole" with them follows.
  let whole = sheet;
  let own: SheetData = { ...sheet, rows: sheet.rows.slice(0, last + 1) };
  for (const step of steps) {
    const next = step(own);
    // A step that leaves the bare rows alone is not taken for the whole sheet either, even if the
    // total would have set it off. That is how a total is kept from naming a column.
    if (!isAsBefore(own, next)) {
      whole = step(whole);
      own = next;
    }
  }
  // Though both took the same steps, the total may have led one of them to another result in the
  // rows above it. Then the bare rows are believed, and below them comes an empty row for each one
  // that was set apart, so that the totals have no say but their places are still there.
  const isSame = own.rows.every((row, at) => row.every((cell, column) => cell === whole.rows[at]?.[column]));
  // A list that wasn't arranged anew keeps its length: that tells its rows from others.
  if (!isSame) return { ...own, rows: [...own.rows, ...totals.map(() => [])] };
  // If steps added or took away rows, "last" no longer marks where the totals begin, and nothing
  // below may be picked by its index.
  if (own.rows.length !== last + 1) return whole;
  // A total is right if each of its amounts, as first written, is the sum of its column. Take 2
  // pieces at 10 and 3 at 20, with a total of 5 and 30: both are sums. A step that multiplies
  // gives the rows 20 and 60, but the total 150. As the rows come to 80, the 150 is emptied below,
  // while 5 and 30 stay. A total with an amount that was no sum from the start is left as it is.
  const isRight = (total: Row) =>
    total.every(
      (cell, column) => !readNumber(cell).value || isSumOf(sheet.rows.slice(0, last + 1), total, column),
    );
  // All prices times all pieces are no sum: of a right total only what is one proves anything.
  const rows = whole.rows.map((row, at) =>
    at > last && isTotal(sheet.rows[at] ?? []) && isRight(sheet.rows[at] ?? [])
      ? row.map((cell, column) => (readNumber(cell).value && !isSumOf(own.rows, row, column) ? null : cell))
      : row,
  );
  return { ...whole, rows };
}

/** A workbook's rows end at their last filled cell; what a step adds behind it must leave no hole. */
function withRowsWhole(sheet: SheetData): SheetData {
  // Steps that put a column behind the last one would otherwise write at different places in short
  // and long rows. Rows of full width are kept as the same objects, the others are filled up with
  // null, and a sheet without short rows comes back itself.
  const width = widthOf(sheet.rows);
  if (sheet.rows.every((row) => row.length === width)) return sheet;
  const whole = (row: Row) => Array.from({ length: width }, (_, column) => row[column] ?? null);
  return { ...sheet, rows: sheet.rows.map((row) => (row.length === width ? row : whole(row))) };
}

/**
 * A list's sheets with the columns that a book needs and the list tells otherwise. Where they come to something else than the sums
 * of its rows prove, these are believed as if its user had said so.
 */
export function prepareBookSheets(written: readonly SheetData[], period: ListPeriod): readonly SheetData[] {
  // Reads one sheet by itself, so that withRatesTold can see what comes of it. It calls
  // preparedBySums and not prepareBookSheets, which would ask for the rates all over again.
  const read = (sheet: SheetData) => preparedBySums([sheet], period)[0];
  return preparedBySums(
    written.map((sheet) => withRatesTold(withTakingsRated(sheet), read)),
    period,
  );
}

/**
 * Compares by identity and by place. Both lists must come from the same sheets in the same order,
 * as those do that are mapped from one another in preparedBySums.
 */
const areSame = (some: readonly SheetData[], others: readonly SheetData[]): boolean =>
  some.every((sheet, at) => sheet === others[at]);

/**
 * Reads the sheets up to three times or more, each time with better knowledge: first by their
 * names, then with what taxes, bills and cash prove, then without the columns that count for
 * nothing, and at last with the columns said outright. Each further reading is the full chain of
 * preparedByNames, so it is left out where its sheets are the same objects as those of a reading
 * already made.
 */
function preparedBySums(written: readonly SheetData[], period: ListPeriod): readonly SheetData[] {
  // These come before anything is proven or read by names, and their result is what later readings
  // start from again. So they run once for each call, whatever the sums turn out to say.
  const plain: readonly Step[] = [
    withEnglishTranslated,
    withPurchasesOfCard,
    withDaysSlashed,
    withPeriodsEnded,
    withPlainDaysNamed,
    withDaysNamed,
    withClosedDaysEmptied,
    withShareRatesUnnamed,
    withInsurersPart,
    withCostBasesNamed,
    withoutCommissionBases,
    withFullPricesUnnamed,
    withBoughtAtMarket,
    withThingsCounted,
    (sheet) => withFeesTold(sheet, period),
  ];
  const own = written.map((sheet) => plain.reduce((given, step) => step(given), sheet));
  const withPayouts = (sheets: readonly SheetData[]) =>
    sheets.map((sheet) => withPayoutsProven(sheet, period));
  const ownProven = withPayouts(own);
  const byNames = preparedByNames(ownProven, period);
  // Who lives of dues gets the reading by names as it is; none of the proofs by sums below are
  // made for him.
  if (period.livesOfDues) return byNames;
  // The reading serves as evidence only: what is changed is the sheet as it was before, not the
  // one that was read, or else the steps would meet their own results. Proofs of taxes and of cash
  // are tried only where withBilledTogether changed nothing, and cash sees the sheet with its
  // taxes already proven.
  const given = own.map((sheet, at) => {
    const billed = withBilledTogether(sheet, byNames[at]);
    return billed === sheet ? withCashProven(withTaxesProven(sheet, byNames[at]), byNames[at]) : billed;
  });
  const isAsOwn = areSame(given, own);
  const proven = isAsOwn ? ownProven : withPayouts(given);
  const read = isAsOwn ? byNames : preparedByNames(proven, period);
  // For each sheet the columns that its sums tell otherwise than the reading did. An empty list
  // means that the reading stands.
  const told = given.map((sheet, at) =>
    // What fees and payouts prove stands above any other sums.
    isSaidOf(proven[at] ?? sheet) ? [] : saidBySums(sheet, read[at], period.countsPaid === true),
  );
  // Without what counts for nothing the others may be read as they are called, with the texts beside them.
  const fewer = given.map((sheet, at) => withoutUncounted(sheet, told[at]));
  // If no column was dropped, the earlier reading holds for this one, too.
  const reread = areSame(fewer, given) ? read : preparedByNames(withPayouts(fewer), period);
  // Chooses for each sheet the mildest change that is enough: none but the two trade steps if its
  // sums had nothing to say, else dropping the uncounted columns, else having every column said.
  const known = given.map((sheet, at) => {
    if (!told[at]?.length)
      return withTakingsBesideCosts(withCommissionOfPrice(sheet), read[at], period.naceCode);
    // Dropping columns can be enough by itself if all that was told is "sayilmaz". Once a column
    // was told to be of another side, the new reading must also have found a column of expenses.
    const isSided = !told[at].some(({ side }) => side !== 'sayilmaz') || hasSides(reread[at] ?? sheet);
    // The new reading is put to the same test as the first. If its sums still contradict it, the
    // columns have to be said outright.
    const isEnough = isSided && !saidBySums(sheet, reread[at], period.countsPaid === true).length;
    return isEnough && fewer[at] ? fewer[at] : withColumnsSaid(sheet, told[at]);
  });
  // Two readings are at hand already, and either is given back if its sheets were the ones chosen.
  // Only a mixture, or columns that were said, needs a further one.
  if (areSame(known, fewer)) return reread;
  return areSame(known, given) ? read : preparedByNames(withPayouts(known), period);
}

/** Whether a list tells what was earned and what was spent. */
const hasSides = ({ rows }: SheetData): boolean =>
  detectBookImportLayout(rows)?.mapping.expenseAmount !== undefined;

/** Who counts what was paid lives of fees, or of dues. */
const withFeesTold = (sheet: SheetData, { countsPaid, livesOfDues }: ListPeriod): SheetData =>
  countsPaid && !livesOfDues ? withFeesProven(withFeesTaxNamed(sheet)) : sheet;

/** A sheet of fees, or of a platform's or a bank's payouts, has its columns told by what these prove. */
function withPayoutsProven(sheet: SheetData, period: ListPeriod): SheetData {
  // The rows are made equally wide before all else, as the steps behind add columns. Tables beside
  // and below one another are taken apart next, so that the later steps look at one table at a
  // time.
  const steps: readonly Step[] = [
    withRowsWhole,
    withExciseInBase,
    (given) => withTablesStacked(given, period),
    withTablesBelow,
    withInstalmentsSaid,
    withAgencysShareSaid,
    withOwnWagesSaid,
    (sheet) => withFeesTold(sheet, period),
    withSellersAccount,
    (sheet) => withFirmsAccount(sheet, period.ownedTitle),
    (sheet) => withAgentsFees(sheet, period.naceCode),
    withOrderMoneyNamed,
    withPayoutsTold,
  ];
  return steps.reduce((told, step) => step(told), sheet);
}

function preparedByNames(proven: readonly SheetData[], period: ListPeriod): readonly SheetData[] {
  // The calls read from the inside out: prices of parts first, fees beside costs last. The
  // preparation itself is handed over as a function, so that it can be run on sheets with other
  // headings than these.
  return withoutNamesSaid(
    proven.map((sheet) =>
      withFeesBesideCosts(withOnlyPaymentsSaid(withPricePaidNamed(withPriceOfParts(sheet))), period.naceCode),
    ),
    (sheets) => withHeadingsFound(sheets, (some) => preparedSheets(some, period)),
  );
}

/**
 * Reads all sheets together first, and then once more alone those that got no day from it, because
 * a sheet by itself may take its month from the file's name where one among several may not.
 */
function preparedSheets(given: readonly SheetData[], period: ListPeriod): readonly SheetData[] {
  // Slips are turned and months compared over all the sheets at once, since one sheet alone
  // doesn't show what it has in common with the others; only withMonthsBelow looks at each for
  // itself.
  const sheets = withMonthsAlike(
    withSlipsTurned(given).map((sheet) => withMonthsBelow(sheet, period.fileName)),
  );
  const prepared = sheetsTogether(sheets, period);
  const isDated = ({ rows }: SheetData) => detectBookImportLayout(rows)?.mapping.date !== undefined;
  // Where no sheet has a day, the file's month is that of all of them.
  const isReadAlone =
    period.isPickedAgain || comesAgain(prepared, period.sums ?? new Set()) || !prepared.some(isDated);
  // Beside a payroll lie the days of leave and advances.
  const first = isReadAlone ? undefined : bestSheetLayout(prepared, detectBookImportLayout)?.sheetIndex;
  // With days in some sheet, a second reading is made only if the best sheet is a payroll. The
  // index was found in the prepared sheets but is looked up in the ones before; a joined sheet at
  // the end has no counterpart there and is taken as a list without rows.
  if (!isReadAlone && !isPayroll(sheets[first ?? -1]?.rows ?? [])) return prepared;
  const fileName = isReadAlone
    ? (monthOfWorkbook(period.fileName ?? '', prepared) ?? undefined)
    : period.fileName;
  return prepared.map((sheet, at) => {
    // Sheets with a day are left alone, and if a best sheet was chosen, so are all others but that
    // one. Without one, "first ?? at" is the sheet's own index and lets each undated sheet
    // through. Where nothing comes back, the default keeps the sheet as it was.
    const [alone = sheet] =
      isDated(sheet) || at !== (first ?? at)
        ? []
        : sheetsTogether(sheets.slice(at, at + 1), { ...period, fileName });
    // The lone reading is worth something only if it found a day; otherwise the one made together
    // with the others stays.
    return isDated(alone) ? alone : sheet;
  });
}

function sheetsTogether(sheets: readonly SheetData[], period: ListPeriod): readonly SheetData[] {
  // Years are kept by the sheet's name, and both the dating and the joining below look them up by
  // it, so names have to stay as they are until then.
  const years = yearsOfSheets(sheets, period);
  const filled = sheets.filter(({ rows }) => rows.some((row) => row.some(cellText)));
  // The file's name may date a sheet only if it is the one filled sheet, or if all filled ones go
  // on from each other. With two unrelated sheets, the month of the file could belong to either,
  // and ofSheet leaves the name out. Blank sheets don't count.
  const isOfFile = filled.length === 1 || filled.every(goesOn);
  const ofSheet = { ...period, fileName: isOfFile ? period.fileName : undefined };
  // These work on the list before its days are complete. Words, headings and gaps have to be
  // settled here, as the dating that follows reads the payroll and the months from them.
  const asWritten: readonly Step[] = [
    withCodesNumbered,
    withoutIdleColumns,
    withSizesNamed,
    withPapersMoneyNamed,
    withSessionsSummed,
    withPayoutsEven,
    withTradeSpelt,
    withAgreedTotals,
    withTakenNamed,
    withPaidOfFee,
    withJobMoneyNamed,
    (sheet) => withOwnWorkNamed(sheet, period.naceCode),
    withTaxedTakingsSummed,
    withWholeOfParts,
    withTypesUntold,
    withDaysPlain,
    withMonthsSpelt,
    withOpenedNamed,
    withGiftsTaken,
    (sheet) => (period.countsPaid ? withAdvancesReturned(sheet) : sheet),
    withPurposesNamed,
    withAmountsInWords,
    withWordsEmptied,
    (sheet) => (period.countsPaid ? withLaterPayments(sheet) : sheet),
    (sheet) => withGapsFilled(sheet, period.countsPaid === true),
    withFailuresUndone,
    withChargesWhole,
    withCostsNamed,
    withPaymentsSpelt,
    withMovesNamed,
    withFullNames,
    withAllWagesNamed,
    withDaysWritten,
    (sheet) => withRegistrationsUnnamed(sheet, period),
    withHeadingsOnce,
    (sheet) => withKeptTaxNamed(sheet, period.countsPaid && !period.livesOfDues),
  ];
  const dated = sheets.map((sheet) => {
    const year = years.get(sheet.name);
    const written = asWritten.reduce((given, step) => step(given), sheet);
    // From the inside out: short lists and payrolls get their names, pairs are stacked into rows,
    // then the month is filled in, and the year last, when there are days to put it to. The month
    // comes from ofSheet, the year from the full period.
    const dated: Step = (given) =>
      withYearsNamed(
        withDaysOfMonth(
          withPairsStacked(withPayrollNamed(withShortListNamed(given, period.leastWageMinor))),
          ofSheet,
          year,
        ),
        period,
        year,
      );
    // Who counts what was earned, not what was paid, has the dating handed to readInMonthOfWages,
    // which can thus decide about the month of wages around it.
    return period.countsPaid ? dated(written) : readInMonthOfWages(written, dated);
  });
  // Has a name because it stands twice in the chain: once early, and again after tables of months
  // have become rows and got their days. withChargesPlain is repeated there as well.
  const withPaymentDays: Step = (sheet) => withPaymentDaysNamed(sheet, period);
  const withOwnShare: Step = (sheet) => withOwnShareNamed(sheet, period.ownedTitle);
  // Roughly from the words to the sums: spelling and kinds of columns, then sides and orders, then
  // months as rows, then VAT, and what is withheld, summed or net at the end. A step moved up may
  // meet headings that aren't spelt yet or amounts that aren't there, so a new one belongs behind
  // all that it relies on.
  const steps: readonly Step[] = [
    withInvoicesInLira,
    withPlacesPassed,
    withInvoiceTypesNamed,
    withDaysTotalNamed,
    withDutyTold,
    (sheet) => withStatementSides(sheet, period.known?.[sheet.name], period.livesOfDues),
    withBareRatesSpelt,
    withVatsOfRates,
    withRatesSpelt,
    withVatToldInRows,
    (sheet) => withPaidTaxed(sheet, period.countsPaid),
    withPapersNumbered,
    withTotalsSpelt,
    withDuesSpelt,
    (sheet) => withAmountsSpelt(sheet, period.livesOfDues),
    withFeesSpelt,
    withRestsSpelt,
    withAdvancesNamed,
    withClientsCosts,
    withBrokersFees,
    withReadingsNamed,
    withOwnVatsNamed,
    withSalesBesideChargesNet,
    withPaidWholeNamed,
    withTakingsSummed,
    withWaysProven,
    withDepartmentsTaxed,
    withPaymentDays,
    withSharesNamed,
    withBillOfMonthNamed,
    withBilledPartsSummed,
    withOnlyReceiptNamed,
    withTaxOfRest,
    withPricesDiscounted,
    (sheet) => withDuesOwed(sheet, period.livesOfDues),
    withOtherParty,
    withWorkNamed,
    withPaidFromTill,
    withPaidOfCosts,
    withCreditBook,
    withPairedSides,
    withWholeOfSides,
    withWaysSold,
    withSalesOnTheirDay,
    withStatesApart,
    withOrdersUndone,
    withChargesPlain,
    withSumNamed,
    withLiraAmounts,
    withRatesApplied,
    withoutLiraNamed,
    withReceivedNamed,
    withPaidNamed,
    withCashSides,
    withAccountSides,
    withAccountsSummed,
    withOrdersSold,
    withDirectionSpelt,
    withChargesSpelt,
    withOrdersNet,
    withGrossNamed,
    withPricesSold,
    withHeadingsJoined,
    withTablesAligned,
    withRateSidesTaxed,
    withRateSidesStacked,
    (sheet) => withJoinedNumbers(sheet, isDocumentNumber),
    (sheet) => withoutOtherYears(sheet, period),
    withMonthsAsRows,
    (sheet) => withMonthsStacked(sheet, period),
    (sheet) => withMonthEnds(sheet, period),
    // A table of months has its days only now.
    withGrossRentNamed,
    withRentsNamed,
    withRentsParted,
    withOwnShare,
    withEquationNamed,
    withFarmersSales,
    withWeightsNamed,
    withPaidOfSides,
    withVatRatesNamed,
    withPaymentDays,
    withChargesPlain,
    withPayoutsNamed,
    withWagesNamed,
    withDuesCollected,
    ...(period.livesOfDues ? [] : [withDuesPaid]),
    withToursNamed,
    withVatHeadings,
    withProductNamed,
    withBillsNamed,
    withWholeNamed,
    withJobsSummed,
    withPricesNamed,
    withRateSalesNamed,
    withTillBases,
    withRateSalesTaxed,
    withVatOfBases,
    withTillTotalNamed,
    withExemptBase,
    withRateSums,
    withSideVatsSummed,
    withNetSides,
    withLoneVatNamed,
    withVatBetween,
    withChargesSummed,
    withNetRows,
    withProvenBase,
    withProvenVat,
    withExemptSum,
    withChargesNamed,
    withOwnTax,
    withFeesNamed,
    withOnlyVatNamed,
    withRestOfWhole,
    withDiscountsGivenBack,
    withKindSums,
    withPaymentsSummed,
    withAmountProven,
    withWithheldVat,
    withWithheldTax,
    withPaidSums,
    withSectionKinds,
    withoutDiscounts,
    withPricesNet,
  ];
  // The same chain with withRatesAlone in the very place of withRatesSpelt. The exchange goes by
  // identity, so withRatesSpelt must stand bare in the list above; wrapped in an arrow function it
  // would no longer be found.
  const ofRates = steps.map((step) => (step === withRatesSpelt ? withRatesAlone : step));
  const read: Step = (given) => {
    const own = asWithoutTotal(given, steps);
    // The second try is for lists whose rates were spelt and in which no layout was found after
    // that. Where spelling the rates changes nothing in the given sheet, the other chain is not
    // tried.
    if (withRatesSpelt(given) === given || detectBookImportLayout(own.rows)) return own;
    return asWithoutTotal(given, ofRates);
  };
  const prepare: Step = (sheet) => readAsProven(sheet, read);
  const prepared = dated.map(prepare);
  // If sides were joined, the result is final, and no months, weeks or years are joined after it.
  const joined = withSidesJoined(prepared);
  if (joined !== prepared) return joined;
  // Sheets named by years are parts of one list only if none of them is of a month.
  const areOfYears = areOneList([...years.keys()]) && !sheets.some(isOfMonth);
  const weeks = sheetsOfWeeks(dated, period);
  // Which sheets may be put under one another: those with a known year if the list goes by years,
  // otherwise those of a month or of a week.
  const isPart = (part: SheetPart) =>
    areOfYears ? years.has(part.name) : isOfMonth(part) || weeks.has(part.name);
  const whole = withJoinedSheet(prepared, detectBookImportLayout, isPart);
  // A month without a cost may tell its columns otherwise than the others.
  const ofParts = withJoinedSheet(dated, datedLayout, isPart).at(-1);
  // If 12 months could be joined by their headings, but only 11 after each was read alone, the 12
  // are joined first and then read as one sheet. It goes behind the prepared sheets in place of
  // the shorter one. With as many parts in both, the one joined after reading is kept.
  return ofParts?.parts && ofParts.parts.length > (whole.at(-1)?.parts?.length ?? 0)
    ? [...prepared, prepare(ofParts)]
    : whole;
}
