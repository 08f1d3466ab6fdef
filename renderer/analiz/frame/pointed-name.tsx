import { bringIntoSight } from '#kit/table/pointed-row.ts';

/** A row's name, marked and brought into sight when a link has led to that row. */
export function PointedName({ name, pointed }: { name: string; pointed: boolean }) {
  if (!pointed) return name;
  return (
    <mark ref={bringIntoSight} className="rounded-sm bg-accent-soft px-1 font-semibold text-inherit">
      {name}
    </mark>
  );
}
