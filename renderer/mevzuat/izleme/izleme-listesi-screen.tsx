/*
 * Shows the laws and articles being watched, lets the user add one through a form and drop or
 * resume those they chose. The pasif filter goes to the server with the query, while search words
 * and the star filter narrow the returned rows in the browser. The filters live in the address,
 * and the kinds last used in the add form are kept in state. The counts for the summary come from
 * the same query and aren't touched by the narrowing done here.
 */
import { PlusIcon, StarIcon } from 'lucide-react';
import { useState } from 'react';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { useOzetKaydi } from '#kit/ozet/ozet-kaydi.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar } from '#kit/page/filter-bar.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { type IzlemeSatiri, mevzuatIzlemeEkle } from '#shared/contracts/mevzuat/izleme.ts';
import {
  MEVZUAT_ANALIZ_ROUTE,
  MEVZUAT_DEGISIKLIKLER_ROUTE,
  MEVZUAT_ESLEME_ROUTE,
  MEVZUAT_IZLEME_REPORT_CODE,
} from '#shared/mevzuat/yerler.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { belgeAlanlari, belgeSecimiOf, ILK_SECIM } from '../kit/belge-secimi.ts';
import { HukukiNot } from '../kit/hukuki-not.tsx';

/**
 * The Record over the kaynak union makes the type check demand a text for each origin, so a new
 * origin can't reach the column without a name.
 */
const KAYNAK_ADLARI: Readonly<Record<IzlemeSatiri['kaynak'], string>> = {
  parametre: 'Programın eşlemesinden (otomatik)',
  kullanici: 'Sizin seçiminiz',
  ikisi: 'Eşlemeden ve sizin seçiminiz',
};

/**
 * hedefler may hold fewer names than hedefSayisi counts; the rest is told as a number. Three names
 * out of 5 read "A, B, C ve 2 öğe daha"; when both agree, nothing is added.
 */
const hedefMetni = ({ hedefler, hedefSayisi }: IzlemeSatiri): string => {
  const more = hedefSayisi - hedefler.length;
  return hedefler.join(', ') + (more > 0 ? ` ve ${more} öğe daha` : '');
};

/**
 * A row counts as dropped only when the user's choice was its sole origin. One that also comes
 * from the mapping (ikisi) keeps its normal look even while the choice is pasif.
 */
const isDropped = ({ kaynak, secim }: IzlemeSatiri) => kaynak === 'kullanici' && secim?.durum === 'pasif';

const column = columnsOf<IzlemeSatiri>();
const COLUMNS = [
  {
    ...column.text('Kanun ve madde', ({ ad }) => ad),
    // Replaces the cell of the column made by column.text, while the rest of that definition
    // stays. It has to come after the spread, which would otherwise overwrite it.
    cell: (row: IzlemeSatiri) => (
      <span className="flex min-w-44 items-center gap-1.5">
        {row.yildizli && (
          <StarIcon
            role="img"
            aria-label="Değişikliği var"
            className="size-3.5 shrink-0 fill-current text-accent"
          />
        )}
        <span className={isDropped(row) ? 'text-muted' : 'font-medium'}>{row.ad}</span>
        {isDropped(row) && <StatusBadge label="İzlenmiyor" tone="neutral" />}
      </span>
    ),
    meta: { alwaysShown: true, wrap: true },
  },
  column.count('Açık etki', ({ acikEtki }) => acikEtki),
  column.count('Kart', ({ kartSayisi }) => kartSayisi),
  column.date('Son kart', ({ sonKartTarihi }) => sonKartTarihi),
  column.text('Dayandığı öğeler', hedefMetni, { wrap: true, maxWidth: '20rem' }),
  column.text('Kaynak', ({ kaynak }) => KAYNAK_ADLARI[kaynak], { wrap: true, maxWidth: '11rem' }),
  column.text('Metni', ({ depoda }) => (depoda ? 'Depoda' : 'İndirilmedi'), { givesWay: true }),
];

