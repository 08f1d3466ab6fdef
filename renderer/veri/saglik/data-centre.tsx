/*
 * Shows what data one company's period has and lets the user act on the gaps. DataCentre fetches
 * the state under 'veriMerkezi.durum' and passes it down: the summary goes to SummaryStrip, the
 * rows go to RowCard, and RowCard hands the row on to TuretmeSatiri for its derivation state.
 * Nothing is copied into local state, so a retry invalidates that same query and the new picture
 * arrives from the top again. While a row is still being derived the query also repeats by itself.
 */
import { RefreshCwIcon } from 'lucide-react';
import { classes } from '#kit/classes.ts';
import { Notice } from '#kit/form/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { VeriMerkezi, VeriMerkeziSatiri } from '#shared/contracts/kaynak/veri-merkezi.ts';
import { formatDate } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useCanOpen, useGoTo } from '../../app/links/use-links.ts';

const VERI_MERKEZI_STATUS_LABELS = { var: 'Var', kismi: 'Kısmi', eksik: 'Bilgi bekleniyor' };
const STATUS_TONES = { var: 'success', kismi: 'warning', eksik: 'neutral' } as const;

const TURETME_ETIKETLERI = {
  turetildi: 'Türetildi',
  turetiliyor: 'Türetiliyor',
  bekliyor: 'Bekliyor',
  turetilemedi: 'Türetilemedi',
  kaynak_gerekir: 'Kaynak gerekir',
  uygulanmaz: 'Uygulanmaz',
};
const TURETME_TONES = {
  turetildi: 'success',
  turetiliyor: 'info',
  bekliyor: 'neutral',
  turetilemedi: 'warning',
  kaynak_gerekir: 'neutral',
  uygulanmaz: 'neutral',
} as const;

/**
 * Counts from the top of view.rows, so the order in which the rows arrive decides which cards get
 * the accent border when the summary is empty.
 */
const START_ROW_COUNT = 3;
/**
 * Pause between two fetches while at least one row is in 'turetiliyor'.
 */
const WHILE_DERIVING_MS = 2000;

type Scope = Pick<VeriMerkezi, 'companyId' | 'periodId'>;

/**
 * The order of the tests decides the label: a lock hides everything else, then the derivation
 * speaks, and last the plain status. For example, an unlocked row with status 'var' whose
 * derivation is 'turetiliyor' reads 'Türetiliyor', not 'Var'.
 */
export function statusLabel({ lockedReason, turetme, status, updatedAt }: VeriMerkeziSatiri): string {
  if (lockedReason) return 'Erişim yok';
  // A derived value stands in for a record that is still missing, so the row is called an estimate
  // instead of 'Bilgi bekleniyor'. With status 'var' or 'kismi' the same derivation falls through
  // to the status label.
  if (turetme?.durum === 'turetildi' && status === 'eksik') return 'Tahmini var';
  // 'turetildi' and 'kaynak_gerekir' are left out here so that those rows show their own status.
  // 'turetiliyor', 'bekliyor', 'turetilemedi' and 'uygulanmaz' replace it.
  if (turetme && turetme.durum !== 'turetildi' && turetme.durum !== 'kaynak_gerekir')
    return TURETME_ETIKETLERI[turetme.durum];
  // The date is added for 'var' and 'kismi' when updatedAt is present. An 'eksik' row stays
  // without one even if it carries a date.
  return `${VERI_MERKEZI_STATUS_LABELS[status]}${status !== 'eksik' && updatedAt ? ` · ${formatDate(updatedAt)}` : ''}`;
}

function SummaryStrip({ view, companyName }: { view: VeriMerkezi; companyName: string }) {
  // A ready count of 0 switches the first sentence to its 'none yet' form, and the badges below
  // appear for counts above 0, so a zero is not shown as a badge.
  const { ready, total, partial, missing, locked } = view.summary;
  return (
    <section aria-label="Veri özeti" className="flex flex-wrap items-center gap-2 text-sm">
      <p className="font-medium">
        {ready ? `${total} veri kaynağından ${ready} tanesi hazır.` : 'Henüz hazır veri kaynağı yok.'}
      </p>
      {partial > 0 && <StatusBadge tone="warning" label={`${partial} kısmi`} />}
      {missing > 0 && <StatusBadge label={`${missing} kaynakta bilgi bekleniyor`} />}
      {locked > 0 && <StatusBadge label={`${locked} satır erişime kapalı`} />}
      <span className="ml-auto text-muted">
        {companyName} · {view.periodLabel}
      </span>
    </section>
  );
}

/**
 * Renders the derivation line of a row. The retry sends the scope alone, that is companyId and
 * periodId; the row is not named in the request.
 */
