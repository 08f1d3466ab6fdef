import { minorToDecimal } from '#shared/money/minor.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatCompactMoney } from '#shared/text/display.ts';
import { classes } from '../classes.ts';

export interface CalendarDay {
  /** "2026-01-31" */
  date: string;
  /** Number of payments. */
  count: number;
  amountMinor?: number;
  currency?: string;
}

const WEEKDAYS = ['Pzt', 'Sal', 'Çar', 'Per', 'Cum', 'Cmt', 'Paz'] as const;
const SHADES = ['bg-accent/10', 'bg-accent/20', 'bg-accent/30', 'bg-accent/45'] as const;

/** The busier the day beside the busiest of its month, the deeper its shade. */
function intensityClass(count: number, most: number): string {
  if (!count || !most) return 'bg-surface';
  return SHADES[Math.ceil((count / most) * SHADES.length) - 1] ?? SHADES[0];
}

/** The days of a month as ISO texts, and how many cells of a week that begins on Monday come before. */
export function monthDays(month: string): { days: string[]; emptyCells: number } {
  const [year = 0, monthNumber = 1] = month.split('-').map(Number);
  const length = new Date(Date.UTC(year, monthNumber, 0)).getUTCDate();
  const days = Array.from({ length }, (_, index) => `${month}-${String(index + 1).padStart(2, '0')}`);
  return { days, emptyCells: (new Date(Date.UTC(year, monthNumber - 1, 1)).getUTCDay() + 6) % 7 };
}

interface Props {
  /** "2026-01" */
  month: string;
  days: readonly CalendarDay[];
  onDayClick?(date: string): void;
}

/** The payments of a month, day by day. */
export function CalendarHeat({ month, days, onDayClick }: Props) {
  const byDate = new Map(days.map((day) => [day.date, day]));
  const most = Math.max(0, ...days.map(({ count }) => count));
  const { days: dates, emptyCells } = monthDays(month);
  return (
    <div className="grid gap-2">
      <p className="font-semibold">{formatMonth(month)}</p>
      <div className="grid grid-cols-7 gap-1">
        {WEEKDAYS.map((name) => (
          <span key={name} aria-hidden className="px-2 text-muted text-xs">
            {name}
          </span>
        ))}
        {emptyCells > 0 && <span style={{ gridColumn: `span ${emptyCells}` }} />}
        {dates.map((date) => (
          <DayCell key={date} day={byDate.get(date) ?? { date, count: 0 }} most={most} onClick={onDayClick} />
        ))}
      </div>
    </div>
  );
}

interface DayProps {
  day: CalendarDay;
  most: number;
  onClick?(date: string): void;
}

function DayCell({ day: { date, count, amountMinor, currency }, most, onClick }: DayProps) {
  const dayText = date.slice(-2);
  const amount =
    amountMinor === undefined ? EMPTY_VALUE : formatCompactMoney(minorToDecimal(amountMinor), currency);
  return (
    <button
      type="button"
      aria-label={`${dayText}. gün: ${count} ödeme`}
      className={classes(
        'grid min-h-16 min-w-0 cursor-default content-between rounded-md border p-2 text-left hover:border-field-border',
        intensityClass(count, most),
      )}
      onClick={() => onClick?.(date)}
    >
      <span className="font-medium text-sm tabular-nums">{Number(dayText)}</span>
      {count > 0 && (
        <span className="break-words text-xs tabular-nums">
          {count} · <span className="whitespace-nowrap">{amount}</span>
        </span>
      )}
    </button>
  );
}
