/*
 * Connects the upload contracts to their handlers and carries a draft from its source to its
 * replacement or its analysis. Uploaded files and hand-typed rows meet in load, which takes the
 * source as a callback and so decides when it is read. The OpenWizards registry remembers which
 * draft a wizard shows: load looks up the old draft there and records the new one, while
 * leaveWizard takes the entry out. Work that depends on the stored result is handed to
 * ctx.afterCommit.
 */
import {
  yuklemeElleGiris,
  yuklemeListe,
  yuklemeReddet,
  yuklemeSatirKaldir,
  yuklemeSatirKaydet,
  yuklemeSihirbazKapat,
  yuklemeTaslak,
  yuklemeTaslakOlustur,
} from '#shared/contracts/analiz-yukleme.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { getTrialBalance } from '../../db/stores/analyses/trial-balances.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import { requirePeriod, requireTrialBalance } from '../context/records.ts';
import { trialBalanceSummaries, trialBalanceSummary } from '../context/summaries.ts';
import { mizanAnalizZinciri } from '../runs/chain.ts';
import type { AnalizRuntime } from '../runtime.ts';
import { createDraft, type DraftPlace, type DraftSource } from './create.ts';
import { rejectDraft, rejectTrialBalance, removeLine, saveLine } from './edit.ts';
import type { OpenWizards } from './open-wizards.ts';
import { typedSource } from './typed.ts';
import { storedFileOf, uploadedSource } from './uploaded.ts';
import { draftView } from './view.ts';

export function registerDraftHandlers(runtime: AnalizRuntime): void {
  const { router, wizards } = runtime;
  router.handle(yuklemeListe, ({ companyId, periodId }, { db }) =>
    trialBalanceSummaries(db, companyId, periodId ?? undefined),
  );
  router.handle(yuklemeTaslakOlustur, (input, ctx) => loadUpload(runtime, input, ctx));
  router.handle(yuklemeElleGiris, (input, ctx) => load(ctx, wizards, input, () => typedSource(input.rows)));
  router.handle(yuklemeTaslak, ({ trialBalanceId }, ctx) =>
    draftView(ctx, requireTrialBalance(ctx, trialBalanceId)),
  );
  router.handle(yuklemeSatirKaydet, saveLine);
  router.handle(yuklemeSatirKaldir, removeLine);
  router.handle(yuklemeReddet, rejectTrialBalance);
  router.handle(yuklemeSihirbazKapat, ({ wizardId }, ctx) => leaveWizard(runtime, wizardId, ctx));
}

/** The file stays open: it may hold a further period, or be read again with another scale. */
function loadUpload(
  { sessions, wizards, deps }: AnalizRuntime,
  input: InputOf<typeof yuklemeTaslakOlustur>,
  ctx: HandlerContext,
) {
  const { token, companyId, periodId, spreadColumn } = input;
  const session = sessions.get(token, ctx.requireUser().id, ctx.nowDate.getTime());
  // The token and the company arrive separately in the input, so a session opened for one company
  // could otherwise be loaded into another.
  if (session.companyId !== companyId)
    throw new ZvError('DOGRULAMA', 'Yükleme oturumu başka bir şirket için açıldı. Dosyayı yeniden seçin.');
  // The callback runs inside load after the company and period guards, so a refused request stores
  // no file.
  return load(ctx, wizards, input, () => {
    // Built before the save: if the session cannot be turned into a source, the throw comes before
    // anything is written.
    const source = uploadedSource(session, spreadColumn);
    const file = deps.files.save(ctx.repo, { ...storedFileOf(session), companyId, periodId });
    return { ...source, fileId: file.id };
  });
}

/** Makes a draft, in place of the one that the same wizard made before. */
function load(
  ctx: HandlerContext,
  wizards: OpenWizards,
  { companyId, periodId, scale, wizardId }: DraftPlace & { wizardId: string | null },
  read: () => DraftSource,
) {
  requireActiveCompany(ctx, companyId, 'mizan');
  requirePeriod(ctx, periodId, companyId);
  // Read before the old draft is rejected, so a source that throws never reaches the rejection.
  const source = read();
  if (wizardId) rejectReplaced(ctx, wizards.draftOf(wizardId));
  const draft = createDraft(ctx, { companyId, periodId, scale }, source);
  // The registry lives in memory and does not roll back with the database; recording the id
  // earlier could leave a wizard pointing at a draft that was never committed.
  if (wizardId) ctx.afterCommit(() => wizards.show(wizardId, draft.id));
  return trialBalanceSummary(ctx.db, draft);
}

/** Before its successor exists, so that a declaration which the two share ends up with the later one. */
function rejectReplaced(ctx: HandlerContext, trialBalanceId = ''): void {
  const replaced = getTrialBalance(ctx.db, trialBalanceId);
  // A predecessor that has already left 'taslak' is not touched.
  if (replaced?.status === 'taslak')
    rejectDraft(ctx, replaced, replaced.version, 'Yükleme sihirbazında yerine yeni taslak oluşturuldu');
}

/** The draft that was left behind is analysed like any other; nobody waits for it. */
function leaveWizard({ router, wizards, deps }: AnalizRuntime, wizardId: string, ctx: HandlerContext) {
  // Closing comes first, so the wizard is forgotten even when no analysis follows.
  const trialBalanceId = wizards.close(wizardId);
  const { db, user } = ctx;
  if (trialBalanceId && getTrialBalance(db, trialBalanceId)?.status === 'taslak')
    ctx.afterCommit(async () => {
      await mizanAnalizZinciri({ router, db, trialBalanceId, ctx, user, clock: deps.yonetim.clock });
    });
  return { ok: true } as const;
}
