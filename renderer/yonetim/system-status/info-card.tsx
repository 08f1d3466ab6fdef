/*
 * Gives cards of labelled facts their shape: InfoCard wraps its children in a description list,
 * and Row supplies one term with its value. Children should therefore be groups of dt and dd.
 */
import type { ReactNode } from 'react';
import { classes } from '#kit/classes.ts';
import { Card } from '#kit/fields/card.tsx';

interface CardProps {
  title: string;
  /** At the right end of the heading. */
  actions?: ReactNode;
  children: ReactNode;
}

export function InfoCard({ title, actions, children }: CardProps) {
  return (
    <Card title={title} actions={actions}>
      <dl className="-my-2 grid divide-y">{children}</dl>
    </Card>
  );
}

interface RowProps {
  label: string;
  mono?: boolean;
  children: ReactNode;
}

/**
 * With mono the value may break at any character, since a long path or code without spaces would
 * otherwise run out of its column.
 */
export function Row({ label, mono, children }: RowProps) {
  return (
    <div className="grid grid-cols-[11rem_minmax(0,1fr)] gap-4 py-2">
      <dt className="text-muted">{label}</dt>
      <dd className={classes('min-w-0', mono && 'break-all font-mono text-xs')}>{children}</dd>
    </div>
  );
}
