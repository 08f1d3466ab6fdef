import type { DecimalInput } from '#shared/money/decimal.ts';
import type { FigureStatus } from '#shared/money/figure.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { formatMoney } from '#shared/text/display.ts';
import { classes } from '../classes.ts';
import { EstimateMark } from './estimate-mark.tsx';
import { Figure } from './figure.tsx';
import { type FigureRecord, type FigureSource, isNegative } from './format-figure.ts';
import { MissingChip } from './missing-chip.tsx';

interface Props {
  /** Kuruş; goes before `amount`. */
  minor?: number | bigint | null;
  amount?: DecimalInput | null;
  /** Goes before both. */
  figure?: FigureRecord;
  currency?: string;
  status?: FigureStatus;
  onOpenSource?(source: FigureSource): void;
  className?: string;
}

/** An amount in a table. */
export function MoneyCell({
  minor,
  amount,
  figure,
  currency = 'TRY',
  status,
  onOpenSource,
  className,
}: Props) {
  if (figure)
    return (
      <Figure
        value={figure}
        format="money"
        currency={currency}
        onOpenSource={onOpenSource}
        className={className}
      />
    );
  const cell = classes('block whitespace-nowrap text-right tabular-nums', className);
  if (status === 'eksik')
    return (
      <span className={cell}>
        <MissingChip />
      </span>
    );
  const value = minor === null || minor === undefined ? amount : minorToDecimal(minor);
  return (
    <span className={classes(cell, isNegative(value) && 'text-danger')}>
      {status === 'tahmini' && <EstimateMark />}
      {formatMoney(value, currency)}
      {status === 'kismi' && '*'}
    </span>
  );
}
