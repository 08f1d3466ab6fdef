import { isValidIsoDate } from '../../dates/iso-date.ts';
import { cellText, type Row } from '../../sheets/sheet.ts';
import { foldChars } from '../../text/folding.ts';

/** The days that a file says it covers; both are the same for a statement as of one day. */
export interface TitleDates {
  from: string;
  to: string;
}

const DATE = /(?<![\d.,])(?:(\d{1,2})[./](\d{1,2})[./](\d{4})|(\d{4})-(\d\d)-(\d\d))(?![\d,])/g;
/** The day on which the file was made says nothing of its books. */
const PRINTED_ON = /(rapor|dokum|baski|basim|yazdirma|duzenleme|olusturma|cikti)\w* (tarih|zaman)\w*\W*$/;
const AS_OF = /^\W*(tarih\w* )?(itibar|tarihli)/;

function datesOfRow(row: Row): { date: string; asOf: boolean }[] {
  const text = foldChars(row.map(cellText).join(' '));
  return [...text.matchAll(DATE)].flatMap(({ 0: found, index, ...parts }) => {
    const [day = '', month = '', year] = parts[1]
      ? [parts[1], parts[2], parts[3]]
      : [parts[6], parts[5], parts[4]];
    const date = `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`;
    if (!isValidIsoDate(date) || PRINTED_ON.test(text.slice(0, index))) return [];
    return { date, asOf: AS_OF.test(text.slice(index + found.length)) };
  });
}

/** A date that stands alone may be that of the printout, so it counts only where the title says "as of". */
export function readTitleDates(titleRows: readonly Row[]): TitleDates | null {
  const rows = titleRows.map(datesOfRow);
  const apart = rows.flat();
  // Below the day of a balance sheet often stands that of its printout.
  const range = rows.find((dates) => dates.length >= 2) ?? (apart[0]?.date.endsWith('-01') ? apart : []);
  const [first, second] = range;
  if (first && second && first.date <= second.date) {
    // "31.12.2024 | 31.12.2025" are two columns.
    const isCompared = first.date.slice(4) === second.date.slice(4);
    return { from: isCompared ? second.date : first.date, to: second.date };
  }
  const day = rows.flat().find(({ asOf }) => asOf)?.date;
  return day ? { from: day, to: day } : null;
}
