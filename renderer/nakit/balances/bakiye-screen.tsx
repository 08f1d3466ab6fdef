/*
 * Shows a company's latest balances and the log of balance records behind them, both fed by one
 * `accountBalances.overview` query, so the totals, the two tabs and the issue list follow the same
 * bank and currency filters. Drafts reach the entry form by three roads: an empty one from the add
 * button, a prefilled one from `renew`, and a stored record from `recordActions`. Row actions only
 * call `show` or ask for a reason; the form and the archiving dialog are drawn at the foot of the
 * page, and without those two nothing would open.
 */
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { useOpened } from '#kit/record/opened.ts';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { usePermission } from '#kit/session/permission.ts';
import { CashTable } from '#kit/table/cash-table.tsx';
import { idOf, rowAction } from '#kit/table/row-actions.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import {
  BALANCE_RECORD_LIMIT,
  type BalanceRecord,
  type BalanceView,
} from '#shared/contracts/nakit/balances.ts';
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { formatMoney } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { useOpenSource } from '../../app/links/use-links.ts';
import { CaprazKontrol } from '../../veri/kaynaklar/capraz/capraz-kontrol.tsx';
import { AddButton } from '../common/add-button.tsx';
import { useArchiving } from '../common/archiving.tsx';
import { ARCHIVE_FILTER, CURRENCY_FILTER, useCashFilters } from '../common/filters.tsx';
import { IssueList } from '../common/issue-list.tsx';
import { type BalanceDraft, BalanceForm } from './balance-form.tsx';
import { ACCOUNT_COLUMNS, BALANCE_RECORD_COLUMNS } from './columns.tsx';

/**
 * The chosen value is kept in the URL under `sekme`. The page compares it with 'son' alone, so a
 * third tab added here would show the records table until the page gets a branch for it.
 */
const TABS = [
  { value: 'son', label: 'Son bakiyeler' },
  { value: 'kayitlar', label: 'Bakiye kayıtları' },
] as const;

const FROM_STATEMENT = 'Ekstre kaynaklı satır değiştirilemez.';

export function BakiyeVeBlokePage() {
  const { companyId } = useNakitScope();
  const { bankId, currency, isOn, bar, bankFilter } = useCashFilters();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const { reasonFor } = usePermission();
  const openSource = useOpenSource();
  const overview = useApiQuery('accountBalances.overview', {
    companyId,
    bankId,
    currency,
    includeArchived: isOn('arsiv'),
  });
  const form = useOpened<BalanceDraft>();
  // The second argument is set into the middle of a sentence that ends with its own full stop, so
  // it stays a lower-case clause without one.
  const archiving = useArchiving('accountBalances.setStatus', 'hesabın bir önceki bakiyesi güncel sayılır');
  const view = overview.data;

  // Serves the rows of both tabs. A line of the accounts tab is a computed view, so the record
  // behind it is looked up by id: the form needs the stored record, not the view's figures.
  function recordActions(line: BalanceView | BalanceRecord) {
    const record = view?.records.find(({ id }) => id === line.id);
    // The records are a limited list, so an account whose last balance is old may have no record
    // among them. Its actions are then switched off with a hint to narrow the filters, which can
    // bring the record into the list.
    const unloaded = record
      ? null
      : `Kayıt, listelenen son ${BALANCE_RECORD_LIMIT} kayıt arasında değil; banka ya da para birimi seçin.`;
    // A read-only line gives its own reason first, as narrowing the filters would not help there.
    // If no record was found, `locked` is never null.
    const locked = line.readOnly ? FROM_STATEMENT : unloaded;
    // Bars only the correction. It isn't passed to the archiving action, or an archived record
    // could not be brought back.
    const archived = record?.status === 'arsiv' ? 'Önce yeniden etkinleştirin.' : null;
    return [
      rowAction(
        'Düzelt',
        () => record && form.show(record),
        reasonFor('edit', 'nakit') ?? locked ?? archived,
      ),
      archiving.action(record ?? { ...line, status: 'aktif' }, locked),
    ];
  }
  // Starts a new balance in the place of an old one. The draft carries no `id`, so the form
  // creates a record rather than changing this one, and the company comes from the row, not from
  // the chosen scope. The blocked amount is carried over, converted from a decimal to minor units,
  // with null taken as 0; the total is left out and must be typed again.
  const renew = ({ companyId: owner, bankAccountId, bankId: bank, currency: code, blocked }: BalanceView) =>
    form.show({
      companyId: owner,
      bankAccountId,
      bankId: bank,
      currency: code,
      blockedMinor: decimalToMinor(D(blocked.value ?? 0)),
    });

  const add = <AddButton label="Bakiye gir" onAdd={(id) => form.show({ companyId: id })} />;
  // Shared by both tables. `emptyState` comes after the spread, so it wins over one that
  // `tabloDurumu` might give.
  const table = {
    ...tabloDurumu(overview),
    emptyState: (
      <EmptyState
        title="Bakiye girilmemiş"
        description="Tahminler ve nakit planı, hesapların son serbest bakiyesinden başlar."
        action={add}
      />
    ),
  };
  // Both tabs draw a `CashTable` in the same place; the key on the first makes React mount a fresh
  // table on a change of tab instead of carrying state from one to the other.
  return (
    <div className="grid gap-5">
      <PageHeader
        title="Bakiye ve Bloke"
        description="Banka hesaplarının ve kasanın toplam, bloke ve serbest bakiyeleri."
        actions={add}
      />
      {view && view.totals.length > 0 && (
        <KpiGrid ofList>
          {view.totals.map(({ currency: code, total, blocked, free }) => (
            <KpiCard
              key={code}
              title={`Serbest bakiye · ${code}`}
              value={free}
              currency={code}
              onOpenSource={openSource}
              subtitle={`Toplam ${formatMoney(total.value, code)} · bloke ${formatMoney(blocked.value, code)}`}
            />
          ))}
        </KpiGrid>
      )}
      <TabBar tabs={TABS} value={tab} onChange={setTab}>
        {tab === 'son' ? (
          <CashTable
            {...table}
            key="son"
            data={view?.accounts}
            getRowId={idOf}
            columns={ACCOUNT_COLUMNS}
            storageKey="nakit.bakiyeler"
            caption="Hesapların son bakiyeleri"
            toolbar={bar(bankFilter, CURRENCY_FILTER)}
            rowActions={(line) => [
              rowAction('Yeni bakiye gir', renew, reasonFor('create', 'nakit')),
              ...recordActions(line),
            ]}
          />
        ) : (
          <CashTable<BalanceRecord>
            {...table}
            data={view?.records}
            getRowId={idOf}
            columns={BALANCE_RECORD_COLUMNS}
            storageKey="nakit.bakiye-kayitlari"
            caption={`En yeni ${BALANCE_RECORD_LIMIT} bakiye kaydı`}
            toolbar={bar(bankFilter, CURRENCY_FILTER, ARCHIVE_FILTER)}
            rowActions={recordActions}
          />
        )}
      </TabBar>
      <IssueList issues={view?.issues ?? []} />
      <CaprazKontrol companyId={companyId} layout="bakiye" />
      {form.draw((draft, frame) => (
        <BalanceForm draft={draft} {...frame} />
      ))}
      {archiving.dialog}
    </div>
  );
}
