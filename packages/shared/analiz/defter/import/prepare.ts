import { HUNDRED, ZERO } from '../../../money/decimal.ts';
import { isOfMonth, type SheetPart, withJoinedSheet } from '../../../sheets/best-sheet.ts';
import { withJoinedNumbers } from '../../../sheets/joined-numbers.ts';
import { readDate, readNumber } from '../../../sheets/list-cells.ts';
import { isTotalLabel, TOLERATED_MINOR } from '../../../sheets/list-total.ts';
import { withRateSums } from '../../../sheets/rate-columns.ts';
import { cellText, type Row, type SheetData } from '../../../sheets/sheet.ts';
import { withAgentsFees, withFarmersSales } from './agents-fees.ts';
import { withStatementSides } from './bank-statement.ts';
import { withBilledPartsSummed } from './billed-parts.ts';
import { withAccountSides, withAccountsSummed, withCashSides, withPaidFromTill } from './cash-account.ts';
import { numberIn } from './cells.ts';
import { comesAgain } from './chosen-columns.ts';
import { withClientsCosts } from './clients-costs.ts';
import {
  withPaidNamed,
  withPaidOfCosts,
  withPaidOfSides,
  withPaidSums,
  withRestsSpelt,
  withStatesApart,
} from './collection.ts';
import { withCreditBook } from './credit-book.ts';
import { withCashDirection, withDirectionSpelt, withInvoiceTypesNamed } from './direction.ts';
import { withoutDiscounts, withPricesDiscounted } from './discounts.ts';
import { withDuesOwed } from './dues-owed.ts';
import { withDuesCollected, withDuesPaid } from './dues-paid.ts';
import {
  withAmountProven,
  withEquationNamed,
  withOnlyReceiptNamed,
  withOwnShareNamed,
  withProductNamed,
  withRentsParted,
} from './equations.ts';
import { withLiraAmounts, withRatesApplied } from './foreign-amounts.ts';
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
  withoutLiraNamed,
  withoutOtherYears,
  withPapersNumbered,
  withPricesNamed,
  withProvenBase,
  withProvenVat,
  withReceivedNamed,
  withSideVatsSummed,
  withStaysNamed,
  withSumNamed,
  withTotalsSpelt,
  withVatBetween,
  withWaysNamed,
  withWaysSold,
  withWholeNamed,
} from './headings.ts';
import { withJobsSummed } from './job-parts.ts';
import { datedHeadingsOf, detectBookImportLayout, isDocumentNumber } from './layout.ts';
import { withReadingsNamed } from './meter-readings.ts';
import { withMonthEnds, withMonthsStacked } from './month-columns.ts';
import { withDaysOfMonth } from './month-of-sheet.ts';
import { withNetAmounts, withNetSides, withPricesNet } from './net-amounts.ts';
import { withRentsNamed } from './net-rents.ts';
import { withOrdersNet } from './order-prices.ts';
import { withOtherParty, withWorkNamed } from './other-party.ts';
import { withSalesOnTheirDay } from './own-days.ts';
import { withTablesAligned } from './own-tables.ts';
import { withOwnTax } from './own-tax.ts';
import {
  withOwnVatsNamed,
  withPaidWholeNamed,
  withSalesBesideChargesNet,
  withTakingsSummed,
} from './own-vats.ts';
import { withPairedSides, withPairsStacked } from './paired-sides.ts';
import { withPaymentDaysNamed } from './payment-days.ts';
import { withPayrollNamed } from './payroll.ts';
import { withAllWagesNamed } from './payroll-summary.ts';
import { withPlacesPassed } from './places-passed.ts';
import { withBillOfMonthNamed } from './progress-bills.ts';
import { withRateSalesNamed, withRateSalesTaxed, withRateSidesTaxed, withVatOfBases } from './rate-sales.ts';
import { withRegistrationsUnnamed } from './registration-days.ts';
import { withSectionKinds, withSidesStacked } from './sections.ts';
import { withSharesNamed } from './shared-fees.ts';
import { withSidesJoined } from './side-sheets.ts';
import { withRateSidesStacked } from './sided-rates.ts';
import { withChargesSpelt, withOrdersSold, withOrdersUndone, withPricesSold } from './sold-orders.ts';
import {
  withChargesNamed,
  withChargesPlain,
  withGrossNamed,
  withPayoutsNamed,
  withWagesNamed,
} from './taken-off.ts';
import { withTaxOfRest } from './tax-of-rest.ts';
import {
  withDaysTotalNamed,
  withExemptBase,
  withExemptSum,
  withTillBases,
  withTillTotalNamed,
} from './till-bases.ts';
import { withDepartmentsTaxed, withWaysProven } from './till-departments.ts';
import { areOneList, type ListPeriod, withYearsNamed, yearsOfSheets } from './turn-of-year.ts';
import { monthOfWorkbook } from './unread-sheets.ts';
import {
  withoutTaxSpelt,
  withRatesSpelt,
  withVatHeadings,
  withVatRatesNamed,
  withVatsOfRates,
} from './vat-headings.ts';
import { withWholeOfSides } from './whole-of-sides.ts';
import {
  withFeesNamed,
  withKindSums,
  withPaymentsSummed,
  withRestOfWhole,
  withTaxedWhole,
  withToursNamed,
  withWeightsNamed,
} from './wide-columns.ts';
import { withWithheldTax } from './withheld-tax.ts';
import { withWithheldVat } from './withheld-vat.ts';
import { withMonthsAsRows } from './year-page.ts';

type Step = (sheet: SheetData) => SheetData;

function datedLayout(rows: readonly Row[]): { headerRow: number } | null {
  const headerRow = datedHeadingsOf(rows);
  return headerRow < 0 ? null : { headerRow };
}

