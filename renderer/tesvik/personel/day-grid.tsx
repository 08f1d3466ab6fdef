/*
 * Draws one person's month as a table with a single row, one cell for each calendar day. The
 * columns come from the month and not from the records, so days without a record still hold their
 * place. DayGrid looks each date up among the given days, and Cell draws what it finds.
 */
import { monthEnd } from '#shared/dates/months.ts';
import { ARGE_TIME_CATEGORY_LABELS } from '#shared/tesvik/personel/records.ts';
import type { DayCell } from '#shared/tesvik/personel/time.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { minutesText } from './texts.ts';

/**
 * Shortens the unit so that the text fits a narrow day column; only the first match is replaced.
 */
const shortText = (minutes: number) => minutesText(minutes).replace(' saat', ' s');

/**
 * A missing day shows the empty mark and says so in its title, which keeps it apart from a
 * recorded day of zero minutes. Overtime gets a second line only above zero.
 */
function Cell({ date, day }: { date: string; day: DayCell | undefined }) {
  const name = formatDate(date);
  if (!day)
    return (
      <td title={`${name}: kayıt yok`} className="text-muted">
        {EMPTY_VALUE}
      </td>
    );
  const categories = day.categories.map((category) => ARGE_TIME_CATEGORY_LABELS[category]).join(', ');
  return (
    <td title={`${name}: ${categories}`}>
      {shortText(day.normal)}
      {day.overtime > 0 && <div className="text-warning">+{shortText(day.overtime)} fazla</div>}
    </td>
  );
}

interface Props {
  personRef: string;
  month: string;
  days: readonly DayCell[];
}

/** A person's month, one column for each day. */
export function DayGrid({ personRef, month, days }: Props) {
  // Keyed by date for the lookup below; if two entries shared a date, the later one would be
  // shown.
  const byDate = new Map(days.map((day) => [day.date, day]));
  // The last two digits of the month's end give the number of days. For 2024-02 the end is
  // 2024-02-29, so the dates run from 2024-02-01 to 2024-02-29, padded to match the keys of
  // byDate.
  const dates = Array.from(
    { length: Number(monthEnd(month).slice(-2)) },
    (_, index) => `${month}-${String(index + 1).padStart(2, '0')}`,
  );
  return (
    <div className="overflow-x-auto rounded-md border">
      <table className="w-full text-center text-xs tabular-nums [&_td]:min-w-9 [&_td]:border-l [&_td]:px-1 [&_td]:py-1.5 [&_td]:align-top [&_th]:border-l [&_th]:py-1 [&_tr>:first-child]:border-l-0">
        <caption className="sr-only">{`${personRef} için gün gün süre matrisi`}</caption>
        <thead className="bg-sunken text-muted">
          <tr>
            {dates.map((date) => (
              <th key={date} scope="col" className="font-medium">
                {Number(date.slice(-2))}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          <tr>
            {dates.map((date) => (
              <Cell key={date} date={date} day={byDate.get(date)} />
            ))}
          </tr>
        </tbody>
      </table>
    </div>
  );
}
