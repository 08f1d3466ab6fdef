/*
 * Builds the daily finance view and the attention view from cash data that is already loaded. The
 * daily view runs one calculation and converts its cards, due items, balances and collections for
 * sending. The attention view gathers alerts, due and overdue payments, open tasks and the gravest
 * data issues. Those issues come from collectIssues, which joins the product checks, the checks
 * made here and money underway into one sorted list. The attention view also reads the database,
 * while the daily view works from the loaded data.
 */
import type { SessionUser } from '#shared/access/session-user.ts';
import { heldCollaterals } from '#shared/banka/kayit/spans.ts';
import { isPastDue } from '#shared/banka/kredi/product.ts';
import { toEngineInstallment } from '#shared/banka/kredi/records.ts';
import { categoryCodeOf } from '#shared/bildirim/categories.ts';
import type { CashIssue } from '#shared/contracts/nakit/common.ts';
import type { AttentionView, DailyFinanceView } from '#shared/contracts/nakit/daily-views.ts';
import { compareKeys } from '#shared/dates/compare-keys.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { findRate } from '#shared/kur/rate-lookup.ts';
import { orderedCurrencies } from '#shared/money/currency-order.ts';
import { ISSUE_SEVERITIES, type Issue, issue } from '#shared/money/issue.ts';
import { bigIntToMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { accountBalances } from '#shared/nakit/daily/balances.ts';
import { dailyFinance } from '#shared/nakit/daily/daily-finance.ts';
import { duePayments, selectDailyPayments } from '#shared/nakit/daily/due-payments.ts';
import { isOpenCheque } from '#shared/nakit/records/cheques.ts';
import { dataIssues } from '#shared/nakit/records/data-issues.ts';
import { enteredTwiceIssues } from '#shared/nakit/records/entered-twice.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import {
  bouncedChequeIssues,
  endedPolicyIssues,
  paidToHolderIssues,
} from '#shared/nakit/records/unsettled-issues.ts';
import { FORECAST_HORIZON_DAYS } from '#shared/nakit/thresholds.ts';
import { compareText } from '#shared/text/folding.ts';
import { cappedFigures } from '#shared/wire/capped-figures.ts';
import { loadOpenLimits } from '../../banka/risk/risk-data.ts';
import { heardAlerts, noteAlerts } from '../../bildirim/heard-alerts.ts';
import type { Db } from '../../db/connection.ts';
import { listUnevenInstallments } from '../../db/stores/banka/installments.ts';
import { listTasks } from '../../db/stores/takvim/tasks.ts';
import { noteNeed } from '../../users/noted-needs.ts';
import type { NakitData } from '../records/cash-data.ts';
import { balanceViewDto, dueItemDto, issueDto } from '../records/dtos.ts';
import { moneyUnderway } from '../records/money-underway.ts';
import { unappliedMatchIssues } from '../records/unapplied-matches.ts';
import { taskNames, taskToDto } from '../tasks/task-dto.ts';
/**
 * Applied after sorting and after the 'bilgi' issues are removed, so the cut drops the least
 * grave.
 */
export const ATTENTION_ISSUE_LIMIT = 20;

/** The cards and the forecast look thirty days ahead, however short the list's range is. */
export const dailyHorizon = (range: string) => (asOf: string) =>
  range === 'all' || range === 'future'
    ? undefined
    : addDays(asOf, Math.max(Number(range), FORECAST_HORIZON_DAYS.value));

export function dailyFinanceView(
  data: NakitData,
  { bankId, range }: { bankId?: string; range: string },
): DailyFinanceView {
  // Promises are put in place of the plain cash-flow items, so the cards and the forecast count
  // them too.
  const day = dailyFinance({ ...data, cashflowItems: data.cashflowWithPromises, bankId });
  // A collection in the result carries an id and an amount; its remaining fields are found again
  // by id, first among these stored rows and then among the promises.
  const stored = new Map(data.dbCashflow.map((row) => [row.id, row]));
  return {
    asOf: data.asOf,
    ...cappedFigures({ cards: day.cards, forecast: day.forecast }),
    due: selectDailyPayments(day.due, data.asOf, range).map((item) => dueItemDto(item, data)),
    reminders: day.reminders.map((item) => dueItemDto(item, data)),
    balances: day.balances.accounts.map((account) => balanceViewDto(account, data)),
    balanceIssues: [...day.balances.issues, ...data.uncountedAccounts()].map((found) =>
      issueDto(found, data),
    ),
    // At what promises have left of them, so that the list adds up to the forecast's collections.
    collections: day.collections.flatMap(({ id, amountMinor }) => {
      // Having an entry here marks the collection as a promise. The need is noted only for
      // promises, and only if the data names customers. A collection found neither here nor among
      // the stored rows is dropped by flatMap through the empty array.
      const promise = data.promiseRows.get(id);
      if (promise && data.namesCustomers) noteNeed('musteri');
      const row = stored.get(id) ?? promise;
      return row ? { ...row, amountMinor: bigIntToMinor(amountMinor) } : [];
    }),
    undatedCount: day.undated.length,
    hasPaymentData: data.dbProducts.length > 0,
  };
}

