/*
 * Two read-only side sheets: one lays out a single version as labelled facts, the other shows the
 * history of a whole code as a timeline. The first draws only on the record it is handed, while
 * the second fetches its entries by code. Both are open as long as they are mounted, so the parent
 * closes them by no longer rendering them when onClose is called.
 */
import { FactList } from '#kit/fields/fact-list.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { SideSheet } from '#kit/form/side-sheet.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { Timeline } from '#kit/steps/timeline.tsx';
import { parameterCategoryLabel } from '#shared/parametre/categories.ts';
import type { ParameterRecord } from '#shared/parametre/parameter-record.ts';
import {
  CALL_STATUS_LABELS,
  DOCUMENT_TYPE_LABELS,
  PROGRAM_STATUS_LABELS,
} from '#shared/parametre/record-values.ts';
import { formatDate, formatDateTR } from '#shared/text/dates.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { validityText, valueText } from './columns.tsx';

/**
 * Makes no request of its own, so it shows the record as it was when the row was opened.
 */
export function VersionSheet({ version, onClose }: { version: ParameterRecord; onClose(): void }) {
  // These fields are pulled out because they may be empty and are tested before use.
  const {
    documentType,
    accessedAt,
    approvedByName,
    checkedByName,
    programStatus,
    callStatus,
    missingSourceFields,
  } = version;
  // Facts made of two parts are guarded by the first: without an approver's name no approval date
  // is written. Program and Çağrı drop empty parts before joining, so an id without a status
  // stands alone, with no stray separator, and neither gives an empty string.
  return (
    <SideSheet open onOpenChange={onClose} title={version.name} description={version.code}>
      <FactList
        items={{
          Değer: valueText(version),
          Yürürlük: validityText(version),
          Durum: version.stateLabel,
          Kategori: parameterCategoryLabel(version.category),
          Giren: version.enteredByName,
          Onaylayan: approvedByName && `${approvedByName}, ${formatDate(version.approvedAt)}`,
          Dayanak: version.basis,
          'Resmî kaynak': version.officialSource,
          'Belge türü': documentType && DOCUMENT_TYPE_LABELS[documentType],
          Madde: version.article,
          Kurum: version.institution,
          'Kaynağın sürümü': version.sourceVersion,
          'Erişim tarihi': accessedAt && formatDateTR(accessedAt),
          'Kontrol eden': checkedByName && `${checkedByName}, ${formatDateTR(version.checkedAt ?? '')}`,
          Program: [version.programId, programStatus && PROGRAM_STATUS_LABELS[programStatus]]
            .filter(Boolean)
            .join(' · '),
          Çağrı: [version.callId, callStatus && CALL_STATUS_LABELS[callStatus]].filter(Boolean).join(' · '),
          Koşullar: version.conditions.map(({ field, value }) => `${field}: ${value}`).join(', '),
          Not: version.note,
        }}
      />
      {missingSourceFields.length > 0 && (
        <Notice>Kaynak kaydında eksik: {missingSourceFields.join(', ')}.</Notice>
      )}
    </SideSheet>
  );
}

/**
 * Takes a code rather than a version, since the entries span all versions of that code.
 */
export function HistorySheet({ code, onClose }: { code: string; onClose(): void }) {
  // The code is part of the query input, so another code asks for another history. In the entries
  // below, a missing start date or value is left out of the event line, and only the statuses
  // "onayli" and "pasif" add a tone.
  const history = useApiQuery('uyum.parametreGecmis', { code });
  return (
    <SideSheet
      open
      onOpenChange={onClose}
      title={`Geçmiş: ${code}`}
      description="Bu parametre kodunun tüm sürümlerinde yapılan eklemeler, onaylar ve pasife almalar (kim, ne zaman, neden)."
    >
      <QueryErrorNotice error={history.error} what="Parametre geçmişi" onRetry={history.refetch} />
      {history.isPending && <Skeleton aria-busy className="h-32" />}
      {history.data && (
        <Timeline
          emptyText="Bu kod için geçmiş kaydı yok."
          items={history.data.map(
            ({ id, at, byName, actionLabel, version, validFrom, value, reason, status }) => ({
              id,
              at,
              reason,
              user: byName,
              event: [
                actionLabel,
                `sürüm ${version}`,
                validFrom && `yürürlük ${formatDateTR(validFrom)}`,
                value && `değer ${value}`,
              ]
                .filter(Boolean)
                .join(' · '),
              ...(status === 'onayli' && { tone: 'success' }),
              ...(status === 'pasif' && { tone: 'warning' }),
            }),
          )}
        />
      )}
    </SideSheet>
  );
}
