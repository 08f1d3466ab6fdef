/*
 * Leads a trial balance from a file or typed rows to its finished analysis. The hook
 * useTrialBalanceUpload holds session, selection, draft, control and run; the component keeps the
 * step, the reason and what the user has accepted. The list of steps is worked out anew at each
 * render, so a doubt found in the file can add the preview. Going from the review to the preview
 * makes the draft first; analyse makes it where it is missing, runs the checks and stops at the
 * last step only if they block or need acceptance. A run ends the wizard.
 */
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { ImportWizard } from '#kit/steps/import-wizard.tsx';
import { SummaryList } from '#kit/steps/summary-list.tsx';
import { DETECTED_KIND_LABELS } from '#shared/belge/taninma/detected-kind.ts';
import type { UploadSessionDto } from '#shared/contracts/belge/yukleme-oturumu.ts';
import { formatInteger } from '#shared/text/display.ts';
import { LoadingContent } from '../../analiz/frame/analysis-page.tsx';
import { JobPanel } from '../../analiz/jobs/job-panel.tsx';
import { BELGE_ADIMLARI } from '../belge-yukle/adim-seridi.tsx';
import type { BelgeAkisiProps } from '../belge-yukle/flows.tsx';
import { AnalysisStep, FinishedRun } from './analysis-step.tsx';
import { DraftPreview } from './draft-preview.tsx';
import { FileStep } from './file-step.tsx';
import { ManualEntry } from './manual-entry.tsx';
import { ReviewStep } from './review-step.tsx';
import { SCALE_LABELS } from './selection.ts';
import { useTypedBalances } from './typed-rows.ts';
import { type TrialBalanceUpload, useTrialBalanceUpload } from './use-trial-balance-upload.ts';

const STEP_LABELS = {
  okuma: 'Okuma',
  inceleme: 'İnceleme',
  elle: 'Elle giriş',
  onizleme: 'Önizleme',
  analiz: 'Kontrol ve analiz',
} as const;
type Step = keyof typeof STEP_LABELS;

/** A statement may be a spread template, of which only the user knows. */
const firstSteps = ({ elle, tur }: Pick<BelgeAkisiProps, 'elle' | 'tur'>): readonly Step[] => {
  // Typed rows need no file; a file opened as “mizan” is read without a step of its own, so the
  // review stands first.
  if (elle) return ['elle'];
  return tur === 'mizan' ? ['inceleme'] : ['okuma', 'inceleme'];
};

/** What the user has to see in the rows themselves before they are analysed. */
const leavesDoubts = ({ session, asked }: TrialBalanceUpload): boolean =>
  asked.length > 0 ||
  (session?.checks.some(({ passed }) => !passed) ?? false) ||
  (session?.amountColumns.some(({ key }) => key === null) ?? false);

