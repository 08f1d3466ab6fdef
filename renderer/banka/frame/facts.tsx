/*
 * Lays labelled values out in a grid with as many columns as the width allows; an empty, null or
 * undefined value keeps its label and shows EMPTY_VALUE.
 */
import type { ReactNode } from 'react';
import { EMPTY_VALUE } from '#shared/text/display.ts';

/** A record's values under their labels. */
export function Facts({ items }: { items: Readonly<Record<string, ReactNode>> }) {
  return (
    <dl className="grid grid-cols-[repeat(auto-fill,minmax(10rem,1fr))] gap-x-6 gap-y-3 text-sm">
      {Object.entries(items).map(([label, value]) => (
        <div key={label}>
          <dt className="text-muted text-xs">{label}</dt>
          <dd className="wrap-anywhere tabular-nums">{value || EMPTY_VALUE}</dd>
        </div>
      ))}
    </dl>
  );
}
