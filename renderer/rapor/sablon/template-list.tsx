/*
 * Lists the report templates with their target, header text, logo position and state, and offers
 * the actions each one allows. Editing and copying only hand a draft to the parent, while preview
 * and archiving are requested from here. What a row offers depends on whether the template is
 * built in or archived, and on the user's permissions.
 */
import { useState } from 'react';
import { notifyError } from '#kit/messages/toasts.ts';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import type { ReportTemplate } from '#shared/contracts/rapor/appearance.ts';
import { LOGO_POSITION_LABELS } from '#shared/rapor/appearance.ts';
import { GENERAL_TARGETS, type TemplateDraft } from './template-form.tsx';

const isArchived = ({ status }: ReportTemplate) => status === 'arsiv';
/**
 * Names the move that is possible from the current state, so the menu entry, dialog title and
 * confirm button agree.
 */
const moveLabel = (template: ReportTemplate) => (isArchived(template) ? 'Yeniden etkinleştir' : 'Arşive al');

/**
 * The order decides which single state is shown: a built-in template reads as such even when it is
 * also the default, and an archived one is never shown as default.
 */
function State(template: ReportTemplate) {
  if (template.builtin) return <StatusBadge label="Programla gelir" hideSymbol />;
  if (isArchived(template)) return <StatusBadge label="Arşivde" />;
  return template.isDefault ? <StatusBadge label="Varsayılan" tone="success" /> : 'Etkin';
}

/**
 * A function rather than a constant because the target names depend on the catalogue, which
 * arrives by query.
 */
const columnsOf = (targets: ReadonlyMap<string, string>): DataColumn<ReportTemplate>[] => [
  { id: 'ad', header: 'Şablon', accessorFn: ({ name }) => name, meta: { wrap: true } },
  {
    id: 'rapor',
    header: 'Uygulandığı rapor',
    // undefined for a code that is not in the map, for instance while the catalogue is still
    // loading.
    accessorFn: ({ reportCode }) => targets.get(reportCode),
    meta: { wrap: true },
  },
  {
    id: 'baslik',
    header: 'Başlık metni',
    // An empty header text also falls through to "Marka adı", since the brand name is used in its
    // place.
    accessorFn: ({ layout }) => layout.headerText || 'Marka adı',
    meta: { wrap: true },
  },
  { id: 'logo', header: 'Logo', accessorFn: ({ layout }) => LOGO_POSITION_LABELS[layout.logoPosition] },
  { id: 'durum', header: 'Durum', cell: (template) => <State {...template} /> },
];

export function TemplateList({ onEdit }: { onEdit(draft: TemplateDraft): void }) {
  const [includeArchived, setIncludeArchived] = useState(false);
  // The archive switch is part of the query's input, so flipping it asks for a different list.
  const list = useApiQuery('rapor.templateList', { includeArchived });
  const { data: reports = [] } = useApiQuery('rapor.catalog', {});
  const { reasonFor } = usePermission();
  const preview = useApiMutation('rapor.templatePreview', { onError: notifyError });
  const setStatus = useApiMutation('rapor.templateStatus');
  // One action serves both directions; the template's present state decides whether it archives or
  // restores, and only archiving counts as destructive.
  const move = useReasonAction<ReportTemplate>({
    title: (template) => `${moveLabel(template)}: ${template.name}`,
    confirmLabel: moveLabel,
    destructive: (template) => !isArchived(template),
    // Judged by the template as it was when the action was asked for, so an archived one gives the
    // message about being active again.
    success: (template) =>
      isArchived(template) ? 'Şablon yeniden etkinleştirildi.' : 'Şablon arşive alındı.',
    // Flips the status: "arsiv" becomes "aktif", and any other status becomes "arsiv". The promise
    // is returned so that the caller can follow the outcome.
    run: ({ id, version, status }, reason) =>
      setStatus.mutateAsync({ id, version, status: status === 'arsiv' ? 'aktif' : 'arsiv', reason }),
  });

  // A null reason means the action is allowed; otherwise the entry stays in the menu, disabled and
  // with its reason.
  const needs = (permission: 'edit' | 'delete') => {
    const disabledReason = reasonFor(permission, 'rapor');
    return { disabledReason, disabled: disabledReason !== null };
  };
  // A built-in template offers only copy and preview. An archived one adds the way back but cannot
  // be edited until it is restored; any other template has all four entries.
  const actionsOf = (template: ReportTemplate) => [
    ...(template.builtin || isArchived(template)
      ? []
      : [{ label: 'Düzenle', onSelect: () => onEdit({ template, copy: false }), ...needs('edit') }]),
    { label: 'Kopyala', onSelect: () => onEdit({ template, copy: true }), ...needs('edit') },
    { label: 'Önizle', onSelect: () => preview.mutate({ layout: template.layout }) },
    ...(template.builtin
      ? []
      : [{ label: `${moveLabel(template)}…`, onSelect: move.ask, ...needs('delete') }]),
  ];
  // Later entries win in a Map, so a catalogue title would replace a general label with the same
  // code.
  const targets = new Map([
    ...GENERAL_TARGETS.map(({ value, label }) => [value, label] as const),
    ...reports.map(({ code, title }) => [code, title] as const),
  ]);
  return (
    <>
      <DataTable
        caption="Rapor şablonları"
        storageKey="rapor.sablonlar"
        data={list.data}
        columns={columnsOf(targets)}
        getRowId={({ id }) => id}
        exportable={false}
        rowActions={actionsOf}
        toolbar={<ArchiveToggle checked={includeArchived} onChange={setIncludeArchived} />}
        {...tabloDurumu(list)}
      />
      {move.dialog}
    </>
  );
}
