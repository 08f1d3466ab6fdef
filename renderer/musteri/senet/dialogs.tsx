/*
 * Holds the dialogs for one promissory note: changing its status with a reason, reading its status
 * history, and the definition of the add and edit form. The status dialog proposes a date for each
 * choice and sends it with the status and the reason. The history window only reads. The form
 * definition is plain data that a caller opens through its own contract form.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { todayLocal } from '#kit/fields/today.ts';
import { DateField } from '#kit/fields/typed-fields.tsx';
import { useOwnClose } from '#kit/form/in-sight.ts';
import type { Option } from '#kit/form/option-select.tsx';
import type { ContractForm } from '#kit/form/use-contract-form.tsx';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { handleActionError } from '#kit/record/action-error.ts';
import { ReasonDialog } from '#kit/record/reason-dialog.tsx';
import { Timeline } from '#kit/steps/timeline.tsx';
import { namedRecord } from '#kit/table/row-actions.ts';
import { type PromissoryNote, senetCreate, senetUpdate } from '#shared/contracts/musteri/senet.ts';
import {
  ILK_DURUM,
  SENET_DURUM_ADLARI,
  SENET_DURUMLARI_YONE_GORE,
  SENET_YON_ADLARI,
  type SenetDurumu,
} from '#shared/musteri/senet/notes.ts';
import { formatDate } from '#shared/text/dates.ts';
import { labelOptions } from '#shared/text/options.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { CURRENCY_FIELD, NOTE_FIELD } from '../../nakit/common/text-form.tsx';
import { joinFacts } from '../common/actions.tsx';

interface Props {
  note: PromissoryNote;
  onClose(): void;
}

/** A wrong note leaves on the day of its last change. The note's own status stands for a correction of that day. */
const proposedDate = (note: PromissoryNote, status: SenetDurumu) =>
  status === 'arsiv' || status === note.status ? (note.statusDate ?? note.issueDate) : todayLocal();

/**
 * The choices depend on the note's direction. The dialog copies the first proposal into its own
 * state on mount, so it has to be mounted anew for each note.
 */
export function NoteStatusDialog({ note, onClose }: Props) {
  const others = SENET_DURUMLARI_YONE_GORE[note.direction].filter((status) => status !== note.status);
  // The present status is offered again, as the last choice, when it has a date to correct. An
  // archived note, or one without a status date, gets just the other statuses.
  const targets = note.statusDate && note.status !== 'arsiv' ? [...others, note.status] : others;
  // The first other status is preselected. ILK_DURUM applies only if the list of targets is empty.
  const [status, setStatus] = useState(targets[0] ?? ILK_DURUM);
  const [statusDate, setDate] = useState(proposedDate(note, status));
  const close = useOwnClose(onClose);
  const change = useApiMutation('senet.setStatus');
  const cache = useQueryClient();
  function choose(value: string): void {
    // The select hands back a plain string. Looking it up among the targets turns it into a known
    // status, and an unknown value keeps the current choice.
    const chosen = targets.find((target) => target === value) ?? status;
    // The date is proposed anew only when the old or the new choice is the archive or the note's
    // own status, since those use the day of the last change. Moving between two other statuses
    // keeps the date the user has typed. For a note last changed on 3 May, choosing the archive
    // sets 3 May, and going on to a different status sets today.
    if ([chosen, status].some((one) => one === 'arsiv' || one === note.status))
      setDate(proposedDate(note, chosen));
    setStatus(chosen);
  }
  async function confirm(reason: string): Promise<void> {
    try {
      // The date field is hidden for the archive, yet statusDate is still sent. It then carries
      // the proposed day: the note's status date, or its issue date if there is none.
      await change.mutateAsync({ ...namedRecord(note), status, statusDate, reason });
      notifySuccess('Senedin durumu güncellendi.');
      close();
    } catch (error) {
      // The callback marks all cached queries stale if the handler calls it. The dialog closes
      // only when the handler returns true; otherwise it stays open with the entries kept.
      if (handleActionError(error, () => cache.invalidateQueries())) close();
    }
  }
  return (
    <ReasonDialog
      open
      onOpenChange={onClose}
      title="Durumu değiştir"
      description={joinFacts(note.noteNo, note.counterparty)}
      confirmLabel="Kaydet"
      destructive={status === 'arsiv'}
      onConfirm={confirm}
    >
      <div className="grid grid-cols-2 items-start gap-3">
        <SelectField
          label="Yeni durum"
          options={targets.map((value) => ({
            value,
            label:
              value === note.status
                ? `${SENET_DURUM_ADLARI[value]} (tarihini düzelt)`
                : SENET_DURUM_ADLARI[value],
          }))}
          value={status}
          onChange={choose}
        />
        {status !== 'arsiv' && (
          <DateField required label="İşlem tarihi" value={statusDate} onChange={setDate} />
        )}
      </div>
    </ReasonDialog>
  );
}

