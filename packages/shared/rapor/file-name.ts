import { localDateIso } from '../dates/iso-date.ts';
import { REPORT_FORMAT_EXTENSIONS, type ReportFormat } from './formats.ts';
import { DEFAULT_FILE_NAME_PATTERN, type ReportFileNamePattern } from './settings.ts';

/** Leaves room for the folder within the 260 characters of a Windows path. */
const LONGEST_NAME = 100;
/** What Windows refuses in a name, and what can't be seen. */
const UNSAFE = /[\s<>:"/\\|?*\p{Cc}\p{Cf}]+/gu;

function safeName(title: string): string {
  const name = [...title.replace(UNSAFE, ' ').trim()].slice(0, LONGEST_NAME).join('');
  return name.replace(/^[. ]+|[. ]+$/g, '') || 'Rapor';
}

/** Whose figures a file holds and of when. */
export interface FileSubject {
  company?: string | null | undefined;
  label?: string | null | undefined;
}

/** The name part of a file: a folder with the reports of fifty companies must tell them apart. */
export function reportName(title: string, { company, label }: FileSubject = {}): string {
  const before = company && !`${title} `.startsWith(`${company} `) ? company : '';
  const after = label && !title.includes(label) ? label : '';
  // The title gives way, or a long one would push out what tells the files apart.
  const room = Math.max(0, LONGEST_NAME - before.length - after.length - 2);
  return [before, [...title].slice(0, room).join('').trim(), after].filter(Boolean).join(' ');
}

export function reportFileName(
  title: string,
  format: ReportFormat,
  time: Date,
  pattern: ReportFileNamePattern = DEFAULT_FILE_NAME_PATTERN,
): string {
  const name = safeName(title);
  const date = localDateIso(time);
  const clock = time.toTimeString().slice(0, 'hh:mm'.length).replace(':', '');
  const parts = {
    ad_tarih_saat: [name, date, clock],
    ad_tarih: [name, date],
    tarih_ad: [date, clock, name],
  };
  return `${(parts[pattern] ?? parts.ad_tarih_saat).join('_')}.${REPORT_FORMAT_EXTENSIONS[format]}`;
}
