// A new chart of accounts gives customers and suppliers other codes. What users linked to the old ones goes on.
import { anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { accountNameKey } from '#shared/analiz/accounts/carried.ts';
import { dividedBy, holdsOn, meets, type Span } from '#shared/dates/span.ts';
import { formatPeriod } from '#shared/sirket/periods/periods.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { foldText } from '#shared/text/folding.ts';
import { partyKey, sharesWord } from '#shared/text/party-key.ts';
import type { Db } from '../../db/connection.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import {
  bankAccounts,
  customerLedgerLinks,
  customers,
  groupEliminations,
  trialBalances,
} from '../../db/schema/index.ts';
import { accountNames, listTrialBalanceLines } from '../../db/stores/analiz/trial-balance-lines.ts';
import { guncelMizan, type TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { listBankAccounts } from '../../db/stores/banka/banks.ts';
import { ledgerCodeOn, withOtherCode } from '../../db/stores/banka/ledger-codes.ts';
import { getActiveJournalImport } from '../../db/stores/belge/journal-imports.ts';
import { heldBooks } from '../../db/stores/belge/journal-opening.ts';
import { listGroupEliminations } from '../../db/stores/kapanis/group-eliminations.ts';
import {
  type CustomerLedgerLinkRow,
  linkSpan,
  listLedgerLinks,
} from '../../db/stores/musteri/customer-ledger-links.ts';
import type { CustomerRow } from '../../db/stores/musteri/customers.ts';
import { getSetting } from '../../db/stores/settings.ts';
import { companyYears, findPeriodOfLength } from '../../db/stores/sirket/fiscal-years.ts';
import { type FiscalPeriodRow, listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { markSpan } from '../../db/stores/uyum/related-parties.ts';
import { moveRevalued, revaluationKey, revaluationRecord } from '../../kapanis/kur-degerleme/record.ts';
import type { WriteContext } from '../../router/context.ts';
import { activeMarks, moveMarks } from '../../uyum/related-parties/list.ts';
import { provenCodes } from './same-accounts.ts';

/** The newest trial balance of a period. A rejected draft leaves its journal in place, whose codes users know by then. */
function chartOf(db: Db, { companyId, id }: FiscalPeriodRow) {
  const journal = getActiveJournalImport(db, companyId, id);
  const read = journal?.trialBalanceId && findById({ db }, trialBalances, journal.trialBalanceId);
  return newer(read || undefined, guncelMizan(db, companyId, id));
}

const newer = (one: TrialBalanceRow | undefined, other: TrialBalanceRow | undefined) =>
  one && other && one.createdAt < other.createdAt ? other : (one ?? other);

/** Whose codes users know before a reading, and on which days the reading tells others. */
export interface PresentChart {
  companyId: string;
  periodId: string;
  trialBalanceId: string | null;
  /** That of the period's own books: another period that begins on the same day may have been read since. */
  ownId: string | null;
  /** Those of the other years, the newest first: by them an account is known that has no entries in these books. */
  others: readonly { trialBalanceId: string; from: string }[];
  from: string;
  /** Later books keep the codes that they have. */
  until: string | null;
  /** The first day of the chart of accounts: what was renumbered on it had another code before. */
  knownOn: string;
}

const isKnown = ({ from, knownOn }: PresentChart, span: Span) =>
  holdsOn(span, from) && holdsOn(span, knownOn);

/** The chart of accounts is the period's own, of one without books the last year's, else that of the books that follow. */
export function presentChart(db: Db, period: FiscalPeriodRow): PresentChart {
  const { companyId, startDate: from } = period;
  const periods = listFiscalPeriods(db, companyId);
  // The half-year begins on the same day as the year.
  const chartFrom = (day: string) =>
    periods.reduce<TrialBalanceRow | undefined>(
      (newest, one) => (one.startDate === day ? newer(newest, chartOf(db, one)) : newest),
      undefined,
    )?.id;
  const others = [...new Set(periods.map(({ startDate }) => startDate))].sort().flatMap((day) => {
    const trialBalanceId = day === from ? undefined : chartFrom(day);
    return trialBalanceId ? { trialBalanceId, from: day } : [];
  });
  const until = others.find((other) => other.from > from)?.from ?? null;
  const last = companyYears(db, companyId).openingOf(period);
  const present = chartFrom(from) ?? (last && chartFrom(last.startDate));
  const trialBalanceId = present ?? (until && chartFrom(until)) ?? null;
  return {
    companyId,
    periodId: period.id,
    trialBalanceId,
    ownId: chartOf(db, period)?.id ?? null,
    others: others.reverse(),
    from,
    until,
    knownOn: present ? from : (until ?? from),
  };
}

function accountsOf(db: Db, trialBalanceId: string, prefixes: readonly string[]) {
  const accounts = listTrialBalanceLines(db, trialBalanceId, { prefixes }).map(
    ({ accountCode, accountName }) => ({
      code: canonicalCode(accountCode),
      name: accountName,
    }),
  );
  return {
    accounts,
    codes: new Set(accounts.map(({ code }) => code)),
    byName: new Map(
      [...Map.groupBy(accounts, ({ code, name }) => accountNameKey(code, name))].map(
        ([key, found]) => [key, found.map(({ code }) => code)] as const,
      ),
    ),
  };
}

/** What a user linked to an account. */
interface Linked {
  code: string;
  isItsOn: (day: string) => boolean;
  /** What the user calls it: the only name of an account that never had an entry. */
  title: string | null;
}

/** An account that goes on under another code. */
interface Renumbered {
  /** The only new code of its name. */
  only: string;
  /** Its own code has become another account's: one's balance would pass for the other's. */
  isTaken: boolean;
  /** The new code was another account's before. */
  wasAnothers: boolean;
}

function renumberedCodes(
  db: Db,
  { trialBalanceId: beforeId, others }: Pick<PresentChart, 'trialBalanceId' | 'others'>,
  afterId: string,
  linked: readonly Linked[],
): ReadonlyMap<string, Renumbered> {
  const codes = [...new Set(linked.map(({ code }) => code))];
  const [names, newNames] = [beforeId, afterId].map((id) => accountNames(db, id, codes));
  const unnamed = codes.filter((code) => !names?.has(code));
  const otherNames = others.map((other) => ({
    ...other,
    names: accountNames(db, other.trialBalanceId, unnamed),
  }));
  const changed = linked.flatMap(({ code, isItsOn, title }) => {
    const other = otherNames.find((one) => one.names.has(code) && isItsOn(one.from));
    const name = names?.get(code) ?? other?.names.get(code) ?? null;
    const newName = newNames?.get(code) ?? '';
    const isSame = name ? foldText(name) === foldText(newName) : !title || sharesWord(title, newName);
    return isSame ? [] : { code, name, title, other };
  });
  if (!beforeId || !changed.length) return new Map();
  const mains = [...new Set(changed.map(({ code }) => anaHesapKodu(code)))];
  const chartIn = chartReader(db, mains);
  const [before, after] = [chartIn(beforeId), chartIn(afterId)];
  const bearsName = (code: string, name: string | null): name is string =>
    name !== null && after.byName.has(accountNameKey(code, name));
  // A name may have gained its legal form.
  const titled = changed.some(({ code, name }) => !bearsName(code, name))
    ? keysByTitle(after, [...linked, ...changed.map(({ code, name }) => ({ code, title: name }))])
    : null;
  const proven = provenCodes(
    db,
    beforeId,
    afterId,
    changed.flatMap(({ code }) => (before.codes.has(code) ? code : [])),
  );
  const under = (code: string, only: string) =>
    [code, { only, isTaken: after.codes.has(code), wasAnothers: before.codes.has(only) }] as const;
  return new Map(
    changed.flatMap(({ code, name, title, other }) => {
      const goesOn = proven.get(code);
      if (goesOn) return goesOn === code ? [] : [under(code, goesOn)];
      const key = bearsName(code, name)
        ? accountNameKey(code, name)
        : titled?.get(titleKey(code, name ?? title));
      const found = key && after.byName.get(key);
      if (!found) return [];
      const [only, another] = found;
      const bearers = [before, ...(other ? [chartIn(other.trialBalanceId)] : [])].map(
        ({ byName }) => byName.get(key)?.length ?? 0,
      );
      return only &&
        only !== code &&
        !another &&
        bearers.every((count) => count <= (name || after.codes.has(code) ? 1 : 0))
        ? [under(code, only)]
        : [];
    }),
  );
}

type Accounts = ReturnType<typeof accountsOf>;

/** A chart may have many thousand accounts: each is read once. */
function chartReader(db: Db, mains: readonly string[]): (trialBalanceId: string) => Accounts {
  const charts = new Map<string, Accounts>();
  return (id) => {
    const chart = charts.get(id) ?? accountsOf(db, id, mains);
    charts.set(id, chart);
    return chart;
  };
}

const titleKey = (code: string, title: string | null) => `${anaHesapKodu(code)} ${partyKey(title)}`;

/** The names of accounts that alone bear the user's own name for one. */
function keysByTitle(
  { accounts }: Accounts,
  linked: readonly Pick<Linked, 'code' | 'title'>[],
): ReadonlyMap<string, string> {
  const named = Map.groupBy(accounts, ({ code, name }) => titleKey(code, name));
  const titled = Map.groupBy(
    linked.filter(({ title }) => partyKey(title)),
    ({ code, title }) => titleKey(code, title),
  );
  return new Map(
    [...titled].flatMap(([key, namesakes]) => {
      const [found, another] = named.get(key) ?? [];
      const isOne = new Set(namesakes.map(({ code }) => code)).size === 1;
      return found && !another && isOne ? [[key, accountNameKey(found.code, found.name)] as const] : [];
    }),
  );
}

/** Codes without an account in the books before, which an account that had another code bears now. */
function givenToOthers(
  db: Db,
  { trialBalanceId: beforeId }: PresentChart,
  afterId: string,
  codes: readonly string[],
): ReadonlySet<string> {
  const names = accountNames(db, beforeId, codes);
  const newNames = accountNames(
    db,
    afterId,
    codes.filter((code) => !names.has(code)),
  );
  if (!beforeId || !newNames.size) return new Set();
  const { byName } = accountsOf(db, beforeId, [...new Set([...newNames.keys()].map(anaHesapKodu))]);
  return new Set(
    [...newNames].flatMap(([code, name]) => (byName.has(accountNameKey(code, name)) ? code : [])),
  );
}

/** Codes that books without an account of theirs now give to a firm of another name than their customer's. */
function reusedCodes(
  db: Db,
  { trialBalanceId, others }: PresentChart,
  afterId: string,
  links: readonly CustomerLedgerLinkRow[],
): ReadonlySet<string> {
  const codeOf = ({ counterpartyCode }: CustomerLedgerLinkRow) => canonicalCode(counterpartyCode);
  const codes = [...new Set(links.map(codeOf))];
  const [names, newNames] = [trialBalanceId, afterId].map((id) => accountNames(db, id, codes));
  const otherNames = others.map(({ trialBalanceId: id, from }) => ({
    id,
    from,
    names: accountNames(db, id, codes),
  }));
  /** Two names in one chart of accounts are two firms; a firm that only changed its name stands there once. */
  const chartIn = chartReader(db, [...new Set(codes.map(anaHesapKodu))]);
  const areTwo = (code: string, one: string, other: string) =>
    [afterId, ...others.map((chart) => chart.trialBalanceId)].some((id) => {
      const { byName } = chartIn(id);
      return byName.has(accountNameKey(code, one)) && byName.has(accountNameKey(code, other));
    });
  const ofCustomer = Map.groupBy(links, ({ customerId }) => customerId);
  const reused = links.filter((link) => {
    const code = codeOf(link);
    const newName = newNames?.get(code);
    if (!newName || names?.has(code)) return false;
    const own = (ofCustomer.get(link.customerId) ?? []).flatMap((one) => names?.get(codeOf(one)) ?? []);
    const former = otherNames.flatMap((chart) =>
      holdsOn(linkSpan(link), chart.from) ? (chart.names.get(code) ?? []) : [],
    );
    const known = former.length ? former : own;
    return (
      !known.some((name) => partyKey(name) === partyKey(newName)) &&
      (own.length > 0 || former.some((name) => areTwo(code, name, newName)))
    );
  });
  return new Set(reused.map(codeOf));
}

type Writer = Pick<WriteContext, 'db' | 'repo'>;

/** What users linked to accounts goes on under their new codes. Returns what the user has to know. */
export function linkRenumbered(ctx: Writer, chart: PresentChart, afterId: string): string[] {
  const hasMarks = markRenumbered(ctx, chart, afterId);
  const hasBanks = mapBanksRenumbered(ctx, chart, afterId);
  revalueRenumbered(ctx, chart, afterId);
  eliminateRenumbered(ctx, chart, afterId);
  const { hasMoved, taken } = linkCustomers(ctx, chart, afterId);
  const behind = hasMarks || hasBanks || hasMoved ? otherBooksOf(ctx.db, chart) : [];
  return [
    ...(taken ? [taken] : []),
    ...(behind.length
      ? [
          `Hesap planı değişti, ${behind.join(' ve ')} mizanı ise eski hesap kodlarıyla duruyor: orada banka, cari ve ilişkili taraf tutarları eksik ya da başka hesabın olabilir. O dönemi de yeniden senkronlayın.`,
        ]
      : []),
  ];
}

/** The half-year and the year tell the same days, each with the codes of the day on which it was read. */
const otherBooksOf = (db: Db, { companyId, periodId, from }: PresentChart): string[] =>
  listFiscalPeriods(db, companyId)
    .filter((one) => one.startDate === from && one.id !== periodId && chartOf(db, one))
    .map(formatPeriod);

/** A related party's debts count by its account: in each year by the one that it has there. */
function markRenumbered({ db, repo }: Writer, chart: PresentChart, afterId: string): boolean {
  const { companyId, from: startDate } = chart;
  const marksOn = (day: string) =>
    activeMarks(db, { companyId, startDate: day }).map(({ accountCode, label }) => ({
      code: canonicalCode(accountCode),
      title: label,
    }));
  const marked = marksOn(startDate).map((mark) => ({
    ...mark,
    isItsOn: (day: string) => marksOn(day).some(({ code }) => code === mark.code),
  }));
  const renumbered = renumberedCodes(db, chart, afterId, marked);
  moveMarks(repo, companyId, chart, (mark) => {
    const { accountCode } = mark;
    const found = isKnown(chart, markSpan(mark)) && renumbered.get(canonicalCode(accountCode));
    return found ? { accountCode: found.only, reason: renumberedText(accountCode, found.only) } : undefined;
  });
  return renumbered.size > 0;
}

/** A bank's statements are compared with its own sub-account, in each year with the code that it has there. */
function mapBanksRenumbered({ db, repo }: Writer, chart: PresentChart, afterId: string): boolean {
  const mapped = listBankAccounts(db, { companyIds: [chart.companyId] }).flatMap((account) => {
    const code = ledgerCodeOn(account, chart.from);
    const isSame = code === ledgerCodeOn(account, chart.knownOn);
    return code && isSame ? { account, code: canonicalCode(code) } : [];
  });
  const linked = mapped.map(({ account, code }) => ({
    code,
    title: null,
    isItsOn: (day: string) => canonicalCode(ledgerCodeOn(account, day) ?? '') === code,
  }));
  const renumbered = renumberedCodes(db, chart, afterId, linked);
  for (const { account, code } of mapped) {
    const only = renumbered.get(code)?.only;
    if (!only) continue;
    const { id, version } = account;
    const codes = withOtherCode(account, only, chart);
    saveWithHistory(bankAccounts, { id, version, ...codes }, repo, renumberedText(code, only));
  }
  return renumbered.size > 0;
}

/** What belongs to one period has the codes of its own books. */
const ownChart = ({ ownId, trialBalanceId }: PresentChart) => ({
  trialBalanceId: ownId ?? trialBalanceId,
  others: [],
});

const inOwnChart = ({ accountCode }: { accountCode: string }): Linked => ({
  code: canonicalCode(accountCode),
  title: null,
  isItsOn: () => true,
});

function revalueRenumbered({ db, repo }: Writer, chart: PresentChart, afterId: string): void {
  const valued = revaluationRecord(db, chart).hesaplar.map(inOwnChart);
  const before = getSetting(db, revaluationKey(chart)) ? ownChart(chart) : chart;
  const renumbered = renumberedCodes(db, before, afterId, valued);
  moveRevalued(repo, chart, (code) => renumbered.get(code)?.only);
}

/** What is taken off a group's sub-account is taken off it under its new code, unless the other company has that code too. */
function eliminateRenumbered({ db, repo }: Writer, chart: PresentChart, afterId: string): void {
  const { companyId, periodId } = chart;
  const own = listGroupEliminations(db, { statuses: ['aktif'] }).filter((record) => {
    const { accountCode, fromCompanyId, toCompanyId } = record;
    const [year = 0, months = 0] = record.periodLabel.split('/').map(Number);
    if (![fromCompanyId, toCompanyId].includes(companyId)) return false;
    if (findPeriodOfLength(db, companyId, year, months)?.id !== periodId) return false;
    const otherId = fromCompanyId === companyId ? toCompanyId : fromCompanyId;
    const other = findPeriodOfLength(db, otherId, year, months);
    const books = other && guncelMizan(db, otherId, other.id);
    return !books || !accountNames(db, books.id, [accountCode]).size;
  });
  const renumbered = renumberedCodes(db, ownChart(chart), afterId, own.map(inOwnChart));
  for (const { id, version, accountCode } of own) {
    const only = renumbered.get(canonicalCode(accountCode))?.only;
    const moved = only && { id, version, accountCode: only };
    if (moved) saveWithHistory(groupEliminations, moved, repo, renumberedText(accountCode, only));
  }
}

/** Another year's books have the code for another firm. */
function isOthersElsewhere(db: Db, { others }: PresentChart, afterId: string, code: string): boolean {
  const nameIn = (id: string) => accountNames(db, id, [code]).get(code) ?? null;
  const name = partyKey(nameIn(afterId));
  return others.some(({ trialBalanceId }) => {
    const other = nameIn(trialBalanceId);
    return other !== null && partyKey(other) !== name;
  });
}

type LinkDays = Pick<CustomerLedgerLinkRow, 'customerId' | 'validFrom' | 'closedFrom'>;

/**
 * An account that is gone goes on under the only new code of its name. Where its code has become another firm's, or the new
 * one was, each holds on the days of its own chart of accounts: one firm's balance would pass for the other's.
 */
function linkCustomers({ db, repo }: Writer, chart: PresentChart, afterId: string, customerId?: string) {
  const { companyId, from, until } = chart;
  const links = listLedgerLinks(db, { companyId, customerId }).filter((link) =>
    isKnown(chart, linkSpan(link)),
  );
  const codes = [...new Set(links.map(({ counterpartyCode }) => canonicalCode(counterpartyCode)))];
  const named = links.map((link) => ({
    code: canonicalCode(link.counterpartyCode),
    title: findById({ db }, customers, link.customerId)?.title ?? null,
    isItsOn: (day: string) => holdsOn(linkSpan(link), day),
  }));
  const renumbered = renumberedCodes(db, chart, afterId, named);
  const moved = links.flatMap((link) => {
    const code = canonicalCode(link.counterpartyCode);
    const found = renumbered.get(code);
    return found ? { link, code, ...found } : [];
  });
  const others = new Set([
    ...givenToOthers(db, chart, afterId, codes),
    ...reusedCodes(db, chart, afterId, links),
  ]);
  const lost = links.filter((one) => {
    const code = canonicalCode(one.counterpartyCode);
    return (
      others.has(code) &&
      !moved.some(({ only, link }) => link === one || (only === code && link.customerId === one.customerId))
    );
  });
  if (!moved.length && !lost.length) return { hasMoved: false, taken: null };
  const taken = moved.filter(({ isTaken }) => isTaken);
  const linksOf = (code: string) =>
    listLedgerLinks(db, { companyId, includeArchived: true }).filter(
      (one) => canonicalCode(one.counterpartyCode) === code,
    );
  const linkOn = (code: string, days: LinkDays, reason: string): boolean => {
    const { customerId, validFrom, closedFrom } = days;
    const ofCode = linksOf(code);
    // Those that an earlier new chart of accounts put away are free again.
    const isFree = ({ status, ...one }: CustomerLedgerLinkRow) => status === 'arsiv' && one.validFrom !== '';
    if (ofCode.some((one) => !isFree(one) && meets(linkSpan(one), linkSpan(days)))) return false;
    const free = ofCode.find((one) => one.validFrom === validFrom);
    const values = { customerId, closedFrom, status: 'aktif' as const };
    const row = free
      ? { id: free.id, version: free.version }
      : { companyId, counterpartyCode: code, validFrom };
    saveWithHistory(customerLedgerLinks, { ...row, ...values }, repo, reason);
    return true;
  };
  /** On the days of these books the code is somebody else's. */
  const putAway = (link: CustomerLedgerLinkRow, reason: string) => {
    const { id, version } = link;
    const code = canonicalCode(link.counterpartyCode);
    const { before, after } = dividedBy(link, chart);
    const end = before ? { closedFrom: from } : { status: 'arsiv' as const };
    saveWithHistory(customerLedgerLinks, { id, version, ...end }, repo, reason);
    if (after) linkOn(code, after, `Sonraki dönemin hesap planında kod ${code} kaldı.`);
  };
  for (const { link, code, only } of taken) putAway(link, renumberedText(code, only));
  for (const link of lost)
    putAway(link, `Hesap planı değişti: ${link.counterpartyCode} kodu başka bir firmanın hesabı oldu.`);
  for (const { link, code, only, isTaken, wasAnothers } of moved) {
    const { customerId } = link;
    const reason = renumberedText(code, only);
    // Another year's code holds in all years until these books, which never had it, give it to somebody else.
    const inTheWay = linksOf(only).filter(
      (one) => one.status === 'aktif' && one.customerId !== customerId && holdsOn(linkSpan(one), from),
    );
    if (!wasAnothers) for (const other of inTheWay) putAway(other, reason);
    const isOnlyTheirs = !isTaken && !wasAnothers && !until && !isOthersElsewhere(db, chart, afterId, only);
    if (!isOnlyTheirs || !linkOn(only, { customerId, validFrom: '', closedFrom: null }, reason))
      linkOn(only, { customerId, validFrom: from, closedFrom: until }, reason);
  }
  const listed = taken.slice(0, 5).map(({ code, only }) => `${code} → ${only}`);
  const linked = new Set(links.flatMap((link) => (lost.includes(link) ? [] : link.customerId)));
  const unlinked = lost.flatMap((link) => (linked.has(link.customerId) ? [] : link.counterpartyCode));
  const notLinked = unlinked.length
    ? `${unlinked.slice(0, 5).join(', ')}${unlinked.length > 5 ? ' …' : ''} kodu hesap planında başka bir firmaya verilmiş, önceki müşterisinin yeni hesabı ise kayıtlarda yok: hesabı yeniden hareket görünce kodunu müşteriye bağlayın.`
    : null;
  const told = taken.length
    ? `${formatInteger(taken.length)} cari kodu hesap planında başka bir firmaya verilmiş (${listed.join(', ')}${taken.length > 5 ? ' …' : ''}). Müşterilerin bağlantısı ${formatDate(from)} gününden başlayarak yeni kodlarınadır; Cari Yaşlandırma ve Adat ekranında kontrol edin.`
    : null;
  return { hasMoved: moved.length > 0, taken: [told, notLinked].filter(Boolean).join(' ') || null };
}

/** Whoever links a customer does so by one year's chart of accounts, after the others were read. */
export function linkInAllYears(ctx: Writer, { id, companyId }: CustomerRow): void {
  for (const period of listFiscalPeriods(ctx.db, companyId)) {
    const mizan = guncelMizan(ctx.db, companyId, period.id);
    if (mizan && heldBooks(mizan)) linkCustomers(ctx, presentChart(ctx.db, period), mizan.id, id);
  }
}

const renumberedText = (code: string, only: string) => `Hesap planı değişti: ${code} hesabı ${only} oldu.`;
