import { type ReactNode, useEffect, useRef } from 'react';
import { Button } from '../primitives/button.tsx';
import { Stepper } from './stepper.tsx';
import { WizardFooter } from './wizard-footer.tsx';

const IMPORT_STEPS = ['Dosya', 'Eşleme', 'Önizleme', 'Kontrol', 'Uygula'] as const;

interface Props {
  /** Index in `steps`. */
  step: number;
  onStepChange(step: number): void;
  /** What the step shows. */
  children: ReactNode;
  /** What has been chosen so far. */
  summary?: ReactNode;
  /** Why the user can't go on yet. */
  nextDisabledReason?: string | null;
  /** What leaving the step will do; it stands beside the button. */
  nextNote?: ReactNode;
  onApply(): void;
  applying: boolean;
  /** The last step's button. */
  applyLabel?: string;
  steps?: readonly string[];
  /** What the user has done before the wizard took over; its steps go on from there. */
  done?: readonly string[];
  /** How far a long step is; stays in sight with the buttons. */
  progress?: ReactNode;
  /** The wizard has taken the place of the button that opened it. */
  takesFocus?: boolean;
}

/** The frame of every import of tables: choose, match, look, check, apply. */
export function ImportWizard({
  step,
  onStepChange,
  children,
  summary,
  nextDisabledReason,
  nextNote,
  onApply,
  applying,
  applyLabel = 'Uygula',
  steps = IMPORT_STEPS,
  done = [],
  progress,
  takesFocus = false,
}: Props) {
  const refused = Boolean(nextDisabledReason);
  const { frame, content } = useStepStart(step, takesFocus);
  return (
    <div ref={frame} className="grid scroll-mt-4 gap-4">
      <Stepper steps={[...done, ...steps]} current={done.length + step} label="Sihirbaz adımları" />
      <div className="grid gap-4 xl:grid-cols-[minmax(0,1fr)_280px]">
        <section
          ref={content}
          tabIndex={-1}
          aria-label={`${done.length + step + 1}. adım: ${steps[step]}`}
          className="min-h-40 min-w-0 rounded-lg border bg-surface p-4 shadow-raised outline-none"
        >
          {children}
        </section>
        <aside aria-label="Özet" className="grid content-start gap-2 rounded-lg border bg-sunken p-4">
          <h3 className="font-semibold">Özet</h3>
          {summary ?? <p className="text-muted text-sm">Adımlar ilerledikçe özet burada görünür.</p>}
        </aside>
      </div>
      <WizardFooter progress={progress} note={nextDisabledReason || nextNote}>
        <Button variant="outline" disabled={step === 0 || applying} onClick={() => onStepChange(step - 1)}>
          Geri
        </Button>
        {step === steps.length - 1 ? (
          <Button disabled={refused || applying} onClick={onApply}>
            {applying ? 'Uygulanıyor…' : applyLabel}
          </Button>
        ) : (
          <Button disabled={refused} onClick={() => onStepChange(step + 1)}>
            İleri
          </Button>
        )}
      </WizardFooter>
    </div>
  );
}

/** A new step is read from its beginning, with the eyes and with the keyboard. */
function useStepStart(step: number, takesFocus: boolean) {
  const frame = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLElement>(null);
  const shown = useRef(takesFocus ? null : step);
  useEffect(() => {
    if (shown.current === step) return;
    if (shown.current !== null) frame.current?.scrollIntoView({ block: 'start' });
    shown.current = step;
    content.current?.focus({ preventScroll: true });
  }, [step]);
  return { frame, content };
}
