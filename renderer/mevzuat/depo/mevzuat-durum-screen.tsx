/*
 * Shows the state of the local store as a set of cards fed by one query: totals, the last gazette
 * check, downloads, sources, the import from the old panel, the check setting and the index of the
 * last issue. MevzuatDurumPage waits for the data and then hands each card its own part of it.
 * SonDenetim also starts a check by itself and reports the outcome in a toast. The tables map
 * states to badge tones, so the cards need no conditions of their own for them.
 */
import { RefreshCwIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import type { MevzuatDurumDto } from '#shared/contracts/mevzuat/depo.ts';
import { MEVZUAT_DENETIM_DURUM_ADLARI } from '#shared/mevzuat/tarama/denetim.ts';
import { MEVZUAT_ARA_ROUTE, MEVZUAT_GECMIS_ROUTE, MEVZUAT_REPORT_CODE } from '#shared/mevzuat/yerler.ts';
import { formatDate, formatDateTime } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { CheckSetting } from '../degisiklikler/check-setting.tsx';
import { HukukiNot } from '../kit/hukuki-not.tsx';
import { Metrik } from '../kit/metrik.tsx';
import { Downloads } from './downloads.tsx';
import { OldPanelImport } from './old-panel.tsx';

/** The local store of legislation, shown as a tab of the settings. */
export function MevzuatDurumPage() {
  const { data: durum, error, refetch } = useApiQuery('mevzuat.durum', {});
  // Comes before the data test, so an error replaces the whole page with a notice and a retry,
  // even if data is at hand.
  if (error) return <QueryErrorNotice error={error} what="Mevzuat deposu" onRetry={() => void refetch()} />;
  if (!durum) return <Skeleton aria-busy className="h-96" />;
  // The setting arrives as part of the check data under other names, so it is put together again
  // in the shape CheckSetting takes. The version serves as its key as well: when it changes, the
  // form is mounted anew and starts from the new values instead of keeping old ones in its state.
  const { kip, saat, ayarSurumu } = durum.denetim;
  return (
    <div className="grid grid-cols-1 gap-4">
      <GenelDegerlendirmeNotu code={MEVZUAT_REPORT_CODE} />
      <div className="grid items-start gap-4 lg:grid-cols-2">
        <DepoOzeti ozet={durum.ozet} />
        <SonDenetim denetim={durum.denetim} />
        <Downloads agAcik={durum.agAcik} />
        <Kaynaklar kaynaklar={durum.kaynaklar} />
      </div>
      <OldPanelImport />
      <CheckSetting key={ayarSurumu} ayar={{ kip, saat, surum: ayarSurumu }} />
      {durum.sonGazete && <SonSayi sayi={durum.sonGazete} />}
      <HukukiNot />
    </div>
  );
}

/**
 * The time of the last fetched text decides the description: without one the card calls the store
 * empty and suggests a download. The line by kind is left out when there are no kinds; otherwise 3
 * of “Kanun” and 5 of “Tebliğ” read “3 Kanun · 5 Tebliğ”.
 */
const DepoOzeti = ({ ozet }: { ozet: MevzuatDurumDto['ozet'] }) => (
  <Card
    title="Depo özeti"
    description={
      ozet.sonErisim
        ? `Kaynaklardan son alınan metin: ${formatDateTime(ozet.sonErisim)}`
        : 'Depo boş; bir kanun indirerek başlayın.'
    }
    actions={<RaporAlDugmesi code={MEVZUAT_REPORT_CODE} params={{}} size="sm" baslik="Mevzuat deposu" />}
  >
    <div className="flex flex-wrap gap-2">
      <Metrik label="Belge" value={formatInteger(ozet.belgeSayisi)} testId="mevzuat-depo-belge" />
      <Metrik label="Madde" value={formatInteger(ozet.maddeSayisi)} testId="mevzuat-depo-madde" />
      <Metrik label="Sürüm" value={formatInteger(ozet.surumSayisi)} testId="mevzuat-depo-surum" />
      <Metrik label="Gazete sayısı" value={formatInteger(ozet.gazeteSayisi)} testId="mevzuat-depo-gazete" />
    </div>
    {ozet.turBazinda.length > 0 && (
      <p className="text-muted text-sm">
        {ozet.turBazinda.map(({ turAdi, adet }) => `${formatInteger(adet)} ${turAdi}`).join(' · ')}
      </p>
    )}
    <div className="flex flex-wrap gap-x-6 gap-y-1 text-sm">
      <ArrowLink link={{ path: MEVZUAT_ARA_ROUTE }}>Mevzuatta ara</ArrowLink>
      <ArrowLink link={{ path: MEVZUAT_GECMIS_ROUTE }}>Belgeler ve sürümleri</ArrowLink>
    </div>
  </Card>
);

/**
 * The keys come from the label table, so a state that gets a label must get a tone here too before
 * the code compiles. An unchanged gazette counts as success, because the check did its work; an
 * issue that isn't out yet is information, not an error.
 */
const DENETIM_TONES: Readonly<Record<keyof typeof MEVZUAT_DENETIM_DURUM_ADLARI, Tone>> = {
  yeni_sayi: 'success',
  degisti: 'success',
  degismedi: 'success',
  henuz_yok: 'info',
  hata: 'danger',
  ag_kapali: 'neutral',
};

/**
 * Before the first check there is no state, so the body stays empty and the description says that
 * nothing was checked. The time of the last success appears when it differs from that of the last
 * check, for example after a failure; if they are equal, the description already shows it.
 */
function SonDenetim({ denetim }: { denetim: MevzuatDurumDto['denetim'] }) {
  const { sonDurum, sonDenetimZamani, sonBasariliZamani, sonIleti } = denetim;
  const check = useApiMutation('mevzuat.simdiDenetle', {
    onError: notifyError,
    // A failed or offline check comes back as a normal result and not through onError, so the
    // state has to be tested before success is announced. It is the same call as on the changes
    // page, but only the state and message of the check are used here.
    onSuccess: ({ durum, ileti }) =>
      durum === 'hata' || durum === 'ag_kapali' ? notifyInfo(ileti) : notifySuccess(ileti),
  });
  return (
    <Card
      title="Son denetim"
      description={
        sonDenetimZamani
          ? `Resmî Gazete’ye son bakış: ${formatDateTime(sonDenetimZamani)}`
          : 'Resmî Gazete henüz hiç denetlenmedi.'
      }
      actions={
        <ActionButton
          size="sm"
          permission="read"
          module="uyum"
          title="Bugünün sayısını denetle"
          disabled={check.isPending}
          onClick={() => check.mutate({})}
        >
          <RefreshCwIcon className={check.isPending ? 'animate-spin' : undefined} />
          {check.isPending ? 'Denetleniyor…' : 'Şimdi denetle'}
        </ActionButton>
      }
    >
      {sonDurum && (
        <div className="grid justify-items-start gap-2 text-sm">
          <StatusBadge label={MEVZUAT_DENETIM_DURUM_ADLARI[sonDurum]} tone={DENETIM_TONES[sonDurum]} />
          <p>{sonIleti}</p>
          {sonBasariliZamani && sonBasariliZamani !== sonDenetimZamani && (
            <p className="text-muted">Son başarılı denetim: {formatDateTime(sonBasariliZamani)}</p>
          )}
        </div>
      )}
    </Card>
  );
}

/**
 * Each state gives tone and label together. The two neutral states look alike in colour, so the
 * label alone tells an untried source from a closed connection.
 */
const KAYNAK_DURUMLARI: Readonly<
  Record<MevzuatDurumDto['kaynaklar'][number]['durum'], readonly [tone: Tone, label: string]>
> = {
  hazir: ['success', 'Hazır'],
  hata: ['danger', 'Okunamadı'],
  denenmedi: ['neutral', 'Denenmedi'],
  ag_kapali: ['neutral', 'Dış bağlantı kapalı'],
};

/**
 * The time of the last try and the message are optional. The message is drawn in the danger colour
 * whenever there is one, whatever the state beside it.
 */
const Kaynaklar = ({ kaynaklar }: Pick<MevzuatDurumDto, 'kaynaklar'>) => (
  <Card title="Kaynaklar">
    <ul className="grid gap-3 text-sm">
      {kaynaklar.map(({ kod, ad, aciklama, durum, sonDeneme, ileti }) => {
        const [tone, label] = KAYNAK_DURUMLARI[durum];
        return (
          <li key={kod} className="flex items-start justify-between gap-3">
            <div className="min-w-0">
              <p className="font-medium">{ad}</p>
              <p className="text-muted text-xs">
                {aciklama}
                {sonDeneme && ` · ${formatDateTime(sonDeneme)}`}
              </p>
              {ileti && <p className="text-danger text-xs">{ileti}</p>}
            </div>
            <StatusBadge label={label} tone={tone} />
          </li>
        );
      })}
    </ul>
  </Card>
);

/**
 * The card may hold just the first part of the index. With ogeSayisi 40 and 25 entries in ogeler
 * the description adds “; 40 başlığın ilk 25 tanesi”; if the counts are equal it adds nothing. A
 * repeated issue has “mükerrer” after its number.
 */
function SonSayi({ sayi }: { sayi: NonNullable<MevzuatDurumDto['sonGazete']> }) {
  // The issue number is renamed to no, since sayi is already the name of the whole issue.
  const { tarih, sayi: no, mukerrer, ogeSayisi, ogeler } = sayi;
  return (
    <Card
      title="Son sayının fihristi"
      description={`${formatDate(tarih)} tarihli ve ${no}${mukerrer ? ' mükerrer' : ''} sayılı Resmî Gazete${
        ogeSayisi > ogeler.length ? `; ${ogeSayisi} başlığın ilk ${ogeler.length} tanesi` : ''
      }.`}
    >
      <ol className="grid gap-1.5 text-sm">
        {ogeler.map(({ baslik, turAdi }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a printed index doesn't change places
          <li key={index} className="grid grid-cols-[9rem_1fr] gap-3">
            <span className="text-muted">{turAdi}</span>
            <span>{baslik}</span>
          </li>
        ))}
      </ol>
    </Card>
  );
}
