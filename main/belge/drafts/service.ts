import {
  yuklemeElleGiris,
  yuklemeListe,
  yuklemeReddet,
  yuklemeSatirKaldir,
  yuklemeSatirKaydet,
  yuklemeSihirbazKapat,
  yuklemeTaslak,
  yuklemeTaslakOlustur,
} from '#shared/contracts/belge/analiz-yukleme.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { requirePeriod, requireTrialBalance } from '../../analiz/context/records.ts';
import { trialBalanceSummaries, trialBalanceSummary } from '../../analiz/context/summaries.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import type { AnalizRuntime } from '../uploads/runtime.ts';
import { createDraft, type DraftPlace, type DraftSource } from './create.ts';
import { rejectTrialBalance, removeLine, saveLine } from './edit.ts';
import { typedSource } from './typed.ts';
import { storedFileOf, uploadedSource } from './uploaded.ts';
import { draftView } from './view.ts';
import { dropPrevious, keepInWizard, leaveWizard } from './wizards.ts';

export function registerDraftHandlers(runtime: AnalizRuntime): void {
  const { router } = runtime;
  router.handle(yuklemeListe, ({ companyId, periodId }, { db }) =>
    trialBalanceSummaries(db, companyId, periodId ?? undefined),
  );
  router.handle(yuklemeTaslakOlustur, (input, ctx) => loadUpload(runtime, input, ctx));
  router.handle(yuklemeElleGiris, (input, ctx) =>
    load(runtime, input, ctx, ({ companyType }) => typedSource(input.rows, { companyType })),
  );
  router.handle(yuklemeTaslak, ({ trialBalanceId }, ctx) =>
    draftView(ctx, requireTrialBalance(ctx, trialBalanceId)),
  );
  router.handle(yuklemeSatirKaydet, saveLine);
  router.handle(yuklemeSatirKaldir, removeLine);
  router.handle(yuklemeReddet, rejectTrialBalance);
  router.handle(yuklemeSihirbazKapat, ({ wizardId }, ctx) => {
    ctx.afterCommit(() => leaveWizard(runtime, ctx, wizardId));
    return { ok: true } as const;
  });
}

/** The file stays open: it may hold a further period, or be read again with another scale. */
function loadUpload(
  runtime: AnalizRuntime,
  input: InputOf<typeof yuklemeTaslakOlustur>,
  ctx: HandlerContext,
) {
  const { token, companyId, periodId, spreadColumn } = input;
  const session = runtime.sessions.get(token, ctx.requireUser().id, ctx.nowDate.getTime());
  if (session.companyId !== companyId)
    throw new ZvError('DOGRULAMA', 'Yükleme oturumu başka bir şirket için açıldı. Dosyayı yeniden seçin.');
  return load(runtime, input, ctx, ({ companyType }) => {
    const source = uploadedSource(session, spreadColumn, { companyType });
    const file = runtime.deps.files.save(ctx.repo, { ...storedFileOf(session), companyId, periodId });
    return { ...source, fileId: file.id };
  });
}

function load(
  runtime: AnalizRuntime,
  { companyId, periodId, scale, wizardId }: DraftPlace & { wizardId: string | null },
  ctx: HandlerContext,
  read: (company: CompanyRow) => DraftSource,
) {
  const company = requireActiveCompany(ctx, companyId, 'mizan');
  requirePeriod(ctx, periodId, companyId);
  const source = read(company);
  // Before its successor exists, so that a declaration which the two share ends up with the later one.
  if (wizardId) dropPrevious(runtime, ctx, wizardId, { periodId, fileId: source.fileId ?? null });
  const draft = createDraft(ctx, { companyId, periodId, scale }, source);
  if (wizardId) keepInWizard(runtime, ctx, wizardId, draft.id);
  return trialBalanceSummary(ctx.db, draft);
}
