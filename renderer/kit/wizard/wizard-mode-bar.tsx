/*
 * Shows a hint or the stepper beside a button that switches between the one-page and the
 * step-by-step mode. The mode belongs to the caller: a click only asks for the opposite one
 * through onQuickChange, and the bar changes when quick comes back changed.
 */
import { ListOrderedIcon, type LucideIcon, RowsIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../primitives/button.tsx';

export const WIZARD_QUICK_HINT = 'Bütün alanlar tek sayfada. Doldurup en alttan hesaplayın.';
export const WIZARD_STEP_HINT = 'Her adımda yalnız o adımın alanları sorulur.';

/** The mode as the wizard's root element tells it. */
export const wizardModeAttr = (quick: boolean) => (quick ? 'hizli' : 'adim');

interface Props {
  /** All on one page. */
  quick: boolean;
  /**
   * Replaces the standard hint in the one-page mode only.
   */
  quickHint?: string;
  onQuickChange(quick: boolean): void;
  /** Stands in the place of the hint while the wizard goes step by step. */
  stepper?: ReactNode;
  disabled?: boolean;
}

export function WizardModeBar({
  quick,
  quickHint = WIZARD_QUICK_HINT,
  onQuickChange,
  stepper,
  disabled = false,
}: Props) {
  // Icon and label name the mode that a click leads to, not the present one.
  const [Icon, label]: [LucideIcon, string] = quick
    ? [ListOrderedIcon, 'Adım adım kipine geç']
    : [RowsIcon, 'Tek sayfa kipine geç'];
  // On one page the stepper is ignored even if given; step by step, the hint fills in when there
  // is no stepper.
  const hint = <p className="text-muted">{quick ? quickHint : WIZARD_STEP_HINT}</p>;
  return (
    <div data-wizard-modebar className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
      <div className="min-w-0 flex-1">{quick ? hint : (stepper ?? hint)}</div>
      <Button
        variant="outline"
        size="sm"
        data-wizard-toggle
        disabled={disabled}
        onClick={() => onQuickChange(!quick)}
      >
        <Icon />
        {label}
      </Button>
    </div>
  );
}
