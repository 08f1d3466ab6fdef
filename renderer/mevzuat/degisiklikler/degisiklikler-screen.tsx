/*
 * Shows the changes page: a header with a summary and a manual check button, the last scan, the
 * days, the check setting and links to related screens. One query feeds all of it; its view goes
 * to ozetOlustur for the header and in parts to LastScan, DayList and CheckSetting. The button
 * runs a separate mutation whose result is used here for a toast alone. The two tables turn scan
 * states into badge tones and labels.
 */
import { RefreshCwIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Skeleton } from '#kit/primitives/surface.tsx';
import type { DegisikliklerView } from '#shared/contracts/mevzuat/tarama.ts';
import { MEVZUAT_TARAMA_DURUM_ADLARI } from '#shared/mevzuat/tarama/denetim.ts';
import {
  MEVZUAT_ESLEME_ROUTE,
  MEVZUAT_IZLEME_ROUTE,
  MEVZUAT_OZELGE_ARSIV_ROUTE,
} from '#shared/mevzuat/yerler.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { HukukiNot } from '../kit/hukuki-not.tsx';
import { CheckSetting } from './check-setting.tsx';
import { DayList } from './day-list.tsx';
import { ozetOlustur } from './ozet.ts';

type Tarama = DegisikliklerView['tarama'];

/**
 * Keyed by the state type of the contract, so a state added there doesn't compile here until it
 * has a tone. A closed network is neutral like “no scan yet”, not a failure.
 */
const TARAMA_TONES: Readonly<Record<Tarama['durum'], Tone>> = {
  yok: 'neutral',
  basarili: 'success',
  kismen: 'warning',
  hata: 'danger',
  ag_kapali: 'neutral',
};

/**
 * One table serves both scan steps, although its keys are typed from the gazette step. The ruling
 * step's states must therefore stay within the same set, or the lookup in LastScan stops
 * compiling.
 */
const ADIMLAR: Readonly<Record<Tarama['gazete']['durum'], readonly [tone: Tone, label: string]>> = {
  tamam: ['success', 'Tamam'],
  kismen: ['warning', 'Eksik kaldı'],
  atlandi: ['neutral', 'Yapılmadı'],
  hata: ['danger', 'Başarısız'],
};

/**
 * The skeleton stands in while there is neither view nor error. An error doesn't hide a view that
 * is already there: notice and content then show together, and the retry refetches the same query.
 * CheckSetting is keyed by the setting's version, so a new version mounts it afresh and drops
 * whatever state it held.
 */
export function DegisikliklerPage() {
  const query = useApiQuery('mevzuat.degisiklikler', {});
  const { data: view, error } = query;
  const check = useApiMutation('mevzuat.simdiDenetle', {
    onError: notifyError,
    // The call can succeed while the check itself did not, so the order of the tests matters. A
    // failed or offline check shows its own message first, then a scan that didn't run shows the
    // message of izleme, and the counts are used after both are ruled out. With eslesen 2 and
    // yeniOzelge 1 the toast speaks of 2 headings and 1 new ruling.
    onSuccess({ durum, ileti, izleme }) {
      if (durum === 'hata' || durum === 'ag_kapali') return notifyInfo(ileti);
      if (!izleme.tarandi) return notifyInfo(izleme.ileti);
      notifySuccess(
        `Tarama bitti: ${izleme.eslesen} başlık izlediğiniz kanunlarla ilgili olabilir, ${izleme.yeniOzelge} yeni özelge var.`,
      );
    },
  });
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Değişiklikler"
        description="İzlediğiniz kanunlarla ilgili olabilecek Resmî Gazete başlıkları ve yeni özelgeler."
        ozet={view ? { girdi: ozetOlustur(view) } : { yukleniyor: true }}
        actions={
          <ActionButton
            permission="read"
            module="uyum"
            disabled={check.isPending}
            onClick={() => check.mutate({})}
          >
            <RefreshCwIcon className={check.isPending ? 'animate-spin' : undefined} />
            {check.isPending ? 'Denetleniyor…' : 'Şimdi denetle'}
          </ActionButton>
        }
      />
      <QueryErrorNotice error={error} what="Mevzuat değişiklikleri" onRetry={() => void query.refetch()} />
      {!view && !error && <Skeleton className="h-64" />}
      {view && (
        <>
          <LastScan tarama={view.tarama} />
          <DayList gunler={view.gunler} />
          <CheckSetting key={view.ayar.surum} ayar={view.ayar} />
          <nav aria-label="İlgili ekranlar" className="flex flex-wrap gap-x-6 gap-y-1 text-sm">
            <ArrowLink link={{ path: MEVZUAT_IZLEME_ROUTE }}>İzleme listesi</ArrowLink>
            <ArrowLink link={{ path: MEVZUAT_OZELGE_ARSIV_ROUTE }}>Özelge arşivi</ArrowLink>
            <ArrowLink link={{ path: MEVZUAT_ESLEME_ROUTE }}>Eşleme ve Etki</ArrowLink>
          </nav>
        </>
      )}
      <HukukiNot />
    </div>
  );
}

/**
 * Without a scan time the card says that no scan was made and leaves the steps out, though the
 * badge still shows the overall state.
 */
function LastScan({ tarama }: { tarama: Tarama }) {
  // The const assertion keeps each entry a pair of name and step; without it the destructuring
  // below would lose the types that the lookup in ADIMLAR needs.
  const steps = [
    ['Resmî Gazete', tarama.gazete],
    ['Özelgeler', tarama.ozelge],
  ] as const;
  return (
    <Card
      title="Son tarama"
      description={tarama.zaman ? formatDateTime(tarama.zaman) : 'Henüz tarama yapılmadı.'}
      actions={
        <StatusBadge label={MEVZUAT_TARAMA_DURUM_ADLARI[tarama.durum]} tone={TARAMA_TONES[tarama.durum]} />
      }
    >
      {tarama.zaman && (
        <ul className="grid gap-2 text-sm">
          {steps.map(([name, { durum, ileti }]) => {
            const [tone, label] = ADIMLAR[durum];
            return (
              <li key={name} className="grid grid-cols-[7rem_auto_1fr] items-start gap-3">
                <span className="font-medium">{name}</span>
                <StatusBadge label={label} tone={tone} />
                <span className="text-muted">{ileti}</span>
              </li>
            );
          })}
        </ul>
      )}
    </Card>
  );
}
