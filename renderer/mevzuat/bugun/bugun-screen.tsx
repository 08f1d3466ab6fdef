/*
 * Shows the headings of one Official Gazette issue and sends the ticked ones to the analysis. The
 * address holds the chosen issue as gun; the page turns it into the query's input, and picking
 * another issue writes gun back, which leads to a new query. The answer feeds both the summary,
 * through ozetOf, and the list in Fihrist, which holds the ticks and starts the analysis. Once an
 * analysis has been made, the user is taken to its screen.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { useOzetKaydi } from '#kit/ozet/ozet-kaydi.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Checkbox } from '#kit/primitives/choice.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import type { ResultOf } from '#shared/contracts/define.ts';
import type { mevzuatBugun } from '#shared/contracts/mevzuat/analiz.ts';
import { gazeteSayisiAdi } from '#shared/mevzuat/gazete/sayi-adi.ts';
import {
  MEVZUAT_ANALIZ_ROUTE,
  MEVZUAT_DEGISIKLIKLER_ROUTE,
  MEVZUAT_REPORT_CODE,
} from '#shared/mevzuat/yerler.ts';
import { formatDate, formatDateTime } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { AG_KAPALI } from '../analiz/network.ts';
import { HukukiNot } from '../kit/hukuki-not.tsx';
import { ResmiKaynak } from '../kit/resmi-kaynak.tsx';

type Bugun = ResultOf<typeof mevzuatBugun>;
/**
 * The answer has no sayi when no issue is stored; the page shows an empty state then, so the parts
 * below can rely on one being present.
 */
type Sayi = NonNullable<Bugun['sayi']>;
type Oge = Sayi['ogeler'][number];

/** What may change the law; the rest of an issue is notices, appointments and judgments. */
const MEVZUAT_TURLERI: ReadonlySet<string> = new Set([
  'kanun',
  'khk',
  'cbk',
  'cb_karari',
  'tuzuk',
  'yonetmelik',
  'teblig',
  'genelge',
  'kurul_karari',
]);

/**
 * One key serves as the select's value, as gun in the address and as the React key of Fihrist. It
 * needs mukerrer because two issues can share a date: "2024-03-05:0" and "2024-03-05:1" are
 * different issues. The page splits it at the colon again, so both places must keep the same
 * format.
 */
const sayiAnahtari = ({ tarih, mukerrer }: { tarih: string; mukerrer: number }) => `${tarih}:${mukerrer}`;
const sayiAdi = ({ tarih, sayi, mukerrer }: { tarih: string; sayi: number; mukerrer: number }) =>
  `${formatDate(tarih)} · ${gazeteSayisiAdi(sayi, mukerrer)}`;

/** A day's Official Gazette, whose headings can be sent to the analysis. */
export function BugunPage() {
  const [{ gun }, setFilters] = useUrlFilters();
  // "2024-03-05:1" gives the date and "1". Without gun both are undefined and the query gets an
  // empty input, which names no issue. A date without a colon is accepted too: mukerrer is then
  // undefined and becomes 0.
  const [tarih, mukerrer] = typeof gun === 'string' ? gun.split(':') : [];
  const query = useApiQuery('mevzuat.bugun', tarih ? { tarih, mukerrer: Number(mukerrer ?? 0) } : {});
  const { data, error } = query;
  const sayi = data?.sayi;
  useOzetKaydi(data ? { girdi: ozetOf(data) } : { yukleniyor: true });
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Bugünün Resmî Gazetesi"
        description="Sayının başlıkları; seçtikleriniz değişiklik kartlarına ayrılır."
        choice={
          data &&
          data.kayitliSayilar.length > 0 && (
            <SelectField
              className="w-72"
              label="Sayı"
              value={sayi ? sayiAnahtari(sayi) : ''}
              onChange={(value) => setFilters({ gun: value }, { replace: false })}
              options={data.kayitliSayilar.map((one) => ({ value: sayiAnahtari(one), label: sayiAdi(one) }))}
            />
          )
        }
      />
      <GenelDegerlendirmeNotu code={MEVZUAT_REPORT_CODE} />
      <QueryErrorNotice error={error} what="Resmî Gazete fihristi" onRetry={() => void query.refetch()} />
      {!data && !error && <Skeleton className="h-64" />}
      {data && !sayi && (
        <EmptyState
          title="Kayıtlı sayı yok"
          description="Resmî Gazete henüz okunmadı. Değişiklikler ekranındaki “Şimdi denetle” günün sayısını getirir."
          action={<Button onClick={() => openScreen(MEVZUAT_DEGISIKLIKLER_ROUTE)}>Değişiklikler’i aç</Button>}
        />
      )}
      {data && sayi && <Fihrist key={sayiAnahtari(sayi)} sayi={sayi} agAcik={data.agAcik} />}
      <HukukiNot />
    </div>
  );
}

