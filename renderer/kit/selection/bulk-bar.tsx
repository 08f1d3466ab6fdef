import type { LucideIcon } from 'lucide-react';
import { useEffect } from 'react';
import { formatInteger } from '#shared/text/display.ts';
import { ActionButton } from '../page/action-button.tsx';
import { Button } from '../primitives/button.tsx';
import { type SelectionStore, useSelectionVersion } from './selection-store.ts';

/** `sil` deletes for good, `geri` takes out of the archive. */
export type BulkKind = 'arsivle' | 'geri' | 'sil';

export interface BulkBarAction {
  kind: BulkKind;
  label: string;
  icon: LucideIcon;
  disabledReason?: string | null;
  run(): void;
}

interface Props {
  store: SelectionStore;
  visibleIds: readonly string[];
  /** What a row is: "şirket". */
  noun: string;
  actions: readonly BulkBarAction[];
  /** Selects rows of one kind, such as the empty ones. */
  extraSelection?: { label: string; ids: readonly string[] };
}

/** What can be done with the ticked rows of a table. */
export function BulkBar({ store, visibleIds, noun, actions, extraSelection }: Props) {
  useSelectionVersion(store);
  useEffect(() => store.retain(visibleIds), [store, visibleIds]);
  const { size } = store;
  return (
    <section
      aria-label={`Toplu ${noun} işlemleri`}
      className="flex flex-wrap items-center gap-1 [&_button]:gap-1.5 [&_button]:px-1.5 [&_button]:font-normal"
    >
      <p role="status" className="mr-1 text-muted text-xs">
        {size
          ? `${formatInteger(size)} ${noun} seçili (görünen ${formatInteger(visibleIds.length)} ${noun})`
          : `Hiç ${noun} seçili değil`}
      </p>
      <Button
        variant="ghost"
        size="sm"
        disabled={!visibleIds.length}
        onClick={() => store.setMany(visibleIds, true)}
      >
        Görünenlerin tümünü seç
      </Button>
      {extraSelection && (
        <Button
          variant="ghost"
          size="sm"
          disabled={!extraSelection.ids.length}
          onClick={() => store.setMany(extraSelection.ids, true)}
        >
          {extraSelection.label}
        </Button>
      )}
      <Button variant="ghost" size="sm" disabled={!size} onClick={() => store.clear()}>
        Seçimi temizle
      </Button>
      <div className="ml-auto flex flex-wrap items-center gap-1">
        {actions.map(({ kind, label, icon: Icon, disabledReason, run }) => (
          <ActionButton
            key={label}
            size="sm"
            variant="ghost"
            className={kind === 'sil' ? 'text-danger' : undefined}
            disabledReason={disabledReason ?? (size ? null : `Önce tablodan ${noun} seçin.`)}
            onClick={run}
          >
            <Icon />
            {label}
          </ActionButton>
        ))}
      </div>
    </section>
  );
}
