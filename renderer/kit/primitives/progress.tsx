/*
 * Draws a progress bar by sliding a full-width fill to the left inside a clipped track: a value of
 * 30 gives translateX(-70%). Without a value the fill is wholly out of sight and aria-valuenow is
 * left out, which tells assistive technology that the progress is unknown.
 */
import type { ComponentProps } from 'react';
import { classes } from '../classes.ts';

interface Props extends ComponentProps<'div'> {
  /** 0 to 100. */
  value?: number | null;
  /** For a bar that tells a status by its colour. */
  barClassName?: string;
}

export function Progress({ value, className, barClassName, ...props }: Props) {
  return (
    <div
      role="progressbar"
      data-slot="progress"
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={value ?? undefined}
      className={classes('h-1.5 overflow-hidden rounded-full bg-border', className)}
      {...props}
    >
      <div
        className={classes('size-full rounded-full bg-accent transition-transform', barClassName)}
        style={{ transform: `translateX(-${100 - (value ?? 0)}%)` }}
      />
    </div>
  );
}