/**
 * Counted after trimming, so “ evet ” has 4 characters and is refused. The message in missingFor
 * repeats the number as text.
 */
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
  // Only the place of the first render counts: the hook takes it as the initial value of its
  // selection.
  const upload = useTrialBalanceUpload(companyId, elle ? place : null);
  const { busy, draft, control, run } = upload;
  const first = firstSteps({ elle, tur });
  const [step, setStep] = useState<Step>(first[0] ?? 'inceleme');
  // True from the start for typed rows, which gives the steps elle and onizleme. It never goes
  // back to false, so the preview then stays in the list.
  const [corrects, setCorrects] = useState(elle);
  const [reason, setReason] = useState('');
  /** The file that is no trial balance and is used all the same. */
  const [takenAs, setTakenAs] = useState<string>();
  const { session } = upload;
  const isOther =
    tur === 'mizan' && session?.kind === 'dosya' && session.ok && session.detectedKind !== 'MIZAN';
  // Acceptance holds for one token, so a session with another token asks again.
  const otherKind = isOther && session.token !== takenAs ? contentLabel(session) : null;

  // The last step is listed only while it is open. analyse sets corrects along with it, so the
  // preview stands before it: inceleme, onizleme, analiz.
  const steps: readonly Step[] = [
    ...first,
    ...(corrects || takenAs || leavesDoubts(upload) ? (['onizleme'] as const) : []),
    ...(step === 'analiz' ? (['analiz'] as const) : []),
  ];

  // An effect event sees the current upload without being a dependency, so openFile runs on mount
  // only.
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

  const correct = async () => {
    // makeDraft gives null where it fails or no period is chosen; the step then stays, as the
    // preview has nothing to show without a draft.
    if (busy || !(await upload.makeDraft())) return;
    setCorrects(true);
    setStep('onizleme');
  };
  const go = async (index: number) => {
    const next = steps[index];
    if (!next || busy) return;
    if (step === 'inceleme' && next === 'onizleme') await correct();
    else setStep(next);
  };
  const analyse = async () => {
    // On the last step the checks have already run; the same button now accepts their warnings
    // with the reason.
    if (step === 'analiz') return upload.accept(reason);
    // False means a failure or an analysis that ran at once; in the latter case run is set and
    // FinishedRun takes over.
    if (!(await upload.start())) return;
    setCorrects(true);
    setStep('analiz');
  };

  // Stands after the hooks, since their number must not change between renders.
  if (run) return <FinishedRun run={run} onFinish={onFinish} />;
  const fileStep = (
    <FileStep
      upload={upload}
      otherKind={otherKind}
      onAccept={() => setTakenAs(session?.token)}
      onRead={() => setStep('inceleme')}
      onTur={onTur}
    />
  );
  const contents: Readonly<Record<Step, () => ReactNode>> = {
    okuma: () => fileStep,
    inceleme() {
      // With “mizan” there is no okuma step, so this one also shows the loading and, if nothing
      // usable was opened, the file step.
      if (session?.ok && !otherKind) return <ReviewStep upload={upload} onCorrect={() => void correct()} />;
      return busy === 'dosya' ? <LoadingContent /> : fileStep;
    },
    elle: () => (
      <ManualEntry
        companyId={companyId}
        upload={upload}
        onCreated={(created) => {
          // takeDraft sets the draft before it waits for anything, so the preview already finds
          // it.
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
      done={elle ? undefined : BELGE_ADIMLARI.slice(0, -1)}
      steps={steps.map((known) => STEP_LABELS[known])}
      step={steps.indexOf(step)}
      onStepChange={(index) => void go(index)}
      nextDisabledReason={busy ? `${JOB_TITLES[busy]}…` : missingFor(step, upload, reason, otherKind)}
      nextNote={draft && leavingNote(draft.periodLabel)}
      applyLabel="Analizi başlat"
      applying={busy === 'analiz'}
      onApply={() => void analyse()}
      summary={<Summary upload={upload} />}
    >
      {contents[step]()}
    </ImportWizard>
  );
}

/** A draft that is only left becomes the period's books. */
const leavingNote = (period: string): string =>
  `Taslak hazır; ekrandan ayrılırsanız program bu taslağı ${period} dönemi için kendisi analiz eder.`;

/** Why the user can't go on from the step. */
function missingFor(
  step: Step,
  { session, selection, draft, control }: TrialBalanceUpload,
  reason: string,
  otherKind: string | null,
): string | null {
  switch (step) {
    case 'okuma':
    case 'inceleme':
      if (!session) return 'Önce dosyayı okutun.';
      if (otherKind) return 'Dosya mizan olarak okunamadı; başka bir dosya seçin.';
      if (!session.ok) return 'Bu dosyadan mizan oluşturulamıyor; başka bir dosya seçin.';
      if (step === 'okuma') return null;
      if (!selection.periodId) return 'Dönem seçin.';
      // These are the questions still open; asked also holds the answered ones.
      if (session.questions.length) return 'Dosyayla ilgili soruyu cevaplayın.';
      return session.kind === 'spread' && !selection.spreadColumn ? 'Okunacak dönem sütununu seçin.' : null;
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
  // The draft's own period wins over this one, as the selection may have changed since.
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
