/*
 * Draws one change of the law as a card in which the reader ticks the items concerned and records
 * what comes of them. ImpactGroup holds the ticks and passes Review two lists: the ticked items,
 * and every impact of the group. Review sends a status or note for the ticked items only, while
 * the calendar entry is asked for the whole group. Status, note and date live in Review and go out
 * through two mutations, each naming impacts by id and version. The card itself changes no impact;
 * new states reach it through its props.
 */
import { CalendarPlusIcon } from 'lucide-react';
import { useId, useState } from 'react';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { labelOptions } from '#kit/form/label-options.ts';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Checkbox } from '#kit/primitives/choice.tsx';
import { Input } from '#kit/primitives/input.tsx';
import type { EtkiDto } from '#shared/contracts/mevzuat/esleme.ts';
import type { StepTaskState } from '#shared/contracts/takvim/gorev.ts';
import { ETKI_DURUM_ADLARI, ETKI_DURUMLARI } from '#shared/mevzuat/esleme/adlar.ts';
import { belgeYeri } from '#shared/mevzuat/esleme/metinler.ts';
import { MEVZUAT_ESLEME_ROUTE } from '#shared/mevzuat/yerler.ts';
import { formatDate } from '#shared/text/dates.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { GoreveDonusturDugmesi } from '../../nakit/gorev/goreve-donustur-dugmesi.tsx';
import { baglantiOf } from '../kit/baglanti.ts';
import type { EtkiGrubu, EtkilenenOge } from './gruplar.ts';
import { ETKI_TONES } from './tones.ts';

/**
 * Longer lists are cut to this many rows until unfolded: of 9 items 6 show, and the button offers
 * the other 3. Folded rows keep their ticks and are sent along with the visible ones.
 */
const SHOWN = 6;

/**
 * The version goes out beside the id, so a request tells which state of the impact the reader had
 * on screen.
 */
const secimOf = (impacts: readonly EtkiDto[]) => impacts.map(({ id: etkiId, surum }) => ({ etkiId, surum }));

/**
 * Shared by both mutations of Review. The success text comes from the answer itself; the single
 * calls add only the clearing of their own field.
 */
const told = { onError: notifyError, onSuccess: ({ ileti }: { ileti: string }) => notifySuccess(ileti) };

/**
 * The parent remounts the card by key when versions change, and the initial ticks rely on that.
 */
interface Props {
  grup: EtkiGrubu;
  companyId: string | null | undefined;
  /**
   * Undefined when the parent's lookup holds nothing under the group's task key.
   */
  gorev: StepTaskState | undefined;
}

