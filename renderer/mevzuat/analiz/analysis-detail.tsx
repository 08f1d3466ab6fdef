/*
 * Shows one analysis in full: where its text came from, documents it lacks, warnings, and a
 * tabbed, paged list of change cards. The chosen tab and the page number live in AnalysisDetail
 * and go into the detail query, so the server picks the cards while this code only draws them. The
 * same answer feeds the source card, the tab counts, the pager total and the message for an empty
 * list. Live progress comes in from the parent instead, and is shown only in the source card.
 * Starting or stopping work goes through the row actions shared with the list of analyses.
 */
import { useState } from 'react';
import { classes } from '#kit/classes.ts';
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { ProgressLine } from '#kit/fields/progress-line.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { Pager } from '#kit/table/pager.tsx';
import { RowActionsMenu } from '#kit/table/row-actions-menu.tsx';
import type { AnalizDetayi } from '#shared/contracts/mevzuat/analiz.ts';
import { acikMi, KART_SAYFASI, type KartSuzgeci } from '#shared/mevzuat/kart/adlar.ts';
import { formatDate, formatDateTime } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { ResmiKaynak } from '../kit/resmi-kaynak.tsx';
import { useAnalizEylemleri } from './analysis-list.tsx';
import { ChangeCard } from './change-card.tsx';
import { MissingDocuments } from './missing-documents.tsx';
import { ANALIZ_TONES } from './tones.ts';
import type { AnalizIlerlemesi } from './use-progress.ts';

type Sayilar = AnalizDetayi['sayilar'];

/**
 * Each row holds the filter value sent to the query, its tab label, and the field of `sayilar`
 * that counts it. The value and the field can differ in spelling, as with 'not_alindi' and
 * `notAlindi`, so one can't be used in place of the other.
 */
const FILTRELER: readonly (readonly [KartSuzgeci, string, keyof Sayilar])[] = [
  ['hepsi', 'Tümü', 'toplam'],
  ['yeni', 'Yeni', 'yeni'],
  ['elle', 'Elle incelenecek', 'elle'],
  ['incelendi', 'İncelendi', 'incelendi'],
  ['not_alindi', 'Not alındı', 'notAlindi'],
  ['ilgisiz', 'İlgisiz', 'ilgisiz'],
  ['gorev', 'Görev', 'gorev'],
];

/**
 * With `yeni: 3` in the counts, the second tab becomes { value: 'yeni', label: 'Yeni', count: 3 }.
 * The order of the rows is the order of the tabs.
 */
const filterTabs = (counts: Sayilar): Tab<KartSuzgeci>[] =>
  FILTRELER.map(([value, label, count]) => ({ value, label, count: counts[count] }));

interface Props {
  analizId: string;
  progress: AnalizIlerlemesi;
}

/** One analysis: where its text is from, what it couldn't read, and its change cards. */
export function AnalysisDetail({ analizId, progress }: Props) {
  const [filtre, setFiltre] = useState<KartSuzgeci>('hepsi');
  const [sayfa, setSayfa] = useState(1);
  // The filter and the page are part of the query's input, so changing either state asks for
  // another set of cards.
  const query = useApiQuery('mevzuat.analizDetay', { analizId, filtre, sayfa }, { keepsLast: true });
  const refresh = useApiMutation('mevzuat.kartOncekiYenile', {
    onError: notifyError,
    onSuccess: ({ ileti }) => notifySuccess(ileti),
  });
  const { data: view, error } = query;
  // The error is checked before the data, so a failed query replaces the whole view even if an
  // earlier answer is still at hand. All hooks stand above these early returns, since React needs
  // them to run in the same order on every render.
  if (error) return <QueryErrorNotice error={error} what="Analiz" onRetry={() => void query.refetch()} />;
  if (!view) return <Skeleton className="h-64" />;
  const { kartlar, sayilar, uyarilar, yildizliKartlar } = view;
  // Finds which count belongs to the chosen filter, so that the pager's total matches the cards
  // listed: 'not_alindi' leads to `sayilar.notAlindi`. The fallback covers the undefined that
  // `find` may return.
  const shown = FILTRELER.find(([id]) => id === filtre)?.[2] ?? 'toplam';
  return (
    <div className="grid grid-cols-1 gap-4">
      <div className={classes('grid items-start gap-4', view.eksikBelgeler.length > 0 && 'md:grid-cols-2')}>
        <Identity view={view} progress={progress} />
        <MissingDocuments
          belgeler={view.eksikBelgeler}
          agAcik={view.agAcik}
          refreshing={refresh.isPending}
          onRefresh={() => refresh.mutate({ analizId })}
        />
      </div>
      {uyarilar.length > 0 && (
        <Notice
          tone="warning"
          collapsible={uyarilar.length > 1}
          summary={`${uyarilar.length} uyarı: ${uyarilar[0]}`}
        >
          <ul className="grid gap-1">{uyarilar.map(eachText((text, key) => <li key={key}>{text}</li>))}</ul>
        </Notice>
      )}
      <TabBar
        tabs={filterTabs(sayilar)}
        value={filtre}
        onChange={(chosen) => {
          setFiltre(chosen);
          // The filters have different numbers of cards. Staying on page 3 of all cards while
          // switching to a state with only a few would ask for a page past its end.
          setSayfa(1);
        }}
      >
        <div className="grid grid-cols-1 gap-3">
          {kartlar.map((card) => (
            <ChangeCard
              key={card.id}
              card={card}
              aciklamaAcik={view.aciklamaKatmani.acik}
              izleme={yildizliKartlar.find(({ kartId }) => kartId === card.id)?.izleme ?? []}
            />
          ))}
          {!kartlar.length && <NoCards view={view} />}
          <Pager
            offset={(sayfa - 1) * KART_SAYFASI}
            shown={kartlar.length}
            total={sayilar[shown]}
            pageSize={KART_SAYFASI}
            onOffset={(offset) => {
              // The pager speaks in card offsets from 0, the query in pages from 1. If a page held
              // 20 cards, offset 40 would give floor(40 / 20) + 1 = page 3, and page 3 gives back
              // offset (3 - 1) * 20 = 40. The two conversions must stay each other's inverse.
              setSayfa(Math.floor(offset / KART_SAYFASI) + 1);
              window.scrollTo({ top: 0 });
            }}
          />
        </div>
      </TabBar>
    </div>
  );
}

