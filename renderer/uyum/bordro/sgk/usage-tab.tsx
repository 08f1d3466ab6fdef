/*
 * Sets the support calculated for a saved month against what was declared and accrued, and lets
 * the user enter those two. Key figures stand above a table of the saved items; opening a row, or
 * using its action, opens a form filled from that item. Below it the alerts of all items are
 * gathered in one paged list, where each can be turned into a task. Without the edit permission
 * the table can still be read, but its rows don't open.
 */
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { SGK_UYGUNLUK_PATH } from '#shared/bordro/kinds.ts';
import { SGK_RECONCILE_LABELS } from '#shared/bordro/uygunluk/labels.ts';
import {
  type SgkUsageItem,
  type SgkUsageList,
  sgkKullanimGuncelle,
} from '#shared/contracts/bordro/sgk-aylik.ts';
import type { CatalogRow } from '#shared/contracts/bordro/sgk-kayitlar.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { useGorevDurumu } from '../../../nakit/gorev/gorev-durumu.ts';
import { GoreveDonusturDugmesi } from '../../../nakit/gorev/goreve-donustur-dugmesi.tsx';
import { useGridPage } from '../cerceve/grid.tsx';
import { employeeLabel } from './labels.tsx';

const column = columnsOf<SgkUsageItem>();
/**
 * Four statuses are given a tone; `bildirilmedi`, which the summary tests for, is not among them.
 */
const COLUMNS = [
  column.text('Çalışan', employeeLabel, { alwaysShown: true, maxWidth: '10rem' }),
  column.text('Önerilen', ({ recommendedName }) => recommendedName, { maxWidth: '10rem' }),
  column.money('Hesaplanan', ({ calculatedSupportMinor }) => calculatedSupportMinor),
  column.text('Bildirgede', ({ usedName }) => usedName, { maxWidth: '10rem', givesWay: true }),
  column.money('Tahakkuk', ({ accruedSupportMinor }) => accruedSupportMinor),
  column.status(SGK_RECONCILE_LABELS, ({ reconcile }) => reconcile.status, 'Mutabakat', {
    uyumlu: 'success',
    'tutar-farki': 'warning',
    'farkli-tesvik': 'warning',
    'uygun-olmayan-kullanim': 'danger',
  }),
  column.text('Açıklama', ({ reconcile }) => reconcile.message, { givesWay: true }),
];

/**
 * Gathers the alerts of all items, those on other pages of the table included, and draws one page
 * of them at a time.
 */
function Alerts({ companyId, items }: { companyId: string; items: readonly SgkUsageItem[] }) {
  // The item's id goes in front of the alert's own key, since two employees can have the same
  // alert: key `x` on items 1 and 2 becomes `1:x` and `2:x`. Critical alerts come first: for a
  // critical `a` and an ordinary `b` the comparison gives 0 - 1 = -1. The sort is stable, so
  // alerts of equal rank keep the order of the items, and it works on the new array from
  // `flatMap`, leaving `items` as it was.
  const alerts = items
    .flatMap(({ id, code, period, alerts: own }) =>
      own.map((alert) => ({ ...alert, code, month: formatMonth(period), key: `${id}:${alert.key}` })),
    )
    .sort((a, b) => Number(b.level === 'kritik') - Number(a.level === 'kritik'));
  const { shown, pager } = useGridPage(alerts);
  // Asks only about the alerts on the visible page. The state is read by the same key that is
  // passed on as `anahtar` when a task is made, so both must keep the same form.
  const tasks = useGorevDurumu(
    'sgk-tesvik',
    companyId,
    shown.map(({ key }) => key),
  );
  // Can't move above the hooks, or their order would change once the first alert arrives.
  if (!alerts.length) return null;
  return (
    <section aria-label="Uyarılar" className="grid gap-2">
      <h2 className="font-semibold">Uyarılar</h2>
      {shown.map(({ key, code, month, message, level }) => (
        // An incentive may run out and have been used last month: two alerts, and one task for both.
        <div key={`${key} ${message}`} className="grid grid-cols-[1fr_auto] items-center gap-3">
          <Notice tone="warning">
            <strong>{code}</strong> · {month} — {message}
          </Notice>
          <GoreveDonusturDugmesi
            kaynak="sgk-tesvik"
            companyId={companyId}
            kaynakBaglantisi={SGK_UYGUNLUK_PATH}
            durum={tasks.get(key)}
            adim={{
              anahtar: key,
              baslik: `SGK teşvik uyarısı (${code}, ${month}): ${message}`,
              oncelik: level === 'kritik' ? 'yuksek' : null,
              sorumluRol: 'finans',
            }}
          />
        </div>
      ))}
      {pager}
    </section>
  );
}

