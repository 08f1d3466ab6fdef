// Approving a version under four eyes, and the three ways to withdraw one.
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  parametreOnayla,
  parametreTopluOnayla,
  parametreYerlesigeDon,
} from '#shared/contracts/parametre/defter.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import {
  approveBlockedReason,
  FOUR_EYES_MESSAGE,
  passivateBlockedReason,
} from '#shared/parametre/ledger/rights.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { legalParameters } from '../../db/schema/index.ts';
import {
  type LegalParameterRow,
  listLegalParameterVersions,
} from '../../db/stores/parametre/legal-parameters.ts';
import type { HandlerContext } from '../../router/context.ts';
import { deliveredBehind, replacedBehind } from '../packages/import.ts';
import { isActive, recordOf, viewerOf } from './view.ts';

type OneVersion = InputOf<typeof parametreOnayla>;

const NOT_FOUND = bulunamadiIletisi('Parametre sürümü');

/**
 * Turns an unknown id into a BULUNAMADI error, so that the callers can go on with a row that
 * exists.
 */
export function requireVersion(ctx: HandlerContext, id: string): LegalParameterRow {
  const row = findById(ctx, legalParameters, id);
  if (!row) throw new ZvError('BULUNAMADI', NOT_FOUND);
  return row;
}

/**
 * Takes anything with an id, not just a row: returnToBuiltIn passes the code as the id, since its
 * one entry covers several versions.
 */
export const auditOf = ({ id }: { id: string }) =>
  ({ entityTable: 'legal_parameters', entityId: id }) as const;
/**
 * The missing permission travels in the error's details next to the message.
 */
const needsApprover = (message: string) =>
  new ZvError('YETKI_YOK', message, { permission: 'approveParameter' });
const shownInAudit = ({ status, code, validFrom, value }: LegalParameterRow) => ({
  status,
  code,
  validFrom,
  value,
});

/**
 * Single and bulk approval both end here, so the status rule and the four-eyes rule hold for
 * approve too, which doesn't ask approveBlockedReason first.
 */
function approveRow(ctx: HandlerContext, row: LegalParameterRow, reason: string): LegalParameterRow {
  const approvedBy = ctx.requireUser().id;
  // Only a version still waiting for approval may pass; one already approved or withdrawn is
  // refused before anything is written.
  if (row.status !== 'dogrulanmali')
    throw new ZvError('DOGRULAMA', 'Yalnız doğrulanmalı durumdaki sürüm onaylanabilir.');
  // Whoever entered the value can't approve it, whatever their permissions.
  if (row.enteredBy === approvedBy) throw needsApprover(FOUR_EYES_MESSAGE);
  const approved = saveWithHistory(
    legalParameters,
    {
      id: row.id,
      version: row.version,
      status: 'onayli',
      verification: 'onayli',
      approvedBy,
      approvedAt: ctx.now,
    },
    ctx.repo,
    reason,
    { action: 'status' },
  );
  // shownInAudit leaves the approver out, so it is added for the state after the change.
  const after = { ...shownInAudit(approved), approvedBy };
  ctx.audit({ ...auditOf(row), before: shownInAudit(row), after, reason, action: 'uyum.parametreOnayla' });
  return approved;
}

/**
 * The caller's version number replaces the one just read, so the save is made against the version
 * that the user had on screen, not the latest one.
 */
export const approve = ({ id, version, reason }: OneVersion, ctx: HandlerContext) =>
  recordOf(ctx, approveRow(ctx, { ...requireVersion(ctx, id), version }, reason));

/**
 * A blocked id is put aside with its reason and the others go on: of 5 ids with 2 blocked, the
 * answer is 3 approved and 2 skipped. An error thrown by approveRow itself isn't caught and ends
 * the whole call.
 */
export function approveMany({ ids, reason }: InputOf<typeof parametreTopluOnayla>, ctx: HandlerContext) {
  const viewer = viewerOf(ctx);
  const skipped: { id: string; reason: string }[] = [];
  for (const id of ids) {
    // Read inside the loop, so an id that occurs twice is met the second time in the state that
    // its first pass left.
    const row = findById(ctx, legalParameters, id);
    const blocked = row ? approveBlockedReason(row, viewer) : NOT_FOUND;
    if (blocked) skipped.push({ id, reason: blocked });
    else if (row) approveRow(ctx, row, reason);
  }
  return { approved: ids.length - skipped.length, skipped };
}

/** The value that a later release or a package brought for the day of a user's version takes its place. */
function withdraw(
  { repo }: HandlerContext,
  { id, version }: { id: string; version: number },
  reason: string,
) {
  // The withdrawal is saved first, and deliveredBehind then gets the saved row. It gives undefined
  // when nothing was delivered for that day, and the optional call then does nothing.
  const withdrawn = saveWithHistory(legalParameters, { id, version, status: 'pasif' }, repo, reason, {
    action: 'status',
  });
  deliveredBehind(repo.db, withdrawn)?.(repo);
  return withdrawn;
}

