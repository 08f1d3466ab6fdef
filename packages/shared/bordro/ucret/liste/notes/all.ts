// All that the user of a staff list is told of it, in this order.
import * as bases from './of-bases.ts';
import * as columns from './of-columns.ts';
import * as days from './of-days.ts';
import * as file from './of-file.ts';
import * as payments from './of-payments.ts';
import * as people from './of-people.ts';
import * as wages from './of-wages.ts';
import type { Note, Told } from './told.ts';

/**
 * The order here is the order in which the user reads the notes, and a note missing from this
 * array is never told. The two arrow functions pass on texts that were already gathered while
 * reading, so that they keep their place among the others.
 */
const NOTES: readonly Note[] = [
  file.otherSheet,
  file.bonusesAlone,
  file.otherMeasure,
  file.otherMonth,
  file.severalEmployers,
  file.hiddenRows,
  file.otherLists,
  people.joinedLists,
  people.skippedRows,
  people.partTimeDays,
  people.otherTotal,
  people.daysOfWork,
  people.untaxedWork,
  people.perhapsNobody,
  people.sumsBesideNames,
  file.withdrawnRows,
  file.mergedCells,
  file.daysElsewhere,
  people.repeatedPeople,
  payments.openBonuses,
  ({ ownSums }) => ownSums,
  ({ reading }) => reading.people.notes(),
  wages.withoutNames,
  wages.yearlyWages,
  wages.openRaises,
  payments.indemnities,
  payments.missedPay,
  payments.paymentsLeftOut,
  wages.perhapsNet,
  wages.wagesOfLastMonth,
  bases.otherLaws,
  days.partsOfMonth,
  days.missedBesideDates,
  days.moreThanDates,
  payments.bonusesInWords,
  payments.paymentsOfTotal,
  days.openRemarks,
  days.daysOfLastMonth,
  wages.otherGross,
  wages.sharesOfMonth,
  wages.perhapsOfMonth,
  payments.hoursOfOvertime,
  bases.openBases,
  bases.openDegrees,
  columns.unreadColumns,
];

/**
 * A note may give one text, a list, or nothing. The first flatMap opens the lists, the second
 * drops null, undefined, false and empty texts: [false, "a", false] leaves just "a".
 */
export const notesOf = (told: Told): string[] =>
  NOTES.flatMap((note) => note(told)).flatMap((text) => text || []);
