// How companies and banks are recognised by the names that people give them.
import { startsAt, tokenizeQuery } from './tokens.ts';
import {
  DERIVED_MIN_LENGTH,
  EXACT_MIN_LENGTH,
  QUERY_COMPANY_SUFFIXES,
  QUERY_GENERIC_NAME_WORDS,
  reservedWords,
} from './vocabulary.ts';

export interface Names {
  companies: readonly { id: string; code: string | null; name: string }[];
  banks: readonly { id: string; name: string; shortName: string | null }[];
}

export interface Entity {
  key: string;
  type: 'sirket' | 'banka';
  id: string;
  label: string;
}

/**
 * `exact` is true for a full name, a name without its legal forms, a bank's short name or a
 * company's code. The rest are derived forms, which `buildAliases` admits only after comparing
 * them with the names of everyone else.
 */
export interface Alias {
  tokens: readonly string[];
  entity: Entity;
  exact: boolean;
}

/** Without its legal forms; a name that is nothing else stays whole. */
export function stripSuffixes(tokens: readonly string[]): readonly string[] {
  // The ending must be shorter than the name, so at least one token survives. The call repeats on
  // the rest because legal forms stack: "anadolu tekstil sanayi ve ticaret a s" loses "a s", then
  // "sanayi ve ticaret", and ends as "anadolu tekstil".
  const suffix = QUERY_COMPANY_SUFFIXES.value.find(
    (ending) => tokens.length > ending.length && startsAt(tokens, tokens.length - ending.length, ending),
  );
  return suffix ? stripSuffixes(tokens.slice(0, -suffix.length)) : tokens;
}

const GENERIC = new Set<string>(QUERY_GENERIC_NAME_WORDS.value);
const withoutGeneric = (tokens: readonly string[]) => tokens.filter((token) => !GENERIC.has(token));

/** "Vakıf Bankası" is how people call the "VakıfBank". */
const spelledApart = (tokens: readonly string[]) =>
  tokens.flatMap((token) => (/.{3}bank$/.test(token) ? [token.slice(0, -4), 'bankasi'] : token));

function sequencesOf(type: Entity['type'], id: string, name: string, short: string | null) {
  const full = tokenizeQuery(name);
  const stripped = stripSuffixes(full);
  const shortened = tokenizeQuery(short ?? '');
  const isBank = type === 'banka';
  // Joining the tokens lets the set drop equal sequences. The minimum counts characters of the
  // joined text, spaces included, so empty sequences fall out here; an empty alias would match at
  // every position in `startsAt`.
  const texts = (sequences: (readonly string[])[], least: number) =>
    new Set(sequences.map((tokens) => tokens.join(' ')).filter((text) => text.length >= least));
  return {
    entity: { key: `${type}:${id}`, type, id, label: (isBank && short) || name },
    exact: texts([full, stripped, shortened], EXACT_MIN_LENGTH),
    derived: texts(
      [
        withoutGeneric(stripped),
        isBank ? withoutGeneric(shortened) : [],
        ...(isBank ? [stripped, shortened].map(spelledApart) : []),
        // "Garanti Bankası" of "Türkiye Garanti Bankası"
        isBank ? stripped.slice(stripped.findIndex((token) => !GENERIC.has(token))) : [],
        ...full.map((_, index) => full.slice(0, index + 1)),
      ],
      DERIVED_MIN_LENGTH,
    ),
  };
}

/** A shortened name counts only when it can mean nobody and nothing else. */
export function buildAliases({ companies, banks }: Names): Alias[] {
  const all = [
    ...companies.map(({ id, name, code }) => sequencesOf('sirket', id, name, code)),
    ...banks.map(({ id, name, shortName }) => sequencesOf('banka', id, name, shortName)),
  ];
  // Exact names of everybody are blocked as derived ones, the entity's own included, so no entity
  // gets the same text twice.
  const taken = new Set([...reservedWords(), ...all.flatMap(({ exact }) => [...exact])]);
  // Each `derived` is a set, so an entity adds a text once and the group's length is the number of
  // entities that share it. "anadolu" begins two company names in the tests, has two owners and
  // becomes nobody's alias.
  const owners = Map.groupBy(
    all.flatMap(({ derived }) => [...derived]),
    (text) => text,
  );
  return all.flatMap(({ entity, exact, derived }) => {
    const own = [...derived].filter((text) => !taken.has(text) && owners.get(text)?.length === 1);
    return [...exact, ...own].map((text) => ({ tokens: text.split(' '), entity, exact: exact.has(text) }));
  });
}

const findHits = (tokens: readonly string[], aliases: readonly Alias[]) =>
  aliases.flatMap((alias) =>
    tokens.flatMap((_, start) =>
      startsAt(tokens, start, alias.tokens) ? { ...alias, start, length: alias.tokens.length } : [],
    ),
  );

/** The longest names that don't overlap, in the question's order, each with everyone whom it may mean. */
export function matchEntities(tokens: readonly string[], aliases: readonly Alias[]) {
  // At equal length an exact name beats a derived one, wherever it stands. In "Ada Yapı Kredi" the
  // bank's "yapi kredi" therefore wins over "ada yapi", which overlaps it and is dropped, and the
  // company is still found by its code "ada".
  const hits = findHits(tokens, aliases).sort(
    (a, b) => b.length - a.length || Number(b.exact) - Number(a.exact) || a.start - b.start,
  );
  const kept: typeof hits = [];
  for (const hit of hits)
    if (kept.every(({ start, length }) => hit.start >= start + length || hit.start + hit.length <= start))
      kept.push(hit);
  // Candidates come from all hits on the same span, not from the kept ones: a second owner of the
  // same words overlaps the first and was never kept.
  return kept
    .sort((a, b) => a.start - b.start)
    .map(({ start, length, entity }) => ({
      start,
      length,
      entity,
      candidates: hits.filter((hit) => hit.start === start && hit.length === length).map((hit) => hit.entity),
    }));
}
