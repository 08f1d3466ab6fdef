/*
 * Lets the user check and correct how a picked invoice list is read, then saves it. The layout
 * from `useListLayout` feeds both the preview query and the save, so what is saved is read the
 * same way as what was previewed. A correction changes that input and thereby asks for a new
 * preview. `blocked` turns the state of mapping, preview, doubts and kind into the one reason that
 * holds back the save button.
 */
import { useState } from 'react';
import { SelectField, TextAreaField } from '#kit/fields/controlled-fields.tsx';
import { ColumnField, HeaderRowField, SheetField } from '#kit/fields/sheet-fields.tsx';
import { FormDrawer } from '#kit/form/form-drawer.tsx';
import { useOwnClose } from '#kit/form/in-sight.ts';
import { NoteList } from '#kit/form/note-list.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { DOUBTED, ListDoubts } from '#kit/steps/list-doubts.tsx';
import { MUTABAKAT_SUTUN_ADLARI, MUTABAKAT_SUTUNLARI } from '#shared/beyanname/mutabakat/columns.ts';
import {
  MUTABAKAT_DOSYA_TURLERI,
  MUTABAKAT_DOSYA_TURU_ADLARI,
  type MutabakatDosyaTuru,
} from '#shared/beyanname/mutabakat/invoice-list.ts';
import { validateMutabakatMapping } from '#shared/beyanname/mutabakat/layout.ts';
import { MUTABAKAT_NOT_UZUNLUGU, type MutabakatSecimi } from '#shared/contracts/beyanname/mutabakat.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { fieldIssuesOf } from '#shared/errors/field-issues.ts';
import { formatDate } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { ListRows, ListSummary, SampleRows } from './list-preview.tsx';
import { useListLayout } from './use-list-layout.ts';

const KINDS = MUTABAKAT_DOSYA_TURLERI.map((value) => ({ value, label: MUTABAKAT_DOSYA_TURU_ADLARI[value] }));

interface Props {
  companyId: string;
  secim: MutabakatSecimi;
  /**
   * Called when the drawer is dismissed and, through `close`, after a successful save.
   */
  onClose(): void;
}