/** Undoing an edit also undoes that a delivered version made room for it. */
function takeBack(ctx: HandlerContext, edit: { id: string; version: number }, reason: string) {
  // The order matters: withdraw may add a delivered version for the same day, and replacedBehind
  // brings nothing back once another version of that day is active. So the day doesn't end up with
  // two versions from one undo.
  const withdrawn = withdraw(ctx, edit, reason);
  replacedBehind(ctx.db, withdrawn)?.(ctx.repo);
  return withdrawn;
}

/**
 * `row` is the state read before the write and `withdrawn` the one after. The answer is built with
 * a fresh ledger, so it already reflects what the withdrawal changed for the code.
 */
function auditWithdrawal(
  ctx: HandlerContext,
  row: LegalParameterRow,
  { reason }: OneVersion,
  withdrawn: LegalParameterRow,
) {
  ctx.audit({
    ...auditOf(row),
    before: shownInAudit(row),
    after: { status: 'pasif', code: row.code },
    reason,
  });
  return recordOf(ctx, withdrawn);
}

export function passivate(input: OneVersion, ctx: HandlerContext) {
  const row = requireVersion(ctx, input.id);
  const blocked = passivateBlockedReason(row, viewerOf(ctx));
  // The same block gives two kinds of error: for an active version it is a matter of permission,
  // for one already withdrawn no permission would help, so it is a validation error.
  if (blocked) throw isActive(row) ? needsApprover(blocked) : new ZvError('DOGRULAMA', blocked);
  // Uses withdraw and not takeBack, so passivating doesn't revive a version that had made room for
  // this one.
  return auditWithdrawal(ctx, row, input, withdraw(ctx, input, input.reason));
}

/**
 * Three checks run before any write: the version must be a user's edit, must still be active, and
 * must belong to the viewer unless the viewer may approve.
 */
export function undoEdit(input: OneVersion, ctx: HandlerContext) {
  const row = requireVersion(ctx, input.id);
  const viewer = viewerOf(ctx);
  if (row.sourceKind !== 'duzenlenmis')
    throw new ZvError(
      'DOGRULAMA',
      'Yalnız kullanıcı düzenlemesi geri alınabilir; yerleşik ve paket sürümleri değiştirilemez.',
    );
  if (!isActive(row)) throw new ZvError('DOGRULAMA', 'Bu düzenleme zaten geri alınmış.');
  if (!viewer.canApprove && row.enteredBy !== viewer.id)
    throw needsApprover(
      "Düzenlemeyi yalnız giren kişi veya 'Yasal parametre onayı' yetkisi olan kullanıcı geri alabilir.",
    );
  return auditWithdrawal(ctx, row, input, takeBack(ctx, input, `Düzenleme geri alındı: ${input.reason}`));
}

export function returnToBuiltIn(
  { code, reason }: InputOf<typeof parametreYerlesigeDon>,
  ctx: HandlerContext,
) {
  const viewer = viewerOf(ctx);
  // Edits already withdrawn don't count, so calling this a second time finds nothing to undo and
  // is refused.
  const active = listLegalParameterVersions(ctx.db, { code }).filter(isActive);
  const edits = active.filter(({ sourceKind }) => sourceKind === 'duzenlenmis');
  if (!edits.length) throw new ZvError('DOGRULAMA', 'Bu kodda geri alınacak kullanıcı düzenlemesi yok.');
  // Refused when the code would be left with nothing official: no active built-in or package
  // version on any day, and nothing waiting behind one of the edits. Asking deliveredBehind and
  // replacedBehind writes nothing; only the functions they return do.
  if (
    !active.some(({ sourceKind }) => sourceKind === 'yerlesik' || sourceKind === 'paket') &&
    !edits.some((edit) => deliveredBehind(ctx.db, edit) || replacedBehind(ctx.db, edit))
  )
    throw new ZvError(
      'DOGRULAMA',
      'Bu kodun dönülecek yerleşik veya paket sürümü yok; düzenlemeyi tek tek geri alın veya pasife alın.',
    );
  // One edit by somebody else is enough to refuse the whole call, and this comes before the loop
  // so that no edit is undone by then.
  if (!viewer.canApprove && edits.some(({ enteredBy }) => enteredBy !== viewer.id))
    throw needsApprover("Başkasının düzenlemesini geri almak için 'Yasal parametre onayı' yetkisi gerekir.");
  // Each edit is saved with its own version number from the list read above.
  for (const edit of edits) takeBack(ctx, edit, `Yerleşik değere dönüldü: ${reason}`);
  const outcome = { code, passivated: edits.length };
  // One entry for the whole action, filed under the code; the ids of the edits stand in `before`.
  ctx.audit({ ...auditOf({ id: code }), before: { ids: edits.map(({ id }) => id) }, after: outcome, reason });
  return outcome;
}
