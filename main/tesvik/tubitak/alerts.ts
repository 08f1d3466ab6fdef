/*
 * Turns the active TÜBİTAK files into due alerts of four sorts: application deadlines, period
 * reports, late payments and advances to be paid back. All of them start from one map of the
 * active files, through which a period or payment finds its stage and project code. Without a
 * code, reports, payments and advances are passed over, while an application is still announced
 * under the bare name. Days are compared with today as ISO text, so something due today is not yet
 * late.
 */
import { addDays } from '#shared/dates/iso-date.ts';
import { unreturnedAdvanceMinor } from '#shared/tesvik/dosya/payments.ts';
import { TKD_ENDED_STAGES, TKD_FAILED_STAGES } from '#shared/tesvik/tubitak/codes.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { listDestekProjects } from '../../db/stores/tesvik/destek/projects.ts';
import {
  listTkdClaims,
  listTkdFiles,
  listTkdPayments,
  listTkdPeriods,
} from '../../db/stores/tesvik/tubitak/records.ts';
import type { DueAlert, SupportFileAlerts } from '../dosya/alerts.ts';
import { deadlineAlert, NOTICE_DAYS } from '../dosya/application-deadlines.ts';
import { programContext } from '../dosya/program-context.ts';
import { deadlinesOf } from './advice.ts';
import { tkdDoneDates } from './load.ts';
import { hasReported } from './state.ts';

export const tkdAlerts: SupportFileAlerts = (db, today) => {
  const active = { statuses: ['aktif'] as const };
  const files = new Map(listTkdFiles(db, active).map((file) => [file.id, file]));
  const codes = new Map(
    listDestekProjects(db, { projectIds: [...files.values()].map(({ projectId }) => projectId) }).map(
      ({ id, code }) => [id, code],
    ),
  );
  const codeOf = (fileId: string) => codes.get(files.get(fileId)?.projectId ?? '');
  // False also for a file that is not in the map; such a file has no code either, so the callers
  // have already passed over it.
  const hasFailed = (fileId: string) => TKD_FAILED_STAGES.some((stage) => stage === files.get(fileId)?.stage);
  const claims = listTkdClaims(db, active);
  const reports = listTkdPeriods(db, active).flatMap((period): DueAlert[] => {
    const { id, fileId, companyId, periodNo, reportDueOn: dueDate } = period;
    const code = codeOf(fileId);
    if (!code || !dueDate || hasFailed(fileId) || hasReported(period, claims)) return [];
    // The alert opens NOTICE_DAYS before the due date and has no closing day: it turns from
    // 'uyari' to 'kritik' the day after and stays until the report counts as sent or the file
    // fails.
    if (dueDate > addDays(today, NOTICE_DAYS)) return [];
    return [
      {
        kind: 'destek_dosyasi',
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
  const payments = listTkdPayments(db, active).flatMap((payment): DueAlert[] => {
    const { id, fileId, companyId, label, state, dueOn: dueDate, amountMinor } = payment;
    const code = codeOf(fileId);
    // Unlike a report, a payment gets no notice in advance. It is announced once its day has
    // passed while it is still marked as expected.
    if (!code || state !== 'beklenen' || !dueDate || dueDate >= today) return [];
    // A contract that ended brings nothing more, but what is to be paid back stays due.
    const isRefund = payment.direction === 'cikis';
    if (!isRefund && hasFailed(fileId)) return [];
    return [
      {
        kind: 'destek_dosyasi',
        entityTable: 'tkd_payments',
        entityId: id,
        companyId,
        dueDate,
        severity: isRefund ? 'kritik' : 'uyari',
        title: `TÜBİTAK ${code}: ${label} gecikti (${formatDate(dueDate)})`,
        body: `Beklenen tutar ${formatMoneyMinor(amountMinor)}. Gerçekleştiyse durumunu ve tarihini dosyaya yazın.`,
      },
    ];
  });
  const applications = [...files.values()]
    .filter(({ stage }) => stage === 'basvuru' || stage === 'degerlendirme')
    .flatMap((file) => {
      // The file's own dates go in with the programme, so that its deadlines are judged by what
      // this file has already done. deadlinesOf then keeps those that matter at its stage.
      const { context } = programContext(db, file, tkdDoneDates(file), today);
      const name = `TÜBİTAK ${codeOf(file.id) ?? ''}`.trim();
      return deadlineAlert(
        { entityTable: 'tkd_files', file, name, deadlines: deadlinesOf({ file, context }) },
        today,
      );
    });
  const paymentsOf = Map.groupBy(listTkdPayments(db, active), ({ fileId }) => fileId);
  const advances = [...files.values()].flatMap(({ id, companyId, stage }): DueAlert[] => {
    const code = codeOf(id);
    // Before an ended stage an advance may still be set off, so nothing counts as owed. The alert
    // carries no due date, since it rests on the file and not on a payment with a day of its own.
    const owed = TKD_ENDED_STAGES.includes(stage) ? unreturnedAdvanceMinor(paymentsOf.get(id) ?? []) : 0;
    if (!code || !owed) return [];
    return [
      {
        kind: 'destek_dosyasi',
        entityTable: 'tkd_files',
        entityId: id,
        companyId,
        dueDate: null,
        severity: 'kritik',
        title: `TÜBİTAK ${code}: ${formatMoneyMinor(owed)} avans iade edilmeli`,
        body: 'Proje sona erdi, ama avansın bu kısmı mahsup edilmedi. İadeyi son günüyle dosyaya ödeme olarak kaydedin.',
      },
    ];
  });
  return [...applications, ...reports, ...payments, ...advances];
};
