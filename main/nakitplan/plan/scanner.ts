/*
 * Turns a company's cash plan into alerts for three conditions: a currency whose closing balance
 * goes negative within a set number of weeks, an opening balance that has grown too old, and bank
 * statements with many lines still unmatched. A scan loads the company's records once and passes
 * the same object to each check, so they all judge the same day. The functions return the alerts
 * that ought to exist at that moment, and companyScanner receives them as a list.
 */
import { accountBalances } from '#shared/nakit/daily/balances.ts';
import type { CashPlan } from '#shared/nakitplan/engine/build.ts';
import {
  CRITICAL_NEGATIVE_WEEK,
  FIRST_NEGATIVE_WEEK_ALERT_WEEKS,
  PLAN_BALANCE_ALERT_DAYS,
  planCurrencyName,
  planEndDate,
  weekDatesSuffix,
} from '#shared/nakitplan/plan.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { companyScanner, type DesiredAlert } from '../../bildirim/company-scanner.ts';
import type { DatabaseHandle, Db } from '../../db/connection.ts';
import { staleBalances } from '../../nakit/records/awaited-records.ts';
import { loadNakitData, type NakitData } from '../../nakit/records/cash-data.ts';
import { judgedPlan } from './compute.ts';
import { unmatchedLineAlerts } from './unmatched-lines.ts';

function negativeWeekAlerts(
  plan: CashPlan,
  companyId: string,
  company: string,
): DesiredAlert<'nakit-plani'>[] {
  // A currency with nothing to tell returns an empty array, which flatMap drops. The limit is
  // inclusive: with a limit of 4, week 4 still alerts and week 5 doesn't.
  return plan.currencies.flatMap(({ currency, firstNegativeWeek: first }) => {
    if (first === null || first > FIRST_NEGATIVE_WEEK_ALERT_WEEKS.value) return [];
    // Week numbers start at 1 and the array at 0, so a first negative week of 3 reads
    // plan.weeks[2].
    const [name, week] = [planCurrencyName(currency), plan.weeks[first - 1]];
    // The entity id holds the company and the currency but not the week. If the first negative
    // week moves from 5 to 3, the id stays the same while title, body and due date change.
    return {
      kind: 'kpi',
      severity: first <= CRITICAL_NEGATIVE_WEEK.value ? 'kritik' : 'uyari',
      companyId,
      entityTable: 'cash_plan',
      entityId: `${companyId}:${currency}:eksi_hafta`,
      title: `${company}: ${name} nakit planında ${first}. hafta bakiye eksiye düşüyor`,
      body: `13 haftalık nakit planına göre ${name} kapanış bakiyesi ${first}. haftada${weekDatesSuffix(week)} eksiye düşüyor. 13 Haftalık Nakit Planı ekranından eksi haftayı, tahsilat vadelerini ve olası tahsilatları kontrol edin; gerekirse ödeme erteleme veya limit görüşmesi planlayın.`,
      dueDate: week?.start ?? null,
    };
  });
}

/** One for the company, about its oldest balance. */
const staleOpeningAlerts = (
  data: NakitData,
  companyId: string,
  company: string,
): DesiredAlert<'nakit-plani'>[] =>
  staleBalances(
    data,
    accountBalances(data.balances, data.asOf, { maxAgeDays: PLAN_BALANCE_ALERT_DAYS.value }).accounts,
  )
    .sort((a, b) => b.ageDays - a.ageDays)
    .slice(0, 1)
    .map(({ ageDays, currency, row }) => ({
      kind: 'veri',
      severity: 'uyari',
      companyId,
      entityTable: 'cash_plan',
      entityId: `${companyId}:bakiye`,
      title: `${company}: nakit planının açılış bakiyesi ${ageDays} günlük`,
      body: `13 haftalık nakit planı ${PLAN_BALANCE_ALERT_DAYS.value} günden eski bakiyeyle güvenilir değildir; eski tarihli ${planCurrencyName(currency)} bakiyesi (${formatDateTR(row.balanceDate)}) nedeniyle plan "Bilgi bekleniyor" gösterir. Bakiye ve Bloke ekranından güncel bakiyeyi girin veya ekstre kapanışını bakiyeye aktarın.`,
      dueDate: row.balanceDate,
    }));

function planAlerts(db: Db, data: NakitData, companyId: string): DesiredAlert<'nakit-plani'>[] {
  const plan = judgedPlan(db, data);
  const company = data.labeler.company(companyId);
  // The age of the opening balance matters just to a plan that has lines, so an empty plan raises
  // no alert about it.
  return [
    ...negativeWeekAlerts(plan, companyId, company),
    ...(plan.lines.length ? staleOpeningAlerts(data, companyId, company) : []),
  ];
}

export const nakitPlanAlertScanner = (handle: DatabaseHandle): AlertScanner =>
  companyScanner(handle, {
    id: 'nakit-plani',
    title: 'Nakit planı uyarı taraması',
    alertsOf(db, companyId, asOf) {
      // planEndDate sets how far ahead records are loaded. An earlier end would leave the plan's
      // last weeks without their due items.
      const data = loadNakitData({ db, user: null }, asOf, [companyId], planEndDate(asOf));
      // The movements of a closed company can't be matched any more.
      const isClosed = data.companies.some(({ id, status }) => id === companyId && status === 'kapali');
      // A closed company still gets the plan alerts; the status switches off the statement check
      // alone.
      return [
        ...planAlerts(db, data, companyId),
        ...(isClosed ? [] : unmatchedLineAlerts(db, data, companyId)),
      ];
    },
  });
