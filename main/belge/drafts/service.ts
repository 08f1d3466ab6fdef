/*
 * Binds the calls for drafts to the functions that carry them out. The two that load lines work in
 * steps: `prepare` reads and writes rows through writingAhead, the handler stores the draft from
 * what was prepared, and `release` lets go of the rows. The view of a draft is likewise built in
 * `prepare`, so its handler merely returns it. The remaining calls have no preparation.
 */
import { setImmediate } from 'node:timers/promises';
import {
  type DraftView,
  yuklemeElleGiris,
  yuklemeListe,
  yuklemeReddet,
  yuklemeSatirKaldir,
  yuklemeSatirKaydet,
  yuklemeSihirbazKapat,
  yuklemeTaslak,
  yuklemeTaslakOlustur,
} from '#shared/contracts/belge/analiz-yukleme.ts';
import { withPauses } from '#shared/data/steps.ts';
import { requireTrialBalance } from '../../analiz/context/records.ts';
import { trialBalanceSummaries } from '../../analiz/context/summaries.ts';
import { writingAhead } from '../../db/rows-ahead.ts';
import type { AnalizRuntime } from '../uploads/runtime.ts';
import { rejectTrialBalance, removeLine, saveLine } from './edit.ts';
import {
  type Ahead,
  type ReadDraft,
  type ReadUploadedDraft,
  readDraft,
  readUploaded,
  storeDraft,
  storeUploaded,
} from './load.ts';
import { typedSource } from './typed.ts';
import { draftView } from './view.ts';
import { giveUpDraft, leaveWizard } from './wizards.ts';

export function registerDraftHandlers(runtime: AnalizRuntime): void {
  const { router } = runtime;
  // A null periodId becomes undefined, which lists the company's drafts of every period.
  router.handle(yuklemeListe, ({ companyId, periodId }, { db }) =>
    trialBalanceSummaries(db, companyId, periodId ?? undefined),
  );
  router.handle(
    yuklemeTaslakOlustur,
    (input, ctx, read: Ahead<ReadUploadedDraft>) => storeUploaded(runtime, input, ctx, read),
    {
      prepare: (input, ctx) => writingAhead(ctx, (rows) => readUploaded(runtime, input, ctx, rows)),
      release: ({ rows }) => rows.release(),
    },
  );
  router.handle(
    yuklemeElleGiris,
    (input, ctx, read: Ahead<ReadDraft>) => storeDraft(runtime, input, ctx, read),
    {
      // Typed rows take the same path as a file, but with no session and no file to save, so
      // storeDraft gets no saveFile.
      prepare: (input, ctx) =>
        writingAhead(ctx, (rows) => readDraft(input, ctx, rows, (hints) => typedSource(input.rows, hints))),
      release: ({ rows }) => rows.release(),
    },
  );
  router.handle(yuklemeTaslak, (_input, _ctx, view: DraftView) => view, {
    // The promise form of setImmediate gives the event loop a turn between the steps of draftView,
    // so a long draft does not hold up other calls.
    prepare: (input, ctx) =>
      withPauses(draftView(ctx, requireTrialBalance(ctx, input.trialBalanceId), input), setImmediate),
  });
  router.handle(yuklemeSatirKaydet, saveLine);
  router.handle(yuklemeSatirKaldir, removeLine);
  router.handle(yuklemeReddet, rejectTrialBalance);
  router.handle(yuklemeSihirbazKapat, ({ wizardId, vazgecildi }, ctx) => {
    if (vazgecildi) giveUpDraft(runtime, ctx, wizardId);
    // Waits for the commit, so that a call which is rolled back does not leave the wizard. Without
    // `vazgecildi` the draft itself stays.
    ctx.afterCommit(() => leaveWizard(runtime, ctx, wizardId));
    return { ok: true } as const;
  });
}
