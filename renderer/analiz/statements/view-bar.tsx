/*
 * Draws the controls above a statement: buttons for its views and, for the formal tables, two
 * switches. It keeps no state; the current choice comes in through props and every change goes
 * back through a callback, so the parent decides what is kept.
 */
import { useId } from 'react';
import { Switch } from '#kit/primitives/choice.tsx';
import { ViewButtons } from '../frame/view-buttons.tsx';
import type { StatementPrefs, ViewChoice } from './preferences.ts';

interface Props {
  views: readonly ViewChoice[];
  /**
   * Null stands for a tab without a choice of views.
   */
  view: string | null;
  onView(view: string): void;
  /** The switches concern formal tables only. */
  switches: boolean;
  prefs: StatementPrefs;
  /**
   * Receives just the switch that changed, for example `{ altHesaplar: true }`; the caller has to
   * merge it into the full preferences.
   */
  onPrefs(change: Partial<StatementPrefs>): void;
}

/** How a statement is shown. */
export function TabloGorunumSecici({ views, view, onView, switches, prefs, onPrefs }: Props) {
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-2 text-sm">
      {views.length > 0 && <ViewButtons legend="Görünüm" views={views} view={view} onView={onView} />}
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
  // Each switch needs an id of its own, because the label is tied to it by `htmlFor`; a fixed id
  // would clash, as two switches are drawn together.
  const id = useId();
  return (
    <span className="flex items-center gap-2">
      <Switch id={id} checked={checked} onCheckedChange={onChange} />
      <label htmlFor={id}>{label}</label>
    </span>
  );
}
