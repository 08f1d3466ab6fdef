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