/** What tells sales from purchases is known by the amounts beside it, which there are only now. */
function withNetRows(sheet: SheetData): SheetData {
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
  const sum = rows.reduce((all, row) => all.plus(numberIn(row, column)), ZERO);
  return sum.minus(numberIn(total, column)).abs().times(HUNDRED).lte(TOLERATED_MINOR);
};

/**
 * What a list's columns are is told by its rows alone: a total of several VAT rates or jobs, or one that leaves out a column, has no
 * say in it.
 */
function asWithoutTotal(sheet: SheetData, read: Step): SheetData {
  const whole = read(sheet);
  const last = sheet.rows.findLastIndex((row) => row.some(cellText) && !isTotal(row));
  if (!sheet.rows.slice(last + 1).some(isTotal)) return whole;
  const own = read({ ...sheet, rows: sheet.rows.slice(0, last + 1) });
  const isSame = own.rows.every((row, at) => row.every((cell, column) => cell === whole.rows[at]?.[column]));
  // A list that wasn't arranged anew keeps its length: that tells its rows from others.
  if (!isSame) return { ...own, rows: [...own.rows, ...sheet.rows.slice(last + 1).map(() => [])] };
  if (own.rows.length !== last + 1) return whole;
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

/** A list's sheets with the columns that a book needs and the list tells otherwise. */
export function prepareBookSheets(sheets: readonly SheetData[], period: ListPeriod): readonly SheetData[] {
  const prepared = sheetsTogether(sheets, period);
  if (!period.isPickedAgain && !comesAgain(prepared, period.sums ?? new Set())) return prepared;
  const fileName = monthOfWorkbook(period.fileName ?? '', prepared) ?? undefined;
  const isDated = ({ rows }: SheetData) => detectBookImportLayout(rows)?.mapping.date !== undefined;
  return prepared.map((sheet, at) => {
    const [alone = sheet] = isDated(sheet)
      ? []
      : sheetsTogether(sheets.slice(at, at + 1), { ...period, fileName });
    return isDated(alone) ? alone : sheet;
  });
}

function sheetsTogether(sheets: readonly SheetData[], period: ListPeriod): readonly SheetData[] {
  const years = yearsOfSheets(sheets, period);
  const isAlone = sheets.filter(({ rows }) => rows.some((row) => row.some(cellText))).length === 1;
  const ofSheet = { ...period, fileName: isAlone ? period.fileName : undefined };
  const dated = sheets.map((sheet) => {
    const year = years.get(sheet.name);
    const written = withHeadingsOnce(
      withRegistrationsUnnamed(withDaysWritten(withStaysNamed(withAllWagesNamed(sheet))), period),
    );
    return withYearsNamed(
      withDaysOfMonth(withPairsStacked(withPayrollNamed(written)), ofSheet, year),
      period,
      year,
    );
  });
  const withPaymentDays: Step = (sheet) => withPaymentDaysNamed(sheet, period);
  const withOwnShare: Step = (sheet) => withOwnShareNamed(sheet, period.ownedTitle);
  const steps: readonly Step[] = [
    withPlacesPassed,
    withInvoiceTypesNamed,
    withDaysTotalNamed,
    (sheet) => withStatementSides(sheet, period.known?.[sheet.name], period.livesOfDues),
    withVatsOfRates,
    withRatesSpelt,
    withPapersNumbered,
    withTotalsSpelt,
    withDuesSpelt,
    (sheet) => withAmountsSpelt(sheet, period.livesOfDues),
    withFeesSpelt,
    withRestsSpelt,
    withClientsCosts,
    withReadingsNamed,
    withOwnVatsNamed,
    withSalesBesideChargesNet,
    withPaidWholeNamed,
    withTakingsSummed,
    withWaysProven,
    withDepartmentsTaxed,
    withoutTaxSpelt,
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
    withWaysNamed,
    withWaysSold,
    withAgentsFees,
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
    withPayoutsNamed,
    withGrossNamed,
    withPricesSold,
    withSidesStacked,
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
    withRentsNamed,
    withRentsParted,
    withOwnShare,
    withEquationNamed,
    withFarmersSales,
    withWeightsNamed,
    withPaidOfSides,
    withVatRatesNamed,
    withPaidFromTill,
    withPaymentDays,
    withChargesPlain,
    withPayoutsNamed,
    withWagesNamed,
    withDuesCollected,
    ...(period.livesOfDues ? [] : [withDuesPaid]),
    withToursNamed,
    withTaxedWhole,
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
    withNetRows,
    withProvenBase,
    withProvenVat,
    withExemptSum,
    withChargesNamed,
    withOwnTax,
    withFeesNamed,
    withOnlyVatNamed,
    withRestOfWhole,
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
  const read: Step = (sheet) => steps.reduce((given, step) => step(given), sheet);
  const prepare: Step = (sheet) => asWithoutTotal(sheet, read);
  const prepared = dated.map(prepare);
  const joined = withSidesJoined(prepared);
  if (joined !== prepared) return joined;
  const areOfYears = areOneList([...years.keys()]) && !sheets.some(isOfMonth);
  const isPart = areOfYears ? ({ name }: SheetPart) => years.has(name) : isOfMonth;
  const whole = withJoinedSheet(prepared, detectBookImportLayout, isPart);
  // A month without a cost may tell its columns otherwise than the others.
  const asWritten = withJoinedSheet(dated, datedLayout, isPart).at(-1);
  return asWritten?.parts && asWritten.parts.length > (whole.at(-1)?.parts?.length ?? 0)
    ? [...prepared, prepare(asWritten)]
    : whole;
}
