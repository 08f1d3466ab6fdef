import type { TextLine } from '../../belge/taninma/beyanname/text-lines.ts';
import { labelOfMonths, monthLabel } from '../../sirket/periods/period-label.ts';
import { FOLDED_MONTH_NAMES } from '../../text/dates.ts';

const HEAD_LINES = 80;

const DATE = '\\d{2}[./-](\\d{2})[./-](\\d{4})';
const DATE_RANGE = new RegExp(`${DATE}\\s*[-–]\\s*${DATE}`);
/** Of a day of filing or approval: its year says nothing of the period, and an hour may follow it. */
const FULL_DATE = /\b\d{1,2}[./-]\d{1,2}[./-]\d{4}\b/g;

function periodOfRange({ raw }: TextLine): string | null {
  const [, month, year, lastMonth, lastYear] = DATE_RANGE.exec(raw) ?? [];
  if (!year) return null;
  return labelOfMonths(
    { year: Number(year), month: Number(month) },
    { year: Number(lastYear), month: Number(lastMonth) },
  );
}

/** "2026/01 - 2026/03" */
const MONTH_RANGE = /\b(20\d{2}) ?[/-] ?(\d{1,2}) ?[-–] ?(20\d{2}) ?[/-] ?(\d{1,2})\b/;
/** "2026 / 2. Dönem" */
const NUMBERED_QUARTER = /\b(20\d{2}) ?[/-] ?([1-4]) ?\. ?donem/;
const isMonth = (text: string | undefined) => Number(text) >= 1 && Number(text) <= 12;

function periodOfKeyword({ text }: TextLine, next: TextLine | undefined): string | null {
  if (!/donem|yil|ay/.test(text)) return null;
  const joined = `${text} ${next?.text ?? ''}`.replace(FULL_DATE, '|');
  const [firstYear] = /\b20\d{2}\b/.exec(joined) ?? [];
  if (!firstYear) return null;
  const [, fromYear, from, toYear, to] = MONTH_RANGE.exec(joined) ?? [];
  if (fromYear && toYear && isMonth(from) && isMonth(to))
    return labelOfMonths(
      { year: Number(fromYear), month: Number(from) },
      { year: Number(toYear), month: Number(to) },
    );
  const [, quarterYear, quarter] = NUMBERED_QUARTER.exec(joined) ?? [];
  if (quarterYear) return `${quarterYear}-Q${quarter}`;
  const [, year, number] = /\b(20\d{2}) ?[/-] ?(\d{1,2})\b/.exec(joined) ?? [];
  if (year && isMonth(number)) return monthLabel(year, Number(number));
  const words = joined.split(/\W+/);
  const month = FOLDED_MONTH_NAMES.findIndex((name) => words.includes(name)) + 1;
  return month && text.includes('donem') ? monthLabel(firstYear, month) : null;
}

/** The period that a declaration's first lines name. Quarters and years are only known by their dates. */
export function beyannameDonemiCikar(lines: readonly TextLine[]): string | null {
  const head = lines.slice(0, HEAD_LINES);
  return (
    head.map(periodOfRange).find(Boolean) ??
    head.map((line, index) => periodOfKeyword(line, lines[index + 1])).find(Boolean) ??
    null
  );
}
