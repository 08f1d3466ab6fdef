/*
 * Measures the network path to a remote SQL Server with one call and lists the steps it returns,
 * each with a badge for where it is to be fixed. The panel holds the last diagnosis and the
 * running flag, while DiagnosisList draws what it is given and works without the panel. A run
 * starts from the button or, with autoRun, from an effect.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DiagnosisTarget, RemoteDiagnosis } from '#shared/contracts/kaynak/ortam.ts';
import { DIAGNOSIS_WHERE_LABELS } from '#shared/kaynak/ortam/roles.ts';
import { call } from '../../../app/api/call.ts';
import { CheckLine } from './result-line.tsx';

interface Props {
  target: DiagnosisTarget;
  /** Runs once when it is first shown. */
  autoRun?: boolean;
  /** Stands under the login step, which the diagnosis doesn't measure. */
  loginResult?: ReactNode;
  runLabel?: string;
}

export function RemoteDiagnosisPanel({
  target,
  autoRun = false,
  loginResult,
  runLabel = 'Bağlantı tanısı',
}: Props) {
  const [diagnosis, setDiagnosis] = useState<RemoteDiagnosis | null>(null);
  const [running, setRunning] = useState(false);
  // Set by a manual run as well, so autoRun doesn't add a second one after it.
  const started = useRef(false);

  function run() {
    // Picks the four fields the call takes, as a caller may pass a richer object: NetworkStep's
    // target also has a mode and a label.
    const { host, instance, port, allowExternal } = target;
    started.current = true;
    setRunning(true);
    // A failure goes to a toast and leaves the earlier diagnosis in place; the button is freed
    // either way.
    call('kaynak.uzakTani', { host, instance, port, allowExternal })
      .then(setDiagnosis, notifyError)
      .finally(() => setRunning(false));
  }
  // Checked after each render, so an autoRun that turns true later still starts the run if there
  // was none before.
  useEffect(() => {
    if (autoRun && !started.current) run();
  });

  // Seen until the first diagnosis arrives. During a repeat the old list stays, and the disabled
  // button is the sign of work.
  const waiting = running
    ? 'Ana makineye ağ yolu ölçülüyor (ad çözümleme, SQL Server Browser, TCP portu)…'
    : 'Tanı henüz çalıştırılmadı.';
  return (
    <div className="grid gap-2">
      {diagnosis ? (
        <DiagnosisList diagnosis={diagnosis} loginResult={loginResult} />
      ) : (
        <p role="status" className="text-muted text-sm">
          {waiting}
        </p>
      )}
      <div>
        <ActionButton permission="create" module="analiz" variant="outline" disabled={running} onClick={run}>
          {diagnosis ? 'Yeniden tanı' : runLabel}
        </ActionButton>
      </div>
    </div>
  );
}

/**
 * `loginResult` appears under the step coded 'giris'; a diagnosis without that step doesn't show
 * it.
 */
export const DiagnosisList = ({
  diagnosis,
  loginResult,
}: {
  diagnosis: RemoteDiagnosis;
  loginResult?: ReactNode;
}) => (
  <div className="grid gap-1 text-sm">
    {diagnosis.suggestion && (
      <p role="status" className="rounded-md border border-warning/35 bg-warning-soft px-3 py-2 font-medium">
        {diagnosis.suggestion}
      </p>
    )}
    <ul aria-label="Uzak bağlantı tanısı" className="divide-y">
      {diagnosis.steps.map((step) => (
        <CheckLine
          key={step.code}
          check={step}
          badge={
            <StatusBadge
              hideSymbol
              label={DIAGNOSIS_WHERE_LABELS[step.where]}
              description="Bu adımın düzeltileceği yer."
            />
          }
        >
          {step.code === 'giris' && loginResult}
        </CheckLine>
      ))}
    </ul>
    <p>{diagnosis.summary}</p>
  </div>
);
