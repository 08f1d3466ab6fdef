import { formatDateTR } from '../../text/dates.ts';
import type { Letter } from './answers.ts';

export const addresseeOf = ({ kind }: Letter): string =>
  kind === 'izaha_davet' ? 'Vergi Dairesi Müdürlüğüne' : 'Vergi Denetim Kurulu Başkanlığına';

/** What the letter says below its addressee; the checklist's codes are the program's own and name a note only in a draft. */
export function replyText(
  { receivedOn, number, subject, checklist, evidence }: Letter,
  companyName: string,
  withCodes = false,
): string {
  const notes = Object.entries(checklist).flatMap(([code, { note }]) =>
    note.trim() ? `- ${withCodes ? `${code}: ` : ''}${note}` : [],
  );
  const enclosures = evidence.map(
    ({ name, note }, index) => `${index + 1}. ${name}${note ? ` (${note})` : ''}`,
  );
  return [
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

/** The proposed reply to a letter. */
export const draftText = (letter: Letter, companyName: string): string =>
  `${addresseeOf(letter)},\n\n${replyText(letter, companyName, true)}`;
