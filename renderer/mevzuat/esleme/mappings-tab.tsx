/*
 * Shows the mappings between articles and the program's values as a searchable table, with the
 * decisions that each row allows. Filters come from the URL and are applied here, in the browser,
 * before the list is cut to its limit. A decision runs from the row menu through kararVer to the
 * mutation, and its message is chosen by the decision taken. The toolbar also holds the form for a
 * new mapping and, while there are suggestions, a button that takes them into the list.
 */
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar } from '#kit/page/filter-bar.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { EslemeDto } from '#shared/contracts/mevzuat/esleme.ts';
import {
  ESLEME_DURUM_ADLARI,
  ESLEME_KARAR_KURALLARI,
  ESLEME_KARARLARI,
  type EslemeKarari,
} from '#shared/mevzuat/esleme/adlar.ts';
import { belgeYeri } from '#shared/mevzuat/esleme/metinler.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { type FilterValues, useUrlFilters } from '../../app/context/url-filters.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { baglantiOf } from '../kit/baglanti.ts';
import { EslemeEkleFormu } from './esleme-ekle-formu.tsx';
import { ESLEME_TONES } from './tones.ts';

/**
 * Caps the rows handed to the table; the search still runs over all mappings.
 */
const ESLEME_GOSTERIM_SINIRI = 150;

/**
 * The Record type demands a text for each decision, so a new kind of decision does not compile
 * until it has one.
 */
const SONUCLAR: Readonly<Record<EslemeKarari, string>> = {
  onayla: 'Öneri onaylandı; artık geçerli eşleme sayılır ve kayıtlı kartlara uygulandı.',
  reddet: 'Öneri reddedildi; yeniden önerilmez.',
  pasifle: 'Eşleme pasife alındı; yeni etki üretmez (kayıt silinmedi).',
  etkinlestir: 'Eşleme yeniden geçerli yapıldı.',
};

/**
 * Used for both the column and the search, so a reader can find a row by the place as the table
 * prints it.
 */
const yerOf = ({ belgeTur, belgeNo, maddeEtiketi }: EslemeDto) => belgeYeri(belgeTur, belgeNo, maddeEtiketi);

const column = columnsOf<EslemeDto>();
/**
 * Built once outside the component, so the table gets the same array at each render.
 */
const COLUMNS = [
  { ...column.text('Belge ve madde', yerOf), meta: { alwaysShown: true, wrap: true, maxWidth: '16rem' } },
  {
    ...column.text('Etkilediği', ({ hedefAd }) => hedefAd),
    // The tooltip lists all codes and falls back to the single one when the list is empty, since
    // joining nothing gives an empty string. The count appears from two codes on: three codes add
    // "3 kod", one adds nothing.
    cell: ({ hedefAd, hedefRota, hedefTurAdi, hedefKod, hedefKodlari }: EslemeDto) => (
      <div className="grid min-w-0" title={hedefKodlari.join(', ') || hedefKod}>
        <ArrowLink link={baglantiOf(hedefRota)}>{hedefAd}</ArrowLink>
        <span className="truncate text-muted text-xs">
          {hedefTurAdi}
          {hedefKodlari.length > 1 && ` · ${hedefKodlari.length} kod`}
        </span>
      </div>
    ),
    meta: { maxWidth: '20rem', wrap: true },
  },
  column.status(ESLEME_DURUM_ADLARI, ({ durum }) => durum, 'Durum', ESLEME_TONES),
  column.text('Kaynak', ({ kaynakAdi }) => kaynakAdi),
  column.text('Dayanak', ({ dayanak }) => dayanak, { givesWay: true }),
];

/**
 * Works in two steps: the search text is folded and split once per render, and the returned
 * function is then run for each mapping.
 */
