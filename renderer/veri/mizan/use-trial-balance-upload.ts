import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { useOpenForm } from '#kit/form/open-forms.ts';
import { errorMessage } from '#kit/messages/error-text.ts';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import type { TrialBalanceSummary } from '#shared/contracts/belge/analiz-yukleme.ts';
import type { UploadKind, UploadSessionDto } from '#shared/contracts/belge/yukleme-oturumu.ts';
import type { OperationName, OperationOutput } from '#shared/contracts/registry.ts';
import { ratioCountSentence } from '#shared/oran/count-sentence.ts';
import { newJobId } from '../../analiz/jobs/job-id.ts';
import { call } from '../../app/api/call.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { booksOfFile, type DraftSelection, proposedColumn, proposedPeriod } from './selection.ts';
import type { TypedPlace } from './typed-rows.ts';

export type Control = OperationOutput<'analizYukleme.kontrol'>;
type Busy = 'dosya' | 'okuma' | 'taslak' | 'kontrol' | 'analiz';
type Question = UploadSessionDto['questions'][number];

interface Draft {
  summary: TrialBalanceSummary;
  /** The selection from which it was made. */
  key: string;
}

const AFTER_RUN: readonly OperationName[] = [
  'analiz.calistirmalar',
  'analizYukleme.liste',
  'analizYukleme.taslak',
];

