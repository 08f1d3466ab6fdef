/*
 * Shows a price's daily change as signed, coloured text, or the empty mark when there is none.
 */
import { classes } from '#kit/classes.ts';
import { D, HUNDRED } from '#shared/money/decimal.ts';
import { EMPTY_VALUE, formatPercent } from '#shared/text/display.ts';

/** By how many per cent a price has changed in a day. */
export function ChangeCell({ value }: { value: string | null }) {
  if (value === null) return <span className="text-muted">{EMPTY_VALUE}</span>;
  // The value comes in per cent, but formatPercent is given a share: '2.5' goes in as 0.025.
  const change = D(value);
  // The plus is added by hand for a rise; zero gets neither sign nor colour.
  const text = `${change.greaterThan(0) ? '+' : ''}${formatPercent(change.dividedBy(HUNDRED), 2)}`;
  return (
    <span
      role="img"
      aria-label={`24 saatlik değişim ${text}`}
      className={classes(
        'tabular-nums',
        change.greaterThan(0) && 'text-success',
        change.lessThan(0) && 'text-danger',
      )}
    >
      {text}
    </span>
  );
}
