/*
 * Collects the alerts of the active KOSGEB files for one day. Files are read once with their
 * credits and kept by id. The first pass turns the deadlines of files still in application into
 * alerts; the second looks up the file of each active support line in that map and reports open
 * lines whose day has passed.
 */
import { comesNoMore, isOpenLine, movementOf } from '#shared/tesvik/kosgeb/cash.ts';
import { formatDate } from '#shared/text/dates.ts';
import {
  listKosCredits,
  listKosFiles,
  listKosSupportLines,
  withCredits,
} from '../../db/stores/tesvik/kosgeb/records.ts';
import type { DueAlert, SupportFileAlerts } from '../dosya/alerts.ts';
import { deadlineAlert } from '../dosya/application-deadlines.ts';
import { programContext } from '../dosya/program-context.ts';
import { kosDoneDates } from './state.ts';

/** Applications whose day is near, supports that didn't come on theirs, and refunds that didn't go. */
export const kosAlerts: SupportFileAlerts = (db, today) => {
  const active = { statuses: ['aktif'] as const };
  const credits = Map.groupBy(listKosCredits(db), ({ fileId }) => fileId);
  const files = new Map(
    listKosFiles(db, active).map((file) => [file.id, withCredits(file, credits.get(file.id) ?? [])]),
  );
  const applications = [...files.values()]
    .filter(({ stage }) => stage === 'basvuru')
    .flatMap((file) => {
      const deadlines = programContext(db, file, kosDoneDates(file), today).context?.deadlines ?? [];
      return deadlineAlert({ entityTable: 'kos_files', file, name: file.title, deadlines }, today);
    });
  const payments = listKosSupportLines(db, active).flatMap((line): DueAlert[] => {
    const { id, fileId, companyId, element, dueOn } = line;
    const file = files.get(fileId);
    // A line whose file isn't active is missing from the map and gives no alert. The due day
    // itself isn't late: with today 2026-03-20, a line due on 2026-03-19 is reported and one due
    // on 2026-03-20 is not.
    if (!file || !isOpenLine(line) || !dueOn || dueOn >= today || comesNoMore(file, line)) return [];
    const isRefund = movementOf(line) === 'odeme';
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