/**
 * Lists the recorded changes of a note, using the version number as the key of each entry. An
 * entry without a status is headed "Durum", and one without a user name says that the user is
 * unknown.
 */
export function GecmisPenceresi({ note: { companyId, id, noteNo }, onClose }: Props) {
  const { data, error, isPending } = useApiQuery('senet.gecmis', { companyId, id });
  return (
    <WideDialog
      dirty={false}
      open
      onOpenChange={onClose}
      width={600}
      title={`Durum geçmişi · ${noteNo}`}
      description="Senet silinmez; her değişiklik burada gerekçesi, işlem tarihi ve işlemi yapan kullanıcıyla saklanır."
    >
      {isPending && <p className="text-muted text-sm">Geçmiş okunuyor.</p>}
      <QueryErrorNotice error={error} what="Senedin geçmişi" />
      {data && (
        <Timeline
          items={data.map(({ version, at, status, statusDate, byName, reason }) => ({
            id: String(version),
            at,
            reason,
            event: status ? SENET_DURUM_ADLARI[status] : 'Durum',
            user: joinFacts(
              statusDate && `İşlem tarihi: ${formatDate(statusDate)}`,
              byName ?? 'Kullanıcı bilinmiyor',
            ),
          }))}
        />
      )}
    </WideDialog>
  );
}

/**
 * The presence of row switches the contract and the title, and also locks the direction, so an
 * existing note cannot change sides here. The starting dates are computed on each call, so the
 * definition should be built when the form opens rather than kept as a constant.
 */
export const noteForm = (
  companyId: string,
  customers: readonly Option[],
  row?: PromissoryNote,
): ContractForm => ({
  contract: row ? senetUpdate : senetCreate,
  row,
  title: row ? 'Senedi düzelt' : 'Senet ekle',
  saved: 'Senet kaydedildi.',
  // The company is no visible field. It comes from the caller, which must pass the note's own
  // company when editing.
  fixed: () => ({ companyId }),
  fields: [
    {
      key: 'direction',
      label: 'Yön',
      kind: 'select',
      required: true,
      options: labelOptions(SENET_YON_ADLARI),
      initial: 'alacak',
      disabled: Boolean(row),
    },
    { key: 'noteNo', label: 'Senet no', kind: 'text', required: true },
    {
      key: 'counterparty',
      label: 'Karşı taraf',
      kind: 'text',
      required: true,
      wide: true,
      hint: 'Alacak senedinde borçlu, borç senedinde lehtar.',
    },
    {
      key: 'customerId',
      label: 'Müşteri dosyası',
      kind: 'select',
      wide: true,
      emptyLabel: 'Bağlı değil',
      options: customers,
    },
    { key: 'issueDate', label: 'Düzenleme tarihi', kind: 'date', required: true, initial: todayLocal() },
    { key: 'dueDate', label: 'Vade', kind: 'date', required: true, initial: todayLocal() },
    { key: 'amountMinor', label: 'Tutar', kind: 'money', required: true },
    { ...CURRENCY_FIELD, initial: 'TRY' },
    NOTE_FIELD,
  ],
});
