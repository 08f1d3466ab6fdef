/*
 * Lets the user pick one asset from a searchable list that opens from a button. The chosen value
 * belongs to the caller; only whether the list is open is kept here. A pick is looked up among the
 * options and then reported through onChange.
 */
import { ChevronDownIcon } from 'lucide-react';
import { useState } from 'react';
import { AranabilirSecici } from '#kit/fields/aranabilir-secici.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Label } from '#kit/primitives/input.tsx';
import type { ConverterAsset } from '#shared/kur/converter.ts';
import type { ASSET_GROUPS, AssetOption } from './asset-options.ts';

interface Props {
  /**
   * Ties the label to the button and doubles as test id, so two pickers on one page need different
   * ones.
   */
  id: string;
  label: string;
  value: ConverterAsset;
  options: readonly AssetOption[];
  groups: typeof ASSET_GROUPS;
  /** Stands for an asset that is no longer offered. */
  fallbackLabel: string;
  onChange(value: ConverterAsset): void;
}

export function AssetPicker({ id, label, value, options, groups, fallbackLabel, onChange }: Props) {
  const [open, setOpen] = useState(false);
  // The value can outlive its option, for example when a newer list no longer holds it; the button
  // then still has a text.
  const shown = options.find((option) => option.value === value)?.label ?? fallbackLabel;
  // The list reports a plain string. Looking it up gives back the typed value without a cast, and
  // a string that matches no option is ignored.
  const pick = (picked: string) => {
    const option = options.find((known) => known.value === picked);
    if (option) onChange(option.value);
  };
  return (
    <div className="grid min-w-0 gap-1.5">
      <Label htmlFor={id}>{label}</Label>
      <AranabilirSecici
        open={open}
        onOpenChange={setOpen}
        label={label}
        options={options}
        groups={groups}
        selected={[value]}
        onPick={pick}
        searchPlaceholder="Para birimi veya kripto ara (ör. dolar, BTC)…"
        testId={id}
        trigger={
          <Button
            id={id}
            data-testid={id}
            variant="outline"
            aria-label={`${label}: ${shown}`}
            className="min-w-0 justify-between px-3 font-normal"
          >
            <span className="truncate">{shown}</span>
            <ChevronDownIcon aria-hidden className="text-muted" />
          </Button>
        }
      />
    </div>
  );
}