const matches = ({ durum, ara }: FilterValues) => {
  // A filter value need not be a string, hence the test. Splitting an empty text yields one empty
  // word, which is dropped; with no words left, every mapping passes.
  const words = normalizeForSearch(typeof ara === 'string' ? ara : '')
    .split(/\s+/)
    .filter(Boolean);
  return (mapping: EslemeDto): boolean => {
    // An unset status lets all states through.
    if (durum && mapping.durum !== durum) return false;
    // The fields are joined into one text, folded like the search words. Each word may match in a
    // different field and in any order: "oran 193" finds a row with 193 in its place and "oran" in
    // its name.
    const text = normalizeForSearch(
      [yerOf(mapping), mapping.hedefAd, mapping.hedefKod, ...mapping.hedefKodlari].join(' '),
    );
    return words.every((word) => text.includes(word));
  };
};

interface Props {
  eslemeler: readonly EslemeDto[];
  /**
   * Zero hides the button that takes the suggestions in.
   */
  oneriSayisi: number;
}

export function MappingsTab({ eslemeler, oneriSayisi }: Props) {
  const [filters, setFilters] = useUrlFilters();
  const { reasonFor } = usePermission();
  // Has no success message here, because the text depends on the decision and is given with each
  // call.
  const decide = useApiMutation('mevzuat.eslemeKarar', { onError: notifyError });
  const suggest = useApiMutation('mevzuat.eslemeOneriUret', {
    onError: notifyError,
    onSuccess: ({ ileti }) => notifySuccess(ileti),
  });
  // Filtering comes before the cut, so a search also reaches mappings beyond the limit.
  const found = eslemeler.filter(matches(filters));
  // Negative while everything fits: 40 found give -110 and no note, 170 give 20 and the note.
  const hidden = found.length - ESLEME_GOSTERIM_SINIRI;

  // The version of the row goes along with its id, so the request tells which state was decided
  // on.
  const kararVer = ({ id: eslemeId, surum }: EslemeDto, karar: EslemeKarari) =>
    decide.mutate({ eslemeId, surum, karar }, { onSuccess: () => notifySuccess(SONUCLAR[karar]) });

  // Offers only the decisions whose rule names the present state of the row in kimden. They stay
  // in the menu for a reader without the edit permission and carry the reason instead.
  const decisionsOf = ({ durum }: EslemeDto) =>
    ESLEME_KARARLARI.filter((karar) => ESLEME_KARAR_KURALLARI[karar].kimden.includes(durum)).map((karar) => ({
      label: ESLEME_KARAR_KURALLARI[karar].ad,
      disabledReason: reasonFor('edit', 'uyum'),
      onSelect: (mapping: EslemeDto) => kararVer(mapping, karar),
    }));

  return (
    <DataTable
      caption="Eşlemeler"
      storageKey="mevzuat.eslemeler"
      data={found.slice(0, ESLEME_GOSTERIM_SINIRI)}
      columns={COLUMNS}
      getRowId={({ id }) => id}
      rowActions={decisionsOf}
      toolbar={
        <>
          <FilterBar
            values={filters}
            onChange={setFilters}
            filters={[
              { kind: 'search', key: 'ara', label: 'Madde, ad ya da kod' },
              {
                kind: 'select',
                key: 'durum',
                label: 'Durum',
                emptyLabel: 'Tümü',
                options: [
                  { value: 'gecerli', label: 'Geçerli' },
                  { value: 'oneri', label: 'Öneri' },
                  { value: 'reddedildi', label: 'Reddedilen' },
                  { value: 'pasif', label: 'Pasif' },
                ],
              },
            ]}
          />
          <EslemeEkleFormu />
          {oneriSayisi > 0 && (
            <ActionButton
              size="sm"
              variant="outline"
              permission="edit"
              module="uyum"
              disabled={suggest.isPending}
              title="Yasal parametrelerin dayanak metinlerinde geçen, eşlenmemiş atıflar"
              onClick={() => suggest.mutate({})}
            >
              {oneriSayisi} öneriyi listeye al
            </ActionButton>
          )}
          {hidden > 0 && (
            <p className="text-muted text-sm">
              İlk {ESLEME_GOSTERIM_SINIRI} eşleme; {hidden} eşleme daha var, aramayı daraltın.
            </p>
          )}
        </>
      }
      emptyState={
        <EmptyState
          compact
          title="Süzgece uyan eşleme yok"
          description="Süzgeci kaldırın ya da “Eşleme ekle” ile bir maddeyi programdaki bir değere bağlayın."
        />
      }
    />
  );
}
