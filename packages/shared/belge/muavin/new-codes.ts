// Whoever owed nothing when a year began isn't in its opening: only its later movements show its new code.
import { anaHesapKodu, canonicalCode } from '../../analiz/accounts/account-code.ts';
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { type EngineEntry, ledgerKeyOf } from './entry.ts';
import { ownNameOf, type Party } from './open-items.ts';

/** Each code with the names that it bears on its main accounts: some programs give one code to claims and debts. */
function* namesOf(entries: Iterable<EngineEntry>): Steps<Map<string, ReadonlySet<string>>> {
  const bySpelling = new Map<string, Map<string, string>>();
  yield* forEachInSteps(entries, (entry) => {
    const key = ledgerKeyOf(entry);
    const names = bySpelling.get(key) ?? new Map<string, string>();
    bySpelling.set(key, names);
    if (names.get(entry.accountCode)) return;
    const name = ownNameOf(entry);
    names.set(entry.accountCode, name && `${anaHesapKodu(entry.accountCode)} ${name}`);
  });
  return new Map(
    Array.from(bySpelling, ([key, names]) => [
      canonicalCode(key),
      new Set([...names.values()].filter(Boolean)),
    ]),
  );
}

type Names = ReadonlyMap<string, ReadonlySet<string>>;

const codesByName = (names: Names): ReadonlyMap<string, readonly string[]> =>
  new Map(
    Array.from(
      Map.groupBy(
        [...names].flatMap(([code, own]) => Array.from(own, (name) => ({ code, name }))),
        ({ name }) => name,
      ),
      ([name, all]) => [name, all.map(({ code }) => code)],
    ),
  );

/** The codes that a counterparty had for its claims and for its debts, where an opening has both under one. */
export function* codesUnited(
  before: readonly EngineEntry[],
  openings: readonly EngineEntry[],
): Steps<readonly string[][]> {
  const united = [...(yield* namesOf(openings)).values()].filter(({ size }) => size > 1);
  if (!united.length) return [];
  const old = codesByName(yield* namesOf(before));
  return united.map((names) => [
    ...new Set(
      Array.from(names, (name) => old.get(name) ?? []).flatMap(([only = '', another]) =>
        another || !only ? [] : only,
      ),
    ),
  ]);
}

/**
 * The codes that first appear after an opening, each with the counterparty whose code of the same name is gone since. Where
 * two bear the name, nobody can tell.
 */
export function* newCodesOf(
  before: readonly Party[],
  opened: readonly EngineEntry[],
  since: readonly EngineEntry[],
): Steps<ReadonlyMap<string, Party>> {
  const present = yield* namesOf(since);
  for (const entry of opened) present.set(canonicalCode(ledgerKeyOf(entry)), new Set());
  const holders = new Map(before.flatMap((party) => party.keys.map((key) => [canonicalCode(key), party])));
  const fresh = codesByName(new Map([...present].filter(([code]) => !holders.has(code))));
  if (!fresh.size) return new Map();
  const old = codesByName(yield* namesOf(before.flatMap(({ all }) => all)));
  return new Map(
    [...fresh].flatMap(([name, [code = '', another]]) => {
      const [last = '', namesake] = old.get(name) ?? [];
      const party = another || namesake || present.has(last) ? undefined : holders.get(last);
      return party ? [[code, party] as const] : [];
    }),
  );
}

/**
 * Under which codes a new year's movements carry on the counterparties of the last one, by their old codes; null for one whose
 * code is another's now, and who has no movements yet.
 */
export function* codesCarriedOn(
  last: readonly EngineEntry[],
  since: readonly EngineEntry[],
): Steps<ReadonlyMap<string, string | null>> {
  const present = yield* namesOf(since);
  const carried = new Map<string, string | null>();
  if (!present.size) return carried;
  const before = yield* namesOf(last);
  const [old, now] = [codesByName(before), codesByName(present)];
  for (const [code, [name]] of before) {
    const today = present.get(code);
    if (!name || today?.has(name)) continue;
    const [next, another] = now.get(name) ?? [];
    if (next && !another && old.get(name)?.length === 1) carried.set(code, next);
    // A firm that only changed its name keeps its code.
    else if (today && [...today].some((own) => old.has(own))) carried.set(code, null);
  }
  return carried;
}
