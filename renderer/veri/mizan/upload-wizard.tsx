import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { ImportWizard } from '#kit/steps/import-wizard.tsx';
import { SummaryList } from '#kit/steps/summary-list.tsx';
import { DETECTED_KIND_LABELS } from '#shared/belge/taninma/detected-kind.ts';
import type { UploadSessionDto } from '#shared/contracts/belge/yukleme-oturumu.ts';
import { formatInteger } from '#shared/text/display.ts';
import { JobPanel } from '../../analiz/jobs/job-panel.tsx';
import type { BelgeAkisiProps } from '../belge-yukle/flows.tsx';
import { AnalysisStep, FinishedRun } from './analysis-step.tsx';
import { DraftPreview } from './draft-preview.tsx';
import { FileStep } from './file-step.tsx';
import { ManualEntry } from './manual-entry.tsx';
import { PeriodStep } from './period-step.tsx';
import { SCALE_LABELS } from './selection.ts';
import { useTypedBalances } from './typed-rows.ts';
import { type TrialBalanceUpload, useTrialBalanceUpload } from './use-trial-balance-upload.ts';

const STEP_LABELS = {
  dosya: 'Dosya',
  donem: 'Dönem',
  elle: 'Elle giriş',
  onizleme: 'Önizleme',
  analiz: 'Kontrol ve analiz',
} as const;
type Step = keyof typeof STEP_LABELS;

const FILE_STEPS: readonly Step[] = ['dosya', 'donem', 'onizleme', 'analiz'];
const TYPED_STEPS: readonly Step[] = ['elle', 'onizleme', 'analiz'];

const SHORTEST_REASON = 5;
const JOB_TITLES = {
  dosya: 'Dosya okunuyor',
  okuma: 'Dosya yeniden okunuyor',
  taslak: 'Taslak oluşturuluyor',
  kontrol: 'Mizan denetleniyor',
  analiz: 'Analiz sürüyor',
} as const;

/** Opens a trial balance, lets the user correct it and starts its analysis. */
export function UploadWizard({ companyId, tur, elle, onFinish, onDonem, onTur, onAnaliz }: BelgeAkisiProps) {
  const [{ place }] = useTypedBalances();
  const upload = useTrialBalanceUpload(companyId, elle ? place : null);
  const { busy, draft, control, run } = upload;
  const steps = elle ? TYPED_STEPS : FILE_STEPS;
  const [step, setStep] = useState<Step>(elle ? 'elle' : 'dosya');
  const [reason, setReason] = useState('');
  /** The file that is no trial balance and is used all the same. */
  const [takenAs, setTakenAs] = useState<string>();
  const { session } = upload;
  const isOther =
    tur === 'mizan' && session?.kind === 'dosya' && session.ok && session.detectedKind !== 'MIZAN';
  const otherKind = isOther && session.token !== takenAs ? contentLabel(session) : null;

  // A statement may be a spread template, of which only the user knows.
  const openPicked = useEffectEvent(() => {
    if (!elle && tur === 'mizan') void upload.openFile('dosya');
  });
  useEffect(() => openPicked(), []);

  const periodLabel = upload.periods.find(({ id }) => id === upload.selection.periodId)?.label;
  useEffect(() => onDonem?.(periodLabel), [onDonem, periodLabel]);

  const tellAnalysed = useEffectEvent(() => onAnaliz?.());
  useEffect(() => {
    if (run) tellAnalysed();
  }, [run]);

  const go = async (index: number) => {
    const next = steps[index];
    if (!next || busy) return;
    const forward = index > steps.indexOf(step);
    if (forward && step === 'donem' && !(await upload.makeDraft())) return;
    if (next === 'analiz' && !(await upload.check())) return;
    setStep(next);
  };

  if (run) return <FinishedRun run={run} onFinish={onFinish} />;
  const contents: Readonly<Record<Step, () => ReactNode>> = {
    dosya: () => (
      <FileStep
        upload={upload}
        otherKind={otherKind}
        onAccept={() => setTakenAs(session?.token)}
        onTur={onTur}
      />
    ),
    donem: () => <PeriodStep upload={upload} />,
    elle: () => (
      <ManualEntry
        companyId={companyId}
        upload={upload}
        onCreated={(created) => {
          void upload.takeDraft(created);
          setStep('onizleme');
        }}
      />
    ),
    onizleme: () => draft && <DraftPreview trialBalanceId={draft.id} onRejected={onFinish} />,
    analiz: () => <AnalysisStep control={control} reason={reason} onReason={setReason} />,
  };
  return (
    <ImportWizard
      takesFocus
      // A draft is written in one go, and an open file read again at once: there is nothing to watch or to stop.
      progress={
        busy &&
        busy !== 'taslak' &&
        busy !== 'okuma' && <JobPanel jobId={upload.jobId} active title={JOB_TITLES[busy]} />
      }
      steps={steps.map((known) => STEP_LABELS[known])}
      step={steps.indexOf(step)}
      onStepChange={(index) => void go(index)}
      nextDisabledReason={busy ? `${JOB_TITLES[busy]}…` : missingFor(step, upload, reason, otherKind)}
      nextNote={leavingNote(step, draft?.periodLabel ?? periodLabel, draft !== null)}
      applyLabel="Analizi başlat"
      applying={busy === 'analiz'}
      onApply={() => void upload.analyse(reason)}
      summary={<Summary upload={upload} />}
    >
      {contents[step]()}
    </ImportWizard>
  );
}