function TuretmeSatiri({ row: { turetme, status }, scope }: { row: VeriMerkeziSatiri; scope: Scope }) {
  // The hook stands before the early return because React needs the same hooks in the same order
  // on every render, and turetme can appear or vanish between two fetches.
  const retry = useApiMutation('turetme.yenidenDene', {
    invalidate: ['veriMerkezi.durum'],
    onSuccess: ({ mesaj }) => notifySuccess(mesaj),
    onError: notifyError,
  });
  // Rows without a derivation add nothing to their card.
  if (!turetme) return null;
  const { durum, metin, gerekenKaynak, yenidenDene } = turetme;
  return (
    <div
      data-testid="turetme-durum"
      data-turetme-durum={durum}
      className="flex flex-wrap items-center gap-2 text-xs"
    >
      <StatusBadge label={TURETME_ETIKETLERI[durum]} tone={TURETME_TONES[durum]} />
      <span className={durum === 'turetilemedi' ? 'text-warning' : 'text-muted'}>{metin}</span>
      {durum === 'kaynak_gerekir' && gerekenKaynak && status !== 'var' && (
        <span className="text-muted">Bilgi bekleniyor: {gerekenKaynak}.</span>
      )}
      {yenidenDene && (
        <ActionButton
          permission="import"
          module="analiz"
          variant="outline"
          size="sm"
          disabled={retry.isPending}
          onClick={() => retry.mutate(scope)}
        >
          <RefreshCwIcon className={retry.isPending ? 'animate-spin' : undefined} />
          Yeniden dene
        </ActionButton>
      )}
    </div>
  );
}

function RowCard({
  row,
  highlighted,
  scope,
}: {
  row: VeriMerkeziSatiri;
  highlighted: boolean;
  scope: Scope;
}) {
  // Both hooks run once per card, outside the list of actions. Actions whose route canOpen refuses
  // are left out rather than shown disabled, so a card can end up with no buttons.
  const [goTo, canOpen] = [useGoTo(), useCanOpen()];
  return (
    <li
      data-veri-anahtar={row.key}
      data-veri-durum={row.status}
      className={classes(
        'grid grid-cols-[1fr_16rem] items-start gap-4 rounded-md border bg-surface p-3',
        highlighted && 'border-accent',
      )}
    >
      <div className="wrap-anywhere grid min-w-0 gap-1">
        <div className="flex flex-wrap items-center gap-2">
          <h2 className="font-medium">{row.title}</h2>
          <StatusBadge label={statusLabel(row)} tone={STATUS_TONES[row.status]} />
          <span className="text-muted text-xs">{row.description}</span>
        </div>
        <p className="text-sm">{row.detail}</p>
        {row.sourceLabel && <p className="text-muted text-xs">Kaynak: {row.sourceLabel}</p>}
        <TuretmeSatiri row={row} scope={scope} />
      </div>
      <div className="flex flex-wrap justify-end gap-2">
        {row.actions
          .filter(({ route }) => canOpen(route))
          .map(({ label, route, params = {} }) => (
            <Button
              key={label}
              variant="outline"
              size="sm"
              onClick={() => void goTo({ path: route, search: params })}
            >
              {label}
            </Button>
          ))}
      </div>
    </li>
  );
}

/**
 * Taking companyName out leaves scope with companyId and periodId. That object is both the query's
 * input and what a retry sends, so a prop added here would travel with both unless it is taken out
 * too.
 */
export function DataCentre({ companyName, ...scope }: Scope & { companyName: string }) {
  // The interval is worked out from the latest data: 2000 ms while some row is 'turetiliyor',
  // otherwise false or undefined, which stops the polling.
  const { data: view, error } = useApiQuery('veriMerkezi.durum', scope, {
    refetchInterval: ({ state }) =>
      state.data?.rows.some(({ turetme }) => turetme?.durum === 'turetiliyor') && WHILE_DERIVING_MS,
  });
  // The error is tested first, so it takes the place of the rows even when data from an earlier
  // fetch is still held.
  if (error) return <QueryErrorNotice error={error} what="Dönemin veri durumu" />;
  if (!view) return <p className="text-muted text-sm">Yükleniyor…</p>;
  const { empty } = view.summary;
  return (
    <div className="grid gap-3">
      <SummaryStrip view={view} companyName={companyName} />
      {empty && (
        <Notice>
          <strong>Buradan başlayın:</strong> önce mizanı yükleyin, sonra analizi çalıştırın; bilanço ve gelir
          tablosu analizle birlikte oluşur. Diğer satırlar isteğe bağlıdır ve ilgili ekranları besler.
        </Notice>
      )}
      <ul aria-label="Veri kaynakları ve durumları" className="grid gap-2">
        {view.rows.map((row, index) => (
          <RowCard key={row.key} row={row} highlighted={empty && index < START_ROW_COUNT} scope={scope} />
        ))}
      </ul>
    </div>
  );
}
