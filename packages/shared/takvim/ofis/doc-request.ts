/*
 * Drafts the subject and the body of a letter that asks a client for a numbered list of documents.
 */
import { formatDate } from '../../text/dates.ts';

interface DraftInput {
  clientName: string;
  periodLabel: string | null;
  items: readonly { title: string; detail: string | null; neededBy: string | null }[];
}

/** The letter that asks a client for documents. */
export function buildDocRequestDraft({ clientName, periodLabel, items }: DraftInput) {
  // A missing or blank label falls back to a general wording; "Ocak 2026" gives "Ocak 2026
  // dönemi".
  const period = periodLabel?.trim() ? `${periodLabel} dönemi` : 'ilgili dönem';
  const lines = items.map(
    ({ title, detail, neededBy }, index) =>
      `${index + 1}. ${title.trim()}${detail?.trim() ? ` (${detail.trim()})` : ''}${neededBy ? ` — en geç ${formatDate(neededBy)}` : ''}`,
  );
  const paragraphs = [
    'Sayın yetkili,',
    `${clientName} için ${period} işlemlerinin hazırlanabilmesi amacıyla aşağıdaki belgelere ihtiyaç duyulmaktadır:`,
    lines.join('\n'),
    'Belgeleri bize iletmenizi rica ederiz. Eksik ya da farklı bir durum varsa lütfen haber veriniz.',
    'Saygılarımızla',
  ];
  // Without items the body is empty, so that no letter goes out asking for nothing, but the
  // subject is still filled in; itemCount is then 0.
  return {
    subject: `${clientName} · ${period} için istenen belgeler`,
    body: items.length ? paragraphs.join('\n\n') : '',
    itemCount: items.length,
  };
}
