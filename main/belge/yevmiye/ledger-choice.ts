// Which ledger (muavin) a calculation reads: the period's current one, or another that the user names.
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../../db/connection.ts';
import type { LedgerSource } from '../../db/schema/index.ts';
import {
  activeLedgers,
  etiketOf,
  guncelMuavin,
  listDonemMuavinleri,
} from '../../db/stores/belge/current-ledger.ts';
import { getLedgerBatchDetail, type LedgerBatchDetail } from '../../db/stores/belge/ledger-batches.ts';

export type LedgerChoice =
  | { durum: 'var'; muavin: { detail: LedgerBatchDetail; kaynak: LedgerSource; not: string | null } }
  | { durum: 'eksik'; neden: string };

interface Wanted {
  companyId: string;
  periodId?: string | null;
  /** Goes before the period. */
  batchId?: string | null;
  /** The accounts that are read: a long ledger is uploaded in files for groups of them. */
  accountPrefix?: string;
}

export function muavinSec(db: Db, { companyId, periodId, batchId, accountPrefix }: Wanted): LedgerChoice {
  if (batchId) {
    const detail = namedLedger(db, companyId, batchId);
    return { durum: 'var', muavin: { detail, kaynak: detail.kaynak, not: null } };
  }
  const current = guncelMuavin(db, companyId, periodId ?? null, accountPrefix ? [accountPrefix] : []);
  if (current.durum === 'eksik') return current;
  const { parti: detail, kaynak, not } = current;
  return { durum: 'var', muavin: { detail, kaynak, not } };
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
  /** The period's current ledger. */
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

/** The ledgers among which a user may choose. */
export function muavinSecenekleri(db: Db, companyId: string, periodId: string | null): LedgerOptions {
  if (!periodId) {
    const muavinler = activeLedgers(db, companyId).map((ledger) => toOption(ledger));
    return { muavinler, neden: muavinler.length ? null : SIRKETTE_MUAVIN_YOK, not: null };
  }
  const current = guncelMuavin(db, companyId, periodId, []);
  const currentId = current.durum === 'var' ? current.parti.batch.id : null;
  return {
    muavinler: listDonemMuavinleri(db, companyId, periodId).map((ledger) => toOption(ledger, currentId)),
    neden: current.durum === 'eksik' ? current.neden : null,
    not: current.durum === 'var' ? current.not : null,
  };
}

function toOption(ledger: LedgerBatchDetail, currentId: string | null = null): LedgerOption {
  const { id, periodStart, periodEnd, rowCount } = ledger.batch;
  const { kaynak } = ledger;
  return {
    id,
    label: etiketOf(ledger),
    periodStart,
    periodEnd,
    rowCount,
    kaynak,
    onerilen: id === currentId,
  };
}
