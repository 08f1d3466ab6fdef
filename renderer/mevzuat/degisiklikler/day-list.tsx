/*
 * Renders the scanned days as one card. DayList makes a list item of each day in the order it
 * receives them, with the date, a warning badge if the day wasn't read, and the day's message. A
 * day with at least one heading or ruling also gets a nested News list, which puts the headings
 * first and the rulings after them. Nothing here fetches or keeps state; the caller hands over the
 * days.
 */
import { Card } from '#kit/fields/card.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DegisikliklerView } from '#shared/contracts/mevzuat/tarama.ts';
import { MEVZUAT_OZELGE_ARSIV_ROUTE } from '#shared/mevzuat/yerler.ts';
import { formatDate } from '#shared/text/dates.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { ResmiKaynak } from '../kit/resmi-kaynak.tsx';

type Gun = DegisikliklerView['gunler'][number];

/**
 * Guards the nested list, so a day with 0 headings and 0 rulings keeps its message line but draws
 * no empty list element.
 */
const hasNews = ({ basliklar, ozelgeler }: Gun) => basliklar.length + ozelgeler.length > 0;

/** The last days, the newest first. A day that nobody read is told apart from a quiet one. */
export const DayList = ({ gunler }: { gunler: readonly Gun[] }) => (
  <Card
    title="Gün gün"
    description="Başlıkta adı ya da numarası geçen kanunlar “ilgili olabilir”; hükmü kaynağında okuyun."
  >
    <ol className="grid divide-y">
      {gunler.map((gun) => (
        <li key={gun.tarih} className="grid gap-2 py-2.5 first:pt-0 last:pb-0">
          <div className="flex flex-wrap items-baseline gap-x-3 gap-y-1 text-sm">
            <h3 className="w-24 font-semibold tabular-nums">{formatDate(gun.tarih)}</h3>
            {!gun.okundu && <StatusBadge label="Okunmadı" tone="warning" className="self-center" />}
            <p className="min-w-0 flex-1 text-muted">{gun.ileti}</p>
          </div>
          {hasNews(gun) && <News gun={gun} />}
        </li>
      ))}
    </ol>
  </Card>
);

/**
 * Headings link to their source, rulings to the archive screen with belgeId in the search. The
 * line under a ruling drops missing parts before joining, so law 193 without a number or date
 * gives “Yeni özelge · 193 sayılı Kanun” with no stray dots.
 */
const News = ({ gun: { basliklar, ozelgeler } }: { gun: Gun }) => (
  <ul className="grid gap-2 pl-4 text-sm">
    {basliklar.map(({ anahtar, baslik, turAdi, url, izlenen, neden }) => (
      <li key={anahtar}>
        <ResmiKaynak url={url}>{baslik}</ResmiKaynak>
        <p className="text-muted text-xs">
          {turAdi} · {izlenen}: {neden}
        </p>
      </li>
    ))}
    {ozelgeler.map(({ belgeId, baslik, kanunNo, ozelgeNo, ozelgeTarihi }) => (
      <li key={belgeId}>
        <ArrowLink link={{ path: MEVZUAT_OZELGE_ARSIV_ROUTE, search: { belge: belgeId } }}>
          {baslik}
        </ArrowLink>
        <p className="text-muted text-xs">
          {['Yeni özelge', `${kanunNo} sayılı Kanun`, ozelgeNo, ozelgeTarihi && formatDate(ozelgeTarihi)]
            .filter(Boolean)
            .join(' · ')}
        </p>
      </li>
    ))}
  </ul>
);