/** The laws and articles whose changes are watched for. */
export function IzlemeListesiPage() {
  const [filters, setFilters] = useUrlFilters();
  const query = useApiQuery('mevzuat.izleme', { pasifleriGoster: filters.pasif === true });
  const { reasonFor } = usePermission();
  const form = useContractForm();
  const [kinds, setKinds] = useState(ILK_SECIM);
  const move = useApiMutation('mevzuat.izlemeDurum', {
    onError: notifyError,
    onSuccess: ({ ileti }) => notifySuccess(ileti),
  });
  const sayilar = query.data?.sayilar;
  // An empty search splits into one empty word, which any text includes, so all rows pass. "vergi
  // 5520" gives two words that must both occur, in whatever order, in the name or the targets.
  const words = normalizeForSearch(typeof filters.ara === 'string' ? filters.ara : '').split(/\s+/);
  const rows = query.data?.satirlar.filter((row) => {
    const text = normalizeForSearch(`${row.ad} ${row.hedefler.join(' ')}`);
    return words.every((word) => text.includes(word)) && (!filters.yildiz || row.yildizli);
  });

  const add = () =>
    form.open({
      contract: mevzuatIzlemeEkle,
      title: 'İzleme listesine ekle',
      description: 'Bir kanunun tamamını ya da tek bir maddesini izleyin.',
      // The result's type isn't known here, so ileti is looked for at run time; the truthiness
      // test is needed because typeof null is also 'object'.
      saved: (result) =>
        typeof result === 'object' && result && 'ileti' in result ? String(result.ileti) : 'Eklendi.',
      submitLabel: 'Ekle',
      fields: belgeAlanlari(kinds),
      // Besides shaping the payload it remembers both kinds, so the next opening of the form
      // starts with them. For a whole document maddeTuru is sent as null but remembered as an
      // empty string, since the state holds strings only.
      shape(payload) {
        setKinds({ belgeTur: String(payload.belgeTur), maddeTuru: String(payload.maddeTuru ?? '') });
        return belgeSecimiOf(payload);
      },
    });

  // Builds the menu from what the row has: a count of 0 leaves its link out, and a row without
  // secim, which has no choice to change, gets no watch action.
  function actionsOf({ acikEtki, kartSayisi, secim }: IzlemeSatiri): RowAction<IzlemeSatiri>[] {
    // Unlike isDropped this ignores kaynak, since the action changes the choice itself: an ikisi
    // row with a pasif choice is offered "Yeniden izle".
    const dropped = secim?.durum === 'pasif';
    return [
      ...(acikEtki ? [{ label: 'Etkilerini aç', onSelect: () => openScreen(MEVZUAT_ESLEME_ROUTE) }] : []),
      ...(kartSayisi
        ? [{ label: 'Gazete analizini aç', onSelect: () => openScreen(MEVZUAT_ANALIZ_ROUTE) }]
        : []),
      ...(secim
        ? [
            {
              label: dropped ? 'Yeniden izle' : 'İzlemeden çıkar',
              disabledReason: reasonFor('edit', 'uyum'),
              // surum is the version of the choice as this row was read; it is sent together with
              // the opposite state.
              onSelect: () =>
                move.mutate({ secimId: secim.id, surum: secim.surum, durum: dropped ? 'aktif' : 'pasif' }),
            },
          ]
        : []),
    ];
  }

  // Called on every render, with a loading entry until the counts are there, because a hook can't
  // be put behind a condition.
  useOzetKaydi(
    sayilar
      ? {
          girdi: {
            neOluyor: [
              `${sayilar.toplam} kanun ve madde izleniyor; ${sayilar.yildizli} tanesinde değişiklik var.`,
            ],
            dikkat: [],
            bekliyor: [
              sayilar.yildizli
                ? 'Yıldızlı satırların kartlarını ve etkilerini inceleyin.'
                : 'İzlemek istediğiniz başka bir kanun varsa ekleyin.',
            ],
          },
        }
      : { yukleniyor: true },
  );

  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="İzleme Listesi"
        description="Programın dayandığı ve sizin seçtiğiniz kanun ve maddeler; değişiklikleri yıldızla işaretlenir."
        actions={
          <>
            <ActionButton permission="edit" module="uyum" onClick={add}>
              <PlusIcon />
              Kanun ya da madde ekle
            </ActionButton>
            <RaporAlDugmesi
              code={MEVZUAT_IZLEME_REPORT_CODE}
              baslik="İzleme listesi"
              params={{}}
              disabledReason={reasonFor('export', 'uyum')}
            />
          </>
        }
      />
      <GenelDegerlendirmeNotu code={MEVZUAT_IZLEME_REPORT_CODE} />
      <DataTable
        {...tabloDurumu(query)}
        caption="İzlenen kanun ve maddeler"
        storageKey="mevzuat.izleme"
        data={rows}
        columns={COLUMNS}
        getRowId={({ anahtar }) => anahtar}
        rowActions={actionsOf}
        toolbar={
          <FilterBar
            values={filters}
            onChange={setFilters}
            filters={[
              { kind: 'search', key: 'ara', label: 'Kanun, madde ya da öğe' },
              { kind: 'toggle', key: 'yildiz', label: 'Yalnız yıldızlılar' },
              { kind: 'toggle', key: 'pasif', label: 'Çıkarılanları da göster' },
            ]}
          />
        }
        emptyState={
          <EmptyState
            compact
            title="Süzgece uyan kayıt yok"
            description="Süzgeci kaldırın ya da izlemek istediğiniz kanunu ekleyin."
          />
        }
      />
      <nav aria-label="İlgili ekranlar" className="flex flex-wrap gap-x-6 gap-y-1 text-sm">
        <ArrowLink link={{ path: MEVZUAT_DEGISIKLIKLER_ROUTE }}>Mevzuat değişiklikleri</ArrowLink>
        <ArrowLink link={{ path: MEVZUAT_ESLEME_ROUTE }}>Eşleme ve Etki</ArrowLink>
        <ArrowLink link={{ path: MEVZUAT_ANALIZ_ROUTE }}>Gazete analizi</ArrowLink>
      </nav>
      <HukukiNot />
      {form.drawer}
    </div>
  );
}
