/*
 * Brings the texts of the old panel into the store in two steps. The first call looks at the
 * folder and returns a preview with an identifier; the table then lists the files and their
 * states. The second call sends that identifier back and does the import. Two pieces of state hold
 * the card together: the open preview and the message of the last import, and each successful
 * reply resets them so that both don't show at once.
 */
import { FolderInputIcon } from 'lucide-react';
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Button } from '#kit/primitives/button.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { EskiPanelOnizleme, EskiPanelSatirDto } from '#shared/contracts/mevzuat/eski-panel.ts';
import { ESKI_PANEL_DURUM_ADLARI, type EskiPanelDurumu } from '#shared/mevzuat/eski-panel/siniflama.ts';
import { useApiMutation } from '../../app/api/hooks.ts';

/**
 * Keyed by the state type, so each state of a file needs a tone; “hatali” is the one shown as
 * danger, while “yasak” is a warning.
 */
const TONES: Readonly<Record<EskiPanelDurumu, Tone>> = {
  hazir: 'success',
  hatali: 'danger',
  mukerrer: 'neutral',
  atlandi: 'neutral',
  yasak: 'warning',
  desteklenmiyor: 'neutral',
};

/**
 * Reason and correction become one text with a space between them. If one is missing there is no
 * loose space, and if both are, the text is empty.
 */
const aciklamaOf = ({ neden, duzeltme }: EskiPanelSatirDto): string =>
  [neden, duzeltme].filter(Boolean).join(' ');

const column = columnsOf<EskiPanelSatirDto>();
/**
 * The document column shows name and number together if both exist, otherwise the name alone,
 * which may be missing as well.
 */
const COLUMNS = [
  column.text('Dosya', ({ yol }) => yol, { alwaysShown: true, maxWidth: '14rem' }),
  column.status(ESKI_PANEL_DURUM_ADLARI, ({ durum }) => durum, 'Durum', TONES),
  column.text('Belge', ({ ad, numara }) => (ad && numara ? `${ad} (${numara})` : ad), { maxWidth: '14rem' }),
  column.count('Madde', ({ maddeSayisi }) => maddeSayisi),
  {
    ...column.text('Açıklama', aciklamaOf),
    // Stands after the spread so that it replaces the cell of the text column, while the column
    // still takes its value from aciklamaOf. The minimum width and the wrapping keep long reasons
    // readable.
    cell: (row: EskiPanelSatirDto) => <span className="block min-w-60 text-xs">{aciklamaOf(row)}</span>,
    meta: { wrap: true },
  },
];

/** First shows what a folder of the former legislation panel holds, then stores it. */
export function OldPanelImport() {
  const [preview, setPreview] = useState<EskiPanelOnizleme | null>(null);
  const [result, setResult] = useState<string | null>(null);
  const look = useApiMutation('mevzuat.eskiPanelOnizle', {
    onError: notifyError,
    onSuccess(found) {
      // A reply without an identifier can't be applied, so it closes the preview, including an
      // older one. The message of an earlier import goes too, as it would not belong to the new
      // look.
      setPreview(found.onizlemeKimligi ? found : null);
      setResult(null);
    },
  });
  const apply = useApiMutation('mevzuat.eskiPanelUygula', {
    onError: notifyError,
    onSuccess({ ileti }) {
      setResult(ileti);
      // The preview is used up by the import; closing it removes the button that would send the
      // same identifier again.
      setPreview(null);
      notifySuccess(ileti);
    },
  });
  // Optional for the type system even though a stored preview has one, hence the test before the
  // import is called.
  const id = preview?.onizlemeKimligi;
  // Looking is blocked while either call runs, and giving up while an import runs, so the preview
  // can't be replaced or closed under a running import. With 0 ready files the import button is
  // blocked with a reason; with 4 it reads “4 belgeyi depoya aktar”.
  return (
    <Card
      title="Eski mevzuat paneli"
      description="Eski panelin klasöründeki kanun metinlerini, eski sürümlerini ve raporlarını depoya alır; klasörde hiçbir şey değişmez."
      actions={
        <ActionButton
          variant="outline"
          size="sm"
          permission="import"
          module="uyum"
          disabled={look.isPending || apply.isPending}
          onClick={() => look.mutate({})}
        >
          <FolderInputIcon />
          {look.isPending ? 'Dosyalar inceleniyor…' : 'Eski panelden içe aktar'}
        </ActionButton>
      }
    >
      {result && <Notice>{result}</Notice>}
      {preview && (
        <>
          <p className="text-sm">{preview.ileti}</p>
          {preview.dosyalar.length > 0 && (
            <DataTable
              data={preview.dosyalar}
              columns={COLUMNS}
              getRowId={({ yol }) => yol}
              caption="Klasördeki dosyalar"
              maxHeight={320}
              exportTitle="Eski panel dosyaları"
            />
          )}
          <div className="flex gap-2">
            <ActionButton
              permission="import"
              module="uyum"
              disabledReason={preview.ozet.hazir ? null : 'Klasörde aktarılacak yeni belge yok.'}
              disabled={apply.isPending}
              onClick={() => id && apply.mutate({ onizlemeKimligi: id })}
            >
              {apply.isPending ? 'Aktarılıyor…' : `${preview.ozet.hazir} belgeyi depoya aktar`}
            </ActionButton>
            <Button variant="ghost" disabled={apply.isPending} onClick={() => setPreview(null)}>
              Vazgeç
            </Button>
          </div>
        </>
      )}
    </Card>
  );
}
