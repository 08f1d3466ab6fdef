/*
 * Shows a file's amounts as cards, then any refund and the warnings, all taken ready-made from the
 * view without calculating anything.
 */
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { TabProps } from './tab.ts';

export function AmountsTab({ view }: TabProps) {
  // A refund of null hides the line, while a refund of 0 is still printed, because the check is
  // against null and not for truthiness.
  const { amounts, refundedMinor, amountWarnings } = view;
  return (
    <div className="grid grid-cols-1 gap-4">
      <KpiGrid className="grid-cols-2 gap-3 lg:grid-cols-4">
        {amounts.map(({ kind, label, meaning, figure }) => (
          <KpiCard key={kind} title={label} value={figure} subtitle={meaning} />
        ))}
      </KpiGrid>
      {refundedMinor !== null && (
        <p className="text-sm">Kuruma iade edilen: {formatMoneyMinor(refundedMinor)}</p>
      )}
      <NoteList tone="warning" notes={amountWarnings} />
    </div>
  );
}
