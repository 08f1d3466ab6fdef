import { isOfMonth, type SheetPart, withJoinedSheet } from '../../../sheets/best-sheet.ts';
import { withJoinedNumbers } from '../../../sheets/joined-numbers.ts';
import { withRateSums } from '../../../sheets/rate-columns.ts';
import type { SheetData } from '../../../sheets/sheet.ts';
import { withAccountsSummed, withCashSides } from './cash-account.ts';
import { withPaidSums, withStatesApart } from './collection.ts';
import { withDirectionSpelt } from './direction.ts';
import { withoutDiscounts } from './discounts.ts';
import { withLiraAmounts } from './foreign-amounts.ts';
import {
  withBillsNamed,
  withDaysWritten,
  withHeadingsJoined,
  withHeadingsOnce,
  withLoneVatNamed,
  withOnlyVatNamed,
  withoutLiraNamed,
  withoutOtherYears,
  withProvenBase,
  withProvenVat,
  withReceivedNamed,
  withSideVatsSummed,
  withSumNamed,
  withVatBetween,
} from './headings.ts';
import { detectBookImportLayout, isDocumentNumber } from './layout.ts';
import { withMonthEnds, withMonthsStacked } from './month-columns.ts';
import { withNetAmounts } from './net-amounts.ts';
import { withTablesAligned } from './own-tables.ts';
import { withOwnTax } from './own-tax.ts';
import { withRateSalesNamed } from './rate-sales.ts';
import { withSectionKinds, withSidesStacked } from './sections.ts';
import { withSidesJoined } from './side-sheets.ts';
import { withRateSidesStacked } from './sided-rates.ts';
import { withChargesSpelt, withOrdersSold, withPricesSold } from './sold-orders.ts';
import { withChargesNamed } from './taken-off.ts';
import { withExemptBase, withTillBases } from './till-bases.ts';
import { areOneList, type ListPeriod, withYearsNamed, yearsOfSheets } from './turn-of-year.ts';
import { withFeesNamed, withKindSums, withPaymentsSummed } from './wide-columns.ts';
import { withWithheldTax } from './withheld-tax.ts';
import { withWithheldVat } from './withheld-vat.ts';
import { withMonthsAsRows } from './year-page.ts';

/** A list's sheets with the columns that a book needs and the list tells otherwise. */
export function prepareBookSheets(sheets: readonly SheetData[], period: ListPeriod): readonly SheetData[] {
  const years = yearsOfSheets(sheets);
  const steps: readonly ((sheet: SheetData) => SheetData)[] = [
    withDaysWritten,
    withHeadingsOnce,
    (sheet) => withYearsNamed(sheet, period, years.get(sheet.name)),
    withStatesApart,
    withSumNamed,
    withLiraAmounts,
    withoutLiraNamed,
    withReceivedNamed,
    withCashSides,
    withAccountsSummed,
    withOrdersSold,
    withDirectionSpelt,
    withChargesSpelt,
    withPricesSold,
    withSidesStacked,
    withHeadingsJoined,
    withTablesAligned,
    withRateSidesStacked,
    (sheet) => withJoinedNumbers(sheet, isDocumentNumber),
    (sheet) => withoutOtherYears(sheet, period),
    withMonthsAsRows,
    (sheet) => withMonthsStacked(sheet, period),
    (sheet) => withMonthEnds(sheet, period),
    withBillsNamed,
    withRateSalesNamed,
    withTillBases,
    withExemptBase,
    withRateSums,
    withSideVatsSummed,
    withLoneVatNamed,
    withVatBetween,
    withNetAmounts,
    withProvenBase,
    withProvenVat,
    withChargesNamed,
    withOwnTax,
    withFeesNamed,
    withOnlyVatNamed,
    withKindSums,
    withPaymentsSummed,
    withWithheldVat,
    withWithheldTax,
    withPaidSums,
    withSectionKinds,
    withoutDiscounts,
  ];
  const prepared = sheets.map((sheet) => steps.reduce((given, step) => step(given), sheet));
  const joined = withSidesJoined(prepared);
  if (joined !== prepared) return joined;
  const areOfYears = areOneList([...years.keys()]) && !sheets.some(isOfMonth);
  const isPart = areOfYears ? ({ name }: SheetPart) => years.has(name) : isOfMonth;
  return withJoinedSheet(prepared, detectBookImportLayout, isPart);
}
