/*
 * Shows, before a deletion, what it would remove for one company: its records by group, its files
 * on the disk, and the messages that block it or warn about it. The card only displays the preview
 * it is given; blockers appear here as text, and holding the deletion back is up to the caller.
 */
import { Notice } from '#kit/form/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { PurgePreview } from '#shared/contracts/sirket/company-purge.ts';
import { formatInteger } from '#shared/text/display.ts';

/** What goes with one company, and what stands in the way. */
export function PreviewCard({ preview }: { preview: PurgePreview }) {
  const { code, name, totalRecords, blockers, warnings, groups, disk } = preview;
  // Each row shows the total of a group, and its tooltip breaks that down by table. Without groups
  // a single row says that only the company card itself is there, so the table never stands empty.
  return (
    <section aria-label={`${code} özeti`} className="grid gap-3">
      <h3 className="font-semibold">
        {`${code} · ${name} `}
        <span className="font-normal text-muted">({formatInteger(totalRecords)} kayıt silinecek)</span>
      </h3>
      <Messages label="Silmeyi engelleyenler" tone="danger" texts={blockers} />
      <Messages label="Uyarılar" tone="warning" texts={warnings} />
      <PlainTable caption={`${code} ile silinecek kayıtlar`} headers={['Kayıt grubu', 'Kayıt']}>
        {groups.map(({ key, label, count, tables }) => (
          <tr
            key={key}
            title={tables.map((table) => `${table.label}: ${formatInteger(table.count)}`).join(' · ')}
          >
            <th scope="row">{label}</th>
            <td className="tabular-nums">{formatInteger(count)}</td>
          </tr>
        ))}
        {!groups.length && (
          <tr>
            <td colSpan={2}>Şirket kartı dışında bağlı kayıt yok.</td>
          </tr>
        )}
      </PlainTable>
      <p className="text-muted text-sm">{diskLine(disk)}</p>
    </section>
  );
}

/**
 * Tells apart what is deleted, what has to be deleted by hand and what stays. For 3 stored files,
 * 1 local copy, no instance copies and 2 report files it reads 'Diskte: 3 yüklenen dosya, 1
 * LocalDB kopyası silinecek; 2 kaydedilmiş rapor dosyası yerinde kalır.'
 */
function diskLine({ storedFiles, localCopies, instanceCopies, reportFiles }: PurgePreview['disk']): string {
  // This part is there even when both numbers are zero; the two below appear only when they have
  // something to count.
  const parts = [
    `Diskte: ${formatInteger(storedFiles)} yüklenen dosya, ${formatInteger(localCopies)} LocalDB kopyası silinecek`,
  ];
  if (instanceCopies) parts.push(`${formatInteger(instanceCopies)} ayrı kopya elle silinmeli`);
  if (reportFiles) parts.push(`${formatInteger(reportFiles)} kaydedilmiş rapor dosyası yerinde kalır`);
  return `${parts.join('; ')}.`;
}

interface MessagesProps {
  label: string;
  tone: 'danger' | 'warning';
  texts: readonly string[];
}

function Messages({ label, tone, texts }: MessagesProps) {
  // Without texts the whole notice goes, so no empty coloured box is left.
  if (!texts.length) return null;
  return (
    <Notice tone={tone}>
      <ul aria-label={label} className="grid gap-1">
        {texts.map(eachText((text, key) => <li key={key}>{text}</li>))}
      </ul>
    </Notice>
  );
}
