import type { z } from 'zod';
import { TKD_SUBMITTED_REPORT_STATUSES, type TkdReportStatus } from '../../../tesvik/tubitak/codes.ts';
import { issueAt } from '../../rules/issue-at.ts';

interface ReportPeriod {
  reportStatus?: TkdReportStatus | null | undefined;
  submittedOn?: string | null | undefined;
  submissionRef?: string | null | undefined;
}

/** The program sends no report: what it calls sent was sent by the user, who has a date and a number for it. */
export function reportStatusRule(period: ReportPeriod, issues: z.RefinementCtx): void {
  if (!period.reportStatus || !TKD_SUBMITTED_REPORT_STATUSES.includes(period.reportStatus)) return;
  if (!period.submittedOn)
    issueAt(
      issues,
      ['submittedOn'],
      'Gönderildi durumu için resmî sisteme gönderim tarihini girin; uygulama rapor göndermez.',
    );
  if (!period.submissionRef)
    issueAt(
      issues,
      ['submissionRef'],
      'Gönderildi durumu için resmî sistemin (PRODİS / e-hizmet) kayıt numarasını girin.',
    );
}
