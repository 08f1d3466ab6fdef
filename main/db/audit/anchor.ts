// The chain proves that no row was changed alone, not that the whole log wasn't made anew. So its head is kept
// sealed by the operating system's key store, where someone who edits the data file can't reach it.
import { formatInteger } from '#shared/text/display.ts';
import type { Logger } from '../../runtime/log/logger.ts';
import type { KeyProtector } from '../../security/key-protector.ts';

import { type DatabaseHandle, type Db, withTransaction } from '../connection.ts';
import { systemContext } from '../history/save.ts';
import { nowIso } from '../ids.ts';
import { raiseAlert, resolveAlerts } from '../stores/bildirim/alerts.ts';
import { getSetting, putSetting, type SealedSecretSetting } from '../stores/settings.ts';
import { type AuditChainHead, auditChainHead, compareAuditAnchor } from './verify.ts';

export const AUDIT_ANCHOR = {
  settingKey: 'audit.anchor',
  statusKey: 'audit.anchor.status',
  /** What the last walk through the whole log found wrong. A changed row can leave the head as it was. */
  faultKey: 'audit.fault',
  alert: { kind: 'butunluk', severity: 'kritik', entityTable: 'audit_log', entityId: 'zincir' },
} as const;

/** The chain's head when it was pinned. */
export interface PinnedHead extends AuditChainHead {
  pinnedAt: string;
}

/**
 * "ilk": pinned for the first time; "tamam": the chain continues the pinned one; "okunamadi": the pinned head can't be
 * opened on this computer; "korumasiz": no key store, nothing is pinned; "uyusmazlik": the log was tampered with.
 */
export type AuditAnchorStatus = 'ilk' | 'tamam' | 'okunamadi' | 'korumasiz' | 'uyusmazlik';

export interface AuditAnchorCheck {
  status: AuditAnchorStatus;
  message: string;
  checkedAt: string;
  /** The anchor that was read and compared. */
  pinned: PinnedHead | null;
  current: AuditChainHead;
}

export interface AuditAnchorDeps {
  handle: DatabaseHandle;
  keyProtector: KeyProtector;
  logger: Logger;
  clock(): Date;
}

export type AuditAnchorReading =
  { state: 'yok' } | { state: 'tamam'; anchor: PinnedHead } | { state: 'okunamadi' };

export function readAuditAnchor(db: Db, keyProtector: KeyProtector): AuditAnchorReading {
  const stored = getSetting(db, AUDIT_ANCHOR.settingKey);
  const blob = typeof stored === 'object' && stored !== null && 'blob' in stored && stored.blob;
  if (typeof blob !== 'string') return { state: 'yok' };
  try {
    const bytes = keyProtector.unprotect(Buffer.from(blob, 'base64'));
    const anchor: unknown = JSON.parse(Buffer.from(bytes).toString());
    return isPinnedHead(anchor) ? { state: 'tamam', anchor } : { state: 'okunamadi' };
  } catch {
    return { state: 'okunamadi' };
  }
}

function isPinnedHead(value: unknown): value is PinnedHead {
  if (typeof value !== 'object' || value === null) return false;
  const { count, hash, at, pinnedAt }: Partial<Record<keyof PinnedHead, unknown>> = value;
  const isCount = Number.isSafeInteger(count) && Number(count) >= 0;
  const isHash = typeof hash === 'string' && /^[0-9a-f]{64}$/.test(hash);
  return isCount && isHash && (at === null || typeof at === 'string') && typeof pinnedAt === 'string';
}

/**
 * Puts the current head in the place of the pinned one without comparing them: only a restore may do that, since it
 * changes the log by intention. After a backup call `checkAuditAnchor`.
 */
export function pinAuditAnchor(
  { handle, keyProtector, clock }: AuditAnchorDeps,
  head?: AuditChainHead,
): PinnedHead | null {
  if (!keyProtector.available()) return null;
  const pinnedAt = nowIso(clock());
  return withTransaction(handle, () => {
    const anchor = { ...(head ?? auditChainHead(handle.db)), pinnedAt };
    const sealed = keyProtector.protect(Buffer.from(JSON.stringify(anchor)));
    const setting: SealedSecretSetting = { v: 1, blob: Buffer.from(sealed).toString('base64') };
    putSetting(systemContext(handle.db, pinnedAt), AUDIT_ANCHOR.settingKey, setting, { history: false });
    return anchor;
  });
}

