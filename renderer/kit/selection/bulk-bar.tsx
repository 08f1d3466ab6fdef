import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { formatInteger } from '#shared/text/display.ts';
import { ActionButton } from '../page/action-button.tsx';
import { Button } from '../primitives/button.tsx';
import { type SelectionStore, useTicked } from './selection-store.ts';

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
  /** What a filter hides is let go: nobody acts on rows that he can't see. */
  visibleIds: readonly string[];
  /** What a row is: "şirket". */
  noun: string;
  actions: readonly BulkBarAction[];
  /** Selects rows of one kind, such as the empty ones. */
  extraSelection?: { label: string; ids: readonly string[] };
}

/** What can be done with the ticked rows of a table. */
export function BulkBar({ store, visibleIds, noun, actions, extraSelection }: Props) {
  const size = useTicked(store, visibleIds).length;
  const extra = extraSelection && (
    <Button
      variant="ghost"
      size="sm"
      className="justify-self-start"
      disabled={!extraSelection.ids.length}
      onClick={() => store.setMany(extraSelection.ids, true)}
    >
      {extraSelection.label}
    </Button>
  );
  return (
    <>
      <SelectionBar
        label={`Toplu ${noun} işlemleri`}
        status={
          size
            ? `${formatInteger(size)} ${noun} seçili (görünen ${formatInteger(visibleIds.length)} ${noun})`
            : `Hiç ${noun} seçili değil`
        }
        shown={size > 0}
      >
        <Button variant="ghost" size="sm" onClick={() => store.setMany(visibleIds, true)}>
          Görünenlerin tümünü seç
        </Button>
        {extra}
        <Button variant="ghost" size="sm" className="mr-auto" onClick={() => store.clear()}>
          Seçimi temizle
        </Button>
        {actions.map(({ kind, label, icon: Icon, disabledReason, run }) => (
          <ActionButton
            key={label}
            size="sm"
            variant="ghost"
            className={kind === 'sil' ? 'text-danger' : undefined}
            disabledReason={disabledReason}
            onClick={run}
          >
            <Icon />
            {label}
          </ActionButton>
        ))}
      </SelectionBar>
      {!size && extra}
    </>
  );
}

interface BarProps {
  label: string;
  /** How many rows are ticked; screen readers hear it also while the bar is away. */
  status: string;
  shown: boolean;
  children: ReactNode;
}

/** Comes up below the table with the first tick, so that no row moves under the pointer. */
export function SelectionBar({ label, status, shown, children }: BarProps) {
  return (
    <section
      aria-label={label}
      className={
        shown
          ? 'sticky bottom-0 z-20 flex flex-wrap items-center gap-0.5 rounded-lg border bg-surface px-3 py-1 shadow-floating [&_button]:gap-1 [&_button]:px-1.5 [&_button]:font-normal'
          : 'sr-only'
      }
    >
      <p role="status" className="mr-1 font-medium text-xs">
        {status}
      </p>
      {shown && children}
    </section>
  );
}