/** What is wrong with balances and promises, what is still to be settled, and which currencies in use have no rate. */
function ownChecks(data: NakitData): Issue[] {
  // Noted only when the promises do raise issues, since without them no text about a promise is
  // added here.
  if (data.promiseMerge.issues.length && data.namesCustomers) noteNeed('musteri');
  // Ended products, closed cheques and closed cash-flow items are left out, so a currency that
  // lives on in old records alone raises no warning. Balances count whatever their state.
  const inUse = [
    ...data.products.filter(({ status }) => status === 'aktif'),
    ...data.balances,
    ...data.cheques.filter(isOpenCheque),
    ...data.cashflowWithPromises.filter(isOpenCashflowItem),
  ];
  // TRY is skipped because it is the currency into which the others are converted. A EUR cheque
  // still open, with no rate found for the data's date, is enough for a warning.
  const unpriced = orderedCurrencies(inUse.map(({ currency }) => currency)).filter(
    (currency) => currency !== 'TRY' && !findRate(data.rateTable, currency, data.asOf),
  );
  // The balances are worked out here for their issues alone; the figures are dropped. Ended
  // policies are checked against the ids of the collaterals held on the data's date, given as a
  // set. The order of these groups doesn't matter for the result, as collectIssues sorts by
  // severity, code and message.
  return [
    ...accountBalances(data.balances, data.asOf, { labeler: data.labeler }).issues,
    ...data.promiseMerge.issues,
    ...endedPolicyIssues(
      data.insurances,
      data.asOf,
      new Set(heldCollaterals(data.collaterals, data.asOf).map(({ id }) => id)),
    ),
    ...bouncedChequeIssues(data.cheques),
    ...paidToHolderIssues(data.cheques),
    ...enteredTwiceIssues({ ...data, dueItems: duePayments(data) }),
    ...unappliedMatchIssues(data),
    ...unpriced.map((currency) =>
      issue(
        'kur_eksik',
        'uyari',
        `${currency} için güncel kur yok; TL karşılıkları hesaplanamıyor. Kurları güncelleyin ya da elle girin.`,
        {
          sources: [src('kur', currency, `${currency} kuru`, { table: 'fx_rates' })],
        },
      ),
    ),
  ];
}

function productChecks(db: Db, data: NakitData): Issue[] {
  // Uneven installments are looked up for the plans in planSizes only. The booked amount is split
  // off before the row is converted and put back as a bigint. Null must be kept apart, since
  // BigInt(null) throws, and turning it into zero would claim that nothing was booked.
  const installments = listUnevenInstallments(db, [...data.planSizes.keys()]).map(
    ({ bookedMinor, ...row }) => ({
      ...toEngineInstallment(row),
      bookedMinor: bookedMinor === null ? null : BigInt(bookedMinor),
    }),
  );
  const limits = loadOpenLimits(db, data.companyIds, data.asOf);
  // These two stand after the spread on purpose of order: they replace any installments and limits
  // in the data, so dataIssues sees the uneven installments rather than the full plans.
  return dataIssues({ ...data, installments, limits });
}

/** Every data issue of the loaded companies, the gravest first. */
export const collectIssues = (db: Db, data: NakitData): CashIssue[] =>
  [...productChecks(db, data), ...ownChecks(data), ...moneyUnderway(db, data)]
    .sort(
      (a, b) =>
        ISSUE_SEVERITIES.indexOf(a.severity) - ISSUE_SEVERITIES.indexOf(b.severity) ||
        compareKeys(a.code, b.code) ||
        compareText(a.message, b.message),
    )
    .map((found) => issueDto(found, data));

export function attentionView(db: Db, data: NakitData, user: SessionUser): AttentionView {
  const { asOf, companyIds } = data;
  // Worked out once and filtered twice below. Today's list goes by payDay and the overdue list by
  // dueDate, so an item whose two days differ is judged by a different day in each.
  const due = duePayments(data);
  const tasks = listTasks(db, { companyScope: companyIds, statuses: ['acik'] });
  // The lookups are made once for all the tasks, with their linked products and installments known
  // beforehand, and shared by each taskToDto call.
  const names = taskNames(db, tasks);
  // Alerts depend on the user as well as on the companies. The helper expects a context, so a
  // small one is made that hands back the user given to this function.
  const alerts = heardAlerts({ db, requireUser: () => user }, companyIds);
  noteAlerts(alerts.map(categoryCodeOf));
  // Issues of severity 'bilgi' are filtered out before the slice; otherwise they could take up
  // places in the limit. Pending approvals are the sum of the open counts, so entries of 2 and 3
  // give 5, and no entries give 0.
  return {
    asOf,
    alerts,
    dueToday: due.filter(({ payDay }) => payDay === asOf).map((item) => dueItemDto(item, data)),
    overdue: due.filter(({ dueDate }) => isPastDue(dueDate, asOf)).map((item) => dueItemDto(item, data)),
    tasks: tasks.map((row) => taskToDto({ db }, row, names, asOf)),
    issues: collectIssues(db, data)
      .filter(({ severity }) => severity !== 'bilgi')
      .slice(0, ATTENTION_ISSUE_LIMIT),
    pendingApprovals: [...data.openApprovals.values()].reduce((sum, open) => sum + open, 0),
  };
}
