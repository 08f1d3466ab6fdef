/*
 * Warns of collection promises whose day has passed without an outcome. It works out the full set
 * of alerts that should exist on a day and hands it over for reconciling, so nothing here tracks
 * which alerts were raised before. Each text also says whether the cash plan still expects the
 * money.
 */
import { isPastDue } from '#shared/banka/kredi/product.ts';
import { daysBetween, localDateIso } from '#shared/dates/iso-date.ts';
import { SOZ_GECIKME_KRITIK_GUN } from '#shared/musteri/promises.ts';
import { isOpenPromise } from '#shared/nakit/promises/promise-pool.ts';
import { OPEN_CASHFLOW_STATUSES } from '#shared/nakit/records/statuses.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { type DesiredAlert, reconcileAlerts, scanInSteps } from '../../bildirim/company-scanner.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { listCollectionPromises } from '../../db/stores/musteri/collection-promises.ts';
import { listCashflowItems } from '../../db/stores/nakit/cashflow-items.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';

/**
 * Both ways of scanning below use this identity, so they reconcile the same set of alerts.
 */
const SCAN = { id: 'tahsilat-sozu', title: 'Tahsilat sözü hatırlatma taraması' } as const;

function overdueAlerts(db: Db, asOf: string): DesiredAlert<'tahsilat-sozu'>[] {
  // No plan waits for what a closed company was promised, and nobody could note there what came of it.
  const open = listCompanies(db).filter(({ status }) => status === 'aktif');
  // One map serves twice: its keys limit the queries to active companies, its values name the
  // company in the titles.
  const names = new Map(open.map(({ id, name }) => [id, name]));
  const companyIds = [...names.keys()];
  // Planned items that are still open and not past due themselves; only such an item can carry the
  // amount of a promise whose day has passed.
  const expectedOn = new Map(
    listCashflowItems(db, { companyIds, statuses: OPEN_CASHFLOW_STATUSES })
      .filter(({ dueDate }) => !isPastDue(dueDate, asOf))
      .map(({ id, dueDate }) => [id, dueDate]),
  );
  return listCollectionPromises(db, { companyIds })
    .filter((promise) => isOpenPromise(promise) && isPastDue(promise.promisedDate, asOf))
    .map(({ id, companyId, counterpartyName, promisedDate, amountMinor, currency, linkedCashflowItemId }) => {
      // The days late decide the severity and appear in the title.
      const delay = daysBetween(promisedDate, asOf) ?? 0;
      const amount = formatMoneyMinor(amountMinor, currency);
      // Undefined when the promise has no linked item, or when that item is closed or overdue; the
      // text then says that the plan does not expect the money.
      const itemDate = expectedOn.get(linkedCashflowItemId ?? '');
      const inPlan = itemDate
        ? `Söz geçtiği için nakit planı bu tutarı bağlı olduğu tahsilatın vadesinde (${formatDateTR(itemDate)}) bekliyor.`
        : 'Söz geçtiği için nakit planına alınmıyor; plan bu tutarı beklemiyor.';
      // The alert is tied to the promise by its id. It turns critical only above the threshold; a
      // delay of exactly that many days is still a warning.
      return {
        kind: 'vade',
        severity: delay > SOZ_GECIKME_KRITIK_GUN ? 'kritik' : 'uyari',
        companyId,
        entityTable: 'collection_promises',
        entityId: id,
        dueDate: promisedDate,
        title: `${names.get(companyId) ?? 'Şirket'}: ${counterpartyName} tahsilat sözü ${delay} gün gecikti (${amount})`,
        body: `${counterpartyName} ${formatDateTR(promisedDate)} tarihinde ${amount} ödeyeceğini söylemişti; tahsilat işlenmedi. Müşteri > Tahsilat planı ekranında sözü "tahsil edildi", "ertelendi" ya da "tutulmadı" olarak işleyin. ${inPlan}`,
      };
    });
}

/**
 * Reconciles in one go for a day that the caller names.
 */
export const scanTahsilatSozuAlerts = (repo: RepoContext, asOf: string) =>
  reconcileAlerts(repo, SCAN, overdueAlerts(repo.db, asOf));

export const promiseScanner: AlertScanner = {
  ...SCAN,
  // Does the same work in steps, with the day taken from the clock in local time.
  scan: (repo, now) => scanInSteps(repo, SCAN, overdueAlerts(repo.db, localDateIso(now))),
};
