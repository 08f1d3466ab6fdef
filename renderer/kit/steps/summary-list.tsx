import type { ReactNode } from 'react';

/** What was chosen so far, for the summary beside a wizard; what has no value yet is left out. */
export function SummaryList({ items }: { items: Readonly<Record<string, ReactNode>> }) {
  return (
    <dl className="flex flex-wrap gap-x-8 gap-y-2 text-sm xl:grid [&_dt]:text-muted">
      {Object.entries(items).map(
        ([label, value]) =>
          value && (
            <div key={label}>
              <dt>{label}</dt>
              <dd className="wrap-anywhere">{value}</dd>
            </div>
          ),
      )}
    </dl>
  );
}
