// Archives a TÜBİTAK file or one of its records, and brings back what could still be saved as it is.
import type { InputOf } from '#shared/contracts/define.ts';
import type { tkdDurumDegistir } from '#shared/contracts/tesvik/tubitak/records.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import type { TkdTarget } from '#shared/tesvik/tubitak/codes.ts';
import { findById } from '../../db/history/save.ts';
import {
  tkdBudgetLines,
  tkdClaimLines,
  tkdClaims,
  tkdFiles,
  tkdPayments,
  tkdPeriods,
} from '../../db/schema/index.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireOwned } from '../../router/guards.ts';
import { checkCatalogRefs, openProject } from '../destek/refs.ts';
import { changer, type StatusChanger } from '../dosya/status.ts';
import { followChange, followTkdPayment } from './cash.ts';
import { hasOtherFile } from './files.ts';
import {
  CLAIM_NEEDS_CONTRACT,
  checkBudgetClash,
  checkClaimClash,
  checkContracted,
  checkPeriodClash,
  PAYMENT_NEEDS_CONTRACT,
} from './records.ts';

type Change = InputOf<typeof tkdDurumDegistir>;
/**
 * Looks the file up by its id and the row's company together, and gives the checks below the file
 * they need.
 */
const fileOf = (ctx: HandlerContext, { fileId, companyId }: { fileId: string; companyId: string }) =>
  requireOwned(ctx, tkdFiles, { id: fileId, companyId }, 'TÜBİTAK dosyası');

/**
 * Each entry pairs a table with the checks a row must pass to become active again; a check refuses
 * by throwing. The record type demands an entry for every target, so a new one does not compile
 * until its checks are here.
 */
const CHANGERS: Readonly<Record<TkdTarget, StatusChanger>> = {
  dosya: changer(tkdFiles, (ctx, file) => {
    // A project may have one active file. If another was opened while this one lay in the archive,
    // this one stays there.
    if (hasOtherFile(ctx, file.projectId))
      throw fieldError('id', 'Bu projenin başka bir etkin TÜBİTAK dosyası var; yeniden etkinleştirilemez.');
    // Both calls are made for their checks alone; their results are not used.
    openProject(ctx, file.companyId, file.projectId);
    checkCatalogRefs(ctx, file);
  }),
  butce: changer(tkdBudgetLines, (ctx, line) => checkBudgetClash(ctx, fileOf(ctx, line), line)),
  donem: changer(tkdPeriods, (ctx, period) => checkPeriodClash(ctx, fileOf(ctx, period), period)),
  talep: changer(tkdClaims, (ctx, claim) => {
    const file = fileOf(ctx, claim);
    checkClaimClash(ctx, file, claim);
    checkContracted(file, CLAIM_NEEDS_CONTRACT);
  }),
  'talep-satiri': changer(tkdClaimLines, (ctx, line) => {
    // `id` has to come after the spread: the line brings its own id, which would otherwise be
    // looked up among the claims.
    const claim = requireOwned(ctx, tkdClaims, { ...line, id: line.claimId }, 'Destek talebi');
    // The claim has to come back first, since state.ts counts no line of an archived claim.
    if (claim.status !== 'aktif') throw fieldError('claimId', 'Arşivdeki talebe satır eklenemez.');
  }),
  odeme: changer(tkdPayments, (ctx, payment) =>
    checkContracted(fileOf(ctx, payment), PAYMENT_NEEDS_CONTRACT),
  ),
};

/**
 * Runs the changer of the target, then lets the cash side follow. A file or claim change is
 * wrapped in `followChange`, whereas a payment is compared before and after.
 */
export function setTkdStatus(change: Change, ctx: HandlerContext) {
  const { target, id } = change;
  // Has to be read before the changer runs; afterwards the old status could no longer be compared
  // with the new.
  const before = target === 'odeme' ? findById(ctx, tkdPayments, id) : undefined;
  const claim = target === 'talep' ? findById(ctx, tkdClaims, id) : undefined;
  // For a file this is the row being changed, for a claim the file it belongs to.
  const ground = findById(ctx, tkdFiles, target === 'dosya' ? id : (claim?.fileId ?? ''));
  // The change is handed over as a callback so that `followChange` can act around it. Where no
  // file was found the same changer runs directly.
  if (ground) followChange(ctx, ground, () => CHANGERS[target](ctx, change));
  else CHANGERS[target](ctx, change);
  // Read again because the changer has altered the stored row. For targets other than a payment
  // `before` is undefined, so neither lookup nor the follow-up below takes place.
  const after = before && findById(ctx, tkdPayments, id);
  const file = after && findById(ctx, tkdFiles, after.fileId);
  if (after && file) followTkdPayment(ctx, file, before, after);
  return { ok: true } as const;
}
