/*
 * Starts, resumes, stops and follows a bulk download of rulings for chosen laws and a period.
 * FullDownload owns the status query and hands its result to Panel, which shows either a progress
 * line with a stop button or the form for a new run. The server's status drives what is drawn,
 * while the typed laws and dates live in Panel. Since Panel stays mounted when a run begins or
 * ends, those entries survive the switch between the two views.
 */
import { DownloadIcon } from 'lucide-react';
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { TextField } from '#kit/fields/controlled-fields.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { ProgressLine } from '#kit/fields/progress-line.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Skeleton } from '#kit/primitives/surface.tsx';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { addMonthsClamped } from '#shared/dates/months.ts';
import { MEVZUAT_OZELGE_TAM_DURUM_ADLARI } from '#shared/mevzuat/tarama/ozelge-tam.ts';
import { formatDate, formatDateTime } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { AG_KAPALI } from '../analiz/network.ts';

type Durum = OperationOutput<'mevzuat.ozelgeTamDurum'>;

/**
 * The Record type covers each possible status, so a status added to the contract fails to compile
 * until it gets a tone here.
 */
const TON: Readonly<Record<Durum['durum'], Tone>> = {
  yok: 'neutral',
  calisiyor: 'info',
  yarida: 'warning',
  tamamlandi: 'success',
  hata: 'danger',
  iptal: 'warning',
};

/**
 * Milliseconds between two status requests while a download runs.
 */
const EVERY_MS = 2000;
const MS_IN_SECOND = 1000;

/**
 * Turkish formatting gives a decimal comma and at most one decimal: 1500 becomes "1,5" and 2000
 * becomes "2".
 */
const bekleSaniye = (ms: number): string =>
  (ms / MS_IN_SECOND).toLocaleString('tr', { maximumFractionDigits: 1 });

/** Brings all rulings on some laws into the archive, month by month. */
export function FullDownload() {
  // The interval is worked out from the last status received. Any status but calisiyor gives
  // false, as does having no data yet, and that switches polling off.
  const query = useApiQuery(
    'mevzuat.ozelgeTamDurum',
    {},
    { refetchInterval: ({ state }) => state.data?.durum === 'calisiyor' && EVERY_MS },
  );
  const { data, error } = query;
  // The error is tested before the data, so it takes the panel's place even when an earlier status
  // is still held.
  if (error)
    return <QueryErrorNotice error={error} what="İndirme durumu" onRetry={() => void query.refetch()} />;
  return data ? <Panel durum={data} /> : <Skeleton className="h-40" />;
}

/**
 * Counted in months and negative, because it is added to today's date to find the default start of
 * the period.
 */
const YEAR = -12;

function Panel({ durum }: { durum: Durum }) {
  // Worked out on each render, but only the initial values of the two dates use it. A panel left
  // open past midnight keeps the dates it began with.
  const today = localDateIso(new Date());
  const [laws, setLaws] = useState('');
  const [baslangic, setBaslangic] = useState(addMonthsClamped(today, YEAR));
  const [bitis, setBitis] = useState(today);
  // Serves both a new run and a resumed one, so a pending request of either kind disables both
  // buttons.
  const start = useApiMutation('mevzuat.ozelgeTamBaslat', { onError: notifyError });
  const stop = useApiMutation('mevzuat.ozelgeTamIptal', { onError: notifyError });
  const running = durum.durum === 'calisiyor';
  // Accepts spaces, commas and semicolons in any mix: "193, 5520;3065" gives 193, 5520 and 3065.
  // Splitting an empty text yields one empty string, which the filter drops, and the empty list
  // then disables the start button. Repeated numbers are kept as typed.
  const kanunNolari = laws.split(/[\s,;]+/).filter(Boolean);
  // Shared by the start and resume buttons, which are closed with a reason when agAcik is false.
  // The stop button does not take these props, so a running download can still be stopped then.
  const common = {
    permission: 'import',
    module: 'uyum',
    disabledReason: durum.agAcik ? null : AG_KAPALI,
  } as const;
  // The server's percentage is divided by 100 for the progress line, so 45 becomes 0.45. A null
  // percentage stays null instead of turning into 0.
  return (
    <Card
      title="Özelgeleri indir"
      description={`Seçtiğiniz kanunların bir dönemdeki bütün özelgeleri Gelir İdaresi listesinden alınır; sayfalar arasında ${bekleSaniye(durum.sayfaBeklemeMs)}, aylar arasında ${bekleSaniye(durum.ayBeklemeMs)} saniye beklenir.`}
      actions={<StatusBadge label={MEVZUAT_OZELGE_TAM_DURUM_ADLARI[durum.durum]} tone={TON[durum.durum]} />}
    >
      {running ? (
        <ProgressLine value={durum.yuzde === null ? null : durum.yuzde / 100} label={durum.ileti} />
      ) : (
        <p className="text-sm">{durum.ileti}</p>
      )}
      {durum.durum !== 'yok' && <Progress durum={durum} />}
      {running ? (
        <div>
          <ActionButton
            variant="outline"
            permission="import"
            module="uyum"
            disabled={stop.isPending}
            onClick={() => stop.mutate({})}
          >
            Durdur
          </ActionButton>
        </div>
      ) : (
        <form
          className="flex flex-wrap items-end gap-3"
          onSubmit={(event) => {
            event.preventDefault();
            // A new run sends the laws and both dates. The resume button sends only devam, so what
            // is typed in the form has no effect on a resumed run.
            start.mutate({ kanunNolari, baslangic, bitis });
          }}
        >
          <TextField
            className="min-w-48 flex-1"
            label="Kanun numaraları"
            placeholder="193, 5520, 3065"
            value={laws}
            onChange={setLaws}
          />
          <TextField
            className="w-36"
            label="İlk tarih"
            type="date"
            value={baslangic}
            onChange={setBaslangic}
          />
          <TextField className="w-36" label="Son tarih" type="date" value={bitis} onChange={setBitis} />
          <ActionButton {...common} type="submit" disabled={start.isPending || !kanunNolari.length}>
            <DownloadIcon />
            İndirmeyi başlat
          </ActionButton>
          {durum.surdurulebilir && (
            <ActionButton
              {...common}
              variant="outline"
              disabled={start.isPending}
              onClick={() => start.mutate({ devam: true })}
            >
              Kaldığı yerden sürdür
            </ActionButton>
          )}
        </form>
      )}
    </Card>
  );
}

/**
 * Panel leaves this out for the status yok. The start and update times may be empty and are
 * formatted only when present, whereas the period is formatted without such a test.
 */
const Progress = ({ durum }: { durum: Durum }) => (
  <FactList
    items={{
      Kanunlar: durum.kanunNolari.join(', '),
      Dönem: `${formatDate(durum.baslangic)} – ${formatDate(durum.bitis)}`,
      Okunan: `${formatInteger(durum.okunan)} özelge, ${formatInteger(durum.okunanSayfa)} sayfa`,
      Sonuç: `${formatInteger(durum.yeni)} yeni, ${formatInteger(durum.degismeyen)} değişmeyen, ${formatInteger(durum.atlanan)} atlanan`,
      Başlama: durum.baslama && formatDateTime(durum.baslama),
      'Son güncelleme': durum.guncelleme && formatDateTime(durum.guncelleme),
    }}
  />
);
