// A new year's uploaded ledgers may know a customer under another code than the one that was linked to him.
import { anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { holdsOn } from '#shared/dates/span.ts';
import { identityKey } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { namedAccounts } from '../../db/stores/belge/ledger-accounts.ts';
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

interface Year {
  from: string;
  names: ReadonlyMap<string, string>;
  /** The codes under which a firm stands on one main account. */
  byName: ReadonlyMap<string, readonly string[]>;
}

const nameKey = (code: string, name = '') => identityKey(anaHesapKodu(code), name);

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
      const names = new Map(
        of.flatMap(({ id }) => namedAccounts(db, id, mains)).map(({ code, name }) => [code, name]),
      );
      return { from, names, byName: Map.groupBy(names.keys(), (code) => nameKey(code, names.get(code))) };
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
    let last = years.find(({ from, names }) => names.has(code) && holdsOn(linkSpan(link), from));
    const name = last?.names.get(code);
    for (const year of years) {
      const { from, names } = year;
      if (!last || from <= last.from || names.get(code) === name) continue;
      const [before, after] = [last, year].map((one) => one.byName.get(nameKey(code, name)) ?? []);
      const [next, another] = after ?? [];
      if (!next || another || before?.length !== 1) continue;
      if (names.has(code)) left.push({ code, customerId: null, from });
      // Who has linked a code that is new in the year has seen whose it is.
      const isLinked =
        !last.names.has(next) && linksOf.get(next)?.some((other) => holdsOn(linkSpan(other), from));
      if (!isLinked) moved.push({ code: next, customerId: link.customerId, from });
      [code, last] = [next, year];
    }
  }
  return [...left, ...moved];
}
