import { isOpenLine, movementOf } from '#shared/tesvik/kosgeb/cash.ts';
import { KOS_FAILED_STAGES } from '#shared/tesvik/kosgeb/codes.ts';
import { formatDate } from '#shared/text/dates.ts';
import { listKosFiles, listKosSupportLines } from '../../db/stores/tesvik/kosgeb/records.ts';
import type { DueAlert, SupportFileAlerts } from '../dosya/alerts.ts';
import { deadlineAlert } from '../dosya/application-deadlines.ts';
import { programContext } from '../dosya/program-context.ts';
import { kosDoneDates } from './state.ts';

/** Applications whose day is near, supports that didn't come on theirs, and refunds that didn't go. */
export const kosAlerts: SupportFileAlerts = (db, today) => {
  const active = { statuses: ['aktif'] as const };
  const files = new Map(listKosFiles(db, active).map((file) => [file.id, file]));
  const applications = [...files.values()]
    .filter(({ stage }) => stage === 'basvuru')
    .flatMap((file) => {
      const deadlines = programContext(db, file, kosDoneDates(file), today).context?.deadlines ?? [];
      return deadlineAlert({ entityTable: 'kos_files', file, name: file.title, deadlines }, today);
    });
  const payments = listKosSupportLines(db, active).flatMap((line): DueAlert[] => {
    const { id, fileId, companyId, element, dueOn } = line;
    const file = files.get(fileId);
    if (!file || !isOpenLine(line) || !dueOn || dueOn >= today) return [];
    const isRefund = movementOf(line) === 'odeme';
    if (!isRefund && KOS_FAILED_STAGES.includes(file.stage)) return [];
    return [
      {
        kind: 'destek_dosyasi',
        entityTable: 'kos_support_lines',
        entityId: id,
        companyId,
        dueDate: dueOn,
        severity: isRefund ? 'kritik' : 'uyari',
        title: `${file.title}: ${element} ${isRefund ? 'iadesi' : 'ödemesi'} gecikti (${formatDate(dueOn)})`,
        body: 'Gerçekleştiyse destek satırının durumunu, tutarını ve tarihini yazın.',
      },
    ];
  });
  return [...applications, ...payments];
};
