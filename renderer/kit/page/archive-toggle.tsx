/*
 * Draws a labelled switch that keeps no state of its own: the caller stores what `onChange`
 * reports and passes it back as `checked`.
 */
import { classes } from '../classes.ts';
import { Switch } from '../primitives/choice.tsx';
import { Label } from '../primitives/input.tsx';

interface Props {
  checked: boolean;
  onChange(checked: boolean): void;
  /** For records that are put away under another name. */
  label?: string;
  className?: string;
}

export function ArchiveToggle({ checked, onChange, label = 'Arşivdekileri göster', className }: Props) {
  return (
    <Label className={classes('flex shrink-0 items-center gap-2 font-normal', className)}>
      <Switch checked={checked} onCheckedChange={onChange} />
      {label}
    </Label>
  );
}