/** One change of the law with everything that it may concern. */
export function ImpactGroup({ grup: { etkiler, ogeler, ilk, baskin }, companyId, gorev }: Props) {
  const [unfolded, setUnfolded] = useState(false);
  // An item starts ticked if at least one of its impacts is open. With one open and one closed
  // impact it is ticked, and both are then sent. The function runs on mount only, so later props
  // do not move the ticks while the card keeps its key.
  const [chosen, setChosen] = useState<ReadonlySet<string>>(
    () => new Set(ogeler.filter((oge) => oge.etkiler.some(({ acik }) => acik)).map(({ anahtar }) => anahtar)),
  );
  // At the level 'belge' only the document is known. The heading then gets null in place of an
  // article label, and a paragraph below asks the reader to look the article up.
  const unknownArticle = ilk.eslesmeDuzeyi === 'belge';
  const yer = belgeYeri(ilk.belgeTur, ilk.belgeNo, unknownArticle ? null : ilk.maddeEtiketi);
  const shown = unfolded ? ogeler : ogeler.slice(0, SHOWN);
  const hidden = ogeler.length - shown.length;
  // Empty entries are filtered out before joining, so a missing name or date leaves no stray
  // separator. The effective date is tested first because it may be absent.
  const facts = [
    ilk.belgeAdi,
    ilk.islemAdi,
    ilk.yururlukTarihi && `Yürürlük: ${formatDate(ilk.yururlukTarihi)}`,
    `Tespit: ${formatDate(ilk.tespitZamani)}`,
  ];
  // The header badge shows the leading state of the group, so a row has a badge only where its
  // first impact differs: under 'yeni' a row in 'ilgisiz' shows one, a row in 'yeni' does not. The
  // summary is printed only for a lone impact; otherwise each row carries its own as a tooltip.
  return (
    <article
      aria-label={yer}
      data-testid="mevzuat-etki-grubu"
      className="grid gap-3 rounded-lg border bg-surface p-4 shadow-raised"
    >
      <header className="flex flex-wrap items-start justify-between gap-x-4 gap-y-2">
        <div className="min-w-0">
          <h3 className="font-semibold">{yer}</h3>
          <p className="text-muted text-sm">{facts.filter(Boolean).join(' · ')}</p>
        </div>
        <div className="ml-auto flex flex-wrap items-center gap-2">
          <StatusBadge label={baskin.durumAdi} tone={ETKI_TONES[baskin.durum]} />
          <GoreveDonusturDugmesi
            kaynak="mevzuat-etki"
            companyId={companyId}
            adim={{ anahtar: ilk.gorevAnahtari, baslik: ilk.gorevBasligi, vade: ilk.vadeTarihi }}
            kaynakBaglantisi={MEVZUAT_ESLEME_ROUTE}
            durum={gorev}
          />
        </div>
      </header>
      {unknownArticle ? (
        <p className="text-sm">
          Değişikliğin maddesi belirlenemedi. Resmî metinden hangi maddenin değiştiğine bakın; aşağıda bu
          belgeye dayanan bütün öğeler var.
        </p>
      ) : (
        etkiler.length === 1 && <p className="text-sm">{ilk.ozet}</p>
      )}
      <ul className="grid gap-1.5">
        {shown.map(({ anahtar, ilk: impact }) => (
          <li
            key={anahtar}
            className="flex flex-wrap items-center gap-x-3 gap-y-1 text-sm"
            title={impact.ozet}
          >
            <Checkbox
              aria-label={`${impact.hedefAd} seç`}
              checked={chosen.has(anahtar)}
              onCheckedChange={(on) => {
                // A copy is needed: React compares state by identity and would not draw again for
                // the same Set changed in place.
                const next = new Set(chosen);
                if (on) next.add(anahtar);
                else next.delete(anahtar);
                setChosen(next);
              }}
            />
            <ArrowLink link={baglantiOf(impact.dogrulaRotasi)}>{impact.hedefAd}</ArrowLink>
            <span className="text-muted text-xs">{impact.hedefTurAdi}</span>
            {impact.durum !== baskin.durum && (
              <StatusBadge label={impact.durumAdi} tone={ETKI_TONES[impact.durum]} />
            )}
            {impact.kullaniciNotu && <span className="text-muted">“{impact.kullaniciNotu}”</span>}
          </li>
        ))}
      </ul>
      {hidden > 0 && (
        <Button variant="ghost" size="sm" className="justify-self-start" onClick={() => setUnfolded(true)}>
          {hidden} öğe daha göster
        </Button>
      )}
      <Review secilen={ogeler.filter(({ anahtar }) => chosen.has(anahtar))} hepsi={etkiler} />
    </article>
  );
}