/**
 * Picks the reason why no card is listed. The order of the checks matters, because each message is
 * true only once the earlier cases are ruled out.
 */
function NoCards({ view: { analiz, sayilar, bolumler } }: { view: AnalizDetayi }) {
  // While the analysis is still open, cards may yet arrive, so nothing final is said about the
  // text.
  if (acikMi(analiz.durum)) return <EmptyState compact title="Kartlar metin okundukça burada görünür" />;
  // The analysis has cards, just none on the tab and page shown.
  if (sayilar.toplam) return <EmptyState compact title="Bu durumda kart yok" />;
  // The sections count cards although the analysis holds none itself: the changes were found, but
  // their cards belong to an earlier analysis of the same day. Without this case the last message
  // would wrongly say that the text changes nothing.
  if (bolumler.some(({ kartSayisi }) => kartSayisi > 0))
    return (
      <EmptyState
        compact
        title="Yeni kart yok"
        description="Bu metnin değişiklikleri aynı günün önceki bir analizindeki kartlarda."
      />
    );
  return (
    <EmptyState
      compact
      title="Değişiklik kartı yok"
      description="Okunan metin başka bir mevzuatı değiştirmiyor. Emin olmak için metni resmî kaynağında okuyun."
    />
  );
}

function Identity({ view, progress }: { view: AnalizDetayi; progress: AnalizIlerlemesi }) {
  const { analiz, kunye, parcalar, bolumler } = view;
  const actions = useAnalizEylemleri();
  // Counts the parts that ended in an error. The number goes to the actions, where it lets even a
  // completed analysis be resumed.
  const failed = parcalar.filter(({ durum }) => durum === 'hata').length;
  // The headings of a day have its date in their title.
  const issue =
    analiz.kaynakTuru === 'fihrist'
      ? []
      : [analiz.gazeteTarihi && formatDate(analiz.gazeteTarihi), analiz.gazeteSayisi];
  // Progress arrives as a percentage and the line takes a fraction, so 40 becomes 0.4. A progress
  // without a stage name is labelled as waiting in the queue. Empty parts of the description are
  // dropped before joining, so a missing date or issue number leaves no stray separator.
  return (
    <Card
      title={analiz.baslik}
      description={[analiz.kaynakAdi, ...issue].filter(Boolean).join(' · ')}
      actions={
        <>
          <StatusBadge label={analiz.durumAdi} tone={ANALIZ_TONES[analiz.durum]} />
          <RowActionsMenu row={analiz} actions={actions(analiz, failed)} />
        </>
      }
    >
      {progress && (
        <ProgressLine value={progress.ilerleme / 100} label={progress.asama ?? 'Sırada bekliyor'} />
      )}
      {analiz.hataIletisi && <Notice tone="warning">{analiz.hataIletisi}</Notice>}
      <Ayrinti baslik="Kaynak ve bölümler">
        <div className="grid gap-4">
          <FactList
            items={{
              Adres: kunye.kaynakUrl && <ResmiKaynak url={kunye.kaynakUrl}>{kunye.kaynakUrl}</ResmiKaynak>,
              Erişim: formatDateTime(kunye.erisimTarihi),
              'Belge özeti': kunye.belgeSha256 && <code className="text-xs">{kunye.belgeSha256}</code>,
              Okuma: kunye.taranmisMi ? 'Taranmış sayfalar OCR ile okundu' : 'Metin katmanından',
              Ayrıştırıcı: `${kunye.ayristiriciSurumu} (program ${kunye.programSurumu})`,
            }}
          />
          <ul className="grid gap-1.5 text-sm">
            {bolumler.map(({ sira, baslik, turAdi, kartSayisi, not }) => (
              <li key={sira}>
                <span className="font-medium">{baslik}</span>{' '}
                <span className="text-muted">
                  {turAdi} · {kartSayisi} kart{not && ` · ${not}`}
                </span>
              </li>
            ))}
          </ul>
        </div>
      </Ayrinti>
    </Card>
  );
}
