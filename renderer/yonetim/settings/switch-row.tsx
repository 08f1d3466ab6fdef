/*
 * Lays out a switch with its label and, below, a description and the reason why it is locked. The
 * caller holds the value: the row shows checked and passes a turn on through onChange.
 */
import type { ReactNode } from 'react';
import { Switch } from '#kit/primitives/choice.tsx';
import { Label } from '#kit/primitives/input.tsx';

interface Props {
  id: string;
  label: string;
  /** A shorter name for screen readers. */
  spokenLabel?: string;
  description?: ReactNode;
  checked: boolean;
  /**
   * Locks the switch without an explanation; a disabledReason locks it too, even if this is left
   * out.
   */
  disabled?: boolean;
  /** Why the user may not turn it. */
  disabledReason?: string | null;
  onChange(checked: boolean): void;
}

export function SwitchRow({
  id,
  label,
  spokenLabel,
  description,
  checked,
  disabled,
  disabledReason,
  onChange,
}: Props) {
  // Derived from id, so 'x' gives 'x-aciklama'. The id must be unique on the page, as the label
  // and the description are both tied to the switch by it.
  const descriptionId = `${id}-aciklama`;
  // Without either text the element is not drawn, and aria-describedby must not point to an id
  // that does not exist.
  const described = Boolean(description || disabledReason);
  return (
    <div title={disabledReason ?? undefined} className="flex items-start gap-3">
      <Switch
        id={id}
        aria-label={spokenLabel}
        checked={checked}
        disabled={disabled || Boolean(disabledReason)}
        aria-describedby={described ? descriptionId : undefined}
        onCheckedChange={onChange}
        className="mt-0.5 shrink-0"
      />
      <div className="grid min-w-0 gap-0.5">
        <Label htmlFor={id}>{label}</Label>
        {described && (
          <div id={descriptionId} className="text-muted text-sm">
            {description}
            {disabledReason && <p className="text-warning">{disabledReason}</p>}
          </div>
        )}
      </div>
    </div>
  );
}
