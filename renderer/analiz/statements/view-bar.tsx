import { useId } from 'react';
import { Button } from '#kit/primitives/button.tsx';
import { Switch } from '#kit/primitives/choice.tsx';
import type { StatementPrefs, ViewChoice } from './preferences.ts';

interface Props {
  views: readonly ViewChoice[];
  view: string | null;
  onView(view: string): void;
  /** The switches concern formal tables only. */
  switches: boolean;
  prefs: StatementPrefs;
  onPrefs(change: Partial<StatementPrefs>): void;
}

/** How a statement is shown. */
export function TabloGorunumSecici({ views, view, onView, switches, prefs, onPrefs }: Props) {
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-2 text-sm">
      {views.length > 0 && (
        <fieldset className="flex items-center gap-1">
          <legend className="float-left mr-2 text-muted">Görünüm</legend>
          {views.map(({ value, label }) => (
            <Button
              key={value}
              size="sm"
              variant="outline"
              aria-pressed={value === view}
              onClick={() => onView(value)}
            >
              {label}
            </Button>
          ))}
        </fieldset>
      )}
      {switches && (
        <>
          <LabelledSwitch
            label="Alt hesapları göster"
            checked={prefs.altHesaplar}
            onChange={(altHesaplar) => onPrefs({ altHesaplar })}
          />
          <LabelledSwitch
            label="Sıfır grupları gizle"
            checked={prefs.sifirGizle}
            onChange={(sifirGizle) => onPrefs({ sifirGizle })}
          />
        </>
      )}
    </div>
  );
}

interface SwitchProps {
  label: string;
  checked: boolean;
  onChange(checked: boolean): void;
}

function LabelledSwitch({ label, checked, onChange }: SwitchProps) {
  const id = useId();
  return (
    <span className="flex items-center gap-2">
      <Switch id={id} checked={checked} onCheckedChange={onChange} />
      <label htmlFor={id}>{label}</label>
    </span>
  );
}
