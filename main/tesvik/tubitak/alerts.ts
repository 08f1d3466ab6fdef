import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { TKD_FAILED_STAGES } from '#shared/tesvik/tubitak/codes.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { upsertAlert } from '../../bildirim/raise.ts';
import type { RepoContext } from '../../db/history/save.ts';
import type { NewAlert } from '../../db/stores/bildirim/alerts.ts';
import { listUnresolvedAlerts, resolveAlerts } from '../../db/stores/bildirim/alerts.ts';
import { listDestekProjects } from '../../db/stores/tesvik/destek/projects.ts';
import { listTkdFiles, listTkdPayments, listTkdPeriods } from '../../db/stores/tesvik/tubitak/records.ts';
import { isSubmitted } from './state.ts';

/** A period's report needs its signatures and the sworn adviser's report. */
const REPORT_NOTICE_DAYS = 15;
const KIND = 'destek_dosyasi';

function dueAlerts({ db }: RepoContext, today: string): NewAlert[] {
  const active = { statuses: ['aktif'] as const };
  const files = new Map(
    listTkdFiles(db, active)
      .filter(({ stage }) => !TKD_FAILED_STAGES.includes(stage))
      .map((file) => [file.id, file]),
  );
  const codes = new Map(
    listDestekProjects(db, { projectIds: [...files.values()].map(({ projectId }) => projectId) }).map(
      ({ id, code }) => [id, code],
    ),
  );
  const codeOf = (fileId: string) => codes.get(files.get(fileId)?.projectId ?? '');
  const reports = listTkdPeriods(db, active).flatMap((period): NewAlert[] => {
    const { id, fileId, companyId, periodNo, reportDueOn: dueDate } = period;
    const code = codeOf(fileId);
    if (!code || !dueDate || isSubmitted(period) || dueDate > addDays(today, REPORT_NOTICE_DAYS)) return [];
    return [
      {
        kind: KIND,
        entityTable: 'tkd_periods',
        entityId: id,
        companyId,
        dueDate,
        severity: dueDate < today ? 'kritik' : 'uyari',
        title: `TÜBİTAK ${code}: ${periodNo}. dönem raporunun son tarihi ${formatDate(dueDate)}`,
        body: 'Raporu kurumun sisteminden gönderdikten sonra gönderim tarihini ve kayıt numarasını dosyaya yazın.',
      },
    ];
  });
  const payments = listTkdPayments(db, active).flatMap((payment): NewAlert[] => {
    const { id, fileId, companyId, label, state, dueOn: dueDate, amountMinor } = payment;
    const code = codeOf(fileId);
    if (!code || state !== 'beklenen' || !dueDate || dueDate >= today) return [];
    return [
      {
        kind: KIND,
        entityTable: 'tkd_payments',
        entityId: id,
        companyId,
        dueDate,
        severity: 'uyari',
        title: `TÜBİTAK ${code}: ${label} gecikti (${formatDate(dueDate)})`,
        body: `Beklenen tutar ${formatMoneyMinor(amountMinor)}. Gerçekleştiyse durumunu ve tarihini dosyaya yazın.`,
      },
    ];
  });
  return [...reports, ...payments];
}

function scanSupportFiles(repo: RepoContext, today: string): number {
  const due = dueAlerts(repo, today);
  const open = new Set(due.map(({ entityId }) => entityId));
  for (const alert of listUnresolvedAlerts(repo.db, [KIND]))
    if (!open.has(alert.entityId)) resolveAlerts(repo, alert, 'Rapor gönderildi ya da ödeme sonuçlandı.');
  return due.reduce((opened, alert) => opened + upsertAlert(repo, alert), 0);
}

export const supportFileAlertScanner: AlertScanner = {
  id: 'destek-dosyalari',
  title: 'Destek dosyalarının rapor ve ödemeleri',
  scan: (repo, now) => scanSupportFiles(repo, localDateIso(now)),
};