interface Props {
  companyId: string;
  period: string;
  usage: SgkUsageList;
  catalog: readonly CatalogRow[];
}

export function UsageTab({ companyId, period, usage: { items, summary }, catalog }: Props) {
  // The reason why editing is barred, if it is. It disables the row action and is given as its
  // explanation, and it also takes away opening by row.
  const locked = usePermission().reasonFor('edit', 'uyum');
  const form = useContractForm();
  // Month and message come from the item itself, while the choices come from the catalogue passed
  // in. An incentive with a declaration code is listed with the code before its name, others by
  // name alone.
  const edit = (item: SgkUsageItem) =>
    form.open({
      contract: sgkKullanimGuncelle,
      title: 'Bildirge ve tahakkuk',
      context: `${employeeLabel(item)} · ${formatMonth(item.period)}`,
      description: item.reconcile.message,
      saved: 'Kullanım bilgisi kaydedildi.',
      row: item,
      fields: [
        {
          key: 'usedKey',
          label: 'Bildirgede kullanılan teşvik',
          kind: 'select',
          wide: true,
          emptyLabel: 'Teşvik kullanılmadı',
          options: catalog.map(({ key, bildirgeKodu, name }) => ({
            value: key,
            label: bildirgeKodu ? `${bildirgeKodu} ${name}` : name,
          })),
        },
        {
          key: 'accruedSupportMinor',
          label: 'Tahakkuktaki destek tutarı',
          kind: 'money',
          // The amount is asked for only once an incentive is chosen; with "Teşvik kullanılmadı"
          // selected the field is hidden.
          visibleWhen: ({ usedKey }) => Boolean(usedKey),
        },
      ],
    });
  // A month without saved items returns here, so the figures, the table and the form's drawer
  // exist only when there is an item to open.
  if (!items.length)
    return (
      <EmptyState
        title={`${formatMonth(period)} için kayıtlı değerlendirme yok`}
        description="Aylık değerlendirme sekmesinde ayı kaydedin; bildirge ve tahakkuk burada onunla karşılaştırılır."
      />
    );
  // The third card reads as a share: 3 differences among 12 saved employees show as 3 with "12
  // çalışandan" beneath.
  return (
    <div className="grid grid-cols-1 gap-4">
      <div className="grid grid-cols-3 gap-3">
        <KpiCard title="Hesaplanan destek" value={summary.calculatedSupport} />
        <KpiCard title="Tahakkuk eden destek" value={summary.accruedSupport} />
        <KpiCard
          title="Uyuşmayan çalışan"
          value={exactCount(summary.differences)}
          subtitle={`${summary.total} çalışandan`}
        />
      </div>
      <DataTable
        caption="Teşvik kullanımı"
        storageKey="uyum.sgk-kullanim"
        exportScope={formatMonth(period)}
        data={items}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        onRowOpen={locked ? undefined : edit}
        rowActions={() => [{ label: 'Bildirgeyi gir', onSelect: edit, disabledReason: locked }]}
      />
      <Alerts companyId={companyId} items={items} />
      {form.drawer}
    </div>
  );
}
