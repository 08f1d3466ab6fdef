import type { ComponentProps } from 'react';
import { classes } from '../classes.ts';

export function Card({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="card"
      className={classes('rounded-lg border bg-surface p-4 shadow-raised', className)}
      {...props}
    />
  );
}

/** Holds the place of something still loading; it takes the size of what will stand there. */
export function Skeleton({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="skeleton"
      aria-hidden
      className={classes('animate-pulse rounded-md bg-border/60', className)}
      {...props}
    />
  );
}
