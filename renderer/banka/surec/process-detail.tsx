/*
 * Shows one bank process in a side sheet: its facts, a form for adding a note and the timeline of
 * earlier notes. The process itself comes from the caller, while the notes are queried here by its
 * id. The note form holds its own text and kind, sends them through a mutation and clears the text
 * only once that succeeds. Archived processes keep their timeline but lose the form.
 */
import { useState } from 'react';
import { SelectField, TextAreaField } from '#kit/fields/controlled-fields.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { labelOptions } from '#kit/form/label-options.ts';
import { SideSheet } from '#kit/form/side-sheet.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Timeline } from '#kit/steps/timeline.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import {
  CLOSABLE_STATUS_LABELS,
  labelOf,
  PROCESS_NOTE_KIND_LABELS,
  PROCESS_NOTE_KINDS,
  PROCESS_OUTCOME_LABELS,
} from '#shared/banka/kayit/vocabulary.ts';
import type { BankProcess } from '#shared/contracts/banka/processes.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { Facts } from '../frame/facts.tsx';
import { useBankNames } from '../frame/lookups.ts';

/**
 * Takes the process id alone, since both the key for the kept text and the mutation need nothing
 * else of the process.
 */
function NoteEntry({ processId }: { processId: string }) {
  // Held as a plain string because the select hands back whatever value was picked; it is narrowed
  // to a known kind below.
  const [chosen, setChosen] = useState('gorusme');
  // The key carries the process id, so text begun for one process does not turn up under another.
  const [text, setText] = useKeptEntries(`banka.surec-notu.${processId}`, '', {
    toSave: 'banka sürecinin notu',
  });
  // While a call is running, isPending disables the button, so a second click can't add the same
  // note twice.
  const { mutate, isPending } = useApiMutation('bankProcesses.addNote', {
    onSuccess() {
      // Clearing waits for success, so after a failed call the text is still there to send again.
      // The chosen kind is left as it is for the next note.
      setText('');
      notifySuccess('Not eklendi.');
    },
    onError: notifyError,
  });
  // Looking the string up in the known kinds gives the mutation a typed value. 'gorusme' is sent
  // as itself if it is in the list; a string that isn't becomes 'not'.
  const kind = PROCESS_NOTE_KINDS.find((known) => known === chosen) ?? 'not';
  // A text of spaces alone keeps the button disabled, but trimming serves only that test: the text
  // is sent with its outer spaces.
  return (
    <div className="grid gap-3 border-t pt-4">
      <TextAreaField label="Yeni not" value={text} onChange={setText} maxLength={2000} />
      <div className="flex items-end justify-between gap-3">
        <SelectField
          label="Not türü"
          className="w-40"
          value={kind}
          onChange={setChosen}
          options={labelOptions(PROCESS_NOTE_KIND_LABELS)}
        />
        <ActionButton
          permission="create"
          module="banka"
          disabled={isPending || !text.trim()}
          onClick={() => mutate({ processId, kind, text })}
        >
          Notu ekle
        </ActionButton>
      </div>
    </div>
  );
}

export function ProcessDetail({ process, onClose }: { process: BankProcess; onClose(): void }) {
  const { name } = useBankNames();
  // Loads apart from the process, so the facts can be read while the notes are on their way or
  // have failed.
  const notes = useApiQuery('bankProcesses.notes', { processId: process.id });
  // An empty list still counts as data, so the timeline appears with its empty text; before the
  // first answer it is left out. Notes of kind 'teklif' get the warning tone to stand out from the
  // rest.
  return (
    <SideSheet open onOpenChange={onClose} title={process.subject} description={name(process.bankId)}>
      <div className="grid gap-4">
        <Facts
          items={{
            Aşama: process.stage,
            Sorumlu: process.ownerName,
            'Talep edilen limit': formatMoneyMinor(
              process.requestedLimitMinor,
              process.currency ?? undefined,
            ),
            'Sonraki iş': process.nextAction,
            'Sonraki iş tarihi': formatDate(process.nextActionDate),
            Sonuç: labelOf(PROCESS_OUTCOME_LABELS, process.outcome),
            'Sonuç tarihi': formatDate(process.outcomeDate),
            'Sonuç gerekçesi': process.outcomeReason,
            Durum: CLOSABLE_STATUS_LABELS[process.status],
            Not: process.note,
          }}
        />
        {process.status !== 'arsiv' && <NoteEntry processId={process.id} />}
        <QueryErrorNotice error={notes.error} what="Süreç notları" onRetry={notes.refetch} />
        {notes.data && (
          <Timeline
            emptyText="Bu süreçte henüz not yok."
            items={notes.data.map(({ id, at, kind, text, byName }) => ({
              id,
              at,
              user: byName,
              event: `${PROCESS_NOTE_KIND_LABELS[kind]}: ${text}`,
              tone: kind === 'teklif' ? 'warning' : 'normal',
            }))}
          />
        )}
      </div>
    </SideSheet>
  );
}
