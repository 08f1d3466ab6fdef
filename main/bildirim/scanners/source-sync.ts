/*
 * Raises alerts where the scheduled reading of books falls short: a company whose latest scheduled
 * period has ended, and a scheduled source whose latest sync failed. Both passes of scan put the
 * ids concerned into one set, and the last loop resolves the watched alerts whose entity is not in
 * it. That loop must therefore run after both passes, or it would resolve alerts that still hold.
 */
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { FULL_YEAR_MONTHS, formatPeriod } from '#shared/sirket/periods/periods.ts';
import { daysFrom } from '#shared/sirket/periods/year-days.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import type { Db } from '../../db/connection.ts';
import { listWatchedAlerts, resolveAlerts } from '../../db/stores/bildirim/alerts.ts';
import { listScheduledSources, scheduledPeriods } from '../../db/stores/kaynak/data-sources.ts';
import { listSourceSyncs } from '../../db/stores/kaynak/source-syncs.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { getFiscalPeriod, tarihinDonemKimligi } from '../../db/stores/sirket/periods.ts';
import type { AlertScanner } from '../alert-service.ts';
import { upsertAlert } from '../raise.ts';
import { asClause, REMINDED_AFTER_DAYS } from './texts.ts';

interface UnreadPeriod {
  companyId: string;
  /**
   * Names the period that follows `last`, which is the one nobody reads yet.
   */
  label: string;
  /** The latest period that is read. */
  last: string;
}

/** Companies whose books went on into a period for which no source is scheduled. */
function unreadPeriods(db: Db, today: string): UnreadPeriod[] {
  return Array.from(scheduledPeriods(db), ([companyId, periods]) => {
    // Dates are ISO text, so comparing them as strings gives their order. There is no starting
    // value, so each company needs at least one period here.
    const last = periods.reduce((a, b) => (b.endDate > a.endDate ? b : a));
    // A period that ends today still counts as current. With an end of 2026-03-31 the company is
    // passed over on 31 March and listed from 1 April on.
    if (last.endDate >= today) return [];
    const startDate = addDays(last.endDate, 1);
    // The next period may already be on record; its own label is then preferred to the one put
    // together below.
    const known = getFiscalPeriod(db, tarihinDonemKimligi(db, companyId, startDate) ?? '');
    const isYear = companyYears(db, companyId).closesYear(last);
    // After a period that closes the year the next is named as a full year; otherwise it takes
    // over the length of the last one.
    const interimMonths = isYear ? FULL_YEAR_MONTHS : last.interimMonths;
    const days = daysFrom(startDate, interimMonths);
    const next = { ...days, year: Number(startDate.slice(0, 4)), interimMonths };
    return [{ companyId, label: known?.label ?? formatPeriod(next), last: last.label }];
  }).flat();
}

/** Watches the accounting programs that are read by themselves. */
export const sourceSyncAlertScanner = (): AlertScanner => ({
  id: 'kaynak-senkron',
  title: 'Veri kaynağı senkron denetimi',
  scan(repo, now) {
    let opened = 0;
    // Holds the ids of companies and of sources together. Null is in the type so that an alert's
    // entityId can be looked up as it is.
    const failing = new Set<string | null>();
    for (const { companyId, label, last } of unreadPeriods(repo.db, localDateIso(now))) {
      failing.add(companyId);
      opened += upsertAlert(repo, {
        kind: 'kaynak_senkron',
        entityTable: 'companies',
        entityId: companyId,
        companyId,
        severity: 'uyari',
        title: `${label} dönemi muhasebe programından okunmuyor`,
        body: `Zamanlanmış senkron ${last} dönemini okumayı sürdürüyor; ${label} için zamanlanmış kaynak yok. Veri > Kaynaklar ekranında yeni dönemi seçerek bir kaynağı zamanlayın.`,
        againAfterDays: REMINDED_AFTER_DAYS,
      });
    }
    for (const { id, name, companyId } of listScheduledSources(repo.db)) {
      // Only one sync is fetched, so an older failure no longer counts after a success. A source
      // that was never synced has no latest and is passed over.
      const [latest] = listSourceSyncs(repo.db, id, 1);
      if (latest?.status !== 'hata') continue;
      failing.add(id);
      opened += upsertAlert(repo, {
        kind: 'kaynak_senkron',
        entityTable: 'data_sources',
        entityId: id,
        companyId,
        severity: 'kritik',
        title: `${name}: son senkron başarısız`,
        body: `${formatDateTime(latest.startedAt)} tarihli senkron tamamlanamadı: ${asClause(latest.message)}. Veri > Kaynaklar ekranından bağlantıyı sınayın ve senkronu elle yeniden çalıştırın; sonraki başarılı senkronda bu bildirim kendiliğinden kalkar.`,
        againAfterDays: REMINDED_AFTER_DAYS,
      });
    }
    // Sources taken off the schedule are not visited above, so their alerts are resolved here too.
    for (const alert of listWatchedAlerts(repo.db, ['kaynak_senkron']))
      if (!failing.has(alert.entityId))
        resolveAlerts(
          repo,
          alert,
          'Kaynak okundu, yeni döneme zamanlandı veya zamanlanmış senkron kapatıldı.',
        );
    return opened;
  },
});
