// Whoever owed nothing when a year began isn't in its opening: only its later movements show its new code.
import { anaHesapKodu, canonicalCode } from '../../analiz/accounts/account-code.ts';
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { type EngineEntry, ledgerKeyOf } from './entry.ts';
import { ownNameOf, type Party } from './open-items.ts';

/** Each code with the name that it bears on its main account. */
function* namesOf(entries: Iterable<EngineEntry>): Steps<Map<string, string>> {
  const bySpelling = new Map<string, string>();
  yield* forEachInSteps(entries, (entry) => {
    const key = ledgerKeyOf(entry);
    if (bySpelling.get(key)) return;
    const name = ownNameOf(entry);
    bySpelling.set(key, name && `${anaHesapKodu(entry.accountCode)} ${name}`);
  });
  return new Map(Array.from(bySpelling, ([key, name]) => [canonicalCode(key), name]));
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
  for (const entry of opened) present.set(canonicalCode(ledgerKeyOf(entry)), '');
  const holders = new Map(before.flatMap((party) => party.keys.map((key) => [canonicalCode(key), party])));
  const fresh = Map.groupBy(
    [...present].filter(([code, name]) => name && !holders.has(code)),
    ([, name]) => name,
  );
  if (!fresh.size) return new Map();
  const old = Map.groupBy(yield* namesOf(before.flatMap(({ all }) => all)), ([, name]) => name);
  return new Map(
    [...fresh].flatMap(([name, [[code] = [''], another]]) => {
      const [[last] = [''], namesake] = old.get(name) ?? [];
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
  const codesOf = (names: ReadonlyMap<string, string>) =>
    Map.groupBy(names.keys(), (code) => names.get(code));
  const [old, now] = [codesOf(before), codesOf(present)];
  for (const [code, name] of before) {
    if (!name || present.get(code) === name) continue;
    const [next, another] = now.get(name) ?? [];
    if (next && !another && old.get(name)?.length === 1) carried.set(code, next);
    // A firm that only changed its name keeps its code.
    else if (present.get(code) && old.has(present.get(code))) carried.set(code, null);
  }
  return carried;
}
