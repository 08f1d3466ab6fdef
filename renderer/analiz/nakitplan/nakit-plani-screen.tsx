/*
 * Builds the 13-week cash plan page: settings and plan in one tab, the cash items in another, the
 * saved plans in a third. The page reads the settings once and passes the same current object to
 * the plan view, the snapshot list and the save drawer, so they work from one set of values.
 * PlanView turns it into a request, fetches the plan by pages of lines and decides what each
 * line's menu can do. Drawing the plan itself is left to PlanBody and PlanMessages.
 */
import { SaveIcon } from 'lucide-react';
import { classes } from '#kit/classes.ts';
import { Notice } from '#kit/form/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { useOpened } from '#kit/record/opened.ts';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { usePermission } from '#kit/session/permission.ts';
import { rowAction } from '#kit/table/row-actions.ts';
import type { PlanDto } from '#shared/contracts/nakitplan/plan.ts';
import { NAKIT_PLANI_REPORT_CODE } from '#shared/nakit/report-codes.ts';
import { scenarioParts } from '#shared/nakitplan/scenario.ts';
import { call } from '../../app/api/call.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { useOpenSource } from '../../app/links/use-links.ts';
import { usePageOffset } from '../../nakit/common/page-offset.ts';
import { CashflowItemForm, type ItemDraft } from '../../nakit/items/item-form.tsx';
import { CashflowItemsCard } from '../../nakit/items/items-card.tsx';
import { PlanBody, PlanMessages } from './plan-body.tsx';
import { type CurrentPlan, usePlanSettings } from './plan-settings.tsx';
import { SaveDrawer, SnapshotList } from './snapshots.tsx';

/**
 * The values are compared as strings in the page below and go to the URL tab hook, so a renamed
 * value must be changed in both places.
 */
const TABS = [
  { value: 'plan', label: 'Plan' },
  { value: 'kalemler', label: 'Tahsilat ve ödemeler' },
  { value: 'kayitli', label: 'Kaydedilen planlar' },
] as const;

/**
 * Fetches and shows the plan for the given settings. A null scenario means that the entered values
 * are not valid: the query is then disabled and a notice asks for a correction.
 */
function PlanView({ current }: { current: CurrentPlan }) {
  const { companyId, scenario } = current;
  const { createReason } = useNakitScope();
  const { reasonFor } = usePermission();
  const openSource = useOpenSource();
  const form = useOpened<ItemDraft>();
  const [lineOffset, setLineOffset] = usePageOffset(current);
  // Shared by the paged query and the fetch of all lines, so both ask for the same plan and differ
  // only in which lines they want.
  const request = { ...current, scenario: scenario ?? undefined };
  // keepsLast leaves the previous plan on screen while the next one loads; the container below is
  // dimmed while that placeholder is shown.
  const query = useApiQuery(
    'cashPlan.get',
    { ...request, lineOffset },
    { enabled: scenario !== null, keepsLast: true },
  );
  // The early returns start here, after the last hook, since React needs the same hooks in the
  // same order on each render. The order of the checks counts too: the scenario is tested before
  // the query, which does not run without one.
  if (!scenario) return <Notice tone="warning">Planı görmek için senaryo değerlerini düzeltin.</Notice>;
  if (query.error) return <QueryErrorNotice error={query.error} what="Nakit planı" onRetry={query.refetch} />;
  // The next check also covers the first load: with no data plan?.companyId is undefined, which
  // differs from the null that stands for no company, so the skeleton shows. Past it, plan is
  // known to exist.
  const plan = query.data;
  // The plan that stays in sight while the next is computed must be this company's.
  if (plan?.companyId !== (companyId ?? null)) return <Skeleton className="h-80" />;
  if (!plan.currencies.length)
    return (
      <EmptyState
        title="Plan için henüz kayıt yok"
        description="Önce hesapların bakiyesini girin; kredi vadeleri, çekler, beklenen tahsilatlar ve planlı ödemeler üzerine eklenir."
        action={<Button onClick={() => openSource({ table: 'account_balances' })}>Bakiye gir</Button>}
      />
    );

  // Chooses the row menu for one plan line. Only the first source is looked at, and an empty
  // sources list leaves record undefined, hence the optional access below.
  function lineActions({ category, label, date, amountMinor, sources: [record] }: PlanDto['lines'][number]) {
    // Lines outside the tax calendar can at most open the record they came from; with no table to
    // point to, the menu is empty.
    if (category !== 'vergi_takvimi')
      return record?.table ? [rowAction('Kaydı aç', () => openSource(record))] : [];
    // Opens the item form filled in as a payment for this tax line, keeping its calendar id as the
    // link. A null or zero amount is left out of the draft, so the amount is then the user's to
    // enter. Without a company nothing opens.
    const planTax = () =>
      companyId &&
      form.show({
        companyId,
        kind: 'odeme',
        title: label,
        dueDate: date,
        calendarId: record?.id,
        ...(amountMinor && { amountMinor }),
      });
    // The label follows the amount: with one known the payment can be planned, otherwise the
    // amount has to be entered first. A missing permission is given as the reason before the one
    // from the scope.
    return [
      rowAction(
        amountMinor ? 'Ödemesini planla' : 'Tutarını gir',
        planTax,
        reasonFor('create', 'nakit') ?? createReason,
      ),
    ];
  }
  return (
    <div className={classes('grid gap-4', query.isPlaceholderData && 'opacity-60')}>
      {plan.scenarioActive && (
        <Notice tone="warning">{`Senaryo uygulanıyor: ${scenarioParts(plan.scenario).join('; ')}. Gerçek kayıtlar değişmez.`}</Notice>
      )}
      <PlanBody
        plan={plan}
        linePages={{
          offset: lineOffset,
          total: plan.lineCount,
          onOffset: setLineOffset,
          // Called when all rows are wanted instead of the visible page. It sends no offset and
          // sets allLines, and it runs outside the query hook, so its result does not replace the
          // page on screen.
          all: async () => (await call('cashPlan.get', { ...request, allLines: true })).lines,
        }}
        lineActions={lineActions}
      />
      <PlanMessages plan={plan} />
      {form.draw((draft, frame) => (
        <CashflowItemForm draft={draft} {...frame} />
      ))}
    </div>
  );
}

