/*
 * Leads the user through four steps: the kind of source, its firms and years, the preparation and
 * the result. The first three get their contents, reasons and main action from the flow of the
 * chosen kind, while the last is drawn here from what that flow has added. Work started by a flow
 * runs through one function that marks the window busy and shows the failure. Job, error and step
 * are shared by the kinds, but each flow keeps its own selections for as long as the window is
 * open.
 */
import { useEffect, useState } from 'react';
import { Notice } from '#kit/form/notice.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { notifyError, notifyInfo } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { PencereCercevesi } from '#kit/window/pencere-cercevesi.tsx';
import { goingOnWhenLocked } from '../../../app/api/call.ts';
import { useAppContext } from '../../../app/context/app-context.ts';
import { useFirstReadings } from '../ilk-mizan/first-reading.ts';
import { useServerGroups } from '../sunucu/server-groups.ts';
import { ISLEM_SURUYOR, useKaynakJob } from '../use-kaynak-job.ts';
import { useBackupFlow } from './backup-flow.tsx';
import { type Host, STEP, STEPS } from './flow.ts';
import { useFolderFlow } from './folder-flow.tsx';
import { KindCards, type SourceKind } from './kind-cards.tsx';
import { useRefreshAfterAdding } from './refresh.ts';
import { ResultStep } from './result-step.tsx';
import { useSqlFlow } from './sql-flow.tsx';

interface Props {
  open: boolean;
  /** The kind of source with which it begins. */
  kind?: SourceKind | undefined;
  onOpenChange(open: boolean): void;
}

/** Adds firms and years of an accounting program; each opening starts afresh. */
export function KaynaktanEklePenceresi({ open, ...props }: Props) {
  const { onOpenChange } = props;
  const { geciciSecili } = useAppContext();
  // In an effect and not while rendering, because it shows a toast and changes the parent's state.
  useEffect(() => {
    if (!open || !geciciSecili) return;
    notifyInfo('Geçici şirkette kaynak bağlantısı kurulamaz; Belge yükle ya da GMS yedeği kullanın.');
    onOpenChange(false);
  }, [open, geciciSecili, onOpenChange]);
  // Closing unmounts the inner window, which drops its state and lets the flows clean up, such as
  // stopping a folder import.
  return open && !geciciSecili ? <KaynaktanEklePenceresiIc {...props} /> : null;
}

function KaynaktanEklePenceresiIc({ onOpenChange, kind: firstKind }: Omit<Props, 'open'>) {
  const { companies } = useAppContext();
  const { groups, loaded, error: groupsError } = useServerGroups(companies);
  const { reasonFor } = usePermission();
  const refresh = useRefreshAfterAdding();
  const job = useKaynakJob();
  const firstReadings = useFirstReadings();
  const [step, setStep] = useState<number>(STEP.source);
  const [chosenKind, setKind] = useState<SourceKind | null>(firstKind ?? null);
  const [working, setWorking] = useState(false);
  const [error, setError] = useState<string | null>(null);
  // Settled once: the connection that this window makes must not change its kind.
  if (!chosenKind && loaded) setKind(groups.length ? 'mevcut' : 'yeni');
  // Stands in only until the groups are loaded and the line above has settled the kind.
  const kind = chosenKind ?? 'mevcut';
  // Working also covers the gaps between the jobs of one action; the job's own flag covers jobs
  // that a panel starts without attempt.
  const busy = working || job.active;

  // A failure ends up as the message in the window and not as a rejection, so callers may leave
  // the promise alone and the busy mark is still taken back.
  async function attempt(work: () => Promise<unknown>) {
    setWorking(true);
    setError(null);
    await goingOnWhenLocked(work).catch((failure) => setError(errorMessage(failure)));
    setWorking(false);
  }
  const host: Host = { job, busy, attempt, createReason: reasonFor('create', 'yonetim') };
  // The flows are hooks, so they all run in each render and the kind only picks a result. That is
  // also why going to another kind and back keeps what was chosen.
  const flow = {
    mevcut: useSqlFlow(host, groups),
    yeni: useSqlFlow(host, null),
    yedek: useBackupFlow(host),
    klasor: useFolderFlow(host),
  }[kind];
  // A flow has three steps, so on the fourth this is undefined: the result is drawn instead and
  // the main button has no reason to be disabled.
  const current = flow.steps[step];
  const nextDisabledReason = current && (busy ? ISLEM_SURUYOR : current.reason);

  // Clears the message, which belongs to the step being left.
  function go(next: number) {
    setError(null);
    setStep(next);
  }
  // Moves on to the reader step only when the work succeeded; after a failure the user stays with
  // the selection.
  async function apply(work: () => Promise<void>) {
    try {
      // Also an attempt that fails may have opened companies.
      await work().finally(refresh);
      setStep(STEP.reader);
    } catch (failure) {
      notifyError(failure);
      // Thrown on so that attempt shows it in the window too, where it stays after the toast has
      // gone.
      throw failure;
    }
  }
  // When the flow has no action of its own, its panels have done the importing, and the button of
  // the second step closes the window just as that of the last step does.
  function onPrimary() {
    const work = flow.apply;
    if (step === STEP.source || step === STEP.reader) go(step + 1);
    else if (step === STEP.firms && work) void attempt(() => apply(work));
    else onOpenChange(false);
  }

  // A failure of the user's own action goes before one from loading the connections, which matters
  // only where a connection is chosen.
  const problem = error ?? (step === STEP.source ? groupsError : null);
  return (
    <PencereCercevesi
      open
      onOpenChange={onOpenChange}
      title="Muhasebe programından / yedekten ekle"
      description="İlk kurulumda seçmediğiniz firmaları ve yeni yılları sonradan ekleyin; zaten eklenenler pasif görünür."
      steps={STEPS}
      current={step}
      stepsLabel="Programdan ekleme adımları"
      dirty={busy || (step < STEP.reader && flow.dirty)}
      closeWarning="Pencere kapatılırsa uygulanmamış seçimler kaybolur; eklenmiş olanlar kalır."
      size="lg"
      boyutAnahtari="kaynaktan-ekle"
      testId="kaynaktan-ekle-penceresi"
      footer={
        <>
          <Button
            variant="outline"
            className="mr-auto"
            disabled={busy || step === STEP.source}
            onClick={() => go(step - 1)}
          >
            Geri
          </Button>
          {nextDisabledReason && (
            <span title={nextDisabledReason} className="hidden min-w-0 truncate text-muted text-xs md:block">
              {nextDisabledReason}
            </span>
          )}
          <ActionButton disabledReason={nextDisabledReason} onClick={onPrimary}>
            {['İleri', flow.applyLabel, 'İleri', 'Kapat'][step]}
          </ActionButton>
        </>
      }
    >
      <div key={step} data-pencere-adim={step} className="grid grid-cols-1 gap-4">
        <h2 className="sr-only">{STEPS[step]}</h2>
        {problem && <Notice tone="danger">{problem}</Notice>}
        {step === STEP.source && (
          <KindCards
            value={kind}
            onChange={setKind}
            disabled={busy}
            noConnection={loaded && !groups.length}
          />
        )}
        {current
          ? current.content
          : flow.added && (
              <ResultStep {...firstReadings} added={flow.added} needsTrialBalance={flow.needsTrialBalance} />
            )}
      </div>
    </PencereCercevesi>
  );
}
