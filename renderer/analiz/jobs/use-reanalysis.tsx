/*
 * Gives a screen a way to analyse a stored trial balance again. start runs a check first, which
 * either stops with an error, opens a question about warnings, or lets the analysis go ahead.
 * Confirming the question calls the inner start again with the reason, and the check is repeated.
 * The screen must render panel, since both the progress and the question live there.
 */
import { type ReactNode, useState } from 'react';
import { eachText } from '#kit/messages/each-text.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ReasonDialog } from '#kit/record/reason-dialog.tsx';
import { ZvError } from '#shared/errors/zv-error.ts';
import { call } from '../../app/api/call.ts';
import { newJobId } from './job-id.ts';
import { JobPanel } from './job-panel.tsx';

/**
 * Keeps the trial balance with its reasons, so the confirmation acts on the one that was checked.
 * Closing only turns open off; the contents stay for the dialog.
 */
interface Question {
  trialBalanceId: string;
  reasons: readonly string[];
  open: boolean;
}

/** Analyses a stored trial balance anew; asks for a reason where its warnings must be accepted. */
export function useReanalysis(): {
  busy: boolean;
  start(trialBalanceId: string): Promise<void>;
  /** The progress panel and the question; the screen draws them. */
  panel: ReactNode;
} {
  const [busy, setBusy] = useState(false);
  const [jobId, setJobId] = useState<string | null>(null);
  const [question, setQuestion] = useState<Question | null>(null);
  const closeQuestion = () => setQuestion((last) => last && { ...last, open: false });

  const analyse = async (trialBalanceId: string, reason: string | null) => {
    // The check gets a job id of its own that is not put into state, so the panel stays away until
    // the analysis itself begins.
    const control = await call('analizYukleme.kontrol', { trialBalanceId, jobId: newJobId('kontrol') });
    if (control.blocking)
      throw new ZvError('DOGRULAMA', 'Mizanda kritik veri hatası var; yeniden analiz yapılamaz.');
    // Asking is not a failure: the return lets start finish and clear busy while the dialog waits
    // for an answer.
    if (control.requiresAcceptance && !reason) {
      setQuestion({ trialBalanceId, reasons: control.reasons, open: true });
      return;
    }
    // The id is stored before the call, so the panel can poll and cancel while the call is still
    // pending.
    const id = newJobId('analiz');
    setJobId(id);
    // The reason is sent only if the latest check still asks for acceptance; otherwise null goes
    // along, even when one was typed.
    const run = await call('analiz.baslat', {
      trialBalanceId,
      jobId: id,
      acceptWarnings: control.requiresAcceptance,
      warningReason: control.requiresAcceptance ? reason : null,
    });
    notifySuccess(`Yeni sürüm kaydedildi: ${run.periodLabel}, sürüm ${run.runNo}.`);
  };

  // Errors end in a toast here, and the finally block frees the screen after success, failure and
  // question alike.
  const start = async (trialBalanceId: string, reason: string | null = null) => {
    setBusy(true);
    try {
      await analyse(trialBalanceId, reason);
    } catch (error) {
      notifyError(error);
    } finally {
      setBusy(false);
      setJobId(null);
    }
  };

  const panel = (
    <>
      <JobPanel jobId={jobId} active={busy} title="Analiz sürüyor" />
      {question && (
        <ReasonDialog
          open={question.open}
          onOpenChange={closeQuestion}
          title="Uyarıları kabul edip analiz et"
          description="Mizanda analizi engellemeyen uyarılar var. Gerekçeniz çalıştırmayla birlikte saklanır."
          confirmLabel="Analiz et"
          onConfirm={(reason) => {
            closeQuestion();
            return start(question.trialBalanceId, reason);
          }}
        >
          <ul className="grid max-h-40 list-disc gap-1 overflow-y-auto pl-5 text-sm">
            {question.reasons.map(eachText((text, key) => <li key={key}>{text}</li>))}
          </ul>
        </ReasonDialog>
      )}
    </>
  );
  // The returned start takes an id only, so a reason can come from nowhere but the dialog.
  return { busy, start: (trialBalanceId) => start(trialBalanceId), panel };
}
