/*
 * Turns a typed amount and two chosen assets into a converted result on each render. The choices
 * live in one prefs object that is both React state and stored data; the parsed amount, the picker
 * options and the result are derived from it and from the props. There is no convert button: an
 * edit changes prefs, and the render that follows computes anew.
 */
import { ArrowRightLeftIcon } from 'lucide-react';
import { useMemo, useRef, useState } from 'react';
import { FormField } from '#kit/form/form-field.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { RadioGroup, RadioGroupItem } from '#kit/primitives/choice.tsx';
import { Input, Label } from '#kit/primitives/input.tsx';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import {
  type ConverterAsset,
  convertAmount,
  converterRatesOf,
  FX_SIDE_LABELS,
  FX_SIDES,
} from '#shared/kur/converter.ts';
import { parseAmountInput } from './amount-input.ts';
import { ASSET_GROUPS, buildAssetOptions } from './asset-options.ts';
import { AssetPicker } from './asset-picker.tsx';
import { ConversionResult } from './conversion-result.tsx';
import { type ConverterPrefs, loadConverterPrefs, saveConverterPrefs } from './preferences.ts';

const AMOUNT = 'donusturucu-tutar';

interface Props {
  rates: OperationOutput<'kur.latestAll'>;
  coins: OperationOutput<'kripto.liste'>;
}

/** Converts while the user types; his last choices are there again the next time. */
export function Converter({ rates, coins }: Props) {
  // The loader is passed, not called, so storage is read on the first render only.
  const [prefs, setPrefs] = useState(loadConverterPrefs);
  const { from, to, side } = prefs;
  const options = useMemo(() => buildAssetOptions(rates, coins), [rates, coins]);
  const dialog = useRef<HTMLDivElement>(null);
  // State and storage receive the same merged object, so they stay alike. The merge starts from
  // the prefs of this render, so a second call in the same event would undo the first; fields that
  // change together belong in one call, as with the swap button.
  const change = (fields: Partial<ConverterPrefs>) => {
    const next = { ...prefs, ...fields };
    setPrefs(next);
    saveConverterPrefs(next);
  };
  const optionOf = (asset: ConverterAsset) => options.find((option) => option.value === asset);
  // A stored asset may be missing from the current lists. Its prefix is then cut off, so
  // "crypto:bitcoin" is shown as "bitcoin", while "TRY" has no prefix and stays as it is.
  const codeOf = (asset: ConverterAsset) => optionOf(asset)?.code ?? asset.replace(/^\w+:/, '');
  // The input keeps the raw text even where it can't be read. An empty field gives no result but
  // is not marked as an error.
  const amount = parseAmountInput(prefs.amount);
  // Called as a plain function: a component defined in here would be a new type on each render,
  // and React would remount the picker and lose its state.
  const picker = (name: 'from' | 'to', label: string) => (
    <AssetPicker
      id={`donusturucu-${name}`}
      label={label}
      value={prefs[name]}
      options={options}
      groups={ASSET_GROUPS}
      fallbackLabel={codeOf(prefs[name])}
      onChange={(asset) => change({ [name]: asset })}
    />
  );

  return (
    <div ref={dialog} className="grid gap-4">
      <FormField label="Tutar" htmlFor={AMOUNT} error={amount.ok || amount.empty ? null : amount.reason}>
        <Input
          id={AMOUNT}
          inputMode="decimal"
          autoComplete="off"
          value={prefs.amount}
          onChange={(event) => change({ amount: event.target.value })}
          className="text-right text-lg tabular-nums"
        />
      </FormField>
      <div className="grid grid-cols-[1fr_auto_1fr] items-end gap-2">
        {picker('from', 'Bundan')}
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label="Yönü değiştir"
          title="Yönü değiştir"
          className="mb-0.5 text-muted"
          onClick={() => change({ from: to, to: from })}
        >
          <ArrowRightLeftIcon />
        </Button>
        {picker('to', 'Buna')}
      </div>
      {[from, to].some((asset) => asset.startsWith('fx:')) && (
        <RadioGroup
          aria-label="Kur türü"
          value={side}
          onValueChange={(value) => change({ side: FX_SIDES.find((known) => known === value) ?? side })}
          className="flex gap-5"
        >
          {FX_SIDES.map((known) => (
            <Label key={known} className="flex items-center gap-2 font-normal">
              <RadioGroupItem value={known} />
              <span className="first-letter:uppercase">{FX_SIDE_LABELS[known]}</span>
            </Label>
          ))}
        </RadioGroup>
      )}
      <ConversionResult
        amount={amount}
        result={
          amount.ok
            ? convertAmount({
                amount: amount.value,
                from,
                to,
                fxSide: side,
                rates: converterRatesOf(rates, coins),
              })
            : null
        }
        fromCode={codeOf(from)}
        toCode={codeOf(to)}
        dialog={dialog}
      />
    </div>
  );
}
