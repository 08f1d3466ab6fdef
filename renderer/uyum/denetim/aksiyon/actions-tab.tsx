/*
 * Shows a company's audit actions as count cards and a table, and lets the user add, edit or move
 * them to another status. Rows and counts come from one query. Editing goes through the drawer of
 * useActionForm, while a status change goes through a dialog that asks for a reason before the
 * mutation runs. Both the drawer and the dialog must stay rendered beside the table, or their
 * openers would show nothing.
 */
import { PlusIcon } from 'lucide-react';
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { AuditAction } from '#shared/contracts/denetim/audit-records.ts';
import type { AuditOverview } from '#shared/contracts/denetim/audit-risk.ts';
import {
  AUDIT_ACTION_STATUS_TEXT,
  AUDIT_ACTION_STATUSES,
  type AuditActionStatus,
} from '#shared/takvim/gorev/audit-actions.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { useActionForm } from './action-form.ts';

const { text, date, status } = columnsOf<AuditAction>();
/**
 * The late mark comes from the row's own overdue flag and is not worked out from the due date
 * here.
 */
const COLUMNS = [
  text('Aksiyon', ({ title }) => title, { wrap: true, maxWidth: '28rem', givesWay: false }),
  text('Sorumlu', ({ assigneeName }) => assigneeName),
  date('Vade', ({ dueDate }) => dueDate, { late: ({ overdue }) => overdue }),
  status(AUDIT_ACTION_STATUS_TEXT, (action) => action.status, 'Durum', {
    acik: 'info',
    suruyor: 'warning',
    kapandi: 'success',
  }),
];
/**
 * Each key is read from the query's counts. gecikmis is not a status with a badge above but a
 * count of late actions, so the cards need not add up to the number of rows.
 */
const COUNTED = [
  ['acik', 'Açık'],
  ['suruyor', 'Sürüyor'],
  ['gecikmis', 'Vadesi geçen'],
  ['kapandi', 'Kapanan'],
] as const;

export function ActionsTab({ overview }: { overview: AuditOverview }) {
  const { companyId } = overview;
  const list = useApiQuery('denetim.aksiyonlar', { companyId });
  const { open, drawer } = useActionForm(overview);
  const { mutateAsync } = useApiMutation('denetim.aksiyonDurum');
  const { ask, dialog } = useReasonAction<{ action: AuditAction; to: AuditActionStatus }>({
    title: ({ to }) => `Yeni durum: ${AUDIT_ACTION_STATUS_TEXT[to]}`,
    description: ({ action }) => action.title,
    success: 'Aksiyon durumu güncellendi.',
    // The version the row was read with is sent with the new status and the reason, so the request
    // names the state it was based on.
    run: ({ action: { id, version }, to }, reason) => mutateAsync({ id, version, status: to, reason }),
  });
  // Shared by the edit and status items of each row, which all need the same edit permission.
  const disabledReason = usePermission().reasonFor('edit', 'uyum');
  // Undefined until the query has data; the cards are then left out instead of showing zeros.
  const counts = list.data?.counts;
  return (
    <>
      {counts && (
        <div className="grid grid-cols-4 gap-3">
          {COUNTED.map(([key, title]) => (
            <KpiCard key={key} title={title} value={exactCount(counts[key])} />
          ))}
        </div>
      )}
      <DataTable
        caption="Aksiyonlar"
        storageKey="uyum.denetim-aksiyonlari"
        exportCompanyIds={[companyId]}
        data={list.data?.items}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        {...tabloDurumu(list)}
        actions={
          <ActionButton size="sm" permission="create" module="uyum" onClick={() => open({})}>
            <PlusIcon />
            Yeni aksiyon
          </ActionButton>
        }
        onRowOpen={(action) => open({ action })}
        rowActions={(action) => [
          { label: 'Düzenle', disabledReason, onSelect: () => open({ action }) },
          ...AUDIT_ACTION_STATUSES.filter((to) => to !== action.status).map((to) => ({
            label: `Durumu: ${AUDIT_ACTION_STATUS_TEXT[to]}`,
            disabledReason,
            // Opens the reason dialog and saves nothing yet. The filter above leaves out the
            // current status, so an action in acik is not offered acik again.
            onSelect: () => ask({ action, to }),
          })),
        ]}
        emptyState={
          <EmptyState
            compact
            title="Henüz aksiyon yok"
            description="VDK veya GİB sekmesinde bir bulgunun “Aksiyon aç” düğmesini kullanın."
          />
        }
      />
      {drawer}
      {dialog}
    </>
  );
}
