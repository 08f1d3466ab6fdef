/*
 * Sums up the closing checklist of a run or period in one card: a level, a headline and the first
 * open items. KapanisKaliteKarti makes the query and builds the link, and Quality turns the answer
 * into an error, a loading state, a message or the summary. Without a run or a period nothing is
 * asked, and the card invites the user to choose a period.
 */
import { ListChecksIcon } from 'lucide-react';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import type { KapanisView } from '#shared/contracts/kapanis/analiz-kapanis.ts';
import {
  CLOSING_CHECKLIST_ROUTE,
  CLOSING_QUALITY_LABELS,
  type ClosingQualityLevel,
  interimClosingText,
} from '#shared/kapanis/closing-checklist.ts';
import { useApiQuery } from '../../app/api/hooks.ts';

const DESCRIPTION =
  'Ara dönem kapanış kontrol listesinin özeti: amortisman, karşılıklar, reeskont, kur değerlemesi, stok ve SMM, yansıtmalar, dönem ayırıcılar, geçici vergi mahsubu ve ortak cari adat.';
/**
 * Further items are cut without a hint: of six open items the first five are listed, in the order
 * of the answer.
 */
const OPEN_ITEMS_SHOWN = 5;
/**
 * The Record type makes a new quality level fail to compile until it has a tone.
 */
const LEVEL_TONE: Readonly<Record<ClosingQualityLevel, Tone>> = {
  iyi: 'success',
  dikkat: 'warning',
  belirsiz: 'neutral',
};

interface Props {
  /** Goes before the period, whose latest run is taken. */
  runId?: string;
  periodId?: string;
  className?: string;
  /**
   * The checklist screen turns this off, as the link would lead to the screen the user is already
   * on.
   */
  showLink?: boolean;
}

/** The closing checklist in a few lines, for any screen that is about a period. */
export function KapanisKaliteKarti({ runId, periodId, className, showLink = true }: Props) {
  // An empty string counts as missing too, so it does not start a query.
  const enabled = Boolean(runId || periodId);
  // When both ids are given, only runId is sent.
  const { data, error } = useApiQuery('analiz.kapanisKontrol', runId ? { runId } : { periodId }, { enabled });
  const run = data?.run;
  // The link uses the run named in the answer, not the prop: for a period the run is unknown until
  // then, so the button appears only after loading.
  const link = showLink && run && (
    <Button
      variant="outline"
      size="sm"
      onClick={() => openScreen(CLOSING_CHECKLIST_ROUTE, { calistirma: run.id })}
    >
      <ListChecksIcon aria-hidden />
      Kapanış Kontrol Listesi
    </Button>
  );
  return (
    <Card title="Kapanış kalite kartı" description={DESCRIPTION} actions={link} className={className}>
      {enabled ? (
        <Quality view={data} error={error} />
      ) : (
        <Notice>Kapanış kontrolleri için bir dönem seçin.</Notice>
      )}
    </Card>
  );
}

/**
 * The error is tested before the missing view, because a query that failed at its first load has
 * no view either and would leave the skeleton standing for good.
 */
function Quality({ view, error }: { view: KapanisView | undefined; error: Error | null }) {
  if (error) return <Notice tone="warning">{error.message}</Notice>;
  if (!view)
    return (
      <div role="status" aria-busy aria-label="Yükleniyor">
        <Skeleton className="h-16" />
      </div>
    );
  if (view.state !== 'var') return <Notice>{view.message}</Notice>;
  const { level, headline, openItems } = view.quality;
  return (
    <div className="grid gap-2 text-sm">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <StatusBadge tone={LEVEL_TONE[level]} label={CLOSING_QUALITY_LABELS[level]} />
        <p>{headline}</p>
      </div>
      {openItems.length > 0 && <BulletList items={openItems.slice(0, OPEN_ITEMS_SHOWN)} emptyText="" />}
      {view.interim && <p className="text-muted">{interimClosingText(view.months)}</p>}
    </div>
  );
}
