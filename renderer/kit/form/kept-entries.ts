import { createContext, type SetStateAction, useContext, useReducer, useState } from 'react';

interface KeptEntry {
  value: unknown;
  /** What stood there before anything was typed. */
  start: unknown;
  version: string | number | null | undefined;
  toSave: string | undefined;
}

/** What was typed on the window's pages and isn't saved, by company and name. */
export type KeptEntries = Map<string, KeptEntry>;

/** The frame of the window fills it for one session; the entries stand in memory only. */
export const KeptEntriesContext = createContext<{ entries: KeptEntries; companyId: string } | null>(null);

const placeOf = (companyId: string, name: string) => `${companyId} ${name}`;

export function forgetCompanyEntries(entries: KeptEntries, companyId: string): void {
  for (const place of entries.keys()) if (place.startsWith(placeOf(companyId, ''))) entries.delete(place);
}

export const isChanged = (entries: unknown, start: unknown): boolean =>
  JSON.stringify(entries) !== JSON.stringify(start);

/** What is lost with the session although it was meant to be saved. */
export function unsavedEntries(entries: KeptEntries): string | null {
  const names = new Set(
    [...entries.values()].flatMap(({ toSave, value, start }) =>
      toSave && isChanged(value, start) ? toSave : [],
    ),
  );
  return names.size
    ? `Henüz kaydetmediğiniz girişler var: ${[...names].join(', ')}. Ayrılırsanız kaybolurlar.`
    : null;
}

const resolved = <Value>(next: Value | (() => Value)): Value => (next instanceof Function ? next() : next);

interface Keeping<Value> {
  /** Something was typed here. */
  kept: boolean;
  /** Begins anew with values that nobody typed, such as a stored record's; they aren't kept. */
  begin(value: Value): void;
  /** What stood there when the user began to type, once somebody has saved a newer version. */
  overtaken: { start: Value } | null;
}

interface KeepingOptions {
  /** The page is the same for every company. */
  shared?: boolean;
  /** Of the record that is changed: once a newer one is there, only what the user typed himself is kept. */
  version?: string | number | null;
  /** Names what is meant to be saved, such as "Süreç notu": the user is asked before it is lost. */
  toSave?: string;
}

/**
 * `useState` for what a user types on a page: who leaves the page finds it again when he comes back with the same
 * company, until he signs out. `name` begins with the module ("uyum.kdv") and also tells the record that is changed.
 * Not for passwords.
 */
export function useKeptEntries<Value>(
  name: string,
  initial: Value | (() => Value),
  { shared = false, version, toSave }: KeepingOptions = {},
): [value: Value, set: (next: SetStateAction<Value>) => void, keeping: Keeping<Value>] {
  const context = useContext(KeptEntriesContext);
  const [own] = useState<KeptEntries>(() => new Map());
  const [, redraw] = useReducer((draws: number) => draws + 1, 0);
  const entries = context?.entries ?? own;
  const place = placeOf((!shared && context?.companyId) || '', name);
  const [begun, setBegun] = useState(() => ({ place, version, value: resolved(initial) }));
  const goesOn = begun.place === place && begun.version === version;
  const start = goesOn ? begun : { place, version, value: resolved(initial) };
  if (start !== begun) setBegun(start);
  const entryOf = (): KeptEntry | undefined => {
    const entry = entries.get(place);
    if (!entry || entry.version === version) return entry;
    if (isChanged(entry.value, entry.start) && isChanged(entry.value, start.value)) return entry;
    entries.delete(place);
  };
  const entry = entryOf();
  // Only this place's own setter writes there.
  const typedIn = (of: KeptEntry | undefined) => (of ? (of.value as Value) : start.value);
  return [
    typedIn(entry),
    // Also when the answer to a step comes after the page was left.
    (next) => {
      const before = entryOf();
      const value = next instanceof Function ? next(typedIn(before)) : next;
      entries.set(place, { start: start.value, version, ...before, value, toSave });
      redraw();
    },
    {
      kept: entry !== undefined,
      overtaken: entry && entry.version !== version ? { start: entry.start as Value } : null,
      begin(value) {
        entries.delete(place);
        setBegun({ place, version, value });
      },
    },
  ];
}