/**
 * The page around the tabs. When reportParams is missing, the header gets no summary and the
 * report button is disabled with a reason.
 */
export function NakitPlaniPage() {
  const { companyId, createReason } = useNakitScope();
  const { reasonFor } = usePermission();
  // The first tab is split off so that it stays in the list whatever the filter removes, and the
  // type shows at least one tab.
  const [plan, ...others] = TABS;
  // A non-null reason means that reading is refused. The 'kalemler' tab is then dropped, leaving
  // 'plan' and 'kayitli'.
  const itemsClosed = reasonFor('read', 'nakit') !== null;
  const tabs = [plan, ...others.filter(({ value }) => value !== 'kalemler' || !itemsClosed)] as const;
  const [tab, setTab] = useUrlTab('sekme', tabs);
  const { current, reportParams, fields } = usePlanSettings(companyId);
  // Holds the company id with which the drawer was opened, so SaveDrawer receives a definite
  // string and not the scope's id, which may be missing.
  const saving = useOpened<string>();
  return (
    <div className="grid gap-5">
      <PageHeader
        title="13 Haftalık Nakit Planı"
        description="Bilinen her tahsilat ve ödeme gününde gerçekleşirse para hangi haftada, hangi para biriminde biter?"
        ozet={
          reportParams
            ? { degerlendirme: { code: NAKIT_PLANI_REPORT_CODE, params: reportParams } }
            : undefined
        }
        actions={
          <>
            <ActionButton
              variant="outline"
              permission="create"
              module="analiz"
              disabledReason={createReason}
              onClick={() => companyId && saving.show(companyId)}
            >
              <SaveIcon />
              Planı kaydet
            </ActionButton>
            <RaporAlDugmesi
              code={NAKIT_PLANI_REPORT_CODE}
              params={reportParams ?? {}}
              disabledReason={reportParams ? null : 'Senaryo değerlerini düzeltin.'}
            />
          </>
        }
      />
      <TabBar tabs={tabs} value={tab} onChange={setTab}>
        {tab === 'plan' && (
          <div className="grid gap-3">
            {fields}
            <PlanView current={current} />
          </div>
        )}
        {tab === 'kalemler' && <CashflowItemsCard />}
        {tab === 'kayitli' && <SnapshotList current={current} />}
      </TabBar>
      {saving.draw((id, frame) => (
        <SaveDrawer companyId={id} current={current} {...frame} />
      ))}
    </div>
  );
}
