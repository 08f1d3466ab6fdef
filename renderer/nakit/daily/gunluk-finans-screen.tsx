/*
 * Puts the daily finance page together: the header with its report button, the tabs, and the
 * drawers for due payments. The tab and the filters live in the address, so the report is asked
 * for with the same bank and range that the due tabs use. One set of row actions is created here
 * and shared by the three tabs that list due payments.
 */
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { BUGUN_DIKKAT_REPORT_CODE, GUNLUK_FINANS_REPORT_CODE } from '#shared/nakit/report-codes.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { useCashFilters } from '../common/filters.tsx';
import { BalanceTab } from './balance-tab.tsx';
import { useDueActions } from './due-actions.tsx';
import { DEFAULT_DUE_RANGE, DueTab, RemindersTab } from './due-tabs.tsx';
import { PaymentsTab } from './payments-tab.tsx';
import { TodayTab } from './today-tab.tsx';

/**
 * Held as constants so that the comparisons below are checked against these exact values.
 */
const TABS = [
  { value: 'bugun', label: 'Bugün' },
  { value: 'odenecekler', label: 'Banka ödemeleri' },
  { value: 'hatirlatmalar', label: 'Hatırlatmalar' },
  { value: 'bakiye', label: 'Bakiye ve tahsilatlar' },
  { value: 'gerceklesen', label: 'Gerçekleşen ödemeler' },
] as const;

export function GunlukFinansPage() {
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const { reportParams } = useNakitScope();
  const { bankId, text } = useCashFilters();
  // The drawers are rendered after the tab bar, not inside a tab, so changing tabs doesn't unmount
  // an open one.
  const { rowActions, drawers } = useDueActions();
  // A bank not chosen is sent as null and a missing range as the default of 30. The report of the
  // first tab gets the scope's parameters alone, and its button has its own key, so React doesn't
  // carry state from one button to the other.
  const params = { ...reportParams, banka: bankId ?? null, aralik: text('aralik') ?? DEFAULT_DUE_RANGE };
  return (
    <div className="grid gap-5">
      <PageHeader
        title="Günlük Finans"
        description="Bugün ödenecekler, gecikenler, görevler, bakiyeler ve 30 gün sonu tahmini."
        ozet={tab === 'bugun' ? undefined : { degerlendirme: { code: GUNLUK_FINANS_REPORT_CODE, params } }}
        actions={
          tab === 'bugun' ? (
            <RaporAlDugmesi key="bugun" code={BUGUN_DIKKAT_REPORT_CODE} params={reportParams} />
          ) : (
            <RaporAlDugmesi code={GUNLUK_FINANS_REPORT_CODE} params={params} />
          )
        }
      />
      <TabBar tabs={TABS} value={tab} onChange={setTab}>
        {tab === 'bugun' && <TodayTab rowActions={rowActions} />}
        {tab === 'odenecekler' && <DueTab rowActions={rowActions} />}
        {tab === 'hatirlatmalar' && <RemindersTab rowActions={rowActions} />}
        {tab === 'bakiye' && <BalanceTab />}
        {tab === 'gerceklesen' && <PaymentsTab />}
      </TabBar>
      {drawers}
    </div>
  );
}