/** What the reader makes of the chosen impacts, and a reminder of the day from which the change holds. */
function Review({ secilen, hepsi }: { secilen: readonly EtkilenenOge[]; hepsi: readonly EtkiDto[] }) {
  // Several cards stand on one page, so the select needs an id that differs from card to card.
  const id = useId();
  // An item may hold several impacts. Two ticked items with three impacts each make the button say
  // 2, while six impacts are sent.
  const etkiler = secilen.flatMap((oge) => oge.etkiler);
  // The empty string means that the status stays as it is.
  const [durum, setDurum] = useState('');
  // The key holds the id of the group's first impact, which keeps the notes of different cards
  // apart.
  const [not, setNot] = useKeptEntries(`mevzuat.etki.${hepsi[0]?.id}`, '', {
    shared: true,
    toSave: 'etki notu',
  });
  const [tarih, setTarih] = useState('');
  const update = useApiMutation('mevzuat.etkiGuncelle', told);
  const remind = useApiMutation('mevzuat.etkiTakvimeEkle', told);
  const [ilk] = hepsi;
  // The first impact speaks for the group here. Once it has a due date, the date field serves to
  // move the entry.
  const added = ilk?.vadeTarihi;
  const noted = etkiler.some(({ kullaniciNotu }) => kullaniciNotu);
  // Narrows the select's plain string to a known status. The empty choice finds none and gives
  // undefined, which the form leaves out of the request.
  const state = ETKI_DURUMLARI.find((one) => one === durum);
  const nothingChosen = etkiler.length ? null : 'Önce en az bir öğe seçin.';
  // The calendar button has three cases. With an effective date and no entry yet, no field shows
  // and the click sends no date. With neither, the field shows and the button waits for a day.
  // With an entry already made, it waits for a corrected day.
  return (
    <div className="flex flex-wrap items-center gap-2 border-t pt-3">
      <form
        className="flex min-w-80 flex-1 flex-wrap items-center gap-2"
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and reload the page.
          event.preventDefault();
          // Only what was filled in is sent. A blank note is left out rather than sent as an empty
          // string, since the empty string is what the delete button sends to remove a note. The
          // field is cleared on success only, so a failed request keeps the text.
          update.mutate(
            {
              etkiler: secimOf(etkiler),
              ...(state && { durum: state }),
              ...(not.trim() && { kullaniciNotu: not }),
            },
            { onSuccess: () => setNot('') },
          );
        }}
      >
        <div className="w-48">
          <OptionSelect
            id={`${id}-durum`}
            label="Yeni durum"
            size="sm"
            value={durum}
            onChange={setDurum}
            emptyLabel="Durum aynı kalsın"
            options={labelOptions(ETKI_DURUM_ADLARI)}
          />
        </div>
        <Input
          aria-label="Notunuz"
          placeholder="Notunuz"
          className="h-8 min-w-36 flex-1 text-sm"
          maxLength={4000}
          value={not}
          onChange={(event) => setNot(event.target.value)}
        />
        <ActionButton
          type="submit"
          variant="outline"
          size="sm"
          permission="edit"
          module="uyum"
          disabledReason={nothingChosen}
          disabled={update.isPending || !(state || not.trim())}
        >
          {secilen.length} öğeye uygula
        </ActionButton>
        {noted && (
          <ActionButton
            variant="ghost"
            size="sm"
            permission="edit"
            module="uyum"
            disabled={update.isPending}
            onClick={() => update.mutate({ etkiler: secimOf(etkiler), kullaniciNotu: '' })}
          >
            Notu sil
          </ActionButton>
        )}
      </form>
      <div className="flex items-center gap-2">
        {added && <span className="text-muted text-sm">Vade Takvimi’nde: {formatDate(added)}</span>}
        {(added || !ilk?.yururlukTarihi) && (
          <Input
            type="date"
            aria-label="Yürürlük tarihi"
            title={
              added
                ? 'Takvimdeki gün yanlışsa doğrusunu girin; kayıt o güne taşınır.'
                : 'Kartta yürürlük tarihi yok; resmî metinden okuyup girin.'
            }
            className="h-8 w-36 text-sm"
            value={tarih}
            onChange={(event) => setTarih(event.target.value)}
          />
        )}
        <ActionButton
          variant="outline"
          size="sm"
          permission="edit"
          module="uyum"
          disabledReason={tarih || (ilk?.yururlukTarihi && !added) ? null : 'Önce yürürlük tarihini girin.'}
          disabled={remind.isPending}
          onClick={() =>
            remind.mutate(
              { etkiler: secimOf(hepsi), ...(tarih && { tarih }) },
              { onSuccess: () => setTarih('') },
            )
          }
        >
          <CalendarPlusIcon />
          Takvime ekle
        </ActionButton>
      </div>
    </div>
  );
}
