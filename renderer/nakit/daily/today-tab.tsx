/*
 * Shows what needs attention today for the scoped company, all of it from one `attention.get`
 * query. The view it returns feeds the counters, both due tables, the data issues, the alerts and
 * the summary handed to `useOzetKaydi`, so these agree with each other. The two tables and the
 * task list are mounted from the start, while the counters, issues and alerts wait for the view.
 * Payment row actions come from the parent; alerts carry their own mutations for marking and
 * closing.
 */
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { notifyError } from '#kit/messages/toasts.ts';
import type { OzetGirdisi } from '#kit/ozet/ozet-girdisi.ts';
import { useOzetKaydi } from '#kit/ozet/ozet-kaydi.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { usePermission } from '#kit/session/permission.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { alertLinkOf } from '#shared/bildirim/categories.ts';
import type { AttentionView } from '#shared/contracts/nakit/daily-views.ts';
import { attentionAdvice } from '#shared/nakit/texts.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useCompanyName } from '../../app/context/company-name.ts';
import { sourceRoute } from '../../app/links/source-route.ts';
import { useCanOpen, useGoTo, useOpenSource } from '../../app/links/use-links.ts';
import { DueTable } from '../common/due-table.tsx';
import { IssueList } from '../common/issue-list.tsx';
import { GorevlerListesi } from '../gorev/gorevler-listesi.tsx';
import type { DueActions } from './due-actions.tsx';

const DATA_HEALTH = '/veri/saglik';
/**
 * Both due tables get the same limit, so a long list in one doesn't push the cards below it far
 * down.
 */
const LIST_HEIGHT = 300;

/**
 * Keyed by alert severity and spread straight into `StatusBadge`, so the inner names have to match
 * that component's props. `as const` keeps each tone a literal instead of a plain string.
 */
const ALERT_BADGES = {
  kritik: { label: 'Kritik', tone: 'danger' },
  uyari: { label: 'Uyarı', tone: 'warning' },
  bilgi: { label: 'Bilgi', tone: 'info' },
} as const;

function Counters({ view }: { view: AttentionView }) {
  // Each tuple is label, count and tooltip. The label also serves as the React key and must
  // therefore stay unique. Three counts are list lengths, while `pendingApprovals` already arrives
  // as a number.
  const counters = [
    ['Bugün vadeli', view.dueToday.length, 'Vadesi bugün olan ödeme sayısı'],
    ['Geciken ödeme', view.overdue.length, 'Vadesi geçmiş, ödenmemiş kalem'],
    ['Açık görev', view.tasks.length, 'Tamamlanmayı bekleyen görev'],
    ['Bekleyen ödeme talebi', view.pendingApprovals, 'Hazırlandı veya onaylandı, ödenmedi'],
  ] as const;
  return (
    <section
      aria-label={`Bugün ${formatDate(view.asOf)} özeti`}
      className="grid grid-cols-4 divide-x rounded-lg border bg-surface"
    >
      {counters.map(([label, count, hint]) => (
        <div key={label} title={hint} className="flex items-baseline justify-between gap-3 px-4 py-2">
          <span className="text-muted text-sm">{label}</span>
          <span className="font-semibold text-xl tabular-nums">{formatInteger(count)}</span>
        </div>
      ))}
    </section>
  );
}

/**
 * Lists the alerts it is given and keeps no copy of them, so a row changes when the parent passes
 * a new view. An empty array shows the empty state, and the childless list is hidden by CSS.
 */
function AlertsCard({ alerts }: Pick<AttentionView, 'alerts'>) {
  const openSource = useOpenSource();
  const goTo = useGoTo();
  // Both mutations send the alert's `version` next to its id, taken from the row as it was
  // rendered. A failure ends in a toast and leaves the row as it is.
  const markRead = useApiMutation('bildirim.markRead', { onError: notifyError });
  const close = useApiMutation('bildirim.close', { onError: notifyError });
  const companyName = useCompanyName();
  // Marking counts for everybody.
  const mayMark = usePermission().can('edit');
  return (
    <Card
      title="Açık alarmlar"
      description="Vade, Findeks yaşı, poliçe ve veri alarmları saatlik taramayla üretilir; koşul ortadan kalkınca kendiliğinden kapanır."
    >
      {alerts.length === 0 && <EmptyState compact title="Açık alarm yok" />}
      <ul className="divide-y empty:hidden">
        {alerts.map((alert) => {
          const { id, version, severity, title, body, dueDate, status } = alert;
          // The contract uses null for an alert without a source record, while the link helpers
          // take undefined, hence the conversion.
          const source = { table: alert.entityTable ?? undefined, id: alert.entityId ?? undefined };
          // The source record has priority: the alert's own link is looked up only when
          // `sourceRoute` finds no route. An alert with neither gets no open button at all.
          const link = sourceRoute(source) ? undefined : alertLinkOf(alert);
          // Must follow the same choice as `link` above. `goTo` also receives the alert's own
          // company, which matters when the tab isn't limited to the company the alert belongs to.
          const follow = link ? () => void goTo(link, alert.companyId) : () => openSource(source);
          return (
            <li key={id} className="flex items-start gap-3 py-2 text-sm">
              <StatusBadge {...ALERT_BADGES[severity]} />
              <div className="min-w-0 flex-1">
                <div className="font-medium">{title}</div>
                {body && <div className="text-muted">{body}</div>}
                <div className="text-muted text-xs empty:hidden">
                  {[companyName(alert.companyId), dueDate && `Tarih: ${formatDate(dueDate)}`]
                    .filter(Boolean)
                    .join(' · ')}
                </div>
              </div>
              {(link || sourceRoute(source)) && (
                <Button variant="outline" size="sm" onClick={follow}>
                  Kaynağı aç
                </Button>
              )}
              {mayMark && status === 'acik' && (
                <Button variant="ghost" size="sm" onClick={() => markRead.mutate({ id, version })}>
                  Okundu
                </Button>
              )}
              {mayMark && (
                <Button variant="ghost" size="sm" onClick={() => close.mutate({ id, version })}>
                  Kapat
                </Button>
              )}
            </li>
          );
        })}
      </ul>
    </Card>
  );
}

