/*
 * Leads the user through a deletion in three steps: a preview of what goes, a confirmation form
 * and a result. The preview query supplies the items, and the same items decide whether the user
 * may go on, which confirmation is expected and what runPurge deletes. After the run the disk
 * files are cleared and the caller hears which companies are gone, before the result step is
 * shown. While `busy` holds a text, the window can neither be closed nor stepped back.
 */
import { useState } from 'react';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { PencereCercevesi } from '#kit/window/pencere-cercevesi.tsx';
import { goingOnWhenLocked } from '#renderer/app/api/call.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { formatInteger } from '#shared/text/display.ts';
import { BackupProgressLine } from '../../yedekleme/backup-progress.tsx';
import { NO_CONFIRMATION, purgeConfirmErrors } from './confirmation.ts';
import { ConfirmationForm } from './confirmation-form.tsx';
import { PreviewCard } from './preview-card.tsx';
import { PurgeResult } from './purge-result.tsx';
import { type FinishedPurge, runPurge } from './run-purge.ts';

/**
 * Order matters: the window frame gets the index in this list as the current step, and STEP_TITLES
 * is matched to it by position. 'onay' is at 1, so it shows under 'Onay'.
 */
const STEPS = ['onizleme', 'onay', 'sonuc'] as const;
const STEP_TITLES = ['Silinecekler', 'Onay', 'Sonuç'];

interface Props {
  companies: readonly Company[];
  open: boolean;
  onOpenChange(open: boolean): void;
  /** Receives the ids of the companies that are gone. */
  onFinished?(ids: readonly string[]): void;
}

/** Deletes archived companies with all their data: shows what goes, has it confirmed, and tells what was done. */
export function VeriliSilPenceresi({ companies, open, onOpenChange, onFinished }: Props) {
  // Besides choosing the body and footer, the step switches the preview query, which is enabled
  // only on 'onizleme'.
  const [step, setStep] = useState<(typeof STEPS)[number]>('onizleme');
  // What was counted for an earlier window must not be confirmed in this one.
  const preview = useApiQuery(
    'companies.veriliSilOnizleme',
    { ids: companies.map(({ id }) => id) },
    // Once the deletion is asked for, its companies may be gone.
    { gcTime: 0, staleTime: Number.POSITIVE_INFINITY, enabled: step === 'onizleme' },
  );
  const purge = useApiMutation('companies.veriliSil');
  const cleanUp = useApiMutation('companies.veriliSilTemizlik');
  const [confirmation, setConfirmation] = useState(NO_CONFIRMATION);
  // Errors are worked out on each render but handed to the form only after a first try, so an
  // untouched form isn't full of complaints.
  const [attempted, setAttempted] = useState(false);
  // Serves as both the lock and the progress text: null means idle, and a text means that a
  // deletion is under way.
  const [busy, setBusy] = useState<string | null>(null);
  const [failure, setFailure] = useState<string | null>(null);
  const [finished, setFinished] = useState<readonly FinishedPurge[]>([]);

  // Before the preview has arrived there are no items, so `blocked` is false. The continue button
  // is then held back by the missing data instead.
  const { items = [], backupDir = '' } = preview.data ?? {};
  const names = items.map(({ name }) => name);
  const errors = purgeConfirmErrors(names, confirmation);
  const blocked = items.some(({ eligible }) => !eligible);

  // Marks the attempt before checking anything, because a refused submit must still make the
  // errors visible. A second click during a run ends at the `busy` check.
  const submit = async () => {
    setAttempted(true);
    if (busy || Object.keys(errors).length) return;
    setBusy('Silme başlıyor…');
    await goingOnWhenLocked(deleteAll);
  };
  // Needs no catch for a refused company, as runPurge turns that into `outcome.failure`. The steps
  // below therefore run after a partial success too.
  const deleteAll = async () => {
    const outcome = await runPurge(items, confirmation, {
      purge: purge.mutateAsync,
      onStart: (code) => setBusy(`${code} için yedek alınıyor ve siliniyor…`),
    });
    // Looks at what was finished, not at whether all went well: if two companies went and the
    // third was refused, the two are still cleaned up and reported. If none went, both are
    // skipped.
    if (outcome.finished.length) {
      setBusy('Diskteki dosyalar temizleniyor…');
      // What can't be removed now stays on the list that the companies screen shows.
      await cleanUp.mutateAsync({ dismissIds: [] }).catch(() => {});
      onFinished?.(outcome.finished.map(({ id }) => id));
    }
    setFinished(outcome.finished);
    setFailure(outcome.failure);
    // Has to be cleared for the result step, since the frame ignores close requests as long as
    // `busy` is set.
    setBusy(null);
    setStep('sonuc');
  };

  const title =
    companies.length > 1
      ? `${formatInteger(companies.length)} şirketi verileriyle birlikte sil`
      : 'Şirketi verileriyle birlikte sil';
  const cancel = (
    <Button variant="outline" disabled={busy !== null} onClick={() => onOpenChange(false)}>
      Vazgeç
    </Button>
  );
  // Keyed by step, so `footers[step]` picks the buttons. The result has no way back, because the
  // previewed companies may no longer exist.
  const footers = {
    onizleme: (
      <>
        {cancel}
        <ActionButton
          disabled={!preview.data}
          disabledReason={blocked ? 'Önce silmeyi engelleyenleri giderin.' : null}
          onClick={() => setStep('onay')}
        >
          Devam et
        </ActionButton>
      </>
    ),
    onay: (
      <>
        <Button
          variant="ghost"
          className="mr-auto"
          disabled={busy !== null}
          onClick={() => setStep('onizleme')}
        >
          Geri
        </Button>
        {cancel}
        <Button variant="destructive" disabled={busy !== null} onClick={submit}>
          Yedekle ve kalıcı sil
        </Button>
      </>
    ),
    sonuc: <Button onClick={() => onOpenChange(false)}>Kapat</Button>,
  };
  // On the confirmation step the form and the progress text take turns, depending on `busy`. The
  // progress line uses that text as its key, so it is mounted anew when the next company starts
  // instead of carrying over the state of the previous backup.
  return (
    <PencereCercevesi
      open={open}
      onOpenChange={(next) => !busy && onOpenChange(next)}
      title={title}
      description={companies.map(companyLabel).join(', ')}
      steps={STEP_TITLES}
      stepsLabel="Silme adımları"
      current={STEPS.indexOf(step)}
      footer={footers[step]}
    >
      {step === 'onizleme' && (
        <div className="grid gap-8">
          <QueryErrorNotice error={preview.error} what="Önizleme" onRetry={preview.refetch} />
          {preview.isPending && <Skeleton className="h-64" />}
          {items.map((item) => (
            <PreviewCard key={item.id} preview={item} />
          ))}
        </div>
      )}
      {step === 'onay' && busy && (
        <div role="status" className="grid gap-3 py-8">
          <p className="font-medium">{busy}</p>
          {purge.isPending && <BackupProgressLine key={busy} />}
        </div>
      )}
      {step === 'onay' && !busy && (
        <ConfirmationForm
          companyNames={names}
          backupDir={backupDir}
          values={confirmation}
          errors={attempted ? errors : {}}
          onChange={setConfirmation}
        />
      )}
      {step === 'sonuc' && <PurgeResult finished={finished} failure={failure} />}
    </PencereCercevesi>
  );
}
