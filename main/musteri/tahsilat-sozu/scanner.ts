import { isPastDue } from '#shared/banka/kredi/product.ts';
import { daysBetween, localDateIso } from '#shared/dates/iso-date.ts';
import { SOZ_GECIKME_KRITIK_GUN } from '#shared/musteri/promises.ts';
import { isOpenPromise } from '#shared/nakit/promises/promise-pool.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { type DesiredAlert, reconcileAlerts, scanInSteps } from '../../bildirim/company-scanner.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { listCollectionPromises } from '../../db/stores/musteri/collection-promises.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';

const SCAN = { id: 'tahsilat-sozu', title: 'Tahsilat sözü hatırlatma taraması' } as const;

function overdueAlerts(db: Db, asOf: string): DesiredAlert<'tahsilat-sozu'>[] {
  const names = new Map(listCompanies(db).map(({ id, name }) => [id, name]));
  return listCollectionPromises(db, { companyIds: [...names.keys()] })
    .filter((promise) => isOpenPromise(promise) && isPastDue(promise.promisedDate, asOf))
    .map(({ id, companyId, counterpartyName, promisedDate, amountMinor, currency }) => {
      const delay = daysBetween(promisedDate, asOf) ?? 0;
      const amount = formatMoneyMinor(amountMinor, currency);
      return {
        kind: 'vade',
        severity: delay > SOZ_GECIKME_KRITIK_GUN ? 'kritik' : 'uyari',
        companyId,
        entityTable: 'collection_promises',
        entityId: id,
        dueDate: promisedDate,
        title: `${names.get(companyId) ?? 'Şirket'}: ${counterpartyName} tahsilat sözü ${delay} gün gecikti (${amount})`,
        body: `${counterpartyName} ${formatDateTR(promisedDate)} tarihinde ${amount} ödeyeceğini söylemişti; tahsilat işlenmedi. Müşteri > Tahsilat planı ekranında sözü "tahsil edildi", "ertelendi" ya da "tutulmadı" olarak işleyin. Söz geçtiği için nakit planına alınmıyor; plan bu tutarı beklemiyor.`,
      };
    });
}

export const scanTahsilatSozuAlerts = (repo: RepoContext, asOf: string) =>
  reconcileAlerts(repo, SCAN, overdueAlerts(repo.db, asOf));

export const promiseScanner: AlertScanner = {
  ...SCAN,
  scan: (repo, now) => scanInSteps(repo, SCAN, overdueAlerts(repo.db, localDateIso(now))),
};