/**
 * Loads the view once and spreads it over the cards. A query error shows as a notice above the
 * cards and doesn't remove the tables or the task list.
 */
export function TodayTab({ rowActions }: { rowActions: DueActions }) {
  const { companyId } = useNakitScope();
  const attention = useApiQuery('attention.get', { companyId });
  const canOpen = useCanOpen();
  const view = attention.data;
  // The hook is called on every render, as React requires, and gets null until the view has
  // loaded.
  useOzetKaydi(view ? { girdi: attentionSummary(view) } : null);
  // Loading state, row actions and height are shared by the two due tables. Items, storage key and
  // texts differ, and the storage keys must stay distinct so that the tables don't share saved
  // settings.
  const table = { ...tabloDurumu(attention), rowActions, maxHeight: LIST_HEIGHT };
  return (
    <div className="grid gap-4">
      {attention.error && <Notice tone="danger">{errorMessage(attention.error)}</Notice>}
      {view && <Counters view={view} />}
      <Card title="Bugün vadesi gelenler" description="Vadesi bugün olan ödenmemiş taksit ve ürün vadeleri.">
        <DueTable
          {...table}
          items={view?.dueToday}
          storageKey="nakit.dikkat-bugun"
          caption="Bugün vadesi gelen ödemeler"
          emptyState={<EmptyState compact title="Bugün vadesi gelen banka ödemesi yok" />}
        />
      </Card>
      <Card
        title="Geciken ödemeler"
        description="Vadesi geçmiş ama ödenmemiş kalemler. Ertelenen kalemde vade değişmez; takip günü gösterilir."
      >
        <DueTable
          {...table}
          items={view?.overdue}
          storageKey="nakit.dikkat-geciken"
          caption="Geciken ödemeler"
          emptyState={<EmptyState compact title="Geciken ödeme yok" />}
        />
      </Card>
      <GorevlerListesi />
      {view && (
        <>
          <Card
            title="Veri uyarıları"
            description="Eksik vade, eksik plan, eski bakiye ve kur eksikliği gibi bulgular. Program kayıtları düzeltmez; kaynağı açıp kaydı siz düzeltirsiniz."
            actions={
              canOpen(DATA_HEALTH) && (
                <Button
                  variant="outline"
                  size="sm"
                  onClick={() => openScreen(DATA_HEALTH, { sekme: 'kontrol' })}
                >
                  Veri Kontrolü
                </Button>
              )
            }
          >
            <IssueList issues={view.issues} emptyText="Veri uyarısı yok." />
          </Card>
          <AlertsCard alerts={view.alerts} />
        </>
      )}
    </div>
  );
}

/**
 * Turns the view into the summary's three parts. With two overdue payments and the advice A, B, C,
 * `dikkat` holds A with high importance and `bekliyor` holds B and C. With nothing overdue,
 * `dikkat` is empty and `bekliyor` holds A, B and C.
 */
function attentionSummary(view: AttentionView): OzetGirdisi {
  // The split relies on the order of the advice: when something is overdue, the first sentence is
  // the one raised as urgent. The default keeps `first` a string for the type checker.
  const [first = '', ...others] = attentionAdvice(view);
  const { asOf, dueToday, overdue } = view;
  return {
    neOluyor: [
      `${formatDate(asOf)}: vadesi bugün olan ${dueToday.length}, geciken ${overdue.length} ödeme var.`,
    ],
    dikkat: overdue.length ? [{ onem: 'yuksek', metin: first }] : [],
    bekliyor: overdue.length ? others : [first, ...others],
  };
}
