import { addMonths } from '../../dates/months.ts';
import { formatMonth } from '../../text/dates.ts';
import { formatMoneyMinor } from '../../text/display.ts';

/** Whose premiums of the month lack what the ceiling of the month before left of a bonus (5510 md. 80/1-d). */
export function leftOverNote(
  period: string,
  left: readonly { name?: string | undefined; minor: number }[],
): string[] {
  const named = left.map(({ name, minor }) => [name, formatMoneyMinor(minor)].filter(Boolean).join(' '));
  return named.length
    ? [
        `${formatMonth(addMonths(period, -1))} ayının prim üst sınırına sığmayan ek ödemeler (${named.join(', ')}), son iki ayda ödenmiş ikramiye gibi ücret dışı ödemelerse bu ayın primine girer; “Devreden ek ödeme” alanına yazın.`,
      ]
    : [];
}
