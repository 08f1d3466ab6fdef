/*
 * Supplies the history entry for a row's menu and the drawer it opens. Choosing the entry stores
 * the record's id and title; the drawer then mounts History, which reads the versions and turns
 * each into a timeline item. The caller must place both returned parts, since the entry shows
 * nothing unless the drawer is drawn.
 */
import { useState } from 'react';
import { SideSheet } from '#kit/form/side-sheet.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { Timeline, type TimelineItem } from '#kit/steps/timeline.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { BankHistoryEntry, BankHistoryTable } from '#shared/contracts/banka/history.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';

/**
 * An action without an entry here is told by itemOf as an update in the normal tone.
 */
const ACTIONS: Readonly<Record<string, { text: string; tone: TimelineItem['tone'] }>> = {
  create: { text: 'Oluşturuldu', tone: 'success' },
  status: { text: 'Durumu değişti', tone: 'warning' },
};

function itemOf({ version, action, at, byName, reason, changes }: BankHistoryEntry): TimelineItem {
  const { text, tone } = ACTIONS[action] ?? { text: 'Güncellendi', tone: 'normal' };
  const told = changes.map(
    ({ label, before, after }) => `${label}: ${before ?? EMPTY_VALUE} → ${after ?? EMPTY_VALUE}`,
  );
  // Version 3 with the branch changed from A to B reads "Sürüm 3 · Güncellendi — Şube: A → B".
  // With no changes the second part is empty and is filtered out, so no dash is left at the end.
  const event = [`Sürüm ${version} · ${text}`, told.join(' · ')].filter(Boolean).join(' — ');
  return { id: String(version), at, user: byName, event, reason, tone };
}

function History({ table, recordId }: { table: BankHistoryTable; recordId: string }) {
  const { data, error } = useApiQuery('bankHistory.list', { table, recordId });
  // Checked before the data, because a failed first read has no data either and would otherwise
  // look like endless loading.
  if (error) return <EmptyState compact title="Geçmiş okunamadı" description={error.message} />;
  if (!data) return <Skeleton className="h-24" />;
  return <Timeline items={data.map(itemOf)} emptyText="Bu kayıt için sürüm geçmişi yok." />;
}

/** The "Geçmiş" entry of a row's menu, and the drawer that it opens. */
export function useHistoryAction(table: BankHistoryTable) {
  // Closing turns `open` off but keeps the record, so the sheet still has its content and title
  // while it closes.
  const [shown, setShown] = useState<{ recordId: string; title: string; open: boolean } | null>(null);
  const disabledReason = usePermission().reasonFor('history', 'banka');
  return {
    action: (recordId: string, title: string) => ({
      label: 'Geçmiş',
      disabledReason,
      onSelect: () => setShown({ recordId, title, open: true }),
    }),
    drawer: shown && (
      <SideSheet
        open={shown.open}
        onOpenChange={(open) => setShown({ ...shown, open })}
        title="Kayıt geçmişi"
        description={shown.title}
      >
        <History table={table} recordId={shown.recordId} />
      </SideSheet>
    ),
  };
}
