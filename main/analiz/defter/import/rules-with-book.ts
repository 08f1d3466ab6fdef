// What the reader of a list is told of its user's book and of what he has said before.
import { findReplaced } from '#shared/analiz/defter/import/again/corrected-list.ts';
import { categoryOf } from '#shared/analiz/defter/import/again/typed-entries.ts';
import { contentOf, numberOf } from '#shared/analiz/defter/import/book/duplicates.ts';
import { monthsWithIncome } from '#shared/analiz/defter/import/book/other-lists.ts';
import { entriesOfList } from '#shared/analiz/defter/import/headings/chosen-columns.ts';
import { besideOpenColumn } from '#shared/analiz/defter/import/headings/open-columns.ts';
import type { ImportRules } from '#shared/analiz/defter/import/imported-rows.ts';
import { isPlacesRent } from '#shared/analiz/defter/import/judged/home-rents.ts';
import { isTakenOff } from '#shared/analiz/defter/import/payroll/support-taken-off.ts';
import { isUntaxedRent } from '#shared/analiz/defter/import/payroll/taxes-beside.ts';
import { isCountedBeside } from '#shared/analiz/defter/import/payroll/taxes-paid.ts';
import type { defterOnizle } from '#shared/contracts/analiz/defter-ice-aktar.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { atOnce } from '#shared/data/steps.ts';
import { addMonthsClamped } from '#shared/dates/months.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';
import {
  type BookEntryRow,
  listBookedNames,
  listParties,
  listTaxedEntries,
  listUnnamedCosts,
} from '../../../db/stores/analiz/books.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { directExpenseLimit } from '../direct-limit.ts';
import { writtenAfter, writtenBefore, writtenInSteps } from '../year.ts';
import { answersOf } from './answers.ts';
import { type Asked, ownRowsOf } from './asked-list.ts';
import { cancelledOf, MONTHS_OF_PAYMENT, MONTHS_OF_RETURN } from './book-sums.ts';
import { returnsTold } from './returns-told.ts';

/** What staff costs is paid by wages, premiums and taxes of other sums: a bank has these, whoever has written the cost. */
const isOfStaff = (entry: BookEntryRow): boolean =>
  entry.kind === 'gider' &&
  (['personel', 'sgk'].includes(categoryOf(entry)) ||
    /\bisveren\b/.test(normalizeImportText(entry.description)));

/** From wages, rents and fees taxes are withheld, which are paid with those of the whole quarter. */
const isTaxedByReturn = (entry: BookEntryRow): boolean =>
  isOfStaff(entry) || isUntaxedRent(entry) || (entry.kind === 'gider' && entry.withholdingMinor > 0);

/**
 * Builds the reader's rules in layers: what the request gave, then what the stores know of the
 * company, then what answersOf recalls of this list and of the company's other lists. Entries
 * around the period are gathered once as ofMonths and narrowed from there for the fields that need
 * them.
 */
export function rulesWithBook(
  { session, sheet, sheetIndex, period, rules }: Asked,
  { companyId, leftOut, asksAgain }: InputOf<typeof defterOnizle>,
  ctx: HandlerContext,
): ImportRules {
  const { db } = ctx;
  const { headerRow, mapping } = rules;
  // Booked names, taxed entries and unnamed costs are looked up from twelve months before the
  // period's start: a period from 2024-01-01 looks back to 2023-01-01.
  const lastYear = addMonthsClamped(period.startDate, -12);
  const limit = directExpenseLimit(db, period);
  const written = atOnce(writtenInSteps(db, period));
  const cancelled = cancelledOf(db, period);
  const replaced = findReplaced(cancelled, written, new Set(), cancelled);
  const isBeside = besideOpenColumn(sheet.rows, headerRow, mapping);
  // Here said is what was answered for this list, while otherLists holds what the company's other
  // lists left. There may be no formerList, which is why later reads of it use a question mark.
  const { list, own: formerList, otherLists, said } = answersOf(ctx, session, sheetIndex, rules.bookType);
  // Two accounts may have the same headings.
  const lists = [formerList, ...otherLists];
  const paidLately = addMonthsClamped(period.startDate, -MONTHS_OF_PAYMENT);
  // Two spans meet here. Entries from paidLately on, that day included, are taken whatever they
  // are; older ones, back to MONTHS_OF_RETURN, only if isTaxedByReturn holds, as their taxes may
  // be paid months later. The period's own entries and those shortly after it follow without a
  // filter. Dates are compared as text, which needs year, month and day in that order.
  const ofMonths = [
    ...writtenBefore(db, period, MONTHS_OF_RETURN).filter(
      (entry) => entry.entryDate >= paidLately || isTaxedByReturn(entry),
    ),
    ...written,
    ...writtenAfter(db, period, MONTHS_OF_PAYMENT),
  ];
  // Entries typed by hand ('elle') are dropped unless they are of staff, taken off or counted
  // beside; entries of other sources pass that test at once. What isBeside finds is dropped in
  // either case, even if it came from a list.
  const listed = ofMonths.filter(
    (entry) =>
      (entry.source !== 'elle' || isOfStaff(entry) || isTakenOff(entry) || isCountedBeside(entry)) &&
      !isBeside(entry),
  );
  // The same rows twice: once with the columns said for this list, once without them.
  const given = ownRowsOf(session, sheetIndex, session.said?.[list]);
  const whole = ownRowsOf(session, sheetIndex);
  // The order matters: a field named below replaces one of the same name in rules. The two
  // conditional spreads leave their field untouched when there are no rows, instead of setting it
  // to something empty. When asksAgain is set, earlier refusals are withheld, so the reader judges
  // those rows anew. Moved and settled sums come from this list and the others, but card sales and
  // proceeds only from the others.
  return {
    ...rules,
    ...(given && { given }),
    ...(whole && { whole }),
    booked: listBookedNames(db, companyId, lastYear),
    parties: listParties(db, companyId),
    invoices: listTaxedEntries(db, companyId, lastYear),
    listed,
    rents: ofMonths.filter((entry) => entry.kind === 'gider' && isPlacesRent(entry)),
    ofSameList: entriesOfList(session.fileName, formerList, otherLists, listed),
    charges: listUnnamedCosts(db, companyId, lastYear),
    moved: lists.flatMap((list) => list?.moved ?? []),
    earnedElsewhere: monthsWithIncome(otherLists),
    written: new Set(written.map(contentOf)),
    replaced: new Set(replaced.flatMap((document) => document.known).map(contentOf)),
    withdrawn: cancelled,
    typedNumbers: written.flatMap((entry) => (entry.source === 'elle' ? numberOf(entry) || [] : [])),
    directLimitMinor: limit && decimalToMinor(limit.value),
    duties: returnsTold(db, period),
    leftOut,
    refused: asksAgain ? [] : said.refused,
    isDutyTold: said.choice?.isDutyTold,
    settledBefore: lists.flatMap((list) => list?.paid ?? []),
    ofCards: {
      sold: otherLists.flatMap(({ choice }) => choice?.cards ?? []),
      paid: otherLists.flatMap(({ proceeds }) => proceeds.filter(({ isLate }) => !isLate)),
      late: otherLists.flatMap(({ proceeds }) => proceeds.filter(({ isLate }) => isLate)),
    },
  };
}