/** A draft that is only left becomes the period's books. */
function leavingNote(step: Step, period: string | undefined, hasDraft: boolean): string | null {
  const note = `ekrandan ayrılırsanız program bu taslağı ${period} dönemi için kendisi analiz eder.`;
  if (hasDraft) return `Taslak hazır; ${note}`;
  return step === 'donem' ? `İleri taslağı oluşturur; ondan sonra ${note}` : null;
}

/** Why the user can't go on from the step. */
function missingFor(
  step: Step,
  { session, selection, draft, control }: TrialBalanceUpload,
  reason: string,
  otherKind: string | null,
): string | null {
  switch (step) {
    case 'dosya':
      if (!session) return 'Önce dosyayı okutun.';
      if (otherKind) return 'Dosya mizan olarak okunamadı; başka bir dosya seçin.';
      return session.ok ? null : 'Bu dosyadan mizan oluşturulamıyor; başka bir dosya seçin.';
    case 'donem':
      if (!selection.periodId) return 'Dönem seçin.';
      if (session?.questions.length) return 'Dosyayla ilgili soruyu cevaplayın.';
      return session?.kind === 'spread' && !selection.spreadColumn ? 'Okunacak dönem sütununu seçin.' : null;
    case 'elle':
      return draft ? null : 'Önce taslak mizanı oluşturun.';
    case 'onizleme':
      return null;
    case 'analiz':
      if (control?.blocking) return 'Kritik veri hatası giderilmeden analiz başlatılamaz.';
      return control?.requiresAcceptance && reason.trim().length < SHORTEST_REASON
        ? 'Uyarıları kabul gerekçenizi yazın (en az 5 karakter).'
        : null;
  }
}

function Summary({ upload: { session, selection, periods, draft } }: { upload: TrialBalanceUpload }) {
  const period = periods.find(({ id }) => id === selection.periodId);
  return (
    <SummaryList
      items={{
        Dosya: session?.fileName,
        'Tanınan içerik': session && contentLabel(session),
        'Kaynak program': session?.kaynakProgram,
        Dönem: draft?.periodLabel ?? period?.label,
        'Tutarların birimi': SCALE_LABELS[selection.scale],
        'Taslak mizan': draft && `${formatInteger(draft.rowCount)} satır`,
      }}
    />
  );
}

const contentLabel = ({ kind, detectedKind }: UploadSessionDto): string =>
  kind === 'spread'
    ? 'Spread şablonu'
    : (Object.entries(DETECTED_KIND_LABELS).find(([known]) => known === detectedKind)?.[1] ?? detectedKind);
