import { formatDateTR } from '../../text/dates.ts';
import type { Letter } from './answers.ts';

/** The proposed reply to a letter. */
export function draftText(
  { kind, receivedOn, number, subject, checklist, evidence }: Letter,
  companyName: string,
): string {
  const notes = Object.entries(checklist).flatMap(([code, { note }]) =>
    note.trim() ? `- ${code}: ${note}` : [],
  );
  const enclosures = evidence.map(
    ({ name, note }, index) => `${index + 1}. ${name}${note ? ` (${note})` : ''}`,
  );
  return [
    `${kind === 'izaha_davet' ? 'Vergi Dairesi Müdürlüğüne' : 'Vergi Denetim Kurulu Başkanlığına'},`,
    '',
    `${formatDateTR(receivedOn)} tarihinde tebliğ edilen ${number ? `${number} sayılı ` : ''}yazınızda “${subject || 'konu'}” hakkında bilgi ve belge istenmiştir.`,
    '',
    `${companyName} olarak söz konusu işlemlere ilişkin açıklamalarımız şunlardır:`,
    notes.join('\n') || '- Konuya ilişkin açıklamalarımız aşağıdaki belgelerle desteklenmektedir.',
    '',
    'Ekte sunulan belgeler:',
    enclosures.join('\n') || '1. …',
    '',
    'Bilgilerinize arz ederiz.',
  ].join('\n');
}
