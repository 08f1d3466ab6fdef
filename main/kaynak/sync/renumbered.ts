// A new chart of accounts gives customers and suppliers other codes. What users linked to the old ones goes on.
import { anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { dividedBy, holdsOn, meets, type Span } from '#shared/dates/span.ts';
import { formatPeriod } from '#shared/sirket/periods/periods.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { foldText } from '#shared/text/folding.ts';
import { partyKey } from '#shared/text/party-key.ts';
import type { Db } from '../../db/connection.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import {
  bankAccounts,
  customerLedgerLinks,
  groupEliminations,
  trialBalances,
} from '../../db/schema/index.ts';
import { accountNames, listTrialBalanceLines } from '../../db/stores/analiz/trial-balance-lines.ts';
import { guncelMizan, type TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { listBankAccounts } from '../../db/stores/banka/banks.ts';
import { ledgerCodeOn, withOtherCode } from '../../db/stores/banka/ledger-codes.ts';
import { getActiveJournalImport } from '../../db/stores/belge/journal-imports.ts';
import { listGroupEliminations } from '../../db/stores/kapanis/group-eliminations.ts';
import {
  type CustomerLedgerLinkRow,
  linkSpan,
  listLedgerLinks,
} from '../../db/stores/musteri/customer-ledger-links.ts';
import { getSetting } from '../../db/stores/settings.ts';
import { companyYears, findPeriodOfLength } from '../../db/stores/sirket/fiscal-years.ts';
import { type FiscalPeriodRow, listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { moveRevalued, revaluationKey, revaluationRecord } from '../../kapanis/kur-degerleme/record.ts';
import type { WriteContext } from '../../router/context.ts';
import { activeMarks, markSpan, moveMarks } from '../../uyum/related-parties/list.ts';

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
  lastYearId: string | null;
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
  const until =
    periods
      .map(({ startDate }) => startDate)
      .sort()
      .find((day) => day > from && chartFrom(day)) ?? null;
  const last = companyYears(db, companyId).openingOf(period);
  const present = chartFrom(from) ?? (last && chartFrom(last.startDate));
  const trialBalanceId = present ?? (until && chartFrom(until)) ?? null;
  return {
    companyId,
    periodId: period.id,
    trialBalanceId,
    ownId: chartOf(db, period)?.id ?? null,
    lastYearId: (last && chartFrom(last.startDate)) ?? null,
    from,
    until,
    knownOn: present ? from : (until ?? from),
  };
}

const nameKey = (code: string, name: string) => `${anaHesapKodu(code)} ${foldText(name)}`;

function accountsOf(db: Db, trialBalanceId: string, prefixes: readonly string[]) {
  const lines = listTrialBalanceLines(db, trialBalanceId, { prefixes });
  const codes = lines.map(({ accountCode }) => canonicalCode(accountCode));
  return {
    codes: new Set(codes),
    byName: Map.groupBy(codes, (code, index) => nameKey(code, lines[index]?.accountName ?? '')),
  };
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
  { trialBalanceId: beforeId }: Pick<PresentChart, 'trialBalanceId'>,
  afterId: string,
  codes: readonly string[],
): ReadonlyMap<string, Renumbered> {
  const [names, newNames] = [beforeId, afterId].map((id) => accountNames(db, id, codes));
  const changed = codes.flatMap((code) => {
    const [name, newName] = [names?.get(code), newNames?.get(code)];
    return name && foldText(name) !== foldText(newName ?? '') ? { code, name: nameKey(code, name) } : [];
  });
  if (!beforeId || !changed.length) return new Map();
  const mains = [...new Set(changed.map(({ code }) => anaHesapKodu(code)))];
  const [before, after] = [accountsOf(db, beforeId, mains), accountsOf(db, afterId, mains)];
  return new Map(
    changed.flatMap(({ code, name }) => {
      const [only, another] = after.byName.get(name) ?? [];
      return only && !another && before.byName.get(name)?.length === 1
        ? [[code, { only, isTaken: after.codes.has(code), wasAnothers: before.codes.has(only) }] as const]
        : [];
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
  return new Set([...newNames].flatMap(([code, name]) => (byName.has(nameKey(code, name)) ? code : [])));
}

/** Codes that a customer had before his present one, and that a firm of another name bears now. */
function reusedCodes(
  db: Db,
  { trialBalanceId, lastYearId }: PresentChart,
  afterId: string,
  links: readonly CustomerLedgerLinkRow[],
): ReadonlySet<string> {
  const codeOf = ({ counterpartyCode }: CustomerLedgerLinkRow) => canonicalCode(counterpartyCode);
  const codes = [...new Set(links.map(codeOf))];
  const [names, lastNames, newNames] = [trialBalanceId, lastYearId, afterId].map((id) =>
    accountNames(db, id, codes),
  );
  const ofCustomer = Map.groupBy(links, ({ customerId }) => customerId);
  const reused = links.filter((link) => {
    const code = codeOf(link);
    const newName = newNames?.get(code);
    if (!newName || names?.has(code)) return false;
    const own = (ofCustomer.get(link.customerId) ?? []).flatMap((one) => names?.get(codeOf(one)) ?? []);
    const former = lastNames?.get(code);
    const known = former ? [former] : own;
    return own.length > 0 && !known.some((name) => partyKey(name) === partyKey(newName));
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
  const codes = activeMarks(db, { companyId, startDate }).map(({ accountCode }) =>
    canonicalCode(accountCode),
  );
  const renumbered = renumberedCodes(db, chart, afterId, [...new Set(codes)]);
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
  const renumbered = renumberedCodes(db, chart, afterId, [...new Set(mapped.map(({ code }) => code))]);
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
const ownChart = ({ ownId, trialBalanceId }: PresentChart) => ({ trialBalanceId: ownId ?? trialBalanceId });

function revalueRenumbered({ db, repo }: Writer, chart: PresentChart, afterId: string): void {
  const codes = revaluationRecord(db, chart).hesaplar.map(({ accountCode }) => canonicalCode(accountCode));
  const before = getSetting(db, revaluationKey(chart)) ? ownChart(chart) : chart;
  const renumbered = renumberedCodes(db, before, afterId, [...new Set(codes)]);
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
  const codes = own.map(({ accountCode }) => canonicalCode(accountCode));
  const renumbered = renumberedCodes(db, ownChart(chart), afterId, [...new Set(codes)]);
  for (const { id, version, accountCode } of own) {
    const only = renumbered.get(canonicalCode(accountCode))?.only;
    const moved = only && { id, version, accountCode: only };
    if (moved) saveWithHistory(groupEliminations, moved, repo, renumberedText(accountCode, only));
  }
}

type LinkDays = Pick<CustomerLedgerLinkRow, 'customerId' | 'validFrom' | 'closedFrom'>;

/**
 * An account that is gone goes on under the only new code of its name. Where its code has become another firm's, or the new
 * one was, each holds on the days of its own chart of accounts: one firm's balance would pass for the other's.
 */
function linkCustomers({ db, repo }: Writer, chart: PresentChart, afterId: string) {
  const { companyId, from, until } = chart;
  const links = listLedgerLinks(db, { companyId }).filter((link) => isKnown(chart, linkSpan(link)));
  const codes = [...new Set(links.map(({ counterpartyCode }) => canonicalCode(counterpartyCode)))];
  const renumbered = renumberedCodes(db, chart, afterId, codes);
  const moved = links.flatMap((link) => {
    const code = canonicalCode(link.counterpartyCode);
    const found = renumbered.get(code);
    return found ? { link, code, ...found } : [];
  });
  const others = new Set([
    ...givenToOthers(db, chart, afterId, codes),
    ...reusedCodes(db, chart, afterId, links),
  ]);
  const lost = links.filter(({ counterpartyCode, customerId }) => {
    const code = canonicalCode(counterpartyCode);
    return (
      others.has(code) && !moved.some(({ only, link }) => only === code && link.customerId === customerId)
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
    const isOnlyTheirs = !isTaken && !wasAnothers && !until;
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

const renumberedText = (code: string, only: string) => `Hesap planı değişti: ${code} hesabı ${only} oldu.`;
