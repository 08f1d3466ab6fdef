import { CheckIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { classes } from '../classes.ts';
import { Button } from '../primitives/button.tsx';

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
  onApply(): void;
  applying: boolean;
  /** The last step's button. */
  applyLabel?: string;
  steps?: readonly string[];
}

/** The frame of every import of tables: choose, match, look, check, apply. */
export function ImportWizard({
  step,
  onStepChange,
  children,
  summary,
  nextDisabledReason,
  onApply,
  applying,
  applyLabel = 'Uygula',
  steps = IMPORT_STEPS,
}: Props) {
  const refused = Boolean(nextDisabledReason);
  return (
    <div className="grid gap-5">
      <StepStrip steps={steps} current={step} />
      <div className="grid gap-4 xl:grid-cols-[minmax(0,1fr)_280px]">
        <div className="min-h-60 min-w-0 rounded-lg border bg-surface p-4 shadow-raised">{children}</div>
        <aside aria-label="Özet" className="grid content-start gap-2 rounded-lg border bg-sunken p-4">
          <h3 className="font-semibold">Özet</h3>
          {summary ?? <p className="text-muted text-sm">Adımlar ilerledikçe özet burada görünür.</p>}
        </aside>
      </div>
      <footer className="flex items-center gap-3">
        <Button variant="outline" disabled={step === 0 || applying} onClick={() => onStepChange(step - 1)}>
          Geri
        </Button>
        <p role="status" className="min-w-0 flex-1 text-right text-muted text-sm">
          {nextDisabledReason}
        </p>
        {step === steps.length - 1 ? (
          <Button disabled={refused || applying} onClick={onApply}>
            {applying ? 'Uygulanıyor…' : applyLabel}
          </Button>
        ) : (
          <Button disabled={refused} onClick={() => onStepChange(step + 1)}>
            İleri
          </Button>
        )}
      </footer>
    </div>
  );
}

function StepStrip({ steps, current }: { steps: readonly string[]; current: number }) {
  return (
    <ol aria-label="Sihirbaz adımları" className="flex">
      {steps.map((title, index) => (
        <li
          key={title}
          aria-current={index === current ? 'step' : undefined}
          className="flex min-w-0 flex-1 items-center gap-2 last:flex-none"
        >
          <span
            className={classes(
              'grid size-6 shrink-0 place-content-center rounded-full border font-medium text-muted text-xs tabular-nums',
              index === current && 'border-accent text-accent',
              index < current && 'border-accent bg-accent text-on-accent',
            )}
          >
            {index < current ? <CheckIcon aria-hidden className="size-3.5" /> : index + 1}
          </span>
          <span className={classes('truncate', index === current ? 'font-semibold' : 'text-muted')}>
            {title}
          </span>
          {index < steps.length - 1 && <span aria-hidden className="mr-3 h-px min-w-4 flex-1 bg-border" />}
        </li>
      ))}
    </ol>
  );
}