/** Compares the log with its pinned head, pins the new head unless they differ, and keeps the outcome. */
export function checkAuditAnchor(deps: AuditAnchorDeps): AuditAnchorCheck {
  const { handle, logger, clock } = deps;
  const check = withTransaction(handle, () => {
    const outcome = { ...compareWithPinned(deps), checkedAt: nowIso(clock()) };
    if (outcome.status !== 'korumasiz' && outcome.status !== 'uyusmazlik')
      pinAuditAnchor(deps, outcome.current);
    storeStatus(handle.db, outcome);
    return outcome;
  });
  const { status, message, pinned, current } = check;
  if (status === 'uyusmazlik')
    logger.error('Denetim izi zinciri sabitlenen başla uyuşmuyor.', {
      sabitlenen: { count: pinned?.count, pinnedAt: pinned?.pinnedAt },
      tablodaki: { count: current.count },
      ileti: message,
    });
  if (status === 'okunamadi' || status === 'korumasiz') logger.warn(message);
  return check;
}

function compareWithPinned({
  handle: { db },
  keyProtector,
}: AuditAnchorDeps): Omit<AuditAnchorCheck, 'checkedAt'> {
  const current = auditChainHead(db);
  const unpinned = { pinned: null, current };
  if (!keyProtector.available())
    return {
      ...unpinned,
      status: 'korumasiz',
      message:
        'İşletim sisteminin anahtar deposu kullanılamadığı için denetim izi zincir başı sabitlenemiyor; zincir yalnız iç özetleriyle doğrulanır.',
    };
  const stored = readAuditAnchor(db, keyProtector);
  if (stored.state === 'yok')
    return {
      ...unpinned,
      status: 'ilk',
      message: `Denetim izi zincir başı ilk kez sabitlendi (${formatInteger(current.count)} kayıt).`,
    };
  if (stored.state === 'okunamadi')
    return {
      ...unpinned,
      status: 'okunamadi',
      message:
        'Sabitlenmiş denetim izi zincir başı bu bilgisayarın anahtar deposuyla açılamadı (veri başka bir Windows hesabından taşınmış olabilir). Zincir yeniden sabitlendi; önceki değerle karşılaştırma yapılamadı.',
    };
  const pinned = stored.anchor;
  const comparison = compareAuditAnchor(db, pinned);
  if (!comparison.ok) return { status: 'uyusmazlik', message: comparison.message, pinned, current };
  const message = `Denetim izi zinciri sabitlenen başla uyuşuyor (${formatInteger(pinned.count)} kayıt sabitlenmişti, şimdi ${formatInteger(current.count)}).`;
  return { status: 'tamam', message, pinned, current };
}

function storeStatus(db: Db, { status, message, checkedAt, pinned }: AuditAnchorCheck): void {
  const repo = systemContext(db, checkedAt);
  const value = {
    status,
    message,
    checkedAt,
    pinnedCount: pinned?.count ?? null,
    pinnedAt: pinned?.pinnedAt ?? null,
  };
  putSetting(repo, AUDIT_ANCHOR.statusKey, value, { history: false });
  if (status === 'uyusmazlik')
    raiseAlert(repo, {
      ...AUDIT_ANCHOR.alert,
      title: 'Denetim izi zinciri sabitlenen değerle uyuşmuyor',
      body: `${message} Veri tabanı dosyası program dışında değiştirilmiş veya başka bir dosyayla değiştirilmiş olabilir. Yönetim > Sistem Durumu ekranında "Denetim izi zinciri" satırını ve Denetim izi ekranını inceleyin; gerekirse son doğrulanmış yedeği geri yükleyin.`,
    });
  // A first pin compares nothing: whoever deletes the anchor must not close the alert with it.
  if (status === 'tamam')
    resolveAlerts(repo, AUDIT_ANCHOR.alert, 'Denetim izi zinciri sabitlenen değerle yeniden uyuşuyor.');
}
