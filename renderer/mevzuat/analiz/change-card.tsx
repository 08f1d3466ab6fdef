/*
 * Draws one change card: what it targets, its wording, the state of the earlier text, notes, an
 * optional explanation and the review form. The kind of card steers the layout: an 'elle' card
 * shows its source text as the main content, while a 'degisiklik' card shows the change and folds
 * the source text away below. ChangeCard lays out the frame, Degisiklik chooses between a marked
 * comparison and separate texts, and long texts go into scrolling panels.
 */
import { StarIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { eachText } from '#kit/messages/each-text.ts';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { KartDto } from '#shared/contracts/mevzuat/kart.ts';
import { formatDate } from '#shared/text/dates.ts';
import { CardReview } from './card-review.tsx';
import { KartFarki } from './kart-farki.tsx';
import { INCELEME_TONES, ONCEKI_TONES } from './tones.ts';

/** A text that may be long, in a box of its own. */
export function Panel({ title, testId, children }: { title: string; testId?: string; children: ReactNode }) {
  // The height is capped and the rest scrolls, so one long article can't push the other cards
  // away. `relative` makes the box the offset parent of its content: a child's `offsetTop` then
  // counts from the top of the box, which is the measure FarkMetni uses to scroll to the first
  // change.
  return (
    <section aria-label={title} className="grid min-w-0 gap-1">
      <h4 className="font-medium text-muted text-xs uppercase tracking-wide">{title}</h4>
      <div
        data-testid={testId}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
        tabIndex={0}
        className="relative max-h-56 overflow-y-auto rounded-md border bg-sunken px-3 py-2"
      >
        {children}
      </div>
    </section>
  );
}

const Text = ({ children }: { children: ReactNode }) => (
  <p className="whitespace-pre-line text-sm">{children}</p>
);

/**
 * Builds the heading from whatever is known. Number 5520, name Kurumlar Vergisi Kanunu and
 * position madde 32 give "5520 sayılı Kurumlar Vergisi Kanunu · madde 32". Without a name the kind
 * of document stands in, and with neither target nor position a fixed text does, so the heading is
 * never empty.
 */
const hedefOf = ({ hedef, konumEtiketi }: KartDto): string => {
  const name =
    hedef && [hedef.no && `${hedef.no} sayılı`, hedef.ad ?? hedef.turAdi].filter(Boolean).join(' ');
  return [name, konumEtiketi].filter(Boolean).join(' · ') || 'Hedefi belirlenemedi';
};

/** The wording that the change itself brings. */
function Degisiklik({ card }: { card: KartDto }) {
  const { fark, yeniHali, yeniEtiketi, onceki, yeniMetin, eskiIbare, yeniIbare } = card;
  // Checked first: a card to be examined by hand shows the provision as it stands in the source,
  // whatever its other fields hold.
  if (card.tur === 'elle')
    return (
      <Panel title="Hüküm">
        <Text>{card.kaynakMetin}</Text>
      </Panel>
    );
  // A comparison already holds the old and the new wording, so it takes the place of the separate
  // panels below.
  if (fark.length)
    return (
      <Panel title={yeniEtiketi} testId="mevzuat-kart-fark">
        <KartFarki fark={fark} />
      </Panel>
    );
  // Quotes the phrases that exist and joins them: “%25” → “%30” for a replacement, or a single
  // quoted phrase without an arrow if only one is given.
  const phrase = [eskiIbare && `“${eskiIbare}”`, yeniIbare && `“${yeniIbare}”`].filter(Boolean).join(' → ');
  // The full new text goes before the phrases. With no phrases the joined string is empty and
  // becomes null, so no empty panel is drawn.
  const added = yeniMetin ?? (phrase || null);
  // Reached only when `fark` is empty. The resulting text is left out if it equals the new text,
  // which the first panel already shows. If there is neither a stored text nor a result, KartFarki
  // is given the empty comparison.
  return (
    <div className="grid gap-3 lg:grid-cols-2">
      {added && (
        <Panel title="Değişiklik">
          <Text>{added}</Text>
        </Panel>
      )}
      {onceki && (
        <Panel title="Maddenin depodaki metni">
          <Text>{onceki}</Text>
        </Panel>
      )}
      {yeniHali && yeniHali !== yeniMetin && (
        <Panel title={yeniEtiketi}>
          <Text>{yeniHali}</Text>
        </Panel>
      )}
      {!onceki && !yeniHali && <KartFarki fark={fark} />}
    </div>
  );
}

interface Props {
  card: KartDto;
  /** What the card concerns of all that is followed. */
  izleme: readonly string[];
  aciklamaAcik: boolean;
}

export function ChangeCard({ card, izleme, aciklamaAcik }: Props) {
  const { yururlukTarihi, yururlukNotu, oncekiNotlar, notlar } = card;
  // The reason for manual review comes first, then the notes on the earlier text, then the card's
  // own. Only null is removed, so a card without such a reason starts with the other notes.
  const notes = [card.elleNedeni, ...oncekiNotlar, ...notlar].filter((note) => note !== null);
  // CardReview is keyed by the card's version, so a new version mounts the form afresh instead of
  // carrying over its local state. Its kept note is stored under the card's id, not the version.
  return (
    <article
      data-testid="mevzuat-kart"
      aria-label={`${card.sira}. kart`}
      className="grid gap-3 rounded-lg border bg-surface p-4 shadow-raised"
    >
      <header className="flex flex-wrap items-start justify-between gap-x-4 gap-y-2">
        <div className="min-w-0">
          <h3 className="font-semibold">{hedefOf(card)}</h3>
          <p className="text-muted text-sm">
            {card.sira}. kart · {card.atif}
            {yururlukTarihi && ` · Yürürlük: ${formatDate(yururlukTarihi)}`}
          </p>
        </div>
        <div className="ml-auto flex flex-wrap gap-1.5">
          {izleme.length > 0 && (
            <span
              title={`İzlediğiniz: ${izleme.join(', ')}`}
              className="inline-flex h-6 items-center gap-1 font-medium text-accent text-xs"
            >
              <StarIcon aria-hidden className="size-3.5 fill-current" />
              İzleniyor
            </span>
          )}
          <StatusBadge
            label={card.islemAdi ?? 'Elle incelenecek'}
            tone={card.tur === 'elle' ? 'warning' : 'neutral'}
            hideSymbol
          />
          <StatusBadge label={card.incelemeDurumAdi} tone={INCELEME_TONES[card.incelemeDurumu]} />
        </div>
      </header>
      <Degisiklik card={card} />
      {card.tur === 'degisiklik' && (
        <p className="flex flex-wrap items-center gap-2 text-muted text-sm">
          <StatusBadge label="Önceki metin" tone={ONCEKI_TONES[card.oncekiDurum]} />
          {card.oncekiIletisi}
          {card.oncekiSurumNo !== null && ` (sürüm ${card.oncekiSurumNo})`}
        </p>
      )}
      {notes.length > 0 && (
        <ul className="grid list-disc gap-1 pl-5 text-sm marker:text-muted">
          {notes.map(eachText((note, key) => <li key={key}>{note}</li>))}
        </ul>
      )}
      {card.aciklama && (
        <Panel title="Açıklama (yapay zekâ)">
          <Text>{card.aciklama}</Text>
        </Panel>
      )}
      {card.tur === 'degisiklik' && (
        <Ayrinti baslik="Kaynak hüküm">
          <Text>{card.kaynakMetin}</Text>
          {yururlukNotu && <p className="mt-2 text-muted text-sm">Yürürlük: {yururlukNotu}</p>}
        </Ayrinti>
      )}
      <CardReview key={card.surum} card={card} aciklamaAcik={aciklamaAcik} />
    </article>
  );
}