/**
 * Builds the summary's three lists from the same answer the page shows. Without an issue it
 * returns early, since there are no headings to count, but in the same shape.
 */
function ozetOf({ sayi, sonDenetim }: Bugun) {
  const checked = sonDenetim ? `Son denetim: ${formatDateTime(sonDenetim)}.` : 'Kaynak henüz denetlenmedi.';
  if (!sayi) return { neOluyor: [checked], dikkat: [], bekliyor: ['Günün sayısını okutun.'] };
  // Counts what is still to be done, so notices and judgments are left out. With 40 headings, 6 of
  // them legislation and 2 of those analysed, the summary speaks of 40 headings but of 4 waiting;
  // at 0 the waiting list is empty.
  const open = sayi.ogeler.filter(
    ({ tur, analizEdildi }) => MEVZUAT_TURLERI.has(tur) && !analizEdildi,
  ).length;
  return {
    neOluyor: [`${sayiAdi(sayi)}: ${sayi.ogeler.length} başlık. ${checked}`],
    dikkat: sayi.bugunMu
      ? []
      : [
          {
            metin:
              'Gösterilen sayı bugünün değil; bugünün sayısı henüz okunmadı ya da siz eskisini seçtiniz.',
            onem: 'orta' as const,
          },
        ],
    bekliyor: open ? [`Analiz edilmemiş ${open} mevzuat başlığından sizi ilgilendirenleri seçin.`] : [],
  };
}

/**
 * The page gives this component the issue's key, so switching to another issue mounts it afresh
 * with nothing ticked. That matters because the ticks are positions within one issue and would
 * point to other headings in the next.
 */
