// A new year's uploaded ledgers may know a customer under another code than the one that was linked to him.
import { anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { holdsOn } from '#shared/dates/span.ts';
import { identityKey } from '#shared/text/folding.ts';
import { partyKey } from '#shared/text/party-key.ts';
import type { Db } from '../../db/connection.ts';
import { type NamedAccount, namedAccounts } from '../../db/stores/belge/ledger-accounts.ts';
import { listLedgerBatches } from '../../db/stores/belge/ledger-batches.ts';
import { type CustomerLedgerLinkRow, linkSpan } from '../../db/stores/musteri/customer-ledger-links.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';

/** Whose a code is from a day on, whatever was linked to it before. */
export interface MovedCode {
  code: string;
  /** Nobody's whom a user has linked. */
  customerId: string | null;
  from: string;
}

type Names = ReturnType<typeof namesOf>;

interface Year {
  from: string;
  /** By what the year's first uploads call them, and by what its last ones do: a firm may be renamed in between. */
  first: Names;
  last: Names;
}

const nameKey = (code: string, name = '') => identityKey(anaHesapKodu(code), name);
/** Another program may spell a legal form out, shorten it or cut it off. */
const firmKey = (code: string, name = '') => nameKey(code, partyKey(name) || name);

/** The names of the codes, and the codes under which a firm stands on one main account. */
function namesOf(accounts: readonly NamedAccount[]) {
  const names = new Map(accounts.map(({ code, name }) => [code, name]));
  const bearers = (keyOf: typeof nameKey) =>
    Map.groupBy(names.keys(), (code) => keyOf(code, names.get(code)));
  return { names, byName: bearers(nameKey), byFirm: bearers(firmKey) };
}

/** Under which code a firm that alone bears its name in both goes on; none where none or several do. */
function codeIn(after: Names, before: Names, code: string, name: string): string | undefined {
  const only = (of: 'byName' | 'byFirm', key: string) => {
    const [next, another] = after[of].get(key) ?? [];
    return another || before[of].get(key)?.length !== 1 ? undefined : next;
  };
  return only('byName', nameKey(code, name)) ?? only('byFirm', firmKey(code, name));
}

interface Upload {
  id: string;
  /** The first day of its fiscal year. */
  from: string;
}

function uploadsOf(db: Db, companyId: string): Upload[] {
  const years = companyYears(db, companyId);
  return listLedgerBatches(db, { companyIds: [companyId], kind: 'muavin' }).flatMap(
    ({ batch: { id, source, periodStart } }) =>
      periodStart && source === 'excel' ? { id, from: years.fiscalYearAt(periodStart).startDate } : [],
  );
}

/** What the uploads of each fiscal year call the accounts of the given groups, the oldest year first. */
const yearsOf = (db: Db, uploads: readonly Upload[], mains: readonly string[]): Year[] =>
  [...Map.groupBy(uploads, ({ from }) => from)]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([from, of]) => {
      const newestFirst = of.map(({ id }) => namedAccounts(db, id, mains));
      return { from, first: namesOf(newestFirst.flat()), last: namesOf(newestFirst.reverse().flat()) };
    });

/** The last answer: it is asked for with each list. */
const lastMoved = new WeakMap<Db, { of: string; moved: readonly MovedCode[] }>();

/** A firm that alone bears its name in two years goes on under the code that the later one gives it. */
export function movedCodes(
  db: Db,
  companyId: string,
  links: readonly CustomerLedgerLinkRow[],
): readonly MovedCode[] {
  const codes = links.map(({ counterpartyCode }) => canonicalCode(counterpartyCode));
  const mains = [...new Set(codes.filter((code) => /^\d{3}/.test(code)).map(anaHesapKodu))].sort();
  const uploads = mains.length ? uploadsOf(db, companyId) : [];
  if (new Set(uploads.map(({ from }) => from)).size < 2) return [];
  const of = JSON.stringify([uploads, links.map(({ id, version }) => [id, version])]);
  const last = lastMoved.get(db);
  const moved = last?.of === of ? last.moved : movedIn(yearsOf(db, uploads, mains), links);
  lastMoved.set(db, { of, moved });
  return moved;
}

function movedIn(years: readonly Year[], links: readonly CustomerLedgerLinkRow[]): MovedCode[] {
  const linksOf = Map.groupBy(links, ({ counterpartyCode }) => canonicalCode(counterpartyCode));
  const [left, moved]: [MovedCode[], MovedCode[]] = [[], []];
  for (const link of links) {
    let code = canonicalCode(link.counterpartyCode);
    let known = years.find(({ from, first }) => first.names.has(code) && holdsOn(linkSpan(link), from));
    for (const { from, first, last } of years) {
      if (!known || from <= known.from) continue;
      const before = known.last;
      const name = before.names.get(code) ?? '';
      const holder = first.names.get(code);
      const next = holder === name ? code : codeIn(first, before, code, name);
      if (next !== code && holder) {
        // Also where the firm itself is gone, its code may be one's who had another before.
        const isGiven = next || (codeIn(before, first, code, holder) ?? code) !== code;
        if (isGiven) left.push({ code, customerId: null, from });
      }
      if (!next) continue;
      // Who has linked a code that is new in the year has seen whose it is.
      const isLinked =
        !before.names.has(next) && linksOf.get(next)?.some((other) => holdsOn(linkSpan(other), from));
      if (next !== code && !isLinked) moved.push({ code: next, customerId: link.customerId, from });
      [code, known] = [next, { from, first, last }];
    }
  }
  return [...left, ...moved];
}
