// A new chart of accounts gives customers and suppliers other codes. What users linked to the old ones goes on.
import { anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { holdsOn } from '#shared/dates/span.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { bankAccounts, customerLedgerLinks } from '../../db/schema/index.ts';
import { accountNames, listTrialBalanceLines } from '../../db/stores/analiz/trial-balance-lines.ts';
import { guncelMizan } from '../../db/stores/analiz/trial-balances.ts';
import { listBankAccounts } from '../../db/stores/banka/banks.ts';
import { ledgerCodeOn, withCodeFrom } from '../../db/stores/banka/ledger-codes.ts';
import {
  type CustomerLedgerLinkRow,
  linkSpan,
  listLedgerLinks,
} from '../../db/stores/musteri/customer-ledger-links.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import type { WriteContext } from '../../router/context.ts';
import { activeMarks, moveMarks } from '../../uyum/related-parties/list.ts';

/** The trial balance whose codes users know: the period's own, of a new year's first one the last year's. */
export function presentMizanId(db: Db, { companyId, ...period }: FiscalPeriodRow): string | null {
  const present = guncelMizan(db, companyId, period.id);
  const before = present ? undefined : companyYears(db, companyId).openingOf(period);
  return (present ?? (before && guncelMizan(db, companyId, before.id)))?.id ?? null;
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
  beforeId: string | null,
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

type Place = Pick<FiscalPeriodRow, 'companyId' | 'startDate'>;
type Writer = Pick<WriteContext, 'db' | 'repo'>;

/** What users linked to accounts goes on under their new codes. Returns what the user has to know. */
export function linkRenumbered(
  ctx: Writer,
  place: Place,
  beforeId: string | null,
  afterId: string,
): string | null {
  markRenumbered(ctx, place, beforeId, afterId);
  mapBanksRenumbered(ctx, place, beforeId, afterId);
  return linkCustomers(ctx, place, beforeId, afterId);
}

/** A related party's debts count by its account: in each year by the one that it has there. */
function markRenumbered(
  { db, repo }: Writer,
  { companyId, startDate }: Place,
  beforeId: string | null,
  afterId: string,
): void {
  const codes = activeMarks(db, { companyId, startDate }).map(({ accountCode }) =>
    canonicalCode(accountCode),
  );
  const renumbered = renumberedCodes(db, beforeId, afterId, [...new Set(codes)]);
  moveMarks(repo, { companyId, startDate }, ({ accountCode }) => {
    const found = renumbered.get(canonicalCode(accountCode));
    return found && { accountCode: found.only, reason: renumberedText(accountCode, found.only) };
  });
}

/** A bank's statements are compared with its own sub-account, in each year with the code that it has there. */
function mapBanksRenumbered(
  { db, repo }: Writer,
  { companyId, startDate }: Place,
  beforeId: string | null,
  afterId: string,
): void {
  const mapped = listBankAccounts(db, { companyIds: [companyId] }).flatMap((account) => {
    const code = ledgerCodeOn(account, startDate);
    return code ? { account, code: canonicalCode(code) } : [];
  });
  const renumbered = renumberedCodes(db, beforeId, afterId, [...new Set(mapped.map(({ code }) => code))]);
  for (const { account, code } of mapped) {
    const only = renumbered.get(code)?.only;
    if (!only) continue;
    const { id, version } = account;
    const codes = withCodeFrom(account, only, startDate);
    saveWithHistory(bankAccounts, { id, version, ...codes }, repo, renumberedText(code, only));
  }
}

/**
 * An account that is gone goes on under the only new code of its name. Where its code has become another firm's, or the new
 * one was, each holds from the first day of the new chart of accounts: one firm's balance would pass for the other's.
 */
function linkCustomers(
  { db, repo }: Writer,
  { companyId, startDate }: Place,
  beforeId: string | null,
  afterId: string,
): string | null {
  const links = listLedgerLinks(db, { companyId }).filter((link) => holdsOn(linkSpan(link), startDate));
  const codes = [...new Set(links.map(({ counterpartyCode }) => canonicalCode(counterpartyCode)))];
  const renumbered = renumberedCodes(db, beforeId, afterId, codes);
  const moved = links.flatMap((link) => {
    const code = canonicalCode(link.counterpartyCode);
    const found = renumbered.get(code);
    return found ? { link, code, ...found } : [];
  });
  if (!moved.length) return null;
  const taken = moved.filter(({ isTaken }) => isTaken);
  for (const { link, code, only } of taken) {
    const { id, version, validFrom } = link;
    const end = validFrom < startDate ? { closedFrom: startDate } : { status: 'arsiv' as const };
    saveWithHistory(customerLedgerLinks, { id, version, ...end }, repo, renumberedText(code, only));
  }
  const present = listLedgerLinks(db, { companyId, includeArchived: true });
  // Those that an earlier new chart of accounts ended on its first day are free again.
  const isFree = ({ status, validFrom, closedFrom }: CustomerLedgerLinkRow) =>
    status === 'arsiv' ? validFrom !== '' : closedFrom !== null && closedFrom <= startDate;
  const known = new Set(
    present.flatMap((link) => (isFree(link) ? [] : canonicalCode(link.counterpartyCode))),
  );
  for (const { link, code, only, isTaken, wasAnothers } of moved) {
    if (known.has(only)) continue;
    const place = {
      companyId,
      counterpartyCode: only,
      validFrom: isTaken || wasAnothers ? startDate : '',
    };
    const free = present.find(
      ({ counterpartyCode, validFrom }) => counterpartyCode === only && validFrom === place.validFrom,
    );
    const owner = { customerId: link.customerId, status: 'aktif' as const, closedFrom: null };
    saveWithHistory(
      customerLedgerLinks,
      free ? { id: free.id, version: free.version, ...owner } : { ...place, ...owner },
      repo,
      renumberedText(code, only),
    );
  }
  const listed = taken.slice(0, 5).map(({ code, only }) => `${code} → ${only}`);
  return taken.length
    ? `${formatInteger(taken.length)} cari kodu hesap planında başka bir firmaya verilmiş (${listed.join(', ')}${taken.length > 5 ? ' …' : ''}). Müşterilerin bağlantısı ${formatDate(startDate)} gününden başlayarak yeni kodlarınadır; Cari Yaşlandırma ve Adat ekranında kontrol edin.`
    : null;
}

const renumberedText = (code: string, only: string) => `Hesap planı değişti: ${code} hesabı ${only} oldu.`;
