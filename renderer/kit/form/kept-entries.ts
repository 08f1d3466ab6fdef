import { createContext, type SetStateAction, useContext, useReducer, useState } from 'react';

/** What was typed on the window's pages and isn't saved, by company and name. */
export type KeptEntries = Map<string, { value: unknown }>;

/** The frame of the window fills it for one session; the entries stand in memory only. */
export const KeptEntriesContext = createContext<{ entries: KeptEntries; companyId: string } | null>(null);

const placeOf = (companyId: string, name: string) => `${companyId} ${name}`;

export function forgetCompanyEntries(entries: KeptEntries, companyId: string): void {
  for (const place of entries.keys()) if (place.startsWith(placeOf(companyId, ''))) entries.delete(place);
}

const resolved = <Value>(next: Value | (() => Value)): Value => (next instanceof Function ? next() : next);

interface Keeping<Value> {
  /** Something was typed here. */
  kept: boolean;
  /** Begins anew with values that nobody typed, such as a stored record's; they aren't kept. */
  begin(value: Value): void;
}

/**
 * `useState` for what a user types on a page: who leaves the page finds it again when he comes back with the same
 * company, until he signs out. `name` begins with the module ("uyum.kdv") and also tells the record that is changed,
 * with its version; a page that is the same for every company says `shared`. Not for passwords.
 */
export function useKeptEntries<Value>(
  name: string,
  initial: Value | (() => Value),
  { shared = false } = {},
): [value: Value, set: (next: SetStateAction<Value>) => void, keeping: Keeping<Value>] {
  const context = useContext(KeptEntriesContext);
  const [own] = useState<KeptEntries>(() => new Map());
  const [, redraw] = useReducer((draws: number) => draws + 1, 0);
  const entries = context?.entries ?? own;
  const place = placeOf((!shared && context?.companyId) || '', name);
  const [begun, setBegun] = useState(() => ({ place, value: resolved(initial) }));
  const start = begun.place === place ? begun : { place, value: resolved(initial) };
  if (start !== begun) setBegun(start);
  const current = (): Value => {
    const entry = entries.get(place);
    // Only this place's own setter writes there.
    return entry ? (entry.value as Value) : start.value;
  };
  return [
    current(),
    // Also when the answer to a step comes after the page was left.
    (next) => {
      entries.set(place, { value: next instanceof Function ? next(current()) : next });
      redraw();
    },
    {
      kept: entries.has(place),
      begin(value) {
        entries.delete(place);
        setBegun({ place, value });
      },
    },
  ];
}