/** Shows how a picked invoice list is read, lets the user correct it and saves the list. */
export function YuklemeCekmecesi({ companyId, secim, onClose }: Props) {
  const { token, fileName, sheets, suggestion, duplicateOf } = secim;
  // `head` and `layout` must be used as a pair, since the heading row and the column numbers point
  // into these rows and not into `secim.sampleRows` once another sheet is chosen.
  const { layout, head, changed, chooseSheet, chooseHeaderRow, mapColumn } = useListLayout(companyId, secim);
  // Nothing is proposed: purchases that were saved as sales would be compared with the wrong accounts.
  const [kind, setKind] = useState<MutabakatDosyaTuru>();
  /** What the user trusts more than the list's own sums: another layout asks again. */
  const [trusted, setTrusted] = useState<OperationOutput<'mutabakat.onizle'>>();
  // Kept as typed: the save trims it and sends null for a blank one.
  const [note, setNote] = useState('');
  // The token stands for the picked file, so its content is not sent again with each preview or
  // save.
  const input = { companyId, token, ...layout };
  const mappingErrors = validateMutabakatMapping(layout.mapping);
  // An incomplete mapping is not sent at all; its errors are shown in place of the preview until
  // it is complete.
  const preview = useApiQuery('mutabakat.onizle', input, { enabled: !mappingErrors.length });
  const close = useOwnClose(onClose);
  const save = useApiMutation('mutabakat.dosyaKaydet', {
    onSuccess() {
      notifySuccess('e-Fatura listesi kaydedildi. Eşleştirme için listeyi ve muavini seçin.');
      close();
    },
    onError: notifyError,
  });
  // Messages that belong to fields of a refused save are joined into one notice at the top of the
  // form. Without any, the string is empty and the notice is left out.
  const refusal = fieldIssuesOf(save.error)
    .map(({ message }) => message)
    .join(' ');

  // The first reason that applies wins, so the order runs from cause to effect: without a full
  // mapping there is no preview, and without a preview there are no invoices or doubts to judge. A
  // list with a good mapping, one invoice, no doubts and no kind gets as far as “Listenin türünü
  // seçin.” Null means that saving is allowed.
  const blocked = (): string | null => {
    if (mappingErrors.length) return 'Sütun eşlemesini tamamlayın.';
    if (preview.error) return 'Liste okunamadı.';
    if (!preview.data) return 'Liste okunuyor…';
    if (!preview.data.rowCount) return 'Okunabilen fatura yok; başlık satırını ve eşlemeyi kontrol edin.';
    // Trust is tied to this very preview object and not to a flag. When a correction brings
    // another result, the comparison fails and the doubts have to be accepted again. The save
    // sends `acceptDoubts` by the same comparison.
    if (preview.data.doubts.length && trusted !== preview.data) return DOUBTED;
    return kind ? null : 'Listenin türünü seçin.';
  };

  // The form counts as dirty after a change of layout, a chosen kind or a typed note. The check of
  // `kind` in the submit handler repeats what `blocked` ensures, and it narrows the type for the
  // call.
  return (
    <FormDrawer
      open
      onOpenChange={onClose}
      title="e-Fatura listesini kaydet"
      description={<span className="wrap-anywhere">{fileName}</span>}
      width={640}
      dirty={changed || kind !== undefined || note !== ''}
      submitLabel="Listeyi kaydet"
      submitting={save.isPending}
      submitDisabledReason={blocked()}
      onSubmit={() =>
        kind &&
        save.mutate({
          ...input,
          kind,
          note: note.trim() || null,
          acceptDoubts: preview.data !== undefined && trusted === preview.data,
        })
      }
    >
      {refusal && <Notice tone="danger">{refusal}</Notice>}
      {duplicateOf && (
        <Notice tone="warning">
          Bu dosya {formatDate(duplicateOf.createdAt)} tarihinde {duplicateOf.fileName} adıyla kaydedilmiş.
          Yeniden kaydetmek için önce o listeyi arşive alın.
        </Notice>
      )}
      <SelectField
        label="Liste türü"
        required
        value={kind ?? ''}
        options={KINDS}
        onChange={(chosen) => setKind(MUTABAKAT_DOSYA_TURLERI.find((known) => known === chosen))}
      />
      <div className="grid gap-3" aria-live="polite">
        {mappingErrors.length ? (
          <NoteList notes={mappingErrors} tone="warning" />
        ) : preview.error ? (
          <QueryErrorNotice error={preview.error} what="Önizleme" onRetry={() => void preview.refetch()} />
        ) : preview.data ? (
          <>
            <ListSummary preview={preview.data} />
            <ListDoubts
              doubts={preview.data.doubts}
              trusted={trusted === preview.data}
              onTrust={(trusts) => setTrusted(trusts ? preview.data : undefined)}
            />
          </>
        ) : (
          <Skeleton className="h-21" />
        )}
      </div>
      <section aria-label="Sütun eşlemesi" className="grid gap-3 border-t pt-4">
        <h3 className="font-semibold">Sütun eşlemesi</h3>
        <div className="grid grid-cols-2 gap-3">
          <SheetField sheets={sheets} value={layout.sheetIndex} onChange={chooseSheet} />
          <HeaderRowField head={head} value={layout.headerRow} onChange={chooseHeaderRow} />
        </div>
        <Ayrinti baslik="Dosyanın ilk satırları" acik={!suggestion} className="min-w-0">
          <SampleRows head={head} headerRow={layout.headerRow} />
        </Ayrinti>
        <div className="grid grid-cols-2 gap-3">
          {MUTABAKAT_SUTUNLARI.map((key) => (
            <ColumnField
              key={key}
              label={MUTABAKAT_SUTUN_ADLARI[key]}
              head={head}
              headerRow={layout.headerRow}
              value={layout.mapping[key]}
              onChange={(column) => mapColumn(key, column)}
            />
          ))}
        </div>
      </section>
      {preview.data && <ListRows preview={preview.data} />}
      <TextAreaField
        label="Not"
        rows={2}
        maxLength={MUTABAKAT_NOT_UZUNLUGU}
        value={note}
        onChange={setNote}
      />
    </FormDrawer>
  );
}