function Fihrist({ sayi, agAcik }: { sayi: Sayi; agAcik: boolean }) {
  const { tarih, sayi: no, mukerrer, ogeler, pdfUrl, kaynakUrl } = sayi;
  // Holds sira values in the order of ticking. The request sorts them with a numeric comparison,
  // as the default sort compares text and would put 10 before 9. Hiding the other headings does
  // not untick them: the button's count and the request go by this set, not by what is shown.
  const [chosen, setChosen] = useState<ReadonlySet<number>>(new Set());
  const [others, setOthers] = useState(false);
  const start = useApiMutation('mevzuat.analizBaslat', {
    onError: notifyError,
    onSuccess({ analizId, ileti }) {
      // The ticks are cleared on every successful answer, even one without an analizId. Such an
      // answer is not an error: its message is shown as information and the user stays here.
      setChosen(new Set());
      if (!analizId) return notifyInfo(ileti);
      notifySuccess(ileti);
      openScreen(MEVZUAT_ANALIZ_ROUTE, { analiz: analizId });
    },
  });
  const legislation = ogeler.filter(({ tur }) => MEVZUAT_TURLERI.has(tur));
  // An issue without legislation shows all its headings at once instead of an empty card; the
  // button that switches between the two views is then left out.
  const shown = others || !legislation.length ? ogeler : legislation;
  // Feeds the button that selects all legislation. Pressing it replaces the current choice, so
  // headings analysed before and notices ticked by hand are not in the new one.
  const unread = legislation.filter(({ analizEdildi }) => !analizEdildi).map(({ sira }) => sira);
  const toggle = (sira: number, on: boolean) => {
    // Copies the set before changing it: React compares state by reference, so changing the old
    // set in place would not redraw the boxes.
    const next = new Set(chosen);
    if (on) next.add(sira);
    else next.delete(sira);
    setChosen(next);
  };
  // Headings are grouped by section and subsection; Map.groupBy keeps the groups in order of first
  // appearance and gathers items of the same group even if they are not adjacent. A missing
  // altBaslik leaves the section name alone, without a separator.
  return (
    <Card
      title={sayiAdi(sayi)}
      description={<ResmiKaynak url={pdfUrl ?? kaynakUrl}>Resmî Gazete’de aç</ResmiKaynak>}
      actions={
        <>
          {unread.length > 0 && (
            <Button variant="ghost" size="sm" onClick={() => setChosen(new Set(unread))}>
              Mevzuatın tümünü seç
            </Button>
          )}
          <ActionButton
            permission="import"
            module="uyum"
            disabledReason={agAcik ? (chosen.size ? null : 'Önce en az bir başlık seçin.') : AG_KAPALI}
            disabled={start.isPending}
            onClick={() =>
              start.mutate({
                kaynak: 'fihrist',
                tarih,
                sayi: no,
                mukerrer,
                ogeSirasi: [...chosen].sort((a, b) => a - b),
              })
            }
          >
            {chosen.size ? `${chosen.size} başlığı analiz et` : 'Seçilenleri analiz et'}
          </ActionButton>
        </>
      }
    >
      {[...Map.groupBy(shown, ({ bolum, altBaslik }) => [bolum, altBaslik].filter(Boolean).join(' · '))].map(
        ([heading, items]) => (
          <section key={heading} aria-label={heading} className="grid gap-1">
            <h3 className="font-medium text-muted text-xs">{heading}</h3>
            <ul className="grid divide-y">
              {items.map((item) => (
                <Baslik
                  key={item.sira}
                  item={item}
                  checked={chosen.has(item.sira)}
                  onChange={(on) => toggle(item.sira, on)}
                />
              ))}
            </ul>
          </section>
        ),
      )}
      {ogeler.length > legislation.length && legislation.length > 0 && (
        <Button variant="ghost" size="sm" className="justify-self-start" onClick={() => setOthers(!others)}>
          {others
            ? 'Yalnız mevzuatı göster'
            : `İlan, yargı ve diğer ${ogeler.length - legislation.length} başlığı da göster`}
        </Button>
      )}
    </Card>
  );
}

interface BaslikProps {
  item: Oge;
  checked: boolean;
  onChange(on: boolean): void;
}

/**
 * An analysed heading gains a link to its analysis but can still be ticked. The comparison with
 * true turns any other checkbox state into false, so the parent gets a plain boolean.
 */
const Baslik = ({ item: { baslik, turAdi, url, analizId }, checked, onChange }: BaslikProps) => (
  <li className="flex items-start gap-3 py-2 text-sm">
    <Checkbox
      className="mt-1"
      aria-label={`${baslik} seç`}
      checked={checked}
      onCheckedChange={(on) => onChange(on === true)}
    />
    <div className="min-w-0 flex-1">
      <ResmiKaynak url={url}>{baslik}</ResmiKaynak>
      <p className="text-muted text-xs">{turAdi}</p>
    </div>
    {analizId && (
      <ArrowLink className="shrink-0" link={{ path: MEVZUAT_ANALIZ_ROUTE, search: { analiz: analizId } }}>
        Analiz edildi
      </ArrowLink>
    )}
  </li>
);
