// How declarations take each other's place: see `DeclarationStatus`.
import { declarationKindLabel } from '#shared/beyanname/kinds.ts';
import { type DeclarationTotals, storedTotals } from '#shared/beyanname/records/totals.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { formatDate } from '#shared/text/dates.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import type { Db } from '../../connection.ts';
import { type NewRecord, type RepoContext, saveWithHistory } from '../../history/save.ts';
import { declarations } from '../../schema/index.ts';
import {
  type DeclarationRow,
  getDeclaration,
  listDeclarations,
  type ReturnOf,
  type SlotStatus,
  slotHolder,
} from './declarations.ts';
import { supersedeDerivedDeclarations } from './estimates.ts';

export interface SavedDeclaration {
  row: DeclarationRow;
  /** The filed record that this one corrects. */
  superseded: DeclarationRow | null;
}

function requireDeclaration({ db }: RepoContext, id: string): DeclarationRow {
  const declaration = getDeclaration(db, id);
  if (!declaration) throw new ZvError('BULUNAMADI', 'Beyanname kaydı bulunamadı.');
  return declaration;
}

type ReturnToFile = ReturnOf & Partial<Pick<DeclarationRow, 'filedAt' | 'sha256'>>;

/**
 * Returns are recorded in any order, and files picked twice: why one was filed before the return in force, and so can't
 * correct it; null when it may.
 */
function correctedSince(
  db: Db,
  { companyId, kind, periodLabel, filedAt, sha256 }: ReturnToFile,
  inForce: DeclarationRow,
): ZvError | null {
  const corrected = { companyId, kinds: [kind], periodLabel, statuses: ['duzeltme'] } as const;
  if (sha256 && listDeclarations(db, corrected).some((record) => record.sha256 === sha256))
    return new ZvError(
      'DOGRULAMA',
      'Bu dosyanın beyannamesi zaten kayıtlı ve sonradan düzeltildi. Yeniden geçerli olacaksa düzeltme beyannamesini arşive alın.',
    );
  if (inForce.filedAt && filedAt && filedAt < inForce.filedAt)
    return fieldError(
      'filedAt',
      `Bu dönem için ${formatDate(inForce.filedAt)} gününde verilmiş beyanname kayıtlı; ondan önce verilen onu düzeltemez. Veriliş tarihini denetleyin.`,
    );
  return null;
}

/** A filed record gives its place to its correction; a draft is never replaced unasked. */
function takeSlot(
  repo: RepoContext,
  declaration: ReturnToFile,
  slot: SlotStatus,
  adviceOnDraft: string,
): DeclarationRow | null {
  const holder = slotHolder(repo.db, declaration, slot);
  if (!holder) return null;
  if (slot === 'taslak') {
    const kind = declarationKindLabel(declaration.kind);
    throw new ZvError('DOGRULAMA', `Bu dönem için ${kind} taslağı zaten var. ${adviceOnDraft}`);
  }
  const refused = correctedSince(repo.db, declaration, holder);
  if (refused) throw refused;
  const { id, version } = holder;
  const reason = 'Düzeltme beyannamesi verildi; bu kayıt eski sürüm oldu';
  return saveWithHistory(declarations, { id, version, status: 'duzeltme' }, repo, reason, {
    action: 'status',
  });
}

export type NewDeclaration = Omit<NewRecord<typeof declarations>, 'replacesId' | 'status' | 'totalsJson'> & {
  status: SlotStatus;
  totalsJson: string;
  /** The id of the new record, when it must be known before. */
  createId?: string;
};

/** A filed record corrects the one filed before; the estimate from the books gives way to either. */
export function createDeclaration(
  repo: RepoContext,
  { createId, ...values }: NewDeclaration,
  reason: string,
): SavedDeclaration {
  const advice = 'Taslağı güncelleyin veya arşive alıp yeniden kaydedin.';
  const superseded = takeSlot(repo, { ...values, periodId: values.periodId ?? null }, values.status, advice);
  const row = saveWithHistory(declarations, { ...values, replacesId: superseded?.id }, repo, reason, {
    createId,
  });
  supersedeDerivedDeclarations(repo, row);
  return { row, superseded };
}

export type DeclarationUpdate = Pick<DeclarationRow, 'id' | 'version'> &
  Partial<
    Pick<
      DeclarationRow,
      | 'periodId'
      | 'source'
      | 'fileId'
      | 'sha256'
      | 'sourceLabel'
      | 'filedAt'
      | 'totalsJson'
      | 'detailJson'
      | 'note'
    >
  > & { status?: SlotStatus };

/** The return that was in force before this one; those archived meanwhile are passed over. */
function replacedBy(db: Db, { replacesId }: DeclarationRow): DeclarationRow | undefined {
  const passed = new Set<string>();
  let before = getDeclaration(db, replacesId ?? '');
  // Two that were filed and withdrawn by turns name each other.
  while (before?.status === 'arsiv' && !passed.has(before.id)) {
    passed.add(before.id);
    before = getDeclaration(db, before.replacesId ?? '');
  }
  return before;
}

