import type { SheetData } from '../../sheets/sheet.ts';
import { formatDate } from '../../text/dates.ts';
import { answerTo, type ReadingAnswers, type ReadingQuestion } from './kontroller/question.ts';
import { readTitleDates, readTitleYear, type TitleDates } from './title-dates.ts';

/** The period for which the user loads the file. */
export interface WantedPeriod {
  startDate: string;
  endDate: string;
}

/** What decides between readings that the file's figures leave open. */
export interface ReadingChoices {
  answers?: ReadingAnswers;
  /** Chosen only after the file was opened. */
  period?: WantedPeriod | null;
  /** The amounts are thousands or millions: rounded to kuruş before they are multiplied, they would be wrong. */
  exact?: boolean;
}

const TITLE_ROWS = 15;

/** The days that the title of a sheet names, or the year in its title or name. */
export function daysOf({ name, rows }: SheetData): TitleDates | null {
  const titleRows = rows.slice(0, TITLE_ROWS);
  const title = readTitleDates(titleRows);
  if (title) return title;
  const year = readTitleYear(titleRows) ?? /(?<!\d)20\d\d(?!\d)/.exec(name)?.[0];
  return year ? { from: `${year}-01-01`, to: `${year}-12-31` } : null;
}

const fits = ({ from, to }: TitleDates, { startDate, endDate }: WantedPeriod) =>
  to === endDate && (from === startDate || from === to);

export interface SheetChoice {
  sheet: SheetData;
  question: ReadingQuestion | null;
}

const labelOf = (sheet: SheetData): string => {
  const days = daysOf(sheet);
  return days ? `${sheet.name} (${formatDate(days.to)})` : sheet.name;
};

/**
 * Of several sheets that might be meant the one for the wanted period, or the latest until that is chosen; where the
 * dates don't tell, the user does.
 */
export function chooseSheet(
  sheets: readonly [SheetData, ...SheetData[]],
  { answers = {}, period }: ReadingChoices,
  key = 'sayfa',
): SheetChoice {
  const question: ReadingQuestion = {
    key,
    text: `Dosyanın ${sheets.length} sayfasında aynı tablo var: ${sheets.map(({ name }) => `“${name}”`).join(', ')}. Hangisi okunsun?`,
    options: sheets.map((sheet) => ({ value: sheet.name, label: labelOf(sheet) })),
  };
  const answer = answerTo(question, answers);
  const answered = sheets.find(({ name }) => name === answer);
  if (answered) return { sheet: answered, question: null };
  const dated = sheets.flatMap((sheet) => {
    const days = daysOf(sheet);
    return days ? [{ sheet, days }] : [];
  });
  const latest = dated
    .map(({ days }) => days.to)
    .sort()
    .at(-1);
  const found = dated.filter(({ days }) => (period ? fits(days, period) : days.to === latest));
  const [only] = found;
  return only && found.length === 1 && dated.length === sheets.length
    ? { sheet: only.sheet, question: null }
    : { sheet: only?.sheet ?? sheets[0], question };
}
