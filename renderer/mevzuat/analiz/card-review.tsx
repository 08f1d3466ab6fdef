/*
 * Lets the reader set a card's review state and keep a note on it, and ask for an explanation
 * where that is switched on. State and note are saved by the same mutation but in separate
 * requests, each naming only the field it changes. Every request carries the card's version. The
 * typed note is held in kept entries under the card's id, which also tell when the saved note has
 * been overtaken by a newer one.
 */
import { useId } from 'react';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { labelOptions } from '#kit/form/label-options.ts';
import { NewerVersion } from '#kit/form/newer-version.tsx';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { KartDto } from '#shared/contracts/mevzuat/kart.ts';
import { MEVZUAT_KART_DURUM_ADLARI, MEVZUAT_KART_DURUMLARI } from '#shared/mevzuat/kart/adlar.ts';
import { useApiMutation } from '../../app/api/hooks.ts';

interface Props {
  card: KartDto;
  aciklamaAcik: boolean;
}

/** What the reader makes of a card: its state and a note. */
export function CardReview({ card, aciklamaAcik }: Props) {
  const { id: kartId, surum, incelemeDurumu } = card;
  const noteId = useId();
  const { can, canModule } = usePermission();
  const savedNote = card.kullaniciNotu ?? '';
  const [note, setNote, { begin, overtaken }] = useKeptEntries(`mevzuat.kart.${kartId}`, savedNote, {
    shared: true,
    version: surum,
    toSave: 'kart notu',
  });
  const review = useApiMutation('mevzuat.kartIncele', { onError: notifyError });
  const explain = useApiMutation('mevzuat.kartAciklamaUret', {
    onError: notifyError,
    onSuccess: ({ durum, ileti }) => (durum === 'uretildi' ? notifySuccess(ileti) : notifyInfo(ileti)),
  });
  const mayEdit = can('edit') && canModule('uyum');
  // The saved note is compared with the trimmed entry, so adding only spaces around it leaves the
  // save button disabled.
  const changed = note.trim() !== savedNote;
  return (
    <form
      className="flex flex-wrap items-center gap-2 border-t pt-3"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page.
        event.preventDefault();
        // Sends the note without a state, so the review state is left out of the change. After
        // success the entry begins again from the note just sent.
        review.mutate({ kartId, surum, kullaniciNotu: note }, { onSuccess: () => begin(note) });
      }}
    >
      {/* Another state of the card leaves the note as it was. */}
      {overtaken && overtaken.start !== savedNote && (
        <NewerVersion differences={[savedNote || 'Not boş']} onTake={() => begin(savedNote)} />
      )}
      <div className="w-40">
        <OptionSelect
          id={`${noteId}-durum`}
          label="İnceleme durumu"
          size="sm"
          value={incelemeDurumu}
          disabled={!mayEdit || review.isPending}
          options={labelOptions(MEVZUAT_KART_DURUM_ADLARI)}
          onChange={(value) => {
            // The select hands back a plain value; looking it up in the known states narrows its
            // type and drops anything unknown.
            const chosen = MEVZUAT_KART_DURUMLARI.find((state) => state === value);
            // Choosing the current state again sends nothing. The note is left out, so text still
            // being typed is not saved along with a state.
            if (chosen && chosen !== incelemeDurumu) review.mutate({ kartId, surum, incelemeDurumu: chosen });
          }}
        />
      </div>
      <Input
        id={noteId}
        aria-label="Notunuz"
        placeholder="Notunuz"
        className="h-8 min-w-48 flex-1 text-sm"
        maxLength={4000}
        disabled={!mayEdit}
        value={note}
        onChange={(event) => setNote(event.target.value)}
      />
      <ActionButton
        type="submit"
        variant="outline"
        size="sm"
        permission="edit"
        module="uyum"
        disabled={!changed || review.isPending}
      >
        Notu kaydet
      </ActionButton>
      {aciklamaAcik && (
        <ActionButton
          variant="ghost"
          size="sm"
          permission="edit"
          module="uyum"
          disabled={explain.isPending}
          onClick={() => explain.mutate({ kartId, surum })}
        >
          {explain.isPending ? 'Açıklanıyor…' : 'Açıklama iste'}
        </ActionButton>
      )}
    </form>
  );
}
