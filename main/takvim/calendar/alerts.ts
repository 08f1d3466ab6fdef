import { addDays, daysBetween, localDateIso } from '#shared/dates/iso-date.ts';
import { TAX_ATTENTION_DAYS, TAX_CRITICAL_DAYS } from '#shared/takvim/vergi/calendar.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { upsertAlert } from '../../bildirim/raise.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { listWatchedAlerts, resolveAlerts } from '../../db/stores/bildirim/alerts.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { sharedDeadlines } from './deadlines.ts';

const TABLE = 'tax_calendar';

export function scanTaxCalendarAlerts(repo: RepoContext, today: string): number {
  let opened = 0;
  const companies = listCompanies(repo.db).filter(({ status }) => status === 'aktif');
  const found = sharedDeadlines(repo.db, companies, today, addDays(today, TAX_ATTENTION_DAYS.value));
  for (const { row, isSettled, entityId, company } of found) {
    if (isSettled) continue;
    const { title, taxType, dueDate } = row;
    const daysLeft = daysBetween(today, dueDate) ?? 0;
    const when = ['bugün', 'yarın'][daysLeft] ?? `${daysLeft} gün sonra`;
    const day = company
      ? 'Tarih, şirketin kendi hesap döneminden sayıldı.'
      : 'Tarih genel süredir; kesin tarih için GİB takvimini esas alın.';
    opened += upsertAlert(repo, {
      kind: 'vade',
      entityTable: TABLE,
      entityId,
      companyId: company?.id ?? null,
      dueDate,
      severity: daysLeft <= TAX_CRITICAL_DAYS.value ? 'kritik' : 'uyari',
      title: `Vergi takvimi: ${title} — son gün ${when} (${formatDate(dueDate)})`,
      body: `${taxType} yükümlülüğünün son günü ${formatDate(dueDate)}. Ödeme tutarını biliyorsanız Mevzuat > Takvim > Vergi Takvimi ekranından "Ödeme planına ekle" ile nakit planına işleyin. ${day}`,
    });
  }
  const known = new Map(found.map(({ isSettled, entityId }) => [entityId, isSettled]));
  for (const alert of listWatchedAlerts(repo.db, ['vade'])) {
    if (alert.entityTable !== TABLE) continue;
    if (alert.dueDate && alert.dueDate < today) resolveAlerts(repo, alert, 'Vergi takvimi son günü geçti.');
    else if (known.get(alert.entityId ?? ''))
      resolveAlerts(repo, alert, 'Yükümlü şirketlerin hepsi beyanını verdi ve vergisini ödedi.');
    else if (!known.has(alert.entityId ?? ''))
      resolveAlerts(repo, alert, 'Son gün başka bir güne alındı ya da yükümlü şirket kalmadı.');
  }
  return opened;
}

export const taxCalendarAlertScanner: AlertScanner = {
  id: 'vergi-takvimi',
  title: 'Vergi takvimi son günleri',
  scan: (repo, now) => scanTaxCalendarAlerts(repo, localDateIso(now)),
};