/** Settles what counts after a record changed: without the return in force, the one before it counts again. */
function settleReturn(
  repo: RepoContext,
  was: DeclarationRow,
  row: DeclarationRow,
  reinstatedBecause = 'Düzeltme beyannamesi geri çekildi; önceki beyanname yeniden geçerli',
): void {
  const isWithdrawn = was.status === 'verildi' && row.status !== 'verildi';
  const before = isWithdrawn ? replacedBy(repo.db, was) : undefined;
  const inForce =
    before?.status === 'duzeltme'
      ? saveWithHistory(
          declarations,
          { id: before.id, version: before.version, status: 'verildi' },
          repo,
          reinstatedBecause,
          { action: 'status' },
        )
      : row;
  supersedeDerivedDeclarations(repo, inForce);
}

/** Changes the given fields. What is declared, and for which company and period, never changes. */
export function updateDeclaration(
  repo: RepoContext,
  { status: target, ...update }: DeclarationUpdate,
  reason: string,
): SavedDeclaration {
  const current = requireDeclaration(repo, update.id);
  if (current.status === 'duzeltme')
    throw new ZvError(
      'DOGRULAMA',
      'Bu beyanname sonradan verilen bir düzeltme beyannamesiyle değiştirildi; eski sürüm değiştirilemez.',
    );
  if (current.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Arşivdeki beyanname değiştirilemez. Önce yeniden etkinleştirin.');
  const status = target === current.status ? undefined : target;
  const advice = 'Önce o taslağı güncelleyin veya arşive alın.';
  const superseded = status ? takeSlot(repo, { ...current, ...update }, status, advice) : null;
  const row = saveWithHistory(declarations, { ...update, status, replacesId: superseded?.id }, repo, reason, {
    action: status && 'status',
  });
  settleReturn(repo, current, row);
  return { row, superseded };
}

/** Archives a record or brings it back; it takes the place of no other. */
export function setDeclarationStatus(
  repo: RepoContext,
  id: string,
  version: number,
  status: SlotStatus | 'arsiv',
  reason: string,
  reinstatedBecause?: string,
): DeclarationRow {
  const current = requireDeclaration(repo, id);
  if (current.status === status) throw new ZvError('DOGRULAMA', 'Kayıt zaten bu durumda.');
  if (status !== 'arsiv' && slotHolder(repo.db, current, status)) {
    const kind = declarationKindLabel(current.kind);
    const held = status === 'verildi' ? 'verilmiş' : 'taslak';
    throw new ZvError(
      'DOGRULAMA',
      `Bu dönem için ${kind} kaydı zaten ${held} durumda. Önce o kaydı arşive alın.`,
    );
  }
  const row = saveWithHistory(declarations, { id, version, status }, repo, reason, { action: 'status' });
  settleReturn(repo, current, row, reinstatedBecause);
  return row;
}

type ReadReturn = Omit<NewDeclaration, 'totalsJson'> & { totals: DeclarationTotals };

/** Whether a record is of the very return that was read: made of the same file, or of none of whose amounts it differs. */
function isSameReturn(filed: DeclarationRow, { totals, sha256 }: ReadReturn): boolean {
  const known = storedTotals(filed);
  const agrees = Object.entries(totals).every(([key, amount]) => (known[key] ?? amount) === amount);
  return agrees || Boolean(sha256 && filed.sha256 === sha256);
}

/**
 * Files a return that was read from its PDF, or completes its record: what a user has entered or corrected stays. One that
 * has been corrected since is not filed again.
 */
export function fileReadReturn(repo: RepoContext, read: ReadReturn): SavedDeclaration | null {
  const { totals, ...values } = read;
  const declaration = { ...values, periodId: values.periodId ?? null };
  const filed = slotHolder(repo.db, declaration, 'verildi');
  if (!filed || !isSameReturn(filed, read))
    return filed && correctedSince(repo.db, declaration, filed)
      ? null
      : createDeclaration(repo, { ...values, totalsJson: canonicalJson(totals) }, 'Beyanname PDF’i yüklendi');
  const { id, version } = filed;
  const completed = {
    totalsJson: canonicalJson({ ...totals, ...storedTotals(filed) }),
    periodId: filed.periodId ?? read.periodId,
    filedAt: filed.filedAt ?? read.filedAt,
    fileId: filed.fileId ?? read.fileId,
    sha256: filed.sha256 ?? read.sha256,
    detailJson: filed.detailJson ?? read.detailJson,
  };
  return updateDeclaration(repo, { id, version, ...completed }, 'Yüklenen PDF ile tamamlandı');
}
