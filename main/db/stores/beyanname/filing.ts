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

/** The record that was made of the same file and has been corrected since. */
const correctedRecordOf = (
  db: Db,
  { companyId, kind, periodLabel, sha256 }: ReturnToFile,
): DeclarationRow | undefined =>
  sha256
    ? listDeclarations(db, { companyId, kinds: [kind], periodLabel, statuses: ['duzeltme'] }).find(
        (record) => record.sha256 === sha256,
      )
    : undefined;

/** Returns are recorded in any order, and files picked twice: neither puts a corrected return in force again. */
function assertCorrects(db: Db, declaration: ReturnToFile, { filedAt }: DeclarationRow): void {
  if (correctedRecordOf(db, declaration))
    throw new ZvError(
      'DOGRULAMA',
      'Bu dosyanın beyannamesi zaten kayıtlı ve sonradan düzeltildi. Yeniden geçerli olacaksa düzeltme beyannamesini arşive alın.',
    );
  if (filedAt && declaration.filedAt && declaration.filedAt < filedAt)
    throw fieldError(
      'filedAt',
      `Bu dönem için ${formatDate(filedAt)} gününde verilmiş beyanname kayıtlı; ondan önce verilen onu düzeltemez. Veriliş tarihini denetleyin.`,
    );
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
  assertCorrects(repo.db, declaration, holder);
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

/** The filed record of the very return that was read: made of the same file, or of none of whose amounts it differs. */
function knownReturn(db: Db, { totals, ...read }: ReadReturn): DeclarationRow | undefined {
  const filed = slotHolder(db, { ...read, periodId: read.periodId ?? null }, 'verildi');
  if (!filed) return undefined;
  const known = storedTotals(filed);
  const agrees = Object.entries(totals).every(([key, amount]) => (known[key] ?? amount) === amount);
  return agrees || (read.sha256 && filed.sha256 === read.sha256) ? filed : undefined;
}

/** Files a return that was read from its PDF, or completes its record: what a user has entered or corrected stays. */
export function fileReadReturn(repo: RepoContext, { totals, ...read }: ReadReturn): SavedDeclaration {
  const known = knownReturn(repo.db, { totals, ...read });
  const corrected = known
    ? undefined
    : correctedRecordOf(repo.db, { ...read, periodId: read.periodId ?? null });
  if (corrected) return { row: corrected, superseded: null };
  if (!known)
    return createDeclaration(
      repo,
      { ...read, totalsJson: canonicalJson(totals) },
      'Beyanname PDF’i yüklendi',
    );
  const { id, version } = known;
  const completed = {
    totalsJson: canonicalJson({ ...totals, ...storedTotals(known) }),
    periodId: known.periodId ?? read.periodId,
    fileId: known.fileId ?? read.fileId,
    sha256: known.sha256 ?? read.sha256,
    detailJson: known.detailJson ?? read.detailJson,
  };
  return updateDeclaration(repo, { id, version, ...completed }, 'Yüklenen PDF ile tamamlandı');
}
