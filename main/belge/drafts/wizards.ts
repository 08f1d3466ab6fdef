// Upload wizards that stand open in the window: their drafts wait with the automatic analysis until the user is done.

import type { mizanAnalizZinciri } from '../../calistirma/runs/chain.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import type { HandlerContext } from '../../router/context.ts';
import { provided } from '../../runtime/provided.ts';
import type { AnalizRuntime } from '../uploads/runtime.ts';
import { rejectDraft } from './edit.ts';

export const draftAnalysis = provided<typeof mizanAnalizZinciri>('taslakların analizi');

/** Once it is stored the wizard shows this draft. Whoever signs out leaves his wizards. */
export function keepInWizard(
  runtime: AnalizRuntime,
  ctx: HandlerContext,
  wizardId: string,
  draftId: string,
): void {
  ctx.afterCommit(() => {
    runtime.wizards.set(wizardId, draftId);
    ctx.sessions.afterSession(() => ctx.afterCommit(() => leaveWizard(runtime, ctx, wizardId)));
  });
}

type Loaded = Pick<TrialBalanceRow, 'periodId' | 'fileId' | 'rowCount' | 'totalDebitMinor'>;

/** A further year's books of the same file, or typed ones, stand beside the first. */
const areFurtherBooks = (one: Loaded, other: Loaded): boolean =>
  one.fileId === other.fileId &&
  one.periodId !== other.periodId &&
  (one.rowCount !== other.rowCount || one.totalDebitMinor !== other.totalDebitMinor);

/** Whoever takes another file, period or rows corrects the wizard's last draft. */
export function dropPrevious(
  runtime: AnalizRuntime,
  ctx: HandlerContext,
  wizardId: string,
  next: Loaded,
): void {
  const previous = findById(ctx, trialBalances, runtime.wizards.get(wizardId) ?? '');
  if (previous?.status !== 'taslak') return;
  if (areFurtherBooks(previous, next)) ctx.afterCommit(() => leaveWizard(runtime, ctx, wizardId));
  else rejectDraft(ctx, previous, previous.version, 'Yükleme sihirbazında yerine yeni taslak oluşturuldu');
}

/** The user chose another company or file: what he had loaded was a mistake. */
export function giveUpDraft({ wizards }: AnalizRuntime, ctx: HandlerContext, wizardId: string): void {
  const draft = findById(ctx, trialBalances, wizards.get(wizardId) ?? '');
  if (draft?.status !== 'taslak') return;
  ctx.assertCompanyAccess(draft.companyId);
  rejectDraft(ctx, draft, draft.version, 'Yükleme sihirbazında başka şirket ya da dosya seçildi');
}

/** The draft that is left behind is analysed like any other. */
export async function leaveWizard(
  { router, wizards, deps }: AnalizRuntime,
  ctx: HandlerContext,
  wizardId: string,
): Promise<void> {
  const trialBalanceId = wizards.get(wizardId);
  wizards.delete(wizardId);
  const { db, user } = ctx;
  if (trialBalanceId && findById({ db }, trialBalances, trialBalanceId)?.status === 'taslak')
    await draftAnalysis.get()({ router, db, trialBalanceId, ctx, user, clock: deps.yonetim.clock });
}