/** The road of a trial balance from an opened file, or typed rows, to its analysis. */
export function useTrialBalanceUpload(companyId: string, typedFor: TypedPlace | null = null) {
  const { periods, periodId, setPeriodId } = useAppContext();
  const cache = useQueryClient();
  const [busy, setBusy] = useState<Busy | null>(null);
  const [jobId, setJobId] = useState<string | null>(null);
  const [session, setSession] = useState<UploadSessionDto | null>(null);
  const [selection, setSelection] = useState<DraftSelection>(() => ({
    periodId:
      periods.find(({ id }) => id === typedFor?.periodId)?.id ?? proposedPeriod(periods, null, periodId),
    scale: typedFor?.scale ?? '1',
    spreadColumn: null,
    answers: {},
  }));
  /** The questions of the file, answered ones too, in the order in which they came up. */
  const [asked, setAsked] = useState<readonly Question[]>([]);
  const [draft, setDraft] = useState<Draft | null>(null);
  const [control, setControl] = useState<Control | null>(null);
  const [run, setRun] = useState<AnalysisRunSummary | null>(null);
  /** Why the last file could not be read; it stays in sight when the message in the corner is gone. */
  const [readFailure, setReadFailure] = useState<string | null>(null);
  const { wizardId, openToken } = useOpenWizard();
  const selectionKey = JSON.stringify([session?.token, selection]);

  const refresh = async (reads: readonly OperationName[]) => {
    for (const read of reads) await cache.invalidateQueries({ queryKey: [read] });
  };

  /** What the step gives, or null where it fails. */
  async function attempt<Result>(
    marker: Busy,
    step: (jobId: string) => Promise<Result>,
  ): Promise<Result | null> {
    const id = newJobId(marker === 'dosya' ? 'yukleme' : marker);
    setBusy(marker);
    setJobId(id);
    try {
      return await step(id);
    } catch (error) {
      notifyError(error);
      if (marker === 'dosya' && !session) setReadFailure(errorMessage(error));
      return null;
    } finally {
      setBusy(null);
      setJobId(null);
    }
  }

  function keepDraft(summary: TrialBalanceSummary, key: string) {
    setDraft({ summary, key });
    setControl(null);
    setRun(null);
    // Whatever screen comes next shows what was uploaded.
    setPeriodId(summary.periodId);
    return refresh(['analizYukleme.liste']);
  }

  /** The draft was made of the wrong file, or for the wrong company: it must not become a period's books. */
  const giveUp = () => {
    if (!draft || run) return;
    call('analizYukleme.sihirbazKapat', { wizardId, vazgecildi: true }).catch(notifyError);
    notifyInfo(`${draft.summary.periodLabel} dönemi için hazırlanan taslak analiz edilmeden bırakıldı.`);
  };
  useOpenForm(draft !== null, { unsaved: null, lostBy: 'dosya', close: giveUp });

  const openFile = (kind: UploadKind) =>
    attempt('dosya', async (id) => {
      const picked = await call('analizYukleme.dosyaAc', { companyId, kind, jobId: id });
      if (picked.status !== 'ok') return null;
      const { session: first } = picked;
      giveUp();
      if (openToken.current) closeSession(openToken.current);
      openToken.current = first.token;
      const spreadColumn = proposedColumn(first.spreadPeriods);
      const proposed = proposedPeriod(periods, booksOfFile(first, spreadColumn), periodId);
      const opened = dependsOnPeriod(first) ? await readAgain(first, proposed, {}) : first;
      setSession(opened);
      setAsked(opened.questions);
      setReadFailure(null);
      // The next file may be in another unit, too.
      setSelection({ periodId: proposed, scale: '1', spreadColumn, answers: {} });
      setDraft(null);
      setControl(null);
      setRun(null);
      return opened;
    });

  /** Of several sheets the period's own is read; a template's column belongs to its own period. */
  const select = async (chosen: DraftSelection): Promise<void> => {
    const { spreadColumn, periodId: usual } = chosen;
    const isOtherColumn = session && spreadColumn !== selection.spreadColumn;
    const next = isOtherColumn
      ? { ...chosen, periodId: proposedPeriod(periods, booksOfFile(session, spreadColumn), usual) }
      : chosen;
    setSelection(next);
    if (!session || next.periodId === selection.periodId || !dependsOnPeriod(session)) return;
    await attempt('okuma', async () => {
      const read = await readAgain(session, next.periodId, {});
      setSession(read);
      setAsked(read.questions);
      setSelection({ ...next, answers: {} });
    });
  };

  /** Later questions may have another answer now, or none. */
  const answer = (key: string, value: string) =>
    attempt('okuma', async () => {
      if (!session) return;
      const kept = asked.slice(0, asked.findIndex((question) => question.key === key) + 1);
      const answers = Object.fromEntries(
        kept.flatMap((question) => {
          const given = question.key === key ? value : selection.answers[question.key];
          return given ? [[question.key, given]] : [];
        }),
      );
      const read = await readAgain(session, selection.periodId, answers);
      setSession(read);
      setAsked([
        ...kept,
        ...read.questions.filter((open) => !kept.some((question) => question.key === open.key)),
      ]);
      setSelection({ ...selection, answers });
    });

  /** The draft of the current selection; typed rows have theirs already. */
  const makeDraft = async (): Promise<TrialBalanceSummary | null> => {
    if (draft && (!session || draft.key === selectionKey)) return draft.summary;
    if (!session || !selection.periodId) return null;
    const { token, kind } = session;
    const place = { companyId, periodId: selection.periodId, scale: selection.scale, wizardId };
    const spreadColumn = kind === 'spread' ? selection.spreadColumn : null;
    return attempt('taslak', async () => {
      const summary = await call('analizYukleme.taslakOlustur', {
        ...place,
        token,
        spreadColumn,
        answers: selection.answers,
      });
      await keepDraft(summary, selectionKey);
      return summary;
    });
  };

  const analyse = ({ id: trialBalanceId }: TrialBalanceSummary, acceptedFor: string | null) =>
    attempt('analiz', async (id) => {
      const made = await call('analiz.baslat', {
        trialBalanceId,
        jobId: id,
        acceptWarnings: acceptedFor !== null,
        warningReason: acceptedFor,
      });
      setRun(made);
      const ratios = ratioCountSentence(made.ratioCount, made.calculatedRatioCount);
      notifySuccess(`Analiz tamamlandı: ${made.periodLabel}, sürüm ${made.runNo}. ${ratios}`);
      await refresh(AFTER_RUN);
    });

  /** Checks the draft and analyses it; true where the user has to look at what was found first. */
  const start = async (): Promise<boolean> => {
    const made = await makeDraft();
    if (!made) return false;
    const found = await attempt('kontrol', (id) =>
      call('analizYukleme.kontrol', { trialBalanceId: made.id, jobId: id }),
    );
    if (!found) return false;
    setControl(found);
    if (found.blocking || found.requiresAcceptance) return true;
    await analyse(made, null);
    return false;
  };

  /** Goes on with the analysis although the checks warn. */
  const accept = async (reason: string): Promise<void> => {
    if (draft) await analyse(draft.summary, reason.trim());
  };

  return {
    periods,
    wizardId,
    busy,
    jobId,
    session,
    readFailure,
    selection,
    setSelection: select,
    asked,
    answer,
    draft: draft?.summary ?? null,
    /** Takes over a draft that was made of typed rows. */
    takeDraft: (summary: TrialBalanceSummary) => keepDraft(summary, selectionKey),
    control,
    run,
    openFile,
    makeDraft,
    start,
    accept,
  };
}
export type TrialBalanceUpload = ReturnType<typeof useTrialBalanceUpload>;

const dependsOnPeriod = ({ sheetCount }: UploadSessionDto) => sheetCount > 1;

const readAgain = (
  { token }: UploadSessionDto,
  periodId: string | null,
  answers: DraftSelection['answers'],
) => call('analizYukleme.yenidenOku', { token, periodId, answers });

/** Nobody waits for it: a session that isn't closed ends by itself. */
function closeSession(token: string): void {
  call('analizYukleme.kapat', { token }).catch(() => {});
}

/**
 * Names the wizard for the main process, which leaves its draft alone until the wizard is closed. What then still
 * waits for its analysis is analysed like any other trial balance.
 */
function useOpenWizard() {
  const [wizardId] = useState(() => newJobId('sihirbaz'));
  const openToken = useRef<string | null>(null);
  useEffect(
    () => () => {
      if (openToken.current) closeSession(openToken.current);
      // With the session of the user his wizards are closed already.
      call('analizYukleme.sihirbazKapat', { wizardId }).catch(() => {});
    },
    [wizardId],
  );
  return { wizardId, openToken };
}
