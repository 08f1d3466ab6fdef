// Which ledger (muavin) a calculation reads: the period's current one, or another that the user names.
import type { Steps } from '#shared/data/steps.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../../db/connection.ts';
import type { LedgerSource } from '../../db/schema/index.ts';
import {
  activeLedgers,
  type CurrentLedger,
  currentLedger,
  daysOfUpload,
  etiketOf,
  guncelMuavin,
  ledgerCurrencies,
  listDonemMuavinleri,
  MUAVIN_YOK_NEDENI,
  noteLedgers,
  periodLedgers,
  usesJournalForSheets,
  YEVMIYE_KULLANILIYOR,
} from '../../db/stores/belge/current-ledger.ts';
import { getLedgerBatchDetail, type LedgerBatchDetail } from '../../db/stores/belge/ledger-batches.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';

export type LedgerChoice = { durum: 'var'; muavin: ChosenLedger } | { durum: 'eksik'; neden: string };

/** What counts of the period's ledgers, or a single upload alone. */
export type ChosenLedger = Pick<
  CurrentLedger,
  'ledger' | 'partiler' | 'kaynak' | 'currency' | 'basis' | 'held' | 'kapsam' | 'not'
> & {
  /** The newest upload on which it rests. */
  detail: LedgerBatchDetail;
};

interface Wanted {
  companyId: string;
  periodId?: string | null;
  /** Goes before the period. */
  batchId?: string | null;
  /** The accounts that are read. */
  accountPrefix?: string;
  currency?: string;
}

export function* muavinSec(
  db: Db,
  { companyId, periodId, batchId, accountPrefix, currency }: Wanted,
): Steps<LedgerChoice> {
  if (batchId) return { durum: 'var', muavin: namedMuavin(db, companyId, batchId) };
  const accounts = accountPrefix ? [accountPrefix] : [];
  const current = yield* guncelMuavin(db, companyId, periodId ?? null, accounts, currency);
  if (current.durum === 'eksik') return current;
  noteLedgers(current);
  return { durum: 'var', muavin: { ...current, detail: current.parti } };
}

interface WantedUntil {
  companyId: string;
  /** Goes before all others. */
  batchId?: string | null | undefined;
  /** Without one all accounts are read. */
  accountPrefix: string;
  /** The accounts by which it is decided which currency counts. */
  group?: string;
  asOf: string;
  /** Without one the lira counts where the day's year has it, else the currency that it has. */
  currency?: string | null | undefined;
}

/** For balances: they rest on all that came before their day, also in earlier years. */
export function* muavinUntil(
  db: Db,
  { companyId, batchId, accountPrefix, group = accountPrefix, asOf, currency }: WantedUntil,
): Steps<LedgerChoice> {
  if (batchId) return { durum: 'var', muavin: namedMuavin(db, companyId, batchId) };
  const before = { companyId, accounts: group ? [group] : [], until: asOf };
  const { startDate } = companyYears(db, companyId).fiscalYearAt(asOf);
  const currencies = ledgerCurrencies(db, before);
  const [usual] = [...ledgerCurrencies(db, { ...before, from: startDate }), ...currencies];
  const accounts = accountPrefix ? [accountPrefix] : [];
  const current = yield* currentLedger(db, { ...before, accounts, currency: currency ?? usual });
  if (!current) return { durum: 'eksik', neden: MUAVIN_YOK_NEDENI };
  noteLedgers(current);
  const others = currency ? [] : currencies.filter((other) => other !== current.currency);
  const unread =
    others.length > 0 &&
    `Yalnız ${current.currency} cinsinden muavinler okundu; ${others.join(', ')} cinsinden olanlar ayrıca seçilerek okunur.`;
  const not = [current.not, unread].filter(Boolean).join(' ') || null;
  return { durum: 'var', muavin: { ...current, not, detail: current.parti } };
}

/** An upload that the user names is read alone. */
export function namedMuavin(db: Db, companyId: string, batchId: string): ChosenLedger {
  const detail = namedLedger(db, companyId, batchId);
  const { id, currency } = detail.batch;
  const days = daysOfUpload(detail);
  noteLedgers({ partiler: [detail] });
  return {
    detail,
    ledger: [{ batchId: id }],
    partiler: [detail],
    kaynak: detail.kaynak,
    currency,
    basis: id,
    held: days,
    kapsam: days,
    not: null,
  };
}

function namedLedger(db: Db, companyId: string, batchId: string): LedgerBatchDetail {
  const detail = getLedgerBatchDetail(db, batchId);
  if (detail?.batch.companyId !== companyId)
    throw new ZvError('BULUNAMADI', 'Muavin yüklemesi bulunamadı. Listeyi yenileyin.');
  if (detail.batch.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Bu muavin yüklemesi arşivde; hesaplara katılmaz. Önce arşivden çıkarın.');
  return detail;
}

export interface LedgerOption {
  id: string;
  label: string;
  periodStart: string | null;
  periodEnd: string | null;
  rowCount: number;
  kaynak: LedgerSource;
  /** The period's current ledger rests on it. */
  onerilen: boolean;
}

export interface LedgerOptions {
  muavinler: LedgerOption[];
  /** Why there is no current ledger. */
  neden: string | null;
  not: string | null;
}

const SIRKETTE_MUAVIN_YOK =
  'Bu şirket için muavin yok. Muhasebe programından yevmiye aktarın (muavin yevmiyeden türetilir) ya da yedek yol olarak muavin Excel dosyası yükleyin.';

/** The ledgers among which a user may choose; without a period those in lira, with which tools and lists reckon. */
export function muavinSecenekleri(db: Db, companyId: string, periodId: string | null): LedgerOptions {
  if (!periodId) {
    const muavinler = activeLedgers(db, companyId)
      .filter(({ batch }) => batch.currency === 'TRY')
      .map((ledger) => toOption(ledger));
    return { muavinler, neden: muavinler.length ? null : SIRKETTE_MUAVIN_YOK, not: null };
  }
  const muavinler = listDonemMuavinleri(db, companyId, periodId);
  const current = periodLedgers(db, companyId, periodId);
  return {
    muavinler: muavinler.map((ledger) => toOption(ledger, current)),
    neden: current.length ? null : MUAVIN_YOK_NEDENI,
    not: usesJournalForSheets(current, muavinler) ? YEVMIYE_KULLANILIYOR : null,
  };
}

function toOption(ledger: LedgerBatchDetail, current: readonly LedgerBatchDetail[] = []): LedgerOption {
  const { id, periodStart, periodEnd, rowCount } = ledger.batch;
  const { kaynak } = ledger;
  return {
    id,
    label: etiketOf(ledger),
    periodStart,
    periodEnd,
    rowCount,
    kaynak,
    onerilen: current.some(({ batch }) => batch.id === id),
  };
}
